#pragma once

#include "platform/Export.h"

// Keeps the message layer; see Port_StartUp.h. The first one loads the message dispatcher and puts it
// into service, the last one takes it out again. Does nothing while no component factory exists.
class DORVEL_API Port_MsgManInit {
public:
    Port_MsgManInit();
    Port_MsgManInit(const Port_MsgManInit&) = delete;
    ~Port_MsgManInit();

private:
    bool counts_;
};
