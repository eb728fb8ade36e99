#pragma once

#include "foundation/portability/messages/Port_MsgDispatcher.h"

// For formats whose mistakes end the process with a message: as long as it lives, such a message throws
// Refused instead, and no message is shown.
class Survival {
public:
    struct Refused {};

    Survival() {
        Port_MsgDispatcher::setAbort(&refuse);
        Port_MsgDispatcher::removeMsgMan(console_);
    }
    ~Survival() {
        Port_MsgDispatcher::unsetAbort(&refuse);
        Port_MsgDispatcher::addMsgMan(console_);
    }
    Survival(const Survival&) = delete;
    Survival& operator=(const Survival&) = delete;

private:
    [[noreturn]] static void refuse() { throw Refused(); }

    Port_MsgMan* const console_ = Port_MsgDispatcher::getDefaultMsgMan();
};
