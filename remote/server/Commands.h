#pragma once

#include <cstdint>
#include <string_view>

#include "remote/server/EngineCall.h"

class Pel_Server;

// Looks at the arguments of a call before the engine gets them, changes them, or throws CallRefusal.
using ArgumentCheck = void (*)(EngineCall& call, Pel_Server& server);

// What a client can ask for. Unless it says otherwise, it is refused without a session, and given up when the
// client leaves.
struct Command {
    std::string_view name;
    const remote::RemoteFunction* function;
    std::uint32_t (EngineCall::*call)();
    LengthRule lengths = {};
    ArgumentCheck check = nullptr;
    bool needsSession = true;
    bool endsWithClient = true;

    // The exceptions.
    constexpr Command forEverybody() const {
        Command command = *this;
        command.needsSession = false;
        return command;
    }
    constexpr Command toItsEnd() const {
        Command command = *this;
        command.endsWithClient = false;
        return command;
    }
};

// Null when there is none with exactly this name.
const Command* findCommand(std::string_view name);
