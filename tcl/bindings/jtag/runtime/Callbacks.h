#pragma once

#include "platform/Export.h"

// What the engine calls while a command runs. These functions run Tcl commands in the interpreter that named
// them, or in the `globalInterp` where none did, and leave its result and error information as they were. A
// text is handed over as one word and never evaluated.

// Prints the message with `puts`, behind "Error:", "Warning:", "Status:" or "Info:" as its type asks; without
// an interpreter that can do so, to the standard output.
DORVEL_API void default_messageRouter(unsigned int handle, unsigned int msgType, const char* msg);

// Calls the session's command in the `messageRouterMap` with session, type and text. A message that the
// command fails to take is printed, and so is the first reason; also one that comes on another thread than
// that of the command.
DORVEL_API void messageRouter(unsigned int handle, unsigned int msgType, const char* msg);

// Calls the command `progressCallBackFunc` with these four numbers and answers its result; without such a
// command the answer is 1. A 0 stops the operation. It is also the answer when the command fails, gives no
// integer or has lost its interpreter; the session is told so once in each operation.
DORVEL_API int progressCallBack(unsigned int handle, unsigned int total, unsigned int current,
                                unsigned int phase);

namespace bindings {

// While one of these lives, the two routers drop all messages.
class Silence {
public:
    Silence();
    ~Silence();
    Silence(const Silence&) = delete;
    Silence& operator=(const Silence&) = delete;
};

}  // namespace bindings
