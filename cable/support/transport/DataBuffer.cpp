#include "cable/support/transport/DataBuffer.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace DorCommNS {
namespace {

static_assert(std::endian::native == std::endian::little, "integers are sent as they lie in memory");

constexpr std::size_t kSpareRoom = 1024;

}  // namespace

DataBuffer::DataBuffer(std::int32_t size) : bytes_(static_cast<std::size_t>(std::max(size, 0))) {}

void DataBuffer::writeString(const char* text) {
    const auto length = static_cast<std::int32_t>(text ? std::strlen(text) : 0);
    writeInt(length);
    write(text, length);
}

void DataBuffer::write(const void* data, std::int32_t length) {
    if (length <= 0) return;
    const auto count = static_cast<std::size_t>(length);
    checkBufferSpace(count);
    std::memcpy(bytes_.data() + position_, data, count);
    position_ += count;
}

std::uint8_t DataBuffer::readByte() { return position_ < bytes_.size() ? bytes_[position_++] : 0; }

std::int32_t DataBuffer::readInt() {
    std::uint32_t value = 0;
    for (unsigned byte = 0; byte < sizeof value; ++byte) value |= std::uint32_t{readByte()} << 8 * byte;
    return static_cast<std::int32_t>(value);
}

void DataBuffer::checkBufferSpace(std::size_t count) {
    if (position_ + count > bytes_.size()) bytes_.resize(bytes_.size() + count + kSpareRoom);
}

}  // namespace DorCommNS
