/*
 * Carries calls to the board over a TCP connection on the loopback address. A call sends a header
 * and up to two parts of data, then waits for a header and the data of the reply. Whatever fails
 * on the way becomes Outcome::Gone, so callers meet a missing device and no socket errors.
 */
#include "tests/standin/Connection.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>

namespace board::standin {

Connection::Connection() {
    const char* const port = std::getenv(kPortSetting);
    // The descriptor stays -1, so the first send of every call fails.
    if (!port) return;
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(std::atoi(port)));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int isOn = 1;
    socket_ = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    ::setsockopt(socket_, IPPROTO_TCP, TCP_NODELAY, &isOn, sizeof isOn);
    // A socket that isn't connected fails at its first use.
    static_cast<void>(::connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address));
}

Connection::~Connection() {
    if (socket_ >= 0) ::close(socket_);
}

Reply Connection::call(Call call, std::uint32_t argument, std::span<const std::uint8_t> first,
                       std::span<const std::uint8_t> second, std::span<std::uint8_t> answer) {
    const Request request = {call, argument, static_cast<std::uint32_t>(first.size() + second.size()),
                             static_cast<std::uint32_t>(answer.size())};
    Reply reply;
    // The order matters: the length is compared with the room in the answer before any data is
    // written there.
    const bool isAnswered =
        send({reinterpret_cast<const std::uint8_t*>(&request), sizeof request}, request.sent != 0) &&
        send(first, !second.empty()) && send(second, false) && receive(&reply, sizeof reply) &&
        reply.length <= answer.size() && receive(answer.data(), reply.length);
    return isAnswered ? reply : Reply{Outcome::Gone};
}

// Announcing more keeps a small header from travelling alone. The last piece goes out at once
// because of TCP_NODELAY.
bool Connection::send(std::span<const std::uint8_t> bytes, bool hasMore) {
    while (!bytes.empty()) {
        const ssize_t sent =
            ::send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL | (hasMore ? MSG_MORE : 0));
        if (sent < 0 && errno != EINTR) return false;
        if (sent > 0) bytes = bytes.subspan(static_cast<std::size_t>(sent));
    }
    return true;
}

bool Connection::receive(void* data, std::size_t size) {
    for (std::size_t done = 0; done < size;) {
        const ssize_t received = ::recv(socket_, static_cast<char*>(data) + done, size - done, 0);
        // Zero means that the other side has closed; without this test the loop would never end.
        if (received == 0 || (received < 0 && errno != EINTR)) return false;
        if (received > 0) done += static_cast<std::size_t>(received);
    }
    return true;
}

}  // namespace board::standin
