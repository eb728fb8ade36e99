/*
 * Reads a catalogue file into messages and finds them by number or by format. Lines hands out the
 * text line by line and counts, takeMessages() goes from record to record, and takeMessage()
 * checks a single one. read() then builds both indexes, after a failure too, from the records that
 * were complete.
 */
#include "components/msgdispatch/catalogue/Port_SsInfo.h"

#include <optional>

#include "components/msgdispatch/FileText.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

// Walks through a text line by line. Behind the last line there are only empty ones.
class Lines {
public:
    explicit Lines(std::string_view text) : rest_(text) {}

    char firstCharacter() const { return rest_.empty() ? '\0' : rest_.front(); }
    int number() const { return number_; }  // of the line that was taken last, counted from 1

    std::string_view take() {
        // The count stands still at the end of the text, so a record that breaks off is reported
        // at the last line there is.
        if (!rest_.empty()) ++number_;
        const auto end = rest_.find('\n');
        auto line = rest_.substr(0, end);
        rest_.remove_prefix(end == rest_.npos ? rest_.size() : end + 1);
        if (line.ends_with('\r')) line.remove_suffix(1);
        return line;
    }
    void skipComments() {
        while (firstCharacter() == '#' || rest_.starts_with('\n') || rest_.starts_with("\r\n")) take();
    }

private:
    std::string_view rest_;
    int number_ = 0;
};

std::string withoutEscapes(std::string_view line) {
    std::string text;
    text.reserve(line.size());
    for (std::size_t i = 0; i < line.size(); ++i) {
        // Only \n, \t and \r are replaced. In \\n the first backslash has no meaning before the
        // second one and stays, then the second makes a line feed.
        const char next = line[i] == '\\' && i + 1 < line.size() ? line[i + 1] : '\0';
        const char meant = next == 'n' ? '\n' : next == 't' ? '\t' : next == 'r' ? '\r' : '\0';
        text += meant ? meant : line[i];
        if (meant) ++i;
    }
    return text;
}

// Nothing when a line of the record isn't what it should be.
std::optional<Port_Message> takeMessage(Lines& lines) {
    // The three lines must follow each other directly, as comments aren't skipped inside a record.
    // What stands behind the digits is ignored: "5 apples" gives 5.
    const int number = UT_STR::AToI(std::string(lines.take()).c_str());
    const std::string alias = withoutEscapes(lines.take());
    Port_Message message(number, alias.c_str(), Port::toWide(withoutEscapes(lines.take())).c_str());
    // At the end of the text firstCharacter() is '\0' and take() gives an empty line, which fails
    // the check below, so a missing ";;" ends the loop.
    while (lines.firstCharacter() != ';') {
        const std::string_view line = lines.take();
        if (!line.starts_with("HTML") && !line.starts_with("XML")) return {};
        // Unlike the format and the text, this line keeps its escapes.
        message.addMsgSubClass(Port::toWide(line).c_str());
    }
    if (!lines.take().starts_with(";;")) return {};
    return message;
}

// The text ends at the first line that begins no message.
bool takeMessages(Lines& lines, std::deque<Port_Message>& messages) {
    lines.skipComments();
    // Only a first line with 'M' is held to be a header. One that begins with another letter ends
    // the messages at once, without an error.
    if (lines.firstCharacter() == 'M' && !lines.take().starts_with("MSG_BY_NUM")) return false;
    for (lines.skipComments(); UT_STR::IsDigit(lines.firstCharacter()); lines.skipComments()) {
        auto message = takeMessage(lines);
        if (!message) return false;
        messages.push_back(std::move(*message));
    }
    return true;
}

}  // namespace

bool Port_SsInfo::load(const std::string& path, int& badLine) {
    badLine = 0;
    if (Port_Env::GetEnv("DOR_NO_TRANSLATE")) return true;
    const auto text = fileText(path);
    return text && read(*text, badLine);
}

bool Port_SsInfo::read(std::string_view text, int& badLine) {
    Lines lines(text);
    const bool good = takeMessages(lines, messages_);
    if (!good) badLine = lines.number();
    // Goes over the messages of earlier reads as well, so the latest one takes over a shared
    // number or format. A deque leaves its elements in place when it grows at the end, which keeps
    // the pointers in both indexes valid.
    for (const Port_Message& message : messages_) {
        byNumber_[message.getMsgNum()] = &message;
        byAlias_[message.getMsgAlias()] = &message;
    }
    return good;
}

const Port_Message* Port_SsInfo::findByNumber(int number) const {
    const auto found = byNumber_.find(number);
    return found == byNumber_.end() ? nullptr : found->second;
}

const Port_Message* Port_SsInfo::findByAlias(std::string_view format) const {
    const auto found = byAlias_.find(format);
    return found == byAlias_.end() ? nullptr : found->second;
}
