// The legacy provider that offers DES through the newer interface isn't installed everywhere.
#define OPENSSL_SUPPRESS_DEPRECATED
#include "foundation/streams/DesCipher.h"

#include <openssl/des.h>

#include <bit>

namespace ksl::iostreams {
namespace {

auto* pointer(DesCipher::Block& block) { return reinterpret_cast<DES_cblock*>(block.data()); }
int flag(DesCipher::Direction direction) {
    return direction == DesCipher::Direction::Encipher ? DES_ENCRYPT : DES_DECRYPT;
}

}  // namespace

DesCipher::DesCipher(const Block& key) {
    DES_key_schedule schedule;
    Block copy = key;
    DES_set_key_unchecked(pointer(copy), &schedule);
    schedule_ = std::bit_cast<decltype(schedule_)>(schedule);
}

DesCipher::Block DesCipher::crypt(const Block& block, Direction direction) const {
    auto schedule = std::bit_cast<DES_key_schedule>(schedule_);
    Block result = block;
    DES_ecb_encrypt(pointer(result), pointer(result), &schedule, flag(direction));
    return result;
}

void DesCipher::chain(std::span<std::uint8_t> data, Block& vector, Direction direction) const {
    auto schedule = std::bit_cast<DES_key_schedule>(schedule_);
    const auto whole = data.size() - data.size() % vector.size();
    DES_ncbc_encrypt(data.data(), data.data(), static_cast<int>(whole), &schedule, pointer(vector),
                     flag(direction));
}

}  // namespace ksl::iostreams
