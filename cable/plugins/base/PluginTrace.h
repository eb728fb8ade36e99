#pragma once

#include "engine/api/PelJtag.h"

#include <cstdint>
#include <exception>
#include <string>

// The plug-in's side of the callback table that the engine hands over when it loads the library. Each
// plug-in library has a table of its own; without one, or without an entry, nothing is reported.
namespace PelPluginInterface {

void reportMessage(std::uint32_t sessionHandle, std::uint32_t msgType, const char* text);

// False when the engine wants long work to end. To be asked between slices of many clocks, of a shift or of a
// long wait.
bool mayGoOn();

// Levels: 1 errors and refusals, 2 status notes, 3 scan results, 4 details, 5 bits and network traffic,
// 6 single calls. Texts from outside are arguments, never the format.
[[gnu::format(printf, 2, 3)]] void printLog(std::uint32_t level, const char* format, ...);
void dumpBuffer(std::uint32_t level, const char* label, const void* buffer, std::uint32_t bitCount);

// Reports that an operation begins, and at the end of the scope how it went.
class MethodTrace {
public:
    explicit MethodTrace(const char* operation);
    ~MethodTrace();
    MethodTrace(const MethodTrace&) = delete;
    MethodTrace& operator=(const MethodTrace&) = delete;

    // Each takes the result text from the value and answers the value.
    std::uint32_t status(std::uint32_t status);
    std::uint32_t number(std::uint32_t number);
    const char* text(const char* text);

private:
    std::string result_;
};

// Runs an operation that answers a status. An exception ends here: the log gets its text.
template <class Operation>
std::uint32_t guarded(Operation operation) {
    try {
        return operation();
    } catch (const std::exception& problem) {
        printLog(1, "<PelPlugin> %s\n", problem.what());
        return PELJTAG_FAILURE;
    }
}

template <class Operation>
std::uint32_t traced(const char* name, Operation operation) {
    MethodTrace trace(name);
    return trace.status(guarded(operation));
}

}  // namespace PelPluginInterface
