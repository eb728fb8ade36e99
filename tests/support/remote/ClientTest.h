#pragma once

#include <gmock/gmock.h>

#include <cstring>
#include <string>
#include <vector>

#include "engine/api/PelJtag.h"
#include "tests/support/remote/FakeServer.h"

// Where calls put their outputs.
struct Outputs {
    std::uint32_t number[8] = {};
    char text[8][16];
    std::uint32_t words[4] = {};
};

// One call of a client library: what it asks the server, and what it makes of the answer.
struct ClientCall {
    const char* request;  // as FakeServer::requests() tells it
    // What the server answers. Numbers have to arrive in Outputs::number in their order, texts in
    // Outputs::text, and words in Outputs::words.
    Values reply;
    std::uint32_t (*run)(std::uint32_t session, Outputs& out);
};

// CALL(function, arguments of the request, (outputs of the reply), arguments behind the session…)
#define DORVEL_LIST(...) __VA_ARGS__
#define CALL(function, sent, reply, ...)                                          \
    ClientCall {                                                                  \
#function " 65536" sent, Values{DORVEL_LIST reply},                             \
            []([[maybe_unused]] std::uint32_t session, [[maybe_unused]] Outputs& out) { \
                return static_cast<std::uint32_t>(function(session __VA_OPT__(, ) __VA_ARGS__)); \
            } \
    }

// A session at a server that answers as the test wants.
class ClientTest : public testing::Test {
protected:
    void SetUp() override {
        messages.clear();
        ASSERT_EQ(createSession(), PELJTAG_SUCCESS);
        server.requests();
    }
    void TearDown() override {
        server.answerWith(FakeServer::succeed);
        PelJtag_session_destroy(session);
    }

    std::uint32_t createSession() {
        const std::string port = "port=" + std::to_string(server.port());
        const char* const arguments[] = {port.c_str()};
        return PelJtag_session_create(keepMessage, 1, arguments, &session);
    }

    // "SESSION TYPE TEXT"
    static inline std::vector<std::string> messages;
    static void keepMessage(std::uint32_t handle, std::uint32_t type, const char* text) {
        messages.push_back(std::to_string(handle) + ' ' + std::to_string(type) + ' ' + text);
    }

    void expectCalls(std::initializer_list<ClientCall> calls) {
        for (const ClientCall& call : calls) {
            SCOPED_TRACE(call.request);
            server.answerWith([&](FakeServer::Exchange& exchange) { exchange.reply(0, call.reply); });
            Outputs out;
            std::memset(out.text, '#', sizeof out.text);
            EXPECT_EQ(call.run(session, out), 0u);
            EXPECT_THAT(server.requests(), testing::ElementsAre(call.request));
            EXPECT_EQ(arrived(out, call.reply), call.reply);
        }
        EXPECT_THAT(messages, testing::IsEmpty());
    }

    FakeServer server;
    std::uint32_t session = 0;

private:
    // The outputs in the order and of the types of the reply.
    static Values arrived(const Outputs& out, const Values& reply) {
        Values values;
        const std::uint32_t* number = out.number;
        const auto* text = out.text;
        for (const Value& value : reply) {
            if (std::holds_alternative<std::uint32_t>(value)) {
                values.emplace_back(*number++);
            } else if (const auto* bytes = std::get_if<std::string>(&value)) {
                EXPECT_EQ((*text)[bytes->size()], '#') << "written beyond its length";
                values.emplace_back(std::string(*text++, bytes->size()));
            } else {
                const std::size_t count = std::get<Words>(value).size();
                values.emplace_back(Words(out.words, out.words + count));
            }
        }
        return values;
    }
};
