#include "tools/memmerge/engine/bitstream/Rewrite.h"

#include <algorithm>

#include "tools/memmerge/engine/bitstream/Packets.h"
#include "tools/memmerge/engine/bitstream/SiteLayout.h"
#include "tools/memmerge/engine/mapping/BitLaneLookupTable.h"
#include "tools/memmerge/engine/mapping/Layout.h"

namespace memmerge {
namespace {

// Of frames, between two looks at the progress.
constexpr std::size_t kPieceBytes = 64 << 10;

class Progress {
public:
    Progress(ProgressFunction function, std::uint64_t total) : function_(function), total_(total) {}

    void reach(std::uint64_t done) {
        constexpr std::uint32_t kAll = 100;
        while (function_ && percent_ < kAll && (percent_ + 1) * total_ <= done * kAll) {
            if (function_(++percent_, "Processing BIT image...") != 0) throw Failure{Result::Stopped};
        }
    }

private:
    ProgressFunction function_;
    std::uint64_t total_;
    std::uint32_t percent_ = 0;
};

// Walks the stream once and only collects what has to change. It keeps two checks: that of the stream as it
// is, which the walker needs, and that of the stream as it will be.
class Rewrite {
public:
    Rewrite(const DeviceTableType& device, std::span<std::uint8_t> image, const AddressMappingType& mapping,
            ProgressFunction progress, const std::string& name)
        : device_(device),
          image_(image),
          lanes_(device, &mapping),
          walker_(device, image, name),
          progress_(progress, image.size()),
          oldCheck_(device.family),
          newCheck_(device.family),
          isPlaced_(lanes_.entries().size()) {}

    void run() {
        while (const std::optional<Packet> packet = walker_.next(oldCheck_)) take(*packet);
        requireAllPlaced();
        progress_.reach(image_.size());
        for (const Change& change : changes_) std::ranges::copy(change.bytes, image_.begin() + change.offset);
    }

    std::string leftOut() const {
        const auto& lanes = lanes_.lanesWithoutSite();
        const auto lane = std::ranges::find_if(lanes, &BitLaneType::hasData);
        if (lane == lanes.end()) return {};
        return Port::formatted("The data of '%s' is left out, since %s has no block RAM at %s.",
                               (*lane)->name, device_.name(), (*lane)->locationText());
    }

private:
    struct Change {
        std::ptrdiff_t offset;
        std::vector<std::uint8_t> bytes;
    };

    std::ptrdiff_t offsetOf(std::span<const std::uint8_t> data) const { return data.data() - image_.data(); }

    void take(const Packet& packet) {
        const DeviceFamilyType& family = device_.family;
        if (packet.writes(RegisterKind::MultiFrame)) refuse("Compressed");
        if (packet.writes(RegisterKind::Control) &&
            valueOfField(family.vocabulary.ctlFields, family.encryptFlagField, packet.value)) {
            refuse("Encrypted");
        }
        if (packet.writes(RegisterKind::FrameData)) return takeFrames(packet);
        if (packet.isCheck()) return replace(packet, checkBytes(packet.data.size()));
        keep(packet);
    }

    [[noreturn]] static void refuse(const char* kind) {
        fail(Result::UnknownFormat, Message::BitFileUnsupported, kind, kind);
    }

    std::vector<std::uint8_t> checkBytes(std::size_t size) const {
        std::vector<std::uint8_t> bytes(size);
        std::uint32_t value = newCheck_.expected();
        for (auto byte = bytes.rbegin(); byte != bytes.rend(); ++byte, value >>= 8)
            *byte = static_cast<std::uint8_t>(value);
        return bytes;
    }

    // Up to the first change one check does for both.
    void keep(const Packet& packet) {
        const bool areEqual = oldCheck_ == newCheck_;
        oldCheck_.take(packet);
        if (areEqual) {
            newCheck_ = oldCheck_;
        } else {
            newCheck_.take(packet);
        }
        if (!packet.data.empty()) progress_.reach(offsetOf(packet.data) + packet.data.size());
    }

    void replace(Packet packet, std::vector<std::uint8_t> bytes) {
        oldCheck_.take(packet);
        packet.data = changes_.emplace_back(Change{offsetOf(packet.data), std::move(bytes)}).bytes;
        newCheck_.take(packet);
    }

    static Packet partOf(Packet packet, std::size_t from, std::size_t to) {
        packet.data = packet.data.subspan(from, to - from);
        return packet;
    }

    void keepFrames(const Packet& packet, std::size_t from, std::size_t to) {
        for (; from < to; from += kPieceBytes) keep(partOf(packet, from, std::min(to, from + kPieceBytes)));
    }

    void takeFrames(const Packet& packet) {
        std::vector<BlockPlace> places = walker_.blocksOfFrames(packet.data.size());
        std::erase_if(places, [this](const BlockPlace& place) { return lanesIn(place.block).empty(); });
        if (places.empty()) return keepFrames(packet, 0, packet.data.size());

        const std::size_t from = places.front().offset, to = places.back().offset + blockReach(device_);
        const Packet changed = partOf(packet, from, to);
        std::vector<std::uint8_t> frames(changed.data.begin(), changed.data.end());
        for (const BlockPlace& place : places)
            replaceBlockBrams(place.block, std::span(frames).subspan(place.offset - from));
        keepFrames(packet, 0, from);
        replace(changed, std::move(frames));
        keepFrames(packet, to, packet.data.size());
    }

    // Those with content.
    std::vector<const BitLaneLookupTable::Entry*> lanesIn(std::uint32_t block) const {
        std::vector<const BitLaneLookupTable::Entry*> found;
        for (std::uint32_t unit = 0; unit < unitsPerBlock(device_); ++unit) {
            const BitLaneLookupTable::Entry* const entry = lanes_.at({block, unit});
            if (entry && entry->site.unit == unit && entry->lane->content) found.push_back(entry);
        }
        return found;
    }

    void replaceBlockBrams(std::uint32_t block, std::span<std::uint8_t> frames) {
        for (const BitLaneLookupTable::Entry* const entry : lanesIn(block)) {
            placeSiteBits(device_, *entry->type, entry->site.unit, *entry->lane,
                          siteContentOf(*entry->lane->content), frames);
            isPlaced_[entry - lanes_.entries().data()] = true;
        }
    }

    // A lane that is only empty may be missing, as long as others are there.
    void requireAllPlaced() const {
        const bool isAnyPlaced = std::ranges::count(isPlaced_, true) > 0;
        for (std::size_t i = 0; i < isPlaced_.size(); ++i) {
            const BitLaneLookupTable::Entry& entry = lanes_.entries()[i];
            const bool isNeeded = isAnyPlaced ? entry.lane->hasData() : entry.lane->content != nullptr;
            if (isNeeded && !isPlaced_[i]) fail(Result::UnknownDevice, Message::ReplacementUnsupported);
        }
    }

    const DeviceTableType& device_;
    std::span<std::uint8_t> image_;
    BitLaneLookupTable lanes_;
    PacketWalker walker_;
    Progress progress_;
    StreamCheck oldCheck_, newCheck_;
    std::vector<bool> isPlaced_;  // for each entry of the lanes
    std::vector<Change> changes_;
};

}  // namespace

std::string rewriteBitImage(const DeviceTableType& device, std::span<std::uint8_t> image,
                            const AddressMappingType& mapping, ProgressFunction progress,
                            const std::string& name) {
    requireLocationsOfData(mapping);
    Rewrite rewrite(device, image, mapping, progress, name);
    rewrite.run();
    return rewrite.leftOut();
}

}  // namespace memmerge
