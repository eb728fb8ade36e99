#include "remote/protocol/Packet.h"

#include <algorithm>

namespace remote {
std::uint8_t ArgumentReader::nextType() const {
    platform::ByteReader ahead = bytes_;
    return index_ < count_ ? ahead.u8() : 0;
}

void ArgumentReader::fail(Failure failure) {
    if (failure_ == Failure::None) failure_ = failure;
}

bool ArgumentReader::begin(WireType type) {
    if (failure_ != Failure::None) return false;
    if (index_ >= count_ || bytes_.remaining() == 0) {
        fail(Failure::Missing);
    } else if (bytes_.u8() != type) {
        fail(Failure::WrongType);
    }
    ++index_;
    return failure_ == Failure::None;
}

std::uint64_t ArgumentReader::sizeOfNext(WireType type) {
    switch (type) {
        case PEL_ARG_UINT8:
            return 1;
        case PEL_ARG_UINT32:
            return 4;
        case PEL_ARG_UINT64:
        case PEL_ARG_DOUBLE:
            return 8;
        case PEL_ARG_UINT32_ARRAY:
            return std::uint64_t{4} * bytes_.u32();
        case PEL_ARG_BYTES:
        case PEL_ARG_HASH_MAP:
        case PEL_ARG_VECTOR:
            return bytes_.u32();
    }
    return 0;
}

std::span<const std::uint8_t> ArgumentReader::bytes(WireType type) {
    if (!begin(type)) return {};
    const auto value = bytes_.bytes(sizeOfNext(type));
    if (bytes_.failed()) fail(Failure::Damaged);
    return value;
}

std::uint64_t ArgumentReader::number(WireType type) {
    std::uint64_t number = 0;
    const auto value = bytes(type);
    std::copy(value.begin(), value.end(), reinterpret_cast<std::uint8_t*>(&number));
    return number;
}

const char* ArgumentReader::text() {
    const auto value = bytes();
    if (value.empty()) return nullptr;
    if (std::ranges::find(value, 0) == value.end()) {
        fail(Failure::Damaged);
        return nullptr;
    }
    return reinterpret_cast<const char*>(value.data());
}

std::vector<std::uint32_t> ArgumentReader::words() {
    const auto value = bytes(PEL_ARG_UINT32_ARRAY);
    std::vector<std::uint32_t> words(value.size() / 4);
    std::copy(value.begin(), value.end(), reinterpret_cast<std::uint8_t*>(words.data()));
    return words;
}

Request readRequest(std::span<const std::uint8_t> packet) {
    platform::ByteReader bytes(packet);
    bytes.skip(4);
    Request request;
    request.sequence = bytes.u32();
    request.session = bytes.u32();
    request.name = bytes.text(bytes.u32());
    request.name = request.name.substr(0, request.name.find('\0'));
    const std::uint32_t count = bytes.u32();
    request.damaged = bytes.failed();
    request.arguments = ArgumentReader(bytes, count);
    return request;
}

Answer readAnswer(std::span<const std::uint8_t> packet) {
    platform::ByteReader bytes(packet);
    bytes.skip(4);
    Answer answer;
    answer.sequence = bytes.u32();
    answer.session = bytes.u32();
    answer.kind = bytes.u32();
    const std::uint32_t count = bytes.u32();
    answer.damaged = bytes.failed();
    answer.arguments = ArgumentReader(bytes, count);
    return answer;
}

}  // namespace remote
