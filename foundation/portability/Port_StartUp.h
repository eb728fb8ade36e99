#pragma once

// Included once by each library and each program that uses the portability layer, in one of its source
// files. The objects keep the layer's shared parts from the time the library is loaded until it is
// unloaded: the first of each kind in the process sets its part up, the last takes it down.

#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/components/CitP_InstanceTable.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/messages/Port_MsgManInit.h"

namespace {

// Each needs those before it.
const Port::FileInit fileInit;
const Port::PathListInit pathListInit;
const CitP::InstanceTableInit instanceTableInit;
const CitP::FactoryInit factoryInit;
const Port_MsgManInit msgManInit;

}  // namespace
