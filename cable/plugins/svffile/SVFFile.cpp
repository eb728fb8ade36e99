/*
 * Turns the writes, state moves and waits asked of a cable into text commands in a file. Opening
 * checks the arguments and then empties the file. A write to a device goes through address(),
 * which states the padding for its neighbours, and then as one scan through writeScan() to
 * write(), which flushes and reports the file's error. padding_ mirrors what the file has last
 * said about padding, so it has to change together with the text. Whatever needs an answer from
 * hardware ends in refuse() and leaves the file as it was.
 */
#include "cable/plugins/svffile/SVFFile.h"

#include "cable/plugins/svffile/SvfText.h"
#include "platform/bytes/BitCopy.h"

#include <cerrno>
#include <new>

namespace PelPluginInterface {

// Closing has to happen here: once the base's destructor runs, the overrides of this class are out
// of reach and file_ is gone.
SVFFile::~SVFFile() {
    if (isOpened()) closeTarget();
}

// Refuses a missing and an empty value alike, the name first, so a call that lacks both reports
// only the name. The value of the type isn't compared with anything.
std::uint32_t SVFFile::initializeTargetImpl(std::uint32_t argc, const char* const* argv) {
    const char* name = findKey(argc, argv, "fname");
    if (!name || !*name) {
        sendMessage(PEL_MSG_ERROR, "<svf_file> Invalid File Name Argument\n");
        return PELJTAG_FAILURE;
    }
    const char* type = findKey(argc, argv, "type");
    if (!type || !*type) {
        sendMessage(PEL_MSG_ERROR, "<svf_file> Invalid Target Type Argument\n");
        return PELJTAG_FAILURE;
    }
    return PELJTAG_SUCCESS;
}

std::uint32_t SVFFile::openTargetImpl(std::uint32_t argc, const char* const* argv, const PelPluginProgress*) {
    const char* name = findKey(argc, argv, "fname");
    // The name goes in unchecked: initializeTargetImpl() must have accepted the same arguments
    // before.
    file_ = platform::OutputFile(name, platform::OutputFile::Start::Empty,
                                 platform::OutputFile::Links::Follow, platform::OutputFile::Writers::One);
    printLog(4, "fopen(%s, \"wb\") returned %x\n", name, file_.isOpen());
    if (!file_.isOpen()) {
        // Only EBUSY tells of another writer. Any other error, such as a directory that doesn't
        // exist, is put down to the name.
        sendMessage(PEL_MSG_ERROR, file_.error() == EBUSY
                                       ? "<svf_file> Cannot Open File: It is in use by another writer\n"
                                       : "<svf_file> Cannot Open File: Invalide File Name Argument\n");
        return PELJTAG_FAILURE;
    }
    // A new file holds no padding commands yet. With the old value kept, a second session that
    // starts with the same device would leave them out.
    padding_.reset();
    return PELJTAG_SUCCESS;
}

std::uint32_t SVFFile::closeTargetImpl() {
    // The error is read after closing, so that a failure from any point up to then decides the
    // result.
    file_.close();
    return checkWritten();
}

std::uint32_t SVFFile::unlockTargetImpl() {
    const std::uint32_t status = PelPluginBase::unlockTargetImpl();
    // The file's error outranks the status of the base: a failed write fails the unlock even where
    // the base reports success.
    return file_.error() != 0 ? PELJTAG_FAILURE : status;
}

std::uint32_t SVFFile::gotoTLR() { return write("STATE RESET;\r\n"); }

// A player finds its way through all other states itself.
std::uint32_t SVFFile::navigateTAPImpl(std::uint32_t state, std::uint32_t clocks) {
    std::uint32_t status = PELJTAG_SUCCESS;
    if (state == PELJTAG_TEST_LOGIC_RESET)
        status = initializeTAP();
    else if (state == PELJTAG_RUN_TEST_IDLE)
        status = write("STATE IDLE;\r\n");
    // No clocks means no RUNTEST. For Run-Test/Idle with 100 clocks the file gets STATE IDLE and
    // RUNTEST 100 TCK; for Pause-DR with 14 it gets RUNTEST 14 TCK alone.
    if (clocks == 0 || PELJTAG_FAILED(status)) return status;
    return write("RUNTEST " + std::to_string(clocks) + " TCK;\r\n");
}

std::uint32_t SVFFile::navigateTAPImpl(std::uint32_t state, std::uint32_t clocks,
                                       std::uint32_t microseconds) {
    // The clocks come before the wait, and a failure there keeps the wait out of the file.
    const std::uint32_t status = navigateTAP(state, clocks);
    return PELJTAG_FAILED(status) ? status : waitTimeImpl(microseconds);
}

// It is the player that has to wait.
std::uint32_t SVFFile::waitTimeImpl(std::uint32_t microseconds) {
    if (microseconds == 0) return PELJTAG_SUCCESS;
    // The exponent does the scaling, so the count stays a whole number: 1500 becomes 1500E-6 SEC.
    return write("RUNTEST " + std::to_string(microseconds) + "E-6 SEC;\r\n");
}

std::uint32_t SVFFile::writeDeviceIRImpl(std::uint32_t device, const std::uint8_t* tdi, const std::uint8_t*,
                                         std::uint32_t bits, std::uint32_t exitState,
                                         const PelPluginProgress*) {
    // This check and the next come before address(), so a call refused by them leaves no padding
    // commands behind.
    if (!tdi || bits == 0) return PELJTAG_INVALID_ARGUMENT;
    if (exitState == PELJTAG_SHIFT_IR) return refuseOpenScan();
    const std::uint32_t status = address(device);
    if (PELJTAG_FAILED(status)) return status;
    const std::uint32_t length = chain().device(device).irLength;
    // address() may have written padding by now. padding_ has recorded it, so the next write to
    // this device is still right after this refusal.
    if (bits > length) {
        printLog(1, "<PelPlugin> shiftDeviceIR called with bitCount > device IR Length!\n");
        return PELJTAG_FAILURE;
    }
    // A scan always fills the register: with ones where the caller names no bits.
    std::vector<std::uint8_t> instruction(platform::bytesOfBits(length), 0xFF);
    // The caller's bits take the low end. For 6 bits of 0x05 in a register of 10, the bytes FF FF
    // become C5 FF, and svfScan() cuts the upper one to two bits: 03c5.
    platform::copyBits(instruction.data(), 0, tdi, 0, bits);
    return writeScan(svfScan("SIR", length, instruction.data()), exitState);
}

std::uint32_t SVFFile::writeDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi, const std::uint8_t*,
                                         std::uint32_t bits, std::uint32_t exitState,
                                         const PelPluginProgress*) {
    if (!tdi || bits == 0) return PELJTAG_INVALID_ARGUMENT;
    if (exitState == PELJTAG_SHIFT_DR) return refuseOpenScan();
    const std::uint32_t status = address(device);
    // Unlike an instruction, data is neither filled up nor held against a length: the caller's bit
    // count is the length of the scan.
    return PELJTAG_FAILED(status) ? status : writeScan(svfScan("SDR", bits, tdi), exitState);
}

// The scan ends in Run-Test/Idle by itself.
std::uint32_t SVFFile::writeScan(const std::string& scan, std::uint32_t exitState) {
    const std::uint32_t status = write(scan);
    // Only Test-Logic-Reset needs a command of its own after the scan. The Shift states never get
    // here, as both callers refuse them first.
    return PELJTAG_FAILED(status) || exitState != PELJTAG_TEST_LOGIC_RESET ? status : gotoTLR();
}

// Has the player pad the scans that follow for the other devices of the chain.
std::uint32_t SVFFile::address(std::uint32_t device) {
    // The lengths of the whole chain must be known, not just this device's, because the padding is
    // made of the neighbours' registers.
    if (!chain().irLengthsKnown() || device >= chain().count()) {
        sendMessage(PEL_MSG_ERROR, "<SVFFile> device IR length not set in shiftIR\n");
        return PELJTAG_FAILURE;
    }
    // In the order HIR, TIR, HDR, TDR. Trailing pad bits go into the headers: with lengths 6, 8
    // and 10, device 1 gets HIR 10 for device 2 and TIR 6 for device 0, and one data bit on either
    // side.
    const Padding padding{getIRTrailingPadBits(device), getIRHeadingPadBits(device),
                          getDRTrailingPadBits(device), getDRHeadingPadBits(device)};
    // Padding holds until it is replaced, so further writes to the same device add only their
    // scans.
    if (padding_ == padding) return PELJTAG_SUCCESS;
    padding_ = padding;
    // Ones in an instruction register select BYPASS, which puts a single bit into the data path.
    // That is why the other devices get ones here and zeros in the data padding.
    return write(svfPadding("HIR", padding[0], true) + svfPadding("TIR", padding[1], true) +
                 svfPadding("HDR", padding[2], false) + svfPadding("TDR", padding[3], false));
}

std::uint32_t SVFFile::write(std::string_view text) {
    file_.write(text);
    file_.flush();  // so that the call that meets a full disk is the one that fails
    return checkWritten();
}

std::uint32_t SVFFile::checkWritten() {
    // The error isn't cleared here, so while it stands each further call fails and sends the
    // message again.
    if (file_.error() == 0) return PELJTAG_SUCCESS;
    sendMessage(PEL_MSG_ERROR, "<svf_file> Cannot Write File\n");
    return PELJTAG_FAILURE;
}

// A scan command states its length ahead of its bits, so bits that came with a later call couldn't
// be added to it.
std::uint32_t SVFFile::refuseOpenScan() {
    sendMessage(
        PEL_MSG_ERROR,
        "<svf_file> A scan of a vector file can't stay in its Shift state: write all its bits at once.\n");
    return PELJTAG_FAILURE;
}

std::uint32_t SVFFile::refuse() {
    sendMessage(
        PEL_MSG_ERROR,
        "<svf_file> A vector file takes whole writes to single devices only: nothing can be read, scanned or "
        "checked.\n");
    return PELJTAG_FAILURE;
}

std::uint32_t SVFFile::shiftChainIRImpl(const std::uint8_t*, std::uint8_t*, const std::uint8_t*,
                                        const std::uint8_t*, std::uint32_t, std::uint32_t,
                                        const PelPluginProgress*) {
    return refuse();
}
std::uint32_t SVFFile::shiftChainDRImpl(const std::uint8_t*, std::uint8_t*, const std::uint8_t*,
                                        const std::uint8_t*, std::uint32_t, std::uint32_t,
                                        const PelPluginProgress*) {
    return refuse();
}
std::uint32_t SVFFile::readDeviceIRImpl(std::uint32_t, bool, std::uint8_t*, const std::uint8_t*,
                                        std::uint32_t, std::uint32_t, const PelPluginProgress*) {
    return refuse();
}
std::uint32_t SVFFile::shiftDeviceIRImpl(std::uint32_t, const std::uint8_t*, std::uint8_t*,
                                         const std::uint8_t*, const std::uint8_t*, std::uint32_t,
                                         std::uint32_t, const PelPluginProgress*) {
    return refuse();
}
std::uint32_t SVFFile::readDeviceDRImpl(std::uint32_t, bool, std::uint8_t*, const std::uint8_t*,
                                        std::uint32_t, std::uint32_t, const PelPluginProgress*) {
    return refuse();
}
std::uint32_t SVFFile::shiftDeviceDRImpl(std::uint32_t, const std::uint8_t*, std::uint8_t*,
                                         const std::uint8_t*, const std::uint8_t*, std::uint32_t,
                                         std::uint32_t, const PelPluginProgress*) {
    return refuse();
}

}  // namespace PelPluginInterface

// The caller owns the object. When there is no memory for it, the answer is null and not an
// exception.
PelPluginInterface::PelPlugin* PelPlugin_create() { return new (std::nothrow) PelPluginInterface::SVFFile; }
