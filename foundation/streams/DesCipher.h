#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "platform/Export.h"

namespace ksl::iostreams {

// The Data Encryption Standard (FIPS 46) with one key; its parity bits don't matter.
class DORVEL_API DesCipher {
public:
    using Block = std::array<std::uint8_t, 8>;
    enum class Direction { Encipher, Decipher };

    explicit DesCipher(const Block& key);

    Block crypt(const Block& block, Direction direction) const;

    // Cipher block chaining in place. `vector` becomes the last enciphered block, so that a next call
    // continues the chain. A rest of fewer than 8 bytes stays as it is.
    void chain(std::span<std::uint8_t> data, Block& vector, Direction direction) const;

private:
    std::array<std::uint32_t, 32> schedule_;
};

}  // namespace ksl::iostreams
