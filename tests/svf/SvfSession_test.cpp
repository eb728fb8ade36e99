#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>

#include "engine/api/PelPlugin.h"
#include "platform/process/DynamicLibrary.h"
#include "tests/board/ScanDriver.h"
#include "tests/board/Server.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/svf/SvfPlayer.h"

namespace {

using ::testing::Contains;
using ::testing::HasSubstr;
using Bytes = std::vector<std::uint8_t>;

constexpr std::uint32_t kIdle = PELJTAG_RUN_TEST_IDLE;

// A target of an installed plug-in.
class Target {
public:
    Target(const std::string& plugin, const std::vector<std::string>& arguments)
        : library_(platform::DynamicLibrary::load(std::string(std::getenv("DORVEL")) +
                                                  "/lib/linux64/plugins/Dorvel/" + plugin + "/" + plugin +
                                                  ".so")),
          plugin_(library_.function<decltype(PelPlugin_create)>("PelPlugin_create")(),
                  library_.function<decltype(PelPlugin_destroy)>("PelPlugin_destroy")) {
        std::vector<const char*> texts;
        for (const std::string& argument : arguments) texts.push_back(argument.c_str());
        EXPECT_EQ(plugin_->openTarget(static_cast<std::uint32_t>(texts.size()), texts.data(), nullptr), 0u);
    }
    PelPluginInterface::PelPlugin* operator->() const { return plugin_.get(); }

private:
    platform::DynamicLibrary library_;
    std::unique_ptr<PelPluginInterface::PelPlugin, decltype(&PelPlugin_destroy)> plugin_;
};

const std::vector<board::DeviceType> kDevices{
    *board::findDeviceType("4tlx25"), *board::findDeviceType("6tlx240t"), *board::findDeviceType("3b1000")};

// Configures the first device and writes a register of the second one's system monitor.
void runSession(const Target& target) {
    const auto instruct = [&](std::uint32_t device, std::uint8_t code, std::uint32_t exitState = kIdle) {
        const Bytes instruction{static_cast<std::uint8_t>(0xC0 | code), 0xFF};
        EXPECT_EQ(target->writeDeviceIR(device, instruction.data(), nullptr,
                                        kDevices[device].instructionLength, exitState, nullptr),
                  0u);
    };
    target->setDeviceCount(static_cast<std::uint32_t>(kDevices.size()));
    for (std::uint32_t i = 0; i < kDevices.size(); ++i) target->setIRLength(i, kDevices[i].instructionLength);
    EXPECT_EQ(target->lockTarget(0), 0u);

    constexpr std::uint8_t kProgram = 0x0B, kConfigurationIn = 0x05, kStart = 0x0C, kShutdown = 0x0D,
                           kMonitor = 0x37, kBypass = 0x3F;
    instruct(0, kProgram);
    for (int i = 0; i < 3; ++i) instruct(0, kBypass);  // until it is clear
    instruct(0, kConfigurationIn);
    Bytes stream = board::sampleStream(kDevices[0], 3);
    for (std::uint8_t& byte : stream) {  // the highest bit goes first
        byte = static_cast<std::uint8_t>((byte * 0x0202020202ULL & 0x010884422010ULL) % 1023);
    }
    EXPECT_EQ(target->writeDeviceDR(0, stream.data(), nullptr, static_cast<std::uint32_t>(stream.size()) * 8,
                                    kIdle, nullptr),
              0u);
    instruct(0, kStart);
    EXPECT_EQ(target->navigateTAP(kIdle, 14), 0u);
    instruct(0, kShutdown, PELJTAG_TEST_LOGIC_RESET);  // the reset takes the instruction back
    EXPECT_EQ(target->navigateTAP(kIdle, 14), 0u);

    instruct(1, kMonitor);
    const Bytes writeRegister41{0x34, 0x12, 0x41, 0x08};
    EXPECT_EQ(target->writeDeviceDR(1, writeRegister41.data(), nullptr, 32, kIdle, nullptr), 0u);
    EXPECT_EQ(target->unlockTarget(), 0u);
    EXPECT_EQ(target->closeTarget(), 0u);
}

TEST(SvfSession, DoesWhatTheSameSessionDoesOnTheVirtualCable) {
    const std::string path = ::testing::TempDir() + "/session.svf";
    runSession(Target("PelSvfFilePlugin", {"type=dorvel_svffile", "fname=" + path}));
    std::ifstream file(path, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    std::filesystem::remove(path);
    std::vector<std::string> played, driven;
    board::Board filesBoard(
        {.devices = kDevices, .steps = [&](std::string_view line) { played.emplace_back(line); }});
    svf::play(text, filesBoard);

    board::Board cablesBoard(
        {.devices = kDevices, .steps = [&](std::string_view line) { driven.emplace_back(line); }});
    {
        const board::Server server(cablesBoard, 0, {}, nullptr);
        runSession(
            Target("PelDvcPlugin", {"type=dorvel_dvc", "host=127.0.0.1:" + std::to_string(server.port())}));
    }
    EXPECT_EQ(played, driven);
    EXPECT_THAT(driven, Contains(HasSubstr("configured, DONE high")));
    EXPECT_THAT(driven, Contains(HasSubstr("system monitor: register 0x41 becomes 0x1234")));
}

}  // namespace
