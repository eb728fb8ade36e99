/*
 * Merges the same random kilobyte into a sample design for each device family and checks the
 * result by independent means. mergeInto must come first, as it leaves the files "design" and
 * "design_rp", the device type and the expected digits for the tests. One test loads both files
 * into simulated chips, requires each changed bit to lie in one of the two chosen sites, and looks
 * for the digits in the dump. The other configures a board through the engine, reads the frames
 * back and unscrambles the bits itself.
 */
#include <numeric>
#include <random>

#include "engine/api/PelFpga.h"
#include "platform/bytes/BitOrder.h"
#include "tests/board/configuration/Configuration.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/engine/BoardSession.h"
#include "tools/memmerge/engine/bitstream/BitFile.h"
#include "tools/memmerge/engine/testing/EngineTest.h"

// Merged bit files against the simulated board, which has its own reader of packets.
namespace memmerge {
namespace {

// Where a lane's location puts it: the first of its frames, and its first bit in there.
struct Slice {
    const char* location;
    std::uint64_t frame, bit;
};

struct Family {
    const char* part;
    const char* type;
    std::uint32_t frames;                 // of the whole sample
    // A site is siteFrames slices of sliceBits bits each, one stride apart.
    std::uint64_t siteFrames, sliceBits;  // of a site
    Slice lanes[2];
    std::uint64_t stride = 0;     // from slice to slice, where that isn't a frame
    const char* playedBy = part;  // the board lacks some families
};

void PrintTo(const Family& family, std::ostream* out) { *out << family.part; }

constexpr auto column = board::blockRamColumnAddress;
// For 4tlx25, X2Y23 starts at frame 4764 + 17 * 64 = 5852 and covers 64 frames, up to 5915, the
// last of the sample's 5916. In each of them it has the bits from 960 to 1279.
constexpr Family kFamilies[] = {
    {"t600", "RAMB4", 40, 64, 72, {{"R3C1", column(1), 18 + 3 * 72}, {"R0C0", column(0), 18}}},
    {"t600e", "RAMB4", 40, 64, 72, {{"R11C3", column(1), 18 + 11 * 72}, {"R0C1", column(4), 18}}},
    {"2b200", "RAMB4", 40, 64, 72, {{"R6C1", column(1), 18 + 6 * 72}, {"R0C0", column(0), 18}}, 0, "t600"},
    {"2b300e",
     "RAMB4",
     40,
     64,
     72,
     {{"R7C1", column(3), 18 + 7 * 72}, {"R2C0", column(0), 18 + 2 * 72}},
     0,
     "t600e"},
    {"2t1000", "RAMB16", 1016, 64, 320, {{"X2Y9", 760 + 2 * 64, 96}, {"X0Y0", 760, 96 + 9 * 320}}},
    {"2tp7", "RAMB16", 1188, 64, 320, {{"X5Y0", 804 + 5 * 64, 96 + 9 * 320}, {"X0Y9", 804, 96}}},
    {"3b1000", "RAMB16", 957, 76, 256, {{"X1Y11", 805 + 76, 80}, {"X0Y0", 805, 80 + 11 * 256}}},
    {"3b500e", "RAMB16", 691, 76, 256, {{"X1Y9", 539 + 76, 272}, {"X0Y8", 539, 272 + 256}}},
    {"3b700a", "RAMB16", 806, 76, 256, {{"X1Y9", 654 + 76, 80}, {"X0Y0", 654, 80 + 9 * 256}}},
    {"6blx45t", "RAMB16", 13626, 64, 288, {{"X3Y63", 9088, 144 + 255 * 64 * 288}, {"X0Y0", 9088, 144}}, 288},
    {"4tlx25", "RAMB16", 5916, 64, 320, {{"X2Y23", 4764 + 17 * 64, 3 * 320}, {"X0Y0", 4764, 0}}},
    {"5tlx50", "RAMB16", 9552, 128, 160, {{"X1Y9", 8016 + 3 * 128, 160}, {"X0Y8", 8016 + 2 * 128, 0}}},
    {"6tcx75t", "RAMB32", 10110, 128, 320, {{"X6Y23", 7422 + 20 * 128, 7 * 320}, {"X0Y0", 7422, 0}}},
};

// A device that has been given a configuration and told to start.
class Chip {
public:
    Chip(const board::DeviceType& type, std::span<const std::uint8_t> stream)
        : logic_(type, *board::findGeneration(type.algorithm), faults_, say_) {
        for (const std::uint8_t byte : stream) logic_.input().shift(platform::reversedByte(byte), 8);
        logic_.loadInstruction(board::Instruction::Start);
        // The start instruction has to be loaded before these clocks, and the whole stream before
        // that.
        logic_.idle(20);
        logic_.shifting(20);
    }
    const board::Configuration* operator->() const { return &logic_; }

private:
    board::Faults faults_;
    board::Say say_ = [](std::string_view) {};
    // Stays behind the two members above: it is constructed from them, and members are initialised
    // in the order of their declaration.
    board::Configuration logic_;
};

// Two lanes of 16 bits, with the same kilobyte for every family.
class MergedOnBoard : public EngineTest, public testing::WithParamInterface<Family> {
protected:
    void mergeInto(const Family& family) {
        type = *board::findDeviceType(family.playedBy);
        type.name = family.part;
        wordBits = board::findGeneration(type.algorithm)->wordBits;
        type.frameWords = lookupDeviceTable(family.part)->clbFrameBits / wordBits;
        const std::vector<std::uint8_t> file =
            board::sampleBitFile(type, family.frames, board::BlockRamColumns::With);
        folder.write("design.bit", {file.begin(), file.end()});

        std::mt19937 random(1);
        std::string data;
        for (int i = 0; i < 512; ++i) {
            const std::string word = Port::formatted("%04X", random() & 0xFFFF);
            data += word + ' ';
            // Even words go to the first lane and odd ones to the second. The words 30 and 31 of
            // each 32 are the 16th of their lanes and end a line of 32 bytes, as in the dump.
            laneDigits[i % 2] += word + (i % 32 >= 30 ? "\n" : "");
        }
        // Two lanes of dataBits bits make dataBits / 4 bytes: 4096 bits give [0:1023], which the
        // data fills exactly. In a larger memory the data covers just the beginning.
        const std::string heading =
            Port::formatted("s %s [0:%d]", family.type, findGeneralMemoryType(family.type)->dataBits / 4 - 1);
        const std::string loc = "LOC = ";
        const std::string map = addressSpace(
            heading, busBlock("u", 2, 16, {loc + family.lanes[0].location, loc + family.lanes[1].location}));
        ASSERT_EQ(run(map, data, "-bt design"), "0");
    }

    board::DeviceType type;
    unsigned wordBits = 0;
    std::string laneDigits[2];
};

TEST_P(MergedOnBoard, ConfiguresChangesOnlyItsSitesAndShowsInTheDump) {
    const Family& family = GetParam();
    ASSERT_NO_FATAL_FAILURE(mergeInto(family));
    BitFile original = openBitFile("design"), merged = openBitFile("design_rp");
    const Chip before(type, original.data()), after(type, merged.data());
    EXPECT_TRUE(after->isConfigured());

    // The board does look at the checks.
    merged.data()[merged.data().size() - 200] ^= 1;
    EXPECT_FALSE(Chip(type, merged.data())->isConfigured());

    std::vector<std::uint32_t> addresses(family.frames);
    std::iota(addresses.begin(), addresses.end(), 0);
    // Here the block RAMs lie outside the running count, so six columns of 64 frames are added by
    // address: i = 130 gives column(2) + 2.
    for (std::uint32_t i = 0; type.algorithm == 1 && i < 6 * 64; ++i)
        addresses.push_back(column(i / 64) + i % 64);
    const std::uint64_t frameBits = type.frameWords * wordBits,
                        stride = family.stride ? family.stride : frameBits;
    int changed[2] = {};
    for (const std::uint32_t address : addresses) {
        for (unsigned word = 0; word < type.frameWords; ++word) {
            for (std::uint32_t rest =
                     before->frames().word(address, word) ^ after->frames().word(address, word);
                 rest; rest &= rest - 1) {
                // Bits count from the top of each word: in word 0 of 32 bits, the highest is bit 0
                // and the lowest bit 31.
                const std::uint64_t bit =
                    address * frameBits + (word + 1) * wordBits - 1 - std::countr_zero(rest);
                const auto* const owner = std::ranges::find_if(family.lanes, [&](const Slice& slice) {
                    // A bit ahead of the slice wraps to a huge unsigned distance and fails the
                    // first test. For X2Y23 of 4tlx25, with frames of 1312 bits, bit 1000 of frame
                    // 5853 is 1352 away: slice 1, bit 40, so it belongs.
                    const std::uint64_t distance = bit - (slice.frame * frameBits + slice.bit);
                    return distance / stride < family.siteFrames && distance % stride < family.sliceBits;
                });
                ASSERT_NE(owner, std::end(family.lanes)) << "frame " << address << ", word " << word;
                ++changed[owner - family.lanes];
            }
        }
    }
    // A lane gets 4096 random bits, of which about half should differ from what was there.
    EXPECT_GT(std::min(changed[0], changed[1]), 1500);

    TextBuffer dump;
    // The used-only dump is bare hex without addresses, so the digits follow the heading directly.
    dumpBitFile("design_rp", dump, kUsedOnlyDump, mapping.get());
    EXPECT_TRUE(dump.text().find("Design instance \"u0\".\n\n" + laneDigits[0]) != std::string::npos);
    EXPECT_TRUE(dump.text().find("Design instance \"u1\".\n\n" + laneDigits[1]) != std::string::npos);
}

INSTANTIATE_TEST_SUITE_P(EachFamily, MergedOnBoard, testing::ValuesIn(kFamilies),
                         [](const auto& info) { return info.param.part; });

TEST_F(MergedOnBoard, IsReadBackThroughTheEngine) {
    constexpr std::uint32_t kFrameBytes = 164, kSiteFrames = 64;
    // Not a parameterised test, so the family is looked up here instead of coming from GetParam.
    const Family& family = *std::ranges::find(kFamilies, std::string_view("4tlx25"), &Family::part);
    ASSERT_NO_FATAL_FAILURE(mergeInto(family));
    BitFile merged = openBitFile("design_rp");
    const BoardSession session({family.part});
    session.lock();
    std::uint32_t flags = 0;
    ASSERT_EQ(PelFpga_configureDevice(session, 0, "bit", 0, merged.file.bytes().data(),
                                      merged.file.content.size(), &flags, nullptr),
              0);

    for (int i = 0; i < 2; ++i) {
        const Slice& slice = family.lanes[i];
        std::vector<std::uint8_t> frames(kSiteFrames * kFrameBytes);
        ASSERT_EQ(PelFpga_getConfigFrame(session, 0, 0, slice.frame, frames.data(), frames.size(), nullptr),
                  0);
        // A frame holds 32 bytes of the lane: eight chosen bits, then the others in their order.
        std::vector<int> order = {248, 216, 184, 152, 24, 56, 88, 120};
        for (int bit = 0; bit < 256; ++bit) {
            if (std::ranges::count(order, bit) == 0) order.push_back(bit);
        }
        std::string digits;
        for (std::size_t frame = 0; frame < 16; ++frame) {
            std::uint8_t row[32] = {};
            for (std::size_t j = 0; j < order.size(); ++j) {
                // The shift by j alone works because both slices begin on a byte boundary, at bits
                // 960 and 0.
                const int value = frames[frame * kFrameBytes + (slice.bit + j) / 8] >> (7 - j % 8) & 1;
                // The exclusive or swaps the two bytes of each 16-bit word. The first bit, j = 0,
                // has order 248: byte 31 becomes 30, and it lands in that byte's highest bit.
                row[order[j] / 8 ^ 1] |= value << (7 - order[j] % 8);
            }
            digits += hexOf(row) + '\n';
        }
        EXPECT_EQ(digits, laneDigits[i]);
    }
}

}  // namespace
}  // namespace memmerge
