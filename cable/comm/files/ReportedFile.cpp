/*
 * Opens, flushes and closes one output file, and turns its first failure into a single error
 * message.
 */
#include "cable/comm/files/ReportedFile.h"

#include <cstring>
#include <utility>

#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"

namespace DorCommNS {

bool ReportedFile::open(const std::string& path, Start start, Links links, Writers writers) {
    path_ = path;
    file_ = platform::OutputFile(path, start, links, writers);
    hasFailed_ = !isOpen();
    if (hasFailed_)
        CABLE_MESSAGE.issueError("Cannot open %s for writing: %s.\n", path_, std::strerror(file_.error()));
    return isOpen();
}

bool ReportedFile::close() {
    const bool isWhole = !isOpen() || file_.close() || fail();
    // Only now may the file be replaced, since fail() above still reads its error.
    file_ = {};
    return isWhole;
}

bool ReportedFile::fail() {
    // hasFailed_ is already true after a failed open(), so later calls add no second message.
    if (file_.error() != 0 && !std::exchange(hasFailed_, true)) {
        CABLE_MESSAGE.issueError("Cannot write %s: %s. The file is incomplete.\n", path_,
                                 std::strerror(file_.error()));
    }
    return failWith(kTransferFailed);
}

}  // namespace DorCommNS
