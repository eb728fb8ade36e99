#include "gui/appfw/detail/Gq_FatalErrorMsgHandler.h"

#include <QMessageBox>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portstd/Port_WideText.h"
#include "gui/appfw/Gq_Application.h"

Gq_FatalErrorMsgHandler::Gq_FatalErrorMsgHandler() : Port_MsgManDefault(nullptr) {
    Port_MsgDispatcher::addMsgMan(this);
}

Gq_FatalErrorMsgHandler::~Gq_FatalErrorMsgHandler() { Port_MsgDispatcher::removeMsgMan(this); }

void Gq_FatalErrorMsgHandler::msgWrite(MsgType type, const wchar_t* text) {
    if ((type != MsgType::Fatal && type != MsgType::UserFatal) || !Gq_Application::isGuiThread()) return;

    int count = 0;
    wchar_t** const lines = msgFormat(type, getClean(), getMaxLineWidth(), text, &count);
    QString joined;
    for (int index = 0; index < count; ++index) {
        joined += QString::fromWCharArray(lines[index]);
        if (!joined.endsWith('\n')) joined += '\n';
    }
    Port::wcsdel(lines, count);

    QApplication::setOverrideCursor(Qt::ArrowCursor);
    const Gq_Application* application = Gq_Application::getInstance();
    QMessageBox box(QMessageBox::Critical, application ? application->getAppName() : QString(), joined,
                    QMessageBox::Ok);
    box.setTextFormat(Qt::PlainText);
    isBoxOpen_ = true;
    box.exec();
    isBoxOpen_ = false;
}
