#include "engine/api/PelFpga.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <string>
#include <vector>

#include "engine/fpga/detail/FamilyTable.h"
#include "foundation/portstd/Port_Printf.h"
#include "tests/board/SampleDesign.h"
#include "tests/board/Server.h"

// The library against simulated devices: what they hold and show decides.
namespace {

using board::DeviceType;
using PelRT::has16BitPackets;
using Bytes = std::vector<std::uint8_t>;

const DeviceType& type(const char* name) {
    return *board::findDeviceType(name);
}

constexpr std::uint32_t kFrames = 40;

// A session on a simulated board whose chain has been scanned.
class Lab {
public:
    explicit Lab(std::vector<DeviceType> devices, const board::Faults& faults = {})
        : board_({.devices = std::move(devices), .faults = faults}),
          server_(board_, 0, {.faults = faults}, nullptr) {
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
        const std::string host = "host=127.0.0.1:" + std::to_string(server_.port());
        const char* const argv[] = {host.c_str()};
        EXPECT_EQ(PelJtag_target_open(session, "dorvel_dvc", nullptr, 1, argv, nullptr), 0u);
        EXPECT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
        EXPECT_EQ(PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT), 0u);
        EXPECT_EQ(PelJtag_target_unlock(session), 0u);
        messages.clear();
    }
    ~Lab() { PelJtag_session_destroy(session); }

    template <class Look>
    auto device(std::size_t index, Look look) {
        return server_.betweenExchanges([&] { return look(board_.device(index)); });
    }

    // The device runs the sample design.
    bool hasDesign(std::size_t index) {
        return server_.betweenExchanges([&] {
            const board::Device& device = board_.device(index);
            const std::uint32_t wordMask = has16BitPackets(device.type().algorithm) ? 0xFFFF : ~0u;
            const std::uint32_t word = device.configuration()->frames().word(kFrames - 1, 0);
            return device.configuration()->isConfigured() &&
                   word == (board::sampleWord(kFrames - 1, 0) & wordMask);
        });
    }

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
    board::Server server_;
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

}  // namespace
