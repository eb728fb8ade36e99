#include "gui/appfw/help/Gq_HelpManager.h"

#include <QDir>
#include <QFileInfo>
#include <QUrl>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_FileName.h"
#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/basics/Gq_DataFileLocator.h"
#include "gui/appfw/basics/Gq_SignalSlot.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/help/detail/Gq_HelpMap.h"
#include "gui/appfw/help/detail/OutsidePrograms.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/dialogs/Gq_QueryListDialog.h"

namespace {

struct Lookup {
    const char* label;
    Gq_HelpMap::Found (Gq_HelpMap::*find)(const Gq_HelpMap::String&) const;
    bool (Gq_HelpMap::*has)(const Gq_HelpMap::String&) const;
};
// By TopicPrefix.
constexpr Lookup kLookups[] = {
    {"topic ", &Gq_HelpMap::lookupTopic, &Gq_HelpMap::hasTopic},
    {"index ", &Gq_HelpMap::lookupIndex, &Gq_HelpMap::hasIndex},
    {"", &Gq_HelpMap::lookupAny, &Gq_HelpMap::hasKey},
};

const Lookup* lookupFor(Gq_HelpManager::TopicPrefix prefix) {
    return prefix >= 0 && prefix < std::ssize(kLookups) ? &kLookups[prefix] : nullptr;
}

bool isPath(const QString& helpFile) { return Port::FileName(helpFile.toUtf8().constData()).HasPath(); }

QString keyOf(const QString& helpFile) {
    return isPath(helpFile) ? helpFile : QFileInfo(helpFile).baseName();
}

// The index of the target that the user wants, or -1.
int askForTarget(const Gq_HelpMap::Found& found) {
    const gui::DialogHolder dialog(new Gq_QueryListDialog(Gq_QueryListDialog::ListBox));
    dialog->setHelpButtonVisibility(false);
    dialog->setCaption(Gq_HelpManager::tr("Topics Found"));
    dialog->setTopLabelText(Gq_HelpManager::tr("Select a topic"));
    for (std::size_t index = 0; index < std::min(found.targets.size(), found.titles.size()); ++index)
        dialog->addItem(Gq_String::convert(found.titles[index]));
    return dialog->exec() == QDialog::Accepted && dialog ? dialog->getSelectedIndex() : -1;
}

}  // namespace

Gq_HelpManager::Gq_HelpManager() : debug_(Port_Env::GetEnv("DOR_GUI_HELP_DEBUG")) {}

Gq_HelpManager::~Gq_HelpManager() = default;

Gq_HelpManager* Gq_HelpManager::getInstance() {
    static auto* const instance = new Gq_HelpManager;
    return instance;
}

bool Gq_HelpManager::hasHelpFile(const QString& helpFile) const {
    return helpFiles_.contains(keyOf(helpFile));
}

bool Gq_HelpManager::addHelpFile(const QString& helpFile) { return findHelpFile(helpFile); }

void Gq_HelpManager::appendHelpFilePath(const QString& folder) {
    Gq_DataFileLocator::getInstance()->appendDirectory(Gq_String::convert(folder));
}

Gq_HelpManager::HelpFile* Gq_HelpManager::findHelpFile(const QString& helpFile) {
    const QString key = keyOf(helpFile);
    if (key.isEmpty()) return nullptr;
    if (const auto known = helpFiles_.find(key); known != helpFiles_.end()) return &known->second;

    const String name = Gq_String::convert(key);
    const String path = isPath(helpFile) ? name : Gq_DataFileLocator::findHelpMapFile(name);
    if (path.empty()) {
        warnMissingHelpFile(helpFile);
        return nullptr;
    }
    return &(helpFiles_[key] = {path, std::make_unique<Gq_HelpMap>()});
}

Gq_HelpMap* Gq_HelpManager::getHelpMap(const QString& helpFile) {
    const HelpFile* file = findHelpFile(helpFile);
    if (!file) return nullptr;
    if (file->map->isRead() || file->map->readFile(file->path)) return file->map.get();
    warnMissingHelpFile(helpFile);
    return nullptr;
}

void Gq_HelpManager::warnMissingHelpFile(const QString& helpFile) {
    if (warnedFiles_.contains(helpFile)) return;
    warnedFiles_.insert(helpFile);
    Gq_MessageBox::warning(gui::shownAsText(
        helpFile + ": " +
        tr("The help file for this package was not installed or does not have read permission.\n") +
        tr("Context sensitive help will be unavailable. Please check if help files are installed and are "
           "readable.")));
}

bool Gq_HelpManager::isHelpTopicAvailable(const QString& helpFile, const QString& topic, TopicPrefix prefix) {
    const Gq_HelpMap* map = topic.isEmpty() ? nullptr : getHelpMap(helpFile);
    const Lookup* lookup = lookupFor(prefix);
    return map && lookup && (map->*lookup->has)(Gq_String::convert(topic));
}

bool Gq_HelpManager::showHelpTopic(const QString& helpFile, const QString& topic, TopicPrefix prefix) {
    const Gq_HelpMap* map = getHelpMap(helpFile);
    if (!map || topic.isEmpty()) return false;
    const Lookup* lookup = lookupFor(prefix);
    if (debug_ && lookup)
        Gq_MessageBox::debug(
            gui::shownAsText("Gq_HelpManager - " + helpFile + " - [" + lookup->label + topic + "]"));

    const auto found = lookup ? (map->*lookup->find)(Gq_String::convert(topic)) : Gq_HelpMap::Found();
    if (found.targets.empty()) {
        Gq_MessageBox::information(
            gui::shownAsText(tr("Help not found for [%1 %2]").arg(lookup ? lookup->label : "? ", topic)));
        return false;
    }
    // Without titles there would be nothing to choose from.
    const int chosen = found.targets.size() == 1 || found.titles.empty() ? 0 : askForTarget(found);
    if (chosen < 0) return false;

    const auto& [location, kind] = found.targets[chosen];
    if (kind == Gq_HelpMap::Kind::Pdf) return runPDFReader(location.c_str());
    if (kind == Gq_HelpMap::Kind::Url) return runWebBrowser(location.c_str());
    return showLocalPage(Gq_String::convert(location));
}

// A folder with a table of contents is one of compiled help, which has a viewer of its own where that is
// installed.
bool Gq_HelpManager::showLocalPage(const QString& path) {
    const QString page = QDir::current().absoluteFilePath(path);
    const QString file = gui::withoutAnchor(page);
    if (!QFileInfo(file).dir().entryList({"*.hhc"}, QDir::Files).isEmpty()) {
        const QString unwrapped = gui::findProgram("unwrapped/kemhelpviewer");
        if (gui::startProgram({unwrapped.isEmpty() ? "kemhelpviewer" : unwrapped, "-existing", page}))
            return true;
    }
    QUrl address = QUrl::fromLocalFile(file);
    if (file != page) address.setFragment(page.mid(file.size() + 1));
    return runWebBrowser(address.toEncoded());
}

void Gq_HelpManager::setHelpForWidget(QWidget* widget, const String& helpFile, const String& topic) {
    setWidgetHelp(widget, {Gq_String::convert(helpFile), Gq_String::convert(topic)});
}

void Gq_HelpManager::setHelpForWidget(QWidget* widget, const char* slot) {
    setWidgetHelp(widget, {{}, {}, Gq_SignalSlot::getSlotId(widget, slot)});
}

void Gq_HelpManager::setWidgetHelp(QWidget* widget, const WidgetHelp& help) {
    if (!widget) return;
    if (!widgetHelp_.contains(widget))
        QObject::connect(widget, &QObject::destroyed, [this](QObject* gone) { widgetHelp_.remove(gone); });
    widgetHelp_[widget] = help;
    if (!std::exchange(hearsShiftF1_, true)) {
        QObject::connect(Gq_CmdManager::getInstance(), &Gq_CmdManager::shiftF1HelpRequested,
                         [this](QWidget* clicked) { showWidgetHelp(clicked); });
    }
}

bool Gq_HelpManager::showWidgetHelp(QWidget* widget) {
    while (widget && !widgetHelp_.contains(widget)) widget = widget->parentWidget();
    if (!widget) return false;
    if (Gq_CmdManager::getInstance()->f1HelpIsHandledByToolBar()) return true;

    const WidgetHelp help = widgetHelp_[widget];
    if (help.slot < 0) {
        showHelpTopic(help.helpFile, help.topic);
    } else {
        Gq_SignalSlot::callSlot(widget, help.slot, 0);
    }
    return true;
}

bool Gq_HelpManager::onF1Help() {
    QWidget* const focus = QApplication::focusWidget();
    const Gq_Application* application = Gq_Application::getInstance();
    return showWidgetHelp(focus || !application ? focus : application->mainWidget());
}
