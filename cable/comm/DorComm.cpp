#include "cable/comm/DorComm.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <utility>

#include "cable/comm/CommManager.h"
#include "cable/comm/MicroTimer.h"
#include "cable/comm/server/CableServerClient.h"
#include "cable/ports/JtpAPI.h"
#include "cable/ports/JtpPort.h"
#include "cable/support/Access.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/exception/TamborException.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/process/Fork.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

constexpr int kUsbPorts = 16, kParallelPorts = 4;

constexpr int kUsualServerPort = 2000;

// How long the opening and the closing of a cable wait for its lock, in seconds.
constexpr int kLockWait = 10;
constexpr int kTriesInSecond = 4;
constexpr std::uint32_t kPauseBetweenTries = 1'000'000 / kTriesInSecond;
constexpr std::uint32_t kPauseAfterSingleTry = 50'000;
// For a single operation of a client that hasn't taken it.
constexpr int kLockWaitOfOperation = 1;

constinit std::atomic<DorComm*> playerFacade = nullptr;

}  // namespace

// The locks that this process has, by the threads that took them. One that waits for a lock of its own would
// wait for itself, be it in a callback or because it serves several users in turn; but not when another
// thread has used it last, which may be about to give it back. A forked child has a copy of the list, but
// waits for its parent as for any program.
class DorComm::HeldLock {
public:
    HeldLock(DorComm& client, const std::string& cable) {
        client.lastUser_ = thisThread();
        const std::lock_guard guard(mutex);
        place_ = all.emplace(std::pair(cable, thisThread()), Holder{client, {}});
    }
    ~HeldLock() {
        const std::lock_guard guard(mutex);
        all.erase(place_);
    }
    static bool isOfThisThread(const std::string& cable) {
        const std::lock_guard guard(mutex);
        const auto [first, last] = all.equal_range({cable, thisThread()});
        return std::any_of(first, last, [](const auto& lock) {
            const Holder& holder = lock.second;
            return holder.process.isThisOne() && holder.client.lastUser_ == thisThread();
        });
    }
    // The system gives the number of an ended thread to a new one; this one never comes again.
    static std::uint64_t thisThread() {
        static constinit std::atomic<std::uint64_t> threads = 0;
        static thread_local const std::uint64_t number = ++threads;
        return number;
    }

private:
    struct Holder {
        const DorComm& client;
        platform::OwnerProcess process;
    };
    using Locks = std::multimap<std::pair<std::string, std::uint64_t>, Holder>;
    static inline std::mutex mutex;
    // Never destroyed: other threads may have cables locked while the process ends.
    static inline union Kept {
        Locks locks;
        Kept() : locks() {}
        ~Kept() {}
    } kept;
    static inline Locks& all = kept.locks;

    Locks::iterator place_;
};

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

template <class Ask>
bool DorComm::perform(Reach reach, Ask ask) {
    if (!isOpen_ || isFileOutput()) return ask(road());
    if (hasFailed_) return failWith(kTransferFailed);
    if (reach == Reach::Record && !server_) return ask(road());
    if (isBusy_) return false;
    if (reach != Reach::Cable || heldLock_ || needsNoLock()) return attempt(ask);
    if (!lock(kLockWaitOfOperation)) return false;
    const struct Turn {
        DorComm& client;
        ~Turn() { client.releaseLock(); }
    } turn{*this};
    const bool isDone = attempt(ask);
    return waitTime(0, true) && isDone;
}

// An ErrorCode from before stays for who asks for it.
template <class Ask>
bool DorComm::attempt(Ask ask) {
    lastUser_ = HeldLock::thisThread();
    const unsigned earlier = takeLastError();
    bool isDone = false;
    {
        const struct Working {
            bool& isBusy;
            ~Working() { isBusy = false; }
        } working{isBusy_ = true};
        isDone = ask(road());
    }
    const unsigned error = takeLastError();
    hasFailed_ |= error == kTransferFailed;
    failWith(error != kNoError ? error : earlier);
    return isDone && !hasFailed_;
}

Communications& DorComm::road() { return server_ ? static_cast<Communications&>(*server_) : *dispatcher_; }

bool DorComm::setCable(const char* portName, int portNumber, int speed, MODE_TYPE mode, bool exclusive,
                       const char* serverName, bool flag) {
    const std::string name = orEmpty(portName);
    if (isBusy_) return false;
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
    isAlreadyLocked_ = hasFailed_ = false;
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
    const std::string serialNumber = std::exchange(wantedSerialNumber_, {});
    if (!serialNumber.empty() && !findPort(serialNumber)) return failWith(kConnectionFailed);
    const auto accessOf = [this](Access::ACCESS_TYPE kind) {
        return std::make_unique<Access>(Access::generatePortId(portName_.c_str(), portNumber_, kind), kind);
    };
    sharingLock_ = isShared() ? accessOf(Access::SHARE) : nullptr;
    heldLock_.reset();
    if (!takeLock(kLockWait)) {
        isAlreadyLocked_ = sharingLock_->failure().empty();
        if (!isAlreadyLocked_) return false;
        CABLE_MESSAGE.issueStatus(" The cable is being used by another application.\n");
        CABLE_MESSAGE.issueStatus(" Please try opening the cable connection at a later time.\n");
        return false;
    }
    isOpen_ = dispatcher_->setCable(portName_.c_str(), portNumber_, speed, mode_, exclusive, nullptr, false);
    if (!isShared()) return isOpen_;
    if (isOpen_) {
        clientCounter_ = accessOf(Access::COUNT);
        if (!clientCounter_->decCount()) clientCounter_.reset();
    }
    // A cable that has died in its update shows now.
    if (unlock() && isOpen_) return true;
    if (isOpen_) close(false);
    return false;
}

// The lock that counts is that of the port at which the cable hangs. A serial port is always the same
// cable's.
bool DorComm::findPort(const std::string& serialNumber) {
    const bool canChoose = equalWithoutCase(portName_, "USB2") &&
                           !isTrue(getCableOption("class_driver_enabled")) &&
                           !settingIs("DOR_TAMBOR_MULTIPLE_CABLE_SUPPORT", "false");
    if (!canChoose) return true;
    const std::unique_ptr<JtpPort> port(JtpAPI::CreatePort("JtpPortUsb"));
    if (!port) return false;
    port->setOption("electronic_sn", serialNumber.c_str());
    if (!port->open(portName_.c_str(), JtpPort::kAnyPort, false)) return false;
    portNumber_ = UT_STR::AToI(port->getOption("port_number"));
    return true;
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
    const auto search = [&] {
        for (const auto& [name, count] : {std::pair("USB2", usbPorts), std::pair("LPT", kParallelPorts)}) {
            for (int port = 0; port < count; ++port) {
                ++tried;
                report(Callback::kStep);
                if (setCable(name, port, kDefaultSpeed, mode, exclusive, serverName, flag)) return;
                if (const unsigned error = getLastError(); error != kNoError && reason == kConnectionFailed)
                    reason = error;
                // A server that doesn't answer would let each port wait for a minute.
                if (server_ && !server_->hasAnswered()) return;
            }
        }
    };
    report(Callback::kStart);
    search();
    report(Callback::kEnd);
    if (isOpen_) return true;
    CABLE_MESSAGE.issueStatus("Cable autodetection failed.\n");
    return failWith(reason);
}

void DorComm::close(bool appExit) {
    if (isBusy_) return;
    if (isOpen_ && heldLock_) waitTime(0, true);
    if (!server_) {
        closeHere(appExit);
    } else if (isOpen_) {
        releaseLock();  // which a server keeps beyond the connection
        server_->close(false);
    }
    isOpen_ = false;
    heldLock_.reset();
    sharingLock_.reset();
    portName_ = "NULL";
    portNumber_ = kNewFile;
}

void DorComm::closeHere(bool appExit) {
    bool isLastClient = sharingLock_ ? leaveClients() : appExit;
    if (isLastClient && !takeLock(kLockWait)) {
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

// Why it isn't had.
CableError DorComm::tryLock() {
    if (server_ ? server_->lock() : sharingLock_->lock()) return kNoError;
    if (server_) return server_->hasAnswered() ? kCableLocked : kTransferFailed;
    const std::string failure = sharingLock_->failure();
    if (failure.empty()) return kCableLocked;
    CABLE_MESSAGE.issueStatus(" The lock of the cable can't be made in /dev/shm: %s.\n", failure.c_str());
    return kNoLock;
}

std::string DorComm::cableName() const {
    return usedServer_ + ' ' +
           std::to_string(Access::generatePortId(portName_.c_str(), portNumber_, Access::SHARE));
}

bool DorComm::lock(int seconds) {
    if (heldLock_) return true;
    if (hasFailed_) return failWith(kTransferFailed);
    if (!isShared()) return true;
    if (!takeLock(seconds)) return false;
    if (takeOver()) return true;
    releaseLock();
    return false;
}

bool DorComm::takeLock(int seconds) {
    if (needsNoLock() || heldLock_) return true;
    const CableError error = waitForLock(seconds);
    if (error == kNoError) {
        heldLock_ = std::make_unique<HeldLock>(*this, cableName());
        return true;
    }
    hasFailed_ |= error == kTransferFailed;
    if (!Port::WaitLimit::mayWait()) return false;  // who doesn't want to wait needs no reason
    failWith(error);
    if (throwsWhenLocked_) throw CableOperationErrorException(PORT_ORIGIN("Pel"));
    return false;
}

bool DorComm::releaseLock() {
    if (needsNoLock()) return true;
    return std::exchange(heldLock_, nullptr) && (server_ ? server_->unlock() : sharingLock_->unlock());
}

bool DorComm::takeOver() {
    return !isOpen_ ||
           attempt([this](Communications&) { return server_ ? server_->resume() : dispatcher_->resume(); });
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
        if (callCallbackFunction(waiting)) continue;
        constexpr auto mayWait = [] { return Port::WorkLimit::mayGoOn() && Port::WaitLimit::mayWait(); };
        if (HeldLock::isOfThisThread(cableName()) || !MicroTimer::sleep(kPauseBetweenTries, mayWait)) break;
    }
    return kCableLocked;
}

bool DorComm::unlock() {
    if (isBusy_ || (!heldLock_ && !needsNoLock())) return false;
    const bool isSent = !isOpen_ || waitTime(0, true);
    return releaseLock() && isSent;
}

// Of a server this is no transfer of the cable: it has a connection of its own.
bool DorComm::getInfo(CableInfo& info) {
    if (server_ && !isOpen_) return true;
    if (server_ && (isBusy_ || hasFailed_)) return false;
    const bool isKnown = road().getInfo(info);
    if (isOpen_ && !usedServer_.empty()) info.setServerName(usedServer_.c_str());
    return isKnown;
}

unsigned DorComm::getLastError() { return takeLastError(); }

bool DorComm::read(std::uint8_t scanMode, std::uint8_t* data, int bits) {
    const Reach reach = scanMode == BS_READ_TDO ? Reach::Record : Reach::Cable;
    return perform(reach, [&](Communications& road) { return road.read(scanMode, data, bits); });
}

bool DorComm::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
                    const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) {
    return perform(Reach::Cable, [&](Communications& road) {
        return road.write(scanMode, tdi, bits, tdiMask, tdo, tdoBits, tdoMask);
    });
}

bool DorComm::setPin(int pin, int value) {
    return perform(Reach::Cable, [&](Communications& road) { return road.setPin(pin, value); });
}

std::uint8_t DorComm::readPin(int pin) {
    std::uint8_t level = 0;
    const bool isRead = perform(Reach::Cable, [&](Communications& road) {
        level = road.readPin(pin);
        return true;
    });
    return isRead ? level : 0;
}

bool DorComm::updatePins(MODE_TYPE mode, bool flag) {
    return perform(Reach::Cable, [&](Communications& road) { return road.updatePins(mode, flag); });
}

bool DorComm::pulsePin(int pin, int count) {
    return perform(Reach::Cable, [&](Communications& road) { return road.pulsePin(pin, count); });
}

bool DorComm::waitTck(TAP_STATE state, std::uint32_t count) {
    return perform(Reach::Cable, [&](Communications&) {
        return server_ ? server_->waitTck(count) : dispatcher_->waitTck(state, count);
    });
}

bool DorComm::waitTck(std::uint32_t count) {
    return perform(Reach::Cable, [&](Communications&) {
        return server_ ? server_->waitTck(count) : dispatcher_->waitTck(count);
    });
}

bool DorComm::waitTime(TAP_STATE state, std::uint32_t microseconds, bool flag) {
    return perform(Reach::Cable,
                   [&](Communications& road) { return road.waitTime(state, microseconds, flag); });
}

bool DorComm::waitTime(std::uint32_t microseconds, bool flag) {
    // Without the lock there is nothing that the cable holds back.
    if (microseconds == 0 && isOpen_ && !heldLock_ && !needsNoLock())
        return !hasFailed_ || failWith(kTransferFailed);
    return perform(Reach::Cable, [&](Communications& road) { return road.waitTime(microseconds, flag); });
}

void DorComm::setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) {
    perform(Reach::Record, [&](Communications& road) {
        road.setWaitTimeAndRetries(microseconds, retries);
        return true;
    });
}

bool DorComm::startOperation(int retry) {
    return perform(Reach::Record, [&](Communications& road) { return road.startOperation(retry); });
}

bool DorComm::navigateTAP(std::uint8_t from, std::uint8_t to) {
    return perform(Reach::Cable, [&](Communications& road) { return road.navigateTAP(from, to); });
}

bool DorComm::isConnected(bool report) {
    return isOpen_ && perform(Reach::Cable, [&](Communications& road) { return road.isConnected(report); });
}

bool DorComm::runDiagnostics() {
    return perform(Reach::Cable, [&](Communications& road) { return road.runDiagnostics(); });
}

bool DorComm::gotoState(TAP_STATE state) {
    return perform(Reach::Record, [&](Communications& road) { return road.gotoState(state); });
}

int DorComm::setCableSpeed(int speed) {
    int before = 0;
    perform(Reach::Cable, [&](Communications& road) {
        before = road.setCableSpeed(speed);
        return true;
    });
    return before;
}

bool DorComm::getSpeedTable(std::list<int>& speeds, int maxSpeed) {
    return perform(Reach::Record, [&](Communications& road) { return road.getSpeedTable(speeds, maxSpeed); });
}

bool DorComm::runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                              std::uint8_t* readData, int acknowledge, int extraCount,
                              const std::uint8_t* extra) {
    return perform(Reach::Cable, [&](Communications& road) {
        return road.runCableCommand(command, bits, data, readBits, readData, acknowledge, extraCount, extra);
    });
}

bool DorComm::setCallbackFunction(ProgressFunction function) {
    progress_.setFunction(function);
    return dispatcher_->setCallbackFunction(function) && !server_;
}

bool DorComm::setCableOption(const char* key, const char* value) {
    key = orEmpty(key);
    if (equalWithoutCase(key, "clean_cable_lock")) return true;
    if (equalWithoutCase(key, "electronic_sn") || equalWithoutCase(key, "esn")) {
        wantedSerialNumber_ = orEmpty(value);
        return true;
    }
    return perform(isKeptOption(key) ? Reach::Record : Reach::Cable,
                   [&](Communications& road) { return road.setCableOption(key, orEmpty(value)); });
}

const char* DorComm::getCableOption(const char* key) {
    key = orEmpty(key);
    if (equalWithoutCase(key, "open_flag")) return textOf(isOpen_);
    const char* value = kNotSupported;
    perform(isKeptOption(key) || equalWithoutCase(key, "power") ? Reach::Record : Reach::Cable,
            [&](Communications& road) {
                value = road.getCableOption(key);
                return true;
            });
    return value;
}

}  // namespace DorCommNS
