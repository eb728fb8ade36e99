#pragma once

#include <atomic>

#include "foundation/portability/messages/Port_MsgManDefault.h"

// While it lives, a fatal message of the GUI thread is shown in a box before the process ends.
class Gq_FatalErrorMsgHandler : public Port_MsgManDefault {
public:
    Gq_FatalErrorMsgHandler();
    ~Gq_FatalErrorMsgHandler() override;

    // For any thread.
    static bool isBoxOpen() { return isBoxOpen_; }

    void msgWrite(MsgType type, const wchar_t* text) override;

private:
    static inline std::atomic<bool> isBoxOpen_ = false;
};
