#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "remote/server/EventLoop.h"

struct Tcl_Interp;
typedef struct Tcl_Channel_* Tcl_Channel;

// The commands that the server takes while it runs: Tcl, and two of its own. A console begins after
// Tcl_FindExecutable and ends before Tcl does.
class Console {
public:
    struct Actions {
        std::function<void()> exit;
        std::function<void(std::chrono::milliseconds)> delayRequests;
    };

    explicit Console(Actions actions);
    ~Console();
    Console(const Console&) = delete;

    // False, and the user is told why, when Tcl can't find its scripts.
    bool initialize();
    // Takes commands from the standard input from now on.
    void listen();
    // The standard input has ended.
    bool isOver() const { return isOver_; }

    void prompt() const;
    // Texts of the server, shown at once; the second one between two prompts, unless nobody reads what is
    // shown: clients don't wait for that.
    void show(const std::string& text) const;
    void note(const std::string& text) const;

private:
    static void onInput(void* console, int);
    void stopListening();
    void readLine();
    void evaluate();

    Tcl_Interp* interpreter_;
    Actions actions_;
    Tcl_Channel input_ = nullptr;  // while listening
    std::optional<events::Timer> pause_;
    std::string command_;  // its lines so far
    bool isOver_ = false;
};
