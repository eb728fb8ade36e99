#include "platform/network/Socket.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/uio.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>
#include <memory>
#include <utility>

namespace platform {
namespace {

// Waits for one event on one descriptor until a point in time that holds over any number of waits.
class Waiter {
public:
    explicit Waiter(Timeout timeout, WaitCheck mayWait = nullptr)
        : endless_(timeout < Timeout::zero()),
          end_(std::chrono::steady_clock::now() + timeout),
          mayWait_(mayWait) {}

    // 0, or the error number that ends the call.
    int waitFor(int descriptor, short events) {
        if (descriptor < 0) return EBADF;
        for (;;) {
            pollfd entry{descriptor, events, 0};
            const int ready = ::poll(&entry, 1, remaining());
            if (isCancelled()) return ECANCELED;
            if (ready > 0) return 0;
            if (ready == 0 && expired()) return ETIMEDOUT;
            if (ready < 0 && errno != EINTR) return errno;
        }
    }

private:
    bool expired() const { return !endless_ && std::chrono::steady_clock::now() >= end_; }
    // Also while a peer sends a little all the time.
    bool isCancelled() {
        if (!mayWait_ || std::chrono::steady_clock::now() < nextQuestion_) return false;
        nextQuestion_ = std::chrono::steady_clock::now() + kBetweenQuestions;
        return !mayWait_();
    }
    int remaining() const {
        const auto most = mayWait_ ? kBetweenQuestions.count() : INT_MAX;
        if (endless_) return mayWait_ ? static_cast<int>(most) : -1;
        const auto left = std::chrono::ceil<Timeout>(end_ - std::chrono::steady_clock::now()).count();
        return static_cast<int>(std::clamp<std::int64_t>(left, 0, most));
    }

    static constexpr Timeout kBetweenQuestions{10};

    bool endless_;
    std::chrono::steady_clock::time_point end_;
    std::chrono::steady_clock::time_point nextQuestion_ =
        std::chrono::steady_clock::now() + kBetweenQuestions;
    WaitCheck mayWait_;
};

void setOption(int descriptor, int level, int name, int value) {
    ::setsockopt(descriptor, level, name, &value, sizeof value);
}

int newStreamSocket(int family) { return ::socket(family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0); }

int lookUp(const std::string& host, std::uint16_t port, sockaddr_in* address) {
    addrinfo wanted{};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    const int result = ::getaddrinfo(host.c_str(), nullptr, &wanted, &found);
    if (result != 0 || !found) return result == EAI_SYSTEM ? errno : EHOSTUNREACH;
    const std::unique_ptr<addrinfo, decltype(&::freeaddrinfo)> owner(found, &::freeaddrinfo);
    *address = *reinterpret_cast<const sockaddr_in*>(found->ai_addr);
    address->sin_port = htons(port);
    return 0;
}

int localAddress(const std::string& path, sockaddr_un* address) {
    if (path.empty()) return ENOENT;
    if (path.size() >= sizeof address->sun_path) return ENAMETOOLONG;
    address->sun_family = AF_UNIX;
    path.copy(address->sun_path, path.size());
    return 0;
}

template <class Address>
int listenAt(int descriptor, const Address& address) {
    const bool listens =
        ::bind(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
        ::listen(descriptor, SOMAXCONN) == 0;
    return listens ? 0 : errno;
}

int connectTo(int descriptor, const sockaddr_in& address, Waiter waiter) {
    if (::connect(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) return 0;
    if (errno != EINPROGRESS && errno != EINTR) return errno;
    if (const int error = waiter.waitFor(descriptor, POLLOUT)) return error;
    int error = 0;
    socklen_t size = sizeof error;
    return ::getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size) == 0 ? error : errno;
}

// Where nobody listens at a port of this machine, the system may choose that very port for the caller, and so
// connect him to himself.
bool isConnectedToItself(int descriptor) {
    sockaddr_in own{}, peer{};
    socklen_t ownSize = sizeof own, peerSize = sizeof peer;
    return ::getsockname(descriptor, reinterpret_cast<sockaddr*>(&own), &ownSize) == 0 &&
           ::getpeername(descriptor, reinterpret_cast<sockaddr*>(&peer), &peerSize) == 0 &&
           own.sin_port == peer.sin_port && own.sin_addr.s_addr == peer.sin_addr.s_addr;
}

// Lets closing free the port at once, which else stays taken for a minute.
void leaveNoTrace(int descriptor) {
    constexpr linger atOnce{1, 0};
    ::setsockopt(descriptor, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
}

}  // namespace

Socket Socket::connect(const std::string& host, std::uint16_t port, Timeout timeout, WaitCheck mayWait) {
    Socket socket;
    socket.mayWait_ = mayWait;
    sockaddr_in address{};
    socket.error_ = lookUp(host, port, &address);
    if (socket.error_) return socket;
    socket.connected_ = UnsharedDescriptor([] { return newStreamSocket(AF_INET); });
    socket.error_ =
        socket.isOpen() ? connectTo(socket.descriptor(), address, Waiter(timeout, mayWait)) : errno;
    if (!socket.error_ && isConnectedToItself(socket.descriptor())) {
        leaveNoTrace(socket.descriptor());
        socket.error_ = ECONNREFUSED;
    }
    if (socket.error_) {
        socket.close();
    } else {
        setOption(socket.descriptor(), IPPROTO_TCP, TCP_NODELAY, 1);
    }
    return socket;
}

Socket Socket::connectLocal(const std::string& path, WaitCheck mayWait) {
    Socket socket;
    socket.mayWait_ = mayWait;
    sockaddr_un address{};
    socket.error_ = localAddress(path, &address);
    if (socket.error_) return socket;
    socket.connected_ = UnsharedDescriptor([] { return newStreamSocket(AF_UNIX); });
    const auto* generic = reinterpret_cast<const sockaddr*>(&address);
    if (!socket.isOpen() || ::connect(socket.descriptor(), generic, sizeof address) != 0) {
        socket.error_ = errno;
        socket.close();
    }
    return socket;
}

void Socket::shutdown() {
    if (isOpen()) ::shutdown(descriptor(), SHUT_RDWR);
}

bool Socket::isClosedByPeer() const {
    pollfd state{descriptor(), POLLRDHUP, 0};
    return ::poll(&state, 1, 0) > 0;
}

void Socket::finishSending() {
    if (isOpen()) ::shutdown(descriptor(), SHUT_WR);
}

bool Socket::send(std::initializer_list<std::span<const std::uint8_t>> parts, Timeout timeout) {
    constexpr std::size_t kMostParts = 8;
    std::array<iovec, kMostParts> pieces;
    std::size_t count = 0;
    for (const auto part : parts) {
        if (count == kMostParts) {
            error_ = EINVAL;
            return false;
        }
        if (!part.empty()) pieces[count++] = {const_cast<std::uint8_t*>(part.data()), part.size()};
    }
    msghdr message{};
    message.msg_iov = pieces.data();
    message.msg_iovlen = count;
    Waiter waiter(timeout, mayWait_);
    while (message.msg_iovlen > 0) {
        const ssize_t sent = ::sendmsg(descriptor(), &message, MSG_NOSIGNAL);
        if (sent < 0) {
            error_ = errno;
            if (error_ == EAGAIN) error_ = waiter.waitFor(descriptor(), POLLOUT);
            if (error_ != 0 && error_ != EINTR) return false;
            continue;
        }
        auto gone = static_cast<std::size_t>(sent);
        while (message.msg_iovlen > 0 && gone >= message.msg_iov->iov_len) {
            gone -= message.msg_iov->iov_len;
            ++message.msg_iov;
            --message.msg_iovlen;
        }
        if (gone > 0) {
            message.msg_iov->iov_base = static_cast<std::uint8_t*>(message.msg_iov->iov_base) + gone;
            message.msg_iov->iov_len -= gone;
        }
    }
    return true;
}

bool Socket::send(const void* data, std::size_t size, Timeout timeout) {
    return send({std::span(static_cast<const std::uint8_t*>(data), size)}, timeout);
}

bool Socket::sendSome(std::span<const std::uint8_t> bytes, std::size_t* taken) {
    const ssize_t sent = ::send(descriptor(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
    *taken = sent > 0 ? static_cast<std::size_t>(sent) : 0;
    error_ = sent < 0 && errno != EAGAIN && errno != EINTR ? errno : 0;
    return error_ == 0;
}

bool Socket::receive(void* data, std::size_t size, Timeout timeout) {
    Waiter waiter(timeout, mayWait_);
    auto* to = static_cast<std::uint8_t*>(data);
    while (size > 0) {
        error_ = waiter.waitFor(descriptor(), POLLIN);
        if (error_) return false;
        const ssize_t received = ::recv(descriptor(), to, size, 0);
        if (received == 0) return false;
        if (received > 0) {
            to += received;
            size -= static_cast<std::size_t>(received);
        } else if (errno != EINTR && errno != EAGAIN) {
            error_ = errno;
            return false;
        }
    }
    return true;
}

std::size_t Socket::receiveSome(void* data, std::size_t capacity, Timeout timeout) {
    Waiter waiter(timeout, mayWait_);
    for (;;) {
        error_ = waiter.waitFor(descriptor(), POLLIN);
        if (error_) return 0;
        const ssize_t received = ::recv(descriptor(), data, capacity, 0);
        if (received >= 0) return static_cast<std::size_t>(received);
        if (errno != EINTR && errno != EAGAIN) {
            error_ = errno;
            return 0;
        }
    }
}

Socket::Peer Socket::peer() const {
    sockaddr_in theirs{}, ours{};
    socklen_t size = sizeof theirs;
    if (::getpeername(descriptor(), reinterpret_cast<sockaddr*>(&theirs), &size) != 0 ||
        ::getsockname(descriptor(), reinterpret_cast<sockaddr*>(&ours), &size) != 0) {
        return {};
    }
    char text[INET_ADDRSTRLEN] = "";
    ::inet_ntop(AF_INET, &theirs.sin_addr, text, sizeof text);
    // A machine that calls itself by its name comes from the address that it calls, or from a loopback one.
    const bool isLoopback = ntohl(theirs.sin_addr.s_addr) >> 24 == IN_LOOPBACKNET;
    return {text, ntohs(theirs.sin_port), isLoopback || theirs.sin_addr.s_addr == ours.sin_addr.s_addr};
}

void Socket::keepAlive(std::chrono::seconds idle, std::chrono::seconds interval, int probes) {
    setOption(descriptor(), IPPROTO_TCP, TCP_KEEPIDLE, static_cast<int>(idle.count()));
    setOption(descriptor(), IPPROTO_TCP, TCP_KEEPINTVL, static_cast<int>(interval.count()));
    setOption(descriptor(), IPPROTO_TCP, TCP_KEEPCNT, probes);
    setOption(descriptor(), SOL_SOCKET, SO_KEEPALIVE, 1);
}

void Socket::limitUntaken(Timeout timeout) {
    setOption(descriptor(), IPPROTO_TCP, TCP_USER_TIMEOUT, static_cast<int>(timeout.count()));
}

ListeningSocket ListeningSocket::open(std::uint16_t port, Peers peers) {
    return open(peers == Peers::ThisMachine ? "127.0.0.1" : "0.0.0.0", port);
}

ListeningSocket ListeningSocket::open(const std::string& address, std::uint16_t port) {
    ListeningSocket listener;
    sockaddr_in own{};
    socklen_t size = sizeof own;
    int error = lookUp(address, port, &own);
    if (!error && !(listener.descriptor_ = Descriptor(newStreamSocket(AF_INET)))) error = errno;
    if (!error) setOption(listener.descriptor(), SOL_SOCKET, SO_REUSEADDR, 1);
    if (!error) error = listenAt(listener.descriptor(), own);
    if (!error && ::getsockname(listener.descriptor(), reinterpret_cast<sockaddr*>(&own), &size) != 0)
        error = errno;
    if (error) {
        listener.fail(error);
    } else {
        listener.port_ = ntohs(own.sin_port);
    }
    return listener;
}

ListeningSocket ListeningSocket::openLocal(const std::string& path) {
    ListeningSocket listener;
    sockaddr_un own{};
    int error = localAddress(path, &own);
    if (!error && !(listener.descriptor_ = Descriptor(newStreamSocket(AF_UNIX)))) error = errno;
    if (!error) error = listenAt(listener.descriptor(), own);
    if (error) listener.fail(error);
    return listener;
}

void ListeningSocket::fail(int error) {
    error_ = error;
    descriptor_ = Descriptor();
}

Socket ListeningSocket::accept(Timeout timeout) {
    Waiter waiter(timeout);
    Socket socket;
    for (;;) {
        socket.error_ = waiter.waitFor(descriptor(), POLLIN);
        if (socket.error_) return socket;
        socket.accepted_ =
            Descriptor(::accept4(descriptor(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
        if (socket.isOpen()) break;
        // The peer may be gone again by now; the next one counts.
        if (errno != EAGAIN && errno != EINTR && errno != ECONNABORTED) {
            socket.error_ = errno;
            return socket;
        }
    }
    setOption(socket.descriptor(), IPPROTO_TCP, TCP_NODELAY, 1);
    return socket;
}

}  // namespace platform
