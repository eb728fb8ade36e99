#include "engine/fpga/stream/Pel_BitStreamPacket.h"

#include <algorithm>
#include <ostream>

#include "foundation/portstd/Port_Printf.h"
#include "platform/bytes/BitOrder.h"

namespace PelRT {
namespace {

constexpr std::uint32_t kShortHeader = 1;
constexpr std::uint32_t kLongHeader = 2;

// Packets of 32-bit words:
//   short header  001, operation (2 bits), register (14), unused (2), count (11)
//   long header   010, operation (2 bits), count (27), directly behind a short one with count 0
class Pel_BitStreamPacketTornel final : public Pel_BitStreamPacket {
public:
    explicit Pel_BitStreamPacketTornel(std::span<const std::uint8_t> stream)
        : Pel_BitStreamPacket(stream, kFormat) {
        decode();
    }

    std::string dumpPacket() const override {
        const std::string first = dumpWord(position_) + ' ';
        switch (getType()) {
            case Noop:
                return first + "Noop";
            case Dummy:
                return first + "Dummy";
            case Sync:
                return first + "Sync";
            case Type1:
                return first + "Type1, " + getRegisterName() + " words:" + std::to_string(count_) +
                       dumpData(position_ + 4);
            case Type2:
                return first + "Type1, " + getRegisterName() + " words:0\n" + dumpWord(position_ + 4) +
                       " Type2, words:" + std::to_string(count_) + dumpData(position_ + 8);
            default:
                return first + "Unknown";
        }
    }

private:
    static constexpr const char* kRegisters[kNamedRegisters] = {
        "CRC",  "FAR", "FDRI", "FDRO", "CMD",       "CTL",   "MASK",      nullptr,
        "LOUT", "COR", "MFWR", "FLR",  "IDCODE_T4", nullptr, "IDCODE_TII"};
    static constexpr Format kFormat = {4, 2, kRegisters};

    void decode() override {
        const std::uint32_t header = word(position_);
        const std::uint32_t following = word(position_ + 4);
        const std::uint32_t address = header >> 13 & 0x3FFF, count = header & 0x7FF;
        if (header == 0 || header == 0x20000000) {
            setPlain(Noop, 1);
        } else if (header == 0xFFFFFFFF) {
            setPlain(Dummy, 1);
        } else if (header == 0xAA995566) {
            setPlain(Sync, 1);
        } else if (header >> 29 != kShortHeader) {
            setPlain(Unknown, 1);
        } else if (count == 0 && following >> 29 == kLongHeader) {
            setData(Type2, address, 2, following & 0x7FFFFFF);
        } else {
            setData(Type1, address, 1, count);
        }
    }

    std::string dumpData(std::uint64_t position) const {
        return count_ == 0 ? "" : '\n' + dumpWord(position) + " Data";
    }
};

// Packets of 16-bit words:
//   short header  001, operation (2 bits), register (6), count (5)
//   long header   010, operation (2 bits), register (6), unused (5), and the count in two words
class Pel_BitStreamPacketBrisca final : public Pel_BitStreamPacket {
public:
    explicit Pel_BitStreamPacketBrisca(std::span<const std::uint8_t> stream)
        : Pel_BitStreamPacket(stream, kFormat) {
        decode();
    }

    std::string dumpPacket() const override {
        const std::string count = " data words:" + std::to_string(count_);
        switch (getType()) {
            case Noop:
                return dumpLine(0, "NOOP");
            case Dummy:
                return dumpLine(0, "Dummy");
            case Sync:
                return dumpLine(0, "Sync");
            case Type1:
                return dumpLine(0, std::string("Type1, ") + getRegisterName() + count) + dumpData(1);
            case Type2:
                return dumpLine(0, "Type2," + count) + dumpLine(1, "Data word count MSW") +
                       dumpLine(2, "Data word count LSW") + dumpData(3);
            default:
                return dumpLine(0, "Unknown");
        }
    }

private:
    static constexpr const char* kRegisters[kNamedRegisters] = {
        "CRC",  "FAR_MAJ", "FAR_MIN", "FDRI", "FDRO",      "CMD", "CTL",   "MASK",
        "STAT", "LOUT",    "COR1",    "COR2", "PWRDN_REG", "FLR", "IDCODE"};
    static constexpr Format kFormat = {2, 3, kRegisters};
    static constexpr std::uint32_t kSyncTail = 0x5566;  // the second half of the long sync word

    void decode() override {
        const std::uint32_t header = word(position_);
        const unsigned plainWords = word(position_ + 2) == kSyncTail ? 2 : 1;
        const std::uint32_t type = header >> 13, address = header >> 5 & 0x3F;
        if ((header >> 11 & 3) == 0) {
            setPlain(Noop, plainWords);
        } else if (header == 0xFFFF) {
            setPlain(Dummy, plainWords);
        } else if (header == 0xAA99) {
            setPlain(Sync, plainWords);
        } else if (type == kShortHeader) {
            setData(Type1, address, 1, header & 0x1F);
        } else if (type == kLongHeader) {
            setData(Type2, address, 3, word(position_ + 2) << 16 | word(position_ + 4));
        } else {
            setPlain(Unknown, 1);
        }
    }

    std::string dumpLine(unsigned index, const std::string& label) const {
        return '\n' + dumpWord(position_ + 2 * index) + ' ' + label;
    }
    std::string dumpData(unsigned index) const {
        return (count_ >= 1 ? dumpLine(index, "First data word") : "") +
               (count_ >= 2 ? dumpLine(index + 1, "2nd   data word") : "");
    }
};

}  // namespace

std::unique_ptr<Pel_BitStreamPacket> Pel_BitStreamPacket::create(std::span<const std::uint8_t> stream,
                                                                 std::uint32_t algorithmId) {
    if (has16BitPackets(algorithmId)) return std::make_unique<Pel_BitStreamPacketBrisca>(stream);
    return std::make_unique<Pel_BitStreamPacketTornel>(stream);
}

void Pel_BitStreamPacket::next() {
    position_ = dataPosition() + std::uint64_t{count_} * format_.wordBytes;
    if (!isEnd()) decode();
}

void Pel_BitStreamPacket::setPlain(Kind kind, unsigned words) {
    kind_ = kind;
    register_ = -1;
    headerWords_ = words;
    count_ = 0;
}

void Pel_BitStreamPacket::setData(Kind kind, std::uint32_t address, unsigned headerWords,
                                  std::uint32_t count) {
    kind_ = kind;
    register_ = static_cast<std::int32_t>(address);
    headerWords_ = headerWords;
    count_ = count;
}

std::uint32_t Pel_BitStreamPacket::word(std::uint64_t position) const {
    if (position > stream_.size() || stream_.size() - position < format_.wordBytes) return 0;
    std::uint32_t result = 0;
    for (const std::uint8_t byte : stream_.subspan(position, format_.wordBytes)) {
        result = result << 8 | platform::reversedByte(byte);
    }
    return result;
}

std::uint32_t Pel_BitStreamPacket::getDataWord(std::uint32_t index) const {
    return index < count_ ? word(dataPosition() + std::uint64_t{index} * format_.wordBytes) : 0;
}

void Pel_BitStreamPacket::writeFrameData(std::ostream& out) const {
    if (kind_ != Type2 || register_ != format_.frameDataRegister || dataPosition() >= stream_.size()) return;
    const auto behindHeader = stream_.subspan(dataPosition());
    const std::uint64_t size =
        std::min<std::uint64_t>(behindHeader.size(), std::uint64_t{count_} * format_.wordBytes);
    std::string data(reinterpret_cast<const char*>(behindHeader.data()), size);
    for (char& byte : data) byte = static_cast<char>(platform::reversedByte(static_cast<std::uint8_t>(byte)));
    out.write(data.data(), static_cast<std::streamsize>(data.size()));
}

const char* Pel_BitStreamPacket::getRegisterName() const {
    const char* const name = register_ < kNamedRegisters ? format_.registerNames[register_] : nullptr;
    return name ? name : "Unknown register";
}

std::string Pel_BitStreamPacket::dumpWord(std::uint64_t position) const {
    const std::uint32_t value = word(position);
    std::string bits;
    for (unsigned bit = 8 * format_.wordBytes; bit > 0; --bit) bits += value >> (bit - 1) & 1 ? '1' : '0';
    return Port::formatted(format_.wordBytes == 4 ? "%03u,%03u: %08x  %s" : "%03u,%03u: %04x  %s",
                           static_cast<std::uint32_t>(position / 1000),
                           static_cast<std::uint32_t>(position % 1000), value, bits.c_str());
}

void Pel_BitStreamPacket::extractFrameData(std::span<const std::uint8_t> stream, std::uint32_t algorithmId,
                                           std::ostream& out) {
    const auto packet = create(stream, algorithmId);
    for (; !packet->isEnd(); packet->next()) packet->writeFrameData(out);
}

void Pel_BitStreamPacket::dumpStream(std::span<const std::uint8_t> stream, std::uint32_t algorithmId,
                                     std::ostream& out) {
    const auto packet = create(stream, algorithmId);
    for (; !packet->isEnd(); packet->next()) out << packet->dumpPacket() << std::endl;
}

}  // namespace PelRT
