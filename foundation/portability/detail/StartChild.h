#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/process/ChildProcess.h"

namespace Port {

// ChildProcess::start, while Port_Env lets nobody change the environment that the program inherits.
std::unique_ptr<platform::ChildProcess> startChild(const std::vector<std::string>& arguments,
                                                   platform::ChildProcess::Streams streams);

}  // namespace Port
