#include <benchmark/benchmark.h>

#include <cstdint>
#include <string>
#include <thread>
#include <vector>

#include "engine/api/PelFpga.h"
#include "tests/support/remote/ServerProgram.h"

// Calls through the client library and the debug server. The yardstick is a peer that does nothing but
// receive as many bytes and answer.
namespace {

constexpr std::size_t kRequest = 52, kAnswer = 30;  // bytes of the smallest call
constexpr std::size_t kConfiguration = 100'000'000;

std::uint32_t session() {
    static ServerProgram server;
    static const std::uint32_t handle = [] {
        ServerProgram::connect(server.port());
        const std::string port = "port=" + std::to_string(server.port());
        const char* const arguments[] = {port.c_str()};
        std::uint32_t created = 0;
        const auto ignore = [](std::uint32_t, std::uint32_t, const char*) {};
        if (PelJtag_session_create(ignore, 1, arguments, &created) != 0) std::exit(1);
        return created;
    }();
    return handle;
}

class Peer {
public:
    explicit Peer(std::size_t request) : request_(request) {}
    ~Peer() {
        near_.close();
        thread_.join();
    }
    void call(const std::vector<std::uint8_t>& bytes) {
        std::uint8_t answer[kAnswer];
        near_.send(bytes.data(), bytes.size(), platform::kNoTimeout);
        near_.receive(answer, sizeof answer, platform::kNoTimeout);
    }

private:
    void serve() {
        std::vector<std::uint8_t> request(request_);
        const std::uint8_t answer[kAnswer] = {};
        platform::Socket far = listener_.accept(platform::kNoTimeout);
        while (far.receive(request.data(), request.size(), platform::kNoTimeout)) {
            far.send(answer, sizeof answer, platform::kNoTimeout);
        }
    }

    std::size_t request_;
    platform::ListeningSocket listener_ =
        platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine);
    platform::Socket near_ = platform::Socket::connect("127.0.0.1", listener_.port(), platform::kNoTimeout);
    std::thread thread_{[this] { serve(); }};
};

void smallCall(benchmark::State& state) {
    const std::uint32_t handle = session();
    std::uint32_t count = 0;
    for (auto _ : state) PelJtag_session_getTargetCount(handle, &count);
}

// Refused for want of a target, which the engine says in a message.
void callWithMessage(benchmark::State& state) {
    const std::uint32_t handle = session();
    for (auto _ : state) PelJtag_target_flush(handle);
}

void configuration(benchmark::State& state) {
    const std::uint32_t handle = session();
    const std::vector<std::uint8_t> data(kConfiguration, 0x55);
    std::uint32_t result = 0;
    for (auto _ : state) {
        PelFpga_configureDevice(handle, 0, "bit", 0, data.data(), kConfiguration, &result, nullptr);
    }
}

void yardstick(benchmark::State& state, std::size_t size) {
    Peer peer(size);
    const std::vector<std::uint8_t> bytes(size, 0x55);
    for (auto _ : state) peer.call(bytes);
}

BENCHMARK_CAPTURE(yardstick, smallCall, kRequest)->UseRealTime();
BENCHMARK(smallCall)->UseRealTime();
BENCHMARK(callWithMessage)->UseRealTime();
BENCHMARK_CAPTURE(yardstick, configuration, kConfiguration)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(configuration)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
