#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "tests/board/Board.h"

namespace board {

// Drives a board's test access port clock by clock, for tests. Bits are texts of '0' and '1', the one
// that is shifted first in front.
class ScanDriver {
public:
    explicit ScanDriver(Board& board) : board_(board) {}

    // One character a clock; answers TDO.
    std::string clock(const std::string& tms, const std::string& tdi) {
        const std::vector<std::uint8_t> tmsBytes = packed(tms, tms.size()),
                                        tdiBytes = packed(tdi, tms.size());
        std::vector<std::uint8_t> tdoBytes(tmsBytes.size());
        board_.shift(tmsBytes.data(), tdiBytes.data(), tdoBytes.data(),
                     static_cast<std::uint32_t>(tms.size()));
        std::string tdo;
        for (std::size_t i = 0; i < tms.size(); ++i) tdo += tdoBytes[i / 8] >> i % 8 & 1 ? '1' : '0';
        return tdo;
    }
    void reset() { clock("11111", ""); }
    // Further clocks in Run-Test/Idle, the state that scans start from and end in.
    void idle(unsigned clocks) { clock(std::string(clocks, '0'), ""); }
    std::string scanInstruction(const std::string& bits) { return scan("1100", bits); }
    std::string scanData(const std::string& bits) { return scan("100", bits); }

private:
    std::string scan(const std::string& path, const std::string& bits) {
        clock(path, "");
        std::string tdo = clock(std::string(bits.size() - 1, '0') + "1", bits);
        clock("10", "");
        return tdo;
    }

    static std::vector<std::uint8_t> packed(const std::string& bits, std::size_t count) {
        std::vector<std::uint8_t> bytes((count + 7) / 8);
        for (std::size_t i = 0; i < bits.size(); ++i) bytes[i / 8] |= (bits[i] == '1') << i % 8;
        return bytes;
    }

    Board& board_;
};

// The low bits of a number, bit 0 first.
inline std::string bitsOf(std::uint64_t value, unsigned count) {
    std::string bits;
    for (unsigned i = 0; i < count; ++i) bits += value >> i & 1 ? '1' : '0';
    return bits;
}

}  // namespace board
