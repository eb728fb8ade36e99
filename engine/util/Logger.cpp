#include "engine/util/Logger.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <utility>

#include "engine/util/Pel_Util.h"
#include "engine/util/Version.h"
#include "platform/bytes/HexDigits.h"
#include "platform/files/StandardNumbers.h"

namespace PelRT {
namespace {

constexpr std::uint64_t kDumpedBytes = 10000;

std::string localTime() {
    const std::time_t now = std::time(nullptr);
    std::tm parts{};
    localtime_r(&now, &parts);
    char text[512];
    return {text, std::strftime(text, sizeof text, "%a %b %d %Y %I:%M:%S %p %Z", &parts)};
}

const char* environment(const char* name) {
    const char* value = std::getenv(name);
    return value && *value ? value : nullptr;
}

std::int32_t decimal(const char* text) { return static_cast<std::int32_t>(std::strtoll(text, nullptr, 10)); }

void appendHex(std::string& text, std::uint64_t value, std::size_t digits) {
    while (digits-- > 0) text += platform::kLowerHexDigits[value >> (4 * digits) & 0xF];
}

void appendBits(std::string& text, unsigned char byte, std::uint64_t bitsLeft) {
    for (unsigned bit = 8; bit-- > 0;) text += bit >= bitsLeft ? ' ' : (byte >> bit & 1) ? '1' : '0';
}

}  // namespace

Logger Logger::logger;

Logger::~Logger() { endLogging(); }

void Logger::startLogging() {
    {
        const std::lock_guard lock(mutex_);
        if (std::exchange(started_, true)) return;
        atLineStart_ = true;
    }
    detailLevel_ = 1;
    if (const char* target = environment("DOR_PEL_LOGFILE")) {
        if (const std::string name = Pel_Util::trimWhitespace(target); !name.empty()) {
            openStream(name);
            printLog(1, "ENVIRONMENT::DOR_PEL_LOGFILE=%s\n", name.c_str());
        }
    }
    if (const char* detail = environment("DOR_PEL_LOGDETAIL")) {
        detailLevel_ = decimal(detail);
        printLog(1, "ENVIRONMENT::DOR_PEL_LOGDETAIL=%d\n", detailLevel_.load());
    }
    if (const char* text = environment("DOR_PEL_LOGFLAGS")) {
        const auto flags = static_cast<std::uint32_t>(decimal(text));
        printLog(1, "ENVIRONMENT::DOR_PEL_LOGFLAGS=0x%08X\n", flags);
        {
            const std::lock_guard lock(mutex_);
            printBits_ = flags & 1;
            printLargeBufs_ = flags & 2;
        }
        if (flags & 1) printLog(1, "      -PRINTBITS ON\n");
        if (flags & 2) printLog(1, "      -PRINTLARGEBUFS ON\n");
    }
    printLog(2, "Pel - Version %s\n\n", getVersionWithBuildNumber());
    printLog(2, "----- Logging Started - %s\n", localTime().c_str());
}

void Logger::openStream(const std::string& target) {
    const std::lock_guard lock(mutex_);
    const platform::StandardNumbers reserved;
    ownsStream_ = target != "stdout" && target != "stderr";
    stream_ = ownsStream_ ? std::fopen(target.c_str(), "we") : target == "stdout" ? stdout : stderr;
    if (stream_) std::setvbuf(stream_, nullptr, _IOLBF, 1024);
    open_ = stream_ != nullptr;
}

void Logger::endLogging() {
    printLog(2, "----- Logging Ended - %s\n", localTime().c_str());
    const std::lock_guard lock(mutex_);
    open_ = false;
    traces_.clear();
    if (!stream_) return;
    std::fflush(stream_);
    if (ownsStream_) std::fclose(stream_);
    stream_ = nullptr;
}

void Logger::setDetailLevel(std::int32_t level) {
    if (level >= 0 && level <= 10) detailLevel_ = level;
}

void Logger::flush() {
    const std::lock_guard lock(mutex_);
    if (stream_) std::fflush(stream_);
}

std::string Logger::formatted(const char* format, std::va_list arguments) {
    std::va_list again;
    va_copy(again, arguments);
    char text[2048];
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    std::string result;
    if (length >= 0 && static_cast<std::size_t>(length) < sizeof text) {
        result.assign(text, static_cast<std::size_t>(length));
    } else if (length >= 0) {
        result.resize(static_cast<std::size_t>(length) + 1);
        std::vsnprintf(result.data(), result.size(), format, again);
        result.pop_back();
    }
    va_end(again);
    return result;
}

void Logger::printLog(std::int32_t level, const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    vprintLog(level, format, arguments);
    va_end(arguments);
}

void Logger::vprintLog(std::int32_t level, const char* format, std::va_list arguments) {
    if (!shouldPrintLog(level)) return;
    if (!format || !*format) return flush();
    const std::string text = formatted(format, arguments);
    const std::lock_guard lock(mutex_);
    write(text);
}

// Indents the first line of the text when it begins one; the lines after it stay as they are.
void Logger::write(std::string_view text) {
    if (!stream_ || text.empty()) return;
    if (atLineStart_) {
        const auto trace = traces_.find(std::this_thread::get_id());
        for (std::int32_t i = trace == traces_.end() ? 0 : trace->second.depth; i > 0; --i)
            std::fputs("  ", stream_);
    }
    std::fwrite(text.data(), 1, text.size(), stream_);
    atLineStart_ = text.back() == '\n';
}

void Logger::dumpBuffer(std::int32_t level, const unsigned char* data, std::uint32_t bitCount) {
    dumpBuffer(level, "[Buffer Dump]", data, bitCount);
}

void Logger::dumpBuffer(std::int32_t level, const char* label, const unsigned char* data,
                        std::uint32_t bitCount) {
    if (!shouldPrintLog(level)) return;
    const std::lock_guard lock(mutex_);
    write((label ? label : "") + dumpOf(data, data ? bitCount : 0));
}

// Rows of 16 bytes in hexadecimal or 8 in bits, the highest byte of a row first.
std::string Logger::dumpOf(const unsigned char* data, std::uint32_t bitCount) const {
    const std::uint64_t byteCount = (std::uint64_t{bitCount} + 7) / 8;
    const std::uint64_t columns = printBits_ ? 8 : 16;
    const std::size_t cellWidth = printBits_ ? 9 : 3;

    std::string text = "\n(MSB<-LSB)";
    for (std::uint64_t column = std::min(byteCount, columns); column-- > 0;) {
        text.append(cellWidth - 1, ' ');
        appendHex(text, column, 1);
    }
    for (std::uint64_t row = 0; row < byteCount; row += columns) {
        text += '\n';
        appendHex(text, row, 8);
        text += "h: ";
        if (!printLargeBufs_ && row + columns - 1 > kDumpedBytes) {
            text += "... (To display buffers larger than " + std::to_string(kDumpedBytes) +
                    ", enable the print large\n"
                    "buffer flag in DOR_PEL_LOGFLAGS. Set bit 1 high, where bit 0 is LSB.)";
            break;
        }
        for (std::uint64_t i = row + columns; i-- > row;) {
            if (i >= byteCount) {
                if (row > 0) text.append(cellWidth, ' ');
                continue;
            }
            if (printBits_) {
                appendBits(text, data[i], bitCount - i * 8);
            } else {
                appendHex(text, data[i], 2);
            }
            text += ' ';
        }
    }
    return text + '\n';
}

void Logger::logMethodEntry(const char* name) {
    if (shouldPrintLog(kMethodLevel)) enter(name, {});
}

void Logger::logMethodEntry(const char* name, const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    logMethodEntry(name, format, arguments);
    va_end(arguments);
}

void Logger::logMethodEntry(const char* name, const char* format, std::va_list arguments) {
    if (shouldPrintLog(kMethodLevel)) enter(name, format ? formatted(format, arguments) : std::string());
}

void Logger::enter(const char* name, std::string_view arguments) {
    const std::lock_guard lock(mutex_);
    if (!name) name = "";
    write("ENTERING " + std::string(name) + ' ' + std::string(arguments) + '\n');
    Trace& trace = traces_[std::this_thread::get_id()];
    ++trace.depth;
    trace.methods.emplace_back(name);
}

void Logger::logMethodExit() { leave({}); }
void Logger::logMethodExit(std::int32_t value) { leave(std::to_string(value)); }
void Logger::logMethodExit(const char* text) { leave(text ? text : ""); }

void Logger::leave(std::string_view result) {
    if (!shouldPrintLog(kMethodLevel)) return;
    const std::lock_guard lock(mutex_);
    const auto found = traces_.find(std::this_thread::get_id());
    if (found == traces_.end() || found->second.methods.empty()) return;
    Trace& trace = found->second;
    --trace.depth;
    std::string line = "EXITING " + trace.methods.back();
    if (!result.empty()) line.append(" -- returning ").append(result);
    write(line += '\n');
    trace.methods.pop_back();
    if (trace.methods.empty() && trace.depth <= 0) traces_.erase(found);
}

void Logger::logMethodExit(const char* name, std::int32_t value) {
    if (!shouldPrintLog(kMethodLevel)) return;
    const std::lock_guard lock(mutex_);
    if (const auto found = traces_.find(std::this_thread::get_id()); found != traces_.end())
        --found->second.depth;
    write("EXITING " + std::string(name ? name : "") + " -- returning " + std::to_string(value) + '\n');
}

void Logger::popAllMethods() {
    const std::lock_guard lock(mutex_);
    traces_.erase(std::this_thread::get_id());
}

void MethodLogger::recordStatus(std::uint32_t status) {
    if (status & 0x80000000) {
        char text[40];
        std::snprintf(text, sizeof text, "PEL_FAILURE, ERROR CODE: %X", status & 0xFFFF);
        result_ = text;
    } else {
        result_ = "PEL_SUCCESS";
    }
}

bool MethodLogger::setReturn(bool value) {
    if (entered_) result_ = value ? "true" : "false";
    return value;
}

std::uint32_t MethodLogger::setReturn(std::uint32_t value) {
    if (entered_) result_ = std::to_string(static_cast<std::int32_t>(value));
    return value;
}

const char* MethodLogger::setReturn(const char* text) {
    if (entered_) result_ = text ? text : "0 (NULL)";
    return text;
}

char* MethodLogger::setReturn(char* text) {
    setReturn(static_cast<const char*>(text));
    return text;
}

}  // namespace PelRT
