/*
 * Parses a control file, line by line, into the members that describe a text layout.
 * parse_template() feeds each line to parseLine(), which picks a handler or a text member by
 * keyword; create_item() may read further lines when a quoted text goes on. All of them share
 * `parsing_`, whose line buffer every readLine() replaces, so pointers into the old line are then
 * dead. Errors are reported and remembered while parsing goes on, so one run can name several
 * wrong lines. What depends on more than one setting is settled after the last line.
 */
#include "tools/bitstream/prom/Bs_UserTemplate.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "foundation/portability/text/UT_STR.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"

using namespace bitimage;

namespace {

// Maps keywords to the members that hold their texts; parseLine() fills through it and empty()
// clears through it, so a new text needs only a row here.
constexpr std::pair<std::string_view, std::string Bs_UserTemplate::*> kTexts[] = {
    {"begindata", &Bs_UserTemplate::begindata},     {"beginline", &Bs_UserTemplate::beginline},
    {"endline", &Bs_UserTemplate::endline},         {"endline_last", &Bs_UserTemplate::endline_last},
    {"item_prefix", &Bs_UserTemplate::item_prefix}, {"item_suffix", &Bs_UserTemplate::item_suffix},
    {"enddata", &Bs_UserTemplate::enddata},         {"item_separator", &Bs_UserTemplate::item_separator},
};
constexpr std::pair<std::string_view, int> kBases[] = {{"hex", 16}, {"dec", 10}, {"oct", 8}};

// What may follow a backslash, and what the two stand for.
constexpr std::string_view kEscapeLetters = "nt\\\"bf", kEscaped = "\n\t\\\"\b\f";

// Appends the text without its escapes, and answers the quote or the zero that ends it.
const char* unescape(const char* text, std::string& plain) {
    // An escape is taken together with its second character, so \" doesn't end the text. With an
    // unknown one such as \q the backslash stays and q follows as a normal character. A backslash
    // at the very end stays too, because the zero behind it is not among the letters.
    for (; *text != '\0' && *text != '"'; ++text) {
        const std::size_t escape = *text == '\\' ? kEscapeLetters.find(text[1]) : kEscapeLetters.npos;
        plain += escape == kEscapeLetters.npos ? *text : kEscaped[escape];
        if (escape != kEscapeLetters.npos) ++text;
    }
    return text;
}

const char* behindBlanks(const char* text) {
    while (UT_STR::IsSpace(*text)) ++text;
    return text;
}

// Empty when there is no pair of quotes.
std::string_view betweenQuotes(std::string_view text) {
    // Without any quote `opening` is npos and `opening + 1` wraps to 0; the second search then
    // finds nothing either, so testing `closing` is enough.
    const std::size_t opening = text.find('"'), closing = text.find('"', opening + 1);
    return closing == text.npos ? "" : text.substr(opening + 1, closing - opening - 1);
}

// Decimal, hexadecimal with "0x" or octal with "0"; the text moves behind it.
bool takeNumber(const char*& text, int& number) {
    char* end = nullptr;
    const int value = UT_STR::StrToINT32(text, &end, 0);
    // Nothing was read as a number; `number` and the text stay as they were.
    if (end == text) return false;
    text = end;
    number = value;
    return true;
}

}  // namespace

int Bs_UserTemplate::parse_template(const char* path) {
    InputFile file(path ? path : "");
    parsing_ = {};
    if (file.isOpen()) {
        parsing_.file = &file;
        while (readLine()) parseLine();
        // The file is a local object, so the pointer must not outlive it: create_item() can be
        // called later without a file.
        parsing_.file = nullptr;
    }
    if (!file.isOpen() || file.failed()) {
        BS_MESSAGE.issueError("Unable to read file %s.\n", path);
        return 1;
    }
    // Waits for the end of the file because bytes_per_word and byte_order may come in either
    // order.
    checkByteOrder();
    // Without a value of its own the last line ends like the others; an explicit empty text is
    // kept.
    if (!parsing_.hasLastEndline) endline_last = endline;
    return parsing_.failed;
}

void Bs_UserTemplate::empty() {
    for (const auto& [keyword, text] : kTexts) (this->*text).clear();
    base = Bs_UserTemplate().base;
}

// At the end of the file the line is empty.
bool Bs_UserTemplate::readLine() {
    const auto line = parsing_.file ? parsing_.file->nextLine() : std::nullopt;
    parsing_.line = line.value_or("");
    ++parsing_.lineNumber;
    return line.has_value();
}

void Bs_UserTemplate::report(const char* format, const char* text) {
    BS_MESSAGE.issueError(format, parsing_.lineNumber, text);
    parsing_.failed = true;
}

void Bs_UserTemplate::parseLine() {
    static constexpr std::pair<std::string_view, void (Bs_UserTemplate::*)(const char*)> kSettings[] = {
        {"shift_out_first", &Bs_UserTemplate::parseShiftOutFirst},
        {"format", &Bs_UserTemplate::parseFormat},
        {"bytes_per_word", &Bs_UserTemplate::parseBytesPerWord},
        {"byte_order", &Bs_UserTemplate::parseByteOrder},
        {"items_per_line", &Bs_UserTemplate::parseItemsPerLine},
    };
    parsing_.line = std::string(trimmed(parsing_.line));
    const char* const line = parsing_.line.c_str();
    if (*line == '\0' || *line == ';') return;
    // A copy, because create_item() may replace the line while the keyword is still needed for its
    // messages.
    std::string keyword(line, std::strcspn(line, " \t="));
    const char* const sign = behindBlanks(line + keyword.size());
    if (keyword.empty() || *sign != '=') return report("Line %d - unknown syntax in control file\n");
    UT_STR::Lower(keyword.data());
    const char* value = behindBlanks(sign + 1);

    for (const auto& [name, parse] : kSettings) {
        if (name == keyword) return (this->*parse)(value);
    }
    for (const auto& [name, text] : kTexts) {
        if (name != keyword) continue;
        // What follows the closing quote on the line is not looked at.
        this->*text = create_item(value, keyword.c_str());
        parsing_.hasLastEndline |= text == &Bs_UserTemplate::endline_last;
        return;
    }
    report("Line %d - illegal parameter <%s> in control file\n", keyword.c_str());
}

// Outside parse_template() there is no file, so going to the next line fails and the whole text
// has to stand at `position`.
std::string Bs_UserTemplate::create_item(const char*& position, const char* keyword) {
    const auto goToNextLine = [&] {
        const bool exists = readLine();
        position = parsing_.line.c_str();
        return exists;
    };
    std::string item;
    // Only one line further is tried; if that one is blank, the quote is reported as missing.
    if (*position == '\0' && !goToNextLine()) {
        report("Line %d - no %s value in control file\n", keyword);
        return item;
    }
    position = behindBlanks(position);
    if (*position != '"') {
        report("Line %d - expected \" to begin %s value in control file\n", keyword);
        return item;
    }
    for (position = unescape(position + 1, item); *position != '"'; position = unescape(position, item)) {
        // The line break within the quotes belongs to the text, though the line comes without it.
        item += '\n';
        if (goToNextLine()) continue;
        report("Line %d - expected \" to end %s value in control file\n", keyword);
        return item;
    }
    ++position;
    return item;
}

char Bs_UserTemplate::convert_special(char* text) {
    std::string plain;
    // The ending character is read before the copy below overwrites the text. The result fits in
    // place because an escape only shrinks, from two characters to one.
    const char last = *unescape(text, plain);
    UT_STR::Copy(text, plain.c_str());
    return last;
}

void Bs_UserTemplate::parseShiftOutFirst(const char* value) {
    // A value without quotes comes out empty here and is refused.
    const bool isLsb = equalWithoutCase(betweenQuotes(value), "lsb");
    if (!isLsb && !equalWithoutCase(betweenQuotes(value), "msb"))
        return report("Line %d - Invalid value for shift_out_first - defaulting to LSB first\n");
    shift_out_first = isLsb ? kLsbFirst : kMsbFirst;
}

void Bs_UserTemplate::parseFormat(const char* value) {
    for (const auto& [name, number] : kBases) {
        // Only the beginning has to agree, so "Decimal" selects 10 as "dec" does.
        if (!beginsWithoutCase(betweenQuotes(value), name)) continue;
        base = number;
        return;
    }
    report("Line %d - invalid format spec : must be hex, or oct, or dec - defaulting to hex\n");
}

void Bs_UserTemplate::parseBytesPerWord(const char* value) {
    // The number is stored before it is checked, so a 3 has to be replaced by 1 below.
    // checkByteOrder() relies on this limit when it takes that many places from an array of 4.
    const bool isNumber = takeNumber(value, bytes_per_word);
    if (isNumber && (bytes_per_word == 1 || bytes_per_word == 2 || bytes_per_word == 4)) return;
    bytes_per_word = 1;
    report("Line %d - bytes_per_word must be 1, 2 or 4 - defaulting to 1\n");
}

void Bs_UserTemplate::parseByteOrder(const char* value) {
    parsing_.byteOrderLine = parsing_.lineNumber;
    parsing_.byteOrderCount = 0;
    // Reads up to four numbers with blanks, a comma or both between them, as in "3 2 , 1 0", and
    // stops at the first thing that isn't a number. The count tells checkByteOrder() how many
    // places were really given.
    for (int& place : byte_order) {
        place = -1;
        if (!takeNumber(value, place)) return;
        ++parsing_.byteOrderCount;
        value = behindBlanks(value);
        if (*value == ',') ++value;
    }
}

void Bs_UserTemplate::parseItemsPerLine(const char* value) {
    if (!takeNumber(value, items_per_line)) report("Line %d - Invalid value for items_per_line\n");
}

void Bs_UserTemplate::checkByteOrder() {
    // Messages shall name the line of byte_order, or 0 if the file has none. The count is then 1,
    // which suffices for words of one byte but not for 2 or 4.
    parsing_.lineNumber = parsing_.byteOrderLine;
    if (parsing_.byteOrderCount < bytes_per_word)
        return report("Line %d - bytes_per_word greater than number of items in byte order\n");
    for (const int place : std::span(byte_order).first(bytes_per_word)) {
        if (place >= 0 && place < bytes_per_word) continue;
        BS_MESSAGE.issueError("Line %d - byte_order must be between 0 and %d\n", parsing_.lineNumber,
                              bytes_per_word - 1);
        parsing_.failed = true;
    }
}
