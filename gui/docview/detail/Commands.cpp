#include "gui/docview/detail/Commands.h"

#include <QApplication>

#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/docview/Gq_MvFactory.h"
#include "gui/docview/Gq_MvModel.h"

namespace gui {

int commandId(const char* name) { return Gq_CmdManager::getInstance()->getCmdId(name); }

int CommandRange::idOf(int index) const { return commandId(baseName + QByteArray::number(index + 1)); }

int CommandRange::indexOf(int cmdId) const {
    for (int index = 0; index < count; ++index)
        if (idOf(index) == cmdId) return index;
    return -1;
}

bool ask(Gq_MvCmdTarget& target, Gq_MvCmdRequest::Type type, Gq_MvCmdWidget& widget) {
    Gq_MvCmdRequest request(widget.getCmdId(), type, &widget);
    return target.onCmdRequest(&request);
}

bool isHandled(Gq_MvCmdTarget& target, const char* cmdName) {
    Gq_MvCmdWidget widget(commandId(cmdName), {});
    ask(target, Gq_MvCmdRequest::HasCmdHandlerRequest, widget);
    return widget.hasHandler();
}

bool findCommandHelp(Gq_MvFactory* factory, int cmdId, QString& helpFileName) {
    if (!factory) return false;
    const QString file = factory->getHelpFileName();
    const QString topic = Gq_CmdManager::getInstance()->getCmdName(cmdId);
    if (!Gq_HelpManager::getInstance()->isHelpTopicAvailable(file, topic)) return false;
    helpFileName = file;
    return true;
}

bool findCommandHelp(const Gq_MvModel* model, int cmdId, QString& helpFileName) {
    return model && findCommandHelp(model->getFactory(), cmdId, helpFileName);
}

QString withoutMnemonic(QString text) { return text.replace('&', "&&"); }

QString numberedItem(int index, const QString& text) {
    return QString::asprintf("&%d ", index + 1) + withoutMnemonic(text);
}

bool isInActiveWindow(const QWidget& widget) {
    const QWidget* const active = QApplication::activeWindow();
    return active && (active == widget.window() || active->parentWidget() == widget.window());
}

}  // namespace gui
