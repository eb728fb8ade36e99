#include "gui/appfw/commands/Gq_CmdManager.h"

#include <cstdint>

#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/commands/StandardCommands.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/appfw/images/Gq_IconFactory.h"

using gui::CommandGroup;

namespace {

constexpr int kRecentFileCommands = 16;
constexpr int kToolBarCommands = 16;
constexpr int kWindowCommands = 9;

bool isWordCharacter(QChar character) { return character.isLetterOrNumber() || character == '_'; }

struct StandardCommand {
    explicit StandardCommand(const char* name) {
        gui::commonCmdProperties(name, menuText, statusLineText, toolTipText, accel, withImage, imageName);
    }

    QString menuText, statusLineText, toolTipText, accel, imageName;
    bool withImage = false;
};

}  // namespace

Gq_CmdManager::Gq_CmdManager() {
    if (qApp) qApp->installEventFilter(this);
}

Gq_CmdManager* Gq_CmdManager::getInstance() {
    static auto* const instance = new Gq_CmdManager;
    return instance;
}

// White space goes, but for one blank between two words.
QString Gq_CmdManager::normalizeCmdName(const char* name) const {
    QString normal;
    for (const QString& piece : gui::toQString(name).simplified().split(' ', Qt::SkipEmptyParts)) {
        if (!normal.isEmpty() && isWordCharacter(normal.back()) && isWordCharacter(piece.front()))
            normal += ' ';
        normal += piece;
    }
    return normal.toLower();
}

int Gq_CmdManager::findCmdId(const char* name) const { return ids_.value(normalizeCmdName(name), -1); }

int Gq_CmdManager::getCmdId(const char* name) const {
    int& id = ids_[normalizeCmdName(name)];
    if (id == 0) {
        id = minCmdId() + static_cast<int>(commands_.size());
        Command& added = commands_.emplace_back();
        added.name = normalizeCmdName(name);
        added.menuText = gui::toQString(name);
    }
    return id;
}

bool Gq_CmdManager::isDefined(int id) const {
    return id >= minCmdId() && id - minCmdId() < std::ssize(commands_);
}

const Gq_CmdManager::Command& Gq_CmdManager::command(int id) const {
    static const auto* const none = new Command;
    return isDefined(id) ? commands_[id - minCmdId()] : *none;
}

int Gq_CmdManager::defineCmd(const char* name, const QString& menuText, const QString& statusLineText,
                             const QString& toolTipText, const QString& accel, bool withImage,
                             const char* imageName) {
    const int id = getCmdId(name);
    Command& defined = commands_[id - minCmdId()];
    if (!defined.onlyNamed) return id;
    defined = {defined.name, menuText, statusLineText, toolTipText, QKeySequence(accel), defined.icon, false};
    if (withImage) loadIconSet(id, imageName);
    return id;
}

int Gq_CmdManager::defineCmdRange(const char* baseName, int first, int last, const QString& menuText,
                                  bool appendNumber, const QString& statusLineText,
                                  const QString& toolTipText) {
    int firstId = -1;
    for (std::int64_t number = first; number <= last; ++number) {
        const QByteArray digits = QByteArray::number(static_cast<qlonglong>(number));
        const int id = defineCmd(QByteArray(baseName) + digits, appendNumber ? menuText + digits : menuText,
                                 statusLineText, toolTipText);
        if (number == first) firstId = id;
    }
    return firstId;
}

void Gq_CmdManager::defineGroup(CommandGroup group) {
    for (const char* name : gui::standardCommandNames(group)) {
        const StandardCommand standard(name);
        defineCmd(name, standard.menuText, standard.statusLineText, standard.toolTipText, standard.accel,
                  standard.withImage, standard.imageName.toUtf8());
    }
}

void Gq_CmdManager::defineStandardRange(const char* name, int count) {
    const StandardCommand standard(name);
    defineCmdRange(name, 1, count, standard.menuText, true, standard.statusLineText, standard.toolTipText);
}

void Gq_CmdManager::defineCommonFileCmds() {
    defineGroup(CommandGroup::File);
    defineStandardRange("file-mru-file", kRecentFileCommands);
}

void Gq_CmdManager::defineCommonEditCmds() { defineGroup(CommandGroup::Edit); }

void Gq_CmdManager::defineCommonViewCmds() {
    defineGroup(CommandGroup::View);
    defineStandardRange("view-toolbar-list", kToolBarCommands);
}

void Gq_CmdManager::defineCommonWindowCmds() {
    defineGroup(CommandGroup::Window);
    defineStandardRange("window-list-window", kWindowCommands);
}

void Gq_CmdManager::defineCommonHelpCmds() { defineGroup(CommandGroup::Help); }

QString Gq_CmdManager::buildIconSetNameBase(const char* name) {
    return "gq-cmd-" + gui::toQString(name ? name : "unknown");
}

QIcon Gq_CmdManager::loadIconSet(int id, const char* imageName) {
    if (!isDefined(id)) return {};
    Command& pictured = commands_[id - minCmdId()];
    pictured.icon = Gq_IconFactory::loadIconSet(
        imageName && *imageName ? gui::toQString(imageName) : buildIconSetNameBase(pictured.name.toUtf8()));
    return pictured.icon;
}

void Gq_CmdManager::requestCmdStatusLineAndToolTipText(int id, QString& statusLineText,
                                                       QString& toolTipText) {
    answerStatusLineAndToolTipTextRequest({}, {});
    emit cmdStatusLineAndToolTipTextRequested(id);
    statusLineText = answeredStatusLine_.isEmpty() ? getStatusLineText(id) : answeredStatusLine_;
    toolTipText = answeredToolTip_.isEmpty() ? getToolTipText(id) : answeredToolTip_;
}

void Gq_CmdManager::answerStatusLineAndToolTipTextRequest(const QString& statusLineText,
                                                          const QString& toolTipText) {
    answeredStatusLine_ = statusLineText;
    answeredToolTip_ = toolTipText;
}

void Gq_CmdManager::requestCmdHelpFileNameAndTopic(int id, QString& helpFile, QString& topic) {
    answerCmdHelpFileNameAndTopicRequest({}, {});
    emit cmdHelpFileNameAndTopicRequested(id);
    const Gq_Application* application = Gq_Application::getInstance();
    helpFile =
        answeredHelpFile_.isEmpty() && application ? application->getHelpFileName() : answeredHelpFile_;
    topic = answeredTopic_.isEmpty() ? getCmdName(id) : answeredTopic_;
}

void Gq_CmdManager::answerCmdHelpFileNameAndTopicRequest(const QString& helpFile, const QString& topic) {
    answeredHelpFile_ = helpFile;
    answeredTopic_ = topic;
}

void Gq_CmdManager::showHelp(const QString& helpFile, const QString& topic) {
    if (!helpFile.isEmpty() && !topic.isEmpty())
        Gq_HelpManager::getInstance()->showHelpTopic(helpFile, topic);
}

void Gq_CmdManager::showCommandHelp(int id) {
    QString helpFile, topic;
    requestCmdHelpFileNameAndTopic(id, helpFile, topic);
    showHelp(helpFile, topic);
}
