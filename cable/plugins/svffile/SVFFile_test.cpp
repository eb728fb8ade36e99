/*
 * Runs the plugin through its public calls and compares the text of the file and the messages sent
 * with what is expected. Each test opens a file of its own, describes a chain where device writes
 * need one, and reads the text back through written(), which closes the plugin first. Only
 * lockTarget() puts the opening STATE commands into the file, so tests that don't lock see none.
 */
#include "cable/plugins/svffile/SVFFile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "tests/support/PluginLog.h"

namespace PelPluginInterface {
namespace {

using ::testing::ElementsAre;
using ::testing::Pair;
using Bytes = std::vector<std::uint8_t>;

constexpr std::uint32_t kIdle = PELJTAG_RUN_TEST_IDLE;

class SvfFile : public ::testing::Test {
protected:
    // Removes what an interrupted run may have left, so that a test can't read old text.
    SvfFile() { std::filesystem::remove(path); }
    ~SvfFile() override { std::filesystem::remove(path); }

    std::uint32_t open(const std::string& name) {
        // Has to live until openTarget() returns, as the argument list points into it.
        const std::string file = "fname=" + name;
        const char* const arguments[] = {"type=dorvel_svffile", file.c_str()};
        return plugin.openTarget(2, arguments, nullptr);
    }
    void describeChain(const std::vector<std::uint32_t>& irLengths) {
        // The count comes first, since the lengths are then set by device index.
        plugin.setDeviceCount(static_cast<std::uint32_t>(irLengths.size()));
        for (std::uint32_t i = 0; i < irLengths.size(); ++i) plugin.setIRLength(i, irLengths[i]);
    }
    std::string written() {
        // Closing can add text: after a lock it writes the last STATE IDLE of the session test.
        plugin.closeTarget();
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // Named after the running test, so tests that run side by side don't share a file.
    const std::string path = ::testing::TempDir() + "/svf_" +
                             ::testing::UnitTest::GetInstance()->current_test_info()->name() + ".svf";
    // Declared before the plugin and so destroyed after it: the plugin may still send messages
    // while its destructor closes the file.
    tests::PluginLog log;
    SVFFile plugin;
};

TEST_F(SvfFile, HoldsTheWritesOfASession) {
    ASSERT_EQ(open(path), PELJTAG_SUCCESS);
    // Starts as 1, so the 0 expected below must come from the call.
    std::uint32_t isFile = 1;
    EXPECT_EQ(plugin.isFileOutput(&isFile), PELJTAG_SUCCESS);
    EXPECT_EQ(isFile, 0u) << "it takes none of the comments and headers that file outputs take";
    describeChain({6, 8, 10});
    plugin.lockTarget(0);
    const Bytes data{0x05, 0x34, 0x56, 0xF8};
    EXPECT_EQ(plugin.writeDeviceIR(1, data.data(), nullptr, 8, kIdle, nullptr), 0u);
    EXPECT_EQ(plugin.writeDeviceDR(1, data.data(), nullptr, 32, kIdle, nullptr), 0u);
    // 27 bits leave three in the topmost byte, and the low three of F8 are zero, hence 00563405.
    // The device is the same as before, so no padding is repeated.
    EXPECT_EQ(plugin.writeDeviceDR(1, data.data(), nullptr, 27, kIdle, nullptr), 0u);
    // Another device, so new padding: nothing follows it in the chain, which gives HIR 0 without a
    // value, and 6 + 8 bits lie on the other side.
    EXPECT_EQ(plugin.writeDeviceIR(2, data.data(), nullptr, 6, PELJTAG_TEST_LOGIC_RESET, nullptr), 0u);
    EXPECT_EQ(plugin.navigateTAP(kIdle, 100), 0u);
    EXPECT_EQ(plugin.navigateTAP(PELJTAG_PAUSE_DR, 14), 0u);
    EXPECT_EQ(plugin.waitTime(1500), 0u);
    EXPECT_EQ(written(),
              "STATE RESET;\r\nSTATE IDLE;\r\n"
              "HIR 10 TDI (03ff);\r\nTIR 6 TDI (3f);\r\nHDR 1 TDI (00);\r\nTDR 1 TDI (00);\r\n"
              "SIR 8 TDI (05);\r\nSDR 32 TDI (f8563405);\r\nSDR 27 TDI (00563405);\r\n"
              "HIR 0;\r\nTIR 14 TDI (3fff);\r\nHDR 0;\r\nTDR 2 TDI (00);\r\n"
              "SIR 10 TDI (03c5);\r\nSTATE RESET;\r\n"
              "STATE IDLE;\r\nRUNTEST 100 TCK;\r\nRUNTEST 14 TCK;\r\nRUNTEST 1500E-6 SEC;\r\n"
              "STATE IDLE;\r\n");
}

TEST_F(SvfFile, BreaksLongValuesIntoLines) {
    ASSERT_EQ(open(path), PELJTAG_SUCCESS);
    describeChain({6});
    // 168 bytes fill a first line of 20 and four lines of 36, which makes 164; the last 4 are the
    // eight digits before the bracket.
    const Bytes data(168);
    plugin.writeDeviceDR(0, data.data(), nullptr, 168 * 8, kIdle, nullptr);
    const std::string text = written();
    const std::string line = std::string(72, '0') + "\r\n";
    // Starts at SDR to pass over the padding commands.
    EXPECT_EQ(text.substr(text.find("SDR")), "SDR 1344 TDI (" + std::string(40, '0') + "\r\n" + line + line +
                                                 line + line + "00000000);\r\n");
}

TEST_F(SvfFile, RefusesWhatAFileCannotDo) {
    const char* const arguments[] = {"type=dorvel_svffile"};
    EXPECT_EQ(plugin.openTarget(1, arguments, nullptr), PELJTAG_FAILURE);
    EXPECT_EQ(open("/nowhere/x.svf"), PELJTAG_FAILURE);
    ASSERT_EQ(open(path), PELJTAG_SUCCESS);
    Bytes data(4);
    // The chain hasn't been described yet, so even device 0 is refused.
    EXPECT_EQ(plugin.writeDeviceIR(0, data.data(), nullptr, 6, kIdle, nullptr), PELJTAG_FAILURE);
    EXPECT_THAT(log.messages,
                ElementsAre(Pair(256, "<svf_file> Invalid File Name Argument\n"),
                            Pair(256, "<svf_file> Cannot Open File: Invalide File Name Argument\n"),
                            Pair(256, "<SVFFile> device IR length not set in shiftIR\n")));
    describeChain({6});
    // Device numbers start at 0, so 1 is already past the end of this chain.
    EXPECT_EQ(plugin.writeDeviceDR(1, data.data(), nullptr, 8, kIdle, nullptr), PELJTAG_FAILURE);
    log.messages.clear();
    EXPECT_EQ(plugin.readDeviceDR(0, false, data.data(), nullptr, 32, kIdle, nullptr), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.shiftChainIR(data.data(), data.data(), nullptr, nullptr, 6, kIdle, nullptr),
              PELJTAG_FAILURE);
    // Has no override in the plugin, yet ends in the same refusal as the shifts through the chain.
    EXPECT_EQ(plugin.writeChainDR(data.data(), nullptr, 6, kIdle, nullptr), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.writeDeviceDR(0, data.data(), nullptr, 8, PELJTAG_SHIFT_DR, nullptr), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.writeDeviceIR(0, data.data(), nullptr, 6, PELJTAG_SHIFT_IR, nullptr), PELJTAG_FAILURE);
    const auto unreadable = Pair(256, ::testing::HasSubstr("nothing can be read"));
    const auto unfinished = Pair(256, ::testing::HasSubstr("can't stay in its Shift state"));
    EXPECT_THAT(log.messages, ElementsAre(unreadable, unreadable, unreadable, unfinished, unfinished));
    // Stays empty although device 0 exists: a scan that is to stay open is refused before its
    // padding is written.
    EXPECT_EQ(written(), "");
}

TEST_F(SvfFile, SaysWhenSomebodyElseIsWritingIt) {
    using platform::OutputFile;
    // Keeps its hold on the file until the test ends, so the plugin meets it as a second writer.
    const OutputFile other(path, OutputFile::Start::Empty, OutputFile::Links::Follow,
                           OutputFile::Writers::One);
    EXPECT_EQ(open(path), PELJTAG_FAILURE);
    EXPECT_THAT(log.messages, ElementsAre(Pair(256, ::testing::HasSubstr("in use"))));
}

TEST_F(SvfFile, SaysWhenTheDiskIsFull) {
    // On Linux this device can be opened, but each write to it fails as on a full disk.
    ASSERT_EQ(open("/dev/full"), PELJTAG_SUCCESS);
    EXPECT_EQ(plugin.lockTarget(0), PELJTAG_FAILURE);
    // Locking has failed, so the flag is set by hand to give unlockTarget() a lock to release.
    plugin.setLockFlag(1);
    EXPECT_EQ(plugin.unlockTarget(), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.closeTarget(), PELJTAG_FAILURE);
    EXPECT_THAT(log.messages, ::testing::Each(Pair(256, "<svf_file> Cannot Write File\n")));
}

}  // namespace
}  // namespace PelPluginInterface
