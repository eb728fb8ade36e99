#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"

#include <atomic>
#include <mutex>
#include <utility>

thread_local Tcl_Interp* PelTcl_Globals::globalInterp = nullptr;
std::unordered_map<std::string, Tcl_ObjCmdProc*>* PelTcl_Globals::subcommands = nullptr;
std::map<std::uint32_t, bindings::MessageCommand>* PelTcl_Globals::messageRouterMap = nullptr;
thread_local char* PelTcl_Globals::progressCallBackFunc = nullptr;
thread_local Tcl_Interp* PelTcl_Globals::progressInterp = nullptr;
thread_local bool PelTcl_Globals::isProgressFailureTold = false;
const char* PelTcl_Globals::HANDLE_PREFIX = "PelHandle";

// The maps are never freed: sessions that end with the process still send messages.
void PelTcl_Globals_Init() {
    constexpr std::size_t kRoomForSubcommands = 100;
    static std::once_flag once;
    std::call_once(once, [] {
        PelTcl_Globals::messageRouterMap = new std::map<std::uint32_t, bindings::MessageCommand>;
        PelTcl_Globals::subcommands =
            new std::unordered_map<std::string, Tcl_ObjCmdProc*>(kRoomForSubcommands);
    });
}

namespace bindings {
namespace {

constinit std::mutex messageCommandsMutex;

constinit std::atomic<int> threads = 0;  // that have adopted interpreters
constinit thread_local bool isCounted = false;

// Runs the work on all message commands.
template <class Work>
auto withMessageCommands(Work work) {
    PelTcl_Globals_Init();
    const std::lock_guard lock(messageCommandsMutex);
    return work(*PelTcl_Globals::messageRouterMap);
}

void forgetInterpreter(ClientData, Tcl_Interp* interp) {
    withMessageCommands([interp](auto& commands) {
        for (auto& [session, command] : commands) {
            if (command.interp == interp) command.interp = nullptr;
        }
    });
    if (PelTcl_Globals::globalInterp == interp) PelTcl_Globals::globalInterp = nullptr;
}

// A thread that ends, also by the command `exit`, leaves its interpreters standing, but no longer fit to run
// anything.
void forgetInterpretersOfThread(ClientData) {
    withMessageCommands([](auto& commands) {
        for (auto& [session, command] : commands) {
            if (command.thread == Tcl_GetCurrentThread()) command.interp = nullptr;
        }
    });
    PelTcl_Globals::globalInterp = nullptr;
    isCounted = false;
    --threads;
}

}  // namespace

void adoptInterpreter(Tcl_Interp* interp) {
    PelTcl_Globals::globalInterp = interp;
    Tcl_CallWhenDeleted(interp, forgetInterpreter, nullptr);
    if (std::exchange(isCounted, true)) return;
    ++threads;
    Tcl_CreateThreadExitHandler(forgetInterpretersOfThread, nullptr);
}

bool othersHaveInterpreters() { return threads > (isCounted ? 1 : 0); }

void setMessageCommand(std::uint32_t session, const char* words, Tcl_Interp* interp) {
    withMessageCommands([&](auto& commands) {
        commands.insert_or_assign(session, MessageCommand{words, interp, Tcl_GetCurrentThread()});
    });
}

void forgetMessageCommand(std::uint32_t session) {
    withMessageCommands([session](auto& commands) { commands.erase(session); });
}

std::optional<MessageCommand> messageCommandOf(std::uint32_t session) {
    return withMessageCommands([session](const auto& commands) -> std::optional<MessageCommand> {
        const auto found = commands.find(session);
        return found == commands.end() ? std::nullopt : std::optional(found->second);
    });
}

bool isFirstFailureOf(std::uint32_t session) {
    return withMessageCommands([session](auto& commands) {
        const auto found = commands.find(session);
        return found != commands.end() && !std::exchange(found->second.isFailureTold, true);
    });
}

}  // namespace bindings

int PelRT::Pel_registerRead(int, unsigned int* value, char*, unsigned int) {
    *value = 1;
    return 0;
}
