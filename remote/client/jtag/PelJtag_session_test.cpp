#include <cerrno>
#include <functional>

#include "remote/client/jtag/detail/ServerAddress.h"
#include "tests/support/TestFolder.h"
#include "tests/support/remote/ClientTest.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::Not;

using RemoteSession = ClientTest;

TEST(ServerAddress, IsFoundInTheArgumentsOfASession) {
    struct Case {
        std::vector<const char*> arguments;
        const char* host;
        int port;
    };
    const Case cases[] = {
        {{}, "localhost", 50001},
        {{"-SERVER", "Board", "Port=50002"}, "Board", 50002},
        {{"server=a", "-port", "1", "SERVER=b", "-Server", "C"}, "C", 1},
        {{"-port", "-server"}, "localhost", 0},
        {{"-server", "a", "-server"}, "a", 50001},
        {{"servers=a", "-ports", "5", "PASSWORD=server=x"}, "localhost", 50001},
        {{"port=65537"}, "localhost", 0},
    };
    for (const Case& test : cases) {
        const auto address =
            remote::serverAddress(static_cast<std::uint32_t>(test.arguments.size()), test.arguments.data());
        EXPECT_EQ(address.host, test.host);
        EXPECT_EQ(address.port, test.port) << test.host;
    }
}

TEST_F(RemoteSession, BeginsWithTheArgumentsAndTheVersion) {
    const std::string port = "Port=" + std::to_string(server.port());
    const char* const arguments[] = {"-SERVER", "localhost", port.c_str()};
    session = 99;
    ASSERT_EQ(PelJtag_session_create(keepMessage, 3, arguments, &session), PELJTAG_SUCCESS);
    EXPECT_EQ(session, FakeServer::kSession + 1) << "the server's own was given out before";
    EXPECT_THAT(server.requests(), ElementsAre("PelJtag_session_create 0 4 '-SERVER.' 'localhost.' '" + port +
                                               ".' 'PELRT_SERVER_VERSION=12.1.'"));
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(RemoteSession, TellsWhyThereIsNone) {
    server.answerWith([](FakeServer::Exchange& exchange) {
        exchange.begin(PEL_MSG_ERROR);
        exchange.packet.text("Server password is incorrect. Cannot open new session");
        exchange.send();
        exchange.reply(PELJTAG_FAILURE);
    });
    EXPECT_EQ(createSession(), PELJTAG_FAILURE);
    EXPECT_EQ(session, 0u);
    EXPECT_THAT(messages,
                ElementsAre("0 256 Server password is incorrect. Cannot open new session",
                            "0 256 Unable to create session, make sure Server and Client versions are the "
                            "same: PELRT_SERVER_VERSION=12.1\n"));

    messages.clear();
    const char* const nobodyThere[] = {"port=1"};
    EXPECT_EQ(PelJtag_session_create(keepMessage, 1, nobodyThere, &session), PELJTAG_FAILURE);
    EXPECT_THAT(messages,
                ElementsAre("0 256 Connecting to the server failed. Error: " + std::to_string(ECONNREFUSED),
                            "0 256 Connection to server failed.\n"));
    EXPECT_EQ(PelJtag_session_create(keepMessage, 0, nullptr, nullptr), PELJTAG_INVALID_ARGUMENT);
}

TEST_F(RemoteSession, EndsTheConnection) {
    EXPECT_EQ(PelJtag_session_destroy(session), PELJTAG_SUCCESS);
    EXPECT_THAT(server.requests(), ElementsAre("PelJtag_session_destroy 65536"));
    std::uint32_t count = 5;
    EXPECT_EQ(PelJtag_session_getTargetCount(session, &count), PELJTAG_FAILURE);
    EXPECT_EQ(count, 5u);
    EXPECT_THAT(messages, IsEmpty());
}

// All servers begin to count at the same number.
TEST_F(RemoteSession, IsNeverTakenForTheOneThatItEndedAtAnotherServer) {
    FakeServer other;
    const std::string port = "port=" + std::to_string(other.port());
    const char* const argument = port.c_str();
    const std::uint32_t ended = session;
    ASSERT_EQ(PelJtag_session_create(keepMessage, 1, &argument, &session), PELJTAG_SUCCESS);
    other.requests();
    EXPECT_EQ(PelJtag_target_close(ended), PELJTAG_INVALID_HANDLE);
    EXPECT_THAT(messages, ElementsAre("65536 256 Pel Client: this session ended when the next one began."));
    EXPECT_EQ(PelJtag_session_destroy(ended), PELJTAG_SUCCESS);
    EXPECT_EQ(PelJtag_target_close(session), PELJTAG_SUCCESS);
    EXPECT_THAT(other.requests(), ElementsAre("PelJtag_target_close 65536"));
}

// So does a server that was started again.
TEST_F(RemoteSession, IsNeverReachedByTheHandleOfAnEarlierOne) {
    const struct {
        const char* name;
        std::function<void()> end;
        bool isLeftToDestroy;
    } cases[] = {
        {"overtaken", [] {}, true},
        {"lost",
         [&] {
             server.answerWith([](FakeServer::Exchange& exchange) { exchange.hangUp(); });
             PelJtag_target_flush(session);
             server.answerWith(FakeServer::succeed);
         },
         true},
        {"destroyed", [&] { PelJtag_session_destroy(session); }, false},
    };
    std::vector<std::uint32_t> earlier;
    for (const auto& [name, end, isLeftToDestroy] : cases) {
        SCOPED_TRACE(name);
        end();
        earlier.push_back(session);
        ASSERT_EQ(createSession(), PELJTAG_SUCCESS);
        EXPECT_THAT(earlier, Not(Contains(session)));
        server.requests();
        if (isLeftToDestroy) {
            EXPECT_EQ(PelJtag_session_destroy(earlier.back()), PELJTAG_SUCCESS);
        }
        for (const std::uint32_t handle : earlier) {
            PelJtag_target_close(handle);
            PelJtag_session_destroy(handle);
        }
        EXPECT_THAT(server.requests(), Not(Contains(EndsWith(" 65536")))) << "the present one's number there";
        EXPECT_EQ(PelJtag_target_flush(session), PELJTAG_SUCCESS);
        EXPECT_THAT(server.requests(), ElementsAre("PelJtag_target_flush 65536"));
    }
}

TEST_F(RemoteSession, KeepsItsOwnMessagesFromTheServer) {
    EXPECT_EQ(PelJtag_session_sendMessage(7, 512, "text"), PELJTAG_SUCCESS);
    EXPECT_THAT(messages, ElementsAre("7 512 text"));
    EXPECT_THAT(server.requests(), IsEmpty());
}

TEST_F(RemoteSession, OpensTargets) {
    Values record(11, std::string(1024, 'x'));
    record[1] = std::string("plug-in") + std::string(1017, '\0');
    record.emplace_back(3u);
    server.answerWith([&](FakeServer::Exchange& exchange) { exchange.reply(0, record); });
    const char* const options[] = {"host=a", "tckperiod=5"};
    PelJtagTargetInfo info{};
    EXPECT_EQ(PelJtag_target_open(session, "dorvel_dvc", nullptr, 2, options, &info), PELJTAG_SUCCESS);
    std::string request = "PelJtag_target_open 65536 'dorvel_dvc.' 0 2 'host=a.' 'tckperiod=5.'";
    for (int i = 0; i < 11; ++i) request += " 1024";
    EXPECT_THAT(server.requests(), ElementsAre(request));
    EXPECT_STREQ(info.plugin_name, "plug-in");
    EXPECT_EQ(std::string(info.rawinfo), std::string(1023, 'x')) << "a text ends, whatever the server sent";
    EXPECT_EQ(info.target_flags, 3u);

    EXPECT_EQ(PelJtag_target_open(session, "dorvel_dvc", nullptr, 0, nullptr, nullptr), PELJTAG_SUCCESS);
    EXPECT_EQ(PelJtag_target_getInfo(session, nullptr), PELJTAG_INVALID_ARGUMENT);
}

TEST_F(RemoteSession, TakesAsManyTextsAsItsHeaderSays) {
    std::vector<const char*> texts(97, "key=value");
    const std::string port = "port=" + std::to_string(server.port());
    texts[0] = port.c_str();
    EXPECT_EQ(PelJtag_session_create(keepMessage, 96, texts.data(), &session), PELJTAG_SUCCESS);
    EXPECT_EQ(PelJtag_target_open(session, "auto", nullptr, 73, texts.data(), nullptr), PELJTAG_SUCCESS);
    EXPECT_THAT(messages, IsEmpty());
    EXPECT_EQ(PelJtag_target_open(session, "auto", nullptr, 74, texts.data(), nullptr), PELJTAG_FAILURE);
    EXPECT_EQ(PelJtag_session_create(keepMessage, 97, texts.data(), &session), PELJTAG_FAILURE);
    EXPECT_EQ(messages.front(), "0 256 Pel Client: Bad command args.");
}

TEST_F(RemoteSession, HasNoLockAfterAFailure) {
    server.answerWith([](FakeServer::Exchange& exchange) { exchange.reply(PELJTAG_TARGET_NOT_OPEN); });
    std::uint32_t status = 9;
    EXPECT_EQ(PelJtag_target_lock(session, 0, &status), PELJTAG_TARGET_NOT_OPEN);
    EXPECT_EQ(status, static_cast<std::uint32_t>(PELJTAG_NOTARGET));
}

TEST_F(RemoteSession, SendsDeviceDescriptionsOfThisMachine) {
    server.answerWith([](FakeServer::Exchange& exchange) { exchange.reply(0, {"", 6u, "", ""}); });
    const auto parse = [&](const std::string& path) {
        std::uint32_t length = 0;
        return PelJtag_db_parseBSDLFile(session, path.c_str(), nullptr, 0, &length, nullptr, 0, nullptr, 0);
    };
    const platform::TestFolder folder;
    const std::string largest = folder.write("largest.bsd", std::string(524288, ' '));
    EXPECT_EQ(parse(largest), PELJTAG_SUCCESS);
    EXPECT_THAT(server.requests(), ElementsAre(EndsWith(std::string(524288, ' ') + "' 0 0 0")));
    EXPECT_EQ(parse(folder.write("large.bsd", std::string(524289, ' '))), PELJTAG_FAILURE);
    EXPECT_EQ(parse(folder / "missing.bsd"), PELJTAG_FAILURE);
    EXPECT_THAT(server.requests(), IsEmpty());
    EXPECT_THAT(messages,
                ElementsAre("65536 256 File is too large for parseBSDLFile, Use parseBSDL instead.",
                            "65536 256 Unable to open BSDL file: '" + (folder / "missing.bsd") + "'"));
}

}  // namespace
