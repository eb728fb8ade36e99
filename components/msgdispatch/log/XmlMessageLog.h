#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/thread/Port_ThrMutex.h"
#include "platform/files/FileLock.h"
#include "platform/process/Fork.h"

// The XML file that messages are logged in. It is a whole document after each one. For use from any thread; a
// process that is forked from the one that has opened it writes nothing there.
class XmlMessageLog {
public:
    XmlMessageLog() = default;
    ~XmlMessageLog() { close(); }

    // Begins the file anew, by one thread at a time. False when that can't be, also while another process
    // logs there.
    bool open(const char* path);
    bool isOpen() const { return isOpen_; }
    void append(std::string_view element);
    void close();

    // The text of a log up to its last whole message: a process that is killed may leave a piece of the next.
    static std::string wholePart(std::string text);

private:
    bool isOurs() const;
    bool write(std::string_view text);
    bool writeAt(std::int64_t offset, std::string_view bytes);
    void release();

    Port_ThrMutex lock_;
    std::atomic<bool> isOpen_ = false;
    Port::Stream* stream_ = nullptr;
    platform::OwnerProcess owner_;
    std::optional<platform::FileLock> ownership_;
    std::int64_t end_ = 0;  // where the next element goes
};
