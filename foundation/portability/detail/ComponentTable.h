#pragma once

#include <mutex>
#include <unordered_map>
#include <utility>

#include "foundation/portability/components/CommonI_IRefCount.h"

namespace CitP {

// Components by id, for use from any thread. The table takes entries only while somebody keeps it, and
// lets go of them all with its last keeper.
template <class Interface>
class ComponentTable {
public:
    using Pointer = CommonI::RefCountPtr<Interface>;

    void keep() {
        const std::lock_guard guard(mutex_);
        ++keepers_;
    }
    void letGo() {
        Entries released;
        const std::lock_guard guard(mutex_);
        if (--keepers_ == 0) released.swap(entries_);
    }
    bool isKept() {
        const std::lock_guard guard(mutex_);
        return keepers_ > 0;
    }

    Pointer find(const Port::DUID& id) {
        const std::lock_guard guard(mutex_);
        const auto entry = entries_.find(id);
        return entry == entries_.end() ? Pointer() : entry->second;
    }
    void set(const Port::DUID& id, Interface* component) {
        Pointer exchanged(component);  // the earlier component goes after the lock: it may call back
        const std::lock_guard guard(mutex_);
        if (keepers_ > 0) std::swap(entries_[id], exchanged);
    }

private:
    using Entries = std::unordered_map<Port::DUID, Pointer>;

    std::mutex mutex_;
    int keepers_ = 0;
    Entries entries_;
};

}  // namespace CitP
