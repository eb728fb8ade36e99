#include "remote/protocol/Packet.h"

#include <cstring>

namespace remote {
namespace {

std::uint64_t payloadSize(WireType type) {
    switch (type) {
        case PEL_ARG_UINT8:
            return 1;
        case PEL_ARG_UINT32:
            return 4;
        default:
            return 8;
    }
}

}  // namespace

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

std::uint64_t ArgumentReader::number(WireType type) {
    if (!begin(type)) return 0;
    std::uint64_t value = 0;
    const auto payload = bytes_.bytes(payloadSize(type));
    if (payload.empty()) {
        fail(Failure::Damaged);
    } else {
        std::memcpy(&value, payload.data(), payload.size());
    }
    return value;
}

std::span<const std::uint8_t> ArgumentReader::bytes(WireType type) {
    if (!begin(type)) return {};
    const auto payload = bytes_.bytes(bytes_.u32());
    if (bytes_.failed()) fail(Failure::Damaged);
    return payload;
}

const char* ArgumentReader::text() {
    const auto payload = bytes();
    if (payload.empty()) return nullptr;
    if (!std::memchr(payload.data(), 0, payload.size())) {
        fail(Failure::Damaged);
        return nullptr;
    }
    return reinterpret_cast<const char*>(payload.data());
}

std::vector<std::uint32_t> ArgumentReader::words() {
    if (!begin(PEL_ARG_UINT32_ARRAY)) return {};
    const auto payload = bytes_.bytes(std::uint64_t{4} * bytes_.u32());
    if (bytes_.failed()) fail(Failure::Damaged);
    std::vector<std::uint32_t> values(payload.size() / 4);
    if (!values.empty()) std::memcpy(values.data(), payload.data(), payload.size());
    return values;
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
