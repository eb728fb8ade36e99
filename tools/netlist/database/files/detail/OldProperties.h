#pragma once

#include "tools/netlist/database/objects/RN_PROPERTY.h"

// What becomes of the properties that older tools wrote.
namespace netlist {

// A timing or pin reference that has its edge in its name, such as DELAY_RISE, gets it in its value.
void moveEdgeIntoValue(Name& name, RN_PROPERTY::Value& value);

// A reserved property in plain words is scrambled.
void scrambleIfReserved(Name& name, RN_PROPERTY::Value& value);

}  // namespace netlist
