/*
 * Plays the debug server within the test's process. A thread of its own accepts one connection at
 * a time, reads a request, notes it as text and calls the handler, which answers through an
 * Exchange. The mutex guards the notes, the handler and the changes of the socket, since the
 * test's thread uses them too. It isn't held during a receive or in the handler, so a handler may
 * itself call answerWith() or requests().
 */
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

#include "platform/Socket.h"
#include "remote/protocol/PacketWriter.h"

// Values of a packet: numbers, the bytes of texts and buffers, words, and the bytes of a string container.
struct Container {
    // A type of its own, so that the variant can tell a container from a text and put() can mark
    // it as PEL_ARG_HASH_MAP.
    std::string bytes;
    bool operator==(const Container&) const = default;
};
using Value = std::variant<std::uint32_t, std::string, std::vector<std::uint32_t>, Container>;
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
            for (const Value& output : outputs) put(output);
            send();
        }
        // Any packet: begin, put arguments into `packet`, send.
        void begin(std::uint32_t kind) { packet.beginAnswer(request.sequence, request.session, kind); }
        void send() {
            for (const auto part : packet.finish()) peer_.send({part}, platform::kNoTimeout);
        }
        // Goes past the packet writer, so a test can send a packet that is incomplete or damaged.
        void sendBytes(std::string_view bytes) {
            peer_.send(bytes.data(), bytes.size(), platform::kNoTimeout);
        }
        // The next receive in serve() then fails, and run() turns to the next connection.
        void hangUp() { peer_.shutdown(); }

        // Refers to a local variable of serve(), so neither it nor the exchange may be kept after
        // the handler returns.
        const remote::Request& request;
        remote::PacketWriter packet;

    private:
        void put(const Value& value) {
            if (const auto* number = std::get_if<std::uint32_t>(&value)) packet.u32(*number);
            if (const auto* bytes = std::get_if<std::string>(&value)) packet.bytes(asBytes(*bytes));
            if (const auto* words = std::get_if<std::vector<std::uint32_t>>(&value)) packet.words(*words);
            if (const auto* map = std::get_if<Container>(&value)) {
                packet.bytes(asBytes(map->bytes), remote::PEL_ARG_HASH_MAP);
            }
        }
        static std::span<const std::uint8_t> asBytes(const std::string& text) {
            return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
        }

        platform::Socket& peer_;
    };
    using Handler = std::function<void(Exchange&)>;

    // Port 0 lets the system choose a free one, which port() then tells.
    explicit FakeServer(Handler handler = succeed)
        : listener_(platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine)),
          handler_(std::move(handler)),
          thread_([this] { run(); }) {}

    ~FakeServer() {
        // Must come before the shutdown. The shutdown wakes a receive that would otherwise wait
        // without limit; a connection stored only after it is never served, because run() looks at
        // the flag first.
        isEnding_ = true;
        {
            const std::lock_guard lock(mutex_);
            peer_.shutdown();
        }
        thread_.join();
    }

    std::uint16_t port() const { return listener_.port(); }

    // Counts from the next request on, as serve() works with a copy of the handler.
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
            // The short limit lets the loop notice the end even if nobody connects.
            platform::Socket peer = listener_.accept(std::chrono::milliseconds(20));
            if (!peer.isOpen()) continue;
            {
                const std::lock_guard lock(mutex_);
                peer_ = std::move(peer);
            }
            while (!isEnding_ && serve()) continue;
            // The destructor may be shutting down the same socket at this moment.
            const std::lock_guard lock(mutex_);
            peer_.close();
        }
    }

    bool serve() {
        std::vector<std::uint8_t> packet(4);
        std::uint32_t size = 0;
        if (!peer_.receive(&size, sizeof size, platform::kNoTimeout)) return false;
        // The size counts its own four bytes: for 24, another 20 are read behind them. Those first
        // four stay zero in the packet.
        packet.resize(size);
        if (!peer_.receive(packet.data() + 4, size - 4, platform::kNoTimeout)) return false;
        const remote::Request request = remote::readRequest(packet);
        Exchange exchange(request, peer_);
        Handler handler;
        {
            const std::lock_guard lock(mutex_);
            // Noted before the answer goes out, so a client that has its answer finds the request
            // in requests().
            requests_.push_back(describe(request));
            handler = handler_;
        }
        handler(exchange);
        return true;
    }

    static std::string describe(const remote::Request& request) {
        std::string text = std::string(request.name) + ' ' + std::to_string(request.session);
        remote::ArgumentReader in = request.arguments;
        while (const std::uint8_t type = in.nextType()) {
            text += ' ' + argument(in, static_cast<remote::WireType>(type));
            // After damage the reader's place means nothing, so the rest isn't read.
            if (in.failure() != remote::ArgumentReader::Failure::None) return text + "DAMAGED";
        }
        return text;
    }

    static std::string argument(remote::ArgumentReader& in, remote::WireType type) {
        switch (type) {
            case remote::PEL_ARG_UINT32:
                return std::to_string(in.u32());
            case remote::PEL_ARG_UINT32_ARRAY: {
                std::string text;
                for (const std::uint32_t word : in.words())
                    text += (text.empty() ? "" : ",") + std::to_string(word);
                return '[' + text + ']';
            }
            default:
                return readable(in.bytes(type), type);
        }
    }

    // The bytes "a", 0 and 10 become a.%0a, and a space becomes %20, so that spaces only separate
    // arguments. More than 50 bytes give just their number, as in <51 bytes>.
    static std::string readable(std::span<const std::uint8_t> bytes, remote::WireType type) {
        if (bytes.size() > 50) return '<' + std::to_string(bytes.size()) + " bytes>";
        std::string text;
        for (const std::uint8_t byte : bytes) {
            char hex[8];
            std::snprintf(hex, sizeof hex, "%%%02x", byte);
            text += byte == 0                  ? "."
                    : byte > ' ' && byte < 127 ? std::string(1, static_cast<char>(byte))
                                               : hex;
        }
        if (type == remote::PEL_ARG_BYTES) return '\'' + text + '\'';
        // Types without a notation of their own show their number in front of the braces.
        return std::to_string(type) + '{' + text + '}';
    }

    platform::ListeningSocket listener_;
    std::atomic<bool> isEnding_ = false;
    std::mutex mutex_;  // of what follows
    platform::Socket peer_;
    Handler handler_;
    std::vector<std::string> requests_;
    // Declared last, since the thread uses the other members as soon as it is constructed.
    std::thread thread_;
};
