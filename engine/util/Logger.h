#pragma once

#include <atomic>
#include <cstdarg>
#include <cstdint>
#include <cstdio>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "platform/Export.h"

namespace PelRT {

// The engine's trace log, one for the process: Logger::logger. Off until startLogging() finds a target in
// the environment:
//   DOR_PEL_LOGFILE    "stdout", "stderr" or a file
//   DOR_PEL_LOGDETAIL  lines up to this level are written: 1 errors (default), 2 status, 3 calls and buffers
//                      sent, 4 method entry and exit, 5 buffers read back
//   DOR_PEL_LOGFLAGS   bit 0: dumps show bits; bit 1: dumps are not cut at 10000 bytes
// Any thread may write. Lines are indented by the traced methods of the thread that writes them.
class DORVEL_API Logger {
public:
    static Logger logger;

    Logger() = default;
    Logger(const Logger&) = delete;
    Logger& operator=(const Logger&) = delete;
    ~Logger();

    // Only the first call in the process has an effect.
    void startLogging();
    // Ends logging for the rest of the process.
    void endLogging();

    // Values outside 0 to 10 are ignored.
    void setDetailLevel(std::int32_t level);
    bool shouldPrintLog(std::int32_t level) const {
        return open_.load(std::memory_order_relaxed) && level <= detailLevel_.load(std::memory_order_relaxed);
    }
    void flush();

    // The text may be a line, several, or a piece of one. With a null or empty format they only flush.
    void printLog(std::int32_t level, const char* format, ...) __attribute__((format(printf, 3, 4)));
    void vprintLog(std::int32_t level, const char* format, std::va_list arguments)
        __attribute__((format(printf, 3, 0)));
    // The text that a format and its arguments give, whatever its length.
    static std::string formatted(const char* format, std::va_list arguments)
        __attribute__((format(printf, 1, 0)));

    void dumpBuffer(std::int32_t level, const char* label, const unsigned char* data, std::uint32_t bitCount);
    void dumpBuffer(std::int32_t level, const unsigned char* data, std::uint32_t bitCount);

    // Write the entry into a traced method, with its arguments, and the exit with its result, at this level.
    // An exit names the method that its thread entered last.
    static constexpr std::int32_t kMethodLevel = 4;
    void logMethodEntry(const char* name);
    void logMethodEntry(const char* name, const char* format, ...) __attribute__((format(printf, 3, 4)));
    void logMethodEntry(const char* name, const char* format, std::va_list arguments)
        __attribute__((format(printf, 3, 0)));
    void logMethodExit();
    void logMethodExit(std::int32_t value);
    void logMethodExit(const char* text);
    void logMethodExit(const char* name, std::int32_t value);
    // Forgets the methods that the calling thread has entered.
    void popAllMethods();

private:
    struct Trace {
        std::int32_t depth = 0;
        std::vector<std::string> methods;  // innermost last
    };

    void openStream(const std::string& target);
    void enter(const char* name, std::string_view arguments);
    void leave(std::string_view result);
    void write(std::string_view text);
    std::string dumpOf(const unsigned char* data, std::uint32_t bitCount) const;

    std::atomic<bool> open_ = false;
    std::atomic<std::int32_t> detailLevel_ = 0;
    std::mutex mutex_;  // guards what follows
    bool started_ = false;
    std::FILE* stream_ = nullptr;
    bool ownsStream_ = false;
    bool atLineStart_ = false;
    bool printBits_ = false;
    bool printLargeBufs_ = false;
    std::map<std::thread::id, Trace> traces_;  // of the threads that are inside a traced method
};

// Traces one call: the entry when it gets its name, the exit with the recorded result at its end.
//     MethodLogger trace("PelJtag_target_flush");
//     return trace.setReturnStatus(target->flush());
class DORVEL_API MethodLogger {
public:
    MethodLogger() = default;
    explicit MethodLogger(const char* name) { setMethodName(name); }
    MethodLogger(const MethodLogger&) = delete;
    MethodLogger& operator=(const MethodLogger&) = delete;
    ~MethodLogger() {
        if (entered_) Logger::logger.logMethodExit(result_.c_str());
    }

    void setMethodName(const char* name) {
        entered_ = Logger::logger.shouldPrintLog(Logger::kMethodLevel);
        if (entered_) Logger::logger.logMethodEntry(name);
    }

    // Record the result and hand it back.
    std::uint32_t setReturnStatus(std::uint32_t status) {
        if (entered_) recordStatus(status);
        return status;
    }
    bool setReturn(bool value);
    std::uint32_t setReturn(std::uint32_t value);
    const char* setReturn(const char* text);
    char* setReturn(char* text);

    // Arguments are not traced.
    void addArgument(const std::string& /*name*/, const std::string& /*text*/) {}
    void addArgument(const std::string& /*name*/, std::uint32_t /*value*/) {}

private:
    void recordStatus(std::uint32_t status);

    bool entered_ = false;
    std::string result_;
};

}  // namespace PelRT
