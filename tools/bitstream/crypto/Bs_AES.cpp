/*
 * Encrypts blocks of 16 bytes with AES, chained or one by one, using tables that are computed at
 * compile time. InitKeySchedule() expands key_ into keySchedule_, and Encrypt() reads only the
 * schedule and the vector, not the key. Setting a key wipes the schedule, so the expansion has to
 * follow each SetKey(); the vector can be set at any time before encrypting. The chaining state is
 * local to Encrypt(), which leaves the object unchanged. Each word is a column of the state with
 * row 0 in its top byte.
 */
#include "tools/bitstream/crypto/Bs_AES.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <span>
#include <string_view>

#include "platform/bytes/BitOrder.h"
#include "platform/bytes/HexDigits.h"
#include "tools/bitstream/detail/Messages.h"

namespace {

constexpr std::uint32_t kStandardBlockWords = 4;
constexpr int kBlockBytes = 16;
constexpr std::uint32_t kRoundsBeyondWords = 6;

// The field GF(2^8) modulo x^8 + x^4 + x^3 + x + 1.
constexpr std::uint8_t timesTwo(std::uint8_t value) {
    // A bit shifted out at the top is reduced by the polynomial: 0x80 becomes 0x1B.
    return static_cast<std::uint8_t>(value << 1 ^ (value & 0x80 ? 0x1B : 0));
}

constexpr int kFieldOrder = 255;

// Of the generator 3.
struct Logarithms {
    // Zero has no logarithm. Its entry stays 0 like that of the value 1, so users of the table
    // must handle zero first.
    std::array<std::uint8_t, 256> ofValue{};
    std::array<std::uint8_t, kFieldOrder> power{};
};
constexpr Logarithms kLogarithms = [] {
    Logarithms tables;
    std::uint8_t value = 1;
    // Adding the double to the value multiplies it by 3: 1, 3, 5, 15 and so on. The 255 steps
    // reach each nonzero value once.
    for (int exponent = 0; exponent < kFieldOrder; ++exponent, value ^= timesTwo(value)) {
        tables.power[exponent] = value;
        tables.ofValue[value] = static_cast<std::uint8_t>(exponent);
    }
    return tables;
}();

// The inverse in the field, then the affine map of the standard.
constexpr auto kSubstitution = [] {
    std::array<std::uint8_t, 256> box{};
    for (std::size_t value = 0; value < box.size(); ++value) {
        // The logarithms of a value and its inverse add up to 255. The remainder matters for the
        // value 1, whose logarithm 0 would otherwise lead to index 255, past the table.
        const std::uint8_t inverse =
            value == 0 ? 0 : kLogarithms.power[(kFieldOrder - kLogarithms.ofValue[value]) % kFieldOrder];
        box[value] = 0x63;
        // The value 1 is its own inverse; its five rotations combine to 0x1F, and with 0x63 that
        // gives 0x7C.
        for (int turn = 0; turn <= 4; ++turn) box[value] ^= std::rotl(inverse, turn);
    }
    return box;
}();

using Column = std::array<std::uint8_t, 4>;

Column bytesOf(std::uint32_t word) {
    Column bytes;
    Bs_AES::CvtInt2Chars(word, bytes[0], bytes[1], bytes[2], bytes[3]);
    return bytes;
}

std::uint32_t wordAt(const std::uint8_t* bytes) {
    return Bs_AES::CvtChars2Int(bytes[0], bytes[1], bytes[2], bytes[3]);
}

std::uint32_t substituted(std::uint32_t word) {
    Column bytes = bytesOf(word);
    Bs_AES::SubByte(bytes[0], bytes[1], bytes[2], bytes[3]);
    return wordAt(bytes.data());
}

// Uses explicit_bzero, since a compiler may drop an ordinary memset of memory that is about to be
// freed. The vector keeps its length, which the setters and the expansion rely on.
void wipe(std::vector<std::uint32_t>& words) {
    if (!words.empty()) ::explicit_bzero(words.data(), std::span(words).size_bytes());
}

void print(std::span<const std::uint32_t> words) {
    for (const std::uint32_t word : words) {
        const Column bytes = bytesOf(word);
        BS_MESSAGE.issueStatus("%d\t%d\t%d\t%d\n", bytes[0], bytes[1], bytes[2], bytes[3]);
    }
}

}  // namespace

std::unique_ptr<Bs_AES> Bs_AES::Create(std::uint32_t Nb, std::uint32_t Nk) {
    const auto isSize = [](std::uint32_t words) { return words == 4 || words == 6 || words == 8; };
    return isSize(Nb) && isSize(Nk) ? std::make_unique<Bs_AES>(Nb, Nk) : nullptr;
}

// Keys of 4, 6 and 8 words with standard blocks give 10, 12 and 14 rounds. The schedule has one
// more round key than rounds, so 44, 52 or 60 words. It starts as zeros, which Encrypt() takes for
// a missing one.
Bs_AES::Bs_AES(std::uint32_t Nb, std::uint32_t Nk)
    : blockWords_(Nb),
      rounds_(std::max({Nb, Nk, kStandardBlockWords}) + kRoundsBeyondWords),
      key_(Nk),
      keySchedule_((rounds_ + 1) * kStandardBlockWords),
      iv_(Nb) {}

Bs_AES& Bs_AES::operator=(const Bs_AES& other) {
    // The swaps hand this object's old key, schedule and vector to the copy, whose destructor
    // wipes them. Assigning the vectors directly could free the old memory with its contents.
    Bs_AES copy(other);
    mode_ = copy.mode_;
    blockWords_ = copy.blockWords_;
    rounds_ = copy.rounds_;
    verbose_ = copy.verbose_;
    key_.swap(copy.key_);
    keySchedule_.swap(copy.keySchedule_);
    iv_.swap(copy.iv_);
    return *this;
}

Bs_AES::~Bs_AES() {
    ClrKey();
    ClrKeySchedule();
    ClrIV();
}

void Bs_AES::SetKey(const std::uint8_t* bytes) {
    // A schedule of the previous key must not outlive it, or Encrypt() would go on using that key.
    ClrKeySchedule();
    // Reads four bytes for each key word, so the caller has to supply 16, 24 or 32 bytes,
    // depending on the size given at creation.
    for (std::size_t i = 0; i < key_.size(); ++i) key_[i] = wordAt(bytes + 4 * i);
}

void Bs_AES::SetKey(const std::uint32_t* words) {
    ClrKeySchedule();
    std::copy_n(words, key_.size(), key_.begin());
}

void Bs_AES::SetIV(const std::uint8_t* bytes) {
    for (std::size_t i = 0; i < iv_.size(); ++i) iv_[i] = wordAt(bytes + 4 * i);
    // The vector is stored already reflected. Encrypt() uses it as it is, and PrintIV() shows this
    // form.
    std::ranges::for_each(iv_, Reflect);
}

void Bs_AES::SetIV(const std::uint32_t* words) {
    std::copy_n(words, iv_.size(), iv_.begin());
    std::ranges::for_each(iv_, Reflect);
}

// Wiping the key alone leaves an expanded schedule usable.
void Bs_AES::ClrKey() { wipe(key_); }
void Bs_AES::ClrIV() { wipe(iv_); }
void Bs_AES::ClrKeySchedule() { wipe(keySchedule_); }

void Bs_AES::InitKeySchedule() {
    ClrKeySchedule();
    // Without key words the remainders below would divide by zero.
    if (key_.empty()) return;
    const auto keyWords = static_cast<std::uint32_t>(key_.size());
    std::ranges::copy(key_, keySchedule_.begin());
    for (std::uint32_t i = keyWords; i < keySchedule_.size(); ++i) {
        std::uint32_t word = keySchedule_[i - 1];
        const bool beginsGroup = i % keyWords == 0;
        // With a key of 8 words, word 8 is substituted, rotated and given a round constant, word
        // 12 is only substituted, and words 9 to 11 take their predecessor as it is.
        if (beginsGroup || (keyWords == 8 && i % keyWords == 4)) word = Transform(word, i, beginsGroup);
        keySchedule_[i] = keySchedule_[i - keyWords] ^ word;
    }
}

void Bs_AES::Encrypt(std::uint8_t* out, const std::uint8_t* in, int length) const {
    // This has to come before the vector is copied, since the state has room for four words only.
    if (blockWords_ != kStandardBlockWords) {
        return BS_MESSAGE.issueError("Blocks of %d words cannot be encrypted, only those of 4.\n",
                                     blockWords_);
    }
    // No key has such a schedule.
    if (std::ranges::all_of(keySchedule_, [](std::uint32_t word) { return word == 0; }))
        return BS_MESSAGE.issueError("Nothing is encrypted, since there is no key schedule.\n");
    std::array<std::uint32_t, kStandardBlockWords> state;
    std::ranges::copy(iv_, state.begin());
    for (; length >= kBlockBytes; length -= kBlockBytes) {
        for (std::uint32_t& column : state) {
            // In CBC mode the state still holds the previous cipher text, or the vector for the
            // first block. In ECB mode it is discarded, so the vector has no effect.
            column = wordAt(in) ^ (mode_ == AES_CBC ? column : 0);
            in += sizeof column;
        }
        encryptBlock(state.data());
        // The whole block has been read by now, which is why `out` may be `in`.
        for (const std::uint32_t column : state) out = std::ranges::copy(bytesOf(column), out).out;
    }
    if (length != 0)
        BS_MESSAGE.issueError("The last %d bytes are no whole block and were not encrypted.\n", length);
}

void Bs_AES::encryptBlock(std::uint32_t* state) const {
    AddRoundKey(state, 0);
    for (std::uint32_t round = 1; round <= rounds_; ++round) {
        ByteSubTransformation(state);
        ShiftRowTransformation(state);
        // The last round leaves out the mixing of columns, as the standard demands.
        if (round < rounds_) MixColumnTransformation(state);
        AddRoundKey(state, round);
    }
}

void Bs_AES::SubByte(std::uint8_t& a, std::uint8_t& b, std::uint8_t& c, std::uint8_t& d) {
    for (std::uint8_t* const byte : {&a, &b, &c, &d}) *byte = kSubstitution[*byte];
}

std::uint8_t Bs_AES::aes_mul(std::uint8_t a, std::uint8_t b) {
    if (a == 0 || b == 0) return 0;
    // Multiplies by adding logarithms: for 2 and 3 these are 25 and 1, and power[26] is 6. Sums
    // reach 508, so they wrap around at 255.
    return kLogarithms.power[(kLogarithms.ofValue[a] + kLogarithms.ofValue[b]) % kFieldOrder];
}

std::uint32_t Bs_AES::Transform(std::uint32_t word, std::uint32_t i, bool rotate) const {
    // Substituting before rotating gives the same result as the other order, because each byte is
    // substituted by itself.
    word = substituted(word);
    if (!rotate || key_.empty()) return word;
    std::uint8_t roundConstant = 1;
    // The constant doubles with each group. With a key of 4 words, word 4 gets 1, and word 40,
    // after nine doublings, gets 0x36.
    for (std::size_t group = 1; group < i / key_.size(); ++group) roundConstant = timesTwo(roundConstant);
    return std::rotl(word, 8) ^ CvtChars2Int(roundConstant, 0, 0, 0);
}

void Bs_AES::AddRoundKey(std::uint32_t* state, std::uint32_t round) const {
    const std::size_t first = std::size_t{round} * kStandardBlockWords;
    // A round beyond the schedule leaves the state as it is instead of reading past the end.
    for (std::size_t i = 0; i < blockWords_ && first + i < keySchedule_.size(); ++i)
        state[i] ^= keySchedule_[first + i];
}

void Bs_AES::ByteSubTransformation(std::uint32_t* state) const {
    std::transform(state, state + blockWords_, state, substituted);
}

// Row r moves r columns to the left, one column at a time.
void Bs_AES::ShiftRowTransformation(std::uint32_t* state) const {
    if (blockWords_ == 0) return;
    // Each pass moves the rows in its mask by one column: row 1 takes part once, row 2 twice and
    // row 3 three times.
    for (const std::uint32_t rows : {0x00FFFFFF, 0x0000FFFF, 0x000000FF}) {
        // Column 0 is overwritten first, but the last column still needs its old value.
        const std::uint32_t first = state[0];
        for (std::uint32_t i = 0; i < blockWords_; ++i) {
            const std::uint32_t next = i + 1 < blockWords_ ? state[i + 1] : first;
            state[i] = (state[i] & ~rows) | (next & rows);
        }
    }
}

void Bs_AES::MixColumnTransformation(std::uint32_t* state) const {
    for (std::uint32_t& word : std::span(state, blockWords_)) {
        // Each result byte depends on all four old ones, so the column is read in full before it
        // is replaced.
        const Column in = bytesOf(word);
        Column mixed;
        for (std::size_t row = 0; row < mixed.size(); ++row) {
            const auto below = [&](std::size_t rows) { return in[(row + rows) % in.size()]; };
            mixed[row] = aes_mul(2, below(0)) ^ aes_mul(3, below(1)) ^ below(2) ^ below(3);
        }
        word = wordAt(mixed.data());
    }
}

void Bs_AES::CvtHex2Bin(std::uint8_t* out, int count, const char* hex) {
    // A null pointer counts as no digits. Once the digits run out, the remaining bytes of `out`
    // keep their values.
    std::string_view digits = hex ? hex : "";
    for (; count > 0 && !digits.empty(); --count, ++out) {
        const std::string_view pair = digits.substr(0, 2);
        digits.remove_prefix(pair.size());
        *out = 0;
        for (const char digit : pair)
            *out = static_cast<std::uint8_t>(*out << 4 | (platform::valueOfHexDigit(digit) & 0xF));
    }
}

std::uint32_t Bs_AES::CvtChars2Int(std::uint8_t a, std::uint8_t b, std::uint8_t c, std::uint8_t d) {
    return std::uint32_t{a} << 24 | std::uint32_t{b} << 16 | std::uint32_t{c} << 8 | d;
}

void Bs_AES::CvtInt2Chars(std::uint32_t word, std::uint8_t& a, std::uint8_t& b, std::uint8_t& c,
                          std::uint8_t& d) {
    a = static_cast<std::uint8_t>(word >> 24);
    b = static_cast<std::uint8_t>(word >> 16);
    c = static_cast<std::uint8_t>(word >> 8);
    d = static_cast<std::uint8_t>(word);
}

void Bs_AES::Reflect(std::uint32_t& word) {
    // Reversing the bits within each byte and then the order of the bytes reverses the whole word:
    // 0x00000001 becomes 0x00000080 and then 0x80000000.
    word = __builtin_bswap32(static_cast<std::uint32_t>(platform::reverseBitsOfBytes(word)));
}

void Bs_AES::PrintKeySchedule() const {
    BS_MESSAGE.issueStatus("Key Schedule:\n");
    print(keySchedule_);
}

void Bs_AES::PrintIV() const {
    BS_MESSAGE.issueStatus("Initial Vector:\n");
    print(iv_);
}

void Bs_AES::PrintCipherText(const std::uint32_t* words) const {
    BS_MESSAGE.issueStatus("Cipher text:\n");
    print({words, blockWords_});
    BS_MESSAGE.issueStatus("\n");
}
