#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <thread>

#include "platform/files/Descriptor.h"
#include "tests/board/cables/UsbFirmware.h"

namespace board {

// A USB cable behind a serial port: a pseudo-terminal, served on a thread of its own. It is left as the
// system makes it, with echo and line editing, so a client has to set it up. Each request counts as one
// transfer, its data as another, and so does what it has to say after them.
class SerialPlug {
public:
    // It takes the mutex whenever it touches the firmware.
    SerialPlug(UsbFirmware& firmware, std::mutex& mutex, Say complain);
    ~SerialPlug();

    // Stays the same when the cable is plugged in again.
    const std::string& path() const { return path_; }

    // A write to a terminal is over before the other side has read it. This returns when all that was written
    // has been done. Not while holding the mutex.
    void settle() const;

private:
    void plugIn();
    void run();
    bool serveRequest();
    bool serveLoader();
    bool answer(const Bytes& bytes);
    bool passesFaults();
    bool receive(Bytes& bytes, std::size_t size);

    UsbFirmware& firmware_;
    std::mutex& mutex_;
    Say complain_;
    std::string path_;
    platform::Descriptor terminal_;
    std::atomic<bool> isStopping_ = false;
    std::atomic<std::uint64_t> idleRounds_ = 0;  // in which it could only wait for its client
    std::thread thread_;
};

}  // namespace board
