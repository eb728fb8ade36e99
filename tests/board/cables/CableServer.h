#pragma once

#include <atomic>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <thread>

#include "tests/board/cables/ServedCable.h"

namespace board {

// A cable server on a free port of this machine and, if its options say so, at the local socket "tambor0" in
// a folder of its own. It serves any number of clients on one thread, which holds the mutex for each request.
class CableServer {
public:
    // Throws std::runtime_error when it can't listen.
    CableServer(Board& board, std::mutex& boardMutex, const CableOptions& options, Say complain);
    ~CableServer();

    // The variables that lead a program here.
    std::map<std::string, std::string> environment() const;

    ServedCable cable;
    std::uint64_t localRequests = 0;  // of all, those that came through the local socket

private:
    struct Client {
        platform::Socket socket;
        bool isLocal;
    };

    void listenLocally();
    void run();
    bool serve(Client& client);

    std::mutex& mutex_;
    platform::ListeningSocket listener_, localListener_;
    std::string folder_;
    std::list<Client> clients_;
    std::atomic<bool> isStopping_ = false;
    std::thread thread_;
};

}  // namespace board
