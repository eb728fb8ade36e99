#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace DorCommNS {

// One port of a host. An address that the port doesn't have is kNoAddress.
class PortResource {
public:
    static constexpr std::int32_t kNoAddress = -1;

    // Such as "Parallel port parport0 (LPT1)".
    const char* getPortDisplayName() const { return displayName_.c_str(); }
    void setPortDisplayName(std::string_view name) { displayName_ = name.substr(0, kLongestDisplayName); }
    // Such as "LPT1".
    const char* getPortName() const { return portName_.c_str(); }
    void setPortName(std::string_view name) { portName_ = name.substr(0, kLongestPortName); }

    std::int32_t getBaseStartAddress() const { return baseStart_; }
    void setBaseStartAddress(std::int32_t address) { baseStart_ = address; }
    std::int32_t getBaseEndAddress() const { return baseEnd_; }
    void setBaseEndAddress(std::int32_t address) { baseEnd_ = address; }
    // The registers of a parallel port's extended capabilities.
    std::int32_t getEcpStartAddress() const { return ecpStart_; }
    void setEcpStartAddress(std::int32_t address) { ecpStart_ = address; }
    std::int32_t getEcpEndAddress() const { return ecpEnd_; }
    void setEcpEndAddress(std::int32_t address) { ecpEnd_ = address; }

private:
    static constexpr std::size_t kLongestDisplayName = 63;
    static constexpr std::size_t kLongestPortName = 15;

    std::string displayName_;
    std::string portName_;
    std::int32_t baseStart_ = kNoAddress, baseEnd_ = kNoAddress;
    std::int32_t ecpStart_ = kNoAddress, ecpEnd_ = kNoAddress;
};

}  // namespace DorCommNS
