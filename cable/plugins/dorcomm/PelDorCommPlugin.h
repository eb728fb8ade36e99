#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "cable/comm/DorComm.h"
#include "cable/plugins/base/PelPluginBase.h"

namespace PelPluginInterface {

// The download cables and the vector files of the cable library, as targets. A failure of theirs has the
// library's error code in the low bits of its status. The manual's page on cables lists the open arguments,
// options and commands.
class PelDorCommPlugin : public PelPluginBase {
public:
    ~PelDorCommPlugin() override;

protected:
    std::uint32_t initializeTargetImpl(std::uint32_t argc, const char* const* argv) override;
    std::uint32_t openTargetImpl(std::uint32_t argc, const char* const* argv,
                                 const PelPluginProgress* progress) override;
    std::uint32_t closeTargetImpl() override;

    // Clocks and a time together are refused, and a time alone moves only a file to the state.
    std::uint32_t navigateTAPImpl(std::uint32_t state, std::uint32_t clocks,
                                  std::uint32_t microseconds) override;
    std::uint32_t navigateTAPImpl(std::uint32_t state, std::uint32_t clocks) override;
    std::uint32_t gotoTLR() override;
    std::uint32_t shiftChainIRImpl(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t* tdiMask,
                                   const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                                   const PelPluginProgress* progress) override;
    std::uint32_t shiftChainDRImpl(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t* tdiMask,
                                   const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                                   const PelPluginProgress* progress) override;
    std::uint32_t readChainDRImpl(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                  std::uint32_t bits, std::uint32_t exitState,
                                  const PelPluginProgress* progress) override;

    std::uint32_t isConnectedImpl(std::uint32_t* connected) override;
    std::uint32_t lockTargetImpl(std::uint32_t milliseconds) override;
    std::uint32_t unlockTargetImpl() override;
    std::uint32_t cleanLocksImpl() override;
    std::uint32_t flushImpl() override;
    std::uint32_t setPinImpl(std::uint32_t pin, std::uint32_t value) override;
    std::uint32_t getPinImpl(std::uint32_t pin, std::uint32_t* value) override;
    std::uint32_t pulsePinImpl(std::uint32_t pin, std::uint32_t count) override;
    std::uint32_t waitTimeImpl(std::uint32_t microseconds) override;
    std::uint32_t setWaitTimeAndRetriesImpl(std::uint32_t microseconds, std::uint32_t retries) override;
    std::uint32_t getTargetInfoImpl(PelJtagTargetInfo* info) override;
    std::uint32_t sendCommandImpl(const char* command, const void* in, std::uint32_t inLength, void* out,
                                  std::uint32_t* outLength, const PelPluginProgress* progress) override;
    std::uint32_t setOptionImpl(const char* key, const char* value) override;
    std::uint32_t getOptionImpl(const char* key, char* value, std::uint32_t* valueLength) override;
    std::uint32_t isFileOutputImpl(std::uint32_t* isFile) override;
    std::uint32_t writeCommentImpl(const char* text) override;
    std::uint32_t writeHeaderImpl(const char* text) override;
    std::uint32_t scanEndStateImpl(std::uint32_t scanMode, std::int32_t state) override;
    std::uint32_t startOperationImpl(std::uint32_t retry) override;

private:
    struct Shift;
    struct Command;
    using Step = std::function<std::uint32_t()>;
    // In place of a state and of a time together: clocks in the state that the TAP controller is in.
    static constexpr std::uint32_t kNone = 0xFFFFFFFF;
    // A second of the slowest cable.
    static constexpr std::uint32_t kClocksInSlice = 200'000;

    std::uint32_t chooseFile(std::uint32_t argc, const char* const* argv);
    std::uint32_t choosePort(std::uint32_t argc, const char* const* argv);
    std::uint32_t selectFrequency(const char* text);
    void createXcomm();
    std::uint32_t openCable(std::uint32_t argc, const char* const* argv);
    std::uint32_t findBySerialNumber(const char* serialNumber);
    bool setCable();
    void powerOff();
    void describeCable();
    static std::string cableList();

    // Throws when no target is open.
    DorCommNS::DorComm& xcomm();
    bool isOfType(std::string_view type);
    // The status of a call of the facade, which it logs; the user is told what to do about a failure.
    std::uint32_t statusOf(const char* call, bool isDone);
    std::uint32_t failure(unsigned errorCode);
    // For the calls whose answer doesn't count, or can't tell: they fail only when they don't reach the
    // cable.
    std::uint32_t unlessTransferFails(const std::function<void()>& call);
    // Fails when the cable doesn't have this speed. `before` may be null.
    std::uint32_t setSpeed(int hertz, int* before = nullptr);
    // For the calls that take the cable's lock, which may throw when they don't get it.
    std::uint32_t withoutExceptions(const Step& step);
    // The cable's lock, with its outputs on.
    std::uint32_t takeCable(int secondsToWait);
    // For what drives the cable and may be asked for without the lock. Then it is taken for the step, which
    // must not come between the transfers of another program.
    std::uint32_t underLock(const Step& step);
    // The same for a step that begins in Run-Test/Idle.
    std::uint32_t underTargetLock(const Step& step);
    std::uint32_t refuse(const char* log, const char* message);

    // Real cables take long for many clocks and long waits, and may be asked to give up between slices of
    // them.
    std::uint32_t inSlices(std::uint32_t total, std::uint32_t slice,
                           const std::function<std::uint32_t(std::uint32_t)>& run);
    std::uint32_t giveClocks(std::uint32_t clocks, const std::function<void(std::uint32_t)>& give);
    std::uint32_t waitIn(std::optional<DorCommNS::TamborNS::TAP_STATE> state, std::uint32_t microseconds);

    std::uint32_t moveTo(std::uint32_t state);
    std::uint32_t stayIn(std::uint32_t state, std::uint32_t clocks);
    std::uint32_t navigateOrWait(std::uint32_t state, std::uint32_t clocks, std::uint32_t microseconds);
    std::uint32_t shiftRegister(const Shift& shift, const PelPluginProgress* progress);
    std::uint32_t enterShiftState(std::uint32_t shiftState);
    std::uint32_t transferBlocks(const Shift& shift, const PelPluginProgress* progress, std::uint32_t& done);
    std::uint32_t transferOneBlock(const Shift& shift, std::uint32_t start, std::uint32_t bits);

    std::unique_ptr<DorCommNS::DorComm> xcomm_;
    int portIndex_ = 0;
    std::string portName_;  // or that of a file
    int frequency_ = 0;
    bool skipsRtiOnShift_ = false;  // a scan goes straight to its Shift state, not through Run-Test/Idle
    std::uint32_t blockBytes_ = 1024;
    bool exitsAtWait_ = false;  // the cable's option "exit_rti": each wait ends with a clock that raises TMS
};

}  // namespace PelPluginInterface
