#pragma once

#include <filesystem>

// Reads each data file of the installation with that part of the system that uses it, except for those of a
// single device.
void checkFiles(const std::filesystem::path& installation);
