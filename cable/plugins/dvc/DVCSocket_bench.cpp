/*
 * Times long and short shifts through DVCSocket beside bare socket loops that exchange packets of
 * the same layout with the same kind of echo server. Each benchmark starts its own server thread,
 * connects over the loopback interface and repeats one transfer, so the gap between a yardstick
 * and its counterpart is what the plug-in adds. The client must disconnect before the server
 * object goes, because the server thread stays with a connection until that ends.
 */
#include "cable/plugins/dvc/DVCSocket.h"

#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>
#include <thread>

// Shifts against a server that only gives TDI back. The yardsticks are bare loops that send the very same
// packets and wait for each answer.
namespace {

using PelPluginInterface::DVCSocket;
using Bytes = std::vector<std::uint8_t>;

constexpr std::uint32_t kVectorBytes = 65536;
constexpr std::uint32_t kHeaderBytes = 10;  // "shift:" and the number of clocks

// Also false when the peer closes or an error occurs, since recv then returns fewer bytes than
// asked for, or -1. The callers take that as the end of the connection.
bool receiveAll(int descriptor, void* data, std::size_t size) {
    return ::recv(descriptor, data, size, MSG_WAITALL) == static_cast<ssize_t>(size);
}

class Echo {
public:
    std::uint16_t port() const { return listener_.port(); }

private:
    static void serve(const platform::Socket& client) {
        // Clearing the status flags makes the descriptor blocking, which MSG_WAITALL needs to wait
        // for a whole packet.
        const int descriptor = client.descriptor();
        ::fcntl(descriptor, F_SETFL, 0);
        // Room for the TMS and TDI of one exchange, so a client may ask for at most 524288 clocks
        // at a time.
        Bytes packet(2 * kVectorBytes);
        char header[kHeaderBytes];
        // Eight bytes are the whole of "getinfo:" but only part of a shift header, whose count
        // still lacks two bytes.
        while (receiveAll(descriptor, header, 8)) {
            if (std::memcmp(header, "getinfo:", 8) == 0) {
                // The plug-in takes four bytes off the announced size: with 64 it sends 480
                // clocks, which is 60 bytes. The extra 4 therefore yields vectors of 65536 bytes,
                // as in the yardstick.
                const std::string info = "echo_v1.0:" + std::to_string(kVectorBytes + 4) + "\n";
                if (::send(descriptor, info.data(), info.size(), MSG_NOSIGNAL) < 0) return;
                continue;
            }
            if (!receiveAll(descriptor, header + 8, 2)) return;
            std::uint32_t clocks;
            std::memcpy(&clocks, header + 6, sizeof clocks);
            const std::size_t size = (clocks + 7) / 8;
            if (!receiveAll(descriptor, packet.data(), 2 * size)) return;
            if (::send(descriptor, packet.data() + size, size, MSG_NOSIGNAL) < 0) return;
        }
    }

    // Must stay declared before the thread, so that it exists when the thread starts and outlasts
    // the join.
    platform::ListeningSocket listener_ =
        platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine);
    std::jthread thread_{[this](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            const platform::Socket client = listener_.accept(std::chrono::milliseconds(50));
            if (client.isOpen()) serve(client);
        }
    }};
};

// A connection without anything around it.
class BareSocket {
public:
    explicit BareSocket(std::uint16_t port) : descriptor_(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int on = 1;
        ::setsockopt(descriptor_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        if (::connect(descriptor_, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
            std::abort();
    }
    ~BareSocket() { ::close(descriptor_); }

    void exchange(Bytes& packet, Bytes& answer, std::uint32_t clocks) {
        const std::size_t size = (clocks + 7) / 8;
        std::memcpy(packet.data(), "shift:", 6);
        std::memcpy(packet.data() + 6, &clocks, sizeof clocks);
        if (::send(descriptor_, packet.data(), kHeaderBytes + 2 * size, 0) < 0 ||
            !receiveAll(descriptor_, answer.data(), size)) {
            std::abort();
        }
    }

private:
    int descriptor_;
};

void openAt(DVCSocket& plugin, std::uint16_t port) {
    const std::string host = "host=127.0.0.1:" + std::to_string(port);
    const char* const arguments[] = {"type=dorvel_dvc", host.c_str()};
    if (plugin.openTarget(2, arguments, nullptr) != PELJTAG_SUCCESS) std::abort();
}

constexpr std::uint32_t kLargeShift = 32 << 20;

void yardstickLargeShift(benchmark::State& state) {
    // Declared before the client so that it is destroyed after it; otherwise the join would wait
    // for a connection that is still open.
    Echo echo;
    BareSocket socket(echo.port());
    Bytes packet(kHeaderBytes + 2 * kVectorBytes), answer(kVectorBytes);
    for (auto _ : state) {
        // 32 MiB in vectors of 64 KiB make 512 round trips.
        for (std::uint32_t done = 0; done < kLargeShift; done += kVectorBytes) {
            socket.exchange(packet, answer, kVectorBytes * 8);
        }
    }
}
// Real time counts, because much of the work is done by the server thread or spent waiting for it.
BENCHMARK(yardstickLargeShift)->Unit(benchmark::kMillisecond)->UseRealTime();

void largeShift(benchmark::State& state) {
    Echo echo;
    DVCSocket plugin;
    openAt(plugin, echo.port());
    Bytes data(kLargeShift);
    for (auto _ : state) {
        plugin.shiftChainDR(data.data(), data.data(), nullptr, nullptr, kLargeShift * 8,
                            PELJTAG_RUN_TEST_IDLE, nullptr);
    }
}
BENCHMARK(largeShift)->Unit(benchmark::kMillisecond)->UseRealTime();

// As it goes when an FPGA is configured: one device of three, padded for the others.
void largeWriteToADevice(benchmark::State& state) {
    Echo echo;
    DVCSocket plugin;
    openAt(plugin, echo.port());
    plugin.setDeviceCount(3);
    for (std::uint32_t i = 0; i < 3; ++i) plugin.setIRLength(i, 10);
    const Bytes data(kLargeShift);
    for (auto _ : state) {
        plugin.writeDeviceDR(1, data.data(), nullptr, kLargeShift * 8, PELJTAG_RUN_TEST_IDLE, nullptr);
    }
}
BENCHMARK(largeWriteToADevice)->Unit(benchmark::kMillisecond)->UseRealTime();

// Into Shift-DR, 32 bits, back to Run-Test/Idle.
void yardstickSmallShift(benchmark::State& state) {
    Echo echo;
    BareSocket socket(echo.port());
    Bytes packet(100), answer(10);
    for (auto _ : state) {
        // TMS 1, 0, 0 leads into Shift-DR, the last of the 32 bits leaves it, and 1, 0 leads back:
        // three round trips for one small shift.
        for (const std::uint32_t clocks : {3, 32, 2}) socket.exchange(packet, answer, clocks);
    }
}
BENCHMARK(yardstickSmallShift)->Unit(benchmark::kMicrosecond)->UseRealTime();

void smallShift(benchmark::State& state) {
    Echo echo;
    DVCSocket plugin;
    openAt(plugin, echo.port());
    plugin.lockTarget(0);
    Bytes data(4);
    for (auto _ : state) {
        plugin.shiftChainDR(data.data(), data.data(), nullptr, nullptr, 32, PELJTAG_RUN_TEST_IDLE, nullptr);
    }
}
BENCHMARK(smallShift)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
