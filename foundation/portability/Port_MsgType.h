#pragma once

namespace Port {

// The kinds of messages. Listeners, catalogues and logs rely on the numbers.
enum class MsgType {
    Error = 0,
    Warning = 1,
    Status = 2,      // printed as the bare text, without a line end of its own
    Debug = 3,
    Internal = 4,    // something in the system itself went wrong, which it survives
    Fatal = 5,       // the same, but the process ends
    UserFatal = 6,   // the user's input or surroundings make going on impossible; the process ends
    Info = 7,
    Exception = 8,
};

}  // namespace Port
