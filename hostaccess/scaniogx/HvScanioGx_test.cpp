/*
 * Calls the exported functions as a host would, and compares the returned codes, the registers
 * read back and the events at the simulated board. Each test sets up its own bench and opens
 * designs through the fixture's helpers. bench->events() hands out what happened since it was last
 * asked, so the checks depend on their order. Bitfiles of the same seed hold the same design, and
 * another seed makes a different one.
 */
#include "hostaccess/api/HvScanioGx.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <future>

#include "tests/board/design/HostBitfile.h"
#include "tests/host/HostTest.h"

// From bitfiles, through HvScanio, the server that it starts, and the USB cable, to the simulated board.
namespace {

using std::int32_t, std::uint32_t;

std::string bitfile(uint32_t seed = 0, bool autoRuns = false) {
    const board::DeviceType& device = HostBench::device();
    return board::hostBitfile(board::sampleBitFile(device, 4, board::BlockRamColumns::Without, seed),
                              board::sampleSignature(device, seed), autoRuns);
}

class HvScanioGx : public HostTest {
protected:
    // Lends the bitfile in every case and passes one host value that isn't 0, so that neither of
    // these checks gets in the way of what a test is after.
    static int32_t tryOpen(const std::string& text, uint32_t attributes, uint32_t* reference,
                           const char* resource = kResource) {
        return HvScanioGx_OpenWithTSS(text.c_str(), 1, 0, resource, attributes | HVSCANIOGX_LEND_BITFILE,
                                      reference);
    }
    static uint32_t open(const std::string& text = bitfile(), uint32_t attributes = 0) {
        uint32_t reference = 0;
        EXPECT_EQ(tryOpen(text, attributes, &reference), 0);
        return reference;
    }
    // Starts from 99 to prove that the refused open has set the reference to 0.
    static int32_t refusalOf(const std::string& text, const char* resource = kResource) {
        uint32_t reference = 99;
        const int32_t code = tryOpen(text, 0, &reference, resource);
        EXPECT_EQ(reference, 0u);
        return code;
    }
    // The odd start value shows up in a comparison if the read succeeds without writing anything.
    static uint32_t read(uint32_t reference, uint32_t address) {
        uint32_t value = 0xDEAD;
        EXPECT_EQ(HvScanioGx_Read32(reference, address, &value), 0);
        return value;
    }
};

TEST_F(HvScanioGx, TakesADesignFromItsBitfileToAnEmptyDeviceAndSharesIt) {
    setUpBench({.isConfigured = false});
    const uint32_t first = open();
    EXPECT_EQ(bench->events(), "configured stopped started");
    // The device holds this design already, so the second open neither downloads nor, with this
    // flag, starts anything.
    const uint32_t second = open(bitfile(), HVSCANIOGX_DO_NOT_START);
    EXPECT_NE(first, second);
    EXPECT_EQ(bench->events(), "");
    // Both references share one server process.
    EXPECT_EQ(childProcesses().size(), 1u);

    float number = 0;
    EXPECT_EQ(HvScanioGx_WriteSGL(first, 4, -1.5f), 0);
    // -1.5 has the sign bit, the exponent 127 and the upper fraction bit set, which makes
    // 0xBFC00000.
    EXPECT_EQ(read(second, 4), 0xBFC00000);
    EXPECT_EQ(HvScanioGx_Write32(second, 4, 0x41200000), 0);
    EXPECT_EQ(HvScanioGx_ReadSGL(first, 4, &number), 0);
    EXPECT_EQ(number, 10.0f);
    EXPECT_EQ(HvScanioGx_ReadSGL(first, 4, nullptr), -310609);
    const HostWords words;
    EXPECT_EQ(HvScanioGx_WriteArray32(first, Registers::kQueue, HostWords({5, 6, 7})), 0);
    EXPECT_EQ(HvScanioGx_ReadArray32(second, Registers::kQueue, 3, words), 0);
    EXPECT_THAT(words.elements(), testing::ElementsAre(5, 6, 7));

    // The design still runs since the first open, so this is the warning, and no event comes of
    // it.
    EXPECT_EQ(HvScanioGx_Run(second, 0), 61003);
    EXPECT_EQ(HvScanioGx_Abort(second), 0);
    EXPECT_EQ(HvScanioGx_Run(second, 0), 0);
    EXPECT_EQ(HvScanioGx_Reset(second), 0);
    EXPECT_EQ(read(first, 4), 0u);
    // The abort gives the first "stopped", the run "stopped started", and the reset "stopped
    // reset".
    EXPECT_EQ(bench->events(), "stopped stopped started stopped reset");

    // Refused because the second reference shares the session. Once the first is closed, the same
    // call succeeds for the second.
    EXPECT_EQ(HvScanioGx_Download(first), -61141);
    EXPECT_EQ(HvScanioGx_Close(first, 0), 0);
    // Though this close asked for a reset, none happens while another reference is open.
    EXPECT_EQ(bench->events(), "");
    EXPECT_EQ(HvScanioGx_Download(second), 0);
    EXPECT_EQ(HvScanioGx_Close(second, 0), 0);
    EXPECT_EQ(bench->events(), "stopped configured stopped reset");

    EXPECT_EQ(HvScanioGx_Close(open(), HVSCANIOGX_DO_NOT_RESET), 0);
    EXPECT_EQ(bench->events(), "stopped started");
    // 0 was never a reference, and first is closed by now. Both get the same answer everywhere.
    for (const uint32_t stale : {0u, first}) {
        EXPECT_THAT((std::array{HvScanioGx_Close(stale, 0), HvScanioGx_Download(stale),
                                HvScanioGx_Run(stale, 0), HvScanioGx_Abort(stale)}),
                    testing::Each(-310608));
    }
}

TEST_F(HvScanioGx, TellsWhichKindOfUserIsInTheWayOfAnotherDesign) {
    setUpBench();
    // The last pair has an attribute that belongs to no kind, and counts as the function
    // interface, like 0.
    constexpr std::pair<uint32_t, int32_t> kKinds[] = {{0, -61200},          {0x04000000, -61201},
                                                       {0x08000000, -61202}, {0x0C000000, -61203},
                                                       {0x10000000, -61204}, {0x1C000000, -61200}};
    for (const auto& [kind, code] : kKinds) {
        const uint32_t holder = open(bitfile(), kind | HVSCANIOGX_DO_NOT_START);
        // Seed 1 needs a download, which the holder's session stands in the way of.
        EXPECT_EQ(refusalOf(bitfile(1)), code) << kind;
        EXPECT_EQ(HvScanioGx_Close(holder, HVSCANIOGX_DO_NOT_RESET), 0);
    }
    // Opened without a download, this session has left no text that names its kind, hence the
    // general code.
    uint32_t stranger = 0;
    EXPECT_EQ(HvScanio_Open(0, HostString(kResource), &stranger), 0);
    EXPECT_EQ(refusalOf(bitfile(1)), -61141);
    EXPECT_EQ(HvScanio_CleanUpAfterDownload(stranger, 1, HostString("emulation, interactive too")), 0);
    // The text has two markers. "interactive" stands before "emulation" in the list of kinds, so
    // its code wins, whatever their order in the text.
    EXPECT_EQ(refusalOf(bitfile(1)), -61203);
    EXPECT_EQ(HvScanio_Close(stranger, 0), 0);
    EXPECT_EQ(bench->events(), "");
}

TEST_F(HvScanioGx, RefusesBadArgumentsAndLeavesOpenReferencesAlone) {
    setUpBench();
    const std::string text = bitfile();
    constexpr uint32_t kLent = HVSCANIOGX_LEND_BITFILE;
    uint32_t holder = 0, reference = 99;
    EXPECT_EQ(
        HvScanioGx_OpenWithTSS(text.c_str(), 0, 0, kResource, kLent | HVSCANIOGX_NO_HOST_VALUES, &holder), 0);
    // All arguments but the resource and the flag are bad here. The next calls mend them one by
    // one, which shows the order of the checks.
    EXPECT_EQ(HvScanioGx_OpenWithTSS(nullptr, 0, 0, kResource, kLent, nullptr), -310604);
    EXPECT_EQ(HvScanioGx_OpenWithTSS(text.c_str(), 0, 0, kResource, kLent, nullptr), -310608);
    EXPECT_EQ(HvScanioGx_OpenWithTSS(text.c_str(), 0, 0, kResource, kLent, &reference), -310609);
    EXPECT_EQ(reference, 99u);
    EXPECT_EQ(HvScanioGx_OpenWithTSS(text.c_str(), 0, 1, kResource, 0, &reference), -61070);
    // The resource is bad as well, but the bitfile is read first.
    EXPECT_EQ(refusalOf(text.substr(0, text.size() / 2), "bad too"), -61070);
    EXPECT_EQ(refusalOf(text, "1619321:0"), -310607);
    EXPECT_EQ(refusalOf(text, nullptr), -310607);
    // With no configuration data the bitfile can still be read, so the code is not that of a bad
    // bitfile.
    EXPECT_EQ(refusalOf(board::hostBitfile({}, {}, false)), -310609);
    EXPECT_EQ(read(holder, Registers::kControl), 2u);
    EXPECT_EQ(HvScanioGx_Close(holder, HVSCANIOGX_DO_NOT_RESET), 0);
    EXPECT_EQ(bench->events(), "stopped started");
}

TEST_F(HvScanioGx, WaitsForADesignThatStartsByItselfOnlyAfterADownload) {
    const std::string text = bitfile(0, true);
    constexpr uint32_t kForced = HVSCANIOGX_FORCE_DOWNLOAD | HVSCANIOGX_DO_NOT_START;
    setUpBench({.autoRuns = true});
    uint32_t reference = open(text, kForced);
    EXPECT_EQ(HvScanioGx_Download(reference), 0);
    // The warning proves that the design runs, although nobody started it.
    EXPECT_EQ(HvScanioGx_Run(reference, 0), 61003);
    EXPECT_EQ(HvScanioGx_Close(reference, 0), 0);

    setUpBench({.autoRuns = false});
    // This open finds its design in the device and downloads nothing, so it doesn't wait and
    // succeeds. The two downloads that follow do wait, in vain.
    reference = open(text, HVSCANIOGX_DO_NOT_START);
    EXPECT_EQ(HvScanioGx_Download(reference), -61499);
    EXPECT_EQ(HvScanioGx_Close(reference, 0), 0);
    EXPECT_EQ(tryOpen(text, kForced, &reference), -61499);
}

TEST_F(HvScanioGx, ClosesAndResetsWhatItCouldNotOpenToTheEnd) {
    uint32_t reference = 0;
    // The failed open leaves a number in the reference, but one that is closed already.
    const auto expectFailure = [&](int32_t code, const char* events) {
        EXPECT_EQ(tryOpen(bitfile(), 0, &reference), code);
        EXPECT_EQ(bench->events(), events);
        EXPECT_NE(reference, 0u);
        EXPECT_EQ(HvScanioGx_Download(reference), -310608);
        EXPECT_EQ(HvScanioGx_Abort(reference), -310608);
    };
    setUpBench({.faults = {.neverRuns = true}});
    expectFailure(-61499, "stopped stopped reset");

    setUpBench();
    reference = open(bitfile(), HVSCANIOGX_DO_NOT_START);
    EXPECT_EQ(HvScanioGx_Write32(reference, Registers::kComplaints, 0x20), 0);
    // The close reports the complaint and still closes. Without a reset the complaint stays in the
    // device for the next open to meet.
    EXPECT_EQ(HvScanioGx_Close(reference, HVSCANIOGX_DO_NOT_RESET), -61406);
    expectFailure(-61406, "stopped started stopped reset");
    // The reset after the last failure has cleared the complaint, so this open gets as far as
    // registering its clean-up, its last step.
    bench->host.takesCleanUps = false;
    expectFailure(-310611, "stopped started stopped reset");
}

TEST_F(HvScanioGx, WaitsUntilARunIsDoneOrAborted) {
    setUpBench();
    const uint32_t reference = open(bitfile(), HVSCANIOGX_DO_NOT_START);
    EXPECT_EQ(HvScanioGx_Write32(reference, Registers::kRunLength, 20), 0);
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(HvScanioGx_Run(reference, HVSCANIOGX_WAIT_UNTIL_DONE), 0);
        EXPECT_EQ(read(reference, Registers::kControl), 3u);
    }
    EXPECT_EQ(bench->events(), "stopped started stopped started");

    EXPECT_EQ(HvScanioGx_Reset(reference), 0);  // now it is never done
    auto waiting = std::async(std::launch::async, HvScanioGx_Run, reference, HVSCANIOGX_WAIT_UNTIL_DONE);
    // Reads 0 until the other thread has started the design. An abort before that would have
    // nothing to stop, and the wait would never end.
    while (read(reference, Registers::kControl) == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(waiting.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
    EXPECT_EQ(HvScanioGx_Abort(reference), 0);
    EXPECT_EQ(waiting.get(), 0);
    EXPECT_EQ(HvScanioGx_Close(reference, 0), 0);
}

TEST_F(HvScanioGx, IsClosedAndResetByTheHostsCleanUp) {
    setUpBench();
    const uint32_t references[] = {open(), open()};
    EXPECT_EQ(bench->events(), "stopped started stopped started");
    bench->host.cleanUp();
    // Two references are closed, but the device is reset once, with the last of them.
    EXPECT_EQ(bench->events(), "stopped reset");
    for (const uint32_t reference : references) EXPECT_EQ(HvScanioGx_Close(reference, 0), -310608);
}

}  // namespace
