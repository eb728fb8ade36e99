/*
 * Checks the client against a scripted server on the loopback address, byte for byte in both
 * directions. Each row of kExchanges holds a client call, the exact request it should cause and
 * the reply that the server gives. One test plays the whole replies, the next plays every shorter
 * beginning of them, and the last picks rows by name to answer with impossible lengths or silence.
 * A row's function has to return true only when the full reply came through, because the tests of
 * bad replies rely on it to return false.
 */
#include "cable/comm/server/CableServerClient.h"

#include <gmock/gmock.h>

#include "cable/support/ErrorCode.h"
#include "cable/support/host/PortResource.h"
#include "tests/support/TestConsole.h"
#include "tests/support/cables/ScriptedServer.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;
using namespace std::chrono_literals;
using namespace std::string_literals;
using Client = CableServerClient;

// The four bytes as they lie in memory: on a little-endian machine, 9 becomes 09 00 00 00.
std::string number(std::int32_t value) { return {reinterpret_cast<const char*>(&value), sizeof value}; }
// The length goes first and no terminator follows, so text("LPT") is seven bytes.
std::string text(const std::string& value) { return number(static_cast<std::int32_t>(value.size())) + value; }

// The suffix s keeps the zero byte; as a plain literal, "\0" would make an empty string. kMode
// stands right after the opcode in the rows that don't call connect() first, and is absent from
// those that do.
const std::string kYes = "\x01", kNo = "\0"s, kMode = "\0"s;
// Four different values, so that a request shows which array, and which offset into it, each byte
// came from.
constexpr std::uint8_t kBytes[] = {0xA1, 0xB2, 0xC3, 0xD4};

struct Exchange {
    const char* what;
    // Whether it succeeds and brings what the reply says.
    bool (*ask)(Client& client);
    // Compared with everything that the server heard, so a surplus byte fails as well as a missing
    // one.
    std::string request;
    // Rows without a reply of their own expect a single true byte, which is the whole answer to
    // operations that only succeed or fail.
    std::string reply = kYes;
};

bool describesCable(Client& client) {
    CableInfo info;
    // The reply in the table has an empty alias, and "kept" must survive it: an empty text doesn't
    // overwrite the alias that was set before.
    info.setAlias("kept");
    return client.getInfo(info) &&
           Port::formatted("%s %d %d %s %d %s %s %s", info.getPortName(), info.getPortNumber(),
                           info.getPortSpeed(), info.getCableName(), info.getFlags(), info.getESN(),
                           info.getAlias(),
                           info.getServerName()) == "USB2 1 750000 Vantor USB 9 123 kept far";
}

bool listsPorts(Client& client) {
    std::list<PortResource*> ports;
    const bool isListed = client.getPortResources("LPT", ports);
    // The entries are put into text before deletePortResources() disposes of them below.
    std::string all;
    for (const PortResource* port : ports) {
        all += Port::formatted("%s/%s/%d/%d/%d/%d", port->getPortDisplayName(), port->getPortName(),
                               port->getBaseStartAddress(), port->getBaseEndAddress(),
                               port->getEcpStartAddress(), port->getEcpEndAddress());
    }
    // A failed call must leave no entries behind, even when the reply was cut in the middle of
    // one.
    EXPECT_EQ(ports.empty(), !isListed);
    // Deleting comes first in the condition, so that it happens whether or not the text matches.
    return client.deletePortResources(ports) && all == "/LPT1/1/2/-1/4";
}

bool listsSpeeds(Client& client) {
    // The 7 must be gone afterwards: the reply's 5 and 3 replace what the list held, they aren't
    // added to it.
    std::list<int> speeds{7};
    return client.getSpeedTable(speeds, 9) && speeds == std::list{5, 3};
}

// Those that begin with connect() use the connection that there is; the others make their own.
const Exchange kExchanges[] = {
    {"check", [](Client& client) { return client.checkServer(); }, "p" + kMode},
    {"lock", [](Client& client) { return client.lock(); }, "\x01" + kMode + number(1) + number(0)},
    {"unlock", [](Client& client) { return client.connect() && client.unlock(); }, "\x02"},
    {"open", [](Client& client) { return client.setCable("USB2", 0, -1, MODE_BS, false, nullptr, true); },
     "\x03" + kMode + text("USB2") + number(0) + number(-1) + number(0) + kNo},
    {"close", [](Client& client) { return client.close(true), client.hasAnswered(); }, "\x04" + kMode + kYes},
    {"description", describesCable, "\x05" + kMode,
     kYes + text("USB2") + number(1) + number(750000) + text("Vantor USB") + number(9) + text("123") +
         text("") + text("far")},
    {"option", [](Client& client) { return client.connect() && client.setCableOption("power", "true"); },
     "\x06" + text("power") + text("true")},
    {"serial number", [](Client& client) { return client.setCableOption("ESN", ""); },
     "\x06" + kMode + text("ESN") + text("")},
    {"long option",
     [](Client& client) { return client.connect() && client.getCableOption("k") == std::string(31, 'v'); },
     "\x07" + text("k"), text(std::string(40, 'v'))},
    {"unknown option",
     [](Client& client) {
         // An empty text comes back as "not_supported". That value alone wouldn't show whether the
         // server replied, so hasAnswered() makes the row fail when the reply is cut.
         return client.connect() && client.getCableOption("k") == "not_supported"s && client.hasAnswered();
     },
     "\x07" + text("k"), text("")},
    {"speed", [](Client& client) { return client.connect() && client.setCableSpeed(5) == 6; },
     "\x08" + number(5), number(6)},
    {"ports", listsPorts, "\x0B" + kMode + text("LPT"),
     kYes + number(1) + text("") + text("LPT1") + number(1) + number(2) + number(-1) + number(4)},
    {"speeds", listsSpeeds, "\x0C" + kMode + number(9), kYes + number(2) + number(5) + number(3)},
    {"diagnostics", [](Client& client) { return client.connect() && client.runDiagnostics(); }, "\x10"},
    {"connection", [](Client& client) { return client.connect() && client.isConnected(true); }, "\x11" + kYes,
     "\x03"},
    {"read",
     [](Client& client) {
         // Nine bits take two bytes, so "ab" is written and the third character must still be the
         // dot. A client that stored more than byteCount(9) would spoil it.
         char tdo[] = "...";
         return client.connect() && client.read(BS_READ_TDO, reinterpret_cast<std::uint8_t*>(tdo), 9) &&
                tdo == "ab."s;
     },
     "\x20\xE0" + number(9), kYes + "ab"},
    {"write",
     [](Client& client) {
         // The fifth argument isn't null, but its count of bits is 0, so it is sent as absent,
         // with the same single false byte as the two null arrays.
         return client.connect() && client.write(0x30, kBytes, 8, nullptr, kBytes, 0, nullptr);
     },
     "\x21\x30" + number(8) + kYes + "\xA1" + kNo + number(0) + kNo + kNo},
    {"write with all arrays",
     [](Client& client) {
         // The first two arrays share the count of 9 bits and send two bytes each; the last two
         // share the count of 3 and send one each. The offsets into kBytes make a swapped pair
         // visible.
         return client.connect() && client.write(0x20, kBytes, 9, kBytes + 1, kBytes + 2, 3, kBytes + 3);
     },
     "\x21\x20" + number(9) + kYes + "\xA1\xB2" + kYes + "\xB2\xC3" + number(3) + kYes + "\xC3" + kYes +
         "\xD4"},
    {"pin", [](Client& client) { return client.connect() && client.readPin(9) == 1; }, "\x24" + number(9)},
    {"level", [](Client& client) { return client.connect() && client.setPin(13, 1); },
     "\x25" + number(13) + number(1)},
    {"pulses", [](Client& client) { return client.connect() && client.pulsePin(12, 5); },
     "\x26" + number(12) + number(5)},
    {"pins", [](Client& client) { return client.connect() && client.updatePins(MODE_SM, true); },
     "\x27" + number(2) + kYes},
    {"operation", [](Client& client) { return client.connect() && client.startOperation(3); },
     "\x30" + number(3)},
    {"move", [](Client& client) { return client.connect() && client.navigateTAP(1, 4); }, "\x31\x01\x04"},
    {"retries",
     [](Client& client) {
         // The call itself gives no result to test, so hasAnswered() tells whether the reply
         // arrived. The retries travel as one byte, unlike the time before them.
         return client.connect() && (client.setWaitTimeAndRetries(7, 2), client.hasAnswered());
     },
     "\x32" + number(7) + "\x02"},
    {"state", [](Client& client) { return client.connect() && client.gotoState(STATE_PAUSE_DR); },
     "\x34" + number(6)},
    {"wait", [](Client& client) { return client.connect() && client.waitTime(7, true); },
     "\x35" + number(7) + kYes},
    {"wait in a state",
     [](Client& client) { return client.connect() && client.waitTime(STATE_PAUSE_DR, 7, false); },
     "\x36" + number(6) + number(7) + kNo},
    {"clocks", [](Client& client) { return client.connect() && client.waitTck(7); }, "\x37" + number(7)},
    {"command",
     [](Client& client) {
         // All four bytes of the stream are sent, followed by 3 and 1; nothing of kBytes appears
         // in the request. The answer starts at 0, so 5 can only have come from the reply.
         std::uint8_t stream[] = {1, 2, 3, 4}, answer = 0;
         return client.connect() && client.runCableCommand(0xA6, 9, stream, 3, &answer, 1, 4, kBytes) &&
                answer == 5;
     },
     "\x40\xA6" + number(9) + "\x01\x02\x03\x04" + number(3) + number(1), kYes + "\x05"},
};

// Compares the names by content. The name has to be one from the table, since the result of the
// search is dereferenced directly.
const Exchange& exchangeCalled(std::string_view what) {
    return *std::ranges::find(kExchanges, what, &Exchange::what);
}

// Runs a row on a new client without a pause before its connections, which keeps the many runs
// quick. The error of an earlier run is taken away first, so that a caller who looks afterwards
// sees the one of this run.
bool succeeds(const Exchange& exchange, const ScriptedServer& server, platform::Timeout patience = 60s) {
    Client client("127.0.0.1", server.port(), false, {.reply = patience, .pause = {}});
    takeLastError();
    return exchange.ask(client);
}

TEST(CableServerClient, SendsEachOperationAsOneRequest) {
    for (const Exchange& exchange : kExchanges) {
        // Each row gets its own server, so heard() holds the bytes of that row alone.
        ScriptedServer server(exchange.reply);
        EXPECT_TRUE(succeeds(exchange, server)) << exchange.what;
        EXPECT_EQ(server.heard(), exchange.request) << exchange.what;
    }
}

TEST(CableServerClient, FailsOnEveryReplyThatIsCut) {
    const TestConsole console;
    console.shownBy([] {
        for (const Exchange& exchange : kExchanges) {
            // Starts with no reply at all and stops one byte short of the whole. For "read", whose
            // reply has three bytes, that makes lengths 0, 1 and 2.
            for (std::size_t size = 0; size < exchange.reply.size(); ++size) {
                EXPECT_FALSE(succeeds(exchange, ScriptedServer(exchange.reply.substr(0, size))))
                    << exchange.what << size;
                EXPECT_EQ(takeLastError(), kTransferFailed) << exchange.what << size;
            }
        }
    });
}

TEST(CableServerClient, RefusesAbsurdLengthsAtOnceAndSilenceInTime) {
    const struct {
        const char* exchange;
        std::string reply;
        // An hour for the impossible lengths: a client that waited for the announced bytes would
        // hang here instead of passing late. The silent cases get 20 ms, so that the time limit
        // itself ends them.
        platform::Timeout patience;
        const char* message;
    } kCases[] = {
        {"description", kYes + number(INT32_MAX), 1h, "impossible length, 2147483647"},
        {"ports", kYes + number(1) + number(-1), 1h, "impossible length, -1"},
        {"speeds", kYes + number(1 << 20), 1h, "impossible length"},
        {"long option", number(-5), 1h, "impossible length"},
        {"check", "", 20ms, " recv() failed: 110"},
        {"wait", "", 20ms, " recv() failed: 110"},
        {"read", kYes + "a", 20ms, " recv() failed: 110"},
    };
    const TestConsole console;
    for (const auto& [exchange, reply, patience, message] : kCases) {
        // The server says no more after the reply, so the client has to give up by its own
        // judgement of the length or the time.
        const ScriptedServer server(reply, ScriptedServer::Then::SaysNothing);
        EXPECT_THAT(
            console.shownBy([&] { EXPECT_FALSE(succeeds(exchangeCalled(exchange), server, patience)); }),
            testing::HasSubstr(message));
        EXPECT_EQ(takeLastError(), kTransferFailed) << exchange;
    }
}

}  // namespace
}  // namespace DorCommNS
