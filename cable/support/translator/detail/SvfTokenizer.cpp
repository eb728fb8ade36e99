#include "cable/support/translator/detail/SvfTokenizer.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>
#include <limits>

#include "foundation/portability/text/UT_STR.h"
#include "platform/bytes/BitCopy.h"
#include "platform/bytes/HexDigits.h"
#include "platform/bytes/Letters.h"

namespace translator {
namespace {

using platform::kNoHexDigit;
using platform::valueOfHexDigit;

constexpr std::size_t kBlockSize = 1 << 16;
constexpr std::size_t kLongestWord = 98;
constexpr std::size_t kLongestNumber = 30;
constexpr std::uint64_t kDigitsPerProgress = 200'000;
// Some editors end a text with it.
constexpr char kEndMark = 0x1A;

bool belongsToWord(int c) { return UT_STR::IsAlnum(static_cast<char>(c)) || c == '_'; }

}  // namespace

// The digits of one field, two to a byte as they come. Of a field that is too long only the end is kept.
class SvfTokenizer::HexDigits {
public:
    explicit HexDigits(std::uint32_t bits) : bits_(bits), wantedBytes_(platform::bytesOfBits(bits)) {}

    std::uint64_t count() const { return count_; }

    // Takes the digits at the front of the text and answers how many there were.
    std::size_t takeFrom(std::string_view text) {
        std::size_t taken = 0;
        if (isOdd() && !text.empty() && valueOfHexDigit(text[0]) != kNoHexDigit)
            bytes_.back() |= valueOfHexDigit(text[taken++]);
        taken += takePairs(text.substr(taken));
        if (taken < text.size() && valueOfHexDigit(text[taken]) != kNoHexDigit) {
            bytes_.resize(bytes_.size() + 1, static_cast<std::uint8_t>(valueOfHexDigit(text[taken++]) << 4));
        }
        count_ += taken;
        if (bytes_.size() > 2 * wantedBytes_ + kBlockSize) dropAllBut(wantedBytes_ + 1);
        return taken;
    }

    SparseValue value(Report& report) && {
        if (isOdd()) alignRight();
        dropAllBut(wantedBytes_);
        const unsigned spareBits = static_cast<unsigned>(8 * wantedBytes_ - bits_);
        const unsigned top = wantedBytes_ > 0 && bytes_.size() == wantedBytes_ ? *bytes_.begin() : 0;
        const bool hasSpareDigit = spareBits >= 4;
        if (droppedOnes_ || (hasSpareDigit && top >> 4 != 0))
            report.warning("Ignoring excess MSB chars in field");
        const unsigned leadingDigit = hasSpareDigit ? top & 15 : top >> 4;
        if (leadingDigit >> (4 - spareBits % 4) != 0) {
            report.warning("1's in %ld MSB bits of leading hex char (%X) will be ignored", spareBits % 4,
                           leadingDigit);
        }
        std::ranges::reverse(bytes_);
        const std::uint64_t told = std::min<std::uint64_t>(8 * bytes_.size(), bits_);
        return {bits_, false, DorCommNS::ScanValue(std::move(bytes_), told)};
    }

private:
    bool isOdd() const { return count_ % 2 != 0; }

    std::size_t takePairs(std::string_view text) {
        std::array<std::uint8_t, 256> pairs;
        const std::size_t most = std::min(text.size() / 2, pairs.size());
        std::size_t count = 0;
        for (; count < most; ++count) {
            const std::uint8_t high = valueOfHexDigit(text[2 * count]),
                               low = valueOfHexDigit(text[2 * count + 1]);
            if ((high | low) == kNoHexDigit) break;
            pairs[count] = static_cast<std::uint8_t>(high << 4 | low);
        }
        bytes_.append(std::span(pairs).first(count));
        return 2 * count;
    }

    void alignRight() {
        std::uint8_t before = 0;
        for (std::uint8_t& byte : bytes_) {
            byte = static_cast<std::uint8_t>(std::exchange(before, byte) << 4 | byte >> 4);
        }
    }

    void dropAllBut(std::uint64_t kept) {
        if (bytes_.size() <= kept) return;
        const auto firstKept = bytes_.end() - static_cast<std::ptrdiff_t>(kept);
        droppedOnes_ |= std::any_of(bytes_.begin(), firstKept, [](std::uint8_t byte) { return byte != 0; });
        std::copy(firstKept, bytes_.end(), bytes_.begin());
        bytes_.resize(kept);
    }

    std::uint32_t bits_;
    std::uint64_t wantedBytes_;
    DorCommNS::GrowingBytes bytes_;
    std::uint64_t count_ = 0;
    bool droppedOnes_ = false;
};

SvfTokenizer::SvfTokenizer(const std::string& path, Report& report)
    : report_(report), place_{path}, file_(path, std::ios::binary), block_(kBlockSize) {
    if (!file_) report_.error("(%s) cannot open [%s]", kProgram, path);
    report_.follow(&place_);
}

// Whether so many characters lie ahead in the block afterwards.
bool SvfTokenizer::fill(std::size_t wanted) {
    if (end_ - next_ >= wanted) return true;
    if (file_.eof()) return false;
    std::memmove(block_.data(), block_.data() + next_, end_ - next_);
    blockOffset_ += next_;
    end_ -= std::exchange(next_, 0);
    file_.read(block_.data() + end_, static_cast<std::streamsize>(block_.size() - end_));
    end_ += static_cast<std::size_t>(file_.gcount());
    const bool isLastBlock = file_.peek() == EOF;
    if (file_.bad()) report_.error("%s file error", "Input");
    if (isLastBlock && end_ > 0 && block_[end_ - 1] == kEndMark) --end_;
    return end_ >= wanted;
}

int SvfTokenizer::peek() { return next_ < end_ || fill(1) ? static_cast<std::uint8_t>(block_[next_]) : kEnd; }

void SvfTokenizer::skipBlanks() {
    for (int c = peek(); UT_STR::IsSpace(static_cast<char>(c)); c = peek()) {
        place_.line += c == '\n';
        ++next_;
    }
}

int SvfTokenizer::comingCharacter() {
    for (;;) {
        skipBlanks();
        const int first = peek();
        const bool isComment = first == '!' || (first == '/' && fill(2) && ahead()[1] == '/');
        if (!isComment) return first;
        for (int c = first; c != '\n' && c != kEnd; c = peek()) ++next_;
    }
}

bool SvfTokenizer::comesNumber() { return platform::isDigit(comingCharacter()); }

bool SvfTokenizer::comesWord() { return belongsToWord(comingCharacter()) && !comesNumber(); }

bool SvfTokenizer::comesKeyword(std::string_view keyword) {
    comingCharacter();
    fill(keyword.size() + 1);
    const std::string_view text = ahead();
    return platform::equalWithoutCase(text.substr(0, keyword.size()), keyword) &&
           (text.size() == keyword.size() || !belongsToWord(text[keyword.size()]));
}

// One more than `most` when there are more.
std::string SvfTokenizer::letters(std::size_t most) {
    std::string text;
    for (int c = peek(); belongsToWord(c) && text.size() <= most; c = peek()) {
        text += platform::lower(static_cast<char>(c));
        ++next_;
    }
    return text;
}

std::string SvfTokenizer::number() {
    std::string text = letters(kLongestNumber);
    if (text.size() > kLongestNumber) report_.error("number exceeds [%d] digits", kLongestNumber);
    return text;
}

std::string SvfTokenizer::token() {
    if (atEnd()) return "";
    if (comesNumber()) return number();
    if (!comesWord()) return std::string(1, block_[next_++]);
    std::string word = letters(kLongestWord);
    if (word.size() > kLongestWord) report_.error("token exceeds %d characters", kLongestWord);
    return word;
}

bool SvfTokenizer::take(char punctuation) {
    if (!comes(punctuation)) return false;
    ++next_;
    return true;
}

bool SvfTokenizer::takeKeyword(std::string_view keyword) {
    if (!comesKeyword(keyword)) return false;
    next_ += keyword.size();
    return true;
}

void SvfTokenizer::expect(char punctuation) {
    if (!take(punctuation)) report_.error("Token [%s] not found", std::string(1, punctuation));
}

void SvfTokenizer::expectKeyword(std::string_view keyword) {
    if (!takeKeyword(keyword)) report_.error("Token [%s] not found", std::string(keyword));
}

void SvfTokenizer::skipStatement() {
    while (!atEnd() && !comes(';')) ++next_;
    expect(';');
}

std::uint32_t SvfTokenizer::positiveInteger() {
    constexpr std::int32_t kLargest = std::numeric_limits<std::int32_t>::max();
    const bool isNegative = take('-');
    const std::string digits = comesNumber() ? number() : "";
    std::int64_t value = std::numeric_limits<std::int64_t>::max();
    const char* const end = digits.data() + digits.size();
    if (digits.empty() || std::from_chars(digits.data(), end, value).ptr != end)
        report_.error("Number expected");
    if (isNegative) report_.error("Expected positive number");
    if (value > kLargest) report_.error("[%s] range[%ld <= %ld <= %ld]", "length", 0, value, kLargest);
    return static_cast<std::uint32_t>(value);
}

double SvfTokenizer::real() {
    static constexpr char kSyntax[] = "Incorrect real number syntax (use digits[.digits][e[+|-]digits])";
    const auto digits = [this] {
        if (!platform::isDigit(peek())) report_.error(kSyntax);
        return number();
    };
    const bool isNegative = take('-');
    std::string text = digits();
    if (peek() == '.') {
        ++next_;
        text += '.' + digits();
    }
    if (text.ends_with('e')) {
        if (peek() != '+' && peek() != '-') report_.error("Exponent sign ?");
        text += block_[next_++];
        text += digits();
    }
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) report_.error(kSyntax);
    return isNegative ? -value : value;
}

char SvfTokenizer::character() {
    skipBlanks();
    if (peek() == kEnd) report_.error("Token [%s] not found", ")");
    return block_[next_++];
}

void SvfTokenizer::readDigits(HexDigits& digits) {
    for (std::uint64_t nextProgress = kDigitsPerProgress;;) {
        skipBlanks();
        const std::size_t taken = digits.takeFrom(ahead());
        if (taken == 0) return;
        next_ += taken;
        if (digits.count() < nextProgress) continue;
        report_.goOn();
        report_.progress(Port::formatted("*** Reading hex char #%8ld", nextProgress));
        nextProgress += kDigitsPerProgress;
    }
}

SparseValue SvfTokenizer::hexField(std::uint32_t bits) {
    expect('(');
    HexDigits digits(bits);
    readDigits(digits);
    if (const char end = character(); end != ')') report_.error("Invalid SVF data [%c]", end);
    return std::move(digits).value(report_);
}

void SvfTokenizer::beginSource(std::size_t most) {
    comingCharacter();
    fill(most);
    source_ = ahead().substr(0, most);
    sourceOffset_ = blockOffset_ + next_;
}

std::string SvfTokenizer::source() const {
    std::string text = source_.substr(0, blockOffset_ + next_ - sourceOffset_);
    std::erase(text, '\r');
    std::ranges::replace_if(
        text, [](char c) { return c == '\n' || c == '\0'; }, ' ');
    return text;
}

}  // namespace translator
