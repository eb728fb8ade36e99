#pragma once

#include <cstdint>
#include <string>

#include "cable/support/transport/Transport.h"

namespace DorCommNS {

// The transport over TCP. It has no login: a server listens at every address of its machine, unless
// DOR_TAMBOR_ENV_CABLE_SERVER_BIND_ADDRESS names one.
class DORVEL_API TamborSocket : public Transport {
public:
    static constexpr platform::Timeout kUsualPause{50};

    // Only a client needs the host, a name or a dotted address.
    TamborSocket(std::int32_t mode, const char* host, std::int32_t port);

    // A client connects, a server begins to listen.
    bool initialize() { return isClient() ? initializeSocketInClient() : initializeSocketInServer(); }
    bool initializeSocketInClient();
    bool initializeSocketInServer();
    // Makes a new connection in place of the present one, with ten attempts. The pause between the two lets
    // the server see that the old one has ended.
    bool connectToServer(platform::Timeout pause = kUsualPause);
    // Waits for a server's next client. The connection is closed when none came. `peer`, which may be null,
    // receives its address.
    platform::Socket acceptClient(platform::Socket::Peer* peer);
    // The port. A server that was made with the port 0 gets a free one when it begins to listen.
    std::int32_t port() const { return port_; }

    void deinitialize() { isClient() ? deinitializeSocketInClient() : deinitializeSocketInServer(); }
    void deinitializeSocketInClient() { closeSocket(getClientSocketFd()); }
    void deinitializeSocketInServer() { listener_ = {}; }
    static void closeSocket(platform::Socket& connection) { connection.close(); }

    bool sendStatus(const void* data, std::int32_t count) { return writeSocket(data, count); }
    // Writes the count into the first two bytes of the buffer, its low byte first.
    static void setBufferCount(std::uint8_t* buffer, std::int32_t count);

private:
    void tell(Failure failure, int error) const override;
    bool hasValidPort() const { return port_ >= 0 && port_ <= UINT16_MAX; }

    std::string host_;
    std::int32_t port_;
    platform::ListeningSocket listener_;
    int connectError_ = 0;
};

}  // namespace DorCommNS
