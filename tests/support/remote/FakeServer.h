#pragma once

#include <atomic>
#include <cstdint>
#include <cstdio>
#include <functional>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <variant>
#include <vector>

#include "platform/network/Socket.h"
#include "remote/protocol/PacketWriter.h"
#include "tests/support/remote/PacketText.h"

// What a reply brings: numbers, the bytes of texts and buffers, words, and a string container as Bytes.
using Value = std::variant<std::uint32_t, std::string, Words, Bytes>;
using Values = std::vector<Value>;

// The debug server as its clients see it, for one connection after the other. It answers every request as the
// test says, and keeps what it was asked.
class FakeServer {
public:
    // What came with a request, and how to answer it.
    class Exchange {
    public:
        Exchange(const remote::Request& request, platform::Socket& peer) : request(request), peer_(peer) {}

        void reply(std::uint32_t status, const Values& outputs = {}) {
            begin(remote::PEL_PACKET_REPLY);
            packet.u32(status);
            for (const Value& output : outputs) {
                std::visit([&](const auto& value) { write(packet, value); }, output);
            }
            send();
        }
        // Any packet: begin, put arguments into `packet`, send.
        void begin(std::uint32_t kind) { packet.beginAnswer(request.sequence, request.session, kind); }
        void send() {
            for (const auto part : packet.finish()) peer_.send({part}, platform::kNoTimeout);
        }
        void sendBytes(std::string_view bytes) {
            peer_.send(bytes.data(), bytes.size(), platform::kNoTimeout);
        }
        void hangUp() { peer_.shutdown(); }

        const remote::Request& request;
        remote::PacketWriter packet;

    private:
        platform::Socket& peer_;
    };
    using Handler = std::function<void(Exchange&)>;

    explicit FakeServer(Handler handler = succeed)
        : listener_(platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine)),
          handler_(std::move(handler)),
          thread_([this] { run(); }) {}

    ~FakeServer() {
        isEnding_ = true;
        {
            const std::lock_guard lock(mutex_);
            peer_.shutdown();
        }
        thread_.join();
    }

    std::uint16_t port() const { return listener_.port(); }

    void answerWith(Handler handler) {
        const std::lock_guard lock(mutex_);
        handler_ = std::move(handler);
    }

    // Creates sessions, and does all else without outputs.
    static void succeed(Exchange& exchange) {
        const bool isNew = exchange.request.name == "PelJtag_session_create";
        exchange.reply(0, isNew ? Values{kSession} : Values{});
    }
    static constexpr std::uint32_t kSession = 0x10000;

    // The requests since the last question: "NAME SESSION", then the arguments. A zero byte is a dot.
    std::vector<std::string> requests() {
        const std::lock_guard lock(mutex_);
        return std::exchange(requests_, {});
    }

private:
    void run() {
        while (!isEnding_) {
            platform::Socket peer = listener_.accept(std::chrono::milliseconds(20));
            if (!peer.isOpen()) continue;
            {
                const std::lock_guard lock(mutex_);
                peer_ = std::move(peer);
            }
            while (!isEnding_ && serve()) continue;
            const std::lock_guard lock(mutex_);
            peer_.close();
        }
    }

    bool serve() {
        std::vector<std::uint8_t> packet(4);
        std::uint32_t size = 0;
        if (!peer_.receive(&size, sizeof size, platform::kNoTimeout)) return false;
        packet.resize(size);
        if (!peer_.receive(packet.data() + 4, size - 4, platform::kNoTimeout)) return false;
        const remote::Request request = remote::readRequest(packet);
        Exchange exchange(request, peer_);
        Handler handler;
        {
            const std::lock_guard lock(mutex_);
            requests_.push_back(describe(request));
            handler = handler_;
        }
        handler(exchange);
        return true;
    }

    static std::string describe(const remote::Request& request) {
        std::string text = std::string(request.name) + ' ' + std::to_string(request.session);
        remote::ArgumentReader in = request.arguments;
        while (in.nextType() != 0 && in.failure() == remote::ArgumentReader::Failure::None)
            text += ' ' + nextValue(in);
        return text;
    }

    platform::ListeningSocket listener_;
    std::atomic<bool> isEnding_ = false;
    std::mutex mutex_;  // of what follows
    platform::Socket peer_;
    Handler handler_;
    std::vector<std::string> requests_;
    std::thread thread_;
};
