#include "engine/fpga/stream/ConfigFiles.h"
#include "platform/ByteReader.h"

namespace PelRT {
namespace {

constexpr std::uint8_t kEndOfFile = 0x1A;  // closes files made by old tools

// Length, and a text that a zero closes.
void skipHeaderField(platform::ByteReader& in) {
    const auto text = in.bytes(in.u16BigEndian());
    if (in.failed()) throw ConfigFileError("Bad configuration data.");
    if (text.empty() || text.back() != 0) throw ConfigFileError("Bad configuration file header data.");
}

}  // namespace

Pel_ByteBuffer readBitFile(std::span<const std::uint8_t> file) {
    platform::ByteReader in(file);
    skipHeaderField(in);
    in.skip(3);
    for (int i = 0; i < 4; ++i) {  // design, part, date and time, each with the letter of the next field
        skipHeaderField(in);
        in.skip(1);
    }
    const auto stream = in.bytes(in.u32BigEndian());
    if (in.failed()) throw ConfigFileError("Bad configuration data.");
    if (in.remaining() > 0 && (in.remaining() > 1 || in.u8() != kEndOfFile)) {
        throw ConfigFileError("More configuration data bits in file than declared in header");
    }
    return Pel_ByteBuffer::withBitOrderSwapped(stream, kSpareBytes, 0);
}

}  // namespace PelRT
