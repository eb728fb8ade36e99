#pragma once

#include <cstdint>

#include "tests/board/cables/EcpFirmware.h"

namespace board {

// A parallel port with a cable on it, as its registers show it. Any of these cables can be clocked by the
// bits of the data register; a Merl or Sorrel also takes commands, after a handshake on the control register.
class ParallelCable {
public:
    enum class Register { Data, Status, Control, Fifo, Extended };

    ParallelCable(Board& target, const CableOptions& options, Say complain);
    ParallelCable(const ParallelCable&) = delete;

    std::uint8_t read(Register which);
    void write(Register which, std::uint8_t value);
    bool takesCommands() const { return takesCommands_; }

    CableOptions options;
    EcpFirmware firmware;
    std::uint64_t operations = 0;  // reads and writes

private:
    void count();
    std::uint8_t status();
    std::uint8_t extendedControl() const;
    void writeData(std::uint8_t value);
    void writeControl(std::uint8_t value);
    void writeFifo(std::uint8_t value);
    void leaveCommands();
    bool isReversed() const;

    Say complain_;
    Wires wires_;  // as the data register drives them
    std::uint8_t data_ = 0, control_ = 0x0C, mode_ = 0x14;
    std::uint32_t lastControls_ = 0;  // the latest in the lowest byte
    unsigned testedBytes_ = 0;
    bool takesCommands_ = false;
};

}  // namespace board
