/*
 * Checks arguments at the entry of the utilities: needed() turns a pointer into a reference, or
 * ends the process with a message that suits the type.
 */
#pragma once

#include "foundation/portability/messages/Port_MsgManData.h"
#include "tools/netlist/database/NetDb.h"

// The object behind an argument. Null ends the process.
namespace netlist {

template <class Object>
Object& needed(Object* object, const char* complaint) {
    if (!object) PORT_MESSAGE(kApplication).issueFatal(kExitCode, complaint);
    return *object;
}

// The type is matched at compile time, and a type derived from one of those listed gets the same
// message. Other objects get the general one.
template <std::derived_from<RN_OBJECT> Object>
Object& needed(Object* object) {
    if constexpr (std::derived_from<Object, RN_BLOCK>) return needed(object, "NULL block argument\n");
    if constexpr (std::derived_from<Object, RN_DESIGN>) return needed(object, "NULL design argument\n");
    if constexpr (std::derived_from<Object, RN_NETWORK>) return needed(object, "NULL network argument\n");
    if constexpr (std::derived_from<Object, RN_SIGNAL>) return needed(object, "NULL signal argument\n");
    if constexpr (std::derived_from<Object, RN_PIN>) return needed(object, "NULL pin argument\n");
    return needed(object, "NULL object argument\n");
}

// Names stay pointers, so that they can be passed on as texts.
inline const char* needed(const char* name) { return &needed(name, "NULL name argument\n"); }

}  // namespace netlist
