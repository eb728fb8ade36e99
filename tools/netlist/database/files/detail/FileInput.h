#pragma once

#include <bit>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/ByteReader.h"
#include "tools/netlist/database/Declarations.h"

namespace netlist {

// Ends the reading of a file that is cut or makes no sense.
struct DamagedFile {};

inline void require(bool condition) {
    if (!condition) throw DamagedFile();
}

// The values of a netlist file, from where its stream stands. Reading beyond the end throws DamagedFile. In
// the end the stream stands behind the last value that was asked for: it reads ahead only where it can go
// back.
class FileInput {
public:
    explicit FileInput(Port::Stream& stream);
    ~FileInput();
    FileInput(const FileInput&) = delete;
    FileInput& operator=(const FileInput&) = delete;

    std::uint8_t u8() { return holding(sizeof(std::uint8_t)).u8(); }
    std::uint16_t u16() { return holding(sizeof(std::uint16_t)).u16BigEndian(); }
    std::uint32_t u32() { return holding(sizeof(std::uint32_t)).u32BigEndian(); }
    std::int32_t i32() { return static_cast<std::int32_t>(u32()); }
    double f64();
    // Up to a zero, but no more than so many characters; a longer text is answered with one more than that.
    std::string text(std::size_t longest);

    // How many bytes have been asked for.
    std::uint64_t consumed() const { return beforeWindow_ + window_.position(); }

private:
    platform::ByteReader& holding(std::size_t count) {
        if (window_.remaining() < count) refill(count);
        return window_;
    }
    void refill(std::size_t count);

    Port::Stream& stream_;
    const std::int64_t start_;
    std::vector<std::uint8_t> buffer_;
    platform::ByteReader window_{nullptr, 0};
    std::uint64_t beforeWindow_ = 0;
};

}  // namespace netlist
