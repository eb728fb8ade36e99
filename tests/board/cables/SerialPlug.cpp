/*
 * Serves a USB cable's requests over a pseudo-terminal, which clients find through a symbolic
 * link. The thread reads a header, lets the firmware execute it, reads the data it awaits and
 * writes back the reply and output. The mutex is held while the firmware is touched but not while
 * waiting for the client. A request that fails makes the firmware forget what is under way, and
 * the loop starts afresh. settle() watches the count of idle rounds to learn that the thread has
 * caught up.
 */
#include "tests/board/cables/SerialPlug.h"

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "platform/files/DescriptorWait.h"
#include "platform/files/RandomName.h"

namespace board {
namespace {

constexpr std::size_t kHeaderSize = 10;
constexpr std::uint8_t kFiller = 0x80;
constexpr std::uint8_t kStream = 0xA6, kEnterLoader = 0xD0;
constexpr std::uint8_t kDataRecord = 0x00, kEndOfDownload = 0x80;

// How often it looks whether it is to stop, and whether a client has come.
constexpr platform::Timeout kLookAround(2);
constexpr std::chrono::microseconds kShortPause(20);

}  // namespace

SerialPlug::SerialPlug(UsbFirmware& firmware, std::mutex& mutex, Say complain)
    : firmware_(firmware),
      mutex_(mutex),
      complain_(std::move(complain)),
      path_(std::filesystem::temp_directory_path() / platform::randomName("ttyCable.")) {
    // Comes before the thread, so the path is there when the constructor returns, and a failure
    // leaves no thread to join.
    plugIn();
    thread_ = std::thread([this] { run(); });
}

SerialPlug::~SerialPlug() {
    // What was written last is still executed. The link goes only after the thread has ended,
    // since the thread can make it anew in plugIn().
    settle();
    isStopping_ = true;
    thread_.join();
    ::unlink(path_.c_str());
}

// The first round may have begun before the last write.
void SerialPlug::settle() const {
    // Reads that bring nothing add to the count, but so do writes to a full terminal. So this also
    // returns when an answer is stuck because nobody fetches it.
    for (const std::uint64_t start = idleRounds_; idleRounds_ < start + 2;)
        std::this_thread::sleep_for(kShortPause);
}

// The client of the terminal before finds it gone.
void SerialPlug::plugIn() {
    // Non-blocking, so that the thread gets to look at isStopping_ between tries.
    platform::Descriptor terminal(::posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC));
    char name[64];
    if (!terminal || ::unlockpt(terminal.number()) != 0 ||
        ::ptsname_r(terminal.number(), name, sizeof name) != 0) {
        throw std::runtime_error("the system gives no pseudo-terminal");
    }
    // A link can't be created over an old one. The terminal itself is replaced last, when the link
    // already leads to the new one.
    std::filesystem::remove(path_);
    std::filesystem::create_symlink(name, path_);
    terminal_ = std::move(terminal);
}

void SerialPlug::run() {
    while (!isStopping_) {
        if (serveRequest()) continue;
        {
            const std::lock_guard lock(mutex_);
            firmware_.forget();
        }
        std::this_thread::sleep_for(kLookAround);
    }
}

// False when the client has gone or a fault has struck.
bool SerialPlug::serveRequest() {
    Bytes header, data;
    if (!receive(header, kHeaderSize)) return false;
    // The command lies in the even bytes and fillers in the odd ones. Byte 2 goes to the last
    // field.
    const CableCommand command = {header[0], header[4], header[6], header[2]};
    const bool isAlone = header[8] == 1;
    if (isAlone && !receive(data, 2)) return false;

    std::unique_lock lock(mutex_);
    // With 1 in byte 8 two more fillers follow the header; with 0 none do, and only kStream may
    // come so.
    const bool isFramed = header[1] == kFiller && header[3] == kFiller && header[5] == kFiller &&
                          header[7] == kFiller && header[9] == kFiller &&
                          (isAlone ? data == Bytes(2, kFiller) : header[8] == 0 && command.code == kStream);
    if (!isFramed) {
        complain_("a serial request has a wrong frame");
        return false;
    }
    ++firmware_.counts.requests;
    if (command.code == kEnterLoader) {
        // serveLoader() and answer() lock the mutex themselves, so it must be free before they are
        // called.
        lock.unlock();
        return serveLoader();
    }
    const Bytes reply = firmware_.request(command);
    const std::size_t awaited = firmware_.awaited();
    lock.unlock();
    // When nothing is awaited this returns at once. The reply is held back until the data have
    // come.
    if (!receive(data, awaited)) return false;

    lock.lock();
    if (!passesFaults()) return false;
    if (awaited != 0) firmware_.receive(data);
    Bytes output = std::exchange(firmware_.output, {});
    firmware_.counts.writes += awaited != 0;
    firmware_.counts.reads += !output.empty();
    // Cut after it has been counted, so a short read still counts as a read.
    if (!output.empty() && isDue(firmware_.options.readsShortAfter)) output.pop_back();
    lock.unlock();
    return answer(reply) && answer(output);
}

bool SerialPlug::passesFaults() {
    // Needs the mutex held. Unplugging brings a new terminal behind the same path; a timeout only
    // drops the request without an answer.
    if (!isDue(firmware_.options.unplugsAfter)) return !isDue(firmware_.options.timesOutAfter);
    firmware_.restart();
    plugIn();
    return false;
}

bool SerialPlug::serveLoader() {
    if (!answer({0x4F, 0x4B})) return false;
    const auto holdProcessor = [this](bool isHeld) {
        const std::lock_guard lock(mutex_);
        firmware_.holdProcessor(isHeld);
    };
    holdProcessor(true);
    Bytes mark, head, data;
    // A record is its mark, the address with its low byte first, a length and the data: 00 34 12
    // 02 AA BB puts AA BB at 0x1234. Anything but the end mark stops the loop with the processor
    // still held.
    while (receive(mark, 1) && mark[0] == kDataRecord && receive(head, 3) && receive(data, head[2])) {
        const std::lock_guard lock(mutex_);
        firmware_.writeMemory(head[1] << 8 | head[0], data);
    }
    if (mark[0] == kEndOfDownload) holdProcessor(false);
    return mark[0] == kEndOfDownload;
}

bool SerialPlug::answer(const Bytes& bytes) {
    std::unique_lock lock(mutex_);
    const bool isSlow = firmware_.options.repliesInSingleBytes;
    lock.unlock();
    for (std::size_t done = 0; done < bytes.size() && !isStopping_;) {
        // A full terminal gives EAGAIN, which is tried again after a pause.
        const ssize_t written = ::write(terminal_.number(), &bytes[done], isSlow ? 1 : bytes.size() - done);
        if (written < 0 && errno != EAGAIN) return false;
        done += static_cast<std::size_t>(std::max<ssize_t>(written, 0));
        idleRounds_ += written < 0;
        if (written < 0 || isSlow) std::this_thread::sleep_for(kShortPause);
    }
    return true;
}

bool SerialPlug::receive(Bytes& bytes, std::size_t size) {
    bytes.assign(size, 0);
    for (std::size_t done = 0; done < size;) {
        const std::int64_t read = platform::readSome(terminal_.number(), &bytes[done], size - done);
        // Counted on errors too, so that settle() also ends when the client has gone.
        idleRounds_ += read <= 0;
        if (isStopping_ || read == 0 || (read < 0 && errno != EAGAIN)) return false;
        done += static_cast<std::size_t>(std::max<std::int64_t>(read, 0));
        platform::WaitingDescriptor waiting = {terminal_.number(), true, false};
        if (read < 0) platform::waitForDescriptors({&waiting, 1}, kLookAround);
    }
    return true;
}

}  // namespace board
