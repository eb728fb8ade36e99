/*
 * Keeps a list of command-line words that can be filled from a command file and written back to
 * one. load() reads the whole file into lines, checks them and only then splits them into words_;
 * unload() quotes what splitLine() would otherwise misread. The pointers in argv_ lead into the
 * strings of words_, so update() has to follow a change to the words.
 */
#include "foundation/portability/commandline/UT_CMDFILE.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <string_view>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

using Port::File;
using Port::Stream;

constexpr std::string_view kBlanks = " \t";
constexpr std::string_view kWordEnds = " \t\"";

// Moves a quoted text, without its quotes, to the end of `word`. False when it doesn't end.
bool takeQuoted(std::string_view& line, std::string& word) {
    // Expects `line` to begin with a quote. A doubled quote stands for one and keeps the text
    // going: "a ""b" first gives a and a blank, then a quote, then b, which makes the single word
    // a "b.
    do {
        line.remove_prefix(1);
        const auto quote = line.find('"');
        if (quote == line.npos) return false;
        word += line.substr(0, quote);
        line.remove_prefix(quote + 1);
        if (line.starts_with('"')) word += '"';
    } while (line.starts_with('"'));
    return true;
}

// Adds the words of a line; false when a quote has no end.
bool splitLine(std::string_view line, std::vector<std::string>& words) {
    for (;;) {
        // In a line of blanks nothing is found and npos is cut down to the line's size, which
        // empties the line.
        line.remove_prefix(std::min(line.find_first_not_of(kBlanks), line.size()));
        // A '#' counts only where a word would begin, so a#b is one word.
        if (line.empty() || line.starts_with('#')) return true;
        const auto end = std::min(line.find_first_of(kWordEnds), line.size());
        std::string word(line.substr(0, end));
        line.remove_prefix(end);
        // A quote may follow plain text directly: ab"c d" is the one word abc d. The closing quote
        // ends the word, so whatever comes next starts another.
        if (line.starts_with('"') && !takeQuoted(line, word)) return false;
        words.push_back(std::move(word));
    }
}

// Quotes the words that would not come back from a file as they are: empty ones, those that look
// like a comment, those with blanks or quotes, and those whose final '\r' linesOf() would take for
// part of the line end.
std::string quoted(const std::string& word) {
    const bool isPlain = word.find_first_of(kWordEnds) == word.npos && !word.ends_with('\r');
    if (!word.empty() && !word.starts_with('#') && isPlain) return word;
    std::string text = "\"";
    for (const char c : word) text.append(c == '"' ? 2 : 1, c);
    return text + '"';
}

// With their zero bytes, at which the stream's own lines would end.
std::vector<std::string> linesOf(Stream& stream) {
    // Starts with one line so that back() is valid. A file that ends in '\n' leaves an empty last
    // line, which holds no words.
    std::vector<std::string> lines(1);
    for (unsigned char byte; stream.read(&byte, 1) == 1;) {
        if (byte == '\n') {
            lines.emplace_back();
        } else {
            lines.back() += static_cast<char>(byte);
        }
    }
    for (std::string& line : lines) {
        if (line.ends_with('\r')) line.pop_back();
    }
    return lines;
}

bool hasLineEnd(const std::string& word) { return word.find('\n') != word.npos; }
bool hasZeroByte(const std::string& line) { return line.find('\0') != line.npos; }
// Bytes that don't come back unchanged from wide text aren't UTF-8.
bool isText(const std::string& line) { return Port::toUtf8(Port::toWide(line)) == line; }

}  // namespace

UT_CMDFILE::UT_CMDFILE(int argc, const char* const* argv) {
    for (int i = 0; i < argc; ++i) {
        const std::string_view word = argv[i] ? argv[i] : "";
        if (word != "-f") {
            words_.emplace_back(word);
        } else if (++i < argc) {
            // load() is called even after an earlier file failed, so later files still add their
            // words while loaded_ stays false.
            loaded_ &= load(argv[i], 1);
        }
    }
    update();
}

bool UT_CMDFILE::load(const char* path, unsigned char append) {
    Stream* const stream = File::open(path, Stream::Read, false);
    if (!stream) {
        PORT_MESSAGE("Portability").issueError("Unable to open command file \"%s\"\n", path);
        return false;
    }
    const std::vector<std::string> lines = linesOf(*stream);
    // linesOf() stops alike at the end of the file and at a failed read, so the answer of close()
    // has to tell them apart.
    if (!File::close(stream)) {
        PORT_MESSAGE("Portability").issueError("Unable to read all of command file \"%s\"\n", path);
        return false;
    }
    // Other languages have files in other codes.
    const bool isOtherCode =
        std::strcmp(Port_Env::GetLang(), "usenglish") == 0 && !std::ranges::all_of(lines, isText);
    if (isOtherCode || std::ranges::any_of(lines, hasZeroByte)) {
        PORT_MESSAGE("Portability")
            .issueError("Invalid file format, check the command argument file \"%s\".\n", path);
        return false;
    }
    if (!append) words_.clear();
    const bool whole =
        std::ranges::all_of(lines, [&](const std::string& line) { return splitLine(line, words_); });
    if (!whole) {
        PORT_MESSAGE("Portability")
            .issueError("Unmatched double quote found, check the command argument file \"%s\".\n", path);
    }
    // Needed after an unmatched quote too: words in front of it were added, and the growth of
    // words_ may have moved the strings that argv_ points to.
    update();
    return whole;
}

bool UT_CMDFILE::unload(const char* path, unsigned char skipfirst) const {
    // An empty list has no first word to skip, and subspan(1) would reach past its end.
    const auto words = std::span(words_).subspan(skipfirst && !words_.empty() ? 1 : 0);
    // Not even quotes can hold a line end, since lines are split before quotes are read. Testing
    // before the file is opened leaves an existing one as it was.
    if (std::ranges::any_of(words, hasLineEnd)) {
        PORT_MESSAGE("Portability")
            .issueError("Command file \"%s\" can't hold an argument with a line end\n", path);
        return false;
    }
    Stream* const stream = File::open(path, Stream::Write, true);
    if (!stream) {
        PORT_MESSAGE("Portability").issueError("Unable to open command file \"%s\" for write\n", path);
        return false;
    }
    for (const std::string& word : words) stream->writeline(quoted(word).c_str());
    return File::close(stream);
}

void UT_CMDFILE::update() {
    argv_.clear();
    for (const std::string& word : words_) argv_.push_back(word.c_str());
    argv_.push_back(nullptr);
}
