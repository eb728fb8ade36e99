#include "remote/client/jtag/Pel_command.h"

#include <algorithm>
#include <bit>
#include <cstdarg>

#include "remote/client/jtag/RemoteCall.h"
#include "remote/client/jtag/detail/Client.h"

using namespace remote;

namespace {

constexpr std::uint32_t kByPointer[] = {
    PEL_ARG_UINT8,    PEL_ARG_UINT8_ARRAY, PEL_ARG_UINT32, PEL_ARG_UINT32_ARRAY, PEL_ARG_ULL64,
    PEL_ARG_DOUBLE64, PEL_ARG_HASH_MAP,    PEL_ARG_VECTOR, PEL_ARG_CSTR,
};

bool isByPointer(std::uint32_t tag) {
    return (tag & PEL_ARG_INOUT) != 0 && std::ranges::count(kByPointer, tag & ~PEL_ARG_INOUT) > 0;
}

// Takes every value off the list by its own type, up to a tag that isn't one.
void collectArguments(CallArguments& arguments, std::va_list& list) {
    for (;;) {
        const auto tag = va_arg(list, std::uint32_t);
        switch (tag) {
            case PEL_ARG_END:
                return;
            case PEL_ARG_IN | PEL_ARG_UINT8:
            case PEL_ARG_IN | PEL_ARG_UINT32:
                arguments.addNumber(tag & 0xFF, va_arg(list, std::uint32_t));
                break;
            case PEL_ARG_IN | PEL_ARG_ULL64:
                arguments.addNumber(PEL_ARG_ULL64, va_arg(list, std::uint64_t));
                break;
            case PEL_ARG_IN | PEL_ARG_DOUBLE64:
                arguments.addNumber(PEL_ARG_DOUBLE64, std::bit_cast<std::uint64_t>(va_arg(list, double)));
                break;
            case PEL_ARG_IN | PEL_ARG_PROGRESS:
                arguments.addProgress(va_arg(list, PelJtagProgressFunc));
                break;
            case PEL_ARG_IN | PEL_ARG_CSTR_ARRAY: {
                const auto all = arguments.all();
                if (all.empty() || all.back().tag != (PEL_ARG_IN | PEL_ARG_UINT32)) return arguments.refuse();
                arguments.addTexts(va_arg(list, const char* const*),
                                   static_cast<std::uint32_t>(all.back().number));
                break;
            }
            default:
                if (!isByPointer(tag)) return arguments.refuse();
                arguments.addPointer(tag, va_arg(list, void*));
        }
    }
}

}  // namespace

std::uint32_t Pel_command(std::uint32_t session, const char* function, ...) {
    CallArguments arguments;
    std::va_list list;
    va_start(list, function);
    collectArguments(arguments, list);
    va_end(list);
    return exported(session, [&] { return Client::instance().call(session, function, arguments); });
}

void Pel_clientMessage(std::uint32_t session, std::uint32_t type, const char* text) {
    Client::instance().message(session, type, text);
}
