#pragma once

#include <array>
#include <string>

#include "platform/Export.h"

namespace bitimage {
class InputFile;
}

// How a user wants the bytes of a PROM laid out as text. A control file has lines of the form
//
//     item_prefix = "0x"
//
// and the installation's "data/default.pft" explains every keyword.
class DORVEL_API Bs_UserTemplate {
public:
    static constexpr int kMsbFirst = 0, kLsbFirst = 1;

    // Reads a control file into the members below. Answers 0, or 1 after error messages that name each wrong
    // line.
    int parse_template(const char* path);
    // Forgets the texts and the number base; the other numbers stay.
    void empty();

    // Answers the quoted text at `position`, and moves `position` behind it. While a file is being parsed,
    // the text may begin and go on in its next lines. Empty, after an error message that names the keyword,
    // when there is no such text.
    std::string create_item(const char*& position, const char* keyword);
    // Replaces the escapes of a text in place and ends it at its first quote that has no backslash. Answers
    // that quote, or 0 when there is none.
    static char convert_special(char* text);

    std::string begindata;
    std::string beginline;
    std::string item_prefix;
    std::string item_suffix;
    std::string item_separator;
    std::string enddata;
    std::string endline;
    std::string endline_last;
    int base = 16;
    int bytes_per_word = 1;
    int items_per_line = 16;  // a number below 1 puts all into one line
    int shift_out_first = kLsbFirst;
    std::array<int, 4> byte_order = {0, 1, 2, 3};  // places in a word, from its most significant byte on

private:
    // What is known only while a file is being parsed.
    struct Parsing {
        bitimage::InputFile* file = nullptr;
        std::string line;
        int lineNumber = 0;
        bool failed = false;
        bool hasLastEndline = false;
        int byteOrderLine = 0;
        int byteOrderCount = 1;
    };

    bool readLine();
    void report(const char* format, const char* text = "");
    void parseLine();
    void parseShiftOutFirst(const char* value);
    void parseFormat(const char* value);
    void parseBytesPerWord(const char* value);
    void parseByteOrder(const char* value);
    void parseItemsPerLine(const char* value);
    void checkByteOrder();

    Parsing parsing_;
};
