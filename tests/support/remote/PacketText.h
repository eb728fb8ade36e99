#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <vector>

#include "remote/protocol/Packet.h"
#include "remote/protocol/PacketWriter.h"

// Requests and answers of the debug server, written down for tests.

struct Bytes {
    std::string value;
    remote::WireType type = remote::PEL_ARG_BYTES;
    bool operator==(const Bytes&) const = default;
};
using Words = std::vector<std::uint32_t>;

inline void write(remote::PacketWriter& packet, std::uint32_t value) { packet.u32(value); }
inline void write(remote::PacketWriter& packet, std::uint8_t value) { packet.u8(value); }
inline void write(remote::PacketWriter& packet, const char* value) { packet.text(value); }
inline void write(remote::PacketWriter& packet, const Words& value) { packet.words(value); }
inline void write(remote::PacketWriter& packet, const Bytes& value) {
    packet.bytes({reinterpret_cast<const std::uint8_t*>(value.value.data()), value.value.size()}, value.type);
}
inline void write(remote::PacketWriter& packet, const std::string& value) { write(packet, Bytes{value}); }

inline std::string joined(std::span<const std::span<const std::uint8_t>> parts) {
    std::string bytes;
    for (const auto part : parts) bytes.append(reinterpret_cast<const char*>(part.data()), part.size());
    return bytes;
}

// A request in bytes; its arguments are numbers, texts, Bytes and Words.
template <class... Arguments>
std::string request(std::uint32_t sequence, std::uint32_t session, const char* name,
                    const Arguments&... arguments) {
    remote::PacketWriter packet;
    packet.beginRequest(sequence, session, name);
    (write(packet, arguments), ...);
    return joined(packet.finish());
}

inline std::string nextValue(remote::ArgumentReader& in) {
    const auto type = static_cast<remote::WireType>(in.nextType());
    if (type == remote::PEL_ARG_UINT32) return std::to_string(in.u32());
    std::string text;
    if (type == remote::PEL_ARG_UINT32_ARRAY) {
        for (const std::uint32_t word : in.words()) text += (text.empty() ? "" : ",") + std::to_string(word);
        return '[' + text + ']';
    }
    for (const std::uint8_t byte : in.bytes(type)) text += byte ? static_cast<char>(byte) : '.';
    return '\'' + text + '\'';
}

// "message 256: 'no such thing.'", "progress 10 5 1" or "reply 0: 3 'text.'" with its status in hexadecimal.
// A dot is a zero byte.
inline std::string describe(const std::string& packet) {
    remote::Answer answer =
        remote::readAnswer({reinterpret_cast<const std::uint8_t*>(packet.data()), packet.size()});
    remote::ArgumentReader& in = answer.arguments;
    std::string text = "message " + std::to_string(answer.kind) + ':';
    if (answer.kind == remote::PEL_PACKET_PROGRESS) text = "progress";
    if (answer.kind == remote::PEL_PACKET_REPLY) {
        char status[32];
        std::snprintf(status, sizeof status, "reply %x:", in.u32());
        text = status;
    }
    while (in.nextType() != 0) text += ' ' + nextValue(in);
    return in.failure() == remote::ArgumentReader::Failure::None ? text : text + " damaged";
}
