#include "platform/network/Socket.h"

#include <gtest/gtest.h>
#include <net/if.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

#include <cerrno>
#include <fstream>
#include <future>
#include <numeric>
#include <thread>
#include <vector>

namespace platform {
namespace {

using namespace std::chrono_literals;

constexpr Timeout kPatience = 10s;

// Both ends of one connection.
struct Pair {
    Pair() : listener(ListeningSocket::open(0, ListeningSocket::Peers::ThisMachine)) {
        near = Socket::connect("localhost", listener.port(), kPatience);
        far = listener.accept(kPatience);
    }
    ListeningSocket listener;
    Socket near;
    Socket far;
};

TEST(Socket, CarriesManyBytesInOneCallEachWay) {
    Pair pair;
    ASSERT_TRUE(pair.near.isOpen() && pair.far.isOpen());
    std::vector<std::uint8_t> sent(10'000'000), received(sent.size());
    std::iota(sent.begin(), sent.end(), std::uint8_t{1});
    auto peer = std::async(std::launch::async,
                           [&] { return pair.far.receive(received.data(), received.size(), kPatience); });
    const std::span all(sent);
    EXPECT_TRUE(
        pair.near.send({all.first(3), {}, all.subspan(3, 5'000'000), all.subspan(5'000'003)}, kPatience));
    EXPECT_TRUE(peer.get());
    EXPECT_TRUE(sent == received);
}

TEST(Socket, TellsAPeerThatClosedFromOneThatIsSilent) {
    Pair pair;
    std::uint8_t bytes[4];
    EXPECT_FALSE(pair.near.receive(bytes, sizeof bytes, 20ms));
    EXPECT_EQ(pair.near.error(), ETIMEDOUT);
    ASSERT_TRUE(pair.far.send("ab", 2, kPatience));
    pair.far.close();
    EXPECT_FALSE(pair.near.receive(bytes, sizeof bytes, kPatience)) << "only half of it came";
    EXPECT_EQ(pair.near.error(), 0);
    EXPECT_EQ(pair.near.receiveSome(bytes, sizeof bytes, kPatience), 0u);
}

TEST(Socket, SurvivesSendingToAPeerThatIsGone) {
    Pair pair;
    pair.far.close();
    const std::vector<std::uint8_t> bytes(1'000'000);
    while (pair.near.send(bytes.data(), bytes.size(), kPatience)) {
    }
    EXPECT_TRUE(pair.near.error() == EPIPE || pair.near.error() == ECONNRESET) << pair.near.error();
}

TEST(Socket, EndsAWaitThatIsNoLongerWanted) {
    for (const bool isSilent : {true, false}) {
        Pair pair;
        static int questions;
        questions = 0;
        pair.near =
            Socket::connect("localhost", pair.listener.port(), kPatience, [] { return ++questions < 3; });
        pair.far = pair.listener.accept(kPatience);
        std::jthread dripping([&](std::stop_token stop) {
            while (!isSilent && !stop.stop_requested() && pair.far.send("x", 1, kPatience)) {
                std::this_thread::sleep_for(1ms);
            }
        });
        std::vector<std::uint8_t> bytes(1'000'000);
        EXPECT_FALSE(pair.near.receive(bytes.data(), bytes.size(), kNoTimeout));
        EXPECT_EQ(pair.near.error(), ECANCELED);
        EXPECT_EQ(questions, 3);
    }
}

TEST(Socket, LimitsTheWholeCallNotEachPiece) {
    Pair pair;
    std::jthread dripping([&](std::stop_token stop) {
        while (!stop.stop_requested() && pair.far.send("x", 1, kPatience)) std::this_thread::sleep_for(10ms);
    });
    std::vector<std::uint8_t> bytes(1000);
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_FALSE(pair.near.receive(bytes.data(), bytes.size(), 100ms));
    EXPECT_EQ(pair.near.error(), ETIMEDOUT);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 5s);

    pair.near.shutdown();
    dripping.request_stop();
}

TEST(Socket, FailsWithAReason) {
    const std::uint16_t unused = ListeningSocket::open(0, ListeningSocket::Peers::ThisMachine).port();
    const Socket refused = Socket::connect("127.0.0.1", unused, kPatience);
    EXPECT_FALSE(refused.isOpen());
    EXPECT_EQ(refused.error(), ECONNREFUSED);
    EXPECT_FALSE(Socket::connect("no such host", 1, kPatience).isOpen());
    Socket closed;
    std::uint8_t byte;
    EXPECT_FALSE(closed.receive(&byte, 1, kNoTimeout));
    EXPECT_FALSE(closed.send(&byte, 1, kNoTimeout));
}

// In a network of its own, where the system has only these two ports for callers.
bool staysUnconnectedWhereNobodyListens() {
    constexpr std::uint16_t kPort = 50002;
    const bool isAlone = ::unshare(CLONE_NEWNET) == 0 || ::unshare(CLONE_NEWUSER | CLONE_NEWNET) == 0;
    if (!isAlone) return true;  // what follows would change the machine's own network
    ifreq loopback{"lo", {}};
    loopback.ifr_flags = IFF_UP | IFF_LOOPBACK | IFF_RUNNING;
    ::ioctl(Descriptor(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0)).number(), SIOCSIFFLAGS, &loopback);
    std::ofstream("/proc/sys/net/ipv4/ip_local_port_range") << "50002 50003";
    for (int i = 0; i < 50; ++i) {
        if (Socket::connect("127.0.0.1", kPort, kPatience).error() != ECONNREFUSED) return false;
    }
    return ListeningSocket::open(kPort, ListeningSocket::Peers::ThisMachine).isOpen();
}

TEST(Socket, IsNeverConnectedToItself) {
    EXPECT_EXIT(std::exit(staysUnconnectedWhereNobodyListens() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(Socket, SendsNoMoreThanThereIsRoomFor) {
    Pair pair;
    const std::vector<std::uint8_t> bytes(1'000'000, 7);
    std::size_t sent = 0, taken = 1;
    while (taken > 0) {
        ASSERT_TRUE(pair.near.sendSome(bytes, &taken));
        sent += taken;
    }
    std::vector<std::uint8_t> received(sent);
    EXPECT_TRUE(pair.far.receive(received.data(), received.size(), kPatience));
    EXPECT_EQ(received.back(), 7);
    pair.far.close();
    while (pair.near.sendSome(bytes, &taken)) {
    }
    EXPECT_NE(pair.near.error(), 0);
}

TEST(Socket, EndsWhenItsPeerTakesNothing) {
    Pair pair;
    pair.near.limitUntaken(100ms);
    const std::vector<std::uint8_t> bytes(50'000'000);
    EXPECT_FALSE(pair.near.send(bytes.data(), bytes.size(), kPatience));
    std::size_t taken = 0;
    EXPECT_FALSE(pair.near.sendSome(bytes, &taken)) << "still waits";
}

TEST(Socket, HoldsNoSmallPacketBack) {
    const Pair pair;
    for (const Socket* const end : {&pair.near, &pair.far}) {
        int noDelay = 0;
        socklen_t size = sizeof noDelay;
        ASSERT_EQ(::getsockopt(end->descriptor(), IPPROTO_TCP, TCP_NODELAY, &noDelay, &size), 0);
        EXPECT_EQ(noDelay, 1);
    }
}

TEST(Socket, KnowsItsPeer) {
    Pair pair;
    EXPECT_EQ(pair.near.peer().port, pair.listener.port());
    EXPECT_EQ(pair.far.peer().host, "127.0.0.1");
    EXPECT_TRUE(pair.far.peer().isThisMachine);
    EXPECT_FALSE(Socket().peer().isThisMachine);
}

TEST(ListeningSocket, RefusesATakenPortAndGivesUpInTime) {
    ListeningSocket first = ListeningSocket::open(0, ListeningSocket::Peers::ThisMachine);
    EXPECT_EQ(ListeningSocket::open(first.port(), ListeningSocket::Peers::ThisMachine).error(), EADDRINUSE);
    EXPECT_EQ(first.accept(10ms).error(), ETIMEDOUT);
}

}  // namespace
}  // namespace platform
