#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/ByteReader.h"
#include "tools/memmerge/check/RunningCheck.h"
#include "tools/memmerge/engine/devices/DeviceTable.h"

namespace memmerge {

struct Packet {
    enum Kind { Padding, NoOperation, AutoCheck, Read, Write };  // an automatic check has no header

    Kind kind;
    std::span<const std::uint8_t> data = {};  // big-endian words, where the stream has them
    std::uint32_t value = 0;                  // the last 32 bits of them; of the first three kinds their word
    std::uint32_t address = 0;
    const ConfigRegister* target = nullptr;  // of a read or write

    bool writes(RegisterKind wanted) const { return kind == Write && target->kind == wanted; }
    bool isCheck() const { return kind == AutoCheck || writes(RegisterKind::Check); }
};

// The running check of a stream under the rules of its family.
class StreamCheck {
public:
    explicit StreamCheck(const DeviceFamilyType& family) : family_(&family), check_(family.check) {}

    // What a check in the stream has to say now.
    std::uint32_t expected() const { return isBypassed_ ? family_->crcBypassValue : check_.value(); }
    // A long write may come in pieces of whole words.
    void take(const Packet& packet);

    bool operator==(const StreamCheck& other) const {
        return check_.value() == other.check_.value() && isBypassed_ == other.isBypassed_;
    }

private:
    void feed(std::uint32_t address, std::span<const std::uint8_t> bytes);

    const DeviceFamilyType* family_;
    RunningCheck check_;
    bool isBypassed_ = false;
};

// A block of block-RAM frames in the data of a frame write.
struct BlockPlace {
    std::uint32_t block;
    std::size_t offset;
};

// Finds the packets behind the sync word. A stream that has none, ends inside a packet or names a register
// that the family lacks is a failure.
class PacketWalker {
public:
    // The name is for messages.
    PacketWalker(const DeviceTableType& device, std::span<const std::uint8_t> stream, std::string name);

    // Nothing at the end. `check` has taken all packets so far, as the stream has them: only by its value can
    // an automatic check be told from a header.
    std::optional<Packet> next(const StreamCheck& check);

    // These tell of the packets that have been given.
    std::size_t position() const { return in_.position(); }
    bool addressesBlockRam() const;
    // A column that the frame address names, but the device lacks.
    bool addressesNoColumn() const;
    // The blocks that lie wholly in the last packet, a write of this many bytes of frames; in their order.
    std::vector<BlockPlace> blocksOfFrames(std::size_t size) const;

private:
    void synchronise();
    std::span<const std::uint8_t> takeWords(std::uint64_t count);
    std::uint32_t takeWord();
    bool isAtAutoCheck(const StreamCheck& check) const;
    Packet takeAutoCheck();
    Packet takeRegisterPacket(const StreamCheck& check);
    std::uint64_t takeWordCount(std::uint32_t shortCount, RegisterKind kind);
    void note(const Packet& packet);
    std::optional<std::uint32_t> addressedColumn() const;
    bool addressesFirstFrameOf(std::uint32_t blockType) const;

    const DeviceTableType& device_;
    const DeviceFamilyType& family_;
    std::string name_;
    platform::ByteReader in_;
    bool isBehindFrames_ = false;
    std::optional<std::uint32_t> frameAddress_;  // as it was written last
    std::uint64_t frameWrites_ = 0;
    std::uint64_t writesFromAddress_ = 0;  // those since then
};

}  // namespace memmerge
