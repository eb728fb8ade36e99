#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <span>
#include <string>

#include "platform/process/SharedMemory.h"

namespace Port {

// The running programs of a user that may be asked to halt, in memory that they share.
class HaltTable {
public:
    static constexpr std::int32_t kNoAction = 4;
    static constexpr std::uint32_t kNobody = 0xFFFFFFFF;

    // Programs of different releases run side by side: the layout stays.
    struct Slot {
        std::uint32_t unused;
        std::atomic<std::uint8_t> inUse;
        std::atomic<std::uint32_t> process;
        std::atomic<std::uint8_t> isRequested;
        std::atomic<std::int32_t> action;  // of the request
    };
    static_assert(sizeof(Slot) == 20);

    HaltTable(const std::string& name, bool (*isRunning)(std::uint32_t process))
        : isRunning_(isRunning),
          memory_(name, sizeof unshared_),
          slots_(memory_.data() ? static_cast<Slot*>(memory_.data()) : unshared_, std::size(unshared_)) {}

    // A slot for the process; null when all belong to others that run.
    Slot* claim(std::uint32_t process) {
        const auto lock = memory_.lock();
        // A program that was stopped with the lock keeps no other from starting.
        const std::span<Slot> slots = lock.isHeld() ? slots_ : unshared_;
        // Who was killed has left his slot, perhaps with the id that this process has now.
        for (Slot& slot : slots) {
            if (slot.inUse && (slot.process == process || !isRunning_(slot.process))) slot.inUse = 0;
        }
        const auto slot = std::ranges::find_if(slots, [](const Slot& slot) { return !slot.inUse; });
        if (slot == slots.end()) return nullptr;
        slot->isRequested = 0;
        slot->action = kNoAction;
        slot->process = process;
        slot->inUse = 1;
        return &*slot;
    }
    void release(Slot& slot, std::uint32_t process) {
        const auto lock = memory_.lock();
        if (slot.process != process) return;
        slot.process = kNobody;
        slot.inUse = 0;
    }

    // Asks a process to halt, in place of an earlier request. Nothing happens when it has no slot.
    void request(std::uint32_t process, std::int32_t action) {
        const auto lock = memory_.lock();
        if (Slot* const slot = find(process)) {
            slot->action = action;
            slot->isRequested = 1;
        }
    }
    bool isRequested(std::uint32_t process) const {
        const auto lock = memory_.lock();
        const Slot* const slot = find(process);
        return slot && slot->isRequested;
    }
    // Takes the request out of the process's slot and answers its action.
    std::int32_t take(Slot& slot, std::uint32_t process) {
        const auto lock = memory_.lock();
        if (slot.process != process || !slot.isRequested) return kNoAction;
        slot.isRequested = 0;
        return slot.action.exchange(kNoAction);
    }

private:
    Slot* find(std::uint32_t process) const {
        const auto slot = std::ranges::find_if(
            slots_, [=](const Slot& slot) { return slot.inUse && slot.process == process; });
        return slot == slots_.end() ? nullptr : &*slot;
    }

    bool (*isRunning_)(std::uint32_t process);
    const platform::SharedMemory memory_;
    Slot unshared_[256] = {};  // where the system gives no shared memory
    const std::span<Slot> slots_;
};

}  // namespace Port
