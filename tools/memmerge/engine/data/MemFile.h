#pragma once

#include <string>

#include "tools/memmerge/engine/data/Bw_DataFile.h"
#include "tools/memmerge/engine/files/Files.h"

namespace memmerge {

// Reads a MEM, COE or MIF text, whose words are in this radix until it names another. "@" and a hexadecimal
// address begin a section. Only the digits count, not where the words end: "ABC D" is "ABCD". A text without
// any section is a failure.
Bw_DataFile readMemFile(InputFile file, unsigned radix, const std::string& startText = {});

}  // namespace memmerge
