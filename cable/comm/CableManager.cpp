#include "cable/comm/CableManager.h"

#include <utility>

#include "cable/comm/null/NullCable.h"
#include "cable/comm/parallel/MerlCable.h"
#include "cable/comm/player/UpdateFile.h"
#include "cable/comm/usb/UsbCable.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"

namespace DorCommNS {
namespace {

void closeAndDelete(std::unique_ptr<CommIo>& cable, bool appExit) {
    if (cable) cable->close(appExit);
    cable.reset();
}

}  // namespace

bool CableManager::open(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode,
                        bool exclusive, bool flag) {
    const Opening opening = {portName, portNumber, speed, mode, exclusive, flag};
    needsUpdate_ = false;
    if (equalWithoutCase(opening.portName, "NULL")) {
        if (log_) return true;
        log_ = std::make_unique<NullCable>(this);
        if (!opening.open(*log_)) log_.reset();
        return log_ != nullptr;
    }
    closeAndDelete(cable_, false);
    opening_ = opening;
    isPowered_ = false;
    if (equalWithoutCase(opening.portName, "USB2")) cable_ = openUsb(opening);
    if (equalWithoutCase(opening.portName, "LPT")) cable_ = openParallel(opening);
    return cable_ != nullptr;
}

std::unique_ptr<CommIo> CableManager::openUsb(const Opening& opening) {
    auto cable = std::make_unique<UsbCable>(this);
    cable->setCableOption("fast_open", textOf(isFastOpen_));
    return opening.open(*cable) ? std::move(cable) : nullptr;
}

// The legacy cable's probe tells whether a better one may be there.
std::unique_ptr<CommIo> CableManager::openParallel(const Opening& opening) {
    auto legacy = std::make_unique<LptCable>(this);
    if (!opening.open(*legacy)) return nullptr;
    if (!legacy->hasEcpHardware()) return legacy;
    if (opening.speed == LptCable::kSpeed) {
        CABLE_MESSAGE.issueStatus("Using download cable in compatibility mode.\n");
        return legacy;
    }
    legacy.reset();
    if (auto merl = std::make_unique<MerlCable>(this); opening.open(*merl)) return merl;
    if (opening.mode != TamborNS::MODE_BS && opening.mode != TamborNS::MODE_SS) return nullptr;
    auto cable = openLegacy(opening, LptCable::Purpose::Compatibility);
    CABLE_MESSAGE.issueStatus("ECP port test failed. Using download cable in compatibility mode.\n");
    return cable;
}

std::unique_ptr<CommIo> CableManager::openLegacy(const Opening& opening, LptCable::Purpose purpose) {
    auto cable = std::make_unique<LptCable>(this, purpose);
    return opening.open(*cable) ? std::move(cable) : nullptr;
}

bool CableManager::isCable(std::string_view name) {
    CableInfo info;
    return cable_ && cable_->getInfo(info) && orEmpty(info.getCableName()) == name;
}

void CableManager::close(bool appExit) {
    closeAndDelete(cable_, appExit);
    closeAndDelete(log_, appExit);
}

// Whether there is a cable or a log, and all that are there succeed.
template <class Operation>
bool CableManager::onBoth(Operation operation) {
    const bool isDone = !cable_ || operation(*cable_);
    const bool isLogged = !log_ || operation(*log_);
    return (cable_ || log_) && isDone && isLogged;
}

bool CableManager::read(std::uint8_t scanMode, std::uint8_t* data, int bits) {
    return (!cable_ || cable_->read(scanMode, data, bits)) && (!log_ || log_->read(scanMode, data, bits));
}

bool CableManager::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits,
                         const std::uint8_t* tdiMask, const std::uint8_t* tdo, int tdoBits,
                         const std::uint8_t* tdoMask) {
    const bool isLogged = log_ && log_->write(scanMode, tdi, bits, tdiMask, tdo, tdoBits, tdoMask);
    return cable_ ? cable_->write(scanMode, tdi, bits, tdiMask, tdo, tdoBits, tdoMask) : isLogged;
}

bool CableManager::getInfo(CableInfo& info) {
    if (!cable_) return log_ && log_->getInfo(info);
    if (!cable_->getInfo(info)) return false;
    if (needsUpdate_) info.setFlags(info.getFlags() | CableInfo::kNeedsUpdate);
    return true;
}

bool CableManager::setPin(int pin, int value) {
    if (log_) log_->setPin(pin, value);
    return cable_ && cable_->setPin(pin, value);
}

bool CableManager::pulsePin(int pin, int count) {
    return onBoth([&](CommIo& cable) { return cable.pulsePin(pin, count); });
}

bool CableManager::waitTime(std::uint32_t microseconds, bool flag) {
    if (!cable_ && !log_) return true;
    return onBoth([&](CommIo& cable) { return cable.waitTime(microseconds, flag); }) &&
           (microseconds != 0 || isThere(false));
}

void CableManager::setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) {
    if (cable_) cable_->setWaitTimeAndRetries(microseconds, retries);
    if (log_) log_->setWaitTimeAndRetries(microseconds, retries);
}

void CableManager::writeComment(const char* text, int length) {
    if (log_) log_->writeComment(text, length);
}

bool CableManager::startOperation(int retry) {
    return cable_ && cable_->startOperation(retry) && (!log_ || log_->startOperation(retry));
}

bool CableManager::scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) {
    if (log_) log_->scanEndState(scanMode, state);
    return cable_ && cable_->scanEndState(scanMode, state);
}

bool CableManager::setCableOption(const char* key, const char* value) {
    if (equalWithoutCase(key, "skip_cable_update")) {
        skipsUpdate_ = isTrue(value);
        needsUpdate_ = false;
    } else if (equalWithoutCase(key, "fast_open")) {
        isFastOpen_ = isTrue(value);
    } else {
        if (equalWithoutCase(key, "power")) isPowered_ = isTrue(value);
        return onBoth([&](CommIo& cable) { return cable.setCableOption(key, value); });
    }
    return true;
}

const char* CableManager::getCableOption(const char* key) {
    if (equalWithoutCase(key, "power")) return textOf(isPowered_);
    return cable_ ? cable_->getCableOption(key) : log_ ? log_->getCableOption(key) : "false";
}

bool CableManager::navigateTAP(std::uint8_t from, std::uint8_t to) {
    return onBoth([&](CommIo& cable) { return cable.navigateTAP(from, to); });
}

bool CableManager::isThere(bool report) {
    const bool answers = onBoth([&](CommIo& cable) { return cable.isConnected(report); });
    if (report && !answers) CABLE_MESSAGE.issueStatus("Cable is not connected.\n");
    return answers || failWith(kTransferFailed);
}

bool CableManager::isConnected(bool report) {
    return isThere(report) &&
           (!cable_ || settingIs("DOR_TAMBOR_ENV_CHECK_CABLE_STATUS", "false") || cable_->hasPoweredTarget());
}

bool CableManager::runDiagnostics() {
    const bool isFine = cable_ && cable_->runDiagnostics();
    if (cable_) resume();  // they end with the outputs off
    CABLE_MESSAGE.issueStatus(isFine ? "Cable diagnostics completed successfully.\n"
                                     : "Cable diagnostics failed.\n");
    return isFine;
}

int CableManager::setCableSpeed(int speed) {
    if (log_) log_->setCableSpeed(speed);
    const bool needsOtherCable = speed > LptCable::kSpeed
                                     ? isCable(LptCable::kName)
                                     : speed == LptCable::kSpeed && isCable(MerlCable::kMerl);
    const int before = !needsOtherCable && cable_ ? cable_->setCableSpeed(speed) : 0;
    if (needsOtherCable) switchParallelCable(speed);
    if (speed != LptCable::kSpeed && isCable(LptCable::kName)) failWith(kSpeedRefused);
    return before;
}

void CableManager::switchParallelCable(int speed) {
    closeAndDelete(cable_, false);
    opening_.speed = speed;
    cable_ = speed == LptCable::kSpeed ? openLegacy(opening_, LptCable::Purpose::Compatibility)
                                       : openParallel(opening_);
    if (cable_ && isPowered_) cable_->setCableOption("power", "true");
}

bool CableManager::needsUpdate(int flag) { return needsUpdate_ = cable_ && cable_->needsUpdate(flag); }

bool CableManager::updateCable(int) {
    if (skipsUpdate_) return true;
    needsUpdate_ = false;
    return isCable(MerlCable::kSorrel) ? updateSorrel() : cable_ && cable_->updateCable(0);
}

// Its logic can't take commands while it is being replaced, so the legacy cable's wires do that.
bool CableManager::updateSorrel() {
    Opening forUpdate = opening_;
    forUpdate.mode = TamborNS::MODE_BS;
    closeAndDelete(cable_, false);
    cable_ = openLegacy(forUpdate, LptCable::Purpose::ProgramCable);
    if (!cable_) return false;
    const bool isUpdated = cable_->updateCable(0);
    closeAndDelete(cable_, false);
    cable_ = openParallel(opening_);
    return isUpdated;
}

bool CableManager::playUpdate(const std::string& path, bool printsComments) {
    return playUpdateFile(owner_, path, printsComments);
}

bool CableManager::runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                                   std::uint8_t* readData, int acknowledge, int extraCount,
                                   const std::uint8_t* extra) {
    return cable_ &&
           cable_->runCableCommand(command, bits, data, readBits, readData, acknowledge, extraCount, extra);
}

}  // namespace DorCommNS
