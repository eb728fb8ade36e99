/*
 * Speaks the client's side of the virtual cable over a TCP connection to this machine. The
 * constructor connects, shift() makes one exchange and waits for its whole answer, and send() cuts
 * a longer stream into such exchanges. A failed or short transfer ends in the exception from
 * check().
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <span>
#include <stdexcept>
#include <vector>

// The client's end of the virtual cable with nothing around it, to measure others against. Throws when the
// server doesn't answer.
class BareCable {
public:
    explicit BareCable(std::uint16_t port) : descriptor_(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        // Small packets leave at once; otherwise they could wait for an acknowledgement and
        // distort a measurement.
        const int on = 1;
        ::setsockopt(descriptor_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        check(::connect(descriptor_, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0);
    }
    ~BareCable() { ::close(descriptor_); }
    BareCable(const BareCable&) = delete;
    BareCable& operator=(const BareCable&) = delete;

    // One exchange.
    void shift(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t clocks) {
        std::uint8_t header[10] = {'s', 'h', 'i', 'f', 't', ':'};
        std::memcpy(header + 6, &clocks, sizeof clocks);
        // Rounded up to whole bytes: 12 clocks take 2 bytes of each vector, so 10 + 2 * 2 = 14
        // bytes go out and 2 come back.
        const std::size_t size = (std::size_t{clocks} + 7) / 8;
        iovec parts[] = {{header, sizeof header},
                         {const_cast<std::uint8_t*>(tms), size},
                         {const_cast<std::uint8_t*>(tdi), size}};
        msghdr packet{};
        packet.msg_iov = parts;
        packet.msg_iovlen = std::size(parts);
        // With MSG_NOSIGNAL a closed connection is an error here, not a SIGPIPE that ends the
        // process.
        check(::sendmsg(descriptor_, &packet, MSG_NOSIGNAL) ==
              static_cast<ssize_t>(sizeof header + 2 * size));
        // TCP may deliver the answer in pieces; MSG_WAITALL collects them before the next exchange
        // starts.
        check(::recv(descriptor_, tdo, size, MSG_WAITALL) == static_cast<ssize_t>(size));
    }

    // Whole bytes with TMS low, so many in an exchange; nobody looks at TDO.
    void send(std::span<const std::uint8_t> tdi, std::size_t vectorBytes) {
        const std::vector<std::uint8_t> tms(vectorBytes);
        std::vector<std::uint8_t> tdo(vectorBytes);
        // 10 bytes at 4 per exchange become 32, 32 and 16 clocks. vectorBytes must not be 0, or
        // the loop would never advance.
        for (std::size_t done = 0; done < tdi.size(); done += vectorBytes) {
            const std::size_t size = std::min(vectorBytes, tdi.size() - done);
            shift(tms.data(), &tdi[done], tdo.data(), static_cast<std::uint32_t>(8 * size));
        }
    }

private:
    static void check(bool isFine) {
        if (!isFine) throw std::runtime_error("the virtual-cable server doesn't answer");
    }

    int descriptor_;
};
