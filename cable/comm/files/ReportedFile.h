#pragma once

#include <string>
#include <string_view>

#include "platform/Export.h"
#include "platform/files/OutputFile.h"

namespace DorCommNS {

// The file of something that stands in for a cable. What doesn't reach it is told once, in an error message;
// the call that meets it and all later ones answer false with the ErrorCode kTransferFailed.
class DORVEL_API ReportedFile {
public:
    using Start = platform::OutputFile::Start;
    using Links = platform::OutputFile::Links;
    using Writers = platform::OutputFile::Writers;

    // False after an error message.
    bool open(const std::string& path, Start start, Links links, Writers writers = Writers::Several);
    bool isOpen() const { return file_.isOpen(); }
    const std::string& path() const { return path_; }
    // Whether something could not be written since it was opened.
    bool hasFailed() const { return hasFailed_; }

    void write(std::string_view text) { file_.write(text); }
    // Ends every operation that writes. False while it isn't open.
    bool flush() { return file_.flush() || fail(); }
    // True when it isn't open.
    bool close();

private:
    bool fail();

    platform::OutputFile file_;
    std::string path_;
    bool hasFailed_ = false;
};

}  // namespace DorCommNS
