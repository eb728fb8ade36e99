#pragma once

#include <cstdint>

// Single devices that need to be treated differently, known by their identification codes and by maker.acd of
// the engine's data folder, or else of the installation.
namespace PelRT {

// Early revisions of some Brisca6 devices don't start by JSTART but by ISC_DISABLE.
bool startsByDisable(std::uint32_t idcode);

// Engineering samples of Tornel4 devices draw less power when told so after each access to the configuration.
bool isEngineeringSample(std::uint32_t idcode);

}  // namespace PelRT
