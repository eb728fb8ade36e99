#pragma once

#include <string>

#include "foundation/portability/text/UT_STR.h"

// Names whatever the case of their letters.
inline std::string inSmallLetters(std::string name) {
    UT_STR::Lower(name.data());
    return name;
}
inline bool isSameName(const std::string& a, const std::string& b) {
    return UT_STR::ICompare(a.c_str(), b.c_str()) == 0;
}
