/*
 * Checks the design's registers from outside, through scans of a simulated board. One test holds a
 * dialogue of requests and replies with a configured device, the other expects only zeros from an
 * empty one.
 */
#include "tests/board/design/DesignRegisters.h"

#include <gtest/gtest.h>

#include "tests/board/ScanDriver.h"

namespace board {
namespace {

constexpr std::uint64_t kWrite = 1ull << 32, kRead = 2ull << 32, kError = 3ull << 32;

// Scans the second user chain of a 4tlx25.
class Host {
public:
    explicit Host(bool isConfigured)
        : board_({.devices = {*findDeviceType("4tlx25")},
                  .areConfigured = isConfigured,
                  .registers = {.chain = 2}}) {
        driver_.idle(1);
        driver_.scanInstruction(bitsOf(0x3C3, 10));
    }

    std::uint64_t scan(std::uint64_t word) {
        // The lowest bit comes out first, but stoull wants the highest in front.
        const std::string bits = driver_.scanData(bitsOf(word, 45));
        return std::stoull(std::string(bits.rbegin(), bits.rend()), nullptr, 2);
    }

private:
    Board board_;
    ScanDriver driver_{board_};
};

TEST(DesignRegisters, AnswerEachRequestOnceFromTheSecondPollOn) {
    // Word addresses from bit 34 on: 0x40 is byte address 0x100. The order of the rows matters, as
    // the queue empties and the refused write must not use up a signature word.
    constexpr std::uint64_t kQueue = 0x40ull << 34, kSignature = 0x7FCull << 34;
    constexpr std::uint64_t kDialogue[][2] = {
        {kWrite | kQueue | 0xCAFE0001, kWrite},
        {kWrite | kQueue | 2, kWrite},
        {kRead | kQueue, kRead | 0xCAFE0001},
        {kRead | kQueue, kRead | 2},
        {kRead | kQueue, kError},
        {kRead | kSignature, kRead | 0x9E3779B1},
        {kWrite | kSignature, kError},
        {kRead | kSignature, kRead | 0x9E3879B2},
        {kRead | 0x100ull << 34, kError},
        {kError, kError},
    };
    Host host(true);
    for (const auto& [request, reply] : kDialogue) {
        // What this scan returns still belongs to the request before. The zeros after it carry no
        // operation and only poll.
        host.scan(request);
        EXPECT_EQ(host.scan(0), 0u);
        EXPECT_EQ(host.scan(0), reply) << std::hex << request;
        EXPECT_EQ(host.scan(0), reply) << std::hex << request;
    }
}

TEST(DesignRegisters, AreNotThereInAnEmptyDevice) {
    Host host(false);
    // With registers there, the third scan would show the acknowledged read.
    for (const std::uint64_t word : {kRead, std::uint64_t{0}, std::uint64_t{0}})
        EXPECT_EQ(host.scan(word), 0u);
}

}  // namespace
}  // namespace board
