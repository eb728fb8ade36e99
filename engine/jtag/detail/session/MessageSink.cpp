#include "engine/jtag/detail/session/MessageSink.h"

#include <cstdio>
#include <memory>
#include <string>

#include "engine/jtag/detail/session/ChainUse.h"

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
        // A function that answers every error with a call that fails, too, would never return.
        constexpr int kMostNested = 3;
        static thread_local int nested = 0;
        if (nested == kMostNested) return;
        ++nested;
        const std::unique_ptr<int, void (*)(int*)> leave(&nested, [](int* count) { --*count; });
        const Callback callback;
        function(handle, type, text);
    } else if (type != PEL_MSG_DEBUG) {
        std::fputs((std::string(prefixOf(type)) + text).c_str(), stdout);
    }
}

}  // namespace PelRT
