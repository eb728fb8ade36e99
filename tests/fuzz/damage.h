#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "tests/fuzz/formats.h"

// One of the seeds, damaged in a way that depends on `number` alone.
std::string damaged(const std::vector<std::string>& seeds, std::uint32_t number);

// Reads damaged inputs of a format, the first one with this number, until `seconds` or `count` are
// over. Ends the process when the format takes more than 20 seconds for one. The input that it was
// reading then lies in the file that `path` names.
void fuzz(const Format& format, const std::string& path, std::uint32_t first, std::uint32_t count,
          int seconds);
