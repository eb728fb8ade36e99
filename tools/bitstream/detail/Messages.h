#pragma once

#include "foundation/portability/messages/Port_MsgManData.h"

// Begins a message of this library.
#define BS_MESSAGE PORT_MESSAGE("Dedudivid")

namespace bitimage {

// The exit code of a process that a file or a request has ended.
constexpr int kFailure = 1;

}  // namespace bitimage
