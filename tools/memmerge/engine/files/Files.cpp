#include "tools/memmerge/engine/files/Files.h"

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <optional>

#include "platform/bytes/Letters.h"
#include "platform/files/FileContent.h"
#include "platform/files/FileReplacement.h"
#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {
namespace {

constexpr std::uint64_t kLargestInput = 0xFFFFFFFF;

std::vector<std::string> includePath;

std::optional<InputFile> findFile(const std::string& name, std::span<const std::string> folders) {
    if (name.find('\0') != name.npos) return std::nullopt;
    if (auto content = platform::fileContent(name, kLargestInput))
        return InputFile{name, std::move(*content)};
    for (const std::string& folder : folders) {
        if (auto file = findFile(folder + name.substr(name.rfind('/') + 1), {})) return file;
    }
    return std::nullopt;
}

// Gives the new file the permissions of the old one. False when that is no regular file or is write
// protected.
bool takesPlaceOf(const std::filesystem::path& old, const platform::FileReplacement& file) {
    struct stat status;
    if (::stat(old.c_str(), &status) != 0 || !S_ISREG(status.st_mode) || ::eaccess(old.c_str(), W_OK) != 0)
        return false;
    ::fchmod(file.descriptor(), status.st_mode & ACCESSPERMS);  // not every file system has them
    return true;
}

}  // namespace

InputFile openInputFile(const std::string& name, std::string_view rule,
                        std::span<const std::string> folders) {
    if (name.empty()) fail(Result::FileError, Message::NullFileName, std::string(rule));
    if (const fileSpecType parts(name);
        parts.extension != rule && platform::equalWithoutCase(parts.extension, rule)) {
        if (auto file = findFile(parts.compose(parts.extension), folders)) return std::move(*file);
    }
    const std::string composed = composeFileName(name, rule);
    auto file = findFile(composed, folders);
    if (!file) fail(Result::FileError, Message::FileNotFound, composed);
    return std::move(*file);
}

void setIncludePath(std::vector<std::string> folders) { includePath = std::move(folders); }

InputFile openTextFile(const std::string& name, std::string_view rule) {
    return openInputFile(name, rule, includePath);
}

OutputFile::OutputFile(std::string name) : name_(std::move(name)) {
    if (name_.find('\0') == name_.npos) file_.open(name_, std::ios::binary);
    if (!file_.is_open()) fail(Result::FileError, Message::FileNotCreated, name_);
}

void OutputFile::take(std::string_view text) {
    file_.write(text.data(), static_cast<std::streamsize>(text.size()));
}

void OutputFile::close() {
    file_.close();
    if (!file_) fail(Result::FileError, Message::FileNotCreated, name_);
}

void replaceFile(const std::string& name, std::string_view content, Message whenUnopened) {
    // A link stays and leads to the new file.
    std::error_code absent;
    const std::filesystem::path old = std::filesystem::canonical(name, absent);
    platform::FileReplacement file(absent ? name : old.string());
    if (!file.isOpen() || (!absent && !takesPlaceOf(old, file))) fail(Result::FileError, whenUnopened, name);
    if (!file.write(content.data(), content.size()) || !file.commit()) {
        fail(Result::FileError, Message::FileNotCreated, name);
    }
}

}  // namespace memmerge
