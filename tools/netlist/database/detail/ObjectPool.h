#pragma once

#include <cstddef>
#include <new>
#include <utility>

namespace netlist {

// Memory for objects of one size. Those that are made one after the other lie side by side, which is what
// keeps a walk through a million pins quick; the general heap scatters them once it has been in use.
//
// It never gives memory back, and has no destructor, so objects may outlive all that is static.
template <std::size_t Size>
class ObjectPool {
public:
    // Null when memory has run out.
    void* take() {
        if (!returned_ && (!current_ || begun_ == kSlots) && !beginNextChunk()) return nullptr;
        ++inUse_;
        if (returned_) return std::exchange(returned_, returned_->next);
        return &current_->slots[begun_++];
    }

    void giveBack(void* object) {
        returned_ = new (object) Slot{returned_};
        if (--inUse_ > 0) return;
        // Begins anew, in order.
        returned_ = nullptr;
        current_ = nullptr;
    }

private:
    union Slot {
        Slot* next;  // while it is free
        std::byte bytes[Size];
    };
    static constexpr std::size_t kSlots = 256 * 1024 / Size;
    struct Chunk {
        Chunk* next = nullptr;
        Slot slots[kSlots];
    };

    bool beginNextChunk() {
        Chunk*& next = current_ ? current_->next : first_;
        if (!next) next = new (std::nothrow) Chunk;
        if (!next) return false;
        current_ = next;
        begun_ = 0;
        return true;
    }

    Chunk* first_ = nullptr;
    Chunk* current_ = nullptr;
    std::size_t begun_ = 0;  // slots of the current chunk
    Slot* returned_ = nullptr;
    std::size_t inUse_ = 0;
};

}  // namespace netlist
