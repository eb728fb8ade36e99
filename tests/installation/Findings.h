#pragma once

#include <string>

// Says what is wrong when something doesn't hold. Answers `holds`.
bool check(bool holds, const std::string& otherwise);

// Whether everything has held so far.
bool isAllWell();
