#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/Export.h"

enum AES_MODE { AES_ECB = 0, AES_CBC = 1 };

// The block cipher of FIPS-197, for programs that encrypt configuration data:
//
//     const auto cipher = Bs_AES::Create(4, 8);
//     cipher->SetKey(key);
//     cipher->InitKeySchedule();
//     cipher->SetIV(vector);
//     cipher->Encrypt(out, in, length);
//
// A word holds four bytes, the first one in bits 31 to 24. Key, schedule and vector are wiped when the object
// goes.
class DORVEL_API Bs_AES {
public:
    // `Nb` is the number of words of a block, `Nk` that of the key. Null unless each is 4, 6 or 8. Only
    // blocks of 4 words can be encrypted.
    static std::unique_ptr<Bs_AES> Create(std::uint32_t Nb, std::uint32_t Nk);
    Bs_AES(std::uint32_t Nb, std::uint32_t Nk);
    Bs_AES(const Bs_AES&) = default;
    Bs_AES& operator=(const Bs_AES& other);
    ~Bs_AES();

    std::uint32_t GetRounds() const { return rounds_; }
    // A new cipher is in the mode AES_CBC.
    void SetMode(AES_MODE mode) { mode_ = mode; }
    // Has no effect.
    void SetVerbose(bool verbose) { verbose_ = verbose; }

    void SetKey(const std::uint8_t* bytes);
    void SetKey(const std::uint32_t* words);
    // Unlike in the standard, each word of the vector is used with its bits in reverse order.
    void SetIV(const std::uint8_t* bytes);
    void SetIV(const std::uint32_t* words);
    void ClrKey();
    void ClrIV();
    void ClrKeySchedule();
    // Expands the key. This has to be called after SetKey and before Encrypt, which otherwise writes nothing
    // and issues an error.
    void InitKeySchedule();

    // Encrypts `length` bytes. Each call begins with the initial vector; `out` may be `in`. Bytes behind the
    // last whole block are not written, and an error message says so.
    void Encrypt(std::uint8_t* out, const std::uint8_t* in, int length) const;

    // The steps of the standard, for programs that check them one by one. A state is a block, with one word
    // for each column.
    static void SubByte(std::uint8_t& a, std::uint8_t& b, std::uint8_t& c, std::uint8_t& d);
    static std::uint8_t aes_mul(std::uint8_t a, std::uint8_t b);
    // Answers what the key expansion makes of `word`, which stands before word `i` of the schedule; with
    // `rotate` as for the first word of a group, else by the substitution alone.
    std::uint32_t Transform(std::uint32_t word, std::uint32_t i, bool rotate) const;
    void AddRoundKey(std::uint32_t* state, std::uint32_t round) const;
    void ByteSubTransformation(std::uint32_t* state) const;
    void ShiftRowTransformation(std::uint32_t* state) const;
    void MixColumnTransformation(std::uint32_t* state) const;

    // Converts pairs of hexadecimal digits to at most `count` bytes; a last digit without a partner is a byte
    // by itself.
    static void CvtHex2Bin(std::uint8_t* out, int count, const char* hex);
    static std::uint32_t CvtChars2Int(std::uint8_t a, std::uint8_t b, std::uint8_t c, std::uint8_t d);
    static void CvtInt2Chars(std::uint32_t word, std::uint8_t& a, std::uint8_t& b, std::uint8_t& c,
                             std::uint8_t& d);
    // Reverses the order of the bits: bit 31 becomes bit 0.
    static void Reflect(std::uint32_t& word);

    // Print the words as status messages, one in each line.
    void PrintKeySchedule() const;
    void PrintIV() const;
    void PrintCipherText(const std::uint32_t* words) const;

private:
    void encryptBlock(std::uint32_t* state) const;

    AES_MODE mode_ = AES_CBC;
    std::uint32_t blockWords_;
    std::uint32_t rounds_;
    std::vector<std::uint32_t> key_;
    std::vector<std::uint32_t> keySchedule_;
    std::vector<std::uint32_t> iv_;
    bool verbose_ = false;
};
