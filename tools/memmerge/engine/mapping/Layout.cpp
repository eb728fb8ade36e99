#include "tools/memmerge/engine/mapping/Layout.h"

#include <algorithm>
#include <unordered_set>

#include "tools/memmerge/engine/mapping/Selection.h"
#include "tools/memmerge/engine/messages/Listing.h"
#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {
namespace {

constexpr Result kInconsistent = Result::BadDefinition;

// Each bit that two lanes claim is worth a message, but not millions of them.
constexpr unsigned kMostUsageMessages = 256;

// Walks the bits of a bus block, whose lanes are equally wide, from bit 0 on.
class UsageCheck {
public:
    UsageCheck(const std::string& space, const BusBlockType& block)
        : space_(space), width_(block.laneWidth()) {
        for (const BitLaneType& lane : block.lanes) lanes_.push_back(&lane);
        std::ranges::stable_sort(lanes_, {}, &BitLaneType::lowBit);
        end_ = lanes_.front()->lowBit() + block.busWidth();
    }

    bool passes() {
        for (std::int64_t bit = 0; bit < end_ && messages_ < kMostUsageMessages;) bit = visit(bit);
        return messages_ == 0;
    }

private:
    // Answers the next bit that may be different.
    std::int64_t visit(std::int64_t bit) {
        const auto first = std::ranges::upper_bound(lanes_, bit - width_, {}, &BitLaneType::lowBit);
        const auto behind = std::ranges::upper_bound(lanes_, bit, {}, &BitLaneType::lowBit);
        const BitLaneType* const next =
            behind != lanes_.end() && (*behind)->lowBit() < end_ ? *behind : nullptr;
        const std::int64_t nextStart = next ? next->lowBit() : end_;
        if (first == behind) {
            reportGap(next);
            return nextStart;
        }
        // Their addresses are in the order of their definitions.
        const auto [earliest, latest] = std::minmax_element(first, behind);
        previous_ = *earliest;
        if (earliest == latest) return std::min(previous_->lowBit() + width_, nextStart);
        report(Message::LaneOverlap, **earliest, **latest);
        return bit + 1;
    }

    void reportGap(const BitLaneType* next) {
        if (previous_ && next) return report(Message::LaneGap, *previous_, *next);
        const BitLaneType& lane = previous_ ? *previous_ : *next;
        ++messages_;
        listError(previous_ ? Message::LaneGapAfter : Message::LaneGapBefore, space_, lane.name,
                  lane.firstBit, lane.lastBit);
    }

    void report(Message message, const BitLaneType& a, const BitLaneType& b) {
        ++messages_;
        listError(message, space_, a.name, a.firstBit, a.lastBit, b.name, b.firstBit, b.lastBit);
    }

    const std::string& space_;
    std::vector<const BitLaneType*> lanes_;  // by their lowest bits
    std::int64_t width_, end_;
    const BitLaneType* previous_ = nullptr;
    unsigned messages_ = 0;
};

void checkBusBlock(const std::string& space, const MEMORYType& type, BusBlockType& block) {
    for (BitLaneType& lane : block.lanes) {
        const std::optional<unsigned> parityBits = type.parityBitsAt(lane.width());
        if (!parityBits) {
            fail(kInconsistent, Message::IllegalLaneWidth, space, lane.name, lane.firstBit, lane.lastBit,
                 lane.width(), type.widthsText());
        }
        lane.parityBits = *parityBits;
    }
    for (std::size_t i = 1; i < block.lanes.size(); ++i) {
        const BitLaneType &a = block.lanes[i - 1], &b = block.lanes[i];
        if (a.width() != b.width()) {
            fail(kInconsistent, Message::InconsistentLaneWidth, space, a.name, a.firstBit, a.lastBit,
                 a.width(), b.name, b.firstBit, b.lastBit, b.width());
        }
        if (a.absolutePath != b.absolutePath) fail(kInconsistent, Message::InconsistentPath, a.name, space);
    }
    if (!UsageCheck(space, block).passes()) throw Failure{kInconsistent};
}

void checkNeighbours(const std::string& space, const BusBlockType& first, const BusBlockType& second) {
    if (first.lanes.front().absolutePath != second.lanes.front().absolutePath) {
        fail(kInconsistent, Message::InconsistentPath, second.lanes.front().name, space);
    }
    if (first.size != second.size)
        fail(kInconsistent, Message::InconsistentPath, "in one or more BUS_BLOCKs", space);
}

void checkAddressRange(const std::string& space, AddressRangeDefType& range) {
    for (std::size_t i = 0; i < range.busBlocks.size(); ++i) {
        checkBusBlock(space, *range.memoryType, range.busBlocks[i]);
        if (i + 1 < range.busBlocks.size())
            checkNeighbours(space, range.busBlocks[i], range.busBlocks[i + 1]);
    }
    const auto busWidth = static_cast<std::uint64_t>(range.busBlocks.front().busWidth());
    if (range.memoryType->code == kGenericMemory && (range.size() == 0 || range.size() * 8 % busWidth != 0)) {
        fail(kInconsistent, Message::IllegalMemorySize, space, range.size(), busWidth / 8);
    }
    if (range.startAddress() + range.size() > kAddressCount) {
        const std::uint64_t room = kAddressCount - std::min(range.startAddress(), kAddressCount);
        fail(kInconsistent, Message::InconsistentRangeSize, space, room, range.size());
    }
}

// False, after a list of them, when some block RAMs of the space need a location and have none.
bool areLocated(const AddressSpaceDefType& space, auto needsLocation) {
    std::string unlocated;
    for (const AddressRangeDefType& range : space.ranges) {
        if (!range.memoryType->isBlockRam()) continue;
        for (const BusBlockType& block : range.busBlocks) {
            for (const BitLaneType& lane : block.lanes) {
                if (!lane.isLocated() && needsLocation(lane))
                    unlocated += Port::formatted("   %s [%ld:%ld]\n", lane.name, lane.firstBit, lane.lastBit);
            }
        }
    }
    if (unlocated.empty()) return true;
    listError(Message::LanesNotLocated, space.name);
    listing().write("      Bitlane(s)\n   ----------------\n" + unlocated + '\n');
    return false;
}

}  // namespace

void layoutAddressSpace(AddressSpaceDefType& space) {
    std::uint64_t next = space.startAddress;
    for (AddressRangeDefType& range : space.ranges) {
        for (BusBlockType& block : range.busBlocks) {
            const auto bitsPerAddress =
                static_cast<std::uint64_t>(space.wordAddressing ? block.laneWidth() : 8);
            block.startAddress = next;
            block.size = block.lanes.size() * (range.memoryType->countedBits() / bitsPerAddress);
            next += block.size;
        }
        checkAddressRange(space.name, range);
    }
    if (next != space.endAddress + 1) {
        fail(kInconsistent, Message::InconsistentSpaceSize, space.name,
             space.endAddress + 1 - space.startAddress, next - space.startAddress);
    }
}

void checkBitstreamReplacement(const AddressMappingType& mapping) {
    bool areAllLocated = true;
    const Selection spaces = withBlockRams(mapping.spaces());
    if (spaces.empty()) fail(Result::NotLocated, Message::NoBlockRams, "bit stream replacement");
    for (const AddressSpaceDefType* const space : spaces)
        areAllLocated &= areLocated(*space, [](const BitLaneType&) { return true; });
    if (!areAllLocated) throw Failure{Result::NotLocated};
}

void requireLocationsOfData(const AddressMappingType& mapping) {
    std::unordered_set<const MemoryContent*> located;  // a shared block RAM needs it in one map only
    for (AddressSpaceDefType* const space : mapping.spaces()) {
        for (const BitLaneType* const lane : space->lanes()) {
            if (lane->isLocated()) located.insert(lane->content);
        }
    }
    const auto losesData = [&](const BitLaneType& lane) {
        return lane.hasData() && !located.contains(lane.content);
    };
    bool areAllLocated = true;
    for (const AddressSpaceDefType* const space : mapping.spaces())
        areAllLocated &= areLocated(*space, losesData);
    if (!areAllLocated) throw Failure{Result::NotLocated};
}

}  // namespace memmerge
