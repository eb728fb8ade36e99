#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "cable/support/transport/DataBuffer.h"
#include "cable/support/transport/TamborPortMux.h"

namespace DorCommNS {

// The way to a cable server: one request at a time, each followed by its reply.
//
// Nothing that the server says is believed. When a reply is late, cut or absurd, the connection is closed and
// the ErrorCode set; what is read from then on is 0 or empty, and isGood() false until the next request.
class DORVEL_API ServerLink {
public:
    struct Patience {
        platform::Timeout connecting = std::chrono::seconds(10);
        platform::Timeout reply = std::chrono::seconds(60);   // beside the time that the request asks for
        platform::Timeout pause = TamborSocket::kUsualPause;  // before each new connection
    };
    enum class Road {
        Present,        // the pipe, where one is open, else the last connection
        NewConnection,  // the server takes its first request for an introduction
        Socket,         // the last connection in any case
    };
    // Bytes of a request that are absent when they are null or have no bits.
    struct OptionalBits {
        const std::uint8_t* data;
        int bits;
    };

    ServerLink(const std::string& host, int port, const Patience& patience)
        : socket_(Transport::kClient, host.c_str(), port), patience_(patience) {
        path_.setSocketHandle(&socket_);
    }

    bool connect();
    // Whether there is a connection for Road::Present.
    bool isConnected() { return socket_.getClientSocketFd().isOpen() || pipe_.getClientSocketFd().isOpen(); }
    // Connects to the server's local socket "tambor0", if it runs on this machine and has one.
    void openPipe();

    // Sends an opcode and the values as DataBuffer frames them. `work` is how long the server may need for
    // it; with kNoTimeout it is waited for as long as its machine answers.
    ServerLink& ask(Road road, platform::Timeout work, std::uint8_t opcode, const auto&... values) {
        request_.reset();
        request_.writeByte(opcode);
        (add(values), ...);
        send(road, work);
        return *this;
    }

    // These take the next value of the reply.
    bool readBool();
    std::uint8_t readByte();
    std::int32_t readInt();
    // The number of entries that follow, or of the bytes of a text. One above `most` is absurd.
    std::int32_t readCount(std::int32_t most);
    std::string readText();
    void readBytes(void* data, std::int32_t count);
    bool isGood() const { return isGood_; }

private:
    void add(bool value) { request_.writeBool(value); }
    void add(std::uint8_t value) { request_.writeByte(value); }
    void add(std::int32_t value) { request_.writeInt(value); }
    void add(std::uint32_t value) { request_.writeInt(static_cast<std::int32_t>(value)); }
    void add(const char* text) { request_.writeString(text); }
    void add(std::span<const std::uint8_t> bytes) {
        request_.write(bytes.data(), static_cast<std::int32_t>(bytes.size()));
    }
    void add(const OptionalBits& array);
    void send(Road road, platform::Timeout work);
    void fail();

    TamborSocket socket_;
    TamborPipe pipe_{Transport::kClient, R"(\\.\pipe\tambor0)"};
    TamborPortMux path_{false};
    DataBuffer request_{1024};
    Patience patience_;
    bool isGood_ = false;
};

}  // namespace DorCommNS
