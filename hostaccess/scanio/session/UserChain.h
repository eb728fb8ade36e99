#pragma once

#include <cstdint>
#include <span>

#include "hostaccess/common/Resource.h"
#include "hostaccess/common/Status.h"
#include "hostaccess/scanio/session/Engine.h"
#include "platform/process/Fork.h"

namespace hostaccess {

// There is no server, or it went away: with another one the same may succeed.
struct ServerLost : Failure {
    bool hadSession;
};

// The road to one user scan chain: a session at the debug server, the USB cable with its lock, and the device
// with the chain's instruction loaded.
class UserChain {
public:
    // Leaves nothing behind when it fails, and throws ServerLost where that is the reason.
    UserChain(const Engine& engine, const Resource& resource);
    ~UserChain();
    UserChain(const UserChain&) = delete;

    const Resource& resource() const { return resource_; }
    std::uint32_t session() const { return session_; }

    // One scan of up to 64 bits, bit 0 first. While it receives, zeros go in.
    void send(std::uint64_t word, std::uint32_t bits);
    std::uint64_t receive(std::uint32_t bits);

    // Loads a .bit file into the device, and selects the chain again whatever comes of it.
    void configure(std::span<const std::uint8_t> data);

    // What the destructor does, for those who want to hear of a failure.
    void close();

private:
    explicit UserChain(const Engine& engine);
    void openCable();
    void identifyDevice();
    void select();
    void flush() const;
    std::uint32_t endSession(std::uint32_t& answersBefore);
    std::uint64_t shift(PelJtagShiftMode mode, std::uint64_t word, std::uint32_t bits);

    const Engine engine_;
    const platform::OwnerProcess process_;
    std::uint32_t session_ = 0;
    Resource resource_;
};

}  // namespace hostaccess
