#pragma once

#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

#include "cable/support/translator/detail/Report.h"
#include "cable/support/translator/detail/SparseValue.h"

namespace translator {

// Reads one SVF file from its start to its end, holding a block of it at a time. Blanks and comments between
// the tokens are skipped; whatever isn't as expected is an error of the report, which names the line.
class SvfTokenizer {
public:
    SvfTokenizer(const std::string& path, Report& report);
    ~SvfTokenizer() { report_.follow(nullptr); }
    SvfTokenizer(const SvfTokenizer&) = delete;
    SvfTokenizer& operator=(const SvfTokenizer&) = delete;

    // These look at what comes and leave it there.
    bool atEnd() { return comingCharacter() == kEnd; }
    bool comes(char punctuation) { return comingCharacter() == punctuation; }
    bool comesWord();
    bool comesNumber();
    bool comesKeyword(std::string_view keyword);

    // A word or number in small letters, or one other character; empty at the end.
    std::string token();
    // Takes it if it comes.
    bool take(char punctuation);
    bool takeKeyword(std::string_view keyword);
    void expect(char punctuation);
    void expectKeyword(std::string_view keyword);
    // Everything up to and with the next ';'.
    void skipStatement();

    // From 0 to 2^31 - 1.
    std::uint32_t positiveInteger();
    double real();
    // Hexadecimal digits in parentheses.
    SparseValue hexField(std::uint32_t bits);
    // The next character that is no blank, for fields of another kind.
    char character();

    // From here on, the text that is read is wanted as source(): at most `most` characters, in one line.
    void beginSource(std::size_t most);
    std::string source() const;
    std::int64_t line() const { return place_.line; }

private:
    static constexpr int kEnd = -1;
    class HexDigits;

    std::string_view ahead() const { return {block_.data() + next_, end_ - next_}; }
    bool fill(std::size_t wanted);
    int peek();
    void skipBlanks();
    int comingCharacter();
    std::string letters(std::size_t most);
    std::string number();
    void readDigits(HexDigits& digits);

    Report& report_;
    Report::Place place_;
    std::ifstream file_;
    std::vector<char> block_;
    std::size_t next_ = 0;  // in the block
    std::size_t end_ = 0;
    std::uint64_t blockOffset_ = 0;  // in the file
    std::string source_;
    std::uint64_t sourceOffset_ = 0;
};

}  // namespace translator
