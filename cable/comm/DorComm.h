#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

#include "cable/comm/Communications.h"
#include "cable/support/ErrorCode.h"
#include "platform/Export.h"

namespace DorCommNS {

class Access;
class CableServerClient;
class CommManager;

// What clients make to reach a cable or a vector file. Up to five programs may have the same cable open, and
// these rules hold for all cables:
//
// - Only who holds a cable's lock reaches it. An operation of a client that doesn't takes the lock for
//   itself, and fails with kCableLocked when it isn't free within a second.
// - Who takes the lock finds the cable as he has left it, whatever others have done to it, or doesn't get
//   the lock.
// - When a transfer fails, so do its operation and all that follow until the next setCable(), with
//   kTransferFailed. unlock() and close() release what they can all the same.
//
//     DorComm cable;
//     cable.setCable("USB2", 0, TamborNS::kDefaultSpeed, TamborNS::MODE_BS, false, nullptr, false);
//     cable.lock(10);
//     cable.setCableOption("power", "true");
//     …
//     if (!cable.unlock()) …  // some of the last operations was lost
class DORVEL_API DorComm : public Communications {
public:
    // For lock(), which then waits until it has the lock.
    static constexpr int kForever = -1;

    // The arguments have no effect: every setCable() decides anew where the cable is.
    explicit DorComm(bool remote = false, const char* = nullptr, int = 0);
    ~DorComm() override;

    // The port "AUTO" stands for the first cable that is found. For boundary scan the cable may be that of a
    // cable server, "host" or "host:port": the one that `serverName` names, or else the environment variable
    // DOR_TAMBOR_ENV_CABLE_SERVER_NAME; `exclusive` has no effect then, since clients share the cable. Like
    // close(), this takes the cable's lock while it works.
    bool setCable(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
                  const char* serverName, bool flag) override;
    // In boundary scan the last client of a cable leaves it as it was found, whatever `appExit` says.
    void close(bool appExit) override;
    bool isOpen() const { return isOpen_; }
    // Whether the last setCable() failed because another client kept the lock.
    bool isAlreadyLocked() const { return isAlreadyLocked_; }

    // Connects to a cable server and answers whether it can be reached. With `remote` the operations go there
    // until the next setCable(); otherwise they stay on this machine.
    bool connectToServer(bool remote, const char* host, int port);

    // Tries to get the cable's lock four times a second for so many seconds, and only once for 0. The
    // progress function hears that it waits; if that answers true, the next try comes at once. It doesn't
    // sleep for a lock that its own thread has taken, since nobody would give that back meanwhile. Without
    // the lock it answers false and sets the ErrorCode, or, if DOR_TAMBOR_EXIT_ON_CABLE_LOCK is "true",
    // throws CableOperationErrorException. Files and the null cable need no lock and always get it.
    bool lock(int seconds);
    // Sends what the cable still holds back, and frees the lock, which is free also when the sending fails.
    // That is one reason for false; the other is that this client didn't have the lock.
    bool unlock();
    // Whether a transfer has failed since the last setCable().
    bool hasFailed() const { return hasFailed_; }

    // Why the last operation has failed, as a CableError. Asked again, it answers kNoError.
    unsigned getLastError();

    // Gives the target so many clocks. Only a vector file has the TAP controller go to the state first.
    bool waitTck(TamborNS::TAP_STATE state, std::uint32_t count);
    bool waitTck(std::uint32_t count);

    // Beside the options of cables and files there are these: "electronic_sn" chooses the cable that the next
    // setCable() opens, at whichever port it hangs; "open_flag" can be read and is isOpen(). "power" tells,
    // when it is read, whether this client has turned the cable's outputs on. "clean_cable_lock" has no
    // effect: the lock of a program that has ended is free, and no other is taken from its holder.
    bool setCableOption(const char* key, const char* value) override;
    const char* getCableOption(const char* key) override;

    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override;
    bool getInfo(CableInfo& info) override;
    bool setPin(int pin, int value) override;
    std::uint8_t readPin(int pin) override;
    bool updatePins(TamborNS::MODE_TYPE mode, bool flag) override;
    bool pulsePin(int pin, int count) override;
    bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) override;
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) override;
    void writeComment(const char* text, int length) override { road().writeComment(text, length); }
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;
    bool writeHeader(const char* text, int length) override { return road().writeHeader(text, length); }
    bool startOperation(int retry) override;
    // The function is called in the middle of an operation: it must neither close nor open this facade, and
    // what it asks of the cable is refused. The same holds for that of the ProgressInterfaceClass, which an
    // update calls from within setCable().
    bool setCallbackFunction(ProgressFunction function) override;
    bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) override {
        return road().scanEndState(scanMode, state);
    }
    bool isFileOutput() override { return road().isFileOutput(); }
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;
    bool isConnected(bool report) override;
    bool runDiagnostics() override;
    bool gotoState(TamborNS::TAP_STATE state) override;
    int setCableSpeed(int speed) override;
    bool getPortResources(const char* kind, std::list<PortResource*>& ports) override {
        return road().getPortResources(kind, ports);
    }
    bool deletePortResources(std::list<PortResource*>& ports) override {
        return road().deletePortResources(ports);
    }
    bool getSpeedTable(std::list<int>& speeds, int maxSpeed) override;
    bool runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                         std::uint8_t* readData, int acknowledge, int extraCount,
                         const std::uint8_t* extra) override;

private:
    class HeldLock;

    // Where the operations go.
    Communications& road();

    // Every operation of an open cable goes through here, which keeps the rules above. `ask` gets the road
    // and tells success.
    enum class Reach {
        Cable,   // takes the lock
        Record,  // what the cable's object knows by itself; a cable server has to be asked for that, too
    };
    template <class Ask>
    bool perform(Reach reach, Ask ask);
    template <class Ask>
    bool attempt(Ask ask);

    bool autoDetectCable(TamborNS::MODE_TYPE mode, bool exclusive, const char* serverName, bool flag);
    bool openHere(int speed, bool exclusive);
    bool openAtServer(const std::string& host, int port, int speed);
    bool findPort(const std::string& serialNumber);
    void closeHere(bool appExit);
    bool leaveClients();
    bool isShared() const;
    bool needsNoLock() const { return !usesLock_ || !isShared(); }
    // The lock alone, without a look at the cable.
    bool takeLock(int seconds);
    bool releaseLock();
    bool takeOver();
    CableError tryLock();
    std::string cableName() const;
    CableError waitForLock(int seconds);

    std::unique_ptr<CommManager> dispatcher_;
    std::unique_ptr<CableServerClient> server_;  // null for a cable of this process
    std::string usedServer_;
    bool usesPipe_;
    TamborNS::MODE_TYPE mode_ = TamborNS::MODE_BS;
    std::string portName_ = "NULL";
    int portNumber_ = TamborNS::kNewFile;
    bool isOpen_ = false;
    std::atomic<std::uint64_t> lastUser_ = 0;  // the thread, as HeldLock numbers them
    std::unique_ptr<HeldLock> heldLock_;       // null without the cable's lock
    bool isAlreadyLocked_ = false;
    bool isBusy_ = false;  // with an operation, whose messages may call back
    bool hasFailed_ = false;
    std::unique_ptr<Access> sharingLock_;
    std::unique_ptr<Access> clientCounter_;  // only while this client is counted
    bool usesLock_;
    bool throwsWhenLocked_;
    std::string wantedSerialNumber_;
};

// The DorComm through which playDsvfInterface() plays: the one whose setCable() ran last, unless another is
// named. Null when that one is gone.
DORVEL_API void setCommProxy(DorComm* facade);
DORVEL_API DorComm* getCommProxy();

}  // namespace DorCommNS
