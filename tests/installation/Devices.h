#pragma once

#include <filesystem>

// Binds every module of the installation and looks for its devices by their names, with each package and
// speed grade, also with the engine.
void checkDevices(const std::filesystem::path& installation);
