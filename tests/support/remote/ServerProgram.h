#pragma once

#include <unistd.h>

#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "platform/network/Socket.h"
#include "platform/process/ChildProcess.h"

// The debug server as a program, with a console that the test types on. It ends with the object.
class ServerProgram {
public:
    static constexpr platform::Timeout kPatience = std::chrono::seconds(20);

    // With these switches, and one that has it serve on port() unless that isn't wanted.
    explicit ServerProgram(const std::vector<std::string>& switches = {}, bool serves = true) {
        std::vector<std::string> words = {std::string(std::getenv("DORVEL")) + "/bin/linux64/pel_server"};
        words.insert(words.end(), switches.begin(), switches.end());
        if (serves) words.insert(words.end(), {"-port", std::to_string(port_)});
        process_ = platform::ChildProcess::start(words, {.readOutput = true, .writeInput = true});
    }
    ~ServerProgram() {
        process_->end();
        process_->wait(kPatience);
    }

    std::uint16_t port() const { return port_; }
    std::uint32_t process() const { return process_->id(); }

    // A connection to the server on this port, once it takes some.
    static platform::Socket connect(std::uint16_t port) {
        const auto end = std::chrono::steady_clock::now() + kPatience;
        platform::Socket socket;
        while (!socket.isOpen() && std::chrono::steady_clock::now() < end) {
            socket = platform::Socket::connect("127.0.0.1", port, kPatience);
            if (!socket.isOpen()) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return socket;
    }

    void type(const std::string& text) { process_->writeInput(text.data(), text.size()); }
    void endInput() { process_->closeInput(); }

    // What it has shown since the last call, up to the end of this text. Gives up after a while.
    std::string waitFor(const std::string& text) {
        using enum platform::ChildProcess::Event;
        std::size_t place = 0;
        bool goesOn = true;
        while ((place = shown_.find(text)) == std::string::npos && goesOn) {
            goesOn = process_->wait(kPatience, 1) == Output;
            shown_ += process_->takeOutput();
        }
        const std::size_t end = place == std::string::npos ? shown_.size() : place + text.size();
        std::string taken = shown_.substr(0, end);
        shown_.erase(0, end);
        return taken;
    }

    // Waits for the end of the program; -1 when it doesn't come. `rest` receives what it still showed.
    int exitCode(std::string* rest = nullptr) {
        const bool hasEnded = process_->wait(kPatience) == platform::ChildProcess::Event::Ended;
        if (rest) *rest = shown_ + process_->takeOutput();
        return hasEnded && process_->result().signal == 0 ? process_->result().exitCode : -1;
    }

    // The system can name the same free port to two tests that run at once. So each process looks for one
    // from a place of its own onwards, below those that the system gives.
    static std::uint16_t freePort() {
        using platform::ListeningSocket;
        static std::uint16_t next = 10000 + ::getpid() % 1000 * 10;
        while (!ListeningSocket::open(next, ListeningSocket::Peers::AnyMachine).isOpen()) ++next;
        return next++;
    }

private:
    std::uint16_t port_ = freePort();
    std::unique_ptr<platform::ChildProcess> process_;
    std::string shown_;
};
