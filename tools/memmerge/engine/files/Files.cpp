#include "tools/memmerge/engine/files/Files.h"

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

OutputFile::OutputFile(std::string name) : name_(std::move(name)), file_(name_), content_(file_.duplicate()) {
    if (!file_.isOpen()) fail(Result::FileError, Message::FileNotCreated, name_);
}

void OutputFile::close() {
    if (!content_.flush() || !file_.commit()) fail(Result::FileError, Message::FileNotCreated, name_);
}

void replaceFile(const std::string& name, std::string_view content, Message whenUnopened) {
    platform::FileReplacement file(name);
    if (!file.isOpen()) fail(Result::FileError, whenUnopened, name);
    file.write(content.data(), content.size());
    if (!file.commit()) fail(Result::FileError, Message::FileNotCreated, name);
}

}  // namespace memmerge
