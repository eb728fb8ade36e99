/*
 * Reads memory texts by taking tokens from a TokenStream and packing their digits into one image.
 * MemReader handles addresses, radix settings and words, and DigitPacker joins the digits to bytes
 * regardless of where words end. A section is opened by an address or by the first word and closed
 * by the next address or the end of the text, which fills its last byte. The sections get their
 * pointers at the very end, since the image may move while it grows.
 */
#include "tools/memmerge/engine/data/MemFile.h"

#include "platform/bytes/HexDigits.h"
#include "tools/memmerge/engine/text/TokenStream.h"

namespace memmerge {
namespace {

constexpr Result kError = Result::BadData;
// 2^32 bytes, counted in bits.
constexpr std::uint64_t kAddressableBits = std::uint64_t{8} << 32;

const KeywordTable kWords = {{"RADIX", "PACKED", "UNPACKED", "PACKING", "memory_initialization_radix",
                              "memory_initialization_vector"}};

// Digits, the first one highest, packed into bytes.
class DigitPacker {
public:
    explicit DigitPacker(std::vector<std::uint8_t>& bytes) : bytes_(bytes) {}

    void append(std::string_view digits, unsigned bitsPerDigit) {
        // One spare byte is for bits pending from before that complete another byte, the other for
        // what fillByte() may still write. Five hex digits ask for 20 / 8 + 2 = 4 bytes.
        const std::size_t room = size_ + digits.size() * bitsPerDigit / 8 + 2;
        if (bytes_.size() < room) bytes_.resize(std::max(room, 2 * bytes_.size()));
        // Whole bytes can be written directly only if none is half full and the digits come in
        // pairs.
        if (bitsPerDigit == 4 && bits_ == 0 && digits.size() % 2 == 0) {
            appendBytes(digits);
        } else {
            appendDigits(digits, bitsPerDigit);
        }
    }

    // With zeros.
    void fillByte() {
        // A single binary digit 1 becomes 0x80, as the first digit is the highest.
        if (bits_ > 0) bytes_[size_++] = static_cast<std::uint8_t>(value_ << (8 - bits_));
        bits_ = 0;
    }

    std::uint64_t bitCount() const { return std::uint64_t{size_} * 8 + bits_; }

private:
    void appendBytes(std::string_view hexDigits) {
        std::uint8_t* next = bytes_.data() + size_;
        size_ += hexDigits.size() / 2;
        for (std::size_t i = 0; i < hexDigits.size(); i += 2) {
            *next++ = static_cast<std::uint8_t>(platform::valueOfHexDigit(hexDigits[i]) << 4 |
                                                platform::valueOfHexDigit(hexDigits[i + 1]));
        }
    }

    // "ABC" writes AB and keeps C with 4 bits pending. A digit has at most 4 bits, so it completes
    // one byte at most. Bits already written stay in `value` above the pending ones, and the casts
    // to a byte drop them.
    void appendDigits(std::string_view digits, unsigned bitsPerDigit) {
        std::uint8_t* next = bytes_.data() + size_;
        unsigned value = value_, bits = bits_;
        for (const char digit : digits) {
            value = value << bitsPerDigit | platform::valueOfHexDigit(digit);
            bits += bitsPerDigit;
            if (bits < 8) continue;
            bits -= 8;
            *next++ = static_cast<std::uint8_t>(value >> bits);
        }
        size_ = static_cast<std::size_t>(next - bytes_.data());
        value_ = value;
        bits_ = bits;
    }

    std::vector<std::uint8_t>& bytes_;
    std::size_t size_ = 0;
    unsigned value_ = 0, bits_ = 0;  // of the byte that isn't full yet
};

class MemReader {
public:
    MemReader(TokenStream& in, Bw_DataFile& file) : in_(in), file_(file), packer_(file.image) {}

    void read() {
        for (in_.advance(); !token().isEnd();) readItem();
        // Must come before closeSection(), which needs a last section.
        if (file_.programSections.empty()) fail(kError, Message::NoSectionData, file_.fileName);
        closeSection();
        // The last byte is full now, so the division is exact and just the spare room goes.
        file_.image.resize(packer_.bitCount() / 8);
        // The sections lie in the image one after another, each beginning at a full byte, so their
        // byte counts lead from one to the next.
        const std::uint8_t* bytes = file_.image.data();
        for (DataSectionInfo& section : file_.programSections)
            section.bytes = std::exchange(bytes, bytes + section.byteCount);
    }

private:
    const Token& token() const { return in_.token(); }

    void readItem() {
        if (isAtWord()) return readWords();
        if (token().is("@")) return readAddress();
        if (token().is("RADIX")) return readRadix();
        if (in_.takeIf("memory_initialization_radix")) {
            // Only looked at and not taken, because readNumber() moves on by itself once its own
            // radix is set. The vector below takes its "=", since readWords() begins at the
            // present token.
            if (!token().is("=")) in_.unexpected("=");
            readRadix();
            return in_.expectTerminator();
        }
        if (in_.takeIf("memory_initialization_vector")) {
            in_.expect("=");
            readWords();
            return in_.expectTerminator();
        }
        // These words are accepted without any effect on the data.
        if (!token().isOneOf({"PACKED", "UNPACKED", "PACKING"})) in_.unexpected("valid data value", kError);
        in_.advance();
    }

    // The number behind the present token.
    double readNumber(unsigned radix, const char* expected) {
        // Holds until the return, so callers move on only afterwards and the token behind the
        // number is read in the text's own radix: in a MIF text "@1F 11" is a hex address and two
        // bits.
        const auto other = in_.withRadix(radix);
        in_.advance();
        if (!token().isNumber()) in_.unexpected(expected, kError);
        return token().value;
    }

    double readAddressValue() {
        const auto decimal = in_.withDecimalMacros();
        return readNumber(16, "section address value");
    }

    void readAddress() {
        const double address = readAddressValue();
        // Compared as a double, which holds 100000000 hex exactly, before the conversion to 32
        // bits could lose anything.
        if (address < 0 || address > UINT32_MAX) {
            failAt(token().place, kError, Message::SegmentBeyondAddresses, truncated(address));
        }
        openSection(static_cast<std::uint32_t>(address));
        in_.advance();
    }

    void readRadix() {
        // Clamped, as converting a double out of range is undefined. A radix such as 10 is
        // accepted here and refused at the first word.
        in_.setRadix(static_cast<unsigned>(std::clamp<double>(readNumber(10, "radix value"), 0, UINT32_MAX)));
        in_.advance();
    }

    // 0 for a radix whose digits don't make whole bits here.
    unsigned bitsPerDigit() const { return in_.radix() == 16 ? 4 : in_.radix() == 2 ? 1 : 0; }

    // In a radix without whole bits, a word that begins with a digit counts as well, so that
    // readWords() can refuse it as an illegal value.
    bool isAtWord() const {
        return token().isNumber() ||
               (bitsPerDigit() == 0 && token().isWord() && platform::isDigit(token().text.front()));
    }

    void readWords() {
        for (; isAtWord(); in_.advance()) {
            const unsigned bits = bitsPerDigit();
            const auto isDigit = [this](char c) { return platform::valueOfHexDigit(c) < in_.radix(); };
            if (bits == 0 || !std::ranges::all_of(token().text, isDigit))
                in_.refuse(kError, Message::IllegalDataValue);
            // Data before any address begins at 0.
            if (file_.programSections.empty()) openSection(0);
            if (token().text.size() * bits > bitsLeft()) {
                failAt(token().place, kError, Message::SegmentBeyondAddresses,
                       file_.programSections.back().loadAddress);
            }
            // Turns bits into digits: 16 bits left are 16 >> 2 = 4 hex digits or 16 binary ones.
            // Numbers taken in the inner loop don't pass the check above, so they get this limit.
            const unsigned digitShift = bits == 4 ? 2 : 0;
            for (std::string_view word = token().text; !word.empty();
                 word = in_.takePlainNumber(bitsLeft() >> digitShift)) {
                packer_.append(word, bits);
            }
        }
    }

    // That the open section may still take.
    std::uint64_t bitsLeft() const { return sectionEnd_ - packer_.bitCount(); }

    void openSection(std::uint32_t address) {
        if (!file_.programSections.empty()) closeSection();
        file_.programSections.push_back({address, address});
        sectionStart_ = packer_.bitCount();
        // An address of FFFFFFFE leaves 2^35 - 8 * FFFFFFFE hex = 16 bits, the two bytes up to the
        // end of the address space.
        sectionEnd_ = sectionStart_ + kAddressableBits - std::uint64_t{address} * 8;
    }

    void closeSection() {
        DataSectionInfo& section = file_.programSections.back();
        // Counted before the filling, which isn't data: 20 bits stay 20, in (20 + 7) / 8 = 3
        // bytes.
        section.bitCount = packer_.bitCount() - sectionStart_;
        section.byteCount = static_cast<std::uint32_t>((section.bitCount + 7) / 8);
        packer_.fillByte();
    }

    TokenStream& in_;
    Bw_DataFile& file_;
    DigitPacker packer_;
    std::uint64_t sectionStart_ = 0, sectionEnd_ = 0;  // in bits of the packer
};

}  // namespace

Bw_DataFile readMemFile(InputFile file, unsigned radix, const std::string& startText) {
    if (file.content.empty()) fail(Result::EmptyFile, Message::EmptyFile, file.name, "MEM");
    Bw_DataFile data;
    data.fileName = file.name;
    // A first guess of two digits to a byte, which saves growing. Macros and included files can
    // make more, and append() then enlarges it.
    data.image.resize(file.content.size() / 2);
    // Takes the file over, so its name and size are used before.
    TokenStream in(std::move(file), startText);
    const auto words = in.withKeywords(kWords);
    // Like the keywords, set before read() takes the first token.
    in.setRadix(radix);
    MemReader(in, data).read();
    return data;
}

}  // namespace memmerge
