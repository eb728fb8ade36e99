#pragma once

#include <cstdint>
#include <initializer_list>
#include <new>
#include <source_location>
#include <stdexcept>
#include <string>
#include <string_view>

#include "foundation/portstd/Port_Printf.h"
#include "tools/memmerge/engine/Result.h"
#include "tools/memmerge/engine/messages/Catalogue.h"
#include "tools/memmerge/engine/messages/Place.h"

// A message goes to the listing and, as one status line, to every message manager of the process. None ends
// the process.
namespace memmerge {

enum MessageClass : std::uint32_t {
    kStatusMessages = 0x01,
    kInfoMessages = 0x02,
    kWarningMessages = 0x04,
    kErrorMessages = 0x08,
    kInternalErrorMessages = 0x10,
    kFatalMessages = 0x20,
    kDebugMessages = 0x40,
};
inline constexpr std::uint32_t kUsualMessages =
    kInfoMessages | kWarningMessages | kErrorMessages | kInternalErrorMessages | kFatalMessages;

// The classes that are shown; at first none. Each library that holds the engine has its own.
void setMessageFilter(std::uint32_t classes);
std::uint32_t getMessageFilter();

void listMessage(MessageClass kind, const Place& place, Message message,
                 std::initializer_list<Port::FormatArgument> arguments);
void listDebug(std::string_view text, std::source_location origin = std::source_location::current());

void listWarningAt(const Place& place, Message message, const auto&... values) {
    listMessage(kWarningMessages, place, message, {Port::FormatArgument(values)...});
}
void listErrorAt(const Place& place, Message message, const auto&... values) {
    listMessage(kErrorMessages, place, message, {Port::FormatArgument(values)...});
}
void listWarning(Message message, const auto&... values) { listWarningAt({}, message, values...); }
void listError(Message message, const auto&... values) { listErrorAt({}, message, values...); }

// An error that ends the operation.
[[noreturn]] void failAt(const Place& place, Result result, Message message, const auto&... values) {
    listErrorAt(place, message, values...);
    throw Failure{result};
}
[[noreturn]] void fail(Result result, Message message, const auto&... values) {
    failAt({}, result, message, values...);
}

Result reportExhaustedMemory();

// Runs an operation of the engine for a caller who wants no exceptions.
Result resultOf(auto operation) {
    try {
        operation();
        return Result::Success;
    } catch (const Failure& failure) {
        return failure.result;
    } catch (const std::bad_alloc&) {
        return reportExhaustedMemory();
    } catch (const std::length_error&) {
        return reportExhaustedMemory();
    }
}

}  // namespace memmerge
