#pragma once

#include <cstddef>
#include <iterator>
#include <span>

#include "foundation/portstd/FormatSpec.h"

// What messages are made of.
namespace Port {

// The kinds of messages. Listeners, catalogues and logs rely on the numbers.
enum class MsgType {
    Error = 0,
    Warning = 1,
    Status = 2,  // printed as the bare text, without a line end of its own
    Debug = 3,
    Internal = 4,   // something went wrong in the system itself, which goes on
    Fatal = 5,      // the same, and the process ends
    UserFatal = 6,  // the user's input or surroundings make going on impossible; the process ends
    Info = 7,
    Exception = 8,
};

struct MsgTypeNames {
    const char* name;       // in filters and logs
    const wchar_t* header;  // in front of a line on the console
};
inline constexpr MsgTypeNames kMsgTypes[] = {
    {"error", L"ERROR"},
    {"warning", L"WARNING"},
    {"status", L""},
    {"debug", L"DEBUG"},
    {"internal", L"INTERNAL_ERROR"},
    {"fatal", L"FATAL_ERROR"},
    {"user_fatal", L"ERROR"},
    {"info", L"INFO"},
    {"exception", L"EXCEPTION"},
};

// Null and the empty text for what is no type.
constexpr MsgTypeNames namesOf(MsgType type) {
    const auto index = static_cast<std::size_t>(type);
    return index < std::size(kMsgTypes) ? kMsgTypes[index] : MsgTypeNames{nullptr, L""};
}

// Where a message comes from. The texts are fixed ones of the issuing code.
struct MsgOrigin {
    const char* application = "";  // the issuing library's word, which also names its message catalogue
    const char* sourceFile = "";
    int line = 0;
    const char* revision = "";
};

// The arguments of a message, in the order in which its format takes them.
using MsgArguments = std::span<const FormatArgument>;

}  // namespace Port
