#pragma once

#include <span>
#include <vector>

class BS_BITFILE;

// What the chains of BS_BITFILE and those of the PROM generator have in common.
namespace bitimage {

// Zeros behind a chain whose older devices need further clocks.
constexpr int kTrailingZeroBits = 128;

// Ends the process unless every device of an older family can be told to ignore its length count.
void disableLengthCounts(std::span<BS_BITFILE* const> devices);

// Joins each run of devices of the older families into the stream of its first one, in whole words. Answers
// those first ones and the devices that take packets, in their order.
std::vector<BS_BITFILE*> joinOlderRuns(std::span<BS_BITFILE*> devices);

}  // namespace bitimage
