#pragma once

#include <cstdint>
#include <vector>

#include "platform/Export.h"

namespace DorCommNS {

// Puts the values of a request to a cable server together, or takes them apart again:
//   integer   4 bytes, the lowest first
//   boolean   1 byte, of which the lowest bit counts
//   text      its length as an integer, then its bytes without an end mark; null is the empty one
// Reading and writing share one position.
class DORVEL_API DataBuffer {
public:
    // Begins with room for so many bytes, and grows.
    explicit DataBuffer(std::int32_t size);

    void reset() { position_ = 0; }
    std::int32_t getLength() const { return static_cast<std::int32_t>(position_); }
    const std::uint8_t* getBuffer() const { return bytes_.data(); }

    void writeByte(std::uint8_t value) { write(&value, 1); }
    void writeBool(bool value) { writeByte(value); }
    void writeInt(std::int32_t value) { write(&value, sizeof value); }
    void writeString(const char* text);
    void write(const void* data, std::int32_t length);

    // These give 0 beyond what was ever written.
    std::uint8_t readByte();
    bool readBool() { return readByte() & 1; }
    std::int32_t readInt();

private:
    void checkBufferSpace(std::size_t count);

    std::vector<std::uint8_t> bytes_;
    std::size_t position_ = 0;
};

}  // namespace DorCommNS
