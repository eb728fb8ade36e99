#pragma once

#include <array>
#include <cstdint>

#include "tests/board/DataRegister.h"
#include "tests/board/Journal.h"

namespace board {

// The registers of the system monitor behind one 32-bit data register: 16 bits of data, 10 of address and
// a command, which acts when the scan ends. What was read leaves with the next scan.
class SystemMonitor : public DataRegister {
public:
    explicit SystemMonitor(const Say& say);

    void capture() override { word_.capture(); }
    std::uint64_t shift(std::uint64_t in, unsigned clocks) override { return word_.shift(in, clocks); }
    void update() override;
    bool nextBit() const override { return word_.nextBit(); }

private:
    const Say& say_;
    ShortRegister word_{32};
    std::array<std::uint16_t, 1024> registers_{};
};

}  // namespace board
