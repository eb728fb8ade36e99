#include "tcl/script/values/WeakInterp.h"

#include <atomic>
#include <mutex>

#include "tcl/script/detail/Attached.h"

namespace Script {
namespace {

std::atomic<std::uint64_t> lastIdentity = 0;

struct ProcessInterp {
    std::mutex mutex;
    WeakInterp interp;
};

// Never destroyed: exit handlers may ask.
ProcessInterp& process() {
    static auto& process = *new ProcessInterp;
    return process;
}

}  // namespace

struct WeakInterp::Presence {
    Tcl_Interp* interp;
    std::uint64_t identity;
};

WeakInterp::WeakInterp(Tcl_Interp* interp) {
    if (!interp || Tcl_InterpDeleted(interp)) return;
    auto& presence = attachedTo<std::shared_ptr<const Presence>>(interp, "dorvel::presence");
    if (!presence) presence = std::make_shared<Presence>(Presence{interp, ++lastIdentity});
    presence_ = presence;
    identity_ = presence->identity;
}

Tcl_Interp* WeakInterp::get() const {
    Tcl_Interp* const interp = getForItsData();
    return interp && !Tcl_InterpDeleted(interp) ? interp : nullptr;
}

Tcl_Interp* WeakInterp::getForItsData() const {
    const auto presence = presence_.lock();
    return presence ? presence->interp : nullptr;
}

Tcl_Interp* GetInterp() {
    const std::lock_guard lock(process().mutex);
    return process().interp.get();
}

void SetInterp(Tcl_Interp* interp) {
    const std::lock_guard lock(process().mutex);
    if (!process().interp.get()) process().interp = interp;
}

}  // namespace Script
