// Daisy chains: one stream that configures several devices.
#include <algorithm>
#include <utility>

#include "tools/bitstream/bitfile/BS_BITCOUNTER.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/bitfile/ChainPackets.h"
#include "tools/bitstream/bitfile/detail/Chains.h"
#include "tools/bitstream/detail/Messages.h"

using namespace bitimage;

namespace {

using Devices = std::vector<BS_BITFILE*>;

Devices allOf(BS_BITFILE* first, int count, BS_BITFILE** others) {
    Devices devices{first};
    if (count > 0) devices.insert(devices.end(), others, others + count);
    return devices;
}

bool takesPackets(const BS_BITFILE* device) { return usesPackets(device->getfamily()); }

[[noreturn]] void refuse(const char* reason) { BS_MESSAGE.issueUserFatal(kFailure, reason); }

// Each device passes on the streams of all that follow it.
void nest(Devices devices, BS_CHAINTYPE type) {
    BS_BITFILE& first = *devices.front();
    if (takesPackets(&first) && first.getnumstreambits() == 0) first.addmap2stream(first.stream);
    const Devices links = joinOlderRuns(devices);
    for (std::size_t i = links.size() - 1; i > 0; --i)
        passOn(links[i - 1]->stream, links[i - 1]->getfamily(), links[i]->stream, type);
    if (devices.size() > 1 && !takesPackets(links.back())) first.stream.addbits(0, kTrailingZeroBits);
}

void checkParallelChain(const Devices& devices) {
    const auto passesOn = [](const BS_BITFILE* device) { return passesOnInParallel(device->getfamily()); };
    if (!std::all_of(devices.begin(), devices.end() - 1, passesOn)) {
        refuse(
            "For BPI parallel daisy chain, all devices except last one need to be Tornel5, Brisca3A or "
            "Brisca3E.\n");
    }
    if (!takesPackets(devices.back()))
        refuse("For BPI parallel daisy chain, last device needs to support Wideport configuration.\n");
}

void checkSerialChain(const Devices& devices) {
    if (devices.front()->getfamily() != FAMILY_BRISCA3A)
        refuse("For BPI serial daisy chain, first device in chain needs to be Brisca3A.\n");
    disableLengthCounts(devices);
}

bool hasLongPreamble(const BS_BITFILE* device) {
    const FAMILY family = device->getfamily();
    return family == FAMILY_DQ47 || family == FAMILY_DQ5200;
}

}  // namespace

void bitimage::disableLengthCounts(std::span<BS_BITFILE* const> devices) {
    for (BS_BITFILE* const device : devices) {
        if (!takesPackets(device) && !device->disable_lc())
            refuse(
                "Can not chain Tornel bitfiles with bitfiles that do not have their length count "
                "disabled.\n");
    }
}

Devices bitimage::joinOlderRuns(std::span<BS_BITFILE*> devices) {
    constexpr int kWordBits = 32;
    Devices links;
    for (auto next = devices.begin(); next != devices.end();) {
        BS_BITFILE* const link = links.emplace_back(*next++);
        if (takesPackets(link)) continue;
        const auto endOfRun = std::find_if(next, devices.end(), takesPackets);
        link->legacy_chain(static_cast<int>(endOfRun - next), std::to_address(next));
        link->stream.padto(kWordBits, 0);
        next = endOfRun;
    }
    return links;
}

void BS_BITFILE::chain(int count, BS_BITFILE** others) {
    const Devices devices = allOf(this, count, others);
    if (count < 0 || std::ranges::none_of(devices, takesPackets)) return legacy_chain(count, others);
    disableLengthCounts(devices);
    nest(devices, BS_CHAIN_PLAIN);
}

void BS_BITFILE::bpi_chain(int count, BS_BITFILE** others, bool parallel, bool upward) {
    const Devices devices = allOf(this, count, others);
    parallel ? checkParallelChain(devices) : checkSerialChain(devices);
    if (!upward && std::ranges::count(devices, FAMILY_BRISCA3A, &BS_BITFILE::getfamily) > 0)
        refuse("Brisca3A devices can only load bitstreams up.\n");
    nest(devices, parallel ? BS_CHAIN_BPI_PARALLEL : BS_CHAIN_BPI_SERIAL);
}

// Devices of the older families: one preamble with the number of clocks that all need, their frames, and ones
// for the remaining clocks.
class BS_BITFILE::LegacyChain {
public:
    explicit LegacyChain(Devices devices) : devices_(std::move(devices)), first_(*devices_.front()) {}

    BS_BITSTREAM join() const {
        checkFamilies();
        checkExpressMode();
        const Counts counts = first_.useBitCounter ? countByCounter() : countByOlderRule();
        BS_BITSTREAM joined = preamble(fitted(counts.length));
        for (BS_BITFILE* const device : devices_) device->addmap2stream(joined);
        joined.addbits(1, counts.trailingOnes);
        return joined;
    }

private:
    static constexpr int kLengthBits = 24;
    static constexpr std::int64_t kLongest = (1 << kLengthBits) - 1;

    struct Counts {
        std::int64_t length = 0;
        std::int64_t trailingOnes = 0;
    };

    std::int64_t countOf(FAMILY family) const {
        return std::ranges::count(devices_, family, &BS_BITFILE::getfamily);
    }

    void checkFamilies() const {
        if (countOf(FAMILY_TORNEL) + countOf(FAMILY_TORNEL2) > 0)
            BS_MESSAGE.issueFatal(kFailure, "Trying to chain a Tornel device into a legacy chain.\n");
    }

    void checkExpressMode() const {
        if (std::ranges::none_of(devices_, &BS_BITFILE::expressMode)) return;
        if (std::ranges::all_of(devices_, &BS_BITFILE::expressCompatible)) return;
        BS_MESSAGE.issueError(
            "Chaining of express mode with non-express mode bitstreams is not supported.\n");
        for (const BS_BITFILE* const device : devices_) {
            BS_MESSAGE.issueStatus(device->expressMode ? "   Express Mode:  TRUE" : "   Express Mode: FALSE");
            BS_MESSAGE.issueStatus(device->expressCompatible ? ", Express Compatible:  TRUE  %s\n"
                                                             : ", Express Compatible: FALSE  %s\n",
                                   device->fileName);
        }
        refuse("Can't create bitstream chain.\n");
    }

    Counts countByCounter() const {
        constexpr int kClocksBehindCount = 7;
        BS_BITCOUNTER counter(first_.expressMode);
        for (BS_BITFILE* const device : devices_)
            counter.adddevice(device->getfamily(), device->getrawstreamlen());
        Counts counts;
        counter.getcounts(counts.length, counts.trailingOnes);
        counts.length -= kClocksBehindCount;
        return counts;
    }

    Counts countByOlderRule() const {
        constexpr int kPreamble = 40, kLongPreamble = 48;
        constexpr int kLongStartUp = 216, kLongStartUpBehindOthers = 31;
        const bool beginsLong = hasLongPreamble(&first_);
        std::int64_t ones = devices_.size() > 1 ? std::ssize(devices_) : 0;
        if (hasLongPreamble(devices_.back())) ones += beginsLong ? kLongStartUp : kLongStartUpBehindOthers;
        const int startUp = startUpClocks();
        std::int64_t bits = (beginsLong ? kLongPreamble : kPreamble) + ones + startUp;
        for (BS_BITFILE* const device : devices_) bits += device->getrawstreamlen();
        const std::int64_t padding = (8 - bits % 8) % 8;
        return {.length = bits + padding - startUp + countOf(FAMILY_DQ4000),
                .trailingOnes = ones + padding + startUp};
    }

    // A device of FAMILY_DQ3000 needs fewer clocks than others, or more if this bit of its map is set.
    int startUpClocks() const {
        constexpr int kRow = 0, kColumn = 4;
        const auto startsLate = [](const BS_BITFILE* device) {
            const Bs_Bitmap* const map = device->configMap.get();
            return device->getfamily() == FAMILY_DQ3000 && map && map->holds(kRow, kColumn) &&
                   map->get(kRow, kColumn);
        };
        if (std::ranges::any_of(devices_, startsLate)) return 4;
        return countOf(FAMILY_DQ3000) == std::ssize(devices_) ? 2 : 3;
    }

    // A count that is too long will do where no device looks at it.
    std::int64_t fitted(std::int64_t length) const {
        if (length <= kLongest) return length;
        BS_MESSAGE.issueStatus("Dedudivid length count of %d exceeds maximum of %d.\n", length, kLongest);
        if (!first_.expressMode && !std::ranges::all_of(devices_, &BS_BITFILE::lc_disabled))
            refuse("Can't create bitstream chain.\n");
        BS_MESSAGE.issueStatus("Length of %d will be used in bitstream.\n", length & kLongest);
        return length & kLongest;
    }

    BS_BITSTREAM preamble(std::int64_t length) const {
        constexpr std::uint8_t kCountFollows = 0b0010, kExpressMark = 0b11010010;
        const bool express = first_.expressMode, isLong = hasLongPreamble(&first_);
        BS_BITSTREAM bits;
        bits.addbits(1, express ? 20 : isLong ? 12 : 8);
        bits.addvalue(kCountFollows, 4);
        bits.addvalue(length, kLengthBits);
        if (express) {
            bits.addbyte(kExpressMark);
        } else {
            bits.addbits(1, isLong ? 8 : 4);
        }
        return bits;
    }

    const Devices devices_;
    BS_BITFILE& first_;
};

void BS_BITFILE::legacy_chain(int count, BS_BITFILE** others) {
    stream = LegacyChain(allOf(this, count, others)).join();
}
