#include "cable/comm/player/PlayDsvf.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <string_view>

#include "cable/comm/DorComm.h"
#include "cable/comm/player/detail/DsvfPlayer.h"
#include "cable/support/Messages.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/files/FileContent.h"

namespace DorCommNS {
namespace {

constexpr std::uint64_t kLargestFile = std::uint64_t{1} << 31;

// They last for the process.
std::atomic<int> verboseLevel = 0;
std::atomic<bool> isSilent = false;

void tell(Port::MsgType type, const char* format, const auto&... values) {
    CABLE_MESSAGE.issueErrwarn(type, !isSilent, format, values...);
}

// The name of the file, null when there is none.
const char* readArguments(std::span<const char* const> argv) {
    const char* file = nullptr;
    for (std::size_t i = 1; i < argv.size(); ++i) {
        if (equalWithoutCase(argv[i], "-silent")) {
            isSilent = true;
        } else if (!equalWithoutCase(argv[i], "-v")) {
            file = argv[i];
        } else if (++i < argv.size()) {
            verboseLevel = UT_STR::AToI(argv[i]);
            CABLE_MESSAGE.issueStatus("Verbose level = %d\n", verboseLevel.load());
        } else {
            CABLE_MESSAGE.issueInfo("ERROR:  missing <level> parameter for -v option.\n");
        }
    }
    return file;
}

bool showUsage() {
    tell(Port::MsgType::Status, "USAGE:  playdsvf [-v level] filename.dsvf\n");
    tell(Port::MsgType::Status, "where:  -v level      = verbose, level = 0-4 (default=0)\n");
    tell(Port::MsgType::Status, "        filename.dsvf = the DSVF file to execute.\n");
    return true;
}

bool play(Communications* cable, const char* file) {
    tell(Port::MsgType::Status, "DSVF file = %s\n", file);
    const auto records = platform::fileContent(Port::FilePath(file).text(), kLargestFile);
    if (!records) {
        tell(Port::MsgType::Info, "ERROR:  Cannot open file %s\n", file);
        return false;
    }
    if (!cable) {
        tell(Port::MsgType::Info, "ERROR:  No cable is open.\n");
        return false;
    }
    const auto start = std::chrono::steady_clock::now();
    const auto failure = DsvfPlayer(*cable, *records, verboseLevel > 0).play();
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
    if (failure)
        tell(Port::MsgType::Info, "ERROR:  %s in the record at byte %lU.\n", failure->reason,
             failure->offset);
    tell(Port::MsgType::Status, "Execution Time = %.3f seconds\n", time.count());
    return !failure;
}

}  // namespace

bool playDsvf(Communications* cable, std::span<const char* const> words) {
    const char* const file = readArguments(words);
    if (file ? play(cable, file) : showUsage()) {
        tell(Port::MsgType::Status, "The dsvf execute operation completed sucessfully.\n");
        return true;
    }
    tell(Port::MsgType::Error, "The dsvf execute operation did not complete sucessfully.\n");
    return false;
}

}  // namespace DorCommNS

int playDsvfInterface(int argc, const char* const* argv) {
    const std::span words(argv, static_cast<std::size_t>(std::max(argc, 0)));
    return DorCommNS::playDsvf(DorCommNS::getCommProxy(), words);
}
