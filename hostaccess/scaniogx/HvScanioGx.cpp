/*
 * Lets a host open, run, read, write and close FPGA designs, with HvScanio doing the work at the
 * device. An open parses the bitfile, has HvScanio download it where needed, starts the design,
 * then keeps the bitfile under the new reference and registers that for the host's clean-up.
 * HvScanioGx_Download takes its bytes from there, and HvScanioGx_Close removes both entries. The
 * helpers throw their codes, which codeOf turns into return values.
 */
#include "hostaccess/api/HvScanioGx.h"

#include <bit>
#include <map>
#include <thread>
#include <utility>

#include "hostaccess/common/CleanUps.h"
#include "hostaccess/common/OwnerList.h"
#include "hostaccess/common/Patience.h"
#include "hostaccess/common/Resource.h"
#include "hostaccess/common/Shared.h"
#include "hostaccess/common/Status.h"
#include "hostaccess/scaniogx/Owners.h"
#include "hostaccess/scaniogx/bitfile/Bitfile.h"

using namespace hostaccess;
using std::int32_t, std::uint32_t, std::uint8_t;

namespace {

constexpr std::chrono::milliseconds kPauseWhileRunning{1};

// What each reference downloads. The lock is taken before that of HvScanio, never after it.
using Bitfiles = std::map<uint32_t, Bitfile>;
Shared<Bitfiles> bitfiles;

void keepBitfile(uint32_t reference, Bitfile bitfile) {
    bitfiles.use([&](Bitfiles& kept) { kept.emplace(reference, std::move(bitfile)); });
}

bool forgetBitfile(uint32_t reference) {
    return bitfiles.use([&](Bitfiles& kept) { return kept.erase(reference) > 0; });
}

int32_t cleanUp(uint32_t reference) {
    HvScanioGx_Close(reference, 0);
    return 0;
}
CleanUps cleanUps(cleanUp);

// Goes on after a success or a warning of HvScanio.
void check(int32_t code) { require(code >= 0, code); }

// The same, but the host wants to know who it is that shares the session.
void checkDownload(int32_t code, const HvScanioOwnerList& owners) {
    // Tested before the general check, which would pass on a code that doesn't tell the kind of
    // owner. Only the first owner's text counts.
    if (code == HVSCANIO_SESSION_SHARED) fail(refusalBy(owners.texts.empty() ? "" : owners.texts.front()));
    check(code);
}

struct State {
    uint8_t isRunning = 0;
    uint8_t isDone = 0;

    // A finished design can have both flags set. With isRunning alone, HvScanioGx_Run would refuse
    // to start it again.
    bool isBusy() const { return isRunning && !isDone; }
};

// Fails with the error that the design reports.
State readState(uint32_t reference) {
    State state;
    check(codeOfCall(HvScanio_ReadStatusReg_WithStatus, reference, &state.isRunning, &state.isDone));
    return state;
}

void waitForAutoRun(uint32_t reference, const Bitfile& bitfile) {
    if (!bitfile.autoRuns) return;
    require(comesTrueWithin(kTimeToStart, [&] { return readState(reference).isRunning != 0; }),
            HVSCANIOGX_NOT_RUNNING);
}

uint32_t bitstreamLength(const Bitfile& bitfile) {
    // HvScanio takes 32 bits of length. Without this, a bitstream of 2^32 + 5 bytes would pass for
    // one of 5.
    require(std::in_range<uint32_t>(bitfile.bitstream.size()), HVSCANIOGX_BAD_BITFILE);
    return static_cast<uint32_t>(bitfile.bitstream.size());
}

// Whether it took a download.
bool openAndDownload(const Bitfile& bitfile, const Resource& resource, uint32_t attributes,
                     uint32_t* reference) {
    HvScanioOwnerList owners;
    const bool isForced = attributes & HVSCANIOGX_FORCE_DOWNLOAD;
    const int32_t code = codeOfCall(HvScanio_OpenAndDownload_WithStatus, resource.idcode, resource.position,
                                    resource.instruction, bitfile.signatureAddress, bitfile.signature.data(),
                                    bitfile.resetAddress, bitfile.controlAddress, bitfile.version, isForced,
                                    ownerText(attributes), bitfile.bitstream.data(), bitstreamLength(bitfile),
                                    reference, &owners);
    checkDownload(code, owners);
    // Codes below 0 have thrown by now. Of the rest, only this one means that the device was left
    // as it was, and then open must not wait for a start that no download sets off.
    return code != HVSCANIO_NO_DOWNLOAD_NEEDED;
}

void startAfterOpening(uint32_t reference) {
    const int32_t code = codeOfCall(HvScanio_StartVI_WithStatus, reference);
    require(code != HVSCANIO_TIMED_OUT, HVSCANIOGX_NOT_RUNNING);
    check(code);
}

void open(const char* bitfileText, const char* resource, uint32_t attributes, uint32_t* reference) {
    require(attributes & HVSCANIOGX_LEND_BITFILE, HVSCANIOGX_BAD_BITFILE);
    Bitfile bitfile = readBitfile(bitfileText);
    const bool wasDownloaded = openAndDownload(bitfile, parseResource(resource), attributes, reference);
    // From here on HvScanio holds an open reference, which a host that is told of an error would
    // not close.
    try {
        if (wasDownloaded) waitForAutoRun(*reference, bitfile);
        if (!(attributes & HVSCANIOGX_DO_NOT_START)) startAfterOpening(*reference);
        // The state isn't needed: the call is there to fail the open when the design reports an
        // error.
        readState(*reference);
        keepBitfile(*reference, std::move(bitfile));
        cleanUps.add(*reference);
    } catch (...) {
        HvScanio_Close_WithStatus(*reference, 1, nullptr);
        // Matters when cleanUps.add is what failed, since the bitfile is kept by then. After
        // earlier failures there is nothing to erase.
        forgetBitfile(*reference);
        throw;
    }
}

void download(uint32_t reference, const Bitfile& bitfile) {
    int32_t isPermitted = 0;
    HvScanioOwnerList owners;
    checkDownload(codeOfCall(HvScanio_IsItOKToDownload_WithStatus, reference, &isPermitted, &owners), owners);
    check(codeOfCall(HvScanio_Download_WithStatus, reference, bitfile.bitstream.data(),
                     bitstreamLength(bitfile)));
    waitForAutoRun(reference, bitfile);
}

}  // namespace

int32_t HvScanioGx_OpenWithTSS(const char* bitfile, uint32_t hostValueA, uint32_t hostValueB,
                               const char* resource, uint32_t attributes, uint32_t* reference) {
    // Of several bad arguments the first in this order decides the code. These three returns leave
    // *reference untouched, while later failures find it set to 0.
    if (!bitfile) return HVSCANIO_BAD_VERSION;
    if (!reference) return HVSCANIO_NO_SUCH_REFERENCE;
    if (!hostValueA && !hostValueB && !(attributes & HVSCANIOGX_NO_HOST_VALUES)) return HVSCANIO_BAD_ARGUMENT;
    *reference = 0;
    return codeOf([&] { open(bitfile, resource, attributes, reference); });
}

int32_t HvScanioGx_Close(uint32_t reference, uint32_t flags) {
    HvScanioStatus status = HVSCANIO_FRESH_STATUS;
    // Comes before the closing, after which the reference has no status to read. An error of the
    // design gets into the answer, but doesn't stop the steps below.
    HvScanio_ReadStatusReg_WithStatus(reference, nullptr, nullptr, &status);
    const int32_t closing =
        codeOfCall(HvScanio_Close_WithStatus, reference, !(flags & HVSCANIOGX_DO_NOT_RESET));
    record(status, closing);
    if (closing != HVSCANIO_NO_SUCH_REFERENCE) record(status, codeOf([&] { cleanUps.remove(reference); }));
    if (!forgetBitfile(reference)) record(status, HVSCANIO_NO_SUCH_REFERENCE);
    return status.code;
}

int32_t HvScanioGx_Download(uint32_t reference) {
    return codeOf([&] {
        // The lock is held until the download and the wait for the design's own start are over, so
        // that no close can erase the bitfile while its bytes are in use. Closes of other
        // references wait at forgetBitfile meanwhile.
        bitfiles.use([&](const Bitfiles& kept) {
            require(kept.contains(reference), HVSCANIO_NO_SUCH_REFERENCE);
            download(reference, kept.at(reference));
        });
    });
}

int32_t HvScanioGx_Run(uint32_t reference, uint32_t flags) {
    return codeOf([&] {
        // The code is a warning, above 0, but it is thrown like an error, and so the start is
        // skipped.
        require(!readState(reference).isBusy(), HVSCANIOGX_ALREADY_RUNNING);
        check(codeOfCall(HvScanio_StartVI_WithStatus, reference));
        // With the flag, an abort ends the wait just as a finished run does, and an error of the
        // design ends it through the exception from readState.
        if (!(flags & HVSCANIOGX_WAIT_UNTIL_DONE)) return;
        // The pause lets other threads at the session, such as one that wants to abort.
        while (readState(reference).isBusy()) std::this_thread::sleep_for(kPauseWhileRunning);
    });
}

int32_t HvScanioGx_Abort(uint32_t reference) { return codeOfCall(HvScanio_StopVI_WithStatus, reference); }

int32_t HvScanioGx_Reset(uint32_t reference) { return HvScanio_Reset(reference); }

int32_t HvScanioGx_Read32(uint32_t reference, uint32_t address, uint32_t* value) {
    return HvScanio_Read32(reference, address, value);
}

int32_t HvScanioGx_ReadSGL(uint32_t reference, uint32_t address, float* value) {
    uint32_t bits = 0;
    // A null value is handed on as null, so that HvScanio_Read32 refuses it and nothing is written
    // through it below.
    const int32_t code = HvScanio_Read32(reference, address, value ? &bits : nullptr);
    if (code == HVSCANIO_SUCCESS) *value = std::bit_cast<float>(bits);
    return code;
}

int32_t HvScanioGx_Write32(uint32_t reference, uint32_t address, uint32_t value) {
    return HvScanio_Write32(reference, address, value);
}

int32_t HvScanioGx_WriteSGL(uint32_t reference, uint32_t address, float value) {
    return HvScanio_Write32(reference, address, std::bit_cast<uint32_t>(value));
}

int32_t HvScanioGx_ReadArray32(uint32_t reference, uint32_t address, uint32_t count, GxHostWordArray values) {
    return HvScanio_ReadBig(reference, address, count, values);
}

int32_t HvScanioGx_WriteArray32(uint32_t reference, uint32_t address, GxHostWordArray values) {
    return HvScanio_WriteBig(reference, address, values);
}
