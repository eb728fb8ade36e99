#pragma once

#include <string>

#include "platform/Export.h"

namespace Util::Details {

// Objects that unrelated parts of a process share by name. They stay their owners' own. Any thread may call
// any function.
class DORVEL_API SharedResourceMgr {
public:
    static void* find(const std::string& name);  // null when there is none
    // Does nothing when the name is taken.
    static void insert(const std::string& name, void* resource);
    static void erase(const std::string& name);
    // Forgets all names.
    static void destroy();
};

}  // namespace Util::Details
