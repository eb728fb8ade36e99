#pragma once

#include <string>
#include <vector>

// The texts with which the holders of references describe themselves, the oldest reference first.
struct HvScanioOwnerList {
    std::vector<std::string> texts;
};
