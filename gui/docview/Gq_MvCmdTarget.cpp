#include "gui/docview/Gq_MvCmdTarget.h"

#include <QMetaMethod>

#include "gui/appfw/basics/Gq_Notifier.h"
#include "gui/appfw/basics/Gq_SignalSlot.h"
#include "gui/appfw/commands/StandardCommands.h"
#include "gui/docview/detail/Commands.h"

bool Gq_MvCmdTarget::commonCmdProperties(const char* cmdName, QString& menuText, QString& statusLineText,
                                         QString& toolTipText, QString& accel, bool& loadIcon,
                                         QString& iconName) {
    return gui::commonCmdProperties(cmdName, menuText, statusLineText, toolTipText, accel, loadIcon,
                                    iconName);
}

int Gq_MvCmdTarget::getSlotId(const char* slotSignature) {
    return Gq_SignalSlot::getSlotId(getTargetObject(), slotSignature);
}

QList<QByteArray> Gq_MvCmdTarget::parametersOf(int slot) {
    return getTargetObject()->metaObject()->method(slot).parameterTypes();
}

void Gq_MvCmdTarget::defineCmdHandler(const char* cmdName, const char* slotSignature, const char*) {
    const int id = gui::commandId(cmdName), slot = getSlotId(slotSignature);
    if (slot < 0) return;
    const QList<QByteArray> parameters = parametersOf(slot);
    if (parameters.isEmpty() || parameters == QList<QByteArray>{"int"}) handlers_[id] = slot;
}

void Gq_MvCmdTarget::defineCmdUpdater(const char* cmdName, const char* slotSignature, const char*) {
    const int id = gui::commandId(cmdName), slot = getSlotId(slotSignature);
    if (slot >= 0 && parametersOf(slot) == QList<QByteArray>{"Gq_MvCmdWidget*"}) updaters_[id] = slot;
}

void Gq_MvCmdTarget::defineCmdHandlerRange(const char* baseName, int first, int last,
                                           const char* slotSignature, const char* sourceFileName) {
    for (qint64 number = first; number <= last; ++number)
        defineCmdHandler(baseName + QByteArray::number(number), slotSignature, sourceFileName);
}

void Gq_MvCmdTarget::defineCmdUpdaterRange(const char* baseName, int first, int last,
                                           const char* slotSignature, const char* sourceFileName) {
    for (qint64 number = first; number <= last; ++number)
        defineCmdUpdater(baseName + QByteArray::number(number), slotSignature, sourceFileName);
}

void Gq_MvCmdTarget::defineCmdStatusLineAndToolTipText(const char* cmdName, const QString& statusLineText,
                                                       const QString& toolTipText, const char*) {
    texts_[gui::commandId(cmdName)] = {statusLineText, toolTipText};
}

bool Gq_MvCmdTarget::handleCmd(int cmdId) {
    if (!hasCmdHandler(cmdId)) return false;
    Gq_SignalSlot::callSlot(getTargetObject(), getCmdHandlerSlotId(cmdId), cmdId);
    return true;
}

bool Gq_MvCmdTarget::updateCmdWidget(Gq_MvCmdWidget* cmdWidget) {
    if (!cmdWidget || !hasCmdUpdater(cmdWidget->getCmdId())) return false;
    Gq_SignalSlot::callSlot(getTargetObject(), getCmdUpdaterSlotId(cmdWidget->getCmdId()), cmdWidget);
    return true;
}

bool Gq_MvCmdTarget::getCmdStatusLineAndToolTipText(int cmdId, QString& statusLineText,
                                                    QString& toolTipText) {
    const auto found = texts_.constFind(cmdId);
    if (found == texts_.cend()) return false;
    statusLineText = found->statusLine;
    toolTipText = found->toolTip;
    return true;
}

bool Gq_MvCmdTarget::getCmdHelpFileNameAndTopic(int, QString&, QString&) { return false; }

bool Gq_MvCmdTarget::onCmdRequest(Gq_MvCmdRequest* request) {
    if (!request) return false;
    Gq_MvCmdWidget* const widget = request->cmdWidget;
    QString first, second;
    switch (request->type) {
        case Gq_MvCmdRequest::DoCmdRequest:
            return handleCmd(request->cmdId);
        case Gq_MvCmdRequest::UpdateCmdWidgetRequest:
            return updateCmdWidget(widget);
        case Gq_MvCmdRequest::HasCmdHandlerRequest:
            if (!hasCmdHandler(request->cmdId)) return false;
            if (widget) widget->setHasHandlerTrue();
            return true;
        case Gq_MvCmdRequest::CmdStatusLineAndToolTipTextRequest:
            if (!getCmdStatusLineAndToolTipText(request->cmdId, first, second)) return false;
            if (widget) widget->setCmdStatusLineAndToolTipText(first, second);
            return true;
        case Gq_MvCmdRequest::CmdHelpFileNameAndTopicRequest:
            if (!getCmdHelpFileNameAndTopic(request->cmdId, first, second)) return false;
            if (widget) widget->setCmdHelpFileNameAndTopic(first, second);
            return true;
        default:
            return false;
    }
}

bool Gq_MvCmdTarget::processDoCmdRequest(int cmdId) {
    Gq_MvCmdRequest request(cmdId, Gq_MvCmdRequest::DoCmdRequest, nullptr);
    return onCmdRequest(&request);
}

void Gq_MvCmdTarget::sendDoCmdRequest(const char* cmdName) { processDoCmdRequest(gui::commandId(cmdName)); }

void Gq_MvCmdTarget::postDoCmdRequest(const char* cmdName) {
    const int id = gui::commandId(cmdName);
    if (QObject* const object = getTargetObject())
        Gq_Notifier::appendSlotCall(object, SLOT(onPostedDoCmdRequest(int)), id);
}
