#pragma once

#include <cstdint>
#include <exception>
#include <span>
#include <type_traits>

#include "engine/api/PelJtag.h"
#include "platform/Export.h"
#include "remote/client/jtag/Pel_command.h"
#include "remote/protocol/RemoteFunction.h"

// Calls a function of the engine's C interface at the debug server with the arguments of the C function:
//
//     std::uint32_t PelJtag_target_lock(std::uint32_t handle, std::uint32_t msWait, std::uint32_t* status) {
//         return remoteCall("PelJtag_target_lock", handle, msWait, status);
//     }
//
// The table of remote functions tells how they travel. The compiler refuses a function that isn't there and
// arguments of other types.
namespace remote {

// One argument of a C function, whatever its type.
struct AnyArgument {
    AnyArgument(std::uint32_t value) : number(value) {}
    AnyArgument(std::int32_t value) : number(static_cast<std::uint32_t>(value)) {}
    AnyArgument(const void* value) : pointer(value) {}
    AnyArgument(PelJtagProgressFunc value) : progress(value) {}
    AnyArgument(PelJtagMessageFunc) {}  // stays with the client

    std::uint32_t number = 0;
    const void* pointer = nullptr;
    PelJtagProgressFunc progress = nullptr;
};

// The row of a function with parameters of these types.
template <class... Types>
struct FunctionFor {
    consteval FunctionFor(const char* name) {
        for (const RemoteFunction& function : kRemoteFunctions) {
            if (function.name == name && describes<Types...>(function)) {
                row = &function;
                return;
            }
        }
        throw "no remote function has this name and these parameters";
    }
    const RemoteFunction* row = nullptr;
};

// A null pointer where the function needs one gives PELJTAG_INVALID_ARGUMENT.
DORVEL_API std::uint32_t remoteCall(const RemoteFunction& function, std::span<const AnyArgument> arguments);

template <class... Types>
std::uint32_t remoteCall(FunctionFor<std::type_identity_t<Types>...> function, Types... arguments) {
    const AnyArgument all[] = {arguments...};
    return remoteCall(*function.row, all);
}

// What an exported function does, with an exception turned into a message and a failure.
template <class Work>
std::uint32_t exported(std::uint32_t session, Work work) {
    try {
        return work();
    } catch (const std::exception& problem) {
        Pel_clientMessage(session, PEL_MSG_ERROR, problem.what());
        return PELJTAG_FAILURE;
    }
}

}  // namespace remote
