#pragma once

#include <cstdint>

#include "cable/support/transport/TamborPipe.h"
#include "cable/support/transport/TamborSocket.h"

namespace DorCommNS {

// Reads and writes on the connection of a socket or of a pipe, whichever is selected, with the results of
// Transport. Where that one isn't attached, everything fails. Both stay their owner's.
class TamborPortMux {
public:
    explicit TamborPortMux(bool usePipe) : usesPipe_(usePipe) {}

    void setSocketHandle(TamborSocket* socket) { socket_ = socket; }
    void setPipeHandle(TamborPipe* pipe) { pipe_ = pipe; }
    void selectPipe(bool usePipe) { usesPipe_ = usePipe; }
    // The transport that is selected; null when it isn't attached.
    Transport* selected() const { return usesPipe_ ? static_cast<Transport*>(pipe_) : socket_; }
    // Gives the socket its connection, also while the pipe is selected.
    void setClientSocketFd(platform::Socket connection) {
        if (socket_) socket_->setClientSocketFd(std::move(connection));
    }

    bool read(void* buffer, std::int32_t count) { return forward(&Transport::read, buffer, count); }
    bool write(const void* data, std::int32_t count) { return forward(&Transport::write, data, count); }
    bool readSocket(void* buffer, std::int32_t count) { return read(buffer, count); }
    bool writeSocket(const void* data, std::int32_t count) { return write(data, count); }
    std::int32_t readInt(std::int32_t* value) { return forward(&Transport::readInt, value); }
    std::int32_t writeInt(std::int32_t value) { return forward(&Transport::writeInt, value); }
    bool readBool(bool* value) { return forward(&Transport::readBool, value); }
    bool writeBool(bool value) { return forward(&Transport::writeBool, value); }
    std::int32_t writeString(const char* text) { return forward(&Transport::writeString, text); }

private:
    template <class Result, class... Arguments>
    Result forward(Result (Transport::*operation)(platform::Socket&, Arguments...), Arguments... arguments) {
        Transport* const transport = selected();
        return transport ? (transport->*operation)(transport->getClientSocketFd(), arguments...) : Result();
    }

    bool usesPipe_;
    TamborSocket* socket_ = nullptr;
    TamborPipe* pipe_ = nullptr;
};

}  // namespace DorCommNS
