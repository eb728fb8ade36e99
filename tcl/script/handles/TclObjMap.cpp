#include "tcl/script/handles/TclObjMap.h"

#include <tcl.h>

namespace Script {

TclObjHandleBase* TclObjMap::Get(const Tcl_ObjType* type) {
    const auto found = handles_.find(type);
    return found == handles_.end() ? nullptr : found->second.get();
}

int TclObjMap::Add(const Tcl_ObjType* type, const TclObjHandleBase& prototype) {
    if (!prototype.GetTclObj() || prototype.GetTclObj()->typePtr != type) return kOtherType;
    if (handles_.contains(type)) return kTaken;
    handles_[type].reset(static_cast<TclObjHandleBase*>(prototype.CreateHandle(prototype.GetTclInterp())));
    return 0;
}

}  // namespace Script
