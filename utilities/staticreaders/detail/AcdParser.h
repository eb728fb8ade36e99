#pragma once

#include <set>
#include <string>

#include "utilities/staticreaders/Sfp_ACD.h"
#include "utilities/staticreaders/detail/AcdSource.h"

// Search keys in capitals. The empty one stands for the blocks that every reader takes.
using SearchKeys = std::set<std::string, std::less<>>;

// Adds the entries of all blocks that one of the keys selects. A mistake in the text ends the process
// with a message.
void parseAcd(const AcdSource& source, const SearchKeys& keys, Sfp_ACD::Table& table);
