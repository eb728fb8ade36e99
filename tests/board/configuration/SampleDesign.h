#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "tests/board/DeviceType.h"

namespace board {

// The words that a sample design puts into each frame, all different from their neighbours. Each seed
// gives another design.
std::uint32_t sampleWord(std::uint32_t frame, unsigned index, std::uint32_t seed = 0);

// The first words of frame 0, by which a design is known.
using Signature = std::array<std::uint32_t, 4>;
Signature sampleSignature(const DeviceType& type, std::uint32_t seed = 0);

// The first generation writes each column of block RAMs at a frame address of its own; in the others they are
// simply the last frames.
enum class BlockRamColumns { Without, With };
constexpr std::uint32_t blockRamColumnAddress(std::uint32_t column) { return 1 << 25 | column << 17; }

// A configuration that devices of this type accept: `frames` frames from address 0 on, every check right,
// and the command to start. In file order, the most significant byte of each word first.
std::vector<std::uint8_t> sampleStream(const DeviceType& type, std::uint32_t frames,
                                       BlockRamColumns columns = BlockRamColumns::Without,
                                       std::uint32_t seed = 0);

// The same as a .bit file, whose header names the device.
std::vector<std::uint8_t> sampleBitFile(const DeviceType& type, std::uint32_t frames,
                                        BlockRamColumns columns = BlockRamColumns::Without,
                                        std::uint32_t seed = 0);

}  // namespace board
