#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "remote/protocol/Packet.h"

namespace remote {

// Builds one packet after the other: begin…, the arguments in order, finish(). It keeps its memory from one
// to the next, so that small packets allocate nothing.
class PacketWriter {
public:
    void beginRequest(std::uint32_t sequence, std::uint32_t session, std::string_view function);
    void beginAnswer(std::uint32_t sequence, std::uint32_t session, std::uint32_t kind);

    void u8(std::uint8_t value);
    void u32(std::uint32_t value);
    void u64(std::uint64_t value);
    void f64(double value);
    void bytes(std::span<const std::uint8_t> value, WireType type = PEL_ARG_BYTES);
    // The same without a copy of large values: they must stay as they are until the packet has been sent.
    void borrowedBytes(std::span<const std::uint8_t> value, WireType type = PEL_ARG_BYTES);
    void words(std::span<const std::uint32_t> value);
    // With its zero byte; a null pointer becomes no bytes.
    void text(const char* value);

    // The packet's size so far.
    std::uint64_t size() const { return buffer_.size() + borrowedSize_; }

    // What to send, one part behind the other; valid until the next begin…. A packet above kLargestPacket is
    // refused by the other end: look at size() first.
    std::span<const std::span<const std::uint8_t>> finish();

private:
    struct Borrowed {
        std::size_t place;  // in the buffer
        std::span<const std::uint8_t> value;
    };

    void begin(std::uint32_t sequence, std::uint32_t session);
    void append(const void* data, std::size_t size);
    template <class Number>
    void appendNumber(Number value) {
        append(&value, sizeof value);
    }
    void beginArgument(WireType type);
    // In a request the length of an array counts as an argument of its own, though it stands in the array's.
    void beginArray(WireType type, std::size_t length);

    std::vector<std::uint8_t> buffer_;
    std::vector<Borrowed> borrowed_;
    std::uint64_t borrowedSize_ = 0;
    std::vector<std::span<const std::uint8_t>> parts_;
    std::size_t countPlace_ = 0;
    std::uint32_t count_ = 0;
    bool isRequest_ = false;
};

}  // namespace remote
