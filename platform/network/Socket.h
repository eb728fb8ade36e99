#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>

namespace platform {

// Longest time that one call may take altogether, however many pieces the bytes come in.
using Timeout = std::chrono::milliseconds;
inline constexpr Timeout kNoTimeout{-1};

// One TCP connection over IPv4, or one through a local socket, either side. Small packets leave at once
// (TCP_NODELAY), a peer that went away raises no signal, and an interrupted call goes on. One thread may send
// while another receives; shutdown() may be called from any thread and ends their calls.
class Socket {
public:
    Socket() = default;
    Socket(Socket&& other) noexcept;
    Socket& operator=(Socket&& other) noexcept;
    ~Socket();

    // `host` is a name or a dotted address. The answer is closed on failure; error() then tells why.
    static Socket connect(const std::string& host, std::uint16_t port, Timeout timeout);
    static Socket connectLocal(const std::string& path);

    bool isOpen() const { return descriptor_ >= 0; }
    void close();
    // Ends both directions but keeps the descriptor, so that a thread still using it is safe.
    void shutdown();
    // Tells the peer that nothing more will come; what it still sends can be received.
    void finishSending();

    // All bytes, the parts one behind the other, or false.
    bool send(std::initializer_list<std::span<const std::uint8_t>> parts, Timeout timeout);
    bool send(const void* data, std::size_t size, Timeout timeout);
    // What the connection takes now, perhaps nothing, without waiting; false when it has failed.
    bool sendSome(std::span<const std::uint8_t> bytes, std::size_t* taken);

    // Exactly `size` bytes, or false; then some of them may have been written.
    bool receive(void* data, std::size_t size, Timeout timeout);
    // What is there, at least one byte; 0 on failure.
    std::size_t receiveSome(void* data, std::size_t capacity, Timeout timeout);

    // Why the last call failed: a system error number, ETIMEDOUT when time ran out, 0 when the peer
    // closed the connection.
    int error() const { return error_; }

    struct Peer {
        std::string host;  // dotted address
        std::uint16_t port = 0;
        bool isThisMachine = false;
    };
    // The other end; nobody when it is gone already.
    Peer peer() const;
    // The peer will send no more, or the connection is broken; told even while bytes wait to be received.
    bool isClosedByPeer() const;

    // Notices within idle + probes × interval that the peer's machine is gone.
    void keepAlive(std::chrono::seconds idle, std::chrono::seconds interval, int probes);
    // Ends the connection when the peer takes nothing of what was sent for so long; keepAlive() has no say in
    // that. At first, and with 0, the system gives up after a quarter of an hour.
    void limitUntaken(Timeout timeout);

    // For waiting on several things at once; stays owned by the socket.
    int descriptor() const { return descriptor_; }

private:
    friend class ListeningSocket;
    int descriptor_ = -1;
    int error_ = 0;
};

// Takes connections on one TCP port or local socket.
class ListeningSocket {
public:
    enum class Peers { ThisMachine, AnyMachine };

    ListeningSocket() = default;
    ListeningSocket(ListeningSocket&& other) noexcept;
    ListeningSocket& operator=(ListeningSocket&& other) noexcept;
    ~ListeningSocket();

    // Port 0 takes any free one, see port(). The answer is closed on failure; error() then tells why.
    static ListeningSocket open(std::uint16_t port, Peers peers);
    // Only at this address of the machine, a name or a dotted one.
    static ListeningSocket open(const std::string& address, std::uint16_t port);
    // Makes the socket's file, which stays when the object goes; fails when there is one.
    static ListeningSocket openLocal(const std::string& path);

    bool isOpen() const { return descriptor_ >= 0; }
    std::uint16_t port() const { return port_; }
    int error() const { return error_; }
    int descriptor() const { return descriptor_; }

    // The next connection; closed, with its error(), when none came in time.
    Socket accept(Timeout timeout);

private:
    void fail(int error);

    int descriptor_ = -1;
    std::uint16_t port_ = 0;
    int error_ = 0;
};

}  // namespace platform
