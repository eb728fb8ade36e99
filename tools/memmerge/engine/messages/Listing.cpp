#include "tools/memmerge/engine/messages/Listing.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <memory>
#include <utility>

#include "foundation/portability/Release.h"
#include "foundation/portability/files/Port_Env.h"
#include "platform/bytes/HexDigits.h"
#include "platform/files/StandardNumbers.h"
#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {
namespace {

constexpr int kFirstYear = 1900;  // of std::tm
constexpr const char* kWeekdays[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                     "Thursday", "Friday", "Saturday"};
constexpr const char* kMonths[] = {"January", "February", "March",     "April",   "May",      "June",
                                   "July",    "August",   "September", "October", "November", "December"};

class Log {
public:
    explicit Log(std::string fileName) : name(std::move(fileName)) {}

    bool open() {
        if (file_.is_open()) return true;
        const platform::StandardNumbers reserved;
        file_.open(name, std::ios::binary);
        write(std::exchange(waiting_, {}));
        return file_.is_open();
    }
    void write(std::string_view text) {
        if (file_.is_open()) {
            file_ << text << std::flush;
        } else {
            waiting_ += text;
        }
    }
    bool close() {
        if (file_.is_open()) file_.close();
        return static_cast<bool>(file_);
    }

    const std::string name;
    bool hasBanner = false;

private:
    std::ofstream file_;
    std::string waiting_;
};

class Console : public TextOutput {
public:
    bool isOn = false;

private:
    void take(std::string_view text) override {
        if (isOn) std::fwrite(text.data(), 1, text.size(), stdout);
    }
};

class LogOnly : public TextOutput {
    void take(std::string_view) override {}
};

struct State {
    Console console;
    std::unique_ptr<Log> log;
    std::string commandLine;
    unsigned users = 0;
};

// Made by the first user, so that it outlives a static one.
State& state() {
    static State instance;
    return instance;
}

char* putAnnotatedLine(char* out, std::uint32_t address, std::span<const std::uint8_t> bytes,
                       std::size_t perLine) {
    *out++ = ' ';
    for (int shift = 24; shift >= 0; shift -= 8)
        out = platform::putHexByte(out, static_cast<std::uint8_t>(address >> shift));
    out = std::copy_n(":  ", 3, out);
    for (const std::uint8_t byte : bytes) {
        *out++ = ' ';
        out = platform::putHexByte(out, byte);
    }
    out = std::fill_n(out, 3 * (perLine + 1 - bytes.size()), ' ');
    for (const std::uint8_t byte : bytes) *out++ = byte >= ' ' && byte <= '~' ? static_cast<char>(byte) : '.';
    return out;
}

}  // namespace

void TextOutput::write(std::string_view text) {
    take(text);
    if (const auto& log = state().log) log->write(text);
}

TextOutput& listing() { return state().console; }
void setConsoleOutput(bool on) { state().console.isOn = on; }

void nameLogFile(const std::string& name) {
    closeLogFile();
    state().log = std::make_unique<Log>(composeFileName(name, "+wvl"));
}

bool startLogFile() {
    std::unique_ptr<Log>& log = state().log;
    if (!log || log->open()) return true;
    const std::string name = log->name;
    log.reset();
    listError(Message::FileNotFound, name);
    return false;
}

void beginLog() {
    Log* const log = state().log.get();
    if (!log || log->hasBanner) return;
    log->hasBanner = true;
    LogOnly output;
    writeListingBanner(output, "//");
}

bool closeLogFile() {
    const std::unique_ptr<Log> log = std::move(state().log);
    const bool isWhole = !log || log->close();
    if (!isWhole) listError(Message::FileNotCreated, log->name);
    return isWhole;
}

void setCommandLine(std::string text) { state().commandLine = std::move(text); }

EngineUse::EngineUse() { ++state().users; }

EngineUse::~EngineUse() {
    if (--state().users > 0) return;
    closeLogFile();
    state().commandLine.clear();
}

void writeListingBanner(TextOutput& output, std::string_view prefix, std::string_view title) {
    const std::string alone = std::string(prefix) + '\n';
    const std::string lead = prefix.empty() ? "" : std::string(prefix) + ' ';
    const std::tm now = localTime();
    output.print("%s%s %s - %s %s, build %s\n", lead, "Release", DORVEL_RELEASE, "Memweave",
                 Port_Env::GetPlatformPath(), DORVEL_RELEASE);
    output.print("%sCopyright (c) %04d the Dorvel developers.  All rights reserved.\n", lead,
                 now.tm_year + kFirstYear);
    if (prefix.empty() && title.empty()) return;
    if (const std::string& command = state().commandLine; !command.empty()) {
        output.print("%s%sCommand: %s\n%s", alone, lead, command, alone);
    }
    if (!title.empty()) output.print("%sCreated on %s%s\n", lead, formatDateText(now), std::string(title));
}

std::tm localTime() {
    const std::time_t now = std::time(nullptr);
    std::tm time{};
    ::localtime_r(&now, &time);
    return time;
}

std::string formatDateText(const std::tm& time) {
    constexpr int kNoon = 12;
    const int hour = time.tm_hour % kNoon == 0 ? kNoon : time.tm_hour % kNoon;
    return Port::formatted("%s %s %02d, %02d - %02d:%02d:%02d %s", kWeekdays[time.tm_wday],
                           kMonths[time.tm_mon], time.tm_mday, time.tm_year + kFirstYear, hour, time.tm_min,
                           time.tm_sec, time.tm_hour < kNoon ? "am" : "pm");
}

void dumpHexBytes(TextOutput& output, HexStyle style, std::uint32_t address,
                  std::span<const std::uint8_t> bytes, std::size_t bytesPerLine) {
    constexpr std::size_t kRoomAroundBytes = 16, kRoomForByte = 4;
    std::string line(kRoomAroundBytes + kRoomForByte * bytesPerLine, ' ');
    while (!bytes.empty()) {
        const auto shown = bytes.first(std::min(bytes.size(), bytesPerLine));
        char* out = line.data();
        if (style == HexStyle::Bare) {
            for (const std::uint8_t byte : shown) out = platform::putHexByte(out, byte);
        } else {
            out = putAnnotatedLine(out, address, shown, bytesPerLine);
        }
        *out++ = '\n';
        output.write({line.data(), out});
        address += static_cast<std::uint32_t>(shown.size());
        bytes = bytes.subspan(shown.size());
    }
}

}  // namespace memmerge
