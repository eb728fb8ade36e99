#include "engine/api/PelCore.h"

#include <gmock/gmock.h>

#include <array>
#include <cstring>
#include <map>
#include <numeric>

#include "engine/api/PelFpga.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/engine/BoardSession.h"

// The library against the debug cores of simulated devices: core 0 is the master of a slave bus, core 1 does
// virtual I/O.
namespace {

using ::testing::ElementsAre;
using ::testing::ElementsAreArray;
using ::testing::IsEmpty;
using Bytes = std::vector<std::uint8_t>;

constexpr std::uint32_t kSlaveBus = 0, kVirtualIo = 1;

TEST(CoresOnTheBoard, AreCountedAndIdentifiedInEveryDevice) {
    // The second device has its upper chains at other instructions than the rest.
    for (std::uint32_t chain = 1; chain <= 4; ++chain) {
        BoardSession session({"4tlx25", "6blx45t", "6tlx240t"}, {}, chain);
        for (std::uint32_t device = 0; device < 3; ++device) {
            SCOPED_TRACE("device " + std::to_string(device) + ", chain " + std::to_string(chain));
            std::uint32_t count = 9;
            EXPECT_EQ(PelCore_getCoreCount(session, device, chain, &count), 0);
            EXPECT_EQ(count, 2u);
            EXPECT_EQ(PelCore_getCoreCount(session, device, chain % 4 + 1, &count), 0);
            EXPECT_EQ(count, 0u) << "there is no hub on another chain";

            const PEL_CORE_REF master{device, chain, kSlaveBus}, io{device, chain, kVirtualIo};
            PEL_CORE_INFO info{};
            EXPECT_EQ(PelCore_getCoreStatus(session, &master, &info, nullptr, 0), 0);
            EXPECT_EQ(info.core_type, 14u);
            Bytes status(154, 0xEE);
            EXPECT_EQ(PelCore_getCoreStatus(session, &io, &info, status.data(), 8 * 154), 0);
            EXPECT_THAT((std::array{info.manufacturer_id, info.core_type, info.core_major_version,
                                    info.core_minor_version, info.core_revision}),
                        ElementsAre(1, 9, 10, 1, 2));
            Bytes expected = {0x01, 0x01, 0x09, 0xA1, 0x02, 0x1C, 0x00,
                              0x50, 0x00, 0x30, 0x00, 0x60, 0x00, 0x20};
            expected.resize(status.size());
            EXPECT_EQ(status, expected);
        }
        EXPECT_THAT(BoardSession::messages, IsEmpty());
    }
}

TEST(CoresOnTheBoard, AreFoundOnlyBehindAWorkingHub) {
    const struct {
        board::Faults faults;
        std::int32_t isController;
    } cases[] = {{{.hasUnreadableHub = true}, 0}, {{.looksLikeCardmate = true}, 1}};
    for (const auto& test : cases) {
        BoardSession session({"5tlx50"}, test.faults);
        std::uint32_t count = 9;
        std::int32_t isController = 9;
        EXPECT_EQ(PelCore_isCardmateDevice(session, 0, &isController), 0);
        EXPECT_EQ(isController, test.isController);
        EXPECT_EQ(PelCore_getCoreCount(session, 0, 1, &count), 0);
        EXPECT_EQ(count, 0u);
    }
    BoardSession session({"5tlx50"});
    Bytes status(8);
    EXPECT_EQ(PelCore_readQuorlStatus(session, 0, 1, status.data(), 64), 0);
    EXPECT_THAT(status, ElementsAre(0x01, 0x12, 0x00, 0xA0, 0x00, 0x00, 0x00, 0x20));
}

// Opens a new board, configures its device and looks for the cores; then leaves it. Answers the first thing
// that went wrong: what the session was told, or what was found.
std::string problemOnABoard(std::uint32_t session, const board::Faults& faults) {
    const board::DeviceType& type = *board::findDeviceType("6tlx240t");
    board::Board board({.devices = {type}, .faults = faults});
    const board::Server server(board, 0, {.faults = faults}, nullptr);
    const std::string host = "host=127.0.0.1:" + std::to_string(server.port());
    const char* const argv[] = {host.c_str()};
    const Bytes design = board::sampleBitFile(type, 3);
    std::uint32_t found = 0, cores = 0;
    BoardSession::messages.clear();
    const bool fails =
        PELJTAG_FAILED(PelJtag_target_open(session, "dorvel_dvc", nullptr, 1, argv, nullptr)) ||
        PELJTAG_FAILED(PelJtag_target_lock(session, 0, nullptr)) ||
        PELJTAG_FAILED(PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT)) ||
        PelFpga_configureDevice(session, 0, "bit", PELFPGA_PROGRAM | PELFPGA_CHECK_STATUS_DONE, design.data(),
                                static_cast<std::uint32_t>(design.size()), &found, nullptr) != 0 ||
        PelCore_getCoreCount(session, 0, 1, &cores) != 0;
    PelJtag_target_close(session);
    for (const auto& [kind, text] : BoardSession::messages) {
        if (kind == PEL_MSG_ERROR) return text;
    }
    if (fails) return "nothing was said";
    if (!(found & PELFPGA_STATUS_DONE)) return "the design doesn't run";
    return cores == 0 ? "there are no cores" : "";
}

TEST(CoresOnTheBoard, AreReachedAgainAfterEveryFault) {
    const char kNoDevices[] = "No devices detected while scanning the JTAG chain\n";
    const std::map<std::string_view, std::string> problems = {
        {"tdo-low", kNoDevices},
        {"tdo-high", kNoDevices},
        {"slow-clear", ""},
        {"never-clear", "Device reset by JPROGRAM command, failed. INIT_COMPLETE did not go high.\n"},
        {"other-idcode", "the design doesn't run"},
        {"crc-error", "the design doesn't run"},
        {"boot-errors", "WATCH DOG TIME-OUT error detected.\n"},
        {"unreadable-hub", "there are no cores"},
        {"cardmate", "there are no cores"},
        {"silent-design", ""},  // these three concern the design's registers, not its cores
        {"never-runs", ""},
        {"endless-reset", ""},
        {"hang-up", "recv() failed\n"},
        {"single-bytes", ""},
        {"tiny-vectors",
         "Max packet byte size retrieved from DVC server is too small, requires a size greater or equal to "
         "32\n"},
    };
    const BoardSession session({"6tlx240t"});
    PelJtag_target_close(session);
    for (const board::FaultChoice& choice : board::faultChoices()) {
        SCOPED_TRACE(choice.name);
        board::Faults faults;
        choice.switchOn(faults);
        EXPECT_EQ(problemOnABoard(session, faults), problems.at(choice.name));
        EXPECT_EQ(problemOnABoard(session, {}), "");
    }
}

TEST(CoresOnTheBoard, AreSupportedByFamiliesWithUserChains) {
    BoardSession session({"5tlx50", "t600"});
    for (std::uint32_t device = 0; device < 2; ++device) {
        char idcode[33];
        std::int32_t isSupported = 9;
        ASSERT_EQ(PelJtag_tap_getDeviceIdcode(session, device, idcode, sizeof idcode), PELJTAG_SUCCESS);
        EXPECT_EQ(PelCore_isCoresSupported(session, idcode, &isSupported), 0);
        EXPECT_EQ(isSupported, device == 0);
    }
    std::int32_t isSupported = 9;
    EXPECT_EQ(PelCore_isCoresSupported(session, "01111111111111111111111111111111", &isSupported), 0);
    EXPECT_EQ(isSupported, 0) << "nobody knows this device";
}

// More bits than go through the chain in one shift, to and from a slave of the bus.
TEST(CoresOnTheBoard, TakeAndGiveLongData) {
    constexpr std::uint32_t kWords = 200, kBits = 16 * kWords;
    BoardSession session({"5tlx50", "5tlx50", "5tlx50"});
    const PEL_CORE_REF bus{1, 1, kSlaveBus};
    const auto command = [&](std::uint32_t number, std::uint32_t value, std::uint32_t bits) {
        std::uint8_t data[4];
        std::memcpy(data, &value, sizeof data);
        EXPECT_EQ(PelCore_runCoreCommand(session, &bus, number, data, nullptr, bits, nullptr), 0);
    };
    Bytes written(kBits / 8 + 1), read(kBits / 8);
    std::iota(written.begin(), written.end() - 1, std::uint8_t{1});
    command(4, 0x360000 | kWords, 29);
    command(5, 0x21000, 19);
    EXPECT_EQ(PelCore_runCoreCommand(session, &bus, 6, written.data(), nullptr, kBits + 2, nullptr), 0);
    written.pop_back();
    for (const std::uint8_t lastByteSent : {0, 1}) {
        Bytes sent(read.size());
        sent.back() = lastByteSent;
        command(4, 0x360000 | kWords, 29);
        command(5, 0x1000, 19);
        EXPECT_EQ(PelCore_runCoreCommand(session, &bus, 6, sent.data(), read.data(), kBits, nullptr), 0);
        EXPECT_EQ(read, written);
    }
}

TEST(CoresOnTheBoard, RunTheCommandsOfAText) {
    BoardSession session({"5tlx50", "5tlx50"});
    Bytes answer(5, 0xEE);
    EXPECT_EQ(PelCore_runCoreCommandSequence(session,
                                             "1 1 0 4 0 1D 200000\n"  // one word to slave 2
                                             "1 1 0 5 0 13 21234\n"
                                             "1 1 0 6 0 12 BEEF\n"
                                             "1 1 0 4 0 1D 200000\n"  // and back
                                             "1 1 0 5 0 13 1234\n"
                                             "1 1 0 6 1 10 0\n"
                                             "1 1 f 0 1 A 0\n",  // the hub's status
                                             answer.data(), 40, nullptr),
              0);
    EXPECT_THAT(answer, ElementsAre(0xEF, 0xBE, 0x01, 0x02, 0x00));
}

}  // namespace
