#include <bitset>

#include "tools/bitstream/bitfile/BS_BITCOUNTER.h"
#include "tools/bitstream/testing/MappedBitfile.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using testing::ExitedWithCode;

std::string zeros(int bytes) { return std::string(2 * bytes, '0'); }
std::string ones(int bits) { return std::string(bits, '1'); }
std::string count(unsigned value) { return "0010" + std::bitset<24>(value).to_string(); }

class DaisyChain : public InFolder {
protected:
    // An object of the installed family.
    BS_BITFILE* packets(const char* architecture, const char* part, const std::string& hex) {
        BS_BITFILE& file = *owned_.emplace_back(BS_BITFILE::newbitfile("top", architecture, part, 1, 1));
        file.stream = streamOf(fromHex(hex));
        return &file;
    }
    // Its frames are zeros.
    MappedBitfile* older(const char* architecture, int bits, bool canIgnoreCount = false) {
        auto file = std::make_unique<MappedBitfile>(architecture, 1, bits);
        if (canIgnoreCount) file->takeDeviceData(folder.write("data.acd", "::DISABLE_LC=0,0,0;;"));
        return static_cast<MappedBitfile*>(owned_.emplace_back(std::move(file)).get());
    }

    static BS_BITSTREAM chained(BS_BITFILE* first, std::vector<BS_BITFILE*> others,
                                BS_CHAINTYPE type = BS_CHAIN_PLAIN, bool upward = true) {
        const int count = static_cast<int>(others.size());
        type == BS_CHAIN_PLAIN
            ? first->chain(count, others.data())
            : first->bpi_chain(count, others.data(), type == BS_CHAIN_BPI_PARALLEL, upward);
        return first->stream;
    }

private:
    std::vector<std::unique_ptr<BS_BITFILE>> owned_;
};

const std::string kStop = "AA995566 30008001 0000000B 30008001 00000007" + zeros(8);
const std::string kStart = "30008001 00000005 30008001 0000000D" + zeros(16);
const std::string kStop16 = "AA99 30A1 000B" + zeros(8), kStart16 = "30A1 0005 30A1 000D" + zeros(8);

// The second stream has five bytes, which are filled up to whole words.
TEST_F(DaisyChain, WrapsTheNextStreamInThePacketsOfTheFamily) {
    const std::string words = "0102030405000000", halves = "010203040500";
    const std::string serial = kStop + "30010000 50000006" + words + zeros(16) + kStart;
    const std::string serial16 = kStop16 + "5120 00000007" + halves + zeros(8) + kStart16;
    const std::string parallel = kStop + "3001E000 50000006" + zeros(16) + words + kStart;
    const struct {
        const char *architecture, *part;
        BS_CHAINTYPE type;
        std::string appended;
        bool onlyInProms = false;
    } cases[] = {
        {"tornel", "t600", BS_CHAIN_PLAIN, "30010000 50000004" + words + zeros(8)},
        {"tornel4", "4tlx25", BS_CHAIN_PLAIN, serial},
        {"tornel5", "5tlx50", BS_CHAIN_BPI_PARALLEL, parallel},
        {"brisca3e", "3b500e", BS_CHAIN_BPI_PARALLEL,
         kStop + "30024000 50000006" + zeros(16) + words + kStart},
        {"brisca3a", "3b700a", BS_CHAIN_PLAIN, serial16},
        {"brisca3a", "3b700a", BS_CHAIN_BPI_SERIAL, kStop16 + "5120 00000005" + halves + zeros(4) + kStart16},
        {"brisca3a", "3b700a", BS_CHAIN_BPI_PARALLEL,
         kStop16 + "5240 00000005" + halves + zeros(4) + kStart16},
        {"tornel6", "6tlx240t", BS_CHAIN_BPI_PARALLEL, parallel, true},
        {"brisca6", "6blx45t", BS_CHAIN_PLAIN, serial16, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.part);
        BS_BITFILE* const next = packets("tornel2", "2t1000", "0102030405");
        BS_BITFILE* const inProm = packets(test.architecture, test.part, "CAFECAFE");
        EXPECT_TRUE(inProm->prom_chain(next, test.type, 1, true));
        EXPECT_EQ(bytesOf(inProm->stream), fromHex("CAFECAFE" + test.appended));
        if (test.onlyInProms) continue;
        EXPECT_EQ(bytesOf(chained(packets(test.architecture, test.part, "CAFECAFE"), {next}, test.type)),
                  bytesOf(inProm->stream));
    }
}

TEST_F(DaisyChain, NestsThreeDevicesAndLeavesOneAlone) {
    const auto device = [&](const char* hex) { return packets("tornel", "t600", hex); };
    EXPECT_EQ(bytesOf(chained(device("AAAAAAAA"), {})), fromHex("AAAAAAAA"));
    EXPECT_EQ(bytesOf(chained(device("AAAAAAAA"), {device("BBBBBBBB"), device("CCCCCCCC")})),
              fromHex("AAAAAAAA 30010000 50000008 BBBBBBBB 30010000 50000003 CCCCCCCC" + zeros(16)));
}

TEST_F(DaisyChain, JoinsOlderDevicesBeforeTheyAreWrapped) {
    const auto joined =
        chained(packets("tornel", "t600", "AAAAAAAA"), {older("dq3000", 8, true), older("dq3000", 8, true)});
    // 40 bits of preamble, 16 of frames and 16 ones; the count is 72 - 7.
    EXPECT_EQ(bytesOf(joined),
              fromHex("AAAAAAAA 30010000 50000005 FF2000041F 0000 FFFF 000000" + zeros(8 + 16)));
}

TEST_F(DaisyChain, GivesOlderDevicesTheirLengthCount) {
    EXPECT_EQ(digitsOf(chained(older("dq5200", 1000), {})),
              ones(12) + count(1049) + ones(8) + zeros(500) + ones(8));
    EXPECT_EQ(digitsOf(chained(older("dq4000", 6), {})), ones(8) + count(57) + ones(4) + zeros(3) + ones(18));

    const auto byOlderRule = [&](MappedBitfile* first, std::vector<BS_BITFILE*> others) {
        first->useBitCounter = false;
        return digitsOf(chained(first, others));
    };
    EXPECT_EQ(byOlderRule(older("dq2000", 10), {}), ones(8) + count(53) + ones(4) + zeros(5) + ones(6));
    EXPECT_EQ(byOlderRule(older("dq3000", 10), {}), ones(8) + count(54) + ones(4) + zeros(5) + ones(6));
    EXPECT_EQ(byOlderRule(older("dq4000", 10), {older("dq5200", 10)}),
              ones(8) + count(94) + ones(4) + zeros(10) + ones(36));
    MappedBitfile* const late = older("dq3000", 10);
    late->configMap->set(0, 4, 1);
    EXPECT_EQ(byOlderRule(late, {}), ones(8) + count(52) + ones(4) + "0000100000" + ones(6));
}

TEST_F(DaisyChain, CutsACountThatNobodyLooksAt) {
    MappedBitfile* const express = older("dq3000", 2);
    express->expressCompatible = true;
    express->setexpressmode(true);
    express->pretendedLength = 0x1000000;
    EXPECT_EQ(digitsOf(chained(express, {})), ones(20) + count(56 + 72 - 7) + "11010010" + "00" + ones(72));
    EXPECT_THAT(said(), testing::HasSubstr("Length of 121 will be used"));
    EXPECT_EXIT(chained(express, {older("dq3000", 2)}), ExitedWithCode(1), "express mode with non-express");
    express->setexpressmode(false);
    EXPECT_EXIT(chained(express, {}), ExitedWithCode(1), "Can't create bitstream chain");
}

TEST_F(DaisyChain, EndsTheProcessWhereItCannotWork) {
    BS_BITFILE* const tornel = packets("tornel", "t600", "00");
    BS_BITFILE* const tornel5 = packets("tornel5", "5tlx50", "00");
    BS_BITFILE* const brisca3a = packets("brisca3a", "3b700a", "00");
    BS_BITFILE* const huge = packets("tornel", "t600", "");
    huge->stream.addbits(0, 32 * (0x100000 - 2));
    const auto ends = ExitedWithCode(1);
    EXPECT_EXIT(chained(tornel, {huge}), ends, "1048575");
    EXPECT_EXIT(chained(tornel, {older("dq3000", 8)}), ends, "Can not chain Tornel");
    EXPECT_EXIT(tornel->legacy_chain(0, nullptr), ends, "into a legacy chain");
    EXPECT_EXIT(chained(tornel5, {tornel}, BS_CHAIN_BPI_SERIAL), ends, "first device");
    EXPECT_EXIT(chained(tornel, {tornel5}, BS_CHAIN_BPI_PARALLEL), ends, "all devices except last");
    EXPECT_EXIT(chained(tornel5, {older("dq3000", 8)}, BS_CHAIN_BPI_PARALLEL), ends, "last device needs");
    EXPECT_EXIT(chained(tornel5, {brisca3a}, BS_CHAIN_BPI_PARALLEL, false), ends, "only load bitstreams up");
}

TEST(BitCounter, AddsUpSegmentsOfBothKinds) {
    BS_BITCOUNTER counter;
    std::int64_t length = 0, extra = -1;
    const auto add = [&](FAMILY family, int bits) {
        counter.adddevice(family, bits);
        counter.getcounts(length, extra);
        return std::pair<int, int>(length, extra);
    };
    EXPECT_EQ(add(FAMILY_TORNEL, 1000), std::pair(1000, -1));
    EXPECT_EQ(add(FAMILY_TORNEL2, 1000), std::pair(2256 + 32, -1));
    // The packets close with 2864 bits; 40 + 100 + 4 + 8 are rounded up to words, and a word is added.
    EXPECT_EQ(add(FAMILY_DQ3000, 100), std::pair(2864 + 192, 12));
    EXPECT_EQ(add(FAMILY_TORNEL, 64), std::pair(2864 + 192 + 64, 12));
}

}  // namespace
