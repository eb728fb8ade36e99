#include "engine/core/Pel_CoreList.h"

#include <iterator>
#include <utility>

#include "engine/jtag/TargetCall.h"

namespace PelRT {

Pel_CoreList::CoreListItem::CoreListItem(std::uint32_t handle, const PEL_CORE_REF& ref)
    : session(sessionOf(handle)),
      isSlave(false),
      deviceIndex(ref.deviceIndex),
      userRegNumber(ref.userRegNumber),
      coreIndex(ref.coreIndex) {}

Pel_CoreList::CoreListItem::CoreListItem(std::uint32_t handle, const PEL_SLAVE_REF& ref)
    : session(sessionOf(handle)),
      isSlave(true),
      deviceIndex(ref.deviceIndex),
      userRegNumber(ref.busHandle),
      coreIndex(ref.slaveIndex) {}

Pel_CoreList::Pel_CoreList() { addSessionMessageListener(this); }

// Never destroyed: a thread may still work with a core while the process ends.
Pel_CoreList& Pel_CoreList::getInstance() {
    static Pel_CoreList& list = *new Pel_CoreList;
    return list;
}

void Pel_CoreList::addCore(std::uint32_t session, std::unique_ptr<Pel_Core> core) {
    CoreListItem item(session, core->getCoreRef());
    item.isSlave = core->isPelKbusSlave();
    Pel_CoreList& list = getInstance();
    {
        const std::lock_guard lock(list.mutex_);
        std::swap(list.cores_[item], core);
    }
    TargetCall::discard(session, std::move(core));
}

Pel_Core* Pel_CoreList::getCore(std::uint32_t session, const PEL_CORE_REF& ref) {
    return getInstance().find({session, ref});
}

Pel_Core* Pel_CoreList::getSlave(std::uint32_t session, const PEL_SLAVE_REF& ref) {
    return getInstance().find({session, ref});
}

std::vector<Pel_Core*> Pel_CoreList::getSlaves(std::uint32_t session, std::uint32_t deviceIndex,
                                               std::uint32_t busHandle) {
    std::vector<Pel_Core*> slaves;
    Pel_CoreList& list = getInstance();
    const std::lock_guard lock(list.mutex_);
    const auto first = list.cores_.lower_bound({session, PEL_SLAVE_REF{deviceIndex, busHandle, 0}});
    const auto end = list.cores_.upper_bound({session, PEL_SLAVE_REF{deviceIndex, busHandle, UINT32_MAX}});
    for (auto entry = first; entry != end; ++entry) slaves.push_back(entry->second.get());
    return slaves;
}

void Pel_CoreList::removeCore(std::uint32_t session, const PEL_CORE_REF& ref) {
    getInstance().remove({session, ref});
}

void Pel_CoreList::removeSlave(std::uint32_t session, const PEL_SLAVE_REF& ref) {
    getInstance().remove({session, ref});
}

void Pel_CoreList::sessionDestroyed(std::uint32_t handle) {
    decltype(cores_) ended;
    const std::lock_guard lock(mutex_);
    for (auto entry = cores_.begin(); entry != cores_.end();) {
        const auto next = std::next(entry);
        if (entry->first.session == sessionOf(handle)) ended.insert(cores_.extract(entry));
        entry = next;
    }
}

Pel_Core* Pel_CoreList::find(const CoreListItem& item) {
    const std::lock_guard lock(mutex_);
    const auto entry = cores_.find(item);
    return entry == cores_.end() ? nullptr : entry->second.get();
}

void Pel_CoreList::remove(const CoreListItem& item) {
    std::unique_lock lock(mutex_);
    auto removed = cores_.extract(item);
    lock.unlock();
    if (removed) TargetCall::discard(item.session, std::move(removed.mapped()));
}

}  // namespace PelRT
