#pragma once

#include <gtest/gtest.h>

#include <optional>
#include <string>
#include <vector>

#include "remote/server/Pel_Server.h"
#include "tests/support/recorder/EngineTest.h"
#include "tests/support/remote/PacketText.h"

// Base for tests that talk to the debug server as a client does, but without a network, while the recording
// plug-in plays the cable.
class ServerTest : public EngineTest, public Pel_ServerSocketIF {
protected:
    ServerTest() { start({}); }

    void start(const ServerSettings& settings) {
        server.reset();
        server.emplace(settings, *this);
    }

    static ClientRecord clientOnPort(const char* port) {
        ClientRecord client;
        client.host = "127.0.0.1";
        client.port = port;
        return client;
    }

    // Sends a request and answers all that comes back, a line for each packet as describe() has it.
    std::string send(ClientRecord& sender, const std::string& packet) {
        const std::span bytes(reinterpret_cast<const std::uint8_t*>(packet.data()), packet.size());
        sequence_ = remote::readRequest(bytes).sequence;
        answers_.clear();
        server->dispatch(bytes, sender);
        return answers_;
    }
    template <class... Arguments>
    std::string ask(ClientRecord& sender, std::uint32_t handle, const char* name,
                    const Arguments&... arguments) {
        return send(sender, request(++sequence_, handle, name, arguments...));
    }
    template <class... Arguments>
    std::string ask(const char* name, const Arguments&... arguments) {
        return ask(client, session, name, arguments...);
    }

    std::string createSession(ClientRecord& owner, std::vector<const char*> arguments = {}) {
        arguments.push_back("PELRT_SERVER_VERSION=12.1");
        remote::PacketWriter packet;
        packet.beginRequest(++sequence_, 0, "PelJtag_session_create");
        packet.u32(static_cast<std::uint32_t>(arguments.size()));
        for (const char* const argument : arguments) packet.text(argument);
        return send(owner, joined(packet.finish()));
    }

    // Gives the client of most tests a session, and the recording plug-in as its target.
    void openTarget() {
        ASSERT_EQ(createSession(client), "reply 0: 65536\n");
        session = client.sessions.at(0);
        ASSERT_EQ(ask("PelJtag_target_open", "recorder", 0u, 1u, cable_.argument().c_str()).substr(0, 8),
                  "reply 0:");
        cable_.calls.clear();
    }

    std::optional<Pel_Server> server;
    ClientRecord client = clientOnPort("1");
    std::uint32_t session = 0;
    bool isExiting = false;
    bool isGone = false;  // the client that asks

private:
    void send(Parts parts) override {
        const std::string packet = joined(parts);
        EXPECT_EQ(remote::readAnswer({reinterpret_cast<const std::uint8_t*>(packet.data()), packet.size()})
                      .sequence,
                  sequence_);
        answers_ += describe(packet) + '\n';
    }
    bool isClientGone() const override { return isGone; }
    void requestExit() override { isExiting = true; }

    std::string answers_;
    std::uint32_t sequence_ = 100;
};
