#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "platform/ByteReader.h"

// The packets of the debug server and its clients, as they come in from the other end; PacketWriter.h makes
// them. One TCP connection carries requests one way and answers the other:
//
//     request  size, sequence, session, length of the name, name, argument count, arguments
//     answer   size, sequence, session, kind, argument count, arguments
//
// The numbers take 32 bits, little-endian, and the size counts the whole packet. A request names a function
// of the engine (RemoteFunction.h) and is answered by any number of messages and progress reports and then by
// one reply, all with its sequence number. An argument is a byte for its type, then its value.
namespace remote {

// Where the server listens and its clients look for it, unless they are told otherwise.
inline constexpr std::uint16_t kUsualPort = 50001;

// Both ends refuse packets above it.
inline constexpr std::uint32_t kLargestPacket = 500'000'000;

enum PacketKind : std::uint32_t {
    PEL_PACKET_PROGRESS = 254,  // three PEL_ARG_UINT32: total, current, phase
    PEL_PACKET_REPLY = 255,     // PEL_ARG_UINT32 status, then the outputs, which a failure lacks
    // Any other kind is a message of this PelJtagMessageType: one text.
};

enum WireType : std::uint8_t {
    PEL_ARG_UINT8 = 1,
    PEL_ARG_BYTES = 2,  // length, bytes; a text counts its zero byte, and length 0 is a null pointer
    PEL_ARG_UINT32 = 3,
    PEL_ARG_UINT32_ARRAY = 4,  // count, values
    PEL_ARG_UINT64 = 5,
    PEL_ARG_DOUBLE = 7,
    PEL_ARG_HASH_MAP = 9,  // length, then the container as PelRT::PelContainer writes it
    PEL_ARG_VECTOR = 10,
};

// Walks through the arguments of a packet. After the first failure it stays failed and answers zeros and
// nothing: read all arguments, then ask failure() once. Spans and texts lie in the packet.
class ArgumentReader {
public:
    enum class Failure {
        None,
        Missing,    // there are fewer arguments
        WrongType,  // the next one has another type, or one that doesn't exist
        Damaged,    // it doesn't end within the packet, or a text lacks its zero byte
    };

    ArgumentReader() = default;
    ArgumentReader(platform::ByteReader bytes, std::uint32_t count) : bytes_(bytes), count_(count) {}

    std::uint8_t u8() { return static_cast<std::uint8_t>(number(PEL_ARG_UINT8)); }
    std::uint32_t u32() { return static_cast<std::uint32_t>(number(PEL_ARG_UINT32)); }
    std::uint64_t u64() { return number(PEL_ARG_UINT64); }
    double f64() { return std::bit_cast<double>(number(PEL_ARG_DOUBLE)); }
    // The value of an argument of any type, without its length.
    std::span<const std::uint8_t> bytes(WireType type = PEL_ARG_BYTES);
    // Null for length 0.
    const char* text();
    // A copy, since the values can lie at any address in the packet.
    std::vector<std::uint32_t> words();

    Failure failure() const { return failure_; }
    // Arguments that the packet claims to have, and those that were read.
    std::uint32_t count() const { return count_; }
    std::uint32_t index() const { return index_; }
    // The type of the next argument, 0 when there is none.
    std::uint8_t nextType() const;

private:
    bool begin(WireType type);
    std::uint64_t sizeOfNext(WireType type);
    std::uint64_t number(WireType type);
    void fail(Failure failure);

    platform::ByteReader bytes_{std::span<const std::uint8_t>()};
    std::uint32_t count_ = 0;
    std::uint32_t index_ = 0;
    Failure failure_ = Failure::None;
};

struct Request {
    std::uint32_t sequence = 0;
    std::uint32_t session = 0;  // 0 when the function needs none
    std::string_view name;      // without its zero byte
    ArgumentReader arguments;
    bool damaged = false;  // the packet ends before its arguments; the fields before that are there
};
Request readRequest(std::span<const std::uint8_t> packet);

struct Answer {
    std::uint32_t sequence = 0;
    std::uint32_t session = 0;
    std::uint32_t kind = 0;  // PacketKind
    ArgumentReader arguments;
    bool damaged = false;
};
Answer readAnswer(std::span<const std::uint8_t> packet);

}  // namespace remote
