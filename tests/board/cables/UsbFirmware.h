#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <set>
#include <span>

#include "tests/board/cables/Controller.h"
#include "tests/board/cables/SlotStream.h"

namespace board {

// What a USB cable does with its requests and their data, whether they come over USB or a serial line.
class UsbFirmware {
public:
    // `place` among the cables, from 0, makes the serial number unless the options name one.
    UsbFirmware(Board& target, const CableOptions& options, unsigned place, Say complain);
    UsbFirmware(const UsbFirmware&) = delete;

    // Of the answer that comes with the request itself.
    static std::size_t answerLength(std::uint8_t code);
    Bytes request(const CableCommand& command);

    // The data that the last request waits for; they come at once.
    std::size_t awaited() const { return awaited_; }
    void receive(std::span<const std::uint8_t> data);
    // What it has to say beside its answers. The reader takes it away.
    Bytes output;
    // Gives up both.
    void forget();

    // The memory of the microcontroller takes bytes only while that is held in reset.
    void writeMemory(unsigned address, std::span<const std::uint8_t> bytes);
    void holdProcessor(bool isHeld);
    // As when it is plugged in.
    void restart();

    CableOptions options;
    Controller controller;
    std::array<std::uint8_t, 0x10000> memory{};
    std::uint16_t controlWord = 0, ledWord = 0, systemStatus = 0;
    // The commands that came while clocks went to its own chain, and how often its PROM was programmed.
    std::set<std::uint8_t> ownChainCommands;
    unsigned promPasses = 0;

    struct Counts {
        std::uint64_t requests = 0, writes = 0, reads = 0;
        std::uint64_t loopbacks = 0;
        std::uint64_t bytesWritten = 0;

        std::uint64_t transfers() const { return requests + writes + reads; }
    } counts;

private:
    using Sink = std::function<void(std::span<const std::uint8_t> data)>;

    void await(std::size_t bytes, Sink sink);
    void beginShift(const CableShift& shift);
    void playStream(std::span<const std::uint8_t> stream, std::uint32_t slots);
    void playPinStates(std::span<const std::uint8_t> states, bool captures);
    Bytes readRegister(const CableCommand& command);
    Bytes readWord(const CableCommand& command);
    void writeWord(const CableCommand& command);
    void leaveOwnChain();
    void leaveProm();
    Bytes serialNumber();
    Bytes refuse(const CableCommand& command);

    Say complain_;
    SlotStream stream_;
    std::size_t awaited_ = 0;
    Sink sink_;
    bool isProcessorHeld_ = false;
};

}  // namespace board
