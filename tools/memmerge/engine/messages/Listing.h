#pragma once

#include <cstdint>
#include <ctime>
#include <span>
#include <string>
#include <string_view>

#include "foundation/portstd/Port_Printf.h"

namespace memmerge {

// Where the engine writes text. All of it goes into the log too, while one is open.
class TextOutput {
public:
    virtual ~TextOutput() = default;

    void write(std::string_view text);
    void print(const char* format, const auto&... values) {
        write(Port::vformatted(format, {Port::FormatArgument(values)...}));
    }

private:
    virtual void take(std::string_view text) = 0;
};

// The standard output, while console output is on. At first it is off.
TextOutput& listing();
void setConsoleOutput(bool on);

// Begins a log in place of an earlier one. The extension is "wvl" unless the name has one. The text is kept,
// and the file left alone, until startLogFile(): so whoever has read all options can still refuse a log that
// turns out to be an input.
void nameLogFile(const std::string& name);
// False, after a message, when the file can't be opened; there is no log then.
bool startLogFile();
// Writes the banner into a log that hasn't got it yet.
void beginLog();
// False, after a message, when some of the log could not be written.
bool closeLogFile();

// What banners show as the command.
void setCommandLine(std::string text);

// Held by whatever uses the engine for longer than a call. The last one closes the log.
class EngineUse {
public:
    EngineUse();
    EngineUse(const EngineUse&) : EngineUse() {}
    EngineUse& operator=(const EngineUse&) = default;
    ~EngineUse();
};

// Release, notice and command; with a title also the date, which the title follows directly. Each line
// begins with the prefix, if there is one.
void writeListingBanner(TextOutput& output, std::string_view prefix, std::string_view title = {});

// The present local time.
std::tm localTime();
// "Monday June 28, 2010 - 06:28:33 pm"
std::string formatDateText(const std::tm& time);

enum class HexStyle { WithAddressesAndCharacters, Bare };
void dumpHexBytes(TextOutput& output, HexStyle style, std::uint32_t address,
                  std::span<const std::uint8_t> bytes, std::size_t bytesPerLine);

}  // namespace memmerge
