#include "foundation/portability/process/Port_Halt.h"

#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <utility>

#include "foundation/portability/detail/HaltTable.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrMutex.h"
#include "foundation/thread/Port_ThrRecursiveLock.h"
#include "platform/process/Fork.h"
#include "platform/process/ProcessTree.h"

namespace {

using Port::HaltTable;
using HaltCode = Port_Halt::HaltCode;

// Start-up objects come and go while libraries are loaded and unloaded, which happens one at a time.
constinit int users = 0;

// What CheckHalt looks at.
constinit HaltTable::Slot nobodysSlot{};
constinit HaltTable::Slot* ownSlot = &nobodysSlot;
constinit std::atomic<bool> notified = false;
constinit std::atomic<HaltCode> haltValue = HaltCode(0);

constinit std::uint32_t ownProcess = 0;
constinit std::atomic<HaltCode> action = Port_Halt::HALT_NONE;

// The ids of processes mean something only within one namespace, so each has a table of its own.
std::string tableName() {
    constexpr ino_t kFirstNamespace = 0xEFFFFFFC;
    struct stat ours;
    const bool isOther = ::stat("/proc/self/ns/pid", &ours) == 0 && ours.st_ino != kFirstNamespace;
    return isOther ? "dorvel.halt." + std::to_string(ours.st_ino) : "dorvel.halt";
}

// These outlive all static objects, which may still ask.
struct Shared {
    HaltTable table{tableName(),
                    [](std::uint32_t process) { return platform::isRunning(static_cast<int>(process)); }};
    platform::OwnerProcess slotOwner;
    Port_ThrRecursiveLock state;
    void (*handler)() = nullptr;
    Port_ThrMutex interrupts;
    bool catchesInterrupts = false;
};
Shared& shared() {
    static auto& shared = *new Shared;
    return shared;
}

bool isAsked() {
    return ownSlot->isRequested.load(std::memory_order_relaxed) && shared().slotOwner.isThisOne();
}

void handleInterrupt(int) { notified = true; }

void reactToInterrupts(void (*reaction)(int)) {
    const Port_ThrGuard guard(shared().interrupts);
    struct sigaction interrupt {};
    interrupt.sa_handler = reaction;
    interrupt.sa_flags = SA_RESTART;
    ::sigaction(SIGINT, &interrupt, nullptr);
    shared().catchesInterrupts = reaction != SIG_DFL;
}

const Port_HaltInit ofThisLibrary;

}  // namespace

Port_HaltInit::Port_HaltInit() {
    if (users++ == 0) Port_Halt::Initialize();
}

Port_HaltInit::~Port_HaltInit() {
    if (--users == 0) Port_Halt::Finalize();
}

void Port_Halt::Initialize() {
    ownProcess = static_cast<std::uint32_t>(::getpid());
    HaltTable::Slot* const slot = shared().table.claim(ownProcess);
    if (!slot) {
        PORT_MESSAGE("Portability").issueFatal(1, "Unable to start program.  Too many Dorvel processes.\n");
    }
    ownSlot = slot;
    shared().slotOwner = {};
}

void Port_Halt::Finalize() {
    HaltTable::Slot& slot = *std::exchange(ownSlot, &nobodysSlot);
    if (shared().slotOwner.isThisOne()) shared().table.release(slot, ownProcess);
    if (shared().catchesInterrupts) Stop();
}

void Port_Halt::SendSignal(std::uint32_t process, HaltCode code) { shared().table.request(process, code); }

int Port_Halt::IsSignalDelivered(std::uint32_t process) { return !shared().table.isRequested(process); }

Port_Halt::HaltCode Port_Halt::CheckHalt() {
    if (isAsked() || notified.load(std::memory_order_relaxed)) callHandler();
    const HaltCode value = haltValue.load(std::memory_order_relaxed);
    if (value == HALT_EXIT) std::exit(0);
    return value;
}

void Port_Halt::callHandler() {
    const Port_ThrGuard guard(shared().state);
    if (!isAsked() && !notified) return;  // another thread was quicker
    struct ActionInView {
        explicit ActionInView(std::int32_t taken) { action = HaltCode(taken); }
        ~ActionInView() { action = HALT_NONE; }
    } const inView(isAsked() ? shared().table.take(*ownSlot, ownProcess) : HALT_NONE);
    notified = false;
    if (shared().handler) shared().handler();
}

Port_Halt::HaltCode Port_Halt::GetAction() { return action; }

void Port_Halt::SetHandler(void (*handler)()) {
    const Port_ThrGuard guard(shared().state);
    shared().handler = handler;
}

void Port_Halt::SetHaltValue(HaltCode value) {
    const Port_ThrGuard guard(shared().state);
    haltValue = value;
}

void Port_Halt::SetNotify() {
    const Port_ThrGuard guard(shared().state);
    notified = true;
}

void Port_Halt::Start() { reactToInterrupts(&handleInterrupt); }
void Port_Halt::Stop() { reactToInterrupts(SIG_DFL); }
