#pragma once

#include <string>

namespace PelRT {

// What the exception being handled tells the user, with a line end; empty when he knows of the failure
// already. `operation` names what failed where the exception itself doesn't.
std::string currentExceptionText(const char* operation);

}  // namespace PelRT
