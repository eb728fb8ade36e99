#pragma once

#include "foundation/portability/messages/Port_MsgManDefault.h"

// While it lives, a fatal message of the GUI thread is shown in a box before the process ends.
class Gq_FatalErrorMsgHandler : public Port_MsgManDefault {
public:
    Gq_FatalErrorMsgHandler();
    ~Gq_FatalErrorMsgHandler() override;

    void msgWrite(MsgType type, const wchar_t* text) override;
};
