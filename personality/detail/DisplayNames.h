#pragma once

#include <string>

// The display names of personality modules, as far as the process has met them. For any thread.
namespace DisplayNames {

// The first one that was given to a module stays.
void add(const std::string& module, const std::string& displayName);
// Empty when there is none.
std::string of(const std::string& module);
std::string moduleNamed(const std::string& displayName);

}  // namespace DisplayNames
