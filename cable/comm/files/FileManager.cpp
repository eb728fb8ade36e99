#include "cable/comm/files/FileManager.h"

#include <filesystem>

#include "cable/comm/files/DsvfFile.h"
#include "cable/comm/files/StaplFile.h"
#include "cable/comm/files/SvfFile.h"
#include "cable/support/Messages.h"
#include "cable/support/TapPath.h"

namespace DorCommNS {

// Null for an extension that is no vector file's.
std::unique_ptr<CommIo> FileManager::writerFor(std::string_view extension) const {
    if (equalWithoutCase(extension, ".svf")) return std::make_unique<SvfFile>(omitsFrequency_);
    if (equalWithoutCase(extension, ".dsvf")) return std::make_unique<DsvfFile>();
    if (equalWithoutCase(extension, ".stapl")) return std::make_unique<StaplFile>();
    return nullptr;
}

bool FileManager::open(const char* path, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
                       bool flag) {
    close(false);
    writer_ = writerFor(std::filesystem::path(path).extension().native());
    if (!writer_) {
        CABLE_MESSAGE.issueInfo("Invalid file type. Please specify a .svf , .dsvf or .stapl file.\n");
        return false;
    }
    if (!writer_->open(path, portNumber, speed, mode, exclusive, flag)) writer_.reset();
    return writer_ != nullptr;
}

void FileManager::close(bool appExit) {
    if (writer_) writer_->close(appExit);
    writer_.reset();
}

bool FileManager::setPin(int pin, int value) {
    if (pin == TamborNS::CABLE_PIN_TMS) isTmsHigh_ = value == 1;
    return true;
}

bool FileManager::pulsePin(int pin, int count) {
    using namespace TamborNS;
    constexpr int kClocksOfReset = 5;
    const bool resets = pin == CABLE_PIN_TCK && isTmsHigh_ && count >= kClocksOfReset;
    return !resets || !writer_ || writer_->navigateTAP(STATE_TEST_LOGIC_RESET, STATE_TEST_LOGIC_RESET);
}

// A state is always entered with the same level of TMS, and a cable leaves it there.
void FileManager::noteArrival(int state) {
    if (state >= 0 && state < TamborNS::kTapStateCount) isTmsHigh_ = tapPath(state, state).lastTms();
}

bool FileManager::setCableOption(const char* key, const char* value) {
    if (equalWithoutCase(key, "svf_no_freq_statement")) omitsFrequency_ = isTrue(value);
    return !writer_ || writer_->setCableOption(key, value);
}

}  // namespace DorCommNS
