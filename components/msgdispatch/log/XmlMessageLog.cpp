#include "components/msgdispatch/log/XmlMessageLog.h"

#include <unistd.h>

#include <cerrno>
#include <tuple>
#include <utility>

#include "foundation/portability/files/Port_File.h"
#include "foundation/thread/Port_ThrGuard.h"

namespace {

constexpr std::string_view kHeader =
    "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
    "<!-- IMPORTANT: This is an internal file that has been generated\n"
    "     by the Dorvel Kem software.  Any direct editing or\n"
    "     changes made to this file may result in unpredictable\n"
    "     behavior or data corruption.  It is strongly advised that\n"
    "     users do not edit the contents of this file. -->\n"
    "<messages>\n";
constexpr std::string_view kClosing = "</messages>\n";

}  // namespace

bool XmlMessageLog::open(const char* path) {
    if (isOpen_) return false;
    Port::Stream* const stream = Port::File::open(path, Port::Stream::Write, false);  // may bring messages
    if (!stream) return false;
    const Port_ThrGuard guard(lock_);
    stream_ = stream;
    owner_ = {};
    end_ = 0;
    ownership_.emplace(Port::FilePath(path).text(), platform::FileLock::Wait::No);
    const bool isTaken = !ownership_->isHeld() && errno == EAGAIN;
    isOpen_ = !isTaken && ::ftruncate(stream->getfid(), 0) == 0 && write(kHeader);
    if (!isOpen_) release();
    return isOpen_;
}

void XmlMessageLog::release() {
    Port::File::close(std::exchange(stream_, nullptr));
    ownership_.reset();
}

// A child doesn't know what its parent has written since.
bool XmlMessageLog::isOurs() const { return stream_ && owner_.isThisOne(); }

bool XmlMessageLog::write(std::string_view text) {
    // All that changes in one call: a killed process leaves a whole document, unless that hits the very
    // moment in which the system takes the bytes.
    if (writeAt(end_, std::string(text) + std::string(kClosing))) {
        end_ += std::ssize(text);
        return true;
    }
    // The disk is full, and the document ends where it did.
    writeAt(end_, kClosing);
    std::ignore = ::ftruncate(stream_->getfid(), end_ + std::ssize(kClosing));
    return false;
}

bool XmlMessageLog::writeAt(std::int64_t offset, std::string_view bytes) {
    return ::pwrite(stream_->getfid(), bytes.data(), bytes.size(), offset) == std::ssize(bytes);
}

void XmlMessageLog::append(std::string_view element) {
    const Port_ThrGuard guard(lock_);
    if (isOurs()) write(std::string(element) + '\n');
}

void XmlMessageLog::close() {
    const Port_ThrGuard guard(lock_);
    if (!stream_) return;
    isOpen_ = false;
    if (isOurs()) writeAt(end_ + std::ssize(kClosing), "\n");
    release();
}

std::string XmlMessageLog::wholePart(std::string text) {
    const auto last = text.find_last_not_of(" \r\n");
    if (last != text.npos && std::string_view(text).substr(0, last + 1).ends_with("</messages>")) return text;
    for (const std::string_view end : {"</msg>", "<messages>"}) {
        const auto begin = text.rfind(end);
        if (begin != text.npos) return text.substr(0, begin + end.size()) + '\n' + std::string(kClosing);
    }
    return text;
}
