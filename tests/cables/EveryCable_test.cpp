#include <gmock/gmock.h>

#include <numeric>

#include "engine/api/PelFpga.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/cables/CableSession.h"
#include "tests/support/cables/SimulatedCables.h"

namespace {

using Bytes = std::vector<std::uint8_t>;

struct Road {
    const char* name;
    const char* cable;
    const char* type;
    std::vector<const char*> arguments;
    const char* fullName;
};
void PrintTo(const Road& road, std::ostream* out) { *out << road.cable; }

const Road kUsb{"Usb", "usb", "dorvel_vantorusb", {"port=USB21", "frequency=6000000"}, "Vantor USB II"};
const Road kRoads[] = {
    {"Legacy", "tarn", "dorvel_parallel", {"port=LPT1", "frequency=200000"}, "Parallel Compatibility Mode"},
    {"MerlAsLegacy",
     "merl",
     "dorvel_parallel",
     {"port=LPT1", "frequency=200000"},
     "Parallel Compatibility Mode"},
    {"Merl", "merl", "dorvel_parallel", {"port=parport0", "frequency=5000000"}, "Merl"},
    {"Sorrel", "sorrel", "dorvel_parallel", {"port=LPT1", "frequency=2500000"}, "Sorrel"},
    {"NewerSorrelDetected", "sorrel,version=E2", "auto", {}, "Sorrel"},
    {"Server", "server", "dorvel_vantorusb", {"port=USB21", "frequency=6000000"}, "Served Cable"},
    {"ServerWithLocalSocket", "server,local-socket", "auto", {}, "Served Cable"},
};

// Through BYPASS a scan comes back behind a zero for each device.
void expectEcho(const CableSession& session, std::uint32_t bits, std::uint32_t exitState) {
    Bytes tdi((bits + 7) / 8), tdo(tdi.size());
    std::iota(tdi.begin(), tdi.end(), std::uint8_t{0x35});
    ASSERT_EQ(PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE, exitState, nullptr, bits, tdi.data(),
                                       tdo.data(), nullptr, nullptr),
              0u);
    for (std::uint32_t bit = 0; bit < bits; ++bit) {
        ASSERT_EQ(board::bitOf(tdo.data(), bit), bit >= 2 && board::bitOf(tdi.data(), bit - 2))
            << bit << " of " << bits;
    }
}

void shiftAndWait(const CableSession& session) {
    const Bytes bypass(3, 0xFF);
    ASSERT_EQ(PelJtag_tap_shiftChainIR(session, PELJTAG_SHIFT_WRITE, PELJTAG_PAUSE_IR, nullptr, 20,
                                       bypass.data(), nullptr, nullptr, nullptr),
              0u);
    for (const std::uint32_t bits : {1, 8, 13, 257}) expectEcho(session, bits, PELJTAG_RUN_TEST_IDLE);
    for (const std::uint32_t exitState : {PELJTAG_SELECT_DR_SCAN, PELJTAG_SELECT_DR_SCAN, PELJTAG_PAUSE_DR})
        expectEcho(session, 21, exitState);
    EXPECT_EQ(PelJtag_tap_navigate(session, PELJTAG_PAUSE_DR, 300, 0), 0u);
    EXPECT_EQ(PelJtag_tap_navigate(session, PELJTAG_TEST_LOGIC_RESET, 3, 0), 0u);
    EXPECT_EQ(PelJtag_tap_navigate(session, PELJTAG_RUN_TEST_IDLE, 9000, 0), 0u);
    EXPECT_EQ(PelJtag_target_waitTime(session, 100), 0u);
}

void configureAndReadBack(const CableSession& session) {
    constexpr std::uint32_t kFrameBytes = 164;
    const Bytes design = board::sampleBitFile(*board::findDeviceType("4tlx25"), 8);
    std::uint32_t result = 0;
    ASSERT_EQ(PelFpga_configureDevice(session, 1, "bit", PELFPGA_CHECK_STATUS_DONE, design.data(),
                                      static_cast<std::uint32_t>(design.size()), &result, nullptr),
              0);
    EXPECT_TRUE(result & PELFPGA_STATUS_DONE);
    Bytes frame(kFrameBytes);
    ASSERT_EQ(PelFpga_getConfigFrame(session, 1, 0, 5, frame.data(), kFrameBytes, nullptr), 0);
    EXPECT_EQ(std::uint32_t{frame[160]} << 24 | frame[161] << 16 | frame[162] << 8 | frame[163],
              board::sampleWord(5, 40));
}

// What TMS was at each clock.
std::string runScript(const Road& road) {
    SimulatedCables cables(
        {road.cable},
        {.devices = {*board::findDeviceType("6tlx240t"), *board::findDeviceType("4tlx25")}, .records = true});
    CableSession session;
    EXPECT_EQ(session.open(road.type, road.arguments), 0u) << session.told;
    EXPECT_STREQ(session.info.full_name, road.fullName) << session.told;
    EXPECT_TRUE(session.lockAndScan());
    shiftAndWait(session);
    configureAndReadBack(session);
    EXPECT_EQ(PelJtag_target_unlock(session), 0u);
    // Closing takes the lock once more, and with it resets the chain.
    EXPECT_EQ(PelJtag_target_close(session), 0u);
    return cables.withBoard([](board::Board& board) { return board.recording().tms; });
}

class EveryCable : public testing::TestWithParam<Road> {};

TEST_P(EveryCable, RunsAScriptWithTheSameClocksAsTheUsbCable) {
    const std::string tms = runScript(GetParam()), onUsb = runScript(kUsb);
    EXPECT_GT(tms.size(), 20'000u);
    EXPECT_EQ(tms.size(), onUsb.size());
    EXPECT_TRUE(tms == onUsb);
}

INSTANTIATE_TEST_SUITE_P(Road, EveryCable, testing::ValuesIn(kRoads),
                         [](const auto& info) { return info.param.name; });

}  // namespace
