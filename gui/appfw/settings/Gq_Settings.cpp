#include "gui/appfw/settings/Gq_Settings.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <algorithm>
#include <optional>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_Version.h"
#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/settings/detail/SettingsFile.h"

using gui::changeSettings;
using gui::SettingsFile;

namespace {

QString productWord(Gq_Settings::Product product) {
    switch (product) {
        case Gq_Settings::SotrakProduct:
            return "Sotrak";
        case Gq_Settings::PelorinProduct:
            return "Pelorin";
        case Gq_Settings::InstalledProduct:
            if (const auto installed = Port::Version::getValue("product"); !installed.empty())
                return Gq_String::convert(installed);
            [[fallthrough]];
        default:
            return "Kem";
    }
}

// Up to the first character behind the first dot: 5.2.1 and 5.2.2 share their settings.
QString versionWord() {
    const QString version = Gq_String::convert(Port::Version::getValue("version"));
    return version.left(version.indexOf('.') + 2);
}

QString programName() {
    const QString program = QCoreApplication::instance()
                                ? QCoreApplication::arguments().value(0)
                                : Gq_String::convert(Port::File::get_exe_filename().GetTail());
    return QFileInfo(program).baseName();
}

bool namesAnEntry(const QString& key) { return key.count('/') != key.size(); }

bool write(const Gq_Settings& store, const QString& key, const QVariant& value) {
    return namesAnEntry(key) && changeSettings(store, [&](QSettings& file) { file.setValue(key, value); });
}

// Answers what `parse` makes of the entry's text, if it makes anything of it.
template <class Value>
Value read(const Gq_Settings& store, const QString& key, const Value& def, bool* ok, auto parse) {
    const QVariant entry = namesAnEntry(key) ? SettingsFile(store).value(key) : QVariant();
    // Somebody who edits the file doesn't put quotes around a text with commas.
    const QString text =
        entry.typeId() == QMetaType::QStringList ? entry.toStringList().join(',') : entry.toString();
    bool understood = entry.isValid();
    const Value value = understood ? parse(text, &understood) : def;
    if (ok) *ok = understood;
    return understood ? value : def;
}

// "File10" has the number 10, "Other" 0.
double trailingNumber(const QString& name) {
    qsizetype start = name.size();
    while (start > 0 && name[start - 1].isDigit()) --start;
    return name.mid(start).toDouble();
}

}  // namespace

Gq_Settings::Gq_Settings(const char* appName, bool perProduct, bool perApplication, bool perVersion)
    : Gq_Settings(InstalledProduct, appName, perProduct, perApplication, perVersion) {}

Gq_Settings::Gq_Settings(Product product, const char* appName, bool perProduct, bool perApplication,
                         bool perVersion)
    : appName_(gui::toQString(appName)),
      perProduct_(perProduct),
      perApplication_(perApplication),
      perVersion_(perVersion),
      product_(product) {
    learnAppName();
}

void Gq_Settings::learnAppName() const {
    const Gq_Application* application = Gq_Application::getInstance();
    if (appName_.isEmpty() && application) appName_ = application->getAppName();
}

QString Gq_Settings::getScope() const {
    learnAppName();
    const QString application = appName_.isEmpty() ? programName() : appName_;
    if (perProduct_)
        return productWord(product_) + '/' + versionWord() + '/' + (perApplication_ ? application : "Common");
    QString scope = "Common";
    if (perApplication_) scope += '/' + application;
    if (perVersion_) scope += '/' + versionWord();
    return scope;
}

QString Gq_Settings::initQSettings(QSettings& settings, const QString& key) const {
    while (!settings.group().isEmpty()) settings.endGroup();
    settings.setFallbacksEnabled(false);
    settings.beginGroup(getScope());
    return key;
}

bool Gq_Settings::writeEntry(const QString& key, bool value) { return write(*this, key, value); }

bool Gq_Settings::writeEntry(const QString& key, double value) { return write(*this, key, value); }

bool Gq_Settings::writeEntry(const QString& key, int value) { return write(*this, key, value); }

bool Gq_Settings::writeEntry(const QString& key, const char* value) {
    return write(*this, key, gui::toQString(value));
}

bool Gq_Settings::writeEntry(const QString& key, const QString& value) { return write(*this, key, value); }

bool Gq_Settings::removeEntry(const QString& key) {
    return namesAnEntry(key) && changeSettings(*this, [&](QSettings& file) {
               // QSettings removes the group of the same name too.
               QVariantMap below;
               file.beginGroup(key);
               for (const QString& name : file.allKeys()) below[name] = file.value(name);
               file.endGroup();
               file.remove(key);
               for (const auto& [name, value] : below.asKeyValueRange())
                   file.setValue(key + '/' + name, value);
           });
}

QStringList Gq_Settings::entryList(const QString& key) const {
    SettingsFile file(*this);
    file.beginGroup(key);
    return file.childKeys();
}

QStringList Gq_Settings::subkeyList(const QString& key) const {
    SettingsFile file(*this);
    file.beginGroup(key);
    return file.childGroups();
}

QString Gq_Settings::readEntry(const QString& key, const QString& def, bool* ok) const {
    return read(*this, key, def, ok, [](const QString& text, bool*) { return text; });
}

int Gq_Settings::readNumEntry(const QString& key, int def, bool* ok) const {
    return read(*this, key, def, ok, [](const QString& text, bool* valid) { return text.toInt(valid); });
}

double Gq_Settings::readDoubleEntry(const QString& key, double def, bool* ok) const {
    return read(*this, key, def, ok, [](const QString& text, bool* valid) { return text.toDouble(valid); });
}

bool Gq_Settings::readBoolEntry(const QString& key, bool def, bool* ok) const {
    return read(*this, key, def, ok, [](const QString& text, bool* valid) {
        const bool value = text == "true" || text == "1";
        *valid = value || text == "false" || text == "0";
        return value;
    });
}

QStringList Gq_Settings::readListEntry(const QString& key, bool* ok) const {
    const SettingsFile file(*this);
    const bool exists = namesAnEntry(key) && file.contains(key);
    if (ok) *ok = exists;
    return exists ? file.value(key).toStringList() : QStringList();
}

bool Gq_Settings::writeEntry(const QString& key, const Gq_WidgetPlacement& placement) {
    return writeEntry(key, placement.encode()) && placement.isValid();
}

Gq_WidgetPlacement Gq_Settings::readWidgetPlacementEntry(const QString& key, const Gq_WidgetPlacement& def,
                                                         bool* ok) const {
    return read(*this, key, def, ok, [](const QString& text, bool* valid) {
        const Gq_WidgetPlacement placement(text);
        *valid = placement.isValid();
        return placement;
    });
}

bool Gq_Settings::writeEntry(const QString& key, const Gq_RecentFileList& list) {
    const QRegularExpression fileEntry(QRegularExpression::anchoredPattern("File[\\d]+"),
                                       QRegularExpression::CaseInsensitiveOption);
    return changeSettings(*this, [&](QSettings& file) {
        file.beginGroup(key);
        for (const QString& name : file.childKeys().filter(fileEntry)) file.remove(name);
        int number = 0;
        for (const QString& fileName : list) file.setValue("File" + QString::number(++number), fileName);
    });
}

Gq_RecentFileList Gq_Settings::readRecentFileListEntry(const QString& key, bool* ok) const {
    QStringList names = entryList(key);
    std::ranges::stable_sort(names, {}, trailingNumber);
    Gq_RecentFileList list;
    for (const QString& name : names) {
        const QString fileName = readEntry(key + '/' + name);
        if (fileName.isEmpty()) continue;
        if (list.size() == list.capacity()) list.set_capacity(list.capacity() + 1);
        list.push_back(fileName);
    }
    if (ok) *ok = true;
    return list;
}

bool Gq_Settings::writeEntry(const QString& key, const Gq_ShowChoice& choice) {
    return writeEntry(key, Gq_ShowChoice::encode(choice, true));
}

Gq_ShowChoice Gq_Settings::readShowChoiceEntry(const QString& key, bool* ok) const {
    return Gq_ShowChoice::decode(readEntry(key, {}, ok).toUtf8());
}
