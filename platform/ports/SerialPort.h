#pragma once

#include <chrono>
#include <cstdint>
#include <span>
#include <string>

#include "platform/process/Fork.h"

namespace platform {

// A serial port that carries bytes as they are: eight bits, no echo, no flow control. While it is open, other
// programs can't open it unless they are the administrator's. Failures leave the system's errno.
class SerialPort {
public:
    // Drops what has come in before. Not open for a file that is no terminal.
    explicit SerialPort(const std::string& path);
    ~SerialPort();
    SerialPort(const SerialPort&) = delete;
    SerialPort& operator=(const SerialPort&) = delete;

    bool isOpen() const { return static_cast<bool>(file_); }

    // All bytes within the time, or false; ETIMEDOUT when it ran out.
    bool write(std::span<const std::uint8_t> bytes, std::chrono::milliseconds timeout);
    bool read(std::span<std::uint8_t> bytes, std::chrono::milliseconds timeout);

private:
    UnsharedDescriptor file_;
};

}  // namespace platform
