#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "platform/network/Socket.h"
#include "tests/board/Journal.h"
#include "tests/board/cables/CableOptions.h"
#include "tests/board/cables/Wires.h"

namespace board {

// What a cable server does with its requests: it has one cable, "Served Cable", whose clocks go straight to
// the board. Being open, the lock and the captured bits outlive a connection.
class ServedCable {
public:
    ServedCable(Board& target, const CableOptions& given, Say complain)
        : options(given), wires_(target), complain_(std::move(complain)) {}

    // Takes one request and answers it; false when the connection is over.
    bool serve(platform::Socket& client);

    CableOptions options;
    unsigned clients = 0;  // that have it open
    bool isLocked = false;
    std::string wantedSerialNumber;
    std::uint64_t waitedMicroseconds = 0;
    std::map<unsigned, std::uint64_t> requests;  // how many of each opcode

private:
    class Exchange;

    void answer(unsigned opcode, Exchange& exchange);
    void open(Exchange& exchange);
    void describe(Exchange& exchange) const;
    void setOption(Exchange& exchange);
    void write(Exchange& exchange);
    void setPin(unsigned pin, bool level);
    void pulse(std::uint32_t count);
    void move(unsigned from, unsigned to);
    bool mayClock();

    Wires wires_;
    Say complain_;
    std::string portName_;
    std::uint32_t portNumber_ = 0, speed_ = 0;
    bool isRefusing_ = false;
    Bytes captured_;
};

}  // namespace board
