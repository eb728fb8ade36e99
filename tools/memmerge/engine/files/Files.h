#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/FileReplacement.h"
#include "platform/files/OutputFile.h"
#include "tools/memmerge/engine/messages/Catalogue.h"
#include "tools/memmerge/engine/messages/Listing.h"

// Files are read whole. Whatever can't be read or written is a failure with a message.
namespace memmerge {

struct InputFile {
    std::string name;  // as it was opened
    std::string content;

    std::span<std::uint8_t> bytes() {
        return {reinterpret_cast<std::uint8_t*>(content.data()), content.size()};
    }
};

// A regular file, named by the rule of fileSpecType::compose; an extension that differs from the rule in
// case only is tried first. When it isn't there, its last part is tried in each of the folders, which end
// with '/'.
InputFile openInputFile(const std::string& name, std::string_view rule,
                        std::span<const std::string> folders = {});

// Where texts are looked for, for all that use the engine.
void setIncludePath(std::vector<std::string> folders);
InputFile openTextFile(const std::string& name, std::string_view rule);

// Appears, in the place of an old file, when it is closed; without that nothing remains of it.
class OutputFile : public TextOutput {
public:
    explicit OutputFile(std::string name);

    const std::string& name() const { return name_; }
    void close();

private:
    void take(std::string_view text) override { content_.write(text); }

    std::string name_;
    platform::FileReplacement file_;
    platform::OutputFile content_;
};

// Text that is kept in memory.
class TextBuffer : public TextOutput {
public:
    const std::string& text() const { return text_; }

private:
    void take(std::string_view text) override { text_ += text; }

    std::string text_;
};

// The message is that for a file that is write protected or can't even be begun.
void replaceFile(const std::string& name, std::string_view content,
                 Message whenUnopened = Message::FileNotCreated);

}  // namespace memmerge
