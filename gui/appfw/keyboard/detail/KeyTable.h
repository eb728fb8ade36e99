#pragma once

#include <array>
#include <span>

namespace gui {

struct KeyRow {
    const char* name;
    int code;                                 // a Qt::Key, or the Latin-1 value of a small letter
    std::array<unsigned, 2> keySymbols = {};  // of the keys that type it under X; 0 for none
};

std::span<const KeyRow> keyTable();

}  // namespace gui
