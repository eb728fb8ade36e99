/*
 * Registers a set of callbacks with a plug-in for as long as the log lives, and files what comes
 * through them as messages, formatted lines and finished operations for a test to inspect.
 */
#pragma once

#include <cstdarg>
#include <cstdio>
#include <string>
#include <utility>
#include <vector>

#include "engine/api/PelPlugin.h"

namespace tests {

// Takes the engine's place behind a plug-in's callbacks and keeps what the plug-in reports.
struct PluginLog {
    PluginLog() {
        current = this;
        // Static, so that the table outlives the constructor. Its lambdas capture nothing, as
        // plain function pointers need, and find the log through current.
        static constexpr PelPluginCallbacks kCallbacks{
            [](std::uint32_t, std::uint32_t type, const char* text) {
                current->messages.emplace_back(type, text);
            },
            [](std::uint32_t level, const char* format, std::va_list arguments) {
                char line[1000];
                // Cuts a line off after 999 characters.
                std::vsnprintf(line, sizeof line, format, arguments);
                current->lines.push_back(std::to_string(level) + " " + line);
            },
            [](std::uint32_t, const char*, const void*, std::uint32_t) {},
            [](const char* operation) { current->open.emplace_back(operation); },
            [](const char* result) {
                // A result belongs to the operation begun last: when A begins and then B, B's
                // result comes first.
                current->calls.emplace_back(current->open.back(), result);
                current->open.pop_back();
            },
        };
        PelPlugin_setCallbacks(&kCallbacks);
    }
    ~PluginLog() {
        // Null callbacks, as the lambdas must not run once the log is gone.
        static constexpr PelPluginCallbacks kNone{};
        PelPlugin_setCallbacks(&kNone);
    }

    std::vector<std::pair<std::uint32_t, std::string>> messages;  // type and text
    std::vector<std::string> lines;                               // "level text"
    std::vector<std::pair<std::string, std::string>> calls;  // operation and result, in the order they ended
    std::vector<std::string> open;

    static inline PluginLog* current = nullptr;
};

}  // namespace tests
