#include "foundation/portability/streams/Port_DES.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <vector>

namespace {

using ksl::iostreams::DesCipher;
using Block = DesCipher::Block;
using Direction = DesCipher::Direction;

constexpr std::size_t kMostKeys = 6;

// Single and multiple DES differ in how many keys a block passes.
template <class Interface>
class Cipher : public Interface {
public:
    explicit Cipher(std::size_t count) : count_(count) { InitKeySchedule(); }

    void SetKey(const unsigned char* key, unsigned length) override {
        if (key) std::copy_n(key, std::min<std::size_t>(length, keys_.size()), keys_.begin());
    }
    void ClrKey() override { std::fill_n(keys_.begin(), count_ * sizeof(Block), 0); }
    void SetIV(const unsigned char* vector, unsigned length) override {
        std::copy_n(vector, std::min<std::size_t>(length, vector_.size()), vector_.begin());
    }
    void ClrIV() override { vector_.fill(0); }
    void DisableBlockChainingFix() override { continues_ = false; }
    void SetMode(Port_DES::DES_MODE mode) override { mode_ = mode; }
    void InitKeySchedule() override {
        ciphers_.clear();
        for (std::size_t i = 0; i < count_; ++i) {
            Block key;
            std::copy_n(keys_.begin() + i * key.size(), key.size(), key.begin());
            ciphers_.emplace_back(key);
        }
    }
    void Encrypt(unsigned char* out, const unsigned char* in, std::uint64_t size) override {
        run(out, in, size, Direction::Encipher);
    }
    void Decrypt(unsigned char* out, const unsigned char* in, std::uint64_t size) override {
        run(out, in, size, Direction::Decipher);
    }

protected:
    void setCount(std::size_t count, bool startWithDecrypt) {
        count_ = std::clamp<std::size_t>(count, 1, kMostKeys);
        startWithDecrypt_ = startWithDecrypt;
        InitKeySchedule();
    }

private:
    // Deciphering undoes the steps of enciphering, the last one first.
    Block crypt(Block block, Direction direction) const {
        const bool forwards = direction == Direction::Encipher;
        for (std::size_t step = 0; step < count_; ++step) {
            const std::size_t key = forwards ? step : count_ - 1 - step;
            const bool enciphers = (key % 2 == 0) != startWithDecrypt_;
            block =
                ciphers_[key].crypt(block, enciphers == forwards ? Direction::Encipher : Direction::Decipher);
        }
        return block;
    }

    void run(unsigned char* out, const unsigned char* in, std::uint64_t size, Direction direction) {
        if (mode_ != Port_DES::ECB && mode_ != Port_DES::CBC) return;
        const bool chained = mode_ == Port_DES::CBC;
        Block chain = chained ? vector_ : Block{};
        const auto mix = [&](Block& block) {
            for (std::size_t i = 0; i < block.size(); ++i) block[i] ^= chain[i];
        };
        for (; size >= sizeof(Block); size -= sizeof(Block), in += sizeof(Block), out += sizeof(Block)) {
            Block block;
            std::memcpy(block.data(), in, block.size());
            const Block given = block;
            if (direction == Direction::Encipher) mix(block);
            block = crypt(block, direction);
            if (direction == Direction::Decipher) mix(block);
            if (chained) chain = direction == Direction::Encipher ? block : given;
            std::memcpy(out, block.data(), block.size());
        }
        std::memmove(out, in, size);
        if (chained && continues_) vector_ = chain;
    }

    std::array<std::uint8_t, kMostKeys * sizeof(Block)> keys_{};
    std::size_t count_;
    bool startWithDecrypt_ = false;
    std::vector<DesCipher> ciphers_;
    Port_DES::DES_MODE mode_ = Port_DES::CBC;
    Block vector_{};
    bool continues_ = true;
};

class Single final : public Cipher<Port_DES> {
public:
    Single() : Cipher(1) {}
    std::unique_ptr<Port_DES> Clone() const override { return std::make_unique<Single>(*this); }
    void SetKey(const unsigned char* key, unsigned length) override {
        Cipher::SetKey(key, std::min<unsigned>(length, sizeof(Block)));
    }
};

class Multiple final : public Cipher<Port_DESMultiple> {
public:
    Multiple() : Cipher(3) {}
    std::unique_ptr<Port_DES> Clone() const override { return std::make_unique<Multiple>(*this); }
    void SetNumKeys(unsigned count, bool startWithDecrypt) override { setCount(count, startWithDecrypt); }
};

struct Example {
    Port_DES::DES_MODE mode;
    Direction direction;
    const char* label;
    const char* key;
    const char* vector;
    const char* input;
    const char* expected;
};

constexpr auto ECB = Port_DES::ECB;
constexpr auto CBC = Port_DES::CBC;
constexpr auto kEncrypt = Direction::Encipher;
constexpr auto kDecrypt = Direction::Decipher;
constexpr char kZero[] = "0000000000000000";
constexpr char kKey[] = "0123456789abcdef";

constexpr Example kExamples[] = {
    {ECB, kEncrypt, "DES ECB - Corvath page 400", kZero, kZero, kZero, "8ca64de9c1b123a7"},
    {ECB, kDecrypt, "DES ECB - Corvath page 400", kZero, kZero, "8ca64de9c1b123a7", kZero},
    {ECB, kEncrypt, "DES ECB - - NIST Special Pub. 800-17 MOVS Page 125 Round 0", "0101010101010101", kZero,
     "8000000000000000", "95f8a5e5dd31d900"},
    {ECB, kEncrypt, "DES ECB - FIPS PUB 81 Table B1 (option 1)", kKey, kZero, "4e6f772069732074",
     "3fa40e8a984d4815"},
    {ECB, kEncrypt, "DES ECB - FIPS PUB 81 Table B1 (option 2)", kKey, kZero, "68652074696d6520",
     "6a271787ab8883f9"},
    {ECB, kEncrypt, "DES ECB - FIPS PUB 81 Table B1 (option 3)", kKey, kZero, "666f7220616c6c20",
     "893d51ec4b563b53"},
    {ECB, kDecrypt, "DES ECB - FIPS PUB 81 Table B1 (option 1)", kKey, kZero, "3fa40e8a984d4815",
     "4e6f772069732074"},
    {ECB, kDecrypt, "DES ECB - FIPS PUB 81 Table B1 (option 2)", kKey, kZero, "6a271787ab8883f9",
     "68652074696d6520"},
    {ECB, kDecrypt, "DES ECB - FIPS PUB 81 Table B1 (option 3)", kKey, kZero, "893d51ec4b563b53",
     "666f7220616c6c20"},
    {CBC, kEncrypt, "DES CBC - FIPS PUB 81 iv==0 s/b the same as ECB", kKey, kZero, "4e6f772069732074",
     "3fa40e8a984d4815"},
    {CBC, kEncrypt, "DES CBC - FIPS PUB 81 Table C1 (option 1)", kKey, "1234567890abcdef", "4e6f772069732074",
     "e5c7cdde872bf27c"},
    {CBC, kEncrypt, "DES CBC - FIPS PUB 81 Table C1 (option 2)", kKey, "e5c7cdde872bf27c", "68652074696d6520",
     "43e934008c389c0f"},
    {CBC, kEncrypt, "DES CBC - FIPS PUB 81 Table C1 (option 3)", kKey, "43e934008c389c0f", "666f7220616c6c20",
     "683788499a7c05f6"},
    {CBC, kDecrypt, "DES CBC - FIPS PUB 81 Table C1 (option 1)", kKey, "1234567890abcdef", "e5c7cdde872bf27c",
     "4e6f772069732074"},
    {CBC, kDecrypt, "DES CBC - FIPS PUB 81 Table C1 (option 2)", kKey, "e5c7cdde872bf27c", "43e934008c389c0f",
     "68652074696d6520"},
    {CBC, kDecrypt, "DES CBC - FIPS PUB 81 Table C1 (option 3)", kKey, "43e934008c389c0f", "683788499a7c05f6",
     "666f7220616c6c20"},
};

constexpr char kRule[] = "================================================";

Block blockOf(const char* hexadecimal) {
    Block block;
    Port_DES::CvtHex2Bin(block.data(), block.size(), hexadecimal);
    return block;
}

void printBlock(const char* label, const Block& block) {
    std::printf("    %-10s =", label);
    for (const unsigned byte : block) std::printf(" %02x", byte);
    std::puts("");
}

bool passes(Port_DES& cipher, const Example& example) {
    const Block key = blockOf(example.key);
    const Block vector = blockOf(example.vector);
    const Block input = blockOf(example.input);
    const Block expected = blockOf(example.expected);
    cipher.SetKey(key.data(), key.size());
    cipher.SetIV(vector.data(), vector.size());
    cipher.SetMode(example.mode);
    cipher.InitKeySchedule();
    const bool encrypt = example.direction == Direction::Encipher;
    Block output;
    (cipher.*(encrypt ? &Port_DES::Encrypt : &Port_DES::Decrypt))(output.data(), input.data(), input.size());

    std::printf("%s\nPort_DES::SelfTest() %s\n", kRule, example.label);
    std::printf("    %-10s = %s\n", "operation", encrypt ? "encrypt" : "decrypt");
    printBlock("key", key);
    printBlock("iv", vector);
    printBlock("plaintext", input);
    printBlock("ciphertext", output);
    printBlock("expected", expected);
    std::printf("    status: %s\n", output == expected ? "PASSED" : "FAILED");
    return output == expected;
}

}  // namespace

std::unique_ptr<Port_DES> Port_DES::Create() { return std::make_unique<Single>(); }
std::unique_ptr<Port_DESMultiple> Port_DESMultiple::Create() { return std::make_unique<Multiple>(); }

void Port_DES::CvtHex2Bin(unsigned char* out, unsigned count, const char* hexadecimal) {
    const auto digit = [](char c) {
        if (c >= '0' && c <= '9') return c - '0';
        if (c >= 'a' && c <= 'f') return c - 'a' + 10;
        if (c >= 'A' && c <= 'F') return c - 'A' + 10;
        return static_cast<int>(static_cast<unsigned char>(c));
    };
    for (; count > 0 && *hexadecimal; --count, ++out) {
        *out = static_cast<unsigned char>(digit(*hexadecimal++));
        if (*hexadecimal) *out = static_cast<unsigned char>(*out << 4 | digit(*hexadecimal++));
    }
}

int Port_DES::SelfTest() {
    const auto cipher = Create();
    const int total = static_cast<int>(std::size(kExamples));
    int failed = 0;
    for (const Example& example : kExamples) failed += passes(*cipher, example) ? 0 : 1;
    std::printf("%s\nSummary: %d total, %d passed, %d failed\n", kRule, total, total - failed, failed);
    return failed;
}
