/*
 * Enciphers and deciphers the payload of a block in place, with DES or AES keys that are fetched
 * and checked when the stage is made. Each block can be deciphered by itself, in any order,
 * because its starting value doesn't depend on other blocks.
 */
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <stdexcept>

#include "foundation/streams/detail/Stages.h"
#include "foundation/streams/key_file.h"

namespace ksl::iostreams::filter {
namespace {

constexpr std::size_t kAesKey = 32;
constexpr std::size_t kAesStart = 16;

DesCipher::Block desBlock(const std::string& name) {
    const auto bytes = key_of(name);
    DesCipher::Block block{};
    if (bytes.size() != block.size()) throw key_error("The key \"" + name + "\" must have 8 bytes.");
    std::ranges::copy(bytes, block.begin());
    return block;
}

}  // namespace

dp_des_keys::dp_des_keys(const std::string& version)
    : cipher_(desBlock("container-" + version + "-key")),
      vector_(desBlock("container-" + version + "-vector")) {}

bool dp_des_keys::encipher(Block& block) const {
    // A copy for each block, so that chaining within one can't alter where the next begins.
    auto vector = vector_;
    cipher_.chain(block.bytes(), vector, DesCipher::Direction::Encipher);
    return true;
}

bool dp_des_keys::decipher(Block& block) const {
    auto vector = vector_;
    cipher_.chain(block.bytes(), vector, DesCipher::Direction::Decipher);
    return true;
}

struct dp_aes_keys::Context {
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher{EVP_CIPHER_CTX_new(),
                                                                           EVP_CIPHER_CTX_free};

    // Enciphers and deciphers alike.
    bool run(std::uint8_t* data, std::size_t size, const std::uint8_t* start) const {
        int done = 0;
        // The null arguments keep the cipher and the key set by the constructor; only the start is
        // new.
        return EVP_EncryptInit_ex(cipher.get(), nullptr, nullptr, nullptr, start) == 1 &&
               EVP_EncryptUpdate(cipher.get(), data, &done, data, static_cast<int>(size)) == 1;
    }
};

dp_aes_keys::dp_aes_keys(const std::string& version) : dp_aes_keys(key_of("container-" + version + "-key")) {}

// Copies of this object share one context, and run() changes it, so they must not work at the same
// time.
dp_aes_keys::dp_aes_keys(std::vector<std::uint8_t> key) : context_(std::make_shared<Context>()) {
    if (key.size() != kAesKey) throw key_error("An AES key must have 32 bytes.");
    if (EVP_EncryptInit_ex(context_->cipher.get(), EVP_aes_256_ctr(), nullptr, key.data(), nullptr) != 1) {
        throw key_error("The cipher library offers no AES.");
    }
}

bool dp_aes_keys::encipher(Block& block) const {
    std::uint8_t* start = block.payload() + block.size;
    // The room is checked before the start is written behind the payload: 65520 bytes just fit,
    // 65521 don't.
    if (block.size + kAesStart > kStoredLimit || RAND_bytes(start, kAesStart) != 1) return false;
    if (!context_->run(block.payload(), block.size, start)) return false;
    block.size += kAesStart;
    return true;
}

bool dp_aes_keys::decipher(Block& block) const {
    // Without this test the unsigned size would wrap around below.
    if (block.size < kAesStart) return false;
    block.size -= kAesStart;
    return context_->run(block.payload(), block.size, block.payload() + block.size);
}

}  // namespace ksl::iostreams::filter
