#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "tests/board/cables/Controller.h"

namespace board {

// What a Merl or Sorrel cable does with the bytes that come over its parallel port. Behind a Sorrel's wide
// port is a queue, which gives back what it was given.
class EcpFirmware {
public:
    EcpFirmware(Board& target, CableOptions& options, Say complain)
        : controller(target, options, complain), options_(options), complain_(std::move(complain)) {}

    void command(std::uint8_t code);
    // An argument, or data behind the arguments.
    void data(std::uint8_t byte);
    // The host begins to listen, which ends a command whose length is open.
    void turn();
    // Forgets all that is under way, and turns the outputs off.
    void restart();
    void becomeRevision(unsigned revision);

    Controller controller;
    std::deque<std::uint8_t> output;  // the host takes it away
    std::deque<std::uint8_t> wideport;
    std::vector<std::uint8_t> codes;  // of all commands so far

private:
    void execute();
    bool executeForSorrel(const CableCommand& command);
    void readRegister(unsigned number);
    void shiftByte(std::uint8_t tdi);
    std::uint8_t takeFromWideport();

    CableOptions& options_;
    Say complain_;
    std::optional<std::uint8_t> code_;  // whose arguments are coming
    Bytes arguments_;
    CableShift shift_{};  // the bits that are left of it
    std::uint32_t wideBytesLeft_ = 0;
    std::uint8_t wideData_ = 0, wideLines_ = 0;
    unsigned extendedRevision_ = 1;
};

}  // namespace board
