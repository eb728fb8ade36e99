#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "platform/network/Socket.h"
#include "tests/board/Faults.h"
#include "tests/board/Journal.h"

namespace board {

// Clocks the chain: `clocks` bits of TMS and TDI in, as many of TDO out.
using Shift = std::function<void(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo,
                                 std::uint32_t clocks)>;

// The server's end of the virtual-cable protocol, for one client. Commands are told apart by their text,
// which ends with a colon; numbers are little-endian.
class VirtualCable {
public:
    struct Options {
        std::uint32_t vectorBytes = 2048;  // most TMS or TDI bytes in one shift
        bool offersClose = false;          // protocol 1.1
        Faults faults = {};
    };

    VirtualCable(platform::Socket& client, const Options& options, Shift shift, Say say);

    // Answers commands until the client leaves or breaks the protocol.
    void serve();

private:
    bool answer(std::string_view command);
    bool answerShift();
    bool reply(const void* data, std::size_t size);

    platform::Socket& client_;
    Options options_;
    Shift shift_;
    Say say_;
    std::vector<std::uint8_t> sent_;  // TMS, then TDI
    std::vector<std::uint8_t> received_;
};

}  // namespace board
