#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>

#include "platform/process/Fork.h"

namespace platform {

// Longest time that one call may take altogether, however many pieces the bytes come in.
using Timeout = std::chrono::milliseconds;
inline constexpr Timeout kNoTimeout{-1};

// Asked about every 10 ms while a call waits; its no ends the call, with the error ECANCELED.
using WaitCheck = bool (*)();

// One TCP connection over IPv4, or one through a local socket, either side. Small packets leave at once
// (TCP_NODELAY), a peer that went away raises no signal, and an interrupted call goes on. One thread may send
// while another receives; shutdown() may be called from any thread and ends their calls. A forked child can
// go on with an accepted connection; those to a server are closed there.
class Socket {
public:
    // These connect to a server; `host` is a name or a dotted address, `path` the file of a local socket. On
    // failure the answer isn't open, and its error() tells why. The check, if there is one, holds for all
    // calls that wait for the peer.
    static Socket connect(const std::string& host, std::uint16_t port, Timeout timeout,
                          WaitCheck mayWait = nullptr);
    static Socket connectLocal(const std::string& path, WaitCheck mayWait = nullptr);

    bool isOpen() const { return descriptor() >= 0; }
    void close() {
        connected_ = {};
        accepted_ = Descriptor();
    }
    // Ends both directions but keeps the descriptor, so that a thread still using it is safe.
    void shutdown();
    // Tells the peer that nothing more will come; what it still sends can be received.
    void finishSending();

    // These send all bytes, the parts, of which there may be eight, one behind the other. The answer is false
    // when that failed or took too long.
    bool send(std::initializer_list<std::span<const std::uint8_t>> parts, Timeout timeout);
    bool send(const void* data, std::size_t size, Timeout timeout);
    // Sends without waiting as many bytes as the connection takes now, perhaps none, and puts their number
    // into `taken`. The answer is false when the connection has failed.
    bool sendSome(std::span<const std::uint8_t> bytes, std::size_t* taken);

    // Receives exactly `size` bytes. When the answer is false, some of them may have been written into
    // `data`.
    bool receive(void* data, std::size_t size, Timeout timeout);
    // Waits for at least one byte, receives what is there and answers its size; 0 on failure.
    std::size_t receiveSome(void* data, std::size_t capacity, Timeout timeout);

    // Why the last call failed: a system error number, ETIMEDOUT when time ran out, 0 when the peer
    // closed the connection.
    int error() const { return error_; }

    struct Peer {
        std::string host;  // dotted address
        std::uint16_t port = 0;
        bool isThisMachine = false;
    };
    // The other end of the connection. Its host is empty when it is gone already.
    Peer peer() const;
    // Whether the peer will send no more, or the connection is broken. That is told even while bytes wait to
    // be received.
    bool isClosedByPeer() const;

    // Notices within idle + probes × interval that the peer's machine is gone.
    void keepAlive(std::chrono::seconds idle, std::chrono::seconds interval, int probes);
    // Ends the connection when the peer takes nothing of what was sent for so long; keepAlive() has no say in
    // that. At first, and with 0, the system gives up after a quarter of an hour.
    void limitUntaken(Timeout timeout);

    // The system's descriptor, for waiting on several things at once. It stays the socket's.
    int descriptor() const { return accepted_ ? accepted_.number() : connected_.number(); }

private:
    friend class ListeningSocket;
    UnsharedDescriptor connected_;  // one of these two at a time
    Descriptor accepted_;
    int error_ = 0;
    WaitCheck mayWait_ = nullptr;
};

// Takes connections on one TCP port or local socket. Forked children can take some, too.
class ListeningSocket {
public:
    enum class Peers { ThisMachine, AnyMachine };

    // Listens on this port; 0 takes any free one, which port() tells. On failure the answer isn't open, and
    // its error() tells why.
    static ListeningSocket open(std::uint16_t port, Peers peers);
    // Listens only at this address of the machine, a name or a dotted one.
    static ListeningSocket open(const std::string& address, std::uint16_t port);
    // Listens on a local socket and makes its file, which stays when the object goes. This fails when there
    // is such a file already.
    static ListeningSocket openLocal(const std::string& path);

    bool isOpen() const { return static_cast<bool>(descriptor_); }
    std::uint16_t port() const { return port_; }
    int error() const { return error_; }
    int descriptor() const { return descriptor_.number(); }

    // Waits for the next connection. When none came in time, the answer isn't open and has the error()
    // ETIMEDOUT.
    Socket accept(Timeout timeout);

private:
    void fail(int error);

    Descriptor descriptor_;
    std::uint16_t port_ = 0;
    int error_ = 0;
};

}  // namespace platform
