#pragma once

#include <string>

// Standard input, output and error of the process.
namespace standard_files {

// Those that the process was started without lead nowhere from now on, so that no connection takes their
// place.
void fillGaps();

// Whether the process may read its input. As a background job of a terminal it would be stopped for that.
bool mayReadInput();

// Whether a short text can be shown without waiting for somebody to read it.
bool takeOutput();

// What is shown goes to a new file instead. False when it can't be written.
bool redirectOutput(const std::string& file);

}  // namespace standard_files
