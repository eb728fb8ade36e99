/*
 * Runs each operation's step inside traced, under the name shown in the trace, and hands back its
 * status. A null progress is replaced first, so the steps get a pointer they can use without a
 * check. Shifts to one device have a second job: endDeviceShift notes a scan that stays open,
 * which the next shift to that device needs for its padding. Steps call operations in turn, as the
 * chain reads and writes do when they end in shiftChainIR or shiftChainDR, so traces can nest.
 */
#include "cable/plugins/base/PelPluginBase.h"

// The operations that do no more than run their step, traced.
namespace PelPluginInterface {
namespace {

const PelPluginProgress* orNone(const PelPluginProgress* progress) {
    // Static, so that the address stays valid after the return, and constant, so that all calls
    // can share it.
    static constexpr PelPluginProgress kNone{};
    return progress ? progress : &kNone;
}

}  // namespace

// openTarget runs this before the step that opens, and a failure here ends the opening.
std::uint32_t PelPluginBase::initializeTarget(std::uint32_t argc, const char* const* argv) {
    return traced("PelPlugin::initializeTarget", [&] { return initializeTargetImpl(argc, argv); });
}

// The base step answers from the flag that openTarget sets, without asking the hardware.
std::uint32_t PelPluginBase::isConnected(std::uint32_t* connected) {
    return traced("PelPlugin::isConnected", [&] { return isConnectedImpl(connected); });
}

std::uint32_t PelPluginBase::getTargetInfo(PelJtagTargetInfo* info) {
    return traced("PelPlugin::getTargetInfo", [&] { return getTargetInfoImpl(info); });
}

// Has to succeed before navigateTAP moves anything. The base step doesn't wait for the lock: it
// fails at once if it is already held.
std::uint32_t PelPluginBase::lockTarget(std::uint32_t milliseconds) {
    return traced("PelPlugin::lockTarget", [&] { return lockTargetImpl(milliseconds); });
}

// closeTarget calls this for a lock still held, so a caller need not unlock before closing.
std::uint32_t PelPluginBase::unlockTarget() {
    return traced("PelPlugin::unlockTarget", [&] { return unlockTargetImpl(); });
}

std::uint32_t PelPluginBase::cleanLocks() {
    return traced("PelPlugin::cleanLocks", [&] { return cleanLocksImpl(); });
}

// lockTargetImpl calls this once the lock flag is set and before it navigates.
std::uint32_t PelPluginBase::initializeTAP() {
    return traced("PelPlugin::initializeTAP", [&] { return gotoTLR(); });
}

std::uint32_t PelPluginBase::readChainIR(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                         std::uint32_t bits, std::uint32_t exitState,
                                         const PelPluginProgress* progress) {
    return traced("PelPlugin::readChainIR",
                  [&] { return readChainIRImpl(tdiOnes, tdo, tdoMask, bits, exitState, orNone(progress)); });
}

std::uint32_t PelPluginBase::writeChainIR(const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                          std::uint32_t bits, std::uint32_t exitState,
                                          const PelPluginProgress* progress) {
    return traced("PelPlugin::writeChainIR",
                  [&] { return writeChainIRImpl(tdi, tdiMask, bits, exitState, orNone(progress)); });
}

// Reads and writes of the chain's instruction registers come through here, as do writes to one
// device. shiftDeviceIR goes past it, straight to shiftChainIRImpl.
std::uint32_t PelPluginBase::shiftChainIR(const std::uint8_t* tdi, std::uint8_t* tdo,
                                          const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                          std::uint32_t bits, std::uint32_t exitState,
                                          const PelPluginProgress* progress) {
    return traced("PelPlugin::shiftChainIR", [&] {
        return shiftChainIRImpl(tdi, tdo, tdiMask, tdoMask, bits, exitState, orNone(progress));
    });
}

std::uint32_t PelPluginBase::readChainDR(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                         std::uint32_t bits, std::uint32_t exitState,
                                         const PelPluginProgress* progress) {
    return traced("PelPlugin::readChainDR",
                  [&] { return readChainDRImpl(tdiOnes, tdo, tdoMask, bits, exitState, orNone(progress)); });
}

std::uint32_t PelPluginBase::writeChainDR(const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                          std::uint32_t bits, std::uint32_t exitState,
                                          const PelPluginProgress* progress) {
    return traced("PelPlugin::writeChainDR",
                  [&] { return writeChainDRImpl(tdi, tdiMask, bits, exitState, orNone(progress)); });
}

// The counterpart for data bits, which readDeviceDR reaches as well, by way of readChainDRImpl. A
// progress that orNone has already replaced passes through unchanged.
std::uint32_t PelPluginBase::shiftChainDR(const std::uint8_t* tdi, std::uint8_t* tdo,
                                          const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                          std::uint32_t bits, std::uint32_t exitState,
                                          const PelPluginProgress* progress) {
    return traced("PelPlugin::shiftChainDR", [&] {
        return shiftChainDRImpl(tdi, tdo, tdiMask, tdoMask, bits, exitState, orNone(progress));
    });
}

std::uint32_t PelPluginBase::readDeviceIR(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                          const std::uint8_t* tdoMask, std::uint32_t bits,
                                          std::uint32_t exitState, const PelPluginProgress* progress) {
    // No endDeviceShift here, because the step goes through shiftDeviceIR, which calls it. A
    // second call would report the same bits twice to m_tap, whose count irPadding checks against
    // the IR length.
    return traced("PelPlugin::readDeviceIR", [&] {
        return readDeviceIRImpl(device, tdiOnes, tdo, tdoMask, bits, exitState, orNone(progress));
    });
}

std::uint32_t PelPluginBase::writeDeviceIR(std::uint32_t device, const std::uint8_t* tdi,
                                           const std::uint8_t* tdiMask, std::uint32_t bits,
                                           std::uint32_t exitState, const PelPluginProgress* progress) {
    return traced("PelPlugin::writeDeviceIR", [&] {
        const std::uint32_t status =
            writeDeviceIRImpl(device, tdi, tdiMask, bits, exitState, orNone(progress));
        // For a 10-bit IR sent in two parts, the first call ends in PELJTAG_SHIFT_IR and has its 6
        // bits noted here; irPadding then lets the second bring up to 4 more.
        return endDeviceShift(status, device, bits, exitState, PELJTAG_SHIFT_IR);
    });
}

std::uint32_t PelPluginBase::shiftDeviceIR(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                           const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                           std::uint32_t bits, std::uint32_t exitState,
                                           const PelPluginProgress* progress) {
    return traced("PelPlugin::shiftDeviceIR", [&] {
        const std::uint32_t status =
            shiftDeviceIRImpl(device, tdi, tdo, tdiMask, tdoMask, bits, exitState, orNone(progress));
        // bits is the caller's count, as the padding is known only inside the step.
        return endDeviceShift(status, device, bits, exitState, PELJTAG_SHIFT_IR);
    });
}

std::uint32_t PelPluginBase::readDeviceDR(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                          const std::uint8_t* tdoMask, std::uint32_t bits,
                                          std::uint32_t exitState, const PelPluginProgress* progress) {
    return traced("PelPlugin::readDeviceDR", [&] {
        const std::uint32_t status =
            readDeviceDRImpl(device, tdiOnes, tdo, tdoMask, bits, exitState, orNone(progress));
        // Unlike readDeviceIR, this has to note the open scan itself: its step goes on to the
        // chain read and never reaches shiftDeviceDR.
        return endDeviceShift(status, device, bits, exitState, PELJTAG_SHIFT_DR);
    });
}

std::uint32_t PelPluginBase::writeDeviceDR(std::uint32_t device, const std::uint8_t* tdi,
                                           const std::uint8_t* tdiMask, std::uint32_t bits,
                                           std::uint32_t exitState, const PelPluginProgress* progress) {
    return traced("PelPlugin::writeDeviceDR", [&] {
        const std::uint32_t status =
            writeDeviceDRImpl(device, tdi, tdiMask, bits, exitState, orNone(progress));
        // The chain shift under this step knows nothing of single devices, so the note can only be
        // made out here.
        return endDeviceShift(status, device, bits, exitState, PELJTAG_SHIFT_DR);
    });
}

std::uint32_t PelPluginBase::shiftDeviceDR(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                           const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                           std::uint32_t bits, std::uint32_t exitState,
                                           const PelPluginProgress* progress) {
    return traced("PelPlugin::shiftDeviceDR", [&] {
        const std::uint32_t status =
            shiftDeviceDRImpl(device, tdi, tdo, tdiMask, tdoMask, bits, exitState, orNone(progress));
        // A failed shift adds no note, and its status comes back unchanged.
        return endDeviceShift(status, device, bits, exitState, PELJTAG_SHIFT_DR);
    });
}

// The base's waiting steps call this first, so that held-back bits go out before the pause.
std::uint32_t PelPluginBase::flush() {
    return traced("PelPlugin::flush", [&] { return flushImpl(); });
}

std::uint32_t PelPluginBase::setPin(std::uint32_t pin, std::uint32_t value) {
    return traced("PelPlugin::setPin", [&] { return setPinImpl(pin, value); });
}

std::uint32_t PelPluginBase::getPin(std::uint32_t pin, std::uint32_t* value) {
    return traced("PelPlugin::getPin", [&] { return getPinImpl(pin, value); });
}

std::uint32_t PelPluginBase::pulsePin(std::uint32_t pin, std::uint32_t count) {
    return traced("PelPlugin::pulsePin", [&] { return pulsePinImpl(pin, count); });
}

// The base step blocks the calling thread. A wait given up part way comes back as a failure.
std::uint32_t PelPluginBase::waitTime(std::uint32_t microseconds) {
    return traced("PelPlugin::waitTime", [&] { return waitTimeImpl(microseconds); });
}

std::uint32_t PelPluginBase::setWaitTimeAndRetries(std::uint32_t microseconds, std::uint32_t retries) {
    return traced("PelPlugin::setWaitTimeAndRetries",
                  [&] { return setWaitTimeAndRetriesImpl(microseconds, retries); });
}

// Options take this way too: the base steps of setOption and getOption send the commands set and
// get without a progress, which orNone then supplies.
std::uint32_t PelPluginBase::sendCommand(const char* command, const void* in, std::uint32_t inLength,
                                         void* out, std::uint32_t* outLength,
                                         const PelPluginProgress* progress) {
    return traced("PelPlugin::sendCommand",
                  [&] { return sendCommandImpl(command, in, inLength, out, outLength, orNone(progress)); });
}

std::uint32_t PelPluginBase::setOption(const char* key, const char* value) {
    return traced("PelPlugin::setOption", [&] { return setOptionImpl(key, value); });
}

std::uint32_t PelPluginBase::getOption(const char* key, char* value, std::uint32_t* valueLength) {
    return traced("PelPlugin::getOption", [&] { return getOptionImpl(key, value, valueLength); });
}

// The base step answers 0, so a target that writes to a file needs a step of its own.
std::uint32_t PelPluginBase::isFileOutput(std::uint32_t* isFile) {
    return traced("PelPlugin::isFileOutput", [&] { return isFileOutputImpl(isFile); });
}

// This and the operations after it fail in the base, where their steps only log that the target
// lacks them.
std::uint32_t PelPluginBase::writeComment(const char* text) {
    return traced("PelPlugin::writeComment", [&] { return writeCommentImpl(text); });
}

std::uint32_t PelPluginBase::writeHeader(const char* text) {
    return traced("PelPlugin::writeHeader", [&] { return writeHeaderImpl(text); });
}

std::uint32_t PelPluginBase::scanEndState(std::uint32_t scanMode, std::int32_t state) {
    return traced("PelPlugin::scanEndState", [&] { return scanEndStateImpl(scanMode, state); });
}

std::uint32_t PelPluginBase::startOperation(std::uint32_t retry) {
    return traced("PelPlugin::startOperation", [&] { return startOperationImpl(retry); });
}

}  // namespace PelPluginInterface
