#include "remote/protocol/PacketWriter.h"

#include <cstring>

namespace remote {
namespace {

// Below this a copy is cheaper than a part of its own.
constexpr std::size_t kLeastBorrowed = 64 * 1024;

std::span<const std::uint8_t> asBytes(std::span<const std::uint32_t> words) {
    return {reinterpret_cast<const std::uint8_t*>(words.data()), words.size_bytes()};
}

}  // namespace

void PacketWriter::begin(std::uint32_t sequence, std::uint32_t session) {
    buffer_.clear();
    borrowed_.clear();
    borrowedSize_ = 0;
    count_ = 0;
    appendNumber(std::uint32_t{0});
    appendNumber(sequence);
    appendNumber(session);
}

void PacketWriter::beginRequest(std::uint32_t sequence, std::uint32_t session, std::string_view function) {
    begin(sequence, session);
    isRequest_ = true;
    appendNumber(static_cast<std::uint32_t>(function.size() + 1));
    append(function.data(), function.size());
    buffer_.push_back(0);
    countPlace_ = buffer_.size();
    appendNumber(count_);
}

void PacketWriter::beginAnswer(std::uint32_t sequence, std::uint32_t session, std::uint32_t kind) {
    begin(sequence, session);
    isRequest_ = false;
    appendNumber(kind);
    countPlace_ = buffer_.size();
    appendNumber(count_);
}

void PacketWriter::append(const void* data, std::size_t size) {
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    buffer_.insert(buffer_.end(), bytes, bytes + size);
}

void PacketWriter::beginArgument(WireType type) {
    ++count_;
    buffer_.push_back(type);
}

void PacketWriter::beginArray(WireType type, std::size_t length) {
    beginArgument(type);
    if (isRequest_ && (type == PEL_ARG_BYTES || type == PEL_ARG_UINT32_ARRAY)) ++count_;
    appendNumber(static_cast<std::uint32_t>(length));
}

void PacketWriter::u8(std::uint8_t value) {
    beginArgument(PEL_ARG_UINT8);
    appendNumber(value);
}

void PacketWriter::u32(std::uint32_t value) {
    beginArgument(PEL_ARG_UINT32);
    appendNumber(value);
}

void PacketWriter::u64(std::uint64_t value) {
    beginArgument(PEL_ARG_UINT64);
    appendNumber(value);
}

void PacketWriter::f64(double value) {
    beginArgument(PEL_ARG_DOUBLE);
    appendNumber(value);
}

void PacketWriter::bytes(std::span<const std::uint8_t> value, WireType type) {
    beginArray(type, value.size());
    append(value.data(), value.size());
}

void PacketWriter::borrowedBytes(std::span<const std::uint8_t> value, WireType type) {
    if (value.size() < kLeastBorrowed) {
        bytes(value, type);
        return;
    }
    beginArray(type, value.size());
    borrowed_.push_back({buffer_.size(), value});
    borrowedSize_ += value.size();
}

void PacketWriter::words(std::span<const std::uint32_t> value) {
    beginArray(PEL_ARG_UINT32_ARRAY, value.size());
    const auto bytes = asBytes(value);
    append(bytes.data(), bytes.size());
}

void PacketWriter::text(const char* value) {
    beginArgument(PEL_ARG_BYTES);
    const std::size_t size = value ? std::strlen(value) + 1 : 0;
    appendNumber(static_cast<std::uint32_t>(size));
    append(value, size);
}

std::span<const std::span<const std::uint8_t>> PacketWriter::finish() {
    const auto total = static_cast<std::uint32_t>(size());
    std::memcpy(buffer_.data(), &total, sizeof total);
    std::memcpy(buffer_.data() + countPlace_, &count_, sizeof count_);
    parts_.clear();
    std::size_t place = 0;
    const std::span<const std::uint8_t> buffer(buffer_);
    for (const Borrowed& borrowed : borrowed_) {
        parts_.push_back(buffer.subspan(place, borrowed.place - place));
        parts_.push_back(borrowed.value);
        place = borrowed.place;
    }
    if (place < buffer.size()) parts_.push_back(buffer.subspan(place));
    return parts_;
}

}  // namespace remote
