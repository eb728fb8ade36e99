#pragma once

#include "cable/plugins/base/JtagChain.h"
#include "cable/plugins/base/PluginTrace.h"
#include "cable/plugins/base/TapController.h"
#include "engine/api/PelPlugin.h"

#include <optional>
#include <span>

namespace PelPluginInterface {

// What all cable plug-ins have in common: the device table, the lock, the chain scan, the padding that turns
// a shift of one device into a shift of the whole chain, and the trace. A concrete plug-in supplies the steps
// (the virtual functions below) that its target can do, at least opening, closing, navigating and shifting
// the whole chain, and defines PelPlugin_create.
class PelPluginBase : public PelPlugin {
public:
    PelPluginBase();
    // Closing a target that is still open is the concrete plug-in's part: its steps are gone by now.
    ~PelPluginBase() override;

    std::uint32_t initializeTarget(std::uint32_t argc, const char* const* argv) final;
    std::uint32_t openTarget(std::uint32_t argc, const char* const* argv,
                             const PelPluginProgress* progress) final;
    std::uint32_t closeTarget() final;
    bool isOpened() final;
    std::uint32_t isConnected(std::uint32_t* connected) final;
    std::uint32_t scanJTAGChain() final;
    std::uint32_t fileScanJTAGChain(const char* path) final;
    std::uint32_t targetScanJTAGChain() final;
    std::uint32_t getDeviceCount() final;
    std::uint32_t setDeviceCount(std::uint32_t count) final;
    std::uint32_t getIRLength(std::uint32_t device) final;
    std::uint32_t setIRLength(std::uint32_t device, std::uint32_t length) final;
    std::uint32_t getDeviceID(std::uint32_t device) final;
    std::uint32_t setDeviceID(std::uint32_t device, std::uint32_t idcode) final;
    std::uint32_t getTargetInfo(PelJtagTargetInfo* info) final;
    void setSessionHandle(std::uint32_t handle) final { sessionHandle_ = handle; }
    void setProgressFunction(PelJtagProgressFunc function) final { progressFunction_ = function; }
    std::uint32_t lockTarget(std::uint32_t milliseconds) final;
    std::uint32_t unlockTarget() final;
    std::uint32_t cleanLocks() final;
    std::uint32_t setLockFlag(std::uint8_t locked) final;
    std::uint32_t getTAPState() final;
    std::uint32_t initializeTAP() final;
    std::uint32_t navigateTAP(std::uint32_t state, std::uint32_t clocks, std::uint32_t microseconds) final;
    std::uint32_t navigateTAP(std::uint32_t state, std::uint32_t clocks) final;
    std::uint32_t readChainIR(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                              std::uint32_t bits, std::uint32_t exitState,
                              const PelPluginProgress* progress) final;
    std::uint32_t writeChainIR(const std::uint8_t* tdi, const std::uint8_t* tdiMask, std::uint32_t bits,
                               std::uint32_t exitState, const PelPluginProgress* progress) final;
    std::uint32_t shiftChainIR(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t* tdiMask,
                               const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                               const PelPluginProgress* progress) final;
    std::uint32_t readChainDR(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                              std::uint32_t bits, std::uint32_t exitState,
                              const PelPluginProgress* progress) final;
    std::uint32_t writeChainDR(const std::uint8_t* tdi, const std::uint8_t* tdiMask, std::uint32_t bits,
                               std::uint32_t exitState, const PelPluginProgress* progress) final;
    std::uint32_t shiftChainDR(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t* tdiMask,
                               const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                               const PelPluginProgress* progress) final;
    std::uint32_t readDeviceIR(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                               const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                               const PelPluginProgress* progress) final;
    std::uint32_t writeDeviceIR(std::uint32_t device, const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                std::uint32_t bits, std::uint32_t exitState,
                                const PelPluginProgress* progress) final;
    std::uint32_t shiftDeviceIR(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                const std::uint8_t* tdiMask, const std::uint8_t* tdoMask, std::uint32_t bits,
                                std::uint32_t exitState, const PelPluginProgress* progress) final;
    std::uint32_t readDeviceDR(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                               const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                               const PelPluginProgress* progress) final;
    std::uint32_t writeDeviceDR(std::uint32_t device, const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                std::uint32_t bits, std::uint32_t exitState,
                                const PelPluginProgress* progress) final;
    std::uint32_t shiftDeviceDR(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                const std::uint8_t* tdiMask, const std::uint8_t* tdoMask, std::uint32_t bits,
                                std::uint32_t exitState, const PelPluginProgress* progress) final;
    std::uint32_t flush() final;
    std::uint32_t setPin(std::uint32_t pin, std::uint32_t value) final;
    std::uint32_t getPin(std::uint32_t pin, std::uint32_t* value) final;
    std::uint32_t pulsePin(std::uint32_t pin, std::uint32_t count) final;
    std::uint32_t waitTime(std::uint32_t microseconds) final;
    std::uint32_t setWaitTimeAndRetries(std::uint32_t microseconds, std::uint32_t retries) final;
    std::uint32_t sendCommand(const char* command, const void* in, std::uint32_t inLength, void* out,
                              std::uint32_t* outLength, const PelPluginProgress* progress) final;
    std::uint32_t setOption(const char* key, const char* value) final;
    std::uint32_t getOption(const char* key, char* value, std::uint32_t* valueLength) final;
    std::uint32_t isFileOutput(std::uint32_t* isFile) final;
    std::uint32_t writeComment(const char* text) final;
    std::uint32_t writeHeader(const char* text) final;
    std::uint32_t scanEndState(std::uint32_t scanMode, std::int32_t state) final;
    std::uint32_t startOperation(std::uint32_t retry) final;

protected:
    // Steps. `progress` is never null. A step that has no default of its own answers PELJTAG_FAILURE and
    // logs that the target lacks it.
    virtual std::uint32_t initializeTargetImpl(std::uint32_t argc, const char* const* argv);
    virtual std::uint32_t openTargetImpl(std::uint32_t argc, const char* const* argv,
                                         const PelPluginProgress* progress) = 0;
    virtual std::uint32_t closeTargetImpl() = 0;

    // Both record the new state in m_tap. The default of the first adds a wait to the second.
    virtual std::uint32_t navigateTAPImpl(std::uint32_t state, std::uint32_t clocks,
                                          std::uint32_t microseconds);
    virtual std::uint32_t navigateTAPImpl(std::uint32_t state, std::uint32_t clocks) = 0;
    virtual std::uint32_t gotoTLR() = 0;

    // Shifts through all devices; `tdi` and `tdo` may be the same buffer, and `tdo` and the masks null.
    virtual std::uint32_t shiftChainIRImpl(const std::uint8_t* tdi, std::uint8_t* tdo,
                                           const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                           std::uint32_t bits, std::uint32_t exitState,
                                           const PelPluginProgress* progress) = 0;
    virtual std::uint32_t shiftChainDRImpl(const std::uint8_t* tdi, std::uint8_t* tdo,
                                           const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                           std::uint32_t bits, std::uint32_t exitState,
                                           const PelPluginProgress* progress) = 0;

    // Their defaults end in the whole-chain shifts.
    virtual std::uint32_t readChainIRImpl(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                          std::uint32_t bits, std::uint32_t exitState,
                                          const PelPluginProgress* progress);
    virtual std::uint32_t writeChainIRImpl(const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                           std::uint32_t bits, std::uint32_t exitState,
                                           const PelPluginProgress* progress);
    virtual std::uint32_t readChainDRImpl(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                          std::uint32_t bits, std::uint32_t exitState,
                                          const PelPluginProgress* progress);
    virtual std::uint32_t writeChainDRImpl(const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                           std::uint32_t bits, std::uint32_t exitState,
                                           const PelPluginProgress* progress);
    virtual std::uint32_t readDeviceIRImpl(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                           const std::uint8_t* tdoMask, std::uint32_t bits,
                                           std::uint32_t exitState, const PelPluginProgress* progress);
    virtual std::uint32_t writeDeviceIRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                            const std::uint8_t* tdiMask, std::uint32_t bits,
                                            std::uint32_t exitState, const PelPluginProgress* progress);
    virtual std::uint32_t shiftDeviceIRImpl(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                            const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                            std::uint32_t bits, std::uint32_t exitState,
                                            const PelPluginProgress* progress);
    virtual std::uint32_t readDeviceDRImpl(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                           const std::uint8_t* tdoMask, std::uint32_t bits,
                                           std::uint32_t exitState, const PelPluginProgress* progress);
    virtual std::uint32_t writeDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                            const std::uint8_t* tdiMask, std::uint32_t bits,
                                            std::uint32_t exitState, const PelPluginProgress* progress);
    virtual std::uint32_t shiftDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                            const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                            std::uint32_t bits, std::uint32_t exitState,
                                            const PelPluginProgress* progress);

    virtual std::uint32_t isConnectedImpl(std::uint32_t* connected);
    virtual std::uint32_t getTAPStateImpl();
    // The defaults keep the lock flag and nothing else: they suit a target that no other process can reach.
    virtual std::uint32_t lockTargetImpl(std::uint32_t milliseconds);
    virtual std::uint32_t unlockTargetImpl();
    virtual std::uint32_t cleanLocksImpl();
    virtual std::uint32_t flushImpl();
    virtual std::uint32_t setPinImpl(std::uint32_t pin, std::uint32_t value);
    virtual std::uint32_t getPinImpl(std::uint32_t pin, std::uint32_t* value);
    virtual std::uint32_t pulsePinImpl(std::uint32_t pin, std::uint32_t count);
    virtual std::uint32_t waitTimeImpl(std::uint32_t microseconds);
    virtual std::uint32_t setWaitTimeAndRetriesImpl(std::uint32_t microseconds, std::uint32_t retries);
    virtual std::uint32_t getTargetInfoImpl(PelJtagTargetInfo* info);
    virtual std::uint32_t sendCommandImpl(const char* command, const void* in, std::uint32_t inLength,
                                          void* out, std::uint32_t* outLength,
                                          const PelPluginProgress* progress);
    // The defaults ask sendCommand: "set" with the text key=value, "get" with the key.
    virtual std::uint32_t setOptionImpl(const char* key, const char* value);
    virtual std::uint32_t getOptionImpl(const char* key, char* value, std::uint32_t* valueLength);
    virtual std::uint32_t isFileOutputImpl(std::uint32_t* isFile);
    virtual std::uint32_t writeCommentImpl(const char* text);
    virtual std::uint32_t writeHeaderImpl(const char* text);
    virtual std::uint32_t scanEndStateImpl(std::uint32_t scanMode, std::int32_t state);
    virtual std::uint32_t startOperationImpl(std::uint32_t retry);

    // To the session and to the log. An empty or null text is no message.
    void sendMessage(std::uint32_t msgType, const char* text);

    // The failure of an operation that ends because mayGoOn() says so; it tells the session.
    std::uint32_t giveUp();
    // Sleeps. False when it may not go on.
    bool sleepFor(std::uint32_t microseconds);

    // The value of the first argument key=value with this key in any case; it points into the argument.
    // Null without such an argument, and when the argument has no '='.
    static const char* findKey(std::uint32_t argc, const char* const* argv, const char* key);
    // out = in AND mask, in whole bytes.
    static std::uint32_t maskBuffer(std::uint8_t* out, const std::uint8_t* in, const std::uint8_t* mask,
                                    std::uint32_t bitCount);

    // Bits of the devices nearer TDI (heading) and nearer TDO (trailing).
    std::uint32_t getIRHeadingPadBits(std::uint32_t device) const;
    std::uint32_t getIRTrailingPadBits(std::uint32_t device) const;
    std::uint32_t getDRHeadingPadBits(std::uint32_t device) const;
    std::uint32_t getDRTrailingPadBits(std::uint32_t device) const;

    // What a shift to one device sends through the chain for the other devices, before and behind its own
    // bits. A scan may take several shifts that stay in the Shift state: only the first of them has bits
    // before and only the last one behind.
    struct ChainPadding {
        std::uint32_t before, behind;

        std::uint64_t around(std::uint32_t bits) const { return std::uint64_t{before} + bits + behind; }
    };
    ChainPadding drPadding(std::uint32_t device, std::uint32_t exitState, bool isRead) const;

    const JtagChain& chain() const { return chain_; }
    PelJtagTargetInfo& targetInfo() { return info_; }
    std::uint32_t sessionHandle() const { return sessionHandle_; }
    PelJtagProgressFunc progressFunction() const { return progressFunction_; }
    bool isLocked() const { return locked_; }
    // The same, and without the lock the log tells of a refusal.
    bool mayDrive() const;

    TapController m_tap;

private:
    bool readyForDevice(const char* operation, std::uint32_t device) const;
    std::optional<ChainPadding> irPadding(std::uint32_t device, std::uint32_t bits,
                                          std::uint32_t exitState) const;
    std::uint32_t endDeviceShift(std::uint32_t status, std::uint32_t device, std::uint32_t bits,
                                 std::uint32_t exitState, std::uint32_t shiftState);
    std::uint32_t adoptScan(std::span<const std::uint32_t> idcodes);

    JtagChain chain_;
    PelJtagTargetInfo info_{};
    std::uint32_t sessionHandle_ = 0;
    PelJtagProgressFunc progressFunction_ = nullptr;
    bool locked_ = false;
    bool opened_ = false;
};

}  // namespace PelPluginInterface
