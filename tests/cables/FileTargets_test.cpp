#include <gmock/gmock.h>

#include <bitset>
#include <functional>
#include <thread>

#include "cable/comm/player/PlayDsvf.h"
#include "engine/api/PelCore.h"
#include "engine/api/PelFpga.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/cables/testing/OpenedCable.h"
#include "tests/stapl/StaplPlayer.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"
#include "tests/support/cables/CableSession.h"
#include "tests/svf/SvfPlayer.h"

namespace {

using ::testing::Each;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::Not;

// More than a player of DSVF takes in one record.
constexpr std::uint32_t kFrames = 50;
const board::DeviceType kDevice = *board::findDeviceType("4tlx25");
const std::vector<board::DeviceType> kChain{*board::findDeviceType("3b1000"), kDevice,
                                            *board::findDeviceType("6tlx240t")};

void setChain(const CableSession& session, const std::vector<board::DeviceType>& chain = kChain) {
    ASSERT_EQ(PelJtag_tap_setDeviceCount(session, static_cast<std::uint32_t>(chain.size())), 0u);
    for (std::uint32_t i = 0; i < chain.size(); ++i) {
        ASSERT_EQ(PelJtag_tap_setIRLength(session, i, chain[i].instructionLength), 0u);
        ASSERT_EQ(
            PelJtag_tap_setDeviceIdcode(session, i, std::bitset<32>(chain[i].idcode).to_string().c_str()),
            0u);
    }
}

std::int32_t configure(const CableSession& session) {
    const std::vector<std::uint8_t> design = board::sampleBitFile(kDevice, kFrames);
    std::uint32_t result = 0;
    return PelFpga_configureDevice(session, 1, "bit", 0, design.data(),
                                   static_cast<std::uint32_t>(design.size()), &result, nullptr);
}

bool hasFrames(board::Board& board) {
    return board.device(1).configuration()->frames().word(kFrames - 1, 40) ==
           board::sampleWord(kFrames - 1, 40);
}

bool hasDesign(board::Board& board) {
    return hasFrames(board) && board.device(1).configuration()->isConfigured();
}

class FileTarget : public testing::Test {
protected:
    std::uint32_t open(CableSession& session, const std::string& name) {
        return session.open("dorvel_file", {("file=" + folder_ / name).c_str()});
    }
    std::string writeConfiguration(const std::string& name, const char* deviceType = "fpga") {
        CableSession session;
        EXPECT_EQ(open(session, name), 0u);
        EXPECT_EQ(PelJtag_target_setOption(session, "device_type", deviceType), 0u);
        EXPECT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
        setChain(session);
        EXPECT_EQ(configure(session), 0) << session.told;
        // Noise doesn't shrink, so here is something that does: through BYPASS it changes nothing.
        const std::vector<std::uint8_t> ones(500, 0xFF);
        for (const auto shift : {PelJtag_tap_shiftChainIR, PelJtag_tap_shiftChainDR}) {
            EXPECT_EQ(shift(session, PELJTAG_SHIFT_WRITE, PELJTAG_RUN_TEST_IDLE, nullptr, 4000, ones.data(),
                            nullptr, nullptr, nullptr),
                      0u);
        }
        EXPECT_EQ(PelJtag_target_close(session), 0u);
        EXPECT_EQ(session.problems, "");
        return folder_.read(name);
    }

    const platform::TestFolder folder_;
    board::Board board_{{.devices = kChain}};
};

TEST_F(FileTarget, WritesSvfThatConfiguresTheBoard) {
    svf::play(writeConfiguration("design.SVF"), board_);
    EXPECT_TRUE(hasDesign(board_));
}

TEST_F(FileTarget, WritesStaplThatConfiguresTheBoard) {
    const stapl::Played played = stapl::play(writeConfiguration("design.stapl"), board_);
    EXPECT_EQ(played.exitCode, 0);
    EXPECT_GE(played.compressedArrays, 2u);
    EXPECT_TRUE(hasDesign(board_));
}

TEST_F(FileTarget, WritesDsvfThatConfiguresTheBoardThroughTheUsbCable) {
    for (const std::string deviceType : {"prom", "fpga"}) {
        writeConfiguration("design.dsvf", deviceType.c_str());
        SimulatedCables cables({"usb"}, {.devices = kChain});
        const TestConsole console;
        DorCommNS::DorComm cable;
        const std::string path = folder_ / "design.dsvf";
        const char* const words[] = {"playdsvf", path.c_str()};
        console.shownBy([&] {
            ASSERT_TRUE(
                cable.setCable("USB2", 0, 6'000'000, DorCommNS::TamborNS::MODE_BS, false, nullptr, false));
            ASSERT_TRUE(cable.setCableOption("power", "true"));
            EXPECT_EQ(playDsvfInterface(2, words), deviceType == "fpga");
        });
        EXPECT_EQ(cables.withBoard(hasDesign), deviceType == "fpga");
    }
    EXPECT_EQ(folder_.size(), 1);
}

// A file that holds the first half of a configuration would leave its player with a dead device.
TEST_F(FileTarget, WritesNothingOfAConfigurationThatItRefuses) {
    const struct {
        const char* type;
        const char* device;
        std::uint32_t place;
        std::uint32_t options;
        std::int32_t status;
    } kCases[] = {
        {"dorvel_svffile", "4tlx25", 0, PELFPGA_PROGRAM, PELFPGA_FAILURE},
        {"dorvel_svffile", "4tlx25", 0, PELFPGA_SHUTDOWN | PELFPGA_CHECK_INSTRUCTION_DONE, PELFPGA_FAILURE},
        {"dorvel_svffile", "4tlx25", 1, PELFPGA_SHUTDOWN, PELFPGA_FAILURE},
        {"dorvel_svffile", "3b500e", 0, PELFPGA_SHUTDOWN, PELFPGA_FAILURE},
        {"dorvel_svffile", "6tlx240t", 0, 0, 0},
        {"dorvel_svffile", "4tlx25", 1, 0, 0},
        {"dorvel_svffile", "4tlx25", 0, PELFPGA_SHUTDOWN, 0},
        {"dorvel_file", "3b500e", 0, PELFPGA_SHUTDOWN, PELFPGA_FAILURE},
        {"dorvel_file", "4tlx25", 0, PELFPGA_CHECK_INSTRUCTION_DONE, PELFPGA_FAILURE},
        {"dorvel_file", "4tlx25", 1, PELFPGA_PROGRAM, PELFPGA_FAILURE},
        {"dorvel_file", "4tlx25", 1, PELFPGA_SHUTDOWN | PELFPGA_CHECK_STATUS_DONE, PELFPGA_FAILURE},
        {"dorvel_file", "6tlx240t", 1, PELFPGA_SHUTDOWN, 0},
    };
    for (const auto& [type, name, place, options, expected] : kCases) {
        SCOPED_TRACE(testing::Message() << type << ' ' << name << ' ' << place << ' ' << options);
        const board::DeviceType device = *board::findDeviceType(name);
        CableSession session;
        const std::string path = folder_ / "design.svf";
        ASSERT_EQ(session.open(type, {("file=" + path).c_str(), ("fname=" + path).c_str()}), 0u);
        setChain(session, {device, device});
        ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
        const std::string before = folder_.read("design.svf");
        const std::vector<std::uint8_t> design = board::sampleBitFile(device, kFrames);
        std::uint32_t result = 0;
        EXPECT_EQ(PelFpga_configureDevice(session, place, "bit", options, design.data(),
                                          static_cast<std::uint32_t>(design.size()), &result, nullptr),
                  expected)
            << session.told;
        EXPECT_EQ(folder_.read("design.svf") == before, expected != 0);
    }
}

TEST_F(FileTarget, AnswersNoQuestionAndTakesNoneDown) {
    std::uint32_t word = 0;
    std::uint8_t data[164];
    const PEL_CORE_REF core{1, 1, 1};
    const std::function<std::int32_t(std::uint32_t)> kQuestions[] = {
        [&](auto s) { return PelFpga_isConfigured(s, 1, &word); },
        [&](auto s) { return PelFpga_getUsercode(s, 1, &word); },
        [&](auto s) { return PelFpga_getConfigReg(s, 1, data, 32, nullptr, 0); },
        [&](auto s) { return PelFpga_getInstructionReg(s, 1, data, 32, nullptr, 0); },
        [&](auto s) { return PelFpga_getConfigFrame(s, 1, PELFPGA_SHUTDOWN, 0, data, 164, nullptr); },
        [&](auto s) { return PelFpga_getSysMonReg(s, 1, 0, &word); },
        [&](auto s) { return PelCore_getCoreCount(s, 1, 1, &word); },
        [&](auto s) { return PelCore_getCoreStatus(s, &core, nullptr, data, 64); },
        [&](auto s) { return PelCore_runCoreCommand(s, &core, 3, nullptr, data, 64, nullptr); },
    };
    for (const char* const type : {"dorvel_svffile", "dorvel_file"}) {
        CableSession session;
        const std::string path = folder_ / "questions.svf";
        ASSERT_EQ(session.open(type, {("file=" + path).c_str(), ("fname=" + path).c_str()}), 0u);
        setChain(session);
        ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
        const std::string before = folder_.read("questions.svf");
        for (const auto& ask : kQuestions) {
            SCOPED_TRACE(testing::Message() << type << ' ' << &ask - kQuestions);
            EXPECT_EQ(ask(session), PELFPGA_FAILURE);
            EXPECT_EQ(folder_.read("questions.svf"), before);
        }
    }
}

TEST_F(FileTarget, ComparesOnlyWhatTheCallerExpects) {
    CableSession session;
    ASSERT_EQ(open(session, "reads.svf"), 0u);
    ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
    std::uint8_t tdi = 0x12, tdo = 0x34;
    const std::uint8_t mask = 0x0F;
    EXPECT_EQ(PelJtag_tap_shiftChainIR(session, PELJTAG_SHIFT_READWRITE, PELJTAG_RUN_TEST_IDLE, nullptr, 8,
                                       &tdi, &tdo, nullptr, &mask),
              0u);
    EXPECT_EQ(PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE, PELJTAG_SHIFT_DR, nullptr, 8, &tdi,
                                       &tdi, nullptr, nullptr),
              0u);
    EXPECT_EQ(PelJtag_tap_navigate(session, PELJTAG_TEST_LOGIC_RESET, 0, 0), 0u);
    EXPECT_THAT(folder_.read("reads.svf"),
                testing::EndsWith("STATE RESET;\nSTATE IDLE;\nSIR 8 TDI (12) TDO (34) MASK (0f) ;\n"
                                  "SDR 8 TDI (12) ;\nSTATE RESET;\n"));
}

// Each move leaves TMS as its last clock had it.
TEST_F(FileTarget, TakesClocksForAResetWhereTheyResetTheChainOfACable) {
    SimulatedCables cables({"usb"}, {.devices = kChain});
    CableSession cable, file;
    ASSERT_EQ(cable.open(), 0u);
    ASSERT_EQ(open(file, "clocks.svf"), 0u);
    for (const auto* const session : {&cable, &file})
        ASSERT_EQ(PelJtag_target_lock(*session, 0, nullptr), 0u);
    for (std::uint32_t exitState = 0; exitState < PELJTAG_STATE_SIZE; ++exitState) {
        for (const auto* const session : {&cable, &file}) {
            const std::uint8_t tdi = 0x12;
            EXPECT_EQ(PelJtag_tap_navigate(*session, PELJTAG_TEST_LOGIC_RESET, 0, 0) |
                          PelJtag_tap_shiftChainDR(*session, PELJTAG_SHIFT_WRITE, exitState, nullptr, 8, &tdi,
                                                   nullptr, nullptr, nullptr) |
                          PelJtag_target_pulsePin(*session, PELJTAG_TCK, 5) | PelJtag_target_flush(*session),
                      0u);
        }
        const bool isReset = cables.withBoard(
            [](const board::Board& board) { return board.state() == board::TapState::TestLogicReset; });
        EXPECT_EQ(folder_.read("clocks.svf").ends_with("STATE RESET;\n"), isReset) << exitState;
    }
    constexpr std::uint32_t kByStatement = 0xFFFFFFFF;
    EXPECT_EQ(PelJtag_tap_navigate(file, PELJTAG_TEST_LOGIC_RESET, 0, 0) |
                  PelJtag_tap_navigate(file, PELJTAG_RUN_TEST_IDLE, kByStatement, kByStatement) |
                  PelJtag_target_pulsePin(file, PELJTAG_TCK, 5),
              0u);
    EXPECT_THAT(folder_.read("clocks.svf"), testing::EndsWith("IDLE;\n"));
}

TEST_F(FileTarget, WaitsBehindTheScanThatTheWaitEnds) {
    for (const auto& [name, scan, wait] : {std::tuple("wait.svf", "SDR 8 TDI (12) ;\n", "RUNTEST IDLE 7"),
                                           std::tuple("wait.stapl", "DRSCAN 8, $12\n ;\n", "D = 7;")}) {
        for (const auto& [clocks, microseconds] : {std::pair(7u, 0u), std::pair(0u, 7u)}) {
            CableSession session;
            ASSERT_EQ(open(session, name), 0u);
            ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
            const std::uint8_t tdi = 0x12;
            EXPECT_EQ(PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_WRITE, PELJTAG_SHIFT_DR, nullptr, 8,
                                               &tdi, nullptr, nullptr, nullptr),
                      0u);
            EXPECT_EQ(PelJtag_tap_navigate(session, PELJTAG_RUN_TEST_IDLE, clocks, microseconds), 0u);
            EXPECT_THAT(folder_.read(name), HasSubstr(std::string(scan) + wait));
        }
    }
}

TEST_F(FileTarget, WritesDsvfThatAPlayerFollowsThroughPausesAndResets) {
    {
        CableSession session;
        ASSERT_EQ(open(session, "moves.dsvf"), 0u);
        ASSERT_EQ(PelJtag_target_setOption(session, "device_type", "fpga"), 0u);
        ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
        const std::uint8_t tdi = 0x12;
        for (const std::uint32_t clocksOfReset : {0, 5}) {
            EXPECT_EQ(PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_WRITE, PELJTAG_PAUSE_DR, nullptr, 8,
                                               &tdi, nullptr, nullptr, nullptr),
                      0u);
            EXPECT_EQ(PelJtag_tap_navigate(session, PELJTAG_PAUSE_DR, 3, 0), 0u);
            EXPECT_EQ(PelJtag_tap_navigate(session, PELJTAG_TEST_LOGIC_RESET, clocksOfReset, 0), 0u);
        }
        EXPECT_EQ(PelJtag_target_close(session), 0u);
    }
    OpenedCable cable("usb");
    ASSERT_TRUE(cable.openAndPower());
    const std::string path = folder_ / "moves.dsvf";
    const char* const words[] = {"playdsvf", path.c_str()};
    EXPECT_EQ(playDsvfInterface(2, words), 1) << cable.told();
    EXPECT_THAT(cable.clocks().tms, testing::EndsWith("111110"));
}

TEST_F(FileTarget, FailsOnAFullDiskAndForAnUnknownExtension) {
    std::filesystem::create_symlink("/dev/full", folder_ / "full.dsvf");
    std::filesystem::create_symlink("/dev/full", folder_ / "full.svf");
    CableSession session;
    EXPECT_NE(open(session, "design.txt"), 0u);
    EXPECT_THAT(session.told, HasSubstr("Invalid file type."));
    EXPECT_NE(open(session, "full.svf"), 0u);

    ASSERT_EQ(open(session, "full.dsvf"), 0u);
    ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
    setChain(session);
    EXPECT_EQ(configure(session), 0);
    EXPECT_NE(PelJtag_target_close(session), 0u) << "the translation meets it";

    ASSERT_EQ(open(session, "design.stapl"), 0u);
    ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
    setChain(session);
    const platform::FullDisk full(4000);
    EXPECT_NE(configure(session), 0);
    EXPECT_THAT(session.problems, HasSubstr("The file is incomplete."));
    EXPECT_NE(PelJtag_file_writeComment(session, "// remark\n"), 0u);
}

// Its DSVF is only written by the close.
TEST_F(FileTarget, ClosesBeforeTheCloseAnswersAlsoWhileAnotherThreadAsks) {
    std::filesystem::create_symlink("/dev/full", folder_ / "full.dsvf");
    CableSession session;
    const std::jthread asker([&](const std::stop_token& end) {
        std::uint32_t status = 0;
        while (!end.stop_requested()) PelJtag_target_getLockStatus(session, &status);
    });
    for (int i = 0; i < 50; ++i) {
        ASSERT_EQ(open(session, "full.dsvf"), 0u) << session.told;
        ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
        ASSERT_EQ(PelJtag_tap_navigate(session, PELJTAG_TEST_LOGIC_RESET, 5, 0), 0u);
        ASSERT_NE(PelJtag_target_close(session), 0u);
    }
}

TEST_F(FileTarget, IsClosedOnceMoreWithSuccessWhileItCloses) {
    std::filesystem::create_symlink("/dev/full", folder_ / "full.dsvf");
    CableSession session;
    ASSERT_EQ(open(session, "full.dsvf"), 0u) << session.told;
    ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
    ASSERT_EQ(PelJtag_tap_navigate(session, PELJTAG_TEST_LOGIC_RESET, 5, 0), 0u);
    static std::vector<std::uint32_t> again;
    again.clear();
    CableSession::onMessage = [](std::uint32_t handle) { again.push_back(PelJtag_target_close(handle)); };
    EXPECT_NE(PelJtag_target_close(session), 0u);
    CableSession::onMessage = nullptr;
    EXPECT_THAT(again, Not(IsEmpty()));
    EXPECT_THAT(again, Each(0u));
    EXPECT_EQ(PelJtag_target_close(session), PELJTAG_TARGET_NOT_OPEN);
}

TEST_F(FileTarget, KeepsItsContentUnlessAnEmptyFileIsAskedFor) {
    const struct {
        const char* mode;
        const char* kept;  // null: it is refused, and the file stays as it was
    } kCases[] = {{"append", "// old\n"},
                  {"Append", "// old\n"},
                  {"apend", nullptr},
                  {"a", nullptr},
                  {"new", ""},
                  {"", ""}};
    for (const auto& [mode, kept] : kCases) {
        const std::string path = folder_.write("kept.svf", "// old\n");
        CableSession session;
        const std::uint32_t status =
            session.open("dorvel_file", {("file=" + path).c_str(), (std::string("mode=") + mode).c_str()});
        EXPECT_EQ(status == 0, kept != nullptr) << mode;
        EXPECT_THAT(folder_.read("kept.svf"), testing::StartsWith(kept ? kept : "// old\n")) << mode;
        EXPECT_EQ(folder_.read("kept.svf").starts_with("// old"), !kept || *kept) << mode;
    }
}

TEST_F(FileTarget, MirrorsTheScansThatGoToACable) {
    std::filesystem::current_path(folder_.path());
    {
        const TestSettings settings{{"DOR_TAMBOR_SHOWSVFINLOG", "1"}};
        SimulatedCables cables({"usb"}, {.devices = kChain});
        CableSession session;
        ASSERT_EQ(session.open(), 0u);
        ASSERT_TRUE(session.lockAndScan());
        ASSERT_EQ(configure(session), 0);
        const std::uint32_t readsCode[] = {32, 0, 0, kChain.back().idcode, ~0u};
        ASSERT_EQ(PelJtag_tap_navigate(session, PELJTAG_TEST_LOGIC_RESET, 0, 0), 0u);
        ASSERT_EQ(PelJtag_tap_navigate(session, PELJTAG_RUN_TEST_IDLE, 0, 0), 0u);
        EXPECT_EQ(PelJtag_target_sendCommand(session, "BS_ATOMIC_Fenwick_VERIFY", readsCode, sizeof readsCode,
                                             nullptr, nullptr, nullptr),
                  0u);

        const platform::FullDisk full(1);
        EXPECT_EQ(PelJtag_tap_navigate(session, PELJTAG_TEST_LOGIC_RESET, 0, 0), 0u) << "the cable goes on";
    }
    std::filesystem::current_path("/");
    const std::string text = folder_.read("TEMP_SVF.svf");
    EXPECT_THAT(text, HasSubstr(board::text("TDO (%08x)", kChain.back().idcode)));
    svf::play(text, board_);
    EXPECT_TRUE(hasFrames(board_));
}

}  // namespace
