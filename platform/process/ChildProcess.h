#pragma once

#include <atomic>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/files/Descriptor.h"

namespace platform {

// A program that this one has started. One thread waits for it, one writes its input; any thread may call
// the other functions meanwhile. The program runs on when the object goes.
class ChildProcess {
public:
    struct Streams {
        bool readOutput = false;  // its standard output and standard error together; else it shares ours
        bool writeInput = false;  // else it shares this program's standard input
        // It serves for as long as this program lives. So it inherits no further open files, Ctrl-C at this
        // program's terminal doesn't reach it, and nobody asks how it ended.
        bool isServer = false;
    };

    // The first argument is the program; a name without '/' is looked up along PATH. It gets exactly these
    // arguments. Null when it can't be started, and errno says why.
    static std::unique_ptr<ChildProcess> start(const std::vector<std::string>& arguments, Streams streams);
    ~ChildProcess();

    std::uint32_t id() const { return static_cast<std::uint32_t>(id_); }

    enum class Event { Ended, TimeOver, Output, Woken };
    static constexpr std::chrono::milliseconds kForever{-1};
    static constexpr std::size_t kAllOutput = SIZE_MAX;

    // Sleeps until the child has ended, the time is over, so many bytes of output are there, or wake() was
    // called. The child never has to wait for somebody to read its output meanwhile.
    Event wait(std::chrono::milliseconds time, std::size_t outputSize = kAllOutput);
    void wake();
    // What it has printed since the last call.
    std::string takeOutput();

    // How many bytes the child took: fewer than `size` when it has ended or reads no more.
    std::size_t writeInput(const void* data, std::size_t size);
    // Tells the child that nothing more will come.
    void closeInput() { input_ = Descriptor(); }

    // These end it at once. False when it has ended already. Of the descendants those stay whose parents
    // have gone, if this program runs at a terminal: there the system doesn't tell whose they are.
    bool end();
    bool endWithDescendants();

    struct Result {
        int exitCode = 0;
        int signal = 0;  // the one that ended it, if any
        int error = 0;   // why nothing is known of its end, if so
    };
    // Known once wait() has said that it has ended.
    Result result() const { return result_; }

private:
    ChildProcess() = default;
    // How many bytes wait for takeOutput() then.
    std::size_t readOutput();
    void takeResult();

    int id_ = 0;
    bool leadsGroup_ = false;
    Descriptor process_;
    Descriptor wakeUp_;
    Descriptor input_;
    Descriptor output_;

    std::mutex reading_;
    std::string printed_;
    std::atomic<bool> outputOpen_ = false;

    std::mutex ending_;
    bool owned_ = false;  // nobody else can have the id
    Result result_;
};

}  // namespace platform
