#include <gmock/gmock.h>

#include <cstring>

#include "cable/comm/server/CableServerClient.h"
#include "cable/support/ErrorCode.h"
#include "tests/cables/testing/OpenedCable.h"
#include "tests/support/cables/CableSession.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;
using board::CableServer;
using ::testing::HasSubstr;

std::string portOfServer() { return std::strchr(std::getenv("DOR_TAMBOR_ENV_CABLE_SERVER_NAME"), ':') + 1; }

TEST(CableServer, IsNamedByTheCallerOrTheEnvironment) {
    OpenedCable cable("server");
    const std::string port = portOfServer();
    const struct {
        std::string argument, variable, portVariable, told;
    } kCases[] = {
        {"localhost:" + port, "nowhere", "1", "localhost:" + port},
        {"", "localhost:" + port, "1", "localhost"},
        {"", "127.0.0.1", port, "127.0.0.1"},
    };
    for (const auto& [argument, variable, portVariable, told] : kCases) {
        const TestSettings settings{{"DOR_TAMBOR_ENV_CABLE_SERVER_NAME", variable.c_str()},
                                    {"DOR_TAMBOR_ENV_CABLE_SERVER_PORT", portVariable.c_str()}};
        cable->setCableOption("electronic_sn", told.c_str());
        ASSERT_TRUE(cable->setCable("USB2", 0, 750'000, MODE_BS_FILE, true, argument.c_str(), false))
            << cable.told();
        CableInfo info;
        EXPECT_TRUE(cable->getInfo(info) && cable->lock(0));
        EXPECT_EQ(info.getServerName(), told);
        EXPECT_EQ(info.getPortSpeed(), 750'000);
        EXPECT_EQ(
            cable.cables.withServer([](CableServer& server) { return server.cable.wantedSerialNumber; }),
            told);
    }
    cable->close(true);
    EXPECT_FALSE(cable.cables.withServer(
        [](CableServer& server) { return server.cable.clients > 0 || server.cable.isLocked; }));
    EXPECT_FALSE(cable->setCable("USB2", 0, 750'000, MODE_SS, false, nullptr, false))
        << "knows boundary scan only";

    EXPECT_FALSE(cable->setCable("USB2", 0, 750'000, MODE_BS, false, ("127.0.0.2:" + port).c_str(), false));
    EXPECT_EQ(cable->getLastError(), kConnectionFailed);
    EXPECT_THAT(cable.told(), HasSubstr(" Please run RadedEvidov in host 127.0.0.2.\n"));
}

TEST(CableServer, IsAskedForNoOtherPortWhenItDoesNotAnswer) {
    for (const std::string host : {"127.0.0.1:", "127.0.0.2:"}) {  // hangs up, isn't there
        OpenedCable cable("server,unplug-after=0");
        const std::string server = host + portOfServer();
        EXPECT_FALSE(cable->setCable("AUTO", 0, 750'000, MODE_BS, false, server.c_str(), false));
        EXPECT_EQ(cable.told().find("Server Name"), cable.told().rfind("Server Name")) << cable.told();
    }
}

TEST(CableServer, GetsFewRequestsForABlockAndThoseThroughItsLocalSocket) {
    for (const char* kind : {"server", "server,local-socket"}) {
        SimulatedCables cables({kind});
        // Without such a socket the requests stay on the connection.
        const TestSettings settings{{"DOR_TAMBOR_ENV_USE_NAMED_PIPES", "true"}};
        CableSession session;
        ASSERT_EQ(session.open(), 0u);
        ASSERT_TRUE(session.lockAndScan());
        std::vector<std::uint8_t> bits(10 * 1024);
        const auto requestsOf = [&](std::uint32_t mode) {
            cables.withServer(
                [](CableServer& server) { server.cable.requests.clear(), server.localRequests = 0; });
            EXPECT_EQ(PelJtag_tap_shiftChainDR(session, mode, PELJTAG_SHIFT_DR, nullptr, 8 * 10 * 1024,
                                               bits.data(), bits.data(), nullptr, nullptr),
                      0u);
            return cables.withServer([kind](CableServer& server) {
                std::uint64_t all = 0;
                for (const auto& [opcode, count] : server.cable.requests) all += count;
                EXPECT_EQ(server.localRequests, std::strchr(kind, ',') ? all : 0);
                return all;
            });
        };
        requestsOf(PELJTAG_SHIFT_WRITE);  // with the move into Shift-DR
        EXPECT_EQ(requestsOf(PELJTAG_SHIFT_WRITE), 2 * 10u);
        EXPECT_EQ(requestsOf(PELJTAG_SHIFT_READWRITE), 3 * 10u);
    }
}

TEST(CableServer, MayRefuseItsLock) {
    OpenedCable cable("server,lock-refused");
    cable->setCallbackFunction(
        [](Callback& record) { return record.getProgressStatus() == Callback::kWaitingForLock; });
    ASSERT_TRUE(cable.open());
    EXPECT_FALSE(cable->lock(1));
    EXPECT_EQ(cable->getLastError(), kCableLocked);
    EXPECT_EQ(cable.cables.withServer([](CableServer& server) { return server.cable.requests[1]; }), 4u);

    cable.cables.change("unplug-after=0");
    EXPECT_FALSE(cable->lock(DorComm::kForever)) << "a server that hangs up isn't waited for";
    EXPECT_EQ(cable->getLastError(), kTransferFailed);
}

TEST(CableServer, TellsItsSerialNumberAlsoWithoutItsLock) {
    SimulatedCables cables({"server,lock-refused"});
    CableSession session;
    ASSERT_EQ(session.open(), 0u);
    EXPECT_STREQ(session.info.target_uid, "00000012345699");
    EXPECT_EQ(cables.withServer([](CableServer& server) { return server.cable.requests[1]; }), 0u);
}

TEST(CableServer, FailsTheCallInWhoseReplyItHangsUp) {
    for (const char* kind : {"server", "server,local-socket"}) {
        SimulatedCables cables({kind});
        CableSession session;
        ASSERT_EQ(session.open(), 0u);
        ASSERT_TRUE(session.lockAndScan());
        std::uint8_t bits[8] = {};
        const auto shift = [&] {
            return PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE, PELJTAG_SHIFT_DR, nullptr, 64,
                                            bits, bits, nullptr, nullptr);
        };
        ASSERT_EQ(shift(), 0u);
        cables.change("unplug-after=2");
        EXPECT_EQ(shift(), PELJTAG_FAILURE | kTransferFailed);

        PelJtag_target_close(session);
        ASSERT_EQ(session.open(), 0u);
        EXPECT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u) << kind << session.told;
    }
}

TEST(CableServer, FailsAFlushThatItCouldNotComplete) {
    SimulatedCables cables({"server"});
    CableSession session;
    ASSERT_EQ(session.open(), 0u);
    ASSERT_TRUE(session.lockAndScan());
    ASSERT_EQ(PelJtag_target_flush(session), 0u);
    cables.change("wrong-completion");
    EXPECT_EQ(PelJtag_target_flush(session), PELJTAG_FAILURE | kTransferFailed);
}

TEST(CableServer, IsGivenUpWhenItSaysNothing) {
    OpenedCable cable("server,silent");
    CableServerClient client("127.0.0.1", std::stoi(portOfServer()), false,
                             {.reply = std::chrono::milliseconds(20)});
    EXPECT_FALSE(client.checkServer());
    EXPECT_EQ(takeLastError(), kTransferFailed);
}

TEST(CableServer, IsNotBelievedWhenItClaimsAnAbsurdLength) {
    OpenedCable cable("server,absurd-length");
    ASSERT_TRUE(cable.open());
    CableInfo info;
    EXPECT_FALSE(cable->getInfo(info));
    EXPECT_EQ(cable->getLastError(), kTransferFailed);
    EXPECT_EQ(info.getPortName(), nullptr);
    EXPECT_TRUE(cable->lock(0));
}

}  // namespace
}  // namespace DorCommNS
