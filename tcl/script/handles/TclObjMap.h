#pragma once

#include <map>
#include <memory>

#include "tcl/script/handles/Handle.h"

namespace Script {

// A value handle for each of some inner types of Tcl objects. The null type is that of plain texts.
class DORVEL_API TclObjMap {
public:
    static constexpr int kTaken = 1, kOtherType = 2;

    // The handle for the type, which stays the map's; null when there is none.
    TclObjHandleBase* Get(const Tcl_ObjType* type);
    // Keeps a new handle of the prototype's class. The answer is 0, kTaken when the type has one already, or
    // kOtherType when the prototype's object isn't of the type.
    int Add(const Tcl_ObjType* type, const TclObjHandleBase& prototype);

private:
    std::map<const Tcl_ObjType*, std::unique_ptr<TclObjHandleBase>> handles_;
};

}  // namespace Script
