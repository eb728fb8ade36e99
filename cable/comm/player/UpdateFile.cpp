#include "cable/comm/player/UpdateFile.h"

#include <filesystem>
#include <vector>

#include "cable/comm/player/PlayDsvf.h"
#include "cable/comm/player/detail/DsvfPlayer.h"
#include "cable/support/ProgressInterfaceClass.h"

namespace DorCommNS {

void beginUpdateProgress(const std::string& path, std::initializer_list<const char*> opening,
                         int stepsOfWaits) {
    using Progress = ProgressInterfaceClass;
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    const int steps = error ? 0 : static_cast<int>(size / DsvfPlayer::kBytesPerProgress);
    Progress::startProgressUpdate(steps);
    for (const char* const text : opening)
        text ? Progress::setProgressText(text) : Progress::updateProgress();
    Progress::getCBData()->setTotalCount(steps + stepsOfWaits);
    Progress::getCBData()->setCurrentCount(0);
}

bool playUpdateFile(Communications& cable, const std::string& path, bool printsComments) {
    std::vector<const char*> words{"playdsvf", path.c_str()};
    if (printsComments) words.insert(words.end(), {"-v", "4"});
    words.push_back("-silent");
    return playDsvf(&cable, words);
}

}  // namespace DorCommNS
