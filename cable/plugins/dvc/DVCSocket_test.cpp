/*
 * Exercises DVCSocket over real loopback connections, mostly against a simulated board that
 * records every clock on TMS, TDI and TDO, and otherwise against scripted peers that misbehave.
 * The tests compare what the plug-in returns with what went over the wires, so a wrong idea of the
 * TAP state or a badly split vector shows up even if the call succeeds. Opening a target already
 * clocks the chain, so tests that compare recordings fetch one first and throw it away. Servers
 * run in threads of their own, and the board is looked at only through the server's
 * betweenExchanges.
 */
#include "cable/plugins/dvc/DVCSocket.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <numeric>
#include <thread>

#include "platform/bytes/BitCopy.h"
#include "tests/board/Server.h"
#include "tests/support/PluginLog.h"

namespace PelPluginInterface {
namespace {

using namespace std::chrono_literals;
using ::testing::Contains;
using ::testing::Not;
using ::testing::Pair;
using Bytes = std::vector<std::uint8_t>;

constexpr std::uint32_t kIdle = PELJTAG_RUN_TEST_IDLE;

// The strings are complete before their pointers are collected, because a later push_back could
// move them and leave the pointers dangling.
std::uint32_t open(PelPlugin& plugin, std::uint16_t port, std::vector<std::string> further = {}) {
    further.push_back("type=dorvel_dvc");
    further.push_back("host=127.0.0.1:" + std::to_string(port));
    std::vector<const char*> arguments;
    for (const std::string& argument : further) arguments.push_back(argument.c_str());
    return plugin.openTarget(static_cast<std::uint32_t>(arguments.size()), arguments.data(), nullptr);
}

// A simulated board with these devices, and a plug-in connected to it that holds the lock.
struct Lab {
    explicit Lab(std::vector<board::DeviceType> devices, const board::VirtualCable::Options& options = {})
        : board({.devices = std::move(devices), .faults = options.faults, .records = true}),
          server(board, 0, options, nullptr) {
        EXPECT_EQ(open(plugin, server.port()), PELJTAG_SUCCESS);
        EXPECT_EQ(plugin.lockTarget(0), PELJTAG_SUCCESS);
    }

    // What went over the wires since the last call.
    board::Recording recording() {
        // The three strings hold one character per clock, so the single index `seen` cuts all of
        // them at the same clock. The pieces are copied before the server goes on, because further
        // exchanges make the originals grow.
        return server.betweenExchanges([this] {
            const board::Recording& all = board.recording();
            const board::Recording latest{all.tms.substr(seen), all.tdi.substr(seen), all.tdo.substr(seen)};
            seen = all.tms.size();
            return latest;
        });
    }

    // The order matters: the log is there before anything can write to it, and the server refers
    // to the board. Destruction runs backwards, so the plug-in disconnects first, while its server
    // still exists.
    tests::PluginLog log;
    board::Board board;
    board::Server server;
    DVCSocket plugin;
    std::size_t seen = 0;
};

// The results are dereferenced unchecked while the program starts, so these names have to be ones
// that findDeviceType knows.
const board::DeviceType kTornel4 = *board::findDeviceType("4tlx25");
const board::DeviceType kTornel6 = *board::findDeviceType("6tlx240t");
const board::DeviceType kWithoutCode = *board::findDeviceType("plain");

TEST(VirtualCable, FindsAndReachesTheDevicesOfTheBoard) {
    for (const std::vector<board::DeviceType>& devices :
         {std::vector{kTornel4}, {kTornel6, kTornel4}, {kTornel4, kWithoutCode, kTornel6}}) {
        Lab lab(devices);
        ASSERT_EQ(lab.plugin.scanJTAGChain(), PELJTAG_SUCCESS);
        ASSERT_EQ(lab.plugin.getDeviceCount(), devices.size());
        // All lengths are set before the first instruction goes out, since a shift to one device
        // has to be padded by the instruction lengths of the others.
        for (std::uint32_t i = 0; i < devices.size(); ++i)
            lab.plugin.setIRLength(i, devices[i].instructionLength);
        for (std::uint32_t i = 0; i < devices.size(); ++i) {
            EXPECT_EQ(lab.plugin.getDeviceID(i), devices[i].idcode);
            // Only as many low bits as the instruction is long are sent: 1111001001 for ten bits,
            // 1001 for four.
            Bytes instruction{0xC9, 0xFF}, idcode(4);  // IDCODE; BYPASS where there is none
            EXPECT_EQ(lab.plugin.writeDeviceIR(i, instruction.data(), nullptr, devices[i].instructionLength,
                                               kIdle, nullptr),
                      0u);
            EXPECT_EQ(lab.plugin.readDeviceDR(i, false, idcode.data(), nullptr, 32, kIdle, nullptr), 0u);
            EXPECT_EQ(idcode[0] | idcode[1] << 8 | idcode[2] << 16 | idcode[3] << 24,
                      static_cast<int>(devices[i].idcode));
        }
    }
}

TEST(VirtualCable, ReachesEveryStateFromEveryState) {
    Lab lab({kTornel4});
    for (std::uint32_t from = 0; from < PELJTAG_STATE_SIZE; ++from) {
        for (std::uint32_t to = 0; to < PELJTAG_STATE_SIZE; ++to) {
            lab.plugin.navigateTAP(from, 0);
            EXPECT_EQ(lab.plugin.navigateTAP(to, 0), PELJTAG_SUCCESS);
            // Asks the board and not the plug-in, which could be wrong about its own state. The
            // comparison relies on both numbering the TAP states alike.
            EXPECT_EQ(
                lab.server.betweenExchanges([&] { return static_cast<std::uint32_t>(lab.board.state()); }),
                to);
        }
    }
    // The count of states is the first number that stands for none, so it has to be refused.
    EXPECT_NE(lab.plugin.navigateTAP(PELJTAG_STATE_SIZE, 0), PELJTAG_SUCCESS);
}

TEST(VirtualCable, ClocksInTheStateItNavigatesTo) {
    Lab lab({kTornel4}, {.vectorBytes = 32});
    lab.recording();
    lab.plugin.navigateTAP(PELJTAG_PAUSE_DR, 1000);
    // From Run-Test/Idle, 1010 passes Select-DR, Capture-DR and Exit1-DR to reach Pause-DR, where
    // TMS stays 0. The 1000 clocks do not fit one 32-byte vector, and the seams between exchanges
    // must not show.
    EXPECT_EQ(lab.recording().tms, "1010" + std::string(1000, '0'));
    lab.plugin.navigateTAP(PELJTAG_TEST_LOGIC_RESET, 1000);
    // Five ones lead from Pause-DR to Test-Logic-Reset by way of Exit2-DR, Update-DR, Select-DR
    // and Select-IR; 1000 more keep it there.
    EXPECT_EQ(lab.recording().tms, std::string(1005, '1'));
    EXPECT_EQ(lab.plugin.navigateTAP(PELJTAG_SELECT_DR_SCAN, 3), PELJTAG_INVALID_ARGUMENT)
        << "no clock stays there";
    // The refusal must come before the first clock, or the TAP would have moved although the call
    // failed.
    EXPECT_EQ(lab.recording().tms, "");
}

TEST(VirtualCable, GivesUpEndlessClocksWhenTheEngineSaysSo) {
    Lab lab({kTornel4}, {.vectorBytes = 65536});
    // With a limit this large the packet size no longer divides the clocks, so something else has
    // to keep each slice short enough for the work check to be asked.
    ASSERT_EQ(open(lab.plugin, lab.server.port(), {"maxpacketsize=4000000000"}), PELJTAG_SUCCESS);
    ASSERT_EQ(lab.plugin.lockTarget(0), PELJTAG_SUCCESS);
    lab.recording();
    // Static because the work check is a plain function pointer, so its lambda cannot capture
    // anything.
    static int slices;
    slices = 0;
    // Lets two slices pass and refuses from the third on. The counter is not reset in between, so
    // waitTime is refused at its first question.
    PelPlugin_setWorkCheck([] { return ++slices < 3; });
    EXPECT_EQ(lab.plugin.navigateTAP(kIdle, 0xFFFFFFFF), PELJTAG_FAILURE);
    EXPECT_EQ(lab.plugin.waitTime(0xFFFFFFFF), PELJTAG_FAILURE);
    // The check is set through a free function and not on this plug-in, so it would still refuse
    // work in later tests if it stayed.
    PelPlugin_setWorkCheck(nullptr);
    // Covers both calls together, and is less than the 524288 bits of a single 65536-byte vector.
    EXPECT_LE(lab.recording().tms.size(), 300'000u);
}

// BYPASS gives the bits back one clock later.
TEST(VirtualCable, ShiftsAnyNumberOfBits) {
    for (const std::uint32_t vectorBytes : {32u, 2048u}) {
        Lab lab({kTornel4}, {.vectorBytes = vectorBytes});
        Bytes instruction{0xFF, 0xFF}, data(5000);
        std::iota(data.begin(), data.end(), std::uint8_t{0x35});
        lab.plugin.shiftChainIR(instruction.data(), nullptr, nullptr, nullptr, 10, kIdle, nullptr);
        // 223 to 225 lie around the 224 clocks that a 32-byte limit leaves once four bytes are
        // taken off; 40000 bits use all of the data and need several exchanges at either size.
        for (const std::uint32_t bits : {1u, 2u, 8u, 20u, 223u, 224u, 225u, 40000u}) {
            Bytes sent(data.begin(), data.begin() + static_cast<std::ptrdiff_t>(platform::bytesOfBits(bits)));
            Bytes received(sent.size()), expected(sent.size());
            const Bytes before = sent;
            // The first bit out is the 0 that BYPASS captures, and the last bit sent never comes
            // back. With 8 bits, 0x35 returns as 0x6A. For a single bit nothing is copied and 0 is
            // expected.
            platform::copyBits(expected.data(), 1, sent.data(), 0, bits - 1);
            lab.recording();
            ASSERT_EQ(
                lab.plugin.shiftChainDR(sent.data(), received.data(), nullptr, nullptr, bits, kIdle, nullptr),
                0u);
            EXPECT_EQ(received, expected) << bits;
            // 100 enters Shift-DR, the last data bit goes out with TMS 1, and 10 returns through
            // Update-DR to Run-Test/Idle. A single bit gives 100110.
            EXPECT_EQ(lab.recording().tms, "100" + std::string(bits - 1, '0') + "1" + "10");
            ASSERT_EQ(lab.plugin.writeChainDR(sent.data(), nullptr, bits, kIdle, nullptr), 0u);
            EXPECT_EQ(sent, before) << "a write leaves the caller's bits alone";
        }
    }
}

TEST(VirtualCable, ShiftsThirtyTwoMegabytes) {
    board::Board board({.devices = {kTornel4}});
    const board::Server server(board, 0, {.vectorBytes = 65536}, nullptr);
    DVCSocket plugin;
    ASSERT_EQ(open(plugin, server.port()), PELJTAG_SUCCESS);
    constexpr std::uint32_t kBytes = 32 << 20;
    Bytes instruction{0xFF, 0xFF}, data(kBytes), expected(kBytes);
    // Bits 24 to 31 of the product vary without a short period, so a vector that is lost, repeated
    // or misplaced changes the result.
    for (std::size_t i = 0; i < kBytes; ++i) data[i] = static_cast<std::uint8_t>(i * 0x9E3779B1u >> 24);
    // Has to be worked out before the shift, which writes its answer over the data.
    platform::copyBits(expected.data(), 1, data.data(), 0, kBytes * 8 - 1);
    plugin.shiftChainIR(instruction.data(), nullptr, nullptr, nullptr, 10, kIdle, nullptr);
    ASSERT_EQ(plugin.shiftChainDR(data.data(), data.data(), nullptr, nullptr, kBytes * 8, kIdle, nullptr),
              0u);
    // A plain comparison keeps a failure from printing 32 MiB.
    EXPECT_TRUE(data == expected);
}

// Of a shift that takes several exchanges.
TEST(VirtualCable, TellsHowFarAShiftIsAndStopsOnRequest) {
    // Static for the sake of the callback, which is a function pointer and cannot capture.
    static std::vector<std::uint32_t> reached;
    static std::uint32_t stopAt;
    const PelPluginProgress progress{
        0, [](std::uint32_t, std::uint32_t total, std::uint32_t done, std::uint32_t) {
            // The total counts the caller's bits and leaves out the one that pads for the other
            // device.
            EXPECT_EQ(total, 600000u);
            reached.push_back(done);
            // A 1 lets the shift go on and a 0 stops it. With stopAt at 600000 the first 0 comes
            // when all bits are through, so that run is complete.
            return std::uint32_t{done < stopAt};
        }};
    const Bytes bits(600000 / 8, 0x5A);
    // Either end of the chain, because the padding comes before the data for one device and after
    // it for the other.
    for (const std::uint32_t device : {0, 1}) {
        Lab lab({kTornel4, kTornel6});
        ASSERT_EQ(lab.plugin.scanJTAGChain(), 0u);
        for (const std::uint32_t i : {0, 1}) lab.plugin.setIRLength(i, 10);
        for (const std::uint32_t stop : {600000, 100000}) {
            reached.clear();
            stopAt = stop;
            // A write that is stopped still counts as a success, and it has to leave the TAP in
            // the requested state, which is checked both in the plug-in and on the board.
            EXPECT_EQ(lab.plugin.writeDeviceDR(device, bits.data(), nullptr, 600000, kIdle, &progress), 0u);
            EXPECT_EQ(lab.plugin.getTAPState(), kIdle);
            EXPECT_EQ(lab.server.betweenExchanges([&] { return lab.board.state(); }),
                      board::TapState::RunTestIdle);
            EXPECT_EQ(reached.front(), 0u);
            EXPECT_TRUE(std::ranges::is_sorted(reached));
            // The first report at or beyond 100000 ends the shift, so the last one tells how
            // coarse the steps are: it may overshoot by less than 30000 bits.
            EXPECT_TRUE(stop == 600000 ? reached.back() == 600000 : reached.back() < 130000)
                << reached.back();
        }
        // Looks at the stopped run, so at least six reports came within its first 130000 bits.
        EXPECT_GT(reached.size(), 5u);
        Bytes read(bits.size());
        // stopAt is still 100000, so this read is cut short as well. Unlike a write it must fail,
        // because the caller would otherwise take the unfilled buffer for data.
        EXPECT_EQ(lab.plugin.readDeviceDR(device, false, read.data(), nullptr, 600000, kIdle, &progress),
                  PELJTAG_FAILURE)
            << "bits are missing";
        EXPECT_EQ(lab.plugin.getTAPState(), kIdle);
    }
}

TEST(VirtualCable, ContinuesAShiftThatStaysInItsState) {
    Lab lab({kTornel4});
    Bytes data{0xA5, 0x5A, 0x0F};
    lab.recording();
    // Ending in Shift-DR means that even the last bit goes out with TMS 0, so the next call needs
    // no clocks to get there and its four bits follow directly.
    lab.plugin.writeChainDR(data.data(), nullptr, 20, PELJTAG_SHIFT_DR, nullptr);
    lab.plugin.writeChainDR(data.data(), nullptr, 4, PELJTAG_EXIT1_DR, nullptr);
    const board::Recording recording = lab.recording();
    EXPECT_EQ(recording.tms, "100" + std::string(20, '0') + "0001");
    // Bits go out lowest first: 0xA5 gives 10100101, of 0x0F only the low four are sent, and the
    // second call starts again with the low half of 0xA5.
    EXPECT_EQ(recording.tdi,
              "000"
              "10100101"
              "01011010"
              "1111"
              "1010");
}

TEST(VirtualCable, SaysGoodbyeToServersThatKnowHow) {
    Lab lab({kTornel4}, {.offersClose = true});
    EXPECT_EQ(lab.plugin.closeTarget(), PELJTAG_SUCCESS);
    EXPECT_THAT(lab.log.lines, Contains("5 result: 1\n"));
    EXPECT_EQ(open(lab.plugin, lab.server.port(), {"maxpacketsize=64", "tckperiod=100"}), PELJTAG_SUCCESS);
    EXPECT_THAT(lab.log.messages, Contains(Pair(1024, "Connected to DVC Version: 1.1\n")));
    EXPECT_THAT(lab.log.messages, Contains(Pair(1024, "Override Max Packet Size: 64\n")));
    EXPECT_THAT(lab.log.messages,
                Contains(Pair(1024, "Requested TCK period: 100\nReceived TCK period: 100\n")));
    Bytes data(200);
    lab.plugin.writeChainDR(data.data(), nullptr, 1000, PELJTAG_SHIFT_DR, nullptr);
    // Of the 64 bytes four are taken off, and 60 bytes hold 480 clocks. The packet is 10 bytes of
    // header and two vectors of 60, together 130.
    EXPECT_THAT(lab.log.lines, Contains("5 shift:480  (sending buflen=130)\n"));
}

// Long shifts to one device go out in parts; the chain must not see a difference.
TEST(VirtualCable, SendsTheSameBitsWhateverTheVectorSize) {
    const Bytes data{0x12, 0x34, 0x56, 0x78, 0x9A, 0xBC, 0xDE, 0xF1, 0x23, 0x45, 0x67,
                     0x89, 0xAB, 0xCD, 0xEF, 0x12, 0x34, 0x56, 0x78, 0x9A, 0xBC, 0xDE,
                     0xF1, 0x23, 0x45, 0x67, 0x89, 0xAB, 0xCD, 0xEF, 0x12, 0x34};
    Lab whole({kTornel4, kWithoutCode, kTornel6});
    // 253 bits do not fit the 224 clocks that a 32-byte limit leaves, so this chain gets its
    // shifts in pieces while the other gets larger vectors.
    Lab parts({kTornel4, kWithoutCode, kTornel6}, {.vectorBytes = 32});
    for (std::uint32_t device = 0; device < 3; ++device) {
        Bytes answers[2][2];
        board::Recording recordings[2];
        for (Lab* lab : {&whole, &parts}) {
            const int which = lab == &parts;
            lab->plugin.setDeviceCount(3);
            for (std::uint32_t i = 0; i < 3; ++i) lab->plugin.setIRLength(i, i == 1 ? 4 : 10);
            lab->recording();
            // The buffers start as copies of the data, so the three bits beyond the 253rd hold the
            // same values in both runs before the answers are compared.
            Bytes& shifted = answers[which][0] = data;
            Bytes& read = answers[which][1] = data;
            EXPECT_EQ(lab->plugin.writeDeviceDR(device, data.data(), nullptr, 253, kIdle, nullptr), 0u);
            EXPECT_EQ(lab->plugin.shiftDeviceDR(device, data.data(), shifted.data(), nullptr, nullptr, 253,
                                                kIdle, nullptr),
                      0u);
            // The first read stays in Shift-DR and the second continues from there, so both ways
            // of ending a split shift are covered.
            for (const std::uint32_t exitState : {PELJTAG_SHIFT_DR, PELJTAG_RUN_TEST_IDLE}) {
                EXPECT_EQ(
                    lab->plugin.readDeviceDR(device, false, read.data(), nullptr, 253, exitState, nullptr),
                    0u);
            }
            // Taken once for each device, and both labs go through the same calls in the same
            // order, so the two recordings start from the same TAP state.
            recordings[which] = lab->recording();
        }
        EXPECT_EQ(answers[0][0], answers[1][0]);
        EXPECT_EQ(answers[0][1], answers[1][1]);
        EXPECT_EQ(recordings[0].tms, recordings[1].tms);
        EXPECT_EQ(recordings[0].tdi, recordings[1].tdi);
    }
}

// Runs `misbehave` on each connection that comes, one after the other.
class Peer {
public:
    explicit Peer(std::function<void(platform::Socket&)> misbehave)
        : thread_([this, misbehave](const std::stop_token& stop) {
              while (!stop.stop_requested()) {
                  // The short wait lets the loop notice a stop request. The client closes at the
                  // end of each round, so returning from `misbehave` is how a peer hangs up.
                  platform::Socket client = listener_.accept(50ms);
                  if (client.isOpen()) misbehave(client);
              }
          }) {}
    std::uint16_t port() const { return listener_.port(); }

private:
    // Declared before the thread, which uses it from its first moment until it is joined.
    platform::ListeningSocket listener_ =
        platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine);
    std::jthread thread_;
};

// Keeps the connection open without answering, until the plug-in hangs up or sends nothing for ten
// seconds. Returning earlier would close the socket and turn silence into a disconnect.
void awaitEnd(platform::Socket& client) {
    char rest[1000];
    while (client.receiveSome(rest, sizeof rest, 10s) > 0) {
    }
}

TEST(VirtualCable, FailsInTimeWhenTheServerDoesNotPlayAlong) {
    struct Case {
        const char* name;
        std::string answer;  // to the first request
        bool closes;         // or falls silent
        const char* message;
    };
    // The 500 characters without an end of line must yield a complaint about the text and not
    // about recv(), so reading the line has to stop at some length. The last two cases pass the
    // greeting and fail at the shift that ends the opening.
    const Case cases[] = {
        {"closes at once", "", true, "recv() failed\n"},
        {"silent at once", "", false, "recv() failed\n"},
        {"half a line", "dvc_v1.0:", true, "recv() failed\n"},
        {"no end of line", std::string(500, 'x'), false, "Invalid info string\n"},
        {"no version", "hello\n", false, "Invalid info string\n"},
        {"tiny vectors", "dvc_v1.0:16\n", false,
         "Max packet byte size retrieved from DVC server is too small, requires a size greater or equal to "
         "32\n"},
        {"no vector size", "dvc_v1.0:big\n", false,
         "Max packet byte size retrieved from DVC server is too small, requires a size greater or equal to "
         "32\n"},
        {"no answer to a shift", "dvc_v1.0:99999999999999\n", false, "recv() failed\n"},
        {"half an answer to a shift", "dvc_v1.0:2048\n", true, "recv() failed\n"},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        tests::PluginLog log;
        Peer peer([&](platform::Socket& client) {
            // Exactly the length of "getinfo:", the first request of an opening that checks the
            // version.
            char request[8];
            client.receive(request, sizeof request, 10s);
            client.send(one.answer.data(), one.answer.size(), 10s);
            if (!one.closes) awaitEnd(client);
        });
        // Half a second in place of the default 10 and 60 keeps the silent cases well within the
        // five seconds allowed below.
        DVCSocket plugin({.command = 500ms, .shift = 500ms});
        const auto begin = std::chrono::steady_clock::now();
        EXPECT_EQ(open(plugin, peer.port()), PELJTAG_FAILURE);
        EXPECT_LT(std::chrono::steady_clock::now() - begin, 5s);
        EXPECT_THAT(log.messages, Contains(Pair(256, one.message)));

        board::Board board({.devices = {kTornel4}});
        const board::Server server(board, 0, {}, nullptr);
        EXPECT_EQ(open(plugin, server.port()), PELJTAG_SUCCESS) << "the next open works";
    }
}

TEST(VirtualCable, SaysWhyThereIsNoConnection) {
    // The listener lives only to the end of this statement, so its port was free a moment ago and
    // nobody accepts connections on it.
    const std::uint16_t nobodysPort =
        platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine).port();
    for (const auto& [host, reason] : std::initializer_list<std::pair<std::string, std::string>>{
             {"127.0.0.1:" + std::to_string(nobodysPort), ": Connection refused\n"},
             {"lab:http", " names no port\n"}}) {
        tests::PluginLog log;
        DVCSocket plugin;
        const std::string argument = "host=" + host;
        const char* const arguments[] = {"type=dorvel_dvc", argument.c_str()};
        EXPECT_EQ(plugin.openTarget(2, arguments, nullptr), PELJTAG_FAILURE);
        EXPECT_THAT(log.messages, Contains(Pair(256, "connect(): cannot connect\n")));
        EXPECT_THAT(log.messages, Contains(Pair(256, "Virtual cable: " + host + reason)));
    }
}

TEST(VirtualCable, OutlivesAServerThatLeavesDuringAShift) {
    tests::PluginLog log;
    Peer peer([&](platform::Socket& client) {
        // Without the version check the first packet is a shift of at most 8 clocks: 10 bytes of
        // header and one byte each of TMS and TDI, answered by one byte of TDO.
        char request[12];
        client.receive(request, sizeof request, 10s);
        client.send("\0", 1, 10s);  // the reset at the end of opening
        // Takes the start of the write and returns without an answer, which closes the connection
        // in the middle of the shift.
        client.receive(request, sizeof request, 10s);
    });
    DVCSocket plugin({.command = 500ms, .shift = 500ms});
    ASSERT_EQ(open(plugin, peer.port(), {"disableversioncheck=true"}), PELJTAG_SUCCESS);
    Bytes data(100);
    EXPECT_EQ(plugin.writeChainDR(data.data(), nullptr, 800, kIdle, nullptr), PELJTAG_FAILURE);
    // Starts at 1 so that the 0 expected below can only come from the call, which itself succeeds:
    // a lost connection is an answer and not an error.
    std::uint32_t connected = 1;
    EXPECT_EQ(plugin.isConnected(&connected), PELJTAG_SUCCESS);
    EXPECT_EQ(connected, 0u);
    EXPECT_EQ(open(plugin, peer.port(), {"disableversioncheck=true"}), PELJTAG_SUCCESS);
}

TEST(VirtualCable, IsNotConnectedOnceItsServerHasLeft) {
    tests::PluginLog log;
    board::Board board({.devices = {kTornel4}});
    // Optional, so that the server can be ended while the board and the plug-in live on.
    std::optional<board::Server> server(std::in_place, board, 0, board::VirtualCable::Options{}, nullptr);
    DVCSocket plugin;
    ASSERT_EQ(open(plugin, server->port()), PELJTAG_SUCCESS);
    std::uint32_t connected = 0;
    EXPECT_EQ(plugin.isConnected(&connected) + connected, 1u);
    // No shift follows that could run into the closed connection, so isConnected has to find out
    // by itself.
    server.reset();
    EXPECT_EQ(plugin.isConnected(&connected) + connected, 0u);
}

TEST(VirtualCable, TakesRepliesInSingleBytes) {
    // One receive may bring less than was asked for, so the plug-in has to keep collecting until
    // the reply is whole.
    Lab lab({kTornel4}, {.faults = {.repliesInSingleBytes = true}});
    EXPECT_EQ(lab.plugin.scanJTAGChain(), PELJTAG_SUCCESS);
    EXPECT_EQ(lab.plugin.getDeviceID(0), kTornel4.idcode);
}

TEST(DVCHost, TakesWhatIsNamed) {
    struct Case {
        const char* text;
        const char* name;
        int port;
    };
    // A missing name becomes localhost and a missing port 2540, each independently of the other; a
    // colon with nothing behind it counts as no port.
    for (const Case& one : {Case{"", "localhost", 2540},
                            {"lab", "lab", 2540},
                            {"lab:2542", "lab", 2542},
                            {"lab:", "lab", 2540},
                            {":9", "localhost", 9}}) {
        const auto host = DVCHost::parse(one.text);
        ASSERT_TRUE(host) << one.text;
        EXPECT_EQ(host->name, one.name);
        EXPECT_EQ(host->port, one.port);
    }
    // Port numbers end at 65535, and a number out of range is refused instead of being cut to 16
    // bits. Service names are not looked up.
    EXPECT_FALSE(DVCHost::parse("lab:70000"));
    EXPECT_FALSE(DVCHost::parse("lab:http"));
}

}  // namespace
}  // namespace PelPluginInterface
