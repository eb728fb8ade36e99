#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/files/Descriptor.h"
#include "platform/files/FileLock.h"
#include "platform/process/Fork.h"

namespace platform {

// A file that is written from its start to its end, in large blocks. Once something could not be written it
// takes nothing more, so that what stands in it has no gaps. A forked child can write on, but what its parent
// has gathered is left to that one.
class OutputFile {
public:
    enum class Start { Empty, AtItsEnd };
    // Files whose names the user didn't choose refuse a symbolic link that somebody may have put there.
    enum class Links { Follow, Refuse };
    // With One a file that another such object has open is refused (EBUSY), and keeps what is in it. That
    // ends with the process that opened it, whatever its children have open.
    enum class Writers { Several, One };

    OutputFile() = default;
    // Writes where the descriptor stands.
    explicit OutputFile(Descriptor file) : file_(std::move(file)) {}
    // Creates the file where there is none. On failure the object isn't open, and error() tells why.
    OutputFile(const std::string& path, Start start, Links links = Links::Follow,
               Writers writers = Writers::Several);

    bool isOpen() const { return static_cast<bool>(file_); }
    // The system's number of the first failure, 0 when there was none.
    int error() const { return error_; }

    // Gathers the bytes and writes them in large blocks. What flush() hasn't written when the object goes is
    // lost.
    void write(std::string_view bytes);
    // Writes what is gathered, and answers whether everything so far has reached the file.
    bool flush();
    // Whether everything so far has reached the file, which servers and quotas may tell only when a file is
    // closed. True when there is no file.
    bool settle();
    // Settles and closes.
    bool close();

private:
    bool claim(const std::string& path);
    void leaveToParent();
    void writeThrough(std::string_view bytes);

    std::unique_ptr<FileLock> claim_;
    Descriptor file_;
    OwnerProcess gatherer_;
    std::string gathered_;
    int error_ = 0;
};

}  // namespace platform
