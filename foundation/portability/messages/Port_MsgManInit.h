#pragma once

#include "platform/Export.h"

// The message layer exists as long as an object of this type does; see Port_StartUp.h. The first one loads
// the message dispatcher and puts it into service, the last one takes it out again. Without a component
// factory they do nothing.
class DORVEL_API Port_MsgManInit {
public:
    Port_MsgManInit();
    Port_MsgManInit(const Port_MsgManInit&) = delete;
    ~Port_MsgManInit();

private:
    bool counts_;
};
