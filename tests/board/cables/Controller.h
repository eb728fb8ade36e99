#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "tests/board/Journal.h"
#include "tests/board/cables/CableOptions.h"
#include "tests/board/cables/Wires.h"

namespace board {

// A command byte and its arguments; those that weren't sent are 0.
struct CableCommand {
    std::uint8_t code = 0;
    std::uint8_t first = 0, second = 0, third = 0;

    // Of the commands that count.
    std::uint32_t count() const { return (third << 16 | second << 8 | first) + 1u; }
};

// A command that shifts, and so has data.
struct CableShift {
    std::uint32_t bits;
    bool takesTdi, givesTdo;
    bool isLast;  // TMS rises with the last bit
};

// The commands that all cables with a controller have, whatever brings them. It complains of what it doesn't
// know.
class Controller {
public:
    // The options are looked at whenever they matter.
    Controller(Board& target, const CableOptions& options, Say complain)
        : wires(target), options_(options), complain_(std::move(complain)) {}

    static std::optional<CableShift> shiftOf(const CableCommand& command);

    // Any command but a shift. Answers what the cable has to say, without a completion byte.
    Bytes execute(const CableCommand& command);
    // `tdi` is empty for zeros. Answers TDO, the first bit lowest and the spare bits 0.
    Bytes shift(const CableShift& shift, std::span<const std::uint8_t> tdi);

    Wires wires;
    std::optional<std::uint8_t> speedCode;
    std::uint64_t waited = 0;  // slots without a clock

private:
    void clock(std::uint32_t count, bool isLast);
    void navigate(const CableCommand& command);
    void setSpeed(std::uint8_t code);
    std::uint8_t readLines();

    const CableOptions& options_;
    Say complain_;
    std::uint8_t lines_ = 0;
};

}  // namespace board
