/*
 * Prints a configuration stream as readable text, packet by packet. run() draws packets from the
 * walker, prints each one and then gives it to the running check; the printed "calculated" values
 * and the walker's recognition of automatic checks both rest on that order. Register writes become
 * a line of wording, for some registers followed by their fields. Frame data is split into logic
 * and block-RAM blocks by what the walker knows of the frame address, and each block is shown site
 * by site under the lane that the mapping puts there.
 */
#include "tools/memmerge/engine/bitstream/Dump.h"

#include <algorithm>

#include "tools/memmerge/engine/bitstream/Packets.h"
#include "tools/memmerge/engine/bitstream/SiteLayout.h"
#include "tools/memmerge/engine/mapping/BitLaneLookupTable.h"
#include "tools/memmerge/engine/options/CmdOptions.h"

namespace memmerge {
namespace {

// The board test breaks its expected digits after 32 bytes, so this width is part of what it
// compares.
constexpr std::size_t kBytesPerLine = 32;

// What a register holds. Those without a row aren't told of when they are read.
struct Wording {
    RegisterKind kind;
    const char* content;
    // A pointer to member, because the fields belong to the family: printValue applies it to the
    // vocabulary of the device at hand. Null means that the value is printed without its fields.
    std::span<const ConfigFieldType> Vocabulary::*fields = nullptr;
};
// Frame data has no row, so its reads pass in silence. The rows for check, frame address, command,
// multi-frame and frame length serve reads alone, as printWrite has its own wording for those
// writes.
constexpr Wording kWordings[] = {
    {RegisterKind::Check, "CRC value"},
    {RegisterKind::FrameAddress, "frame address value"},
    {RegisterKind::Command, "command value"},
    {RegisterKind::MultiFrame, "command value"},
    {RegisterKind::Control, "CTL value", &Vocabulary::ctlFields},
    {RegisterKind::Control1, "CTL1 value", &Vocabulary::ctl1Fields},
    {RegisterKind::Options, "COR value", &Vocabulary::corFields},
    {RegisterKind::Options1, "COR1 value", &Vocabulary::cor1Fields},
    {RegisterKind::Mask, "control mask value"},
    {RegisterKind::FrameLength, "frame length"},
    {RegisterKind::Identification, "ID word"},
    {RegisterKind::BootAddress, "WBSTAR value"},
    {RegisterKind::Timer, "TIMER value"},
    {RegisterKind::ReadbackCheck, "RBCRC1 value"},
    {RegisterKind::Generic, "value"},
};

const Wording* wordingOf(const Packet& packet) {
    const auto* const found = std::ranges::find(kWordings, packet.target->kind, &Wording::kind);
    return found == std::end(kWordings) ? nullptr : found;
}

// Names and descriptions stand in columns.
void printFieldSwitches(TextOutput& output, std::span<const ConfigFieldType> fields, std::uint32_t value) {
    // The widest name and description must be known before the first line goes out, hence two
    // passes.
    std::size_t nameWidth = 0, descriptionWidth = 0;
    for (const ConfigFieldType& field : fields) {
        nameWidth = std::max(nameWidth, field.name.size());
        descriptionWidth = std::max(descriptionWidth, descriptionOfField(field.name).size());
    }
    for (const ConfigFieldType& field : fields) {
        const std::string description(descriptionOfField(field.name));
        // With a widest name of 6, a name of 4 gets two blanks before the bracket. The description
        // is padded behind its closing bracket, so that the equals signs line up too.
        const std::string label = std::string(field.name).append(nameWidth - field.name.size(), ' ') + " (" +
                                  description + ')' + std::string(descriptionWidth - description.size(), ' ');
        if (field.high == field.low) {
            output.print(field.of(value) ? "    %s = on.\n" : "    %s = off.\n", label);
        } else {
            output.print("    %s = %ld.\n", label, field.of(value));
        }
    }
}

class Dump {
public:
    Dump(const DeviceTableType& device, std::span<const std::uint8_t> image,
         const AddressMappingType* mapping, std::uint32_t flags, TextOutput& output, const std::string& name)
        : device_(device),
          family_(device.family),
          flags_(flags),
          output_(output),
          lanes_(device, mapping),
          walker_(device, image, name),
          check_(device.family) {}

    void run() {
        // A check word has to match the value from before it is taken, so printing comes first.
        // The next call then needs a check that has taken this packet as well.
        while (const std::optional<Packet> packet = walker_.next(check_)) {
            print(*packet);
            check_.take(*packet);
        }
    }

private:
    std::size_t wordsOf(std::size_t bytes) const { return bytes / family_.wordBytes; }

    void printHex(std::span<const std::uint8_t> bytes, std::size_t perLine = kBytesPerLine) {
        dumpHexBytes(output_, HexStyle::WithAddressesAndCharacters, 0, bytes, perLine);
    }

    void print(const Packet& packet) {
        switch (packet.kind) {
            case Packet::Padding:
                return output_.print("Write of PAD word 0x%08lX.\n\n", packet.value);
            case Packet::NoOperation:
                return output_.print("Write of NOP command word 0x%08lX.\n\n", packet.value);
            case Packet::AutoCheck:
                return output_.print("Write of Auto CRC word 0x%08lX. Calculated CRC value = 0x%08lX.\n\n",
                                     packet.value, check_.expected());
            case Packet::Read:
                if (const Wording* const wording = wordingOf(packet)) {
                    output_.print("Read of %s register of the current %s.\n\n", packet.target->name,
                                  wording->content);
                }
                return;
            case Packet::Write:
                return printWrite(packet);
        }
    }

    void printWrite(const Packet& packet) {
        const char* const name = packet.target->name;
        switch (packet.target->kind) {
            case RegisterKind::Check:
                return output_.print(
                    "Write of %s register with 0x%08lX CRC value. Calculated CRC value = 0x%08lX.\n\n", name,
                    packet.value, check_.expected());
            case RegisterKind::Command:
                return output_.print("Write of %s register with %s command value.\n\n", name,
                                     commandName(packet.value));
            case RegisterKind::FrameLength:
                // The register holds the length less one: with 4-byte words, a value of 40 is told
                // as 41 - 1 words and 41 * 32 = 1312 bits. Widening to 64 bits first keeps
                // 0xFFFFFFFF + 1 from wrapping to 0.
                return output_.print(
                    "Write of %s register with a %ld - 1 word length, or %ld frame bit length.\n\n", name,
                    std::uint64_t{packet.value} + 1,
                    (std::uint64_t{packet.value} + 1) * family_.wordBytes * 8);
            case RegisterKind::MultiFrame:
                output_.print("Write of %s register with %ld words of sync data.\n\n", name,
                              wordsOf(packet.data.size()));
                printHex(packet.data);
                return output_.write("\n");
            case RegisterKind::FrameAddress:
                return printFrameAddress(packet);
            case RegisterKind::FrameData:
                return dumpFrameData(packet);
            default:
                return printValue(packet);
        }
    }

    std::string commandName(std::uint32_t code) const {
        const auto names = family_.vocabulary.commandNames;
        // A code past the family's names is shown in hex rather than used as an index.
        return code < names.size() ? names[code] : Port::formatted("0x%08lX (Unknown)", code);
    }

    void printValue(const Packet& packet) {
        const Wording* const wording = wordingOf(packet);
        if (!wording) return;
        output_.print("Write of %s register with 0x%08lX %s.\n", packet.target->name, packet.value,
                      wording->content);
        if (wording->fields) printFieldSwitches(output_, family_.vocabulary.*wording->fields, packet.value);
        output_.write("\n");
    }

    void printFrameAddress(const Packet& packet) {
        // The walker noted this packet before handing it out, so its answers are about the very
        // address being printed. An address of a column that the device lacks is passed over, as
        // is the frame data sent to it.
        if (walker_.addressesNoColumn()) return;
        output_.print("Write of %s register with 0x%08lX %s FAR address value.\n", packet.target->name,
                      packet.value, walker_.addressesBlockRam() ? "BRAM" : "CLB");
        for (const ConfigFieldType& field : family_.vocabulary.farFields) {
            output_.print("    %s = %ld.\n", std::string(field.name), field.of(packet.value));
        }
        output_.write("\n");
    }

    // Prints the logic ahead of the first known block, then the blocks, then what lies behind the
    // last. Without known blocks the whole write goes out as one run of logic.
    void dumpFrameData(const Packet& packet) {
        if (walker_.addressesNoColumn()) return;
        const std::span<const std::uint8_t> frames = packet.data;
        const bool isOneColumn = family_.siteOrder == SiteOrder::ColumnByAddress;
        // A raw dump asks for no blocks and so becomes plain hex, except where writes are
        // addressed by column: there the sites are still shown.
        const bool isRaw = flags_ & kRawDump;
        const std::vector<BlockPlace> places =
            isRaw && !isOneColumn ? std::vector<BlockPlace>() : walker_.blocksOfFrames(frames.size());
        // A write by column has at most one block, at offset 0, which takes up the whole write and
        // leaves nothing for the logic behind it.
        const std::size_t size = isOneColumn ? frames.size() : blockBytes(device_);

        output_.print("Write of %s register with %ld words of data.\n", packet.target->name,
                      wordsOf(frames.size()));
        // In a raw dump or one by column, a line is as long as a logic frame: 1312 bits give 164
        // bytes.
        printLogic(frames.first(places.empty() ? frames.size() : places.front().offset),
                   isRaw || isOneColumn ? device_.clbFrameBits / 8 : kBytesPerLine);
        for (const BlockPlace& place : places) {
            output_.print("\nWrite of %ld words of BRAM data.\n\n", wordsOf(size));
            dumpBlockBrams(place.block, frames.subspan(place.offset));
        }
        if (!places.empty()) printLogic(frames.subspan(places.back().offset + size), kBytesPerLine);
        output_.write("\n");
    }

    void printLogic(std::span<const std::uint8_t> frames, std::size_t perLine) {
        if (frames.empty()) return;
        output_.print("\nWrite of %ld words of CLB data.\n\n", wordsOf(frames.size()));
        printHex(frames, perLine);
    }

    void dumpBlockBrams(std::uint32_t block, std::span<const std::uint8_t> frames) {
        for (Site site{block, 0}; site.unit < unitsPerBlock(device_); ++site.unit) {
            const BitLaneLookupTable::Entry* const entry = lanes_.at(site);
            // The table may answer with a lane whose own unit is another one. Such a lane is
            // printed once, at its own unit; the other units it answers for match neither branch.
            if (entry && entry->site.unit == site.unit) {
                const BitLaneType& lane = *entry->lane;
                output_.print("BRAM data, Column %02d, Row %02d. Design instance \"%s\".\n\n",
                              lane.location.column, lane.location.row, lane.name);
                dumpSite(*entry->type, site.unit, &lane, frames);
            } else if (!entry && !(flags_ & kUsedOnlyDump) && isPresent(device_, site)) {
                const Location location = locationOf(device_, site);
                output_.print("BRAM data, Column %02d, Row %02d. Not used in this design.\n\n",
                              location.column, location.row);
                // With no lane to say how the site is used, it is read as the family's first
                // memory type.
                dumpSite(family_.memoryTypes.front(), site.unit, nullptr, frames);
            }
        }
    }

    void dumpSite(const MEMORYType& type, std::uint32_t unit, const BitLaneType* lane,
                  std::span<const std::uint8_t> frames) {
        // The data bytes come first and the parity behind them: 16384 data bits put the parity at
        // byte 2048.
        const SiteContent content = extractSiteBits(device_, type, unit, lane, frames);
        const HexStyle style = flags_ & kUsedOnlyDump ? HexStyle::Bare : HexStyle::WithAddressesAndCharacters;
        dumpHexBytes(output_, style, 0, std::span(content).first(type.dataBits / 8), kBytesPerLine);
        // The flag forces the parity section. Without it, a lane shows parity if its memory type
        // is marked so, and a free site if the type has parity bits at all.
        if (flags_ & kParityDump || (lane ? type.parityFlag : type.parityBits > 0)) {
            output_.write("\nBRAM parity.\n\n");
            dumpHexBytes(output_, style, 0, std::span(content).subspan(type.dataBits / 8), kBytesPerLine);
        }
        output_.write("\n\n");
    }

    // Held by reference, as are the family and the output: they must outlive this object, which
    // lasts for one call of dumpBitImage.
    const DeviceTableType& device_;
    const DeviceFamilyType& family_;
    std::uint32_t flags_;
    TextOutput& output_;
    BitLaneLookupTable lanes_;
    PacketWalker walker_;
    StreamCheck check_;
};

}  // namespace

void dumpBitImage(const DeviceTableType& device, std::span<const std::uint8_t> image,
                  const AddressMappingType* mapping, std::uint32_t flags, TextOutput& output,
                  const std::string& name) {
    Dump(device, image, mapping, flags, output, name).run();
}

}  // namespace memmerge
