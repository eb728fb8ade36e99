#pragma once

#include <gtest/gtest.h>

#include "tests/support/cables/CableSession.h"
#include "tests/support/cables/SimulatedCables.h"

// A session of the engine at a simulated USB cable, with a look at the wires.
namespace usb_bench {

using Bytes = std::vector<std::uint8_t>;

inline constexpr std::uint32_t kIdle = PELJTAG_RUN_TEST_IDLE;
inline constexpr std::uint32_t kTransferFailed = PELJTAG_FAILURE | 7;
inline const board::DeviceType kFpga = *board::findDeviceType("4tlx25");

inline board::BoardOptions recordedChain() {
    return {.devices = {kFpga, *board::findDeviceType("6tlx240t")}, .records = true};
}

// The ways in which a USB cable can be driven.
struct Road {
    const char* name;
    const char* cable;
    bool isBuffered = true;
    bool navigatesSlowly = false;
};
inline void PrintTo(const Road& road, std::ostream* out) { *out << road.cable; }

inline constexpr Road kRoads[] = {
    {"Buffered", "usb"},
    {"Immediate", "usb", false},
    {"SlowNavigation", "usb,slow-navigation,type=4", false, true},
    {"SmallPackets", "usb,packets=64"},
    {"Serial", "serial"},
    {"SerialImmediateInSingleBytes", "serial,single-bytes", false},
};

struct Bench {
    explicit Bench(const Road& road = kRoads[0], board::BoardOptions options = recordedChain())
        : settings(
              {{"DOR_TAMBOR_ENV_JTP_USB2_BUFFERED_MODE", road.isBuffered ? nullptr : "false"},
               {"DOR_TAMBOR_ENV_JTP_PERIPHERAL_USE_SLOW_NAVIGATE", road.navigatesSlowly ? "true" : nullptr}}),
          cables({road.cable}, std::move(options)) {}

    bool start() { return session.open() == 0 && session.lockAndScan(); }

    // Since the last call.
    board::Recording wires() {
        EXPECT_EQ(PelJtag_target_flush(session), 0u);
        const board::Recording all = cables.withBoard([](board::Board& board) { return board.recording(); });
        const std::size_t start = std::exchange(seen, all.tms.size());
        return {all.tms.substr(start), all.tdi.substr(start), all.tdo.substr(start)};
    }

    std::uint32_t shift(std::uint32_t mode, std::uint32_t bits, Bytes& data, std::uint32_t exitState = kIdle,
                        PelJtagProgressFunc progress = nullptr) {
        data.resize((bits + 7) / 8);
        return PelJtag_tap_shiftChainDR(session, mode, exitState, progress, bits, data.data(), data.data(),
                                        nullptr, nullptr);
    }

    std::uint32_t command(const char* name, std::span<const std::uint8_t> in) {
        return PelJtag_target_sendCommand(session, name, in.data(), static_cast<std::uint32_t>(in.size()),
                                          nullptr, nullptr, nullptr);
    }

    // Transfers that this takes, with what is still held back.
    std::uint64_t transfersOf(std::uint32_t mode, std::uint32_t bits) {
        Bytes data;
        EXPECT_EQ(PelJtag_target_flush(session), 0u);
        cables.counts();
        EXPECT_EQ(shift(mode, bits, data, PELJTAG_SHIFT_DR) | PelJtag_target_flush(session), 0u);
        return cables.counts().transfers();
    }

    TestSettings settings;
    SimulatedCables cables;
    CableSession session;
    std::size_t seen = 0;
};

}  // namespace usb_bench
