/*
 * Tests the server through real loopback connections, with a fresh board, server and socket in
 * each Client. The requests are raw protocol bytes, and the tests compare the replies byte by
 * byte, then look at hang-ups and at faults switched on by purpose.
 */
#include "tests/board/Server.h"

#include <gtest/gtest.h>

#include <string>

namespace board {
namespace {

constexpr platform::Timeout kPatience = std::chrono::seconds(10);

// A client of one board with one device.
struct Client {
    explicit Client(const VirtualCable::Options& options = {})
        : board({.devices = {*findDeviceType("4tlx25")}, .faults = options.faults}),
          server(board, 0, options, nullptr),
          socket(platform::Socket::connect("127.0.0.1", server.port(), kPatience)) {}

    // What comes back for these bytes, as much as fits `answer`.
    bool ask(const std::string& request, std::string& answer) {
        // Receives exactly as many bytes as `answer` already holds, so callers size it to the
        // reply they expect.
        return socket.send(request.data(), request.size(), kPatience) &&
               socket.receive(answer.data(), answer.size(), kPatience);
    }

    // The order matters: the server refers to the board and must be destroyed before it, and the
    // socket needs the server's port.
    Board board;
    Server server;
    platform::Socket socket;
};

std::string shiftRequest(std::uint32_t clocks, const std::string& tms, const std::string& tdi) {
    std::string request = "shift:....";
    // Writes the count over the four dots, low byte first: 37 becomes 25 00 00 00 in hexadecimal.
    for (int i = 0; i < 4; ++i) request[6 + i] = static_cast<char>(clocks >> 8 * i);
    return request + tms + tdi;
}

// From Test-Logic-Reset through the 32 bits of the identification code, and one more.
const std::string kReadIdcode = shiftRequest(37, std::string("\x02\0\0\0\0", 5), std::string(5, '\xFF'));

TEST(Server, SpeaksTheVirtualCableProtocol) {
    Client client;
    std::string info(19, '.'), period(4, '.'), tdo(5, '.'), closed(1, '.');
    ASSERT_TRUE(client.ask("getinfo:", info));
    EXPECT_EQ(info, "simboard_v1.0:2048\n");
    ASSERT_TRUE(client.ask(std::string("settck:\x64\0\0\0", 11), period));
    EXPECT_EQ(period, std::string("\x64\0\0\0", 4));
    // The code lies four bits up in the reply: its lowest digit 1 above four ones gives 0x1F, and
    // its highest digit 2 below the extra bit gives 0x12.
    ASSERT_TRUE(client.ask(kReadIdcode, tdo));
    // Four clocks until Shift-DR with TDO high, then 0x21619321, then the one that was shifted in.
    EXPECT_EQ(tdo, "\x1F\x32\x19\x16\x12");
    ASSERT_TRUE(client.ask("close:", closed));
    EXPECT_EQ(closed, std::string(1, '\0'));
    // TMS was low to the end, so the scan is still open; the close command does not move the port.
    EXPECT_EQ(client.server.betweenExchanges([&] { return client.board.state(); }), TapState::ShiftDr);
}

TEST(Server, TakesTheNextClientWhenOneLeft) {
    Client client({.vectorBytes = 64, .offersClose = true});
    client.socket.close();
    client.socket = platform::Socket::connect("127.0.0.1", client.server.port(), kPatience);
    std::string info(17, '.'), closed(1, '.');
    ASSERT_TRUE(client.ask("getinfo:", info));
    EXPECT_EQ(info, "simboard_v1.1:64\n");
    ASSERT_TRUE(client.ask("close:", closed));
    EXPECT_EQ(closed, "\x01");
}

TEST(Server, HangsUpOnWhatIsNoRequest) {
    // 8 * 2048 + 1 clocks need 2049 bytes, one more than offered. 0xFFFFFFFF would wrap around if
    // it were rounded up to bytes in 32 bits.
    for (const std::string& request :
         {std::string("GET / HTTP/1.1\r\n"), std::string("opened:"), shiftRequest(8 * 2048 + 1, "", ""),
          shiftRequest(0xFFFFFFFF, "", "")}) {
        Client client;
        std::string answer(1, '.');
        EXPECT_FALSE(client.ask(request, answer)) << request;
        // A timeout would mean that the server went on waiting instead of hanging up.
        EXPECT_NE(client.socket.error(), ETIMEDOUT);
    }
}

TEST(Server, CanFailOnPurpose) {
    std::string tdo(5, '.'), info(16, '.');
    Client slow({.faults = {.repliesInSingleBytes = true}});
    ASSERT_TRUE(slow.ask(kReadIdcode, tdo));
    EXPECT_EQ(tdo, "\x1F\x32\x19\x16\x12");

    Client rude({.faults = {.closesInMidReply = true}});
    ASSERT_TRUE(rude.socket.send(kReadIdcode.data(), kReadIdcode.size(), kPatience));
    // Half of the five-byte reply, rounded down, is two bytes; after these the connection must end
    // without an error.
    ASSERT_TRUE(rude.socket.receive(tdo.data(), 2, kPatience));
    EXPECT_FALSE(rude.socket.receive(tdo.data(), 1, kPatience));
    EXPECT_EQ(rude.socket.error(), 0);

    Client tiny({.faults = {.tinyVectors = true}});
    // Only 16 characters are asked for, so the newline of the reply stays unread.
    ASSERT_TRUE(tiny.ask("getinfo:", info));
    EXPECT_EQ(info, "simboard_v1.0:16");
}

}  // namespace
}  // namespace board
