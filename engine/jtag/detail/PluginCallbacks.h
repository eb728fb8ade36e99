#pragma once

#include "engine/api/PelPlugin.h"

namespace PelRT {

// What every plug-in gets to speak to its session and to the trace log.
const PelPluginCallbacks& engineCallbacks();

}  // namespace PelRT
