#pragma once

#include <string>
#include <thread>

#include "platform/network/Socket.h"

// A server that says the same bytes to its one client, whatever that asks.
class ScriptedServer {
public:
    enum class Then { HangsUp, SaysNothing };

    explicit ScriptedServer(std::string reply, Then then = Then::HangsUp)
        : thread_([this, reply = std::move(reply), then] { serve(reply, then); }) {}
    ~ScriptedServer() { heard(); }

    int port() const { return listener_.port(); }

    // All that the client has sent; it must have left.
    const std::string& heard() {
        if (!thread_.joinable()) return heard_;
        // Ends the wait for a client that never came.
        platform::Socket::connect("127.0.0.1", listener_.port(), platform::kNoTimeout);
        thread_.join();
        return heard_;
    }

private:
    void serve(const std::string& reply, Then then) {
        platform::Socket client = listener_.accept(platform::kNoTimeout);
        char piece[4096];
        while (const std::size_t size = client.receiveSome(piece, sizeof piece, platform::kNoTimeout)) {
            if (heard_.empty()) client.send(reply.data(), reply.size(), platform::kNoTimeout);
            if (then == Then::HangsUp) client.finishSending();
            heard_.append(piece, size);
        }
    }

    platform::ListeningSocket listener_ =
        platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine);
    std::string heard_;
    std::thread thread_;
};
