#pragma once

#include "foundation/portability/messages/Port_MsgManData.h"

// Begins a message of the cable layer: CABLE_MESSAGE.issueStatus("Done.\n").
#define CABLE_MESSAGE PORT_MESSAGE("Pel")
