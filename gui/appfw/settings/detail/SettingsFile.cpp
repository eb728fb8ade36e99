#include "gui/appfw/settings/detail/SettingsFile.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QLockFile>
#include <QTemporaryDir>
#include <cstdint>
#include <optional>

#include "platform/files/FileContent.h"
#include "platform/files/FileReplacement.h"

namespace gui {
namespace {

constexpr unsigned kForTheUserOnly = 0600;

// Nothing when it can't be read. A file that isn't there is empty.
std::optional<std::string> contentOf(const QString& path) {
    if (!QFileInfo::exists(path)) return "";
    return platform::fileContent(QFile::encodeName(path).toStdString(), SIZE_MAX);
}

// Qt would put a file in place that a full disk has cut off, and report nothing. So it writes a draft, which
// is read again under another name, as what it has written under one it takes from memory.
std::optional<std::string> changed(const std::string& content, const Gq_Settings& store, const QDir& drafts,
                                   const std::function<void(QSettings&)>& change) {
    const QString draft = drafts.filePath("draft"), written = drafts.filePath("written");
    if (!platform::replaceFile(QFile::encodeName(draft).toStdString(), content)) return std::nullopt;
    QStringList keys;
    {
        QSettings file(draft, QSettings::IniFormat);
        store.initQSettings(file, {});
        change(file);
        while (!file.group().isEmpty()) file.endGroup();
        keys = file.allKeys();
    }
    if (!QFile::rename(draft, written) || QSettings(written, QSettings::IniFormat).allKeys() != keys)
        return std::nullopt;
    std::optional<std::string> result = contentOf(written);
    const bool isCutOff = result && !result->empty() && !result->ends_with('\n');
    return isCutOff ? std::nullopt : result;
}

// Qt reads a file again only when its size or the millisecond of its date is another one.
void giveLaterDate(int descriptor, const QDateTime& old) {
    QFile file;
    if (!old.isValid() || !file.open(descriptor, QFile::WriteOnly)) return;
    file.setFileTime(std::max(QDateTime::currentDateTime(), old.addMSecs(1)), QFile::FileModificationTime);
}

}  // namespace

bool changeSettings(const Gq_Settings& store, const std::function<void(QSettings& file)>& change) {
    const QString path = QSettings("Dorvel").fileName();
    QDir().mkpath(QFileInfo(path).path());
    QLockFile lock(path + ".lock");  // which every QSettings takes while it writes that file
    const QTemporaryDir drafts(path + ".XXXXXX");
    if (!drafts.isValid() || !lock.lock()) return false;

    const std::optional<std::string> old = contentOf(path);
    const std::optional<std::string> content =
        old ? changed(*old, store, QDir(drafts.path()), change) : std::nullopt;
    if (!content) return false;
    platform::FileReplacement file(QFile::encodeName(path).toStdString(), kForTheUserOnly);
    file.write(content->data(), content->size());
    giveLaterDate(file.descriptor(), QFileInfo(path).lastModified());
    if (!file.commit()) return false;
    lock.unlock();
    QSettings("Dorvel").sync();  // for all such objects that live in this program
    return true;
}

}  // namespace gui
