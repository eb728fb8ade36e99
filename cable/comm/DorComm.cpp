#include "cable/comm/DorComm.h"

#include <atomic>
#include <utility>

#include "cable/comm/CommManager.h"
#include "cable/comm/MicroTimer.h"
#include "cable/comm/server/CableServerClient.h"
#include "cable/support/Access.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/exception/TamborException.h"
#include "foundation/portability/text/UT_STR.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

constexpr int kUsbPorts = 16, kParallelPorts = 4;

constexpr int kUsualServerPort = 2000;

// For the facade's own work, in seconds.
constexpr int kLockWait = 10;
constexpr int kTriesInSecond = 4;
constexpr std::uint32_t kPauseBetweenTries = 1'000'000 / kTriesInSecond;
constexpr std::uint32_t kPauseAfterSingleTry = 50'000;

constinit std::atomic<DorComm*> playerFacade = nullptr;

}  // namespace

void setCommProxy(DorComm* facade) { playerFacade = facade; }
DorComm* getCommProxy() { return playerFacade; }

DorComm::DorComm(bool, const char*, int)
    : dispatcher_(std::make_unique<CommManager>()),
      usesPipe_(settingIs("DOR_TAMBOR_ENV_USE_NAMED_PIPES", "true")),
      usesLock_(!settingIs("DOR_TAMBOR_ENV_USE_CABLE_LOCK", "false")),
      throwsWhenLocked_(settingIs("DOR_TAMBOR_EXIT_ON_CABLE_LOCK", "true")) {}

DorComm::~DorComm() {
    dispatcher_.reset();
    leaveClients();
    DorComm* self = this;
    playerFacade.compare_exchange_strong(self, nullptr);
}

Communications& DorComm::road() { return server_ ? static_cast<Communications&>(*server_) : *dispatcher_; }

bool DorComm::setCable(const char* portName, int portNumber, int speed, MODE_TYPE mode, bool exclusive,
                       const char* serverName, bool flag) {
    const std::string name = orEmpty(portName);
    setCommProxy(this);
    // The null cable only listens: the cable beside it keeps its lock.
    if (isOpen_ && !server_ && portNumber_ >= 0 && portNumber >= 0 && equalWithoutCase(name, "NULL")) {
        return dispatcher_->setCable(name.c_str(), portNumber, speed, mode_, exclusive, nullptr, false);
    }
    // The text may be one of this object's own.
    const std::string namedServer = orEmpty(serverName);
    if (isOpen_) close(false);
    server_.reset();
    usedServer_.clear();
    isAlreadyLocked_ = false;
    mode_ = mode == MODE_BS_FILE ? MODE_BS : mode;
    if (mode_ == MODE_BS) exclusive = false;
    portName_ = name;
    portNumber_ = portNumber;
    if (equalWithoutCase(name, "AUTO")) return autoDetectCable(mode, exclusive, namedServer.c_str(), flag);
    const std::string server =
        !namedServer.empty() ? namedServer : orEmpty(setting("DOR_TAMBOR_ENV_CABLE_SERVER_NAME"));
    if (server.empty() || mode_ != MODE_BS) return isOpen_ = openHere(speed, exclusive);
    const std::size_t colon = server.find(':');
    const std::string host = server.substr(0, colon);
    const int port = colon != server.npos
                         ? UT_STR::AToI(&server[colon + 1])
                         : numberSetting("DOR_TAMBOR_ENV_CABLE_SERVER_PORT").value_or(kUsualServerPort);
    usedServer_ = namedServer.empty() ? host : namedServer;
    return isOpen_ = openAtServer(host, port, speed);
}

bool DorComm::openAtServer(const std::string& host, int port, int speed) {
    CABLE_MESSAGE.issueStatus(" Server Name = %s, Port = %d.\n", host, port);
    server_ = std::make_unique<CableServerClient>(host, port, usesPipe_);
    takeLastError();  // that of an earlier operation
    if (server_->checkServer()) {
        server_->setCableOption("esn", std::exchange(wantedSerialNumber_, {}).c_str());
        if (server_->hasAnswered() &&
            server_->setCable(portName_.c_str(), portNumber_, speed, mode_, false, nullptr, false))
            return true;
    }
    const unsigned error = takeLastError();
    return failWith(error != kNoError ? error : kConnectionFailed);
}

bool DorComm::connectToServer(bool remote, const char* host, int port) {
    auto server = std::make_unique<CableServerClient>(orEmpty(host), port, usesPipe_);
    const bool isReached = server->connect();
    server_ = remote ? std::move(server) : nullptr;
    return isReached;
}

bool DorComm::openHere(int speed, bool exclusive) {
    const auto accessOf = [this](Access::ACCESS_TYPE kind) {
        return std::make_unique<Access>(Access::generatePortId(portName_.c_str(), portNumber_, kind), kind);
    };
    sharingLock_ = isShared() ? accessOf(Access::SHARE) : nullptr;
    isLocked_ = false;
    if (!lock(kLockWait)) {
        CABLE_MESSAGE.issueStatus(" The cable is being used by another application.\n");
        CABLE_MESSAGE.issueStatus(" Please try opening the cable connection at a later time.\n");
        isAlreadyLocked_ = true;
        return false;
    }
    dispatcher_->setCableOption("esn", std::exchange(wantedSerialNumber_, {}).c_str());
    const bool isOpen =
        dispatcher_->setCable(portName_.c_str(), portNumber_, speed, mode_, exclusive, nullptr, false);
    if (isOpen && isShared()) {
        clientCounter_ = accessOf(Access::COUNT);
        if (!clientCounter_->decCount()) clientCounter_.reset();
    }
    unlock();
    return isOpen;
}

bool DorComm::autoDetectCable(MODE_TYPE mode, bool exclusive, const char* serverName, bool flag) {
    const int usbPorts = isTrue(getCableOption("class_driver_enabled")) ? kUsbPorts : 1;
    CABLE_MESSAGE.issueStatus("AutoDetecting cable. Please wait.\n");
    const int total = mode == MODE_ADAPTER ? kParallelPorts : usbPorts + kParallelPorts;
    int tried = 0;
    const auto report = [&](Callback::Status status) {
        Callback record(status, status == Callback::kEnd ? total : std::min(tried, total), total);
        callCallbackFunction(record);
    };
    // A cable that is there but can't be used tells more than the empty ports behind it.
    unsigned reason = kConnectionFailed;
    report(Callback::kStart);
    for (const auto& [name, count] : {std::pair("USB2", usbPorts), std::pair("LPT", kParallelPorts)}) {
        for (int port = 0; port < count && !isOpen_; ++port) {
            ++tried;
            report(Callback::kStep);
            if (setCable(name, port, kDefaultSpeed, mode, exclusive, serverName, flag)) break;
            if (const unsigned error = getLastError(); error != kNoError && reason == kConnectionFailed)
                reason = error;
        }
    }
    report(Callback::kEnd);
    if (isOpen_) return true;
    CABLE_MESSAGE.issueStatus("Cable autodetection failed.\n");
    return failWith(reason);
}

void DorComm::close(bool appExit) {
    if (!server_) {
        closeHere(appExit);
    } else if (isOpen_) {
        // A server keeps the lock beyond the connection.
        if (isLocked_) unlock();
        server_->close(false);
    }
    isOpen_ = isLocked_ = false;
    sharingLock_.reset();
    portName_ = "NULL";
    portNumber_ = kNewFile;
}

void DorComm::closeHere(bool appExit) {
    bool isLastClient = sharingLock_ ? leaveClients() : appExit;
    if (isLastClient && !lock(kLockWait)) {
        CABLE_MESSAGE.issueStatus("Locked cable will be closed.\n");
        isLastClient = false;
    }
    dispatcher_->close(isLastClient);
}

// Whether this one was the last.
bool DorComm::leaveClients() {
    const std::unique_ptr<Access> counter = std::move(clientCounter_);
    return counter && counter->incCount() == Access::kMostClients;
}

bool DorComm::isShared() const {
    return mode_ == MODE_BS && portNumber_ >= 0 && !equalWithoutCase(portName_, "NULL");
}

bool DorComm::needsNoLock() const { return !usesLock_ || !(server_ ? isShared() : sharingLock_ != nullptr); }

// Why it isn't had.
CableError DorComm::tryLock() {
    if (server_ ? server_->lock() : sharingLock_->lock()) return kNoError;
    return server_ && !server_->hasAnswered() ? kTransferFailed : kCableLocked;
}

bool DorComm::lock(int seconds) {
    if (needsNoLock() || isLocked_) return true;
    const CableError error = waitForLock(seconds);
    isLocked_ = error == kNoError;
    if (isLocked_) return true;
    failWith(error);
    if (throwsWhenLocked_) throw CableOperationErrorException(PORT_ORIGIN("Pel"));
    return false;
}

CableError DorComm::waitForLock(int seconds) {
    if (seconds == 0) {
        const CableError error = tryLock();
        MicroTimer::sleep(kPauseAfterSingleTry);
        return error;
    }
    for (std::int64_t tries = 0; seconds < 0 || tries < std::int64_t{seconds} * kTriesInSecond; ++tries) {
        if (const CableError error = tryLock(); error != kCableLocked) return error;
        if (tries == 0) CABLE_MESSAGE.issueStatus(" Cable is LOCKED. Retrying...\n");
        Callback waiting(Callback::kWaitingForLock, 0, 0);
        if (!callCallbackFunction(waiting)) MicroTimer::sleep(kPauseBetweenTries);
    }
    return kCableLocked;
}

bool DorComm::unlock() {
    if (needsNoLock()) return true;
    return std::exchange(isLocked_, false) && (server_ ? server_->unlock() : sharingLock_->unlock());
}

bool DorComm::getInfo(CableInfo& info) {
    if (server_ && !isOpen_) return true;
    const bool isKnown = road().getInfo(info);
    if (isOpen_ && !usedServer_.empty()) info.setServerName(usedServer_.c_str());
    return isKnown;
}

void DorComm::cleanCableLocks() {
    static constexpr std::pair<const char*, int> kPorts[] = {
        {"USB", 2}, {"LPT", kParallelPorts}, {"USB2", kUsbPorts}, {"COM", 4}};
    CABLE_MESSAGE.issueStatus("Releasing all cable semaphores. Please wait.\n");
    for (const auto& [name, count] : kPorts) {
        for (int port = 0; port < count; ++port) {
            for (const Access::ACCESS_TYPE kind : {Access::SHARE, Access::COUNT}) {
                Access access(Access::generatePortId(name, port, kind), kind);
                if (access.getNormalizedCount() > 0) access.cleanLock();
            }
        }
    }
    CABLE_MESSAGE.issueStatus("Done.\n");
}

unsigned DorComm::getLastError() { return takeLastError(); }

bool DorComm::waitTck(TAP_STATE state, std::uint32_t count) {
    return server_ ? server_->waitTck(count) : dispatcher_->waitTck(state, count);
}
bool DorComm::waitTck(std::uint32_t count) {
    return server_ ? server_->waitTck(count) : dispatcher_->waitTck(count);
}

bool DorComm::setCallbackFunction(ProgressFunction function) {
    progress_.setFunction(function);
    return dispatcher_->setCallbackFunction(function) && !server_;
}

bool DorComm::setCableOption(const char* key, const char* value) {
    key = orEmpty(key);
    if (equalWithoutCase(key, "clean_cable_lock")) {
        cleanCableLocks();
    } else if (equalWithoutCase(key, "electronic_sn")) {
        wantedSerialNumber_ = orEmpty(value);
    } else {
        return road().setCableOption(key, orEmpty(value));
    }
    return true;
}

const char* DorComm::getCableOption(const char* key) {
    key = orEmpty(key);
    return equalWithoutCase(key, "open_flag") ? textOf(isOpen_) : road().getCableOption(key);
}

}  // namespace DorCommNS
