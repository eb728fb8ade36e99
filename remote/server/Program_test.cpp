#include <gmock/gmock.h>

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <thread>

#include "engine/api/PelJtag.h"
#include "remote/server/Pel_TclServerSocket.h"
#include "tests/board/Server.h"
#include "tests/support/TestFolder.h"
#include "tests/support/remote/PacketText.h"
#include "tests/support/remote/ServerProgram.h"

// The program as its clients see it, and the one who started it.
namespace {

using namespace std::chrono_literals;
using testing::EndsWith;
using testing::HasSubstr;

constexpr auto kPatience = ServerProgram::kPatience;
constexpr std::uint32_t kWrite = PELJTAG_SHIFT_WRITE;

class Client {
public:
    explicit Client(const ServerProgram& server) : Client(server.port()) {}
    explicit Client(std::uint16_t port) : socket(ServerProgram::connect(port)) {}

    void send(std::string_view bytes) { EXPECT_TRUE(socket.send(bytes.data(), bytes.size(), kPatience)); }
    std::string answer() {
        std::string packet(4, '\0');
        if (!socket.receive(packet.data(), 4, kPatience)) return "nothing more";
        packet.resize(platform::ByteReader(packet.data(), 4).u32());
        socket.receive(packet.data() + 4, packet.size() - 4, kPatience);
        return describe(packet);
    }
    template <class... Arguments>
    std::string ask(const char* name, const Arguments&... arguments) {
        send(request(1, session, name, arguments...));
        return answer();
    }
    void createSession() {
        const std::string reply = ask("PelJtag_session_create", 1u, "PELRT_SERVER_VERSION=12.1");
        ASSERT_EQ(reply.substr(0, 9), "reply 0: ");
        session = static_cast<std::uint32_t>(std::stoul(reply.substr(9)));
    }

    platform::Socket socket;
    std::uint32_t session = 0;
};

TEST(ServerProgram, TellsWhoComesAndGoes) {
    ServerProgram server;
    EXPECT_THAT(server.waitFor("PEL % "), HasSubstr("Pel Server Version 12.1"));
    {
        Client silent(server);
        const std::string from = "client connection from 127.0.0.1 on port ";
        EXPECT_THAT(server.waitFor("PEL % "), testing::StartsWith("\nPel Server:Opening " + from));
        silent.socket.close();
        EXPECT_THAT(server.waitFor("PEL % "), testing::StartsWith("\nPel Server:Closing " + from));
    }
    Client client(server);
    client.createSession();
    server.waitFor("PEL % ");
    client.socket.close();
    EXPECT_EQ(server.waitFor("Closing"),
              "Pel_TclServerSocket::getPacket() failed reading packet totalSize.\nPEL % "
              "Pel Server - failed reading Client command\nPEL % \nPel Server:Closing");
}

TEST(ServerProgram, LetsNoClientHoldUpOthers) {
    ServerProgram server({"-multiclient"});
    Client slow(server), greedy(server), client(server);
    for (Client* each : {&slow, &greedy, &client}) each->createSession();
    const std::string request = ::request(1, slow.session, "PelJtag_session_getTargetCount");
    server.type("puts [expr 6 *");
    slow.send(request.substr(0, 2));
    constexpr int kAnswers = 10;  // of 4 MB each, which nobody takes
    for (int i = 0; i < kAnswers; ++i) {
        greedy.send(::request(1, greedy.session, "PelJtag_session_getTargetByIndex", 0u, 4'000'000u, 0u, 0u));
    }
    EXPECT_EQ(client.ask("PelJtag_session_getAPIVersion", 128u).substr(0, 8), "reply 0:");
    slow.send(request.substr(2, 20));
    EXPECT_EQ(client.ask("PelJtag_session_getAPIVersion", 128u).substr(0, 8), "reply 0:");
    slow.send(request.substr(22));
    EXPECT_EQ(slow.answer().substr(0, 8), "reply 0:");
    for (int i = 0; i < kAnswers; ++i) EXPECT_GT(greedy.answer().size(), 4'000'000u);
    server.type(" 7]apples\n");
    EXPECT_THAT(server.waitFor("42apples"), EndsWith("42apples"));
}

TEST(ServerSocket, GivesUpOnClientsThatStall) {
    ServerSettings settings;
    settings.port = ServerProgram::freePort();
    settings.patience = 200ms;
    settings.exitsOnSessionEnd = true;
    std::jthread clients([&] {
        Client silent(settings.port);
        silent.send(std::string("\x18\0\0\0", 4));
        EXPECT_EQ(silent.answer(), "nothing more");

        {
            Client slow(settings.port);
            slow.createSession();
            for (const char byte : request(1, slow.session, "PelJtag_session_getTargetCount")) {
                slow.send({&byte, 1});
                std::this_thread::sleep_for(settings.patience / 10);
            }
            EXPECT_EQ(slow.answer().substr(0, 8), "reply 0:");
        }
        {
            // Also while the calls of another client take all the time.
            Client stalled(settings.port), busy(settings.port);
            busy.createSession();
            stalled.send(std::string("\x18\0\0\0", 4));
            auto cable = platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine);
            const std::string host = "host=127.0.0.1:" + std::to_string(cable.port());
            for (int i = 0; i < 10; ++i) {
                busy.send(
                    request(1, busy.session, "PelJtag_target_open", "dorvel_dvc", 0u, 1u, host.c_str()));
                const platform::Socket silent = cable.accept(kPatience);
                std::this_thread::sleep_for(50ms);
            }
            std::uint8_t byte;
            EXPECT_EQ(stalled.socket.receiveSome(&byte, 1, 0ms), 0u);
            EXPECT_EQ(stalled.socket.error(), 0) << "it is still there";
        }
        Client greedy(settings.port);
        greedy.createSession();
        std::vector<std::uint8_t> answer(20'000'000);
        const auto size = static_cast<std::uint32_t>(answer.size());
        greedy.send(request(1, greedy.session, "PelJtag_session_getTargetByIndex", 0u, size, 0u, 0u));
        // Nobody reads what the client sends now, until there is nobody to send it to.
        for (int i = 0; i < 1000 && greedy.socket.send("x", 1, kPatience); ++i) {
            std::this_thread::sleep_for(20ms);
        }
        EXPECT_FALSE(greedy.socket.receive(answer.data(), answer.size(), kPatience));

        Client last(settings.port);
        last.createSession();
        last.ask("PelJtag_session_destroy");
    });
    testing::internal::CaptureStdout();
    Pel_TclServerSocket(settings).run("pel_server");
    const std::string shown = testing::internal::GetCapturedStdout();
    EXPECT_THAT(shown, HasSubstr("getPacket() readCount!=packetSize, readCount:4, packetSize:24\n"));
    EXPECT_THAT(shown, HasSubstr("Pel_TclServerSocket::send() writeCount="));
}

// The reply to a request, without the messages before it.
template <class... Arguments>
std::string replyTo(Client& client, const char* name, const Arguments&... arguments) {
    std::string answer = client.ask(name, arguments...);
    while (answer.starts_with("message")) answer = client.answer();
    return answer;
}

// A client that has locked the cable of a simulated board.
struct ClientAtBoard : Client {
    explicit ClientAtBoard(std::uint16_t port, const char* option = "") : Client(port) {
        createSession();
        const std::string host = "host=127.0.0.1:" + std::to_string(cable.port());
        replyTo(*this, "PelJtag_target_open", "dorvel_dvc", 0u, 2u, host.c_str(), option);
        EXPECT_THAT(replyTo(*this, "PelJtag_target_lock", 0u), testing::StartsWith("reply 0:"));
    }

    board::Board board{{.devices = {*board::findDeviceType("4tlx25")}, .areConfigured = true}};
    board::Server cable{board, 0, {.vectorBytes = 32}, nullptr};  // a slow one
};

TEST(ServerProgram, KeepsNobodyWaitingForAClientThatHasLeft) {
    static constexpr std::uint32_t kMany = 3'000'000;
    struct Case {
        const char* what;
        std::string (*request)(std::uint32_t session);
    };
    const Case cases[] = {
        {"endless clocks",
         [](std::uint32_t session) {
             return request(1, session, "PelJtag_tap_navigate", 1u, 0xFFFFFFFFu, 0u);
         }},
        {"one long shift",
         [](std::uint32_t session) {
             return request(1, session, "PelFpga_writeConfigFrame", 0u, 0u, 0u,
                            Bytes{std::string(8 * kMany, 'x')}, 0u);
         }},
        {"reads of a word each",
         [](std::uint32_t session) {
             return request(1, session, "PelKbus_burstSlaveRead", 0u, 1u, 0u, 0u, 0u, 10 * kMany, 0u);
         }},
        {"writes of a word each",
         [](std::uint32_t session) {
             return request(1, session, "PelKbus_burstSlaveWrite", 0u, 1u, 0u, 0u, 0u, Words(kMany), 0u);
         }},
    };
    ServerProgram server({"-multiclient"});
    for (const Case& test : cases) {
        ClientAtBoard leaving(server.port());
        replyTo(leaving, "PelJtag_tap_autodetectChain", 0u);
        ASSERT_THAT(replyTo(leaving, "PelKbus_getSlaveCount", 0u, 1u), testing::StartsWith("reply 0:"));
        leaving.send(test.request(leaving.session));
        leaving.socket.close();
        EXPECT_THAT(server.waitFor("Closing"), EndsWith("Closing")) << test.what;
    }
}

TEST(ServerProgram, KeepsNobodyWaitingForASilentCable) {
    ServerProgram server({"-multiclient"});
    ClientAtBoard leaving(server.port(), "tckperiod=1000000000");
    leaving.cable.betweenExchanges([&] {
        leaving.send(request(1, leaving.session, "PelJtag_tap_shiftChainDR", kWrite, 1u, 0u, 8000u,
                             Bytes{std::string(1000, 'x')}, Bytes{}, Bytes{}, Bytes{}));
        leaving.socket.close();
        EXPECT_THAT(server.waitFor("Closing"), EndsWith("Closing"));
    });
}

TEST(ServerSocket, EndsLongCallsButNoHealthySession) {
    ServerSettings settings;
    settings.port = ServerProgram::freePort();
    settings.longestWork = 10ms;
    settings.patience = 1s;
    settings.exitsOnSessionEnd = true;
    std::jthread clients([&] {
        ClientAtBoard client(settings.port);
        EXPECT_THAT(client.ask("PelJtag_tap_navigate", 1u, 0xFFFFFFFFu, 0u), HasSubstr("at most a minute"));
        while (client.answer().starts_with("message")) continue;

        client.send("\xff\xff");  // a wrong size in two pieces
        std::this_thread::sleep_for(50ms);
        client.send("\xff\xff");
        std::this_thread::sleep_for(settings.patience + 500ms);
        EXPECT_EQ(replyTo(client, "PelJtag_session_destroy"), "reply 0:");
    });
    testing::internal::CaptureStdout();
    Pel_TclServerSocket(settings).run("pel_server");
    testing::internal::GetCapturedStdout();
}

TEST(ServerProgram, RefusesSizesThatNoRequestHas) {
    ServerProgram server;
    Client page(server);
    page.send("GET / HTTP/1.1\r\n\r\n");
    EXPECT_EQ(page.answer(), "nothing more");

    Client client(server);
    client.createSession();
    server.waitFor("Opening");
    client.send(std::string("\x01\x65\xcd\x1d", 4));  // 500,000,001
    EXPECT_THAT(server.waitFor("500000001\nPEL % Pel Server - failed reading Client command\n"),
                EndsWith("Client command\n"));
    EXPECT_EQ(client.ask("PelJtag_session_destroy"), "reply 0:");
}

TEST(ServerProgram, KeepsLittleForClientsWithoutASession) {
    ServerProgram server;
    const std::string part = std::string("\x40\x42\x0f\x00", 4) + std::string(990'000, 'x');  // of 1,000,000
    std::vector<std::unique_ptr<Client>> strangers;
    for (int i = 0; i < 110; ++i) {
        strangers.push_back(std::make_unique<Client>(server));
        strangers.back()->socket.send(part.data(), part.size(), kPatience);
    }
    EXPECT_THAT(server.waitFor("Closing"), EndsWith("Closing"));
}

TEST(ServerProgram, HasRoomForNewClientsHoweverManyAreSilent) {
    ServerProgram server;
    Client owner(server);
    owner.createSession();
    std::vector<platform::Socket> silent;
    for (int i = 0; i < 300; ++i) silent.push_back(ServerProgram::connect(server.port()));
    Client late(server);
    EXPECT_THAT(late.ask("PelJtag_session_getAPIVersion", 128u), HasSubstr("Version 12.1"));
    EXPECT_EQ(owner.ask("PelJtag_session_destroy"), "reply 0:");
}

#ifndef __SANITIZE_ADDRESS__  // whose own checks need descriptors, too
TEST(ServerProgram, RestsWhileItHasNoDescriptorForNewClients) {
    ServerProgram server({"-multiclient"});
    Client owner(server);
    owner.createSession();
    const std::string process = std::to_string(server.process());
    int free = 0;
    while (std::filesystem::exists("/proc/" + process + "/fd/" + std::to_string(free))) ++free;
    ASSERT_EQ(std::system(("prlimit --nofile=" + std::to_string(free) + " --pid " + process).c_str()), 0);
    Client late(server);
    late.send(request(1, 0, "PelJtag_session_getAPIVersion", 128u));
    const auto timeUsed = [&] {
        std::int64_t nanoseconds = 0;
        std::ifstream("/proc/" + process + "/schedstat") >> nanoseconds;
        return std::chrono::nanoseconds(nanoseconds);
    };
    const auto before = timeUsed();
    std::this_thread::sleep_for(500ms);
    EXPECT_LT(timeUsed() - before, 100ms);
    owner.socket.close();
    EXPECT_THAT(late.answer(), HasSubstr("Version 12.1"));
}
#endif

#if !defined(__SANITIZE_ADDRESS__) && \
    !defined(__SANITIZE_THREAD__)  // which take all addresses for themselves
TEST(ServerProgram, ServesOthersWhenItHasNoMemoryForOne) {
    ServerProgram server({"-multiclient"});
    Client large(server), client(server);
    large.createSession();
    client.createSession();
    const std::string limit = "prlimit --as=400000000 --pid " + std::to_string(server.process());
    ASSERT_EQ(std::system(limit.c_str()), 0);
    const std::string text(100'000'000, 'x');
    large.send(request(1, large.session, "PelJtag_session_sendMessage", 256u, text.c_str()));
    large.answer();
    EXPECT_EQ(client.ask("PelJtag_session_destroy"), "reply 0:");
}
#endif

TEST(ServerProgram, ServesClientsAlsoWhenNobodyReadsWhatItShows) {
    ServerProgram server;
    Client client(server);
    // Nearly all that the pipe to this test takes.
    server.type("fconfigure stdout -buffering none; puts [string repeat x 1040000]\n");
    for (int i = 0; i < 200; ++i) {
        ServerProgram::connect(server.port());
        ASSERT_THAT(client.ask("PelJtag_session_getAPIVersion", 128u), HasSubstr("Version 12.1"));
    }
}

TEST(ServerProgram, TakesCommandsAlsoWithoutAPort) {
    ServerProgram first;
    ServerProgram::connect(first.port());
    ServerProgram second({"-port", std::to_string(first.port())}, false);
    EXPECT_THAT(second.waitFor("PEL % "),
                HasSubstr("\nPel Server: FAILED to open server at port: " + std::to_string(first.port()) +
                          "\n  Error: address already in use."));
    second.type("exit\n");
    EXPECT_EQ(second.exitCode(), 0);
}

TEST(ServerProgram, TakesCommands) {
    ServerProgram server;
    server.waitFor("PEL % ");
    server.type("foreach i {1 2} {\n");
    EXPECT_EQ(server.waitFor("PEL % "), "PEL % ");
    server.type("puts $i}\n");
    EXPECT_EQ(server.waitFor("PEL % "), "1\n2\nPEL % ");
    server.type("pel_delay 1 2\n");
    EXPECT_EQ(server.waitFor("PEL % "), "Usage: pel_delay ?ms?  (default no delay)\nPEL % ");
    server.type("pel_delay 300\n");
    server.waitFor("PEL % ");

    Client client(server);
    const auto begin = std::chrono::steady_clock::now();
    client.createSession();
    EXPECT_GE(std::chrono::steady_clock::now() - begin, 300ms);
    server.type("pel_delay -5; exit\n");
    EXPECT_EQ(server.exitCode(), 0);
}

TEST(ServerProgram, EndsAsItIsToldAndClosesItsClients) {
    struct Case {
        const char* what;
        std::vector<std::string> switches;
        void (*end)(ServerProgram&, Client&);
    };
    const Case cases[] = {
        {"command", {}, [](ServerProgram& server, Client&) { server.type("exit\n"); }},
        {"end of the input", {}, [](ServerProgram& server, Client&) { server.endInput(); }},
        {"end of the input in a command",
         {},
         [](ServerProgram& server, Client&) {
             server.type("puts {");
             server.endInput();
         }},
        {"end of a session",
         {"-EXIT_on_session_end", "-multiclient"},
         [](ServerProgram& server, Client& client) {
             server.endInput();
             EXPECT_EQ(client.ask("PelJtag_session_destroy"), "reply 0:");
         }},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        ServerProgram server(test.switches);
        Client client(server);
        client.createSession();
        test.end(server, client);
        std::string shown;
        EXPECT_EQ(server.exitCode(&shown), 0);
        EXPECT_THAT(shown, HasSubstr("\nPel Server:Closing client connection"));
    }
}

TEST(ServerProgram, ChecksItsSwitches) {
    const std::tuple<std::vector<std::string>, int, const char*> cases[] = {
        {{"-help"}, 0, "Usage: pel_server [-port <portnumber>] [-password <password>] [-l <logfile>]"},
        {{"-prot"}, 1, "-prot"},
        {{"-port", "65536"}, 1, "65536"},
    };
    for (const auto& [switches, exitCode, words] : cases) {
        ServerProgram server(switches, false);
        std::string shown;
        EXPECT_EQ(server.exitCode(&shown), exitCode) << words;
        EXPECT_THAT(shown, HasSubstr(words));
    }
}

TEST(ServerProgram, KeepsItsPasswordFromOtherUsersOfTheMachine) {
    ServerProgram server({"-Password", "-Open-Sesame"});
    Client client(server);
    std::ifstream words("/proc/" + std::to_string(server.process()) + "/cmdline");
    EXPECT_THAT(std::string(std::istreambuf_iterator<char>(words), {}), testing::Not(HasSubstr("Open")));
    EXPECT_EQ(client.ask("PelJtag_session_create", 2u, "PELRT_SERVER_VERSION=12.1", "PASSWORD=-Open-Sesame"),
              "reply 0: 65536");

    Client guesser(server);
    std::string answer;
    for (int i = 0; i < 10 && answer != "nothing more"; ++i) {
        answer = guesser.ask("PelJtag_session_create", 1u, "PASSWORD=?");
        if (answer.starts_with("message")) answer = guesser.answer();
    }
    EXPECT_EQ(answer, "nothing more");
}

TEST(ServerProgram, WritesWhatItShowsToItsLogFile) {
    const platform::TestFolder folder;
    folder.write("log", "from an earlier run\n");
    ServerProgram server({"-l", folder / "log"});
    server.type("puts stderr one; puts two; puts stderr three; exit\n");
    std::string shown;
    EXPECT_EQ(server.exitCode(&shown), 0);
    EXPECT_EQ(shown, "");
    const std::string log = folder.read("log");
    EXPECT_THAT(log, testing::StartsWith("Pel Server Version"));
    EXPECT_THAT(log, HasSubstr("one\ntwo\nthree\n"));
}

}  // namespace
