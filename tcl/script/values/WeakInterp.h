#pragma once

#include <cstdint>
#include <memory>

#include "tcl/script/values/TclObject.h"

namespace Script {

// Knows an interpreter without keeping it alive.
class DORVEL_API WeakInterp {
public:
    WeakInterp(Tcl_Interp* interp = nullptr);

    // Null once Tcl has been told to delete it.
    Tcl_Interp* get() const;
    // The same for what belongs to the interpreter: null once Tcl has deleted that.
    Tcl_Interp* getForItsData() const;
    // No other interpreter of the process ever has the same number; 0 without one.
    std::uint64_t identity() const { return identity_; }

private:
    struct Presence;

    std::weak_ptr<const Presence> presence_;
    std::uint64_t identity_ = 0;
};

// The interpreter that native code uses when it has no other: the first one that the package was loaded into,
// or that was set. Null before, and after it was deleted; the next one then takes its place.
DORVEL_API Tcl_Interp* GetInterp();
DORVEL_API void SetInterp(Tcl_Interp* interp);

}  // namespace Script
