#pragma once

#include <string>

// The program that this process runs, as the libraries inside it see it.
namespace platform {

// Absolute path of its file; empty when the system doesn't tell.
std::string programPath();

// What the program, or a library whose names serve all others, exports under this name; null when none does.
void* findInProgram(const char* name);

}  // namespace platform
