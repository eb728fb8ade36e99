#pragma once

#include <cstdint>
#include <mutex>
#include <thread>

#include "platform/network/Socket.h"
#include "tests/board/Board.h"
#include "tests/board/VirtualCable.h"

namespace board {

// Serves a board to the clients that connect on this machine, one after the other, on a thread of its own.
class Server {
public:
    // Port 0 takes any free one. Throws std::runtime_error when it cannot be had. The board must outlive
    // the server. `say` may be null.
    Server(Board& board, std::uint16_t port, const VirtualCable::Options& options, Say say);
    ~Server();

    std::uint16_t port() const { return listener_.port(); }

    // Runs `look()` between two exchanges, the only safe time to touch the board.
    template <class Look>
    auto betweenExchanges(Look look) {
        const std::lock_guard lock(boardMutex_);
        return look();
    }

    // For other roads to the same board.
    std::mutex& boardMutex() { return boardMutex_; }

    // Shifts that clients have asked for.
    std::uint64_t exchanges() {
        return betweenExchanges([this] { return exchanges_; });
    }

private:
    void run();

    Board& board_;
    VirtualCable::Options options_;
    Say say_;
    std::mutex boardMutex_;  // the board and the number
    std::uint64_t exchanges_ = 0;
    platform::ListeningSocket listener_;
    std::mutex clientMutex_;  // the two below
    platform::Socket client_;
    bool stopping_ = false;
    std::thread thread_;
};

}  // namespace board
