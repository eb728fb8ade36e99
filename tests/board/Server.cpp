/*
 * Accepts clients one at a time on its own thread and lets a VirtualCable serve each until it
 * leaves. Every shift reaches the board under boardMutex_, while clientMutex_ guards the handover
 * of client_ between this thread and the destructor.
 */
#include "tests/board/Server.h"

#include <cstring>
#include <stdexcept>
#include <utility>

namespace board {

Server::Server(Board& board, std::uint16_t port, const VirtualCable::Options& options, Say say)
    : board_(board),
      options_(options),
      say_(say ? std::move(say) : [](std::string_view) {}),
      listener_(platform::ListeningSocket::open(port, platform::ListeningSocket::Peers::ThisMachine)) {
    if (!listener_.isOpen()) {
        throw std::runtime_error(text("Cannot listen on port %u: %s. Choose another one with --port.", port,
                                      std::strerror(listener_.error())));
    }
    // Started last, since run() uses the listener and the other members at once.
    thread_ = std::thread([this] { run(); });
}

Server::~Server() {
    {
        const std::lock_guard lock(clientMutex_);
        // Set under the lock that run() takes to store a client. Either run() sees the flag and
        // returns, or its client is already in client_ and the shutdown ends its session.
        stopping_ = true;
        client_.shutdown();
    }
    // Wakes the thread when it waits for a client.
    const platform::Socket nobody =
        platform::Socket::connect("127.0.0.1", listener_.port(), std::chrono::seconds(1));
    thread_.join();
}

void Server::run() {
    while (true) {
        platform::Socket client = listener_.accept(platform::kNoTimeout);
        {
            const std::lock_guard lock(clientMutex_);
            if (stopping_) return;
            client_ = std::move(client);
        }
        // A failed accept leaves a closed socket here, and the loop tries again.
        if (!client_.isOpen()) continue;
        say_("client connected");
        const Shift shift = [this](const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo,
                                   std::uint32_t clocks) {
            const std::lock_guard lock(boardMutex_);
            ++exchanges_;
            board_.shift(tms, tdi, tdo, clocks);
        };
        VirtualCable(client_, options_, shift, say_).serve();
        say_("client left");
        // The destructor may be shutting down client_ at this moment, so closing it needs the
        // lock.
        const std::lock_guard lock(clientMutex_);
        client_.close();
    }
}

}  // namespace board
