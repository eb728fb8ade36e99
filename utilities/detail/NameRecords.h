#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "utilities/files/UT_PTRFILE.h"

// How name caches store their names in a file: how many there are, and for each the name's pointer, a count
// of 4 bytes and the text with a terminating zero.
namespace NameRecords {

void write(UT_PTRFILE& file, const void* name, std::int32_t count, const char* text);

// Hands each name to `add`, which answers where the name lives now. When names are missing or damaged a
// message says so and the answer is false; then none is handed out and the file stands at its end.
bool read(UT_PTRFILE& file, const std::function<void*(const std::string& text, std::int32_t count)>& add);

}  // namespace NameRecords
