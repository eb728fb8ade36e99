#pragma once

#include <map>
#include <memory>

#include "tcl/script/handles/Handle.h"

namespace Script {

// A value handle for each of some inner types of Tcl objects. The null type is that of plain texts.
class DORVEL_API TclObjMap {
public:
    static constexpr int kTaken = 1, kOtherType = 2;

    // Null when the type has none. It stays the map's.
    TclObjHandleBase* Get(const Tcl_ObjType* type);
    // Keeps a new handle of the prototype's class, whose object must be of that type. 0, or why not.
    int Add(const Tcl_ObjType* type, const TclObjHandleBase& prototype);

private:
    std::map<const Tcl_ObjType*, std::unique_ptr<TclObjHandleBase>> handles_;
};

}  // namespace Script
