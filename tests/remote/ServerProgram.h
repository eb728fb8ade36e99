#pragma once

#include <fcntl.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <string>
#include <thread>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/Socket.h"

// The debug server as a program, with a console that the test types on. It ends with the object.
class ServerProgram {
public:
    // With these switches, and one that has it serve on port() unless that isn't wanted.
    explicit ServerProgram(std::vector<std::string> switches = {}, bool serves = true) {
        if (serves) switches.insert(switches.end(), {"-port", std::to_string(port_)});
        start([&] {
            std::string program = std::string(std::getenv("DORVEL")) + "/bin/linux64/pel_server";
            std::vector<char*> words = {program.data()};
            for (std::string& word : switches) words.push_back(word.data());
            words.push_back(nullptr);
            ::execv(words[0], words.data());
            return 127;
        });
    }
    // Runs a function in its place.
    template <class Function>
    requires std::is_invocable_r_v<int, Function, std::uint16_t>
    explicit ServerProgram(Function run) {
        start([&] { return run(port_); });
    }
    ~ServerProgram() {
        if (process_ > 0) {
            ::kill(process_, SIGKILL);
            ::waitpid(process_, nullptr, 0);
        }
        ::close(input_);
        ::close(output_);
    }
    ServerProgram(const ServerProgram&) = delete;

    std::uint16_t port() const { return port_; }
    pid_t process() const { return process_; }

    // A connection to the server, once it takes some.
    platform::Socket connect() const {
        const auto end = std::chrono::steady_clock::now() + kPatience;
        platform::Socket socket;
        while (!socket.isOpen() && std::chrono::steady_clock::now() < end) {
            socket = platform::Socket::connect("127.0.0.1", port_, kPatience);
            if (!socket.isOpen()) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return socket;
    }

    void type(const std::string& text) {
        [[maybe_unused]] const auto count = ::write(input_, text.data(), text.size());
    }
    void endInput() { ::close(std::exchange(input_, -1)); }

    // What it has shown since the last call, up to the end of this text. Gives up after a while.
    std::string waitFor(const std::string& text) {
        std::size_t place = 0;
        while ((place = shown_.find(text)) == std::string::npos && readMore()) {
        }
        const std::size_t end = place == std::string::npos ? shown_.size() : place + text.size();
        std::string taken = shown_.substr(0, end);
        shown_.erase(0, end);
        return taken;
    }

    // Waits for the end of the program; `rest` receives what it still showed.
    int exitCode(std::string* rest = nullptr) {
        while (readMore()) {
        }
        if (rest) *rest = shown_;
        int status = -1;
        ::waitpid(std::exchange(process_, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    static constexpr platform::Timeout kPatience = std::chrono::seconds(20);

private:
    template <class Child>
    void start(Child child) {
        int input[2], output[2];
        if (::pipe2(input, O_CLOEXEC) != 0 || ::pipe2(output, O_CLOEXEC) != 0) std::abort();
        process_ = ::fork();
        if (process_ == 0) {
            ::dup2(input[0], STDIN_FILENO);
            ::dup2(output[1], STDOUT_FILENO);
            ::close(input[1]);
            ::_exit(child());
        }
        ::close(input[0]);
        ::close(output[1]);
        input_ = input[1];
        output_ = output[0];
    }

    bool readMore() {
        pollfd ready{output_, POLLIN, 0};
        char text[4096];
        if (::poll(&ready, 1, static_cast<int>(kPatience.count())) <= 0) return false;
        const ssize_t count = ::read(output_, text, sizeof text);
        if (count > 0) shown_.append(text, static_cast<std::size_t>(count));
        return count > 0;
    }

    static std::uint16_t freePort() {
        return platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::AnyMachine).port();
    }

    std::uint16_t port_ = freePort();
    pid_t process_ = 0;
    int input_ = -1;
    int output_ = -1;
    std::string shown_;
};
