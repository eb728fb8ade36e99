#pragma once

#include <filesystem>

#include "personality/catalogue/Catalogue.h"

// Writes the data of all devices into an installation: a module for each family, with its definition file,
// the sizes of its configurations ("bsdata.acd") and for each device packages, speed grades and BSDL file;
// and the engine's list of identification codes. Throws when a file can't be written.
void writeDeviceData(const Catalogue& catalogue, const std::filesystem::path& installation);
