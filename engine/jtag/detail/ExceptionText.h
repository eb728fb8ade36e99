#pragma once

#include <string>

namespace PelRT {

// What the exception being handled says; empty when its failure has already been reported.
std::string currentExceptionText();

}  // namespace PelRT
