/*
 * Reads damaged host bit files from memory, starting from a full sample and a small one with 200
 * equal bytes of data, and takes a Failure as a proper answer.
 */
#include "hostaccess/common/Status.h"
#include "hostaccess/scaniogx/bitfile/Bitfile.h"
#include "tests/board/design/HostBitfile.h"
#include "tests/fuzz/formats.h"

std::vector<std::string> hostBitfileSeeds() {
    return {board::fullHostBitfile(),
            board::hostBitfile(std::vector<std::uint8_t>(200, 0xA5), {1, 2, 3, 4}, false)};
}

void readHostBitfile(std::string_view bytes, const char*) {
    try {
        hostaccess::readBitfile(bytes);
    } catch (const hostaccess::Failure&) {
    }
}
