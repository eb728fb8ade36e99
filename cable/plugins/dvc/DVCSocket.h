#pragma once

#include "cable/plugins/base/PelPluginBase.h"
#include "cable/plugins/dvc/DVCHost.h"
#include "platform/network/Socket.h"

#include <span>

namespace PelPluginInterface {

// A scan chain whose pins belong to a virtual-cable server: a program elsewhere that clocks TMS and TDI
// vectors into the chain and sends the TDO bits back. A server that breaks off, answers nonsense or falls
// silent ends the connection; the target can then be opened again.
//
// Open arguments: host=NAME[:PORT], tckperiod=NANOSECONDS, maxpacketsize=BYTES (of one vector, in place of
// the server's), disableversioncheck=true (asks the server nothing).
class DVCSocket : public PelPluginBase {
public:
    // How long the server may take to connect or to answer a short command, and for a shift beside the time
    // that its own clocks take.
    struct Patience {
        platform::Timeout command = std::chrono::seconds(10);
        platform::Timeout shift = std::chrono::seconds(60);
    };

    DVCSocket() = default;
    explicit DVCSocket(const Patience& patience) : patience_(patience) {}
    ~DVCSocket() override;

protected:
    std::uint32_t openTargetImpl(std::uint32_t argc, const char* const* argv,
                                 const PelPluginProgress* progress) override;
    std::uint32_t closeTargetImpl() override;
    using PelPluginBase::navigateTAPImpl;
    std::uint32_t navigateTAPImpl(std::uint32_t state, std::uint32_t clocks) override;
    std::uint32_t gotoTLR() override;
    std::uint32_t shiftChainIRImpl(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t* tdiMask,
                                   const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                                   const PelPluginProgress* progress) override;
    std::uint32_t shiftChainDRImpl(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t* tdiMask,
                                   const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                                   const PelPluginProgress* progress) override;
    std::uint32_t readDeviceDRImpl(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                   const std::uint8_t* tdoMask, std::uint32_t bits, std::uint32_t exitState,
                                   const PelPluginProgress* progress) override;
    std::uint32_t writeDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                    const std::uint8_t* tdiMask, std::uint32_t bits, std::uint32_t exitState,
                                    const PelPluginProgress* progress) override;
    std::uint32_t shiftDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                    const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                    std::uint32_t bits, std::uint32_t exitState,
                                    const PelPluginProgress* progress) override;
    std::uint32_t isConnectedImpl(std::uint32_t* connected) override;

private:
    using Bytes = std::span<const std::uint8_t>;

    bool connect(const char* host);
    bool agree(std::uint32_t argc, const char* const* argv);
    bool askInfo();
    bool setTckPeriod(std::uint32_t nanoseconds);
    void sayGoodbye();

    std::uint32_t shiftRegister(const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t bits,
                                std::uint32_t exitState, std::uint32_t shiftState,
                                const PelPluginProgress* progress);
    bool goesInParts(std::uint32_t device, std::uint32_t bits) const;
    std::uint32_t shiftInParts(const ChainPadding& padding, const std::uint8_t* tdi, std::uint8_t* tdo,
                               std::uint32_t bits, std::uint32_t exitState,
                               const PelPluginProgress* progress);
    std::uint32_t abandonShift(std::uint32_t exitState);
    bool transfer(const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t bits, bool leave,
                  const PelPluginProgress* progress);
    bool exchange(Bytes tms, Bytes tdi, std::uint8_t* tdo, std::uint32_t clocks);
    std::uint64_t clocksPerExchange() const;

    bool send(std::initializer_list<Bytes> parts, platform::Timeout timeout);
    bool receive(void* data, std::size_t size, platform::Timeout timeout);
    bool lose(const char* message);
    bool explain(const char* message, const std::string& reason);
    bool breakOff(const char* message);

    Patience patience_;
    platform::Socket socket_;
    DVCServerInfo server_;
    std::chrono::microseconds slowestClock_{10};
};

}  // namespace PelPluginInterface
