#pragma once

#include <memory>
#include <string>
#include <vector>

#include "foundation/streams/DesCipher.h"
#include "foundation/streams/detail/Block.h"

namespace ksl::iostreams::filter {

// Changes the payload of whole blocks. False when that isn't possible: a damaged block on reading.
class Stage {
public:
    virtual ~Stage() = default;
    virtual bool apply(Block& block) = 0;
};
// In the order in which a block passes them.
using Stages = std::vector<std::unique_ptr<Stage>>;

// Packs a block by itself.
class dp_compress final : public Stage {
public:
    bool apply(Block& block) override;

private:
    Block packed_;
};

// Unpacks what dp_compress has made.
class dp_decompress final : public Stage {
public:
    bool apply(Block& block) override;

private:
    Block plain_;
};

// Chains the blocks of DES from the version's vector; what is left of a payload stays as it is.
class dp_des_keys {
public:
    explicit dp_des_keys(const std::string& version);
    bool encipher(Block& block) const;
    bool decipher(Block& block) const;

private:
    DesCipher cipher_;
    DesCipher::Block vector_;
};

// AES-256 in counter mode; the counter's random start follows the payload.
class dp_aes_keys {
public:
    explicit dp_aes_keys(const std::string& version);
    explicit dp_aes_keys(std::vector<std::uint8_t> key);
    bool encipher(Block& block) const;
    bool decipher(Block& block) const;

private:
    struct Context;
    std::shared_ptr<Context> context_;
};

// Enciphers a packed block with one of the keys above.
template <class Keys>
class dp_encrypt final : public Stage {
public:
    explicit dp_encrypt(Keys keys) : keys_(std::move(keys)) {}
    bool apply(Block& block) override { return keys_.encipher(block); }

private:
    Keys keys_;
};

// Deciphers it again.
template <class Keys>
class dp_decrypt final : public Stage {
public:
    explicit dp_decrypt(Keys keys) : keys_(std::move(keys)) {}
    bool apply(Block& block) override { return keys_.decipher(block); }

private:
    Keys keys_;
};

}  // namespace ksl::iostreams::filter
