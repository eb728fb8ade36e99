#include "engine/api/PelFpga.h"

#include <gmock/gmock.h>

#include <bitset>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <optional>
#include <string>
#include <vector>

#include "engine/fpga/stream/Pel_BitStreamPacket.h"
#include "foundation/portstd/Port_Printf.h"
#include "tests/board/Generation.h"
#include "tests/board/Server.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/svf/SvfPlayer.h"

namespace board {

static void PrintTo(const DeviceType& type, std::ostream* out) { *out << type.name; }

}  // namespace board

// The library against simulated devices: what they hold and show decides.
namespace {

using board::DeviceType;
using PelRT::has16BitPackets;
using Bytes = std::vector<std::uint8_t>;

const DeviceType& type(const char* name) { return *board::findDeviceType(name); }

constexpr std::uint32_t kFrames = 40;

// For chains that can't be scanned.
void describeChain(std::uint32_t session, const std::vector<DeviceType>& devices) {
    PelJtag_tap_setDeviceCount(session, static_cast<std::uint32_t>(devices.size()));
    for (std::uint32_t i = 0; i < devices.size(); ++i) {
        PelJtag_tap_setDeviceIdcode(session, i, std::bitset<32>(devices[i].idcode).to_string().c_str());
        PelJtag_tap_setIRLength(session, i, devices[i].instructionLength);
    }
}

// The device runs the sample design.
bool runsDesign(const board::Device& device) {
    const std::uint32_t wordMask = has16BitPackets(device.type().algorithm) ? 0xFFFF : ~0u;
    const std::uint32_t word = device.configuration()->frames().word(kFrames - 1, 0);
    return device.configuration()->isConfigured() && word == (board::sampleWord(kFrames - 1, 0) & wordMask);
}

// A session on a simulated board whose chain has been scanned.
class Lab {
public:
    explicit Lab(const std::vector<DeviceType>& devices, const board::Faults& faults = {})
        : board_({.devices = devices, .faults = faults}) {
        server_.emplace(board_, 0, board::VirtualCable::Options{.faults = faults}, nullptr);
        unsetenv("DOR_PEL_DATADIR");
        unsetenv("DOR_PEL_PLUGIN_PATH");
        messages.clear();
        progress.clear();
        EXPECT_EQ(PelJtag_session_create(
                      [](std::uint32_t, std::uint32_t type, const char* text) {
                          messages.push_back({type, text});
                      },
                      0, nullptr, &session),
                  0u);
        const std::string host = "host=127.0.0.1:" + std::to_string(server_->port());
        const char* const argv[] = {host.c_str()};
        EXPECT_EQ(PelJtag_target_open(session, "dorvel_dvc", nullptr, 1, argv, nullptr), 0u);
        EXPECT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
        if (faults.stuckTdo) {
            describeChain(session, devices);
        } else {
            EXPECT_EQ(PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT), 0u);
        }
        EXPECT_EQ(PelJtag_target_unlock(session), 0u);
        messages.clear();
    }
    ~Lab() { PelJtag_session_destroy(session); }

    template <class Look>
    auto device(std::size_t index, Look look) {
        return server_->betweenExchanges([&] { return look(board_.device(index)); });
    }

    bool hasDesign(std::size_t index) { return device(index, runsDesign); }

    void switchOff() { server_.reset(); }

    std::int32_t configure(std::uint32_t device, const char* format, const Bytes& file,
                           std::uint32_t options) {
        flags = ~0u;
        return PelFpga_configureDevice(session, device, format, options, file.data(),
                                       static_cast<std::uint32_t>(file.size()), &flags, noteProgress);
    }

    static std::uint32_t noteProgress(std::uint32_t, std::uint32_t total, std::uint32_t current,
                                      std::uint32_t) {
        progress.push_back({total, current});
        return 1;
    }

    std::uint32_t session = 0;
    std::uint32_t flags = 0;
    static inline std::vector<std::pair<std::uint32_t, std::string>> messages;
    static inline std::vector<std::pair<std::uint32_t, std::uint32_t>> progress;

private:
    board::Board board_;
    std::optional<board::Server> server_;
};

std::uint8_t reversed(std::uint8_t byte) {
    std::uint8_t result = 0;
    for (int i = 0; i < 8; ++i) result = static_cast<std::uint8_t>(result << 1 | (byte >> i & 1));
    return result;
}

// A PROM leaves the lowest bit of each byte first.
Bytes mcsFile(const Bytes& stream) {
    std::string text;
    for (std::uint32_t i = 0; i < stream.size(); ++i) {
        const std::uint32_t left = static_cast<std::uint32_t>(stream.size()) - i;
        if (i % 0x10000 == 0) text += Port::formatted(":02000004%04X00\r\n", i >> 16);
        if (i % 16 == 0) text += Port::formatted(":%02X%04X00", std::min(16u, left), i & 0xFFFF);
        text += Port::formatted("%02X", std::uint32_t{reversed(stream[i])});
        if (i % 16 == 15 || left == 1) text += "00\r\n";
    }
    text += ":00000001FF\r\n";
    return {text.begin(), text.end()};
}

Bytes rbtFile(const Bytes& stream) {
    std::string text =
        "ASCII design\nDesign name: sample\nBits:      \t" + std::to_string(8 * stream.size()) + "\n";
    for (std::size_t i = 0; i < stream.size(); ++i) {
        for (int bit = 7; bit >= 0; --bit) text += stream[i] >> bit & 1 ? '1' : '0';
        if (i % 4 == 3) text += '\n';
    }
    return {text.begin(), text.end()};
}

constexpr std::uint32_t kChecks =
    PELFPGA_CHECK_INSTRUCTION_DONE | PELFPGA_CHECK_STATUS_DONE | PELFPGA_CHECK_STATUS_CRC;
constexpr std::uint32_t kAllWell =
    PELFPGA_INSTRUCTION_DONE | PELFPGA_STATUS_DONE | PELFPGA_READBACK_ALLOWED | PELFPGA_WRITE_ALLOWED;

class EveryDevice : public testing::TestWithParam<DeviceType> {};

TEST_P(EveryDevice, IsConfiguredInEveryPlaceOfTheChain) {
    const DeviceType& device = GetParam();
    const Bytes stream = board::sampleStream(device, kFrames);
    const struct {
        const char* format;
        Bytes file;
    } designs[] = {
        {"bit", board::sampleBitFile(device, kFrames)}, {"MCS", mcsFile(stream)}, {"rbt", rbtFile(stream)}};
    for (std::uint32_t place = 0; place < 3; ++place) {
        std::vector<DeviceType> chain = {type("5tlx50"), type("3b1000"), type("6tlx240t")};
        chain[place] = device;
        for (const auto& design : designs) {
            SCOPED_TRACE(std::string(design.format) + " in place " + std::to_string(place));
            Lab lab(chain);
            // Into an empty device, then over a running design.
            for (const std::uint32_t option : {PELFPGA_PROGRAM, PELFPGA_SHUTDOWN}) {
                ASSERT_EQ(lab.configure(place, design.format, design.file, option | kChecks), 0);
                EXPECT_EQ(lab.flags, kAllWell);
                EXPECT_TRUE(lab.hasDesign(place));
                EXPECT_EQ(Lab::progress.front().second, 0u);
                EXPECT_EQ(Lab::progress.back().second, Lab::progress.back().first);
            }
            EXPECT_THAT(Lab::messages, testing::IsEmpty());
        }
    }
}

std::vector<DeviceType> configurableDevices() {
    std::vector<DeviceType> result;
    for (const DeviceType& device : board::deviceTypes()) {
        if (device.algorithm != 0) result.push_back(device);
    }
    return result;
}
INSTANTIATE_TEST_SUITE_P(Board, EveryDevice, testing::ValuesIn(configurableDevices()),
                         [](const auto& info) { return std::string("Type") + std::string(info.param.name); });

// One device for each way of configuration.
std::vector<DeviceType> generations() {
    std::vector<DeviceType> result;
    for (const DeviceType& device : configurableDevices()) {
        if (result.empty() || result.back().algorithm != device.algorithm) result.push_back(device);
    }
    return result;
}

TEST(OnTheBoard, DevicesShowTheirState) {
    for (const DeviceType& device : generations()) {
        SCOPED_TRACE(device.name);
        Lab lab({type("5tlx50"), device, type("5tlx50")});
        const board::Generation::Capture& bits = board::findGeneration(device.algorithm)->capture;
        const auto expectState = [&](std::uint32_t isConfigured) {
            std::uint32_t found = 9, status = 0, capture = 0, usercode = 0;
            EXPECT_EQ(PelFpga_isConfigured(lab.session, 1, &found), 0);
            EXPECT_EQ(found, isConfigured);
            EXPECT_EQ(PelFpga_getUsercode(lab.session, 1, &usercode), 0);
            EXPECT_EQ(usercode, 0x5EED0001u);
            EXPECT_EQ(PelFpga_getInstructionReg(lab.session, 1, reinterpret_cast<std::uint8_t*>(&capture), 32,
                                                nullptr, 0),
                      0);
            EXPECT_EQ(capture, bits.always | bits.ready | (isConfigured ? bits.configured : 0));
            EXPECT_EQ(PelFpga_getConfigReg(lab.session, 1, reinterpret_cast<std::uint8_t*>(&status), 32,
                                           nullptr, 0),
                      0);
            EXPECT_EQ(status, lab.device(1, [](board::Device& d) { return d.configuration()->status(); }));
        };
        expectState(0);
        ASSERT_EQ(lab.configure(1, "bit", board::sampleBitFile(device, kFrames), 0), 0);
        expectState(1);
    }
}

TEST(OnTheBoard, FramesAreReadAndWritten) {
    constexpr std::uint32_t kFrameWords = 41, kFrameBytes = 4 * kFrameWords;
    const DeviceType& device = type("4tlx25");
    for (std::uint32_t place = 0; place < 3; ++place) {
        std::vector<DeviceType> chain(3, type("3b1000"));
        chain[place] = device;
        Lab lab(chain);
        ASSERT_EQ(lab.configure(place, "bit", board::sampleBitFile(device, kFrames), 0), 0);
        for (const std::uint32_t options : {0u, std::uint32_t{PELFPGA_SHUTDOWN}}) {
            Bytes written(2 * kFrameBytes), read(3 * kFrameBytes);
            for (std::size_t i = 0; i < written.size(); ++i)
                written[i] = static_cast<std::uint8_t>(i * 7 + options);
            EXPECT_EQ(PelFpga_writeConfigFrame(lab.session, place, options, 5, written.data(),
                                               2 * kFrameBytes, Lab::noteProgress),
                      0);
            EXPECT_TRUE(lab.hasDesign(place));
            EXPECT_THAT(Lab::messages.back().second, testing::StartsWith("FFFFFFFFAA995566"));
            EXPECT_EQ(PelFpga_getConfigFrame(lab.session, place, options, 4, read.data(), 3 * kFrameBytes,
                                             Lab::noteProgress),
                      0);
            EXPECT_TRUE(lab.hasDesign(place));
            for (std::uint32_t i = 0; i < kFrameWords; ++i) {
                const std::uint32_t expected = board::sampleWord(4, i);
                for (std::uint32_t byte = 0; byte < 4; ++byte) {
                    ASSERT_EQ(read[4 * i + byte], expected >> (24 - 8 * byte) & 0xFF);
                }
            }
            EXPECT_EQ(Bytes(read.begin() + kFrameBytes, read.end()), written);
        }
    }
    Lab other({type("5tlx50")});
    std::uint8_t frame[kFrameBytes];
    EXPECT_EQ(PelFpga_getConfigFrame(other.session, 0, 0, 0, frame, kFrameBytes, nullptr), PELFPGA_FAILURE);
}

// Played by somebody else, a vector file does what the library would have done.
TEST(OnTheBoard, VectorFilesConfigureDevices) {
    for (const char* const name : {"4tlx25", "5tlx50", "6tlx240t"}) {
        SCOPED_TRACE(name);
        const std::vector<DeviceType> chain = {type("5tlx50"), type(name), type("3b1000")};
        const std::string path = testing::TempDir() + "/design.svf", argument = "fname=" + path;
        const char* const argv[] = {argument.c_str()};
        const Bytes design = board::sampleBitFile(chain[1], kFrames);
        std::uint32_t session = 0, flags = 0;
        ASSERT_EQ(PelJtag_session_create([](auto, auto, auto) {}, 0, nullptr, &session), 0u);
        ASSERT_EQ(PelJtag_target_open(session, "dorvel_svffile", nullptr, 1, argv, nullptr), 0u);
        describeChain(session, chain);
        EXPECT_EQ(PelFpga_configureDevice(session, 1, "bit", 0, design.data(),
                                          static_cast<std::uint32_t>(design.size()), &flags, nullptr),
                  0);
        EXPECT_EQ(PelJtag_session_destroy(session), 0u);

        std::ifstream file(path, std::ios::binary);
        const std::string text{std::istreambuf_iterator<char>(file), {}};
        std::filesystem::remove(path);
        board::Board board({.devices = chain});
        svf::play(text, board);
        EXPECT_TRUE(runsDesign(board.device(1)));
    }
}

TEST(OnTheBoard, TheSystemMonitorIsReadAndWritten) {
    Lab lab({type("4tlx25"), type("6tlx240t"), type("5tlx50")});
    for (const std::uint32_t device : {1, 2}) {
        std::uint32_t value = 0;
        EXPECT_EQ(PelFpga_getSysMonReg(lab.session, device, 0x20, &value), 0);
        EXPECT_EQ(value, 0x27Cu << 6);
        EXPECT_EQ(PelFpga_setSysMonReg(lab.session, device, 0x41, 0x1200 + device), 0);
        const std::uint32_t addresses[] = {0x42, 0x41, 0x42}, isWritten[] = {1, 0, 0};
        std::uint32_t data[] = {0xBEEF, 0, 0};
        EXPECT_EQ(PelFpga_runSysMonCommandSequence(lab.session, device, addresses, data, isWritten, 3), 0);
        EXPECT_THAT(data, testing::ElementsAre(0xBEEF, 0x1200 + device, 0xBEEF));
    }
}

TEST(OnTheBoard, RefusedFilesLeaveTheDeviceAsItIs) {
    const DeviceType& device = type("4tlx25");
    const Bytes good = board::sampleBitFile(device, kFrames);
    Bytes cut = good, longer = good;
    cut.pop_back();
    longer.push_back(0);
    const char kWrongDevice[] = "Wrong configuration stream for device";
    const struct {
        const char* format;
        Bytes file;
        std::string message;
    } cases[] = {
        {"bit", cut, "Bad configuration data."},
        {"bit", longer, "More configuration data bits in file than declared in header"},
        {"mcs", good, "Input error in mcs-file:  line:1 - Bad Syntax"},
        {"rbt", good, kWrongDevice},
        {"bit", board::sampleBitFile(type("4tlx60"), kFrames), kWrongDevice},
        {"bit", board::sampleBitFile(type("2t1000"), kFrames), kWrongDevice},
        {"bit", board::sampleBitFile(type("t600"), kFrames), kWrongDevice},
        {"bit", board::sampleBitFile(type("6blx45t"), kFrames), kWrongDevice},
    };
    Lab lab({device});
    ASSERT_EQ(lab.configure(0, "bit", good, 0), 0);
    for (const auto& test : cases) {
        Lab::messages.clear();
        EXPECT_EQ(lab.configure(0, test.format, test.file, PELFPGA_PROGRAM), PELFPGA_FAILURE);
        EXPECT_THAT(Lab::messages, testing::ElementsAre(testing::Pair(PEL_MSG_ERROR, test.message),
                                                        testing::Pair(PEL_MSG_DEBUG, "Pel abort command")));
        EXPECT_TRUE(lab.hasDesign(0));
    }
}

TEST(OnTheBoard, FaultsShowInTheResult) {
    constexpr std::uint32_t kSecurity = PELFPGA_READBACK_ALLOWED | PELFPGA_WRITE_ALLOWED;
    constexpr std::uint32_t kWithCrcError = kSecurity | PELFPGA_STATUS_CRC_ERROR;
    const char kBadCapture[] = "Internal Error: Failed reading JTAG Instruction Register.";
    const struct {
        board::Faults faults;
        unsigned algorithms;  // a bit for each that the fault applies to
        std::int32_t status;
        std::uint32_t flags;
        std::vector<std::string> messages;
    } cases[] = {
        {{.expectsOtherIdcode = true}, 0b111111100, 0, kSecurity, {}},
        {{.findsCheckError = true}, 0b111111110, 0, kWithCrcError, {}},
        {{.showsBootErrors = true},
         0b100000000,
         0,
         kSecurity,
         {"WATCH DOG TIME-OUT error detected.\n", "CRC error detected.\n",
          "Configuration data download to FPGA was not successful. Error detected in boot history register, "
          "please "
          "check your configuration setup and mode settings.\n"}},
        {{.stuckTdo = true}, 0b011111110, PELFPGA_FAILURE, kSecurity, {kBadCapture, "Pel abort command"}},
        {{.stuckTdo = false}, 0b111111110, PELFPGA_FAILURE, kSecurity, {kBadCapture, "Pel abort command"}},
        {{.repliesInSingleBytes = true}, 0b111111110, 0, kAllWell, {}},
    };
    for (const auto& test : cases) {
        for (const DeviceType& device : generations()) {
            if ((test.algorithms >> device.algorithm & 1) == 0) continue;
            SCOPED_TRACE(std::string(device.name) + " in case " + std::to_string(&test - cases));
            Lab lab({device}, test.faults);
            EXPECT_EQ(lab.configure(0, "bit", board::sampleBitFile(device, kFrames), kChecks), test.status);
            EXPECT_EQ(lab.flags, test.flags);
            std::vector<std::string> messages;
            for (const auto& message : Lab::messages) messages.push_back(message.second);
            EXPECT_EQ(messages, test.messages);
        }
    }
}

// Each takes the five seconds that a device may need.
class NeverClear : public testing::TestWithParam<std::pair<const char*, const char*>> {};

TEST_P(NeverClear, DevicesAreGivenUp) {
    const DeviceType& device = type(GetParam().first);
    Lab lab({device}, {.neverClears = true});
    EXPECT_EQ(lab.configure(0, "bit", board::sampleBitFile(device, kFrames), PELFPGA_PROGRAM),
              PELFPGA_FAILURE);
    EXPECT_EQ(Lab::messages.front().second, GetParam().second);
}
INSTANTIATE_TEST_SUITE_P(
    OnTheBoard, NeverClear,
    testing::Values(
        std::pair("2t1000", "Device reset by JPROG_B command, failed. INIT_COMPLETE did not go high."),
        std::pair("4tlx25", "Device reset by JPROGRAM command, failed. INIT_COMPLETE did not go high."),
        std::pair("6tlx240t", "Device reset by JPROGRAM command, failed. INIT_COMPLETE did not go high.\n")));

TEST(OnTheBoard, ALostConnectionIsAFailure) {
    static Lab* lab;
    Lab own({type("4tlx25")});
    lab = &own;
    const Bytes file = board::sampleBitFile(type("4tlx25"), 400);
    std::uint32_t flags = 0;
    const auto pullThePlug = [](std::uint32_t, std::uint32_t, std::uint32_t done, std::uint32_t) {
        if (done > 0) lab->switchOff();
        return std::uint32_t{1};
    };
    EXPECT_EQ(PelFpga_configureDevice(own.session, 0, "bit", 0, file.data(),
                                      static_cast<std::uint32_t>(file.size()), &flags, pullThePlug),
              PELFPGA_FAILURE);
    EXPECT_FALSE(Lab::messages.empty());
}

}  // namespace
