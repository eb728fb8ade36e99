#pragma once

#include <cstdint>
#include <memory>

#include "tcl/script/values/TclObject.h"

namespace Script {

// Knows an interpreter without keeping it alive.
class DORVEL_API WeakInterp {
public:
    WeakInterp(Tcl_Interp* interp = nullptr);

    // The interpreter; null once Tcl has been told to delete it.
    Tcl_Interp* get() const;
    // The interpreter for code that works on what belongs to it: null only once Tcl has deleted that.
    Tcl_Interp* getForItsData() const;
    // The number of the interpreter, which no other one of the process ever has; 0 without an interpreter.
    std::uint64_t identity() const { return identity_; }

private:
    struct Presence;

    std::weak_ptr<const Presence> presence_;
    std::uint64_t identity_ = 0;
};

// The interpreter that native code uses when it has no other. It is the first one that the package was loaded
// into, or that was set. Once that is deleted the answer is null, until the next one takes its place.
DORVEL_API Tcl_Interp* GetInterp();
DORVEL_API void SetInterp(Tcl_Interp* interp);

}  // namespace Script
