/*
 * Splits a configuration stream into packets and keeps the running check that the stream is
 * measured by. The walker's constructor skips to behind the sync word; next() then tells headers,
 * padding and automatic checks apart, and for the latter needs a StreamCheck that has taken all
 * earlier packets. Each register packet is noted before it is returned, so questions about the
 * frame address include that packet. From the address and the number of frame writes,
 * blocksOfFrames works out where block-RAM data lies.
 */
#include "tools/memmerge/engine/bitstream/Packets.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "tools/memmerge/engine/bitstream/SiteLayout.h"
#include "tools/memmerge/engine/devices/Sites.h"
#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {
namespace {

constexpr std::uint32_t kResetCheckCommand = 7;
constexpr std::uint32_t kBusWidthMark = 0xBB;  // two more units of that pattern follow
constexpr std::uint32_t kLogicBlockType = 0;
constexpr std::uint32_t kShortPacket = 1, kReadOperation = 1;
// An address of 0x00040000 has major 2.
constexpr ConfigFieldType kMajorAddress = {"major", 24, 17};

struct HeaderLayout {
    ConfigFieldType type, operation, shortCount;
    unsigned addressShift;
};
// 0x30008001 splits into type 1, operation 2 (a write), address 4 and count 1. The address has
// just a shift here, as its width comes from the family's vocabulary.
constexpr HeaderLayout kWideHeader = {{"type", 31, 29}, {"operation", 28, 27}, {"count", 10, 0}, 13};
constexpr HeaderLayout kNarrowHeader = {{"type", 15, 13}, {"operation", 12, 11}, {"count", 4, 0}, 5};
constexpr ConfigFieldType kWideLongCount = {"count", 26, 0};

const HeaderLayout& layoutOf(const DeviceFamilyType& family) {
    return family.wordBytes == 4 ? kWideHeader : kNarrowHeader;
}

const ConfigFieldType& blockTypeField(const DeviceFamilyType& family) {
    // Relies on the block type being the first of the family's frame address fields.
    return family.vocabulary.farFields.front();
}

// The last four of them, big-endian.
std::uint32_t valueOf(std::span<const std::uint8_t> bytes) {
    std::uint32_t value = 0;
    for (const std::uint8_t byte : bytes.last(std::min(bytes.size(), sizeof value)))
        value = value << 8 | byte;
    return value;
}

// The reader is taken by value, so that the caller's position doesn't move.
std::uint32_t peekValue(platform::ByteReader in, std::size_t size) { return valueOf(in.bytes(size)); }

void readWords(std::span<const std::uint8_t> bytes, unsigned wordBytes, std::span<std::uint32_t> words) {
    const std::uint8_t* next = bytes.data();
    if (wordBytes == 4) {
        std::memcpy(words.data(), next, words.size_bytes());
        for (std::uint32_t& word : words) word = __builtin_bswap32(word);
        return;
    }
    for (std::uint32_t& word : words) {
        word = static_cast<std::uint32_t>(next[0] << 8 | next[1]);
        next += 2;
    }
}

}  // namespace

void StreamCheck::take(const Packet& packet) {
    if (packet.isCheck()) {
        // The check goes on from the value that was expected, not from the one the stream had, so
        // a wrong check word doesn't spoil the later ones.
        check_.reset(expected());
        if (packet.kind == Packet::Write && family_->crcWriteFeedsCrc) feed(packet.address, packet.data);
        if (packet.kind == Packet::AutoCheck && family_->resetCrcAfterAutoCrc) check_.reset();
        return;
    }
    if (packet.kind != Packet::Write || packet.writes(RegisterKind::DaisyChain)) return;
    // The reset command isn't fed itself; the check starts afresh behind it.
    if (packet.writes(RegisterKind::Command) && packet.value == kResetCheckCommand) return check_.reset();
    if (packet.writes(RegisterKind::Options)) {
        // The bypass changes what is expected from here on, but this write is still fed like any
        // other.
        isBypassed_ = valueOfField(family_->vocabulary.corFields, "CRC_BYPASS", packet.value) != 0;
    }
    feed(packet.address, packet.data);
}

// Works in pieces of up to 1024 words: 2500 words go as 1024, 1024 and 452. The bytes must be
// whole words, since the loop ends when none are left.
void StreamCheck::feed(std::uint32_t address, std::span<const std::uint8_t> bytes) {
    std::array<std::uint32_t, 1024> buffer;
    while (!bytes.empty()) {
        const auto words =
            std::span(buffer).first(std::min(buffer.size(), bytes.size() / family_->wordBytes));
        readWords(bytes, family_->wordBytes, words);
        check_.feed(address, words);
        bytes = bytes.subspan(words.size() * family_->wordBytes);
    }
}

PacketWalker::PacketWalker(const DeviceTableType& device, std::span<const std::uint8_t> stream,
                           std::string name)
    : device_(device), family_(device.family), name_(std::move(name)), in_(stream) {
    synchronise();
}

void PacketWalker::synchronise() {
    const unsigned syncWords = family_.syncBytes / family_.wordBytes;
    for (;;) {
        const std::uint32_t unit = peekValue(in_, family_.syncBytes);
        // Moves on by a single word where nothing is recognised, as the sync word may be longer
        // than a word and begin at any of them. Without a sync word, takeWords fails at the end of
        // the stream and so ends the loop.
        takeWords(unit == family_.syncWord ? syncWords : unit == kBusWidthMark ? 3 * syncWords : 1);
        if (unit == family_.syncWord) return;
    }
}

std::span<const std::uint8_t> PacketWalker::takeWords(std::uint64_t count) {
    const std::span<const std::uint8_t> words = in_.bytes(count * family_.wordBytes);
    if (in_.failed()) fail(Result::EndOfData, Message::CorruptedFile, name_);
    return words;
}

std::uint32_t PacketWalker::takeWord() { return valueOf(takeWords(1)); }

std::optional<Packet> PacketWalker::next(const StreamCheck& check) {
    if (in_.remaining() == 0) return std::nullopt;
    // Comes before the header tests, which a matching check word could pass by chance.
    if (isAtAutoCheck(check)) return takeAutoCheck();
    const HeaderLayout& layout = layoutOf(family_);
    const std::uint32_t word = peekValue(in_, family_.wordBytes);
    if (layout.operation.of(word) != 0) return takeRegisterPacket(check);
    if (layout.type.of(word) == kShortPacket) return Packet{Packet::NoOperation, takeWords(1), word};
    if (word == 0 && !isBehindFrames_) return Packet{Packet::Padding, takeWords(1)};
    // What is left is taken for an automatic check with a wrong value; behind frame data that
    // includes a zero word.
    return takeAutoCheck();
}

// One that is right may look like any header.
bool PacketWalker::isAtAutoCheck(const StreamCheck& check) const {
    if (!isBehindFrames_ || in_.remaining() < family_.syncBytes) return false;
    // Two sync bytes give the mask 0xFFFF, four give all 32 bits.
    const std::uint32_t mask = ~std::uint32_t{0} >> (32 - 8 * family_.syncBytes);
    const std::uint32_t found = peekValue(in_, family_.syncBytes);
    return found == (check.expected() & mask) || found == (family_.crcBypassValue & mask);
}

Packet PacketWalker::takeAutoCheck() {
    isBehindFrames_ = false;
    const std::span<const std::uint8_t> words = takeWords(family_.syncBytes / family_.wordBytes);
    return {Packet::AutoCheck, words, valueOf(words)};
}

Packet PacketWalker::takeRegisterPacket(const StreamCheck& check) {
    const HeaderLayout& layout = layoutOf(family_);
    const Vocabulary& vocabulary = family_.vocabulary;
    const std::uint32_t header = takeWord();
    const std::uint32_t address = header >> layout.addressShift & ((1u << vocabulary.addressBits) - 1);
    if (address >= vocabulary.registers.size() ||
        vocabulary.registers[address].kind == RegisterKind::Unrecognized) {
        fail(Result::UnknownDevice, Message::UnknownRegister, address, header, check.expected(), position(),
             name_);
    }
    Packet packet{.kind = Packet::Read, .address = address, .target = &vocabulary.registers[address]};
    // Operation 0 never gets here from next(), so what isn't a read counts as a write. A read
    // takes no data.
    if (layout.operation.of(header) != kReadOperation) {
        packet.kind = Packet::Write;
        packet.data = takeWords(takeWordCount(layout.shortCount.of(header), packet.target->kind));
        packet.value = valueOf(packet.data);
    }
    note(packet);
    return packet;
}

// Must run before the data is taken, as a long count is itself read from the stream. For frame
// data and its like a short count of 0 announces one: the word 0x50000100 means 256 words, while
// narrow families spend two words on a 32-bit count. Option registers take one word whatever the
// header says.
std::uint64_t PacketWalker::takeWordCount(std::uint32_t shortCount, RegisterKind kind) {
    switch (kind) {
        case RegisterKind::Silent:
            return 0;
        case RegisterKind::Options:
        case RegisterKind::Options1:
            return 1;
        case RegisterKind::FrameData:
        case RegisterKind::MultiFrame:
        case RegisterKind::DaisyChain:
            if (shortCount > 0) return shortCount;
            return family_.wordBytes == 4 ? kWideLongCount.of(takeWord()) : valueOf(takeWords(2));
        default:
            return std::max(shortCount, 1u);
    }
}

// Any other register packet ends the wait for an automatic check; padding and no-operations don't
// come here and leave it open.
void PacketWalker::note(const Packet& packet) {
    isBehindFrames_ = packet.writes(RegisterKind::FrameData);
    if (isBehindFrames_) {
        ++frameWrites_;
        ++writesFromAddress_;
    }
    if (!packet.writes(RegisterKind::FrameAddress)) return;
    frameAddress_ = packet.value;
    writesFromAddress_ = 0;
}

bool PacketWalker::addressesBlockRam() const {
    return frameAddress_ && blockTypeField(family_).of(*frameAddress_) == family_.bramBlockType;
}

std::optional<std::uint32_t> PacketWalker::addressedColumn() const {
    return addressesBlockRam() ? mapBlockColumn(device_, kMajorAddress.of(*frameAddress_)) : std::nullopt;
}

bool PacketWalker::addressesFirstFrameOf(std::uint32_t blockType) const {
    // The other address fields must be zero: block type 1 in a field from bit 21 matches just
    // 0x200000. An address not yet written matches nothing.
    return frameAddress_ == blockType << blockTypeField(family_).low;
}

bool PacketWalker::addressesNoColumn() const {
    return family_.siteOrder == SiteOrder::ColumnByAddress && addressesBlockRam() && !addressedColumn();
}

// The first write of a whole design has the block RAMs behind the logic; a later one may have only them. Of a
// write that begins anywhere else, or goes on where another has ended, the blocks aren't known.
std::vector<BlockPlace> PacketWalker::blocksOfFrames(std::size_t size) const {
    if (writesFromAddress_ != 1) return {};
    std::vector<BlockPlace> places;
    if (family_.siteOrder == SiteOrder::ColumnByAddress) {
        if (const std::optional<std::uint32_t> block = addressedColumn()) places.push_back({*block, 0});
    } else if (addressesFirstFrameOf(frameWrites_ > 1 ? family_.bramBlockType : kLogicBlockType)) {
        // In a first write the blocks start behind the logic: 4764 frames of 1312 bits put them at
        // byte 781296.
        const std::size_t start =
            frameWrites_ > 1 ? 0 : std::size_t{device_.framesBeforeBram} * device_.clbFrameBits / 8;
        const std::size_t step = blockBytes(device_);
        for (std::uint32_t block = 0; block < device_.blocks && start + block * step < size; ++block) {
            places.push_back({block, start + block * step});
        }
    }
    // Drops a block that the write cuts short, in both kinds of family.
    std::erase_if(places, [size, reach = blockReach(device_)](const BlockPlace& place) {
        return place.offset + reach > size;
    });
    return places;
}

}  // namespace memmerge
