#include "cable/comm/files/FileManager.h"

#include <filesystem>

#include "cable/support/Messages.h"

namespace DorCommNS {

// Null for an extension that is no vector file's.
std::unique_ptr<CommIo> FileManager::writerFor(std::string_view) const { return nullptr; }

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

bool FileManager::setCableOption(const char* key, const char* value) {
    const bool isOwn = equalWithoutCase(key, "svf_no_freq_statement");
    if (isOwn) omitsFrequency_ = isTrue(value);
    return !writer_ || writer_->setCableOption(key, value) || isOwn;
}

}  // namespace DorCommNS
