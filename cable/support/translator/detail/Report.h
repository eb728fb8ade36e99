#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/portstd/Port_Printf.h"
#include "foundation/thread/WorkLimit.h"
#include "platform/files/OutputFile.h"

namespace translator {

inline constexpr char kProgram[] = "svf2dsvf";

// What one translation tells its user: as messages, in its log and, on request, on standard error.
class Report {
public:
    struct Place {
        std::string file;
        std::int64_t line = 1;
    };

    void keepLog(platform::OutputFile log) { log_ = std::move(log); }
    void echoOnStandardError(bool echoes) { echoes_ = echoes; }
    // Messages name this place from now on; null for none.
    void follow(const Place* place) { place_ = place; }

    void start();
    void finish();

    void note(const char* format, const auto&... values) {
        tell(Kind::Note, Port::formatted(format, values...));
    }
    void warning(const char* format, const auto&... values) {
        tell(Kind::Warning, Port::formatted(format, values...));
    }
    [[noreturn]] void error(const char* format, const auto&... values) {
        tell(Kind::Error, Port::formatted(format, values...));
        giveUp();
    }
    // To be asked often: ends the translation with an error when nobody wants it any more.
    void goOn() {
        if (!Port::WorkLimit::mayGoOn()) error("The translation was given up before its end");
    }
    // For the log only: how far the work has come.
    void progress(std::string_view line);
    // A mistake in the command line, for standard error and the log.
    void complain(std::string_view line);
    // Throws CardmateRuntimeException.
    [[noreturn]] void giveUp();

private:
    enum class Kind { Note, Warning, Error };

    void tell(Kind kind, const std::string& text);
    void log(std::string_view line, bool echoes);

    platform::OutputFile log_;
    bool echoes_ = false;
    const Place* place_ = nullptr;
    std::optional<std::chrono::steady_clock::time_point> started_;
};

// The first character of the next line of standard input; EOF when there is none.
int readAnswer();

}  // namespace translator
