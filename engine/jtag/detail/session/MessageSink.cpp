#include "engine/jtag/detail/session/MessageSink.h"

#include <cstdio>
#include <string>

namespace PelRT {
namespace {

const char* prefixOf(std::uint32_t type) {
    switch (type) {
        case PEL_MSG_ERROR:
            return "Error:";
        case PEL_MSG_WARNING:
            return "Warning:";
        case PEL_MSG_STATUS:
            return "Status:";
        case PEL_MSG_INFO:
            return "Info:";
        default:
            return "";
    }
}

}  // namespace

void MessageSink::send(std::uint32_t type, const char* text) const {
    if (function) {
        function(handle, type, text);
    } else if (type != PEL_MSG_DEBUG) {
        std::fputs((std::string(prefixOf(type)) + text).c_str(), stdout);
    }
}

}  // namespace PelRT
