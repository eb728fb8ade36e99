#include "remote/client/jtag/Pel_command.h"

#include <cstdlib>
#include <numeric>
#include <thread>

#include "remote/client/jtag/PelContainerStream.h"
#include "remote/client/jtag/detail/Connection.h"
#include "tests/support/remote/ClientTest.h"

using namespace remote;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using namespace std::chrono_literals;

using PelCommand = ClientTest;
using Exchange = FakeServer::Exchange;

constexpr std::uint32_t kOutNumber = PEL_ARG_OUT | PEL_ARG_UINT32;

TEST_F(PelCommand, CarriesEveryTypeBothWays) {
    server.answerWith([](Exchange& exchange) {
        ArgumentReader in = exchange.request.arguments;
        exchange.begin(PEL_PACKET_REPLY);
        exchange.packet.u32(5);
        exchange.packet.u8(static_cast<std::uint8_t>(in.u8() + 1));
        exchange.packet.u64(in.u64() + 1);
        exchange.packet.f64(in.f64() / 2);
        exchange.packet.bytes(in.bytes(PEL_ARG_VECTOR), PEL_ARG_VECTOR);
        exchange.packet.u32(in.u32() + 1);
        exchange.send();
    });
    std::uint8_t small = 0;
    std::uint64_t large = 1ull << 40;
    double real = 0;
    std::uint32_t number = 7;
    PEL_CSTR_VECTOR from = PelContainer_vectorCStr_new();
    PelContainer_vectorCStr_appendCStr(from, "text");
    PelCstrVectorStream texts(&from);
    EXPECT_EQ(Pel_command(session, "f", PEL_ARG_IN | PEL_ARG_UINT8, 200u, PEL_ARG_OUT | PEL_ARG_UINT8, &small,
                          PEL_ARG_INOUT | PEL_ARG_ULL64, &large, PEL_ARG_IN | PEL_ARG_DOUBLE64, -0.5,
                          PEL_ARG_OUT | PEL_ARG_DOUBLE64, &real, PEL_ARG_INOUT | PEL_ARG_VECTOR,
                          static_cast<PelContainerStream*>(&texts), PEL_ARG_INOUT | PEL_ARG_UINT32, &number,
                          PEL_ARG_END),
              0u)
        << "a status that is no failure becomes 0";
    EXPECT_EQ(small, 201);
    EXPECT_EQ(large, (1ull << 40) + 1);
    EXPECT_EQ(real, -0.25);
    EXPECT_EQ(number, 8u);
    EXPECT_EQ(PelContainer_vectorCStr_size(from), 1u);
    EXPECT_STREQ(PelContainer_vectorCStr_getCStr(from, 0), "text");
    PelContainer_vectorCStr_delete(from);
}

TEST_F(PelCommand, RefusesArgumentsThatMakeNoSense) {
    const std::vector<const char*> texts(99, "x");
    EXPECT_EQ(Pel_command(session, "f", PEL_ARG_IN | 0x33u, PEL_ARG_END), PELJTAG_FAILURE);
    EXPECT_EQ(Pel_command(session, "f", PEL_ARG_IN | PEL_ARG_CSTR_ARRAY, texts.data(), PEL_ARG_END),
              PELJTAG_FAILURE);
    const auto send = [&](std::uint32_t count) {
        return Pel_command(session, "f", PEL_ARG_IN | PEL_ARG_UINT32, count, PEL_ARG_IN | PEL_ARG_CSTR_ARRAY,
                           texts.data(), PEL_ARG_END);
    };
    EXPECT_EQ(send(98), PELJTAG_SUCCESS) << "with their number they fill all places";
    EXPECT_EQ(send(99), PELJTAG_FAILURE);
    EXPECT_THAT(messages, testing::Each("0 256 Pel Client: Bad command args."));
    const std::uint8_t bytes[] = {1};
    EXPECT_EQ(Pel_command(session, "f", PEL_ARG_IN | PEL_ARG_UINT8_ARRAY, bytes, PEL_ARG_END),
              PELJTAG_FAILURE);
    EXPECT_EQ(messages.back(), "65536 256 Pel Client: bad array arg");
    EXPECT_EQ(server.requests().size(), 1u);
}

TEST_F(PelCommand, RefusesRepliesThatDontFit) {
    struct Case {
        const char* message;
        void (*answer)(Exchange&);
    };
    const Case cases[] = {
        {"Pel Client: response missing status argument.\n",
         [](Exchange& exchange) {
             exchange.begin(PEL_PACKET_REPLY);
             exchange.send();
         }},
        {"Pel Client: Command Response argument mismatch - argType is not UINT32.\n",
         [](Exchange& exchange) {
             exchange.begin(PEL_PACKET_REPLY);
             exchange.packet.u8(0);
             exchange.send();
         }},
        {"Pel Client: Command Response argument mismatch - argType is not UINT8_ARRAY.\n",
         [](Exchange& exchange) { exchange.reply(0, {"text"}); }},
        {"Pel Client: Command Response argument mismatch - argType is not a Container.\n",
         [](Exchange& exchange) {
             exchange.reply(0, {Bytes{"", PEL_ARG_HASH_MAP}});
         }},
        {"Pel Client: Command Response argument mismatch - UINT8_ARRAY sizes are different.\n",
         [](Exchange& exchange) {
             exchange.reply(0, {1u, "abc", std::vector{1u, 2u}});
         }},
        {"Pel Client: Command Response argument mismatch - UINT32_ARRAY sizes are different.\n",
         [](Exchange& exchange) {
             exchange.reply(0, {1u, "abcd", std::vector{1u, 2u, 3u}});
         }},
        {"Pel Client: Command Response argument mismatch - Invalid argType.\n",
         [](Exchange& exchange) {
             exchange.reply(0, {1u, "abcd", std::vector{1u, 2u}, 1u});
         }},
        {"Pel Client: read buffer overflow.",  // an array that goes on behind the packet
         [](Exchange& exchange) {
             exchange.begin(PEL_PACKET_REPLY);
             exchange.packet.u32(0);
             exchange.packet.u32(1);
             exchange.packet.bytes({});
             std::string bytes = joined(exchange.packet.finish());
             bytes[bytes.size() - 4] = 4;
             exchange.sendBytes(bytes);
         }},
        {"Pel Client: read buffer overflow.",  // no room for the header
         [](Exchange& exchange) {
             exchange.sendBytes({"\x10\0\0\0 12345678901", 16});
         }},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.message);
        messages.clear();
        server.answerWith(test.answer);
        std::uint32_t number = 9, words[] = {9, 9};
        char text[] = "####";
        EXPECT_EQ(Pel_command(session, "f", kOutNumber, &number, PEL_ARG_OUT | PEL_ARG_UINT8_ARRAY, text,
                              PEL_ARG_IN | PEL_ARG_UINT32, 4u, PEL_ARG_OUT | PEL_ARG_UINT32_ARRAY, words,
                              PEL_ARG_IN | PEL_ARG_UINT32, 2u, PEL_ARG_END),
                  PELJTAG_FAILURE);
        EXPECT_THAT(messages, ElementsAre("65536 256 " + std::string(test.message)));
        EXPECT_EQ(number, 9u) << "outputs change together or not at all";
        EXPECT_STREQ(text, "####");
        EXPECT_EQ(words[0], 9u);
    }
    server.answerWith(FakeServer::succeed);
    EXPECT_EQ(Pel_command(session, "f", PEL_ARG_END), PELJTAG_SUCCESS) << "the connection is still good";
}

TEST_F(PelCommand, ClosesAConnectionThatIsOutOfStep) {
    struct Case {
        std::string_view bytes;
        const char* message;
        bool isOfSession;
    };
    const Case cases[] = {
        {{"\x01\x65\xcd\x1d", 4}, "Pel Client: read packet too big for buffer.", true},  // 500,000,001
        {{"\x0b\0\0\0", 4}, "Pel Client: read buffer overflow.", true},
        {{"\x19\0\0\0 and then nothing", 20},
         "Client did not receive response, the server closed the connection.",
         false},
        {{}, "Client did not receive response, the server closed the connection.", false},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.message);
        ASSERT_EQ(createSession(), PELJTAG_SUCCESS);
        messages.clear();
        server.answerWith([&](Exchange& exchange) {
            exchange.sendBytes(test.bytes);
            exchange.hangUp();
        });
        EXPECT_EQ(Pel_command(session, "f", PEL_ARG_END), PELJTAG_FAILURE);
        EXPECT_EQ(Pel_command(session, "f", PEL_ARG_END), PELJTAG_FAILURE) << "in silence";
        const std::string teller = std::to_string(test.isOfSession ? session : 0);
        EXPECT_THAT(messages, ElementsAre(teller + " 256 " + test.message));
        server.answerWith(FakeServer::succeed);
    }
}

TEST(Connection, WaitsForAReplyButNotForItsRest) {
    FakeServer server([](Exchange& exchange) {
        std::this_thread::sleep_for(100ms);
        exchange.sendBytes({"\x19\0\0\0", 4});
    });
    Connection connection(20ms);
    ASSERT_TRUE(connection.open("localhost", server.port()));
    PacketWriter request;
    request.beginRequest(0, 0, "f");
    ASSERT_TRUE(connection.send(request.finish()));
    std::span<const std::uint8_t> packet;
    EXPECT_FALSE(connection.receive(&packet));
    EXPECT_EQ(connection.problem().text,
              "Client did not receive response, recv failed. Error: " + std::to_string(ETIMEDOUT));
    EXPECT_FALSE(connection.isOpen());
}

TEST_F(PelCommand, TakesNoAnswerForThatToAnotherCall) {
    struct Case {
        std::uint32_t age;  // of the packet before the reply, in calls
        std::uint32_t number;
    };
    for (const Case& test : {Case{1, 7}, Case{999, 7}, Case{1000, 0}, Case{0xFFFFFFFF, 0}}) {
        server.answerWith([&](Exchange& exchange) {
            exchange.packet.beginAnswer(exchange.request.sequence - test.age, 0, PEL_PACKET_REPLY);
            exchange.packet.u32(0);
            exchange.packet.u32(1);
            exchange.send();
            exchange.reply(0, {7u});
        });
        std::uint32_t number = 0;
        EXPECT_EQ(Pel_command(session, "f", kOutNumber, &number, PEL_ARG_END), PELJTAG_SUCCESS);
        EXPECT_EQ(number, test.number) << test.age;
    }
}

std::vector<std::uint32_t> progress;
std::uint32_t keepProgress(std::uint32_t session, std::uint32_t total, std::uint32_t current,
                           std::uint32_t phase) {
    progress = {session, total, current, phase};
    return 0;
}

TEST_F(PelCommand, TellsMessagesAndProgressInOrder) {
    server.answerWith([](Exchange& exchange) {
        const auto report = [&](std::initializer_list<std::uint32_t> values) {
            exchange.begin(PEL_PACKET_PROGRESS);
            for (const std::uint32_t value : values) exchange.packet.u32(value);
            exchange.send();
        };
        const auto say = [&](std::uint32_t kind, const char* text) {
            exchange.begin(kind);
            exchange.packet.text(text);
            exchange.send();
        };
        say(512, "careful");
        say(8, "nobody hears this");
        say(32768, nullptr);
        report({100, 50, 1});
        report({100, 60});
        exchange.reply(0);
    });
    const PelJtagProgressFunc function = keepProgress;
    progress.clear();
    EXPECT_EQ(Pel_command(session, "f", PEL_ARG_IN | PEL_ARG_PROGRESS, function, PEL_ARG_END),
              PELJTAG_SUCCESS);
    EXPECT_THAT(progress, ElementsAre(session, 100, 50, 1));
    EXPECT_THAT(messages, ElementsAre("65536 512 careful", "65536 32768 ",
                                      "65536 256 Pel Client: wrong arg count for progress update."));
}

std::uint32_t callAgain(std::uint32_t session, std::uint32_t, std::uint32_t, std::uint32_t) {
    std::uint32_t other = 0;
    EXPECT_EQ(Pel_command(session, "g", PEL_ARG_END), PELJTAG_FAILURE);
    EXPECT_EQ(PelJtag_session_create(nullptr, 0, nullptr, &other), PELJTAG_FAILURE);
    EXPECT_EQ(PelJtag_session_destroy(session), PELJTAG_FAILURE);
    return 1;
}

TEST_F(PelCommand, RefusesACallDuringACall) {
    server.answerWith([](Exchange& exchange) {
        exchange.begin(PEL_PACKET_PROGRESS);
        for (const std::uint32_t value : {2, 1, 1}) exchange.packet.u32(value);
        exchange.send();
        exchange.reply(0, {7u});
    });
    const PelJtagProgressFunc function = callAgain;
    std::uint32_t number = 0;
    EXPECT_EQ(
        Pel_command(session, "f", PEL_ARG_IN | PEL_ARG_PROGRESS, function, kOutNumber, &number, PEL_ARG_END),
        PELJTAG_SUCCESS);
    EXPECT_EQ(number, 7u) << "the outer call goes on";
    EXPECT_THAT(messages,
                testing::Contains("65536 256 Pel Client: a message or progress function cannot call the "
                                  "server."));
    EXPECT_EQ(server.requests().size(), 1u);
}

TEST_F(PelCommand, TellsAMessageFunctionWhyItCantAskAndThenNoMore) {
    const auto askTwice = [](std::uint32_t handle, std::uint32_t type, const char* text) {
        keepMessage(handle, type, text);
        for (int i = 0; i < 2; ++i) EXPECT_EQ(Pel_command(handle, "g", PEL_ARG_END), PELJTAG_FAILURE);
    };
    const std::string port = "port=" + std::to_string(server.port());
    const char* const argument = port.c_str();
    ASSERT_EQ(PelJtag_session_create(askTwice, 1, &argument, &session), PELJTAG_SUCCESS);
    server.answerWith([](Exchange& exchange) {
        exchange.begin(PEL_MSG_WARNING);
        exchange.packet.text("careful");
        exchange.send();
        exchange.reply(0);
    });
    for (int i = 0; i < 2; ++i) {
        messages.clear();
        EXPECT_EQ(Pel_command(session, "f", PEL_ARG_END), PELJTAG_SUCCESS);
        const std::string refusal =
            "65537 256 Pel Client: a message or progress function cannot call the server.";
        EXPECT_THAT(messages, ElementsAre("65537 512 careful", refusal, refusal));
    }
}

TEST_F(PelCommand, LetsThreadsFollowEachOther) {
    server.answerWith([](Exchange& exchange) { exchange.reply(0, {exchange.request.session}); });
    std::vector<std::thread> threads;
    for (std::uint32_t i = 1; i <= 4; ++i) {
        threads.emplace_back([i] {
            for (int times = 0; times < 100; ++times) {
                std::uint32_t number = 0;
                EXPECT_EQ(Pel_command(i, "f", kOutNumber, &number, PEL_ARG_END), PELJTAG_SUCCESS);
                EXPECT_EQ(number, i);
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
}

TEST_F(PelCommand, KeepsTheConnectionFromForkedProcesses) {
    const auto useSession = [&] {
        const std::uint32_t flush = PelJtag_target_flush(session), destroy = PelJtag_session_destroy(session);
        std::_Exit(PELJTAG_FAILED(flush) && PELJTAG_FAILED(destroy) ? 0 : 1);
    };
    EXPECT_EXIT(useSession(), testing::ExitedWithCode(0), "");
    FakeServer other;
    const auto beginAnother = [&, parents = session] {
        const std::string port = "port=" + std::to_string(other.port());
        const char* const argument = port.c_str();
        PelJtag_session_create(nullptr, 1, &argument, &session);
        PelJtag_session_destroy(parents);
        std::_Exit(PelJtag_target_flush(session) == PELJTAG_SUCCESS && session != parents ? 0 : 1);
    };
    EXPECT_EXIT(beginAnother(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(PelJtag_target_flush(session), PELJTAG_SUCCESS);
    EXPECT_THAT(server.requests(), ElementsAre("PelJtag_target_flush 65536"));
}

TEST_F(PelCommand, CarriesLargeData) {
    std::vector<std::uint8_t> sent(25'000'000), received(sent.size());
    std::iota(sent.begin(), sent.end(), std::uint8_t{0});
    server.answerWith([](Exchange& exchange) {
        ArgumentReader in = exchange.request.arguments;
        exchange.begin(PEL_PACKET_REPLY);
        exchange.packet.u32(0);
        exchange.packet.borrowedBytes(in.bytes());
        exchange.send();
    });
    const auto size = static_cast<std::uint32_t>(sent.size());
    EXPECT_EQ(Pel_command(session, "f", PEL_ARG_IN | PEL_ARG_UINT8_ARRAY, sent.data(),
                          PEL_ARG_IN | PEL_ARG_UINT32, size, PEL_ARG_OUT | PEL_ARG_UINT8_ARRAY,
                          received.data(), PEL_ARG_IN | PEL_ARG_UINT32, size, PEL_ARG_END),
              PELJTAG_SUCCESS);
    EXPECT_TRUE(sent == received);
    EXPECT_EQ(Pel_command(session, "f", PEL_ARG_IN | PEL_ARG_UINT8_ARRAY, sent.data(),
                          PEL_ARG_IN | PEL_ARG_UINT32, 600'000'000u, PEL_ARG_END),
              PELJTAG_FAILURE);
    EXPECT_THAT(messages, ElementsAre("65536 256 Pel Client: the request is larger than the server takes."));
}

}  // namespace
