/*
 * Checks the HvScanio functions by the codes they return, the registers they leave and the events
 * of a simulated board. The fixture's helpers open references, read registers and start downloads,
 * so that a test spells out only what is special to it. Reading the events also empties their
 * list, so an expectation covers what has happened since the one before. The plain functions
 * return their code, while codeOfCall fetches it from those that take a status record. Tests that
 * need a new server end the child processes, and the next open starts another.
 */
#include "hostaccess/api/HvScanio.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/api/PelJtag.h"
#include "hostaccess/common/OwnerList.h"
#include "hostaccess/common/Status.h"
#include "platform/files/Descriptor.h"
#include "platform/network/Socket.h"
#include "platform/process/ChildProcess.h"
#include "platform/process/DynamicLibrary.h"
#include "tests/host/HostTest.h"
#include "tests/support/TestFolder.h"

// Through the client libraries, the server that the library starts, and the USB cable, to the simulated
// board.
namespace {

using hostaccess::codeOfCall;
using std::int32_t, std::uint32_t;
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::uint8_t> designFile(uint32_t seed = 0) {
    return board::sampleBitFile(HostBench::device(), 4, board::BlockRamColumns::Without, seed);
}

class HvScanio : public HostTest {
protected:
    // The helpers are static where they can be, so that the lambdas of the threads can call them
    // without the fixture.
    static uint32_t open(const char* resource = kResource) {
        uint32_t reference = 0;
        EXPECT_EQ(HvScanio_Open(0, HostString(resource), &reference), 0);
        return reference;
    }
    // For tests that start, stop or reset the design, or read its state, none of which is possible
    // before the addresses are known.
    static uint32_t openWithAddresses() {
        const uint32_t reference = open();
        EXPECT_EQ(HvScanio_ConfigureRegisterAddresses(reference, Registers::kReset, 0, Registers::kControl),
                  0);
        return reference;
    }
    static int32_t refusalOf(const char* resource) {
        // Starts at 99, so that the 0 expected below proves that a refused open clears the
        // reference.
        uint32_t reference = 99;
        const int32_t code = HvScanio_Open(0, HostString(resource), &reference);
        EXPECT_EQ(reference, 0u);
        return code;
    }
    static uint32_t read(uint32_t reference, uint32_t address) {
        // A value that no test expects, so that a read which succeeds without storing anything is
        // noticed.
        uint32_t value = 0xDEAD;
        EXPECT_EQ(HvScanio_Read32(reference, address, &value), 0);
        return value;
    }
    // "running done"
    static std::string state(uint32_t reference) {
        // Neither flag can be 9 after a successful call, so an output that was left alone shows in
        // the text.
        std::uint8_t running = 9, done = 9;
        EXPECT_EQ(codeOfCall(HvScanio_ReadStatusReg_WithStatus, reference, &running, &done), 0);
        return std::to_string(running) + ' ' + std::to_string(done);
    }

    struct Request {
        uint32_t seed = 0;
        // Computed from the seed above it, so the seed must stay declared first. With {.seed = 1}
        // the signature and the file made from the same seed match, unless a test sets the
        // signature itself.
        board::Signature signature = board::sampleSignature(HostBench::device(), seed);
        uint32_t resetAddress = Registers::kReset;
        uint32_t version = 2;
        bool isForced = false;
        const char* owner = "somebody";
    };
    int32_t openAndDownload(const Request& request, uint32_t* reference) {
        const std::vector<std::uint8_t> data = designFile(request.seed);
        // The first three numbers name the same place as the resource 1619321:0:3c3. The code is 0
        // after a download and 310614, a positive number, when the design was already there and
        // the reference is simply opened.
        return codeOfCall(HvScanio_OpenAndDownload_WithStatus, 0x1619321, 0, 0x3C3, Registers::kSignature,
                          request.signature.data(), request.resetAddress, Registers::kControl,
                          request.version, request.isForced, request.owner, data.data(),
                          static_cast<uint32_t>(data.size()), reference, &blockers);
    }

    // Holds the owners that the last call to fill it has listed.
    HvScanioOwnerList blockers;
};

TEST_F(HvScanio, DownloadsRunsAndResetsADesignStepByStep) {
    setUpBench();
    const uint32_t reference = open();
    const HostBytes data(designFile(1));
    // A download needs both the register addresses and the bitstream version, and run control
    // needs the addresses. Until then these calls are refused, and the empty event list below
    // shows that none of them reached the design.
    EXPECT_EQ(HvScanio_Download(reference, data), -310611);
    EXPECT_EQ(codeOfCall(HvScanio_StartVI_WithStatus, reference), -310611);
    EXPECT_EQ(HvScanio_Reset(reference), -310611);
    EXPECT_EQ(HvScanio_ConfigureBitstreamVersion(reference, 1), -310604);
    EXPECT_EQ(HvScanio_ConfigureBitstreamVersion(reference, 2), 0);
    EXPECT_EQ(HvScanio_ConfigureRegisterAddresses(reference, Registers::kReset, 0, Registers::kControl), 0);
    EXPECT_EQ(HvScanio_Download(reference, HostBytes()), -310611);
    EXPECT_EQ(bench->events(), "");

    // Three bytes are no design, but that comes out only after the running design has been
    // stopped. This is the first of the two stops in the events below, and the good file brings
    // the second.
    EXPECT_EQ(HvScanio_Download(reference, HostBytes({1, 2, 3})), -310602);
    EXPECT_EQ(HvScanio_Download(reference, data), 0);
    EXPECT_EQ(bench->events(), "stopped stopped configured");
    EXPECT_EQ(read(reference, Registers::kSignature), board::sampleWord(0, 0, 1));

    EXPECT_EQ(HvScanio_Write32(reference, Registers::kRunLength, 3), 0);
    EXPECT_EQ(codeOfCall(HvScanio_StartVI_WithStatus, reference), 0);
    EXPECT_EQ(state(reference), "1 0");
    // Running and done are separate bits, so a design that has finished still shows as running
    // until it is stopped.
    EXPECT_EQ(state(reference), "1 1");
    EXPECT_EQ(codeOfCall(HvScanio_StopVI_WithStatus, reference), 0);
    EXPECT_EQ(read(reference, Registers::kControl), 0u);
    EXPECT_EQ(HvScanio_Reset(reference), 0);
    // The run length was 3, so the 0 shows that the reset reached the registers.
    EXPECT_EQ(read(reference, Registers::kRunLength), 0u);
    EXPECT_EQ(HvScanio_Close(reference, 0), 0);
    // Starting gives "stopped started", stopping gives "stopped" and the reset gives "stopped
    // reset". The close with 0 adds nothing.
    EXPECT_EQ(bench->events(), "stopped started stopped stopped reset");
}

TEST_F(HvScanio, ReachesEachDeviceOfAChain) {
    setUpBench({.devices = std::vector(3, HostBench::device())});
    // The middle number picks the device. The leading f and the text after the comma make no
    // difference to which cable is found.
    const char* const kResources[] = {"1619321:0:3c3", "f1619321:1:3c3", "1619321:2:3c3, the last"};
    for (uint32_t turn = 0; turn < 6; ++turn) {
        const uint32_t reference = open(kResources[turn % 3]);
        // Turn 3 comes back to the first device and finds ~0 from turn 0, turn 4 finds ~1 on the
        // second. The write goes to 0xFF and the read to 0xFC, but both divided by 4 are 63, so
        // they mean the same register.
        EXPECT_EQ(read(reference, 0xFC), turn < 3 ? 0 : ~(turn - 3));
        EXPECT_EQ(HvScanio_Write32(reference, 0xFF, ~turn), 0);
        EXPECT_EQ(HvScanio_Close(reference, 1), 0);
    }
    // One server has outlived all six rounds of opening and closing.
    EXPECT_EQ(childProcesses().size(), 1u);
}

TEST_F(HvScanio, MovesBlocksThroughOneRegister) {
    setUpBench();
    const uint32_t reference = open();
    const HostWords words({1, 2, 0xFFFFFFFF});
    EXPECT_EQ(HvScanio_WriteBig(reference, Registers::kQueue, words), 0);
    EXPECT_EQ(HvScanio_ReadBig(reference, Registers::kQueue, 1, words), 0);
    EXPECT_THAT(words.elements(), ElementsAre(1));
    // Two words are left in the queue and four are asked for. The third read is refused, yet the
    // array has its full length and keeps the two words that came before the failure.
    EXPECT_EQ(HvScanio_ReadBig(reference, Registers::kQueue, 4, words), -310605);
    EXPECT_THAT(words.elements(), ElementsAre(2, 0xFFFFFFFF, 0, 0));

    // The host refuses to resize the array. Its own code, 2, is passed on unchanged.
    bench->host.resizeAnswer = 2;
    EXPECT_EQ(HvScanio_ReadBig(reference, 0, 100, words), 2);
    EXPECT_THAT(words.elements(), IsEmpty());
    bench->host.resizeAnswer = 0;
    // As signed counts these are 0, the lowest 32-bit number and -1. A refused read leaves the
    // array empty, and the loop then forces the count in to try the same number on the write.
    for (const uint32_t count : {0u, 0x80000000u, 0xFFFFFFFFu}) {
        EXPECT_EQ(HvScanio_ReadBig(reference, 0, count, words), -310609);
        EXPECT_THAT(words.elements(), IsEmpty());
        words->count = static_cast<int32_t>(count);
        EXPECT_EQ(HvScanio_WriteBig(reference, 0, words), -310609);
    }
    EXPECT_EQ(HvScanio_ReadBig(reference, 0, 1, nullptr), -310609);
    EXPECT_EQ(HvScanio_WriteBig(reference, 0, nullptr), -310609);
    EXPECT_EQ(HvScanio_Read32(reference, 0, nullptr), -310609);
    EXPECT_EQ(HvScanio_Close(reference, 0), 0);
}

TEST_F(HvScanio, DownloadsOnlyWhenTheSignatureDiffersOrItIsForced) {
    setUpBench();
    board::Signature lastWordDiffers = Request{.seed = 1}.signature;
    // Only the last of the words differs, so a comparison that stopped short of it would skip the
    // download.
    ++lastWordDiffers.back();
    // The order matters, since each step meets the design that the step before has left. The board
    // begins with the design of seed 0, which is why the first step downloads nothing.
    const std::pair<Request, bool> kSteps[] = {{{}, false},
                                               {{.isForced = true}, true},
                                               {{.seed = 1}, true},
                                               {{.seed = 1}, false},
                                               {{.seed = 1, .signature = lastWordDiffers}, true}};
    for (const auto& [request, downloads] : kSteps) {
        uint32_t reference = 0;
        EXPECT_EQ(openAndDownload(request, &reference), downloads ? 0 : 310614);
        EXPECT_EQ(bench->events(), downloads ? "stopped configured" : "");
        // A reference left open would stand in the way of the next download.
        EXPECT_EQ(codeOfCall(HvScanio_Close_WithStatus, reference, 0), 0);
    }
}

TEST_F(HvScanio, DoesNotTakeAnEmptyDeviceForASignatureOfZeros) {
    setUpBench({.isConfigured = false});
    uint32_t reference = 0;
    EXPECT_EQ(openAndDownload({.signature = {}}, &reference), 0);
    // There is no "stopped" before it: nothing answers the attempt to stop, and that time-out does
    // not hold up the download.
    EXPECT_EQ(bench->events(), "configured");
    EXPECT_EQ(codeOfCall(HvScanio_Close_WithStatus, reference, 0), 0);
}

TEST_F(HvScanio, ChangesNothingForOpenReferencesWhenItRefusesAnother) {
    setUpBench();
    const uint32_t nameless = open();
    uint32_t first = 0, second = 99;
    EXPECT_EQ(openAndDownload({.owner = "first"}, &first), 310614);
    EXPECT_EQ(HvScanio_Write32(first, 0, 42), 0);

    // Seed 1 would need a download, which the open references forbid. Only "first" is listed as a
    // blocker, because the other reference was opened without an owner.
    EXPECT_EQ(openAndDownload({.seed = 1, .resetAddress = 0x20}, &second), -310613);
    EXPECT_EQ(second, 0u);
    EXPECT_THAT(blockers.texts, ElementsAre("first"));
    EXPECT_EQ(openAndDownload({.resetAddress = 0x20, .version = 1}, &second), -310604);
    // The signature matches, so no download is needed, but another reset address would change the
    // design's control for the reference that is already open.
    EXPECT_EQ(openAndDownload({.resetAddress = 0x20}, &second), -310611);
    EXPECT_EQ(openAndDownload({.owner = nullptr}, &second), -310609);
    EXPECT_EQ(refusalOf("1619321:0:3c2"), -310611);
    EXPECT_EQ(refusalOf("1619321:x:3c3"), -310607);
    // The 1 asks for a reset on closing, but others are still open. Register 0 keeps its 42 and no
    // event appears.
    EXPECT_EQ(HvScanio_Close(nameless, 1), 0);
    EXPECT_EQ(read(first, 0), 42u);
    EXPECT_EQ(bench->events(), "");
    // Had one of the refused calls replaced the reset address by 0x20, this would not end in a
    // reset.
    EXPECT_EQ(HvScanio_Reset(first), 0);
    EXPECT_EQ(bench->events(), "stopped reset");

    EXPECT_EQ(openAndDownload({}, &second), 310614);
    // The same request for a reset twice: it is passed over while the second reference is open and
    // carried out when the last one closes.
    EXPECT_EQ(codeOfCall(HvScanio_Close_WithStatus, first, 1), 0);
    EXPECT_EQ(bench->events(), "");
    EXPECT_EQ(codeOfCall(HvScanio_Close_WithStatus, second, 1), 0);
    EXPECT_EQ(bench->events(), "stopped reset");
}

TEST_F(HvScanio, PermitsADownloadToTheOnlyReferenceAndNamesItsOwner) {
    setUpBench();
    const uint32_t reference = open();
    const HostStrings owners;
    int32_t permitted = 9;
    EXPECT_EQ(HvScanio_IsItOKToDownload(reference, &permitted, owners), 0);
    EXPECT_EQ(permitted, 1);
    EXPECT_THAT(owners.elements(), IsEmpty());

    EXPECT_EQ(HvScanio_CleanUpAfterDownload(reference, 1, HostString("me")), 0);
    EXPECT_EQ(HvScanio_PrepareForDownload(reference, &permitted, owners), 0);
    ASSERT_EQ(owners->count, 1);
    // The count leaves out the terminating zero, which the comparison below needs as well.
    EXPECT_EQ((*owners->elements[0])->count, 2);
    EXPECT_STREQ((*owners->elements[0])->elements, "me");
    // The string is a handle of its own inside the array, so the test gives it back itself.
    bench->host.dispose(owners->elements[0]);

    const uint32_t other = open();
    EXPECT_EQ(HvScanio_IsItOKToDownload(reference, &permitted, owners), -310613);
    EXPECT_EQ(permitted, 0);
    EXPECT_THAT(owners.elements(), IsEmpty());
    // With 0 the call gives the reference up, and the first one counts as the only one again
    // below. Repeating it is answered with 0 too.
    EXPECT_EQ(HvScanio_CleanUpAfterDownload(other, 0, nullptr), 0);
    EXPECT_EQ(HvScanio_CleanUpAfterDownload(other, 0, nullptr), 0);

    // Now the host cannot supply a handle for the owner's name, so the query fails and leaves an
    // empty list rather than half an entry.
    bench->host.givesHandles = false;
    EXPECT_EQ(HvScanio_IsItOKToDownload(reference, &permitted, owners), -310611);
    EXPECT_THAT(owners.elements(), IsEmpty());
    EXPECT_EQ(HvScanio_CleanUpAfterDownload(reference, 1, nullptr), 0);
    EXPECT_EQ(codeOfCall(HvScanio_IsItOKToDownload_WithStatus, reference, &permitted, &blockers), 0);
    // A null name still makes an owner with an entry, unlike at the start of the test, where
    // nobody had been named.
    EXPECT_THAT(blockers.texts, ElementsAre(""));
    EXPECT_EQ(HvScanio_Close(reference, 0), 0);
}

TEST_F(HvScanio, RefusesNullAndStaleReferences) {
    setUpBench();
    const uint32_t stale = open();
    EXPECT_EQ(HvScanio_Close(stale, 0), 0);
    endChildProcesses();  // the next server begins with the same handle
    const uint32_t current = openWithAddresses();
    const HostWords words({1});
    uint32_t value = 0;
    int32_t permitted = 0;
    for (const uint32_t reference : {0u, stale}) {
        // Many of the other arguments are wrong too, such as the null data and null outputs. The
        // single code shows that the reference is checked before them.
        const int32_t codes[] = {HvScanio_Close(reference, 1),
                                 HvScanio_ConfigureRegisterAddresses(reference, 0, 0, 0),
                                 HvScanio_ConfigureBitstreamVersion(reference, 2),
                                 HvScanio_Download(reference, nullptr),
                                 codeOfCall(HvScanio_Download_WithStatus, reference, nullptr, 0),
                                 HvScanio_IsItOKToDownload(reference, &permitted, nullptr),
                                 HvScanio_CleanUpAfterDownload(reference, 1, nullptr),
                                 HvScanio_Read32(reference, 0, &value),
                                 HvScanio_Write32(reference, 0, 0),
                                 HvScanio_ReadBig(reference, 0, 1, words),
                                 HvScanio_WriteBig(reference, 0, words),
                                 HvScanio_Reset(reference),
                                 codeOfCall(HvScanio_StartVI_WithStatus, reference),
                                 codeOfCall(HvScanio_StopVI_WithStatus, reference),
                                 codeOfCall(HvScanio_ReadStatusReg_WithStatus, reference, nullptr, nullptr)};
        EXPECT_THAT(codes, testing::Each(-310608));
    }
    // Closing 0 and the stale reference has not touched the current one, even though both sessions
    // had the same handle in their servers.
    EXPECT_EQ(HvScanio_Close(current, 0), 0);
}

TEST_F(HvScanio, DoesNothingWhileTheRecordHoldsAnError) {
    setUpBench();
    const uint32_t reference = openWithAddresses();
    HvScanioStatus status = HVSCANIO_FRESH_STATUS;
    uint32_t value = 7;
    std::uint8_t running = 1, done = 1;
    const HostWords words({1});
    // Address 0x200 is refused, which puts -310605 into the record. The calls after it must
    // neither replace that code nor act: the null resource would otherwise give -310607, and the
    // close with 1 a reset.
    HvScanio_Read32_WithStatus(reference, 0x200, &value, &status);
    HvScanio_Open_WithStatus(0, nullptr, &value, &status);
    HvScanio_ReadBig_WithStatus(reference, 0, 2, words, &status);
    HvScanio_StartVI_WithStatus(reference, &status);
    HvScanio_ReadStatusReg_WithStatus(reference, &running, &done, &status);
    HvScanio_CleanUpAfterDownload_WithStatus(reference, 0, nullptr, &status);
    HvScanio_Close_WithStatus(reference, 1, &status);
    EXPECT_EQ(status.code, -310605);
    EXPECT_EQ(value, 7u);
    // The exception to leaving outputs alone: both flags were 1 and are cleared although the
    // status isn't read.
    EXPECT_EQ(running + done, 0);
    EXPECT_THAT(words.elements(), ElementsAre(1));
    EXPECT_EQ(bench->events(), "");
    // Succeeds only because neither the clean-up nor the close above has given the reference up.
    EXPECT_EQ(HvScanio_Close(reference, 0), 0);
}

TEST_F(HvScanio, TellsWhyItCannotOpen) {
    setUpBench({.cables = {}});
    uint32_t reference = 0;
    const HostString negative("");
    negative->count = -1;
    // Bad arguments are reported before any cable is looked for. Only the last call, which has
    // nothing wrong with it, gets as far as finding no cable.
    EXPECT_EQ(HvScanio_Open(0, negative, &reference), -310609);
    EXPECT_EQ(HvScanio_Open(0, nullptr, &reference), -310607);
    EXPECT_EQ(HvScanio_Open(0, HostString(kResource), nullptr), -310609);
    EXPECT_EQ(refusalOf(kResource), -310601);
}

TEST_F(HvScanio, BeginsAnewAfterAFailedOpenAPulledCableOrALostServer) {
    setUpBench();
    // An unknown cable, a device beyond the end of the chain and a chain number that isn't there.
    // None of them may leave anything behind that hinders the open below.
    EXPECT_EQ(refusalOf("4c2e321:0:3c3"), -310603);
    EXPECT_EQ(refusalOf("1619321:1:3c3"), -310611);
    EXPECT_EQ(refusalOf("1619321:0:7c3"), -310611);
    uint32_t reference = open();
    bench->cables.change("unplug-after=1");
    EXPECT_EQ(HvScanio_Write32(reference, 0, 1), -310602);
    // The code is left unchecked, as the cable is gone. What counts is that the next open works.
    HvScanio_Close(reference, 0);

    reference = open();
    EXPECT_EQ(HvScanio_Write32(reference, 0, 2), 0);
    endChildProcesses();
    EXPECT_EQ(HvScanio_Write32(reference, 0, 3), -310602);
    EXPECT_EQ(HvScanio_Close(reference, 0), -310602);

    reference = open();
    // The board outlives the server, so it still has the 2, and the 3 was never written.
    EXPECT_EQ(read(reference, 0), 2u);
    EXPECT_EQ(HvScanio_Close(reference, 0), 0);
}

// The server ends with the program that has started it, whatever others are doing with it.
TEST_F(HvScanio, StartsItsOwnServerWhenThatOfAnotherProgramEnds) {
    setUpBench();
    // The delays spread the end of the other server over the stages of the open, from before it
    // connects to after it has finished.
    for (const int milliseconds : {0, 5, 20, 60, 150, 400}) {
        const auto server = platform::ChildProcess::start(
            {std::string(std::getenv("DORVEL")) + "/bin/linux64/pel_server", "-l", "/dev/null"},
            {.readOutput = true, .writeInput = true});
        while (!platform::Socket::connect("localhost", 50001, std::chrono::seconds(1)).isOpen()) {
        }
        std::jthread end([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
            server->end();
        });
        uint32_t reference = 0;
        EXPECT_EQ(HvScanio_Open(0, HostString(kResource), &reference), 0) << milliseconds;
        end.join();
        // Unchecked, because the reference may belong to the server that has just ended.
        HvScanio_Close(reference, 0);
        endChildProcesses();
    }
}

TEST_F(HvScanio, TimesOutOnASilentDesignWhichTwoPlainFormsHide) {
    setUpBench({.faults = {.acknowledgesNothing = true}});
    const uint32_t reference = open();
    const HostWords words({1, 2});
    uint32_t value = 0;
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_EQ(HvScanio_Read32(reference, 0, &value), -310606);
    // An acknowledgement is awaited for 500 ms, so a quicker answer would mean that the polling
    // gave up early.
    EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(500));
    EXPECT_EQ(HvScanio_WriteBig(reference, 0, words), -310606);
    EXPECT_EQ(codeOfCall(HvScanio_Write32_WithStatus, reference, 0, 1), -310606);
    // These are the two plain forms that hide the time-out: the write answers 0, and the read
    // gives as many zeros as were asked for. A caller who must know uses the forms with a status.
    EXPECT_EQ(HvScanio_Write32(reference, 0, 1), 0);
    EXPECT_EQ(HvScanio_ReadBig(reference, 0, 3, words), 0);
    EXPECT_THAT(words.elements(), ElementsAre(0, 0, 0));
    EXPECT_EQ(HvScanio_Close(reference, 0), 0);
}

TEST_F(HvScanio, ReportsADesignThatDoesNotDoAsItIsTold) {
    setUpBench({.faults = {.findsCheckError = true, .neverRuns = true, .neverEndsReset = true}});
    uint32_t reference = openWithAddresses();
    EXPECT_EQ(codeOfCall(HvScanio_StartVI_WithStatus, reference), -310606);
    EXPECT_EQ(HvScanio_Close(reference, 1), -310606);
    // The failed reset doesn't keep the reference alive, so a second close no longer knows it.
    EXPECT_EQ(HvScanio_Close(reference, 1), -310608);
    EXPECT_EQ(openAndDownload({.seed = 1}, &reference), -310612);
    EXPECT_EQ(reference, 0u);
}

TEST_F(HvScanio, IsCleanedUpByTheHost) {
    setUpBench();
    uint32_t reference = openWithAddresses();
    bench->host.cleanUp();
    EXPECT_EQ(HvScanio_Close(reference, 1), -310608);
    // The addresses were known, so a reset would have been possible. The host's clean-up closes
    // without one.
    EXPECT_EQ(bench->events(), "");

    bench->host.takesCleanUps = false;
    // Unlike other refused opens, this one leaves a reference that works and has to be closed.
    // That close reports a failure as well, but the reference is gone afterwards.
    EXPECT_EQ(HvScanio_Open(0, HostString(kResource), &reference), -310611);
    EXPECT_EQ(read(reference, 0), 0u);
    EXPECT_EQ(HvScanio_Close(reference, 0), -310611);
    EXPECT_EQ(HvScanio_Close(reference, 0), -310608);
}

// A copy is unloaded, since this program is linked with the library itself.
TEST_F(HvScanio, ClosesWhatIsOpenWhenItIsUnloaded) {
    setUpBench();
    EXPECT_EQ(HvScanio_Close(open(), 0), 0);
    const platform::TestFolder folder;
    const std::string installation = std::getenv("DORVEL"), copy = folder / "lib/linux64/libHvScanio.so";
    const TestSettings keptAsTheyAre{{"DORVEL", installation.c_str()}, {"PATH", "/bin"}};
    std::filesystem::create_directories(folder / "lib/linux64");
    // A real copy, because the Linux loader recognises a library by its file and would take a link
    // for the one already loaded. The client libraries are only linked for the same reason: they
    // are to stay shared with this program.
    std::filesystem::copy(installation + "/lib/linux64/libHvScanio.so", copy);
    for (const std::string name : {"lib/linux64/libPelJtagClient.so", "lib/linux64/libPelFpgaClient.so"}) {
        std::filesystem::create_symlink(installation + '/' + name, folder / name);
    }
    uint32_t reference = 0, devices = 0;
    {
        // The end of this block unloads the copy, with the reference still open.
        const auto library = platform::DynamicLibrary::load(copy);
        const auto openInCopy = library.function<decltype(HvScanio_Open)>("HvScanio_Open");
        ASSERT_TRUE(openInCopy);
        EXPECT_EQ(openInCopy(0, HostString(kResource), &reference), 0);
        EXPECT_EQ(bench->host.registeredCleanUps(), 1u);
        // A first reference is the handle of the engine's session.
        EXPECT_EQ(PelJtag_tap_getDeviceCount(reference, &devices), PELJTAG_SUCCESS);
    }
    EXPECT_EQ(bench->host.registeredCleanUps(), 0u);
    // The handle worked inside the block, so its failure here shows that unloading has closed the
    // session.
    EXPECT_TRUE(PELJTAG_FAILED(PelJtag_tap_getDeviceCount(reference, &devices)));
}

TEST_F(HvScanio, KeepsTheHostsFilesFromTheServer) {
    setUpBench();
    int ends[2];
    // Without O_CLOEXEC a child process would inherit both ends, so the pipe must exist before the
    // open starts the server. If the writing end is still open elsewhere, the read gives -1 at
    // once instead of blocking. Once it is closed everywhere, the read gives 0.
    ASSERT_EQ(::pipe2(ends, O_NONBLOCK), 0);
    const platform::Descriptor reading(ends[0]);
    const uint32_t reference = open();
    ::close(ends[1]);
    char byte;
    EXPECT_EQ(::read(reading.number(), &byte, 1), 0) << "somebody still has the pipe open";
    EXPECT_EQ(HvScanio_Close(reference, 0), 0);
}

TEST_F(HvScanio, ServesSeveralThreadsAtOnce) {
    setUpBench();
    // Stays open throughout, so that no close in the threads is the last one.
    const uint32_t keeper = open();
    {
        std::vector<std::jthread> threads;
        // Four threads with a register each, at 0, 4, 8 and 12, so a value read back can only be
        // the thread's own. The one at 4 writes 4 to 28, opening and closing for every value.
        for (uint32_t address = 0; address < 16; address += 4) {
            threads.emplace_back([address] {
                for (uint32_t value = address; value < address + 25; ++value) {
                    const uint32_t reference = open();
                    EXPECT_EQ(HvScanio_Write32(reference, address, value), 0);
                    EXPECT_EQ(read(reference, address), value);
                    EXPECT_EQ(HvScanio_Close(reference, 0), 0);
                }
            });
        }
    }
    EXPECT_EQ(HvScanio_Close(keeper, 0), 0);
}

}  // namespace
