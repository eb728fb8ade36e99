/*
 * Sends an answer too large to be taken at once to a client on the same machine and checks that
 * the kept rest is released after delivery.
 */
#include "remote/server/ClientConnection.h"

#include <gtest/gtest.h>

#include <array>
#include <future>

namespace {

using std::chrono_literals::operator""s;

TEST(ClientConnection, KeepsNoMemoryForAnswersThatWereTaken) {
    constexpr std::size_t kLarge = 20'000'000;
    auto listener = platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine);
    platform::Socket client = platform::Socket::connect("localhost", listener.port(), 10s);
    ClientConnection connection(listener.accept(10s));

    std::vector<std::uint8_t> answer(kLarge);
    connection.send(std::array{std::span<const std::uint8_t>(answer)});
    EXPECT_GT(connection.unsent(), 0u);
    // The client may read into the same buffer, since the connection has its own copy of the
    // unsent bytes.
    auto taking = std::async(std::launch::async, [&] { return client.receive(answer.data(), kLarge, 10s); });
    while (connection.unsent() > 0 && !connection.hasFailed()) connection.sendRest();
    EXPECT_TRUE(taking.get());
    EXPECT_EQ(connection.memory(), 0u);
}

}  // namespace
