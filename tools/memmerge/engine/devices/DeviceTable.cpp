/*
 * Describes the supported chips in a constant table and finds the one that a part name stands for.
 * Families are built first, by three helpers or written out in full; a device row refers to its
 * family, and the family to a vocabulary of registers and to a list of block RAM types. A lookup
 * splits the blank-separated names of a row, compares them with the start of the part name and
 * keeps the longest that fits. The data is constant with static storage, so the pointers and views
 * handed out stay valid and no call has to come first.
 */
#include "tools/memmerge/engine/devices/DeviceTable.h"

#include <algorithm>

#include "platform/bytes/Letters.h"

namespace memmerge {
namespace {

using enum RunningCheck::Kind;
using enum SiteOrder;

// In these families block RAM columns have frame addresses of their own, so their device rows give
// 0 frames before block RAM, and some need a block order. What isn't set here keeps the default of
// the type: words of four bytes, one sub-site per site and block type 1.
constexpr DeviceFamilyType firstGeneration(const char* name) {
    // encryptFlagField has to be the name of a control field in the vocabulary, here SBITS in bits
    // 8 and 7. valueOfField gives 0 for an unknown name, which looks the same as a clear flag.
    return {.name = name,
            .vocabulary = kTornelVocabulary,
            .memoryTypes = blockRams::kTornel,
            .siteOrder = ColumnByAddress,
            .check = Crc16With4Bits,
            .encryptFlagField = "SBITS"};
}
// The memory types are a parameter because RAMB16 and RAMB18 have the same names and sizes in
// Tornel-II and Brisca-III but lie in the frames in another pattern. The vocabulary has to come by
// reference: the result keeps a reference to it, and one to a by-value parameter would dangle.
constexpr DeviceFamilyType secondGeneration(const char* name, const Vocabulary& vocabulary,
                                            std::span<const MEMORYType> types) {
    // With ColumnFromTop the block RAM frames are counted behind those of the logic, so the device
    // rows need framesBeforeBram: for dq2t40 it is 232, and its first block RAM frame is number
    // 232, counted from 0.
    return {.name = name,
            .vocabulary = vocabulary,
            .memoryTypes = types,
            .siteOrder = ColumnFromTop,
            .check = Crc16With5Bits,
            .encryptFlagField = "SBITS"};
}
// The vocabulary is the one thing besides the name in which Tornel-5 and Tornel-6 differ, so a
// change in here reaches both.
constexpr DeviceFamilyType withHalfSites(const char* name, const Vocabulary& vocabulary) {
    // Two sub-sites double the rows for the small types: dq5tlx30 with its 16 rows has RAMB18
    // locations in rows 0 to 31. The type list has to start with a half-site type, because its
    // front entry is taken as the smallest.
    return {.name = name,
            .vocabulary = vocabulary,
            .memoryTypes = blockRams::kTornel5,
            .siteOrder = RowsOfBlocks,
            .check = Crc32cWith5Bits,
            .encryptFlagField = "DEC",
            .subSitesPerSite = 2};
}

// The four families of firstGeneration differ in name alone. Those with an "e" have devices with a
// block order, but that is kept in the device rows.
constexpr DeviceFamilyType kTornel = firstGeneration("Tornel");
constexpr DeviceFamilyType kTornelE = firstGeneration("Tornel-e");
constexpr DeviceFamilyType kBrisca2 = firstGeneration("Brisca-II");
constexpr DeviceFamilyType kBrisca2e = firstGeneration("Brisca-IIe");
// Tornel-II and Tornel-II PRO have equal settings; the name keeps them apart in what is shown to
// the user or compared by it.
constexpr DeviceFamilyType kTornel2 = secondGeneration("Tornel-II", kTornel2Vocabulary, blockRams::kTornel2);
constexpr DeviceFamilyType kTornel2Pro =
    secondGeneration("Tornel-II PRO", kTornel2Vocabulary, blockRams::kTornel2);
// The list with the Brisca3 pattern matters here: with that of Tornel-II the type names and sizes
// would still match, but the bits would be looked for in the wrong places of the frames.
constexpr DeviceFamilyType kBrisca3 = secondGeneration("Brisca-III", kBrisca3Vocabulary, blockRams::kBrisca3);
constexpr DeviceFamilyType kBrisca3e =
    secondGeneration("Brisca-IIIe", kBrisca3Vocabulary, blockRams::kBrisca3);
constexpr DeviceFamilyType kTornel5 = withHalfSites("Tornel-5", kTornel5Vocabulary);
// The options of this vocabulary have no CRC_BYPASS field, so asking valueOfField for it gives 0,
// as if the check were in use.
constexpr DeviceFamilyType kTornel6 = withHalfSites("Tornel-6", kTornel6Vocabulary);
// Block type 1 in the frame addresses of this family is the BRAM interconnect and the contents are
// type 2, so the default of 1 would select the wrong frames. Order of sites and check are those of
// withHalfSites, but a site holds one RAMB16 and isn't divided, so subSitesPerSite stays 1.
constexpr DeviceFamilyType kTornel4 = {
    .name = "Tornel-4",
    .vocabulary = kTornel4Vocabulary,
    .memoryTypes = blockRams::kTornel4,
    .siteOrder = RowsOfBlocks,
    .check = Crc32cWith5Bits,
    .encryptFlagField = "DEC",
    .bramBlockType = 2,
};
// Words have two bytes here and the sync word is a single one, AA99. The bypass value has 32 bits
// and so is as long as two words. The flag is ENCRYPT because the control fields of this family
// have no DEC. A value written to the CRC register stays out of the running sum.
constexpr DeviceFamilyType kBrisca3a = {
    .name = "Brisca-IIIa",
    .vocabulary = kBrisca3aVocabulary,
    .memoryTypes = blockRams::kBrisca3,
    .siteOrder = ColumnFromTop,
    .check = Sum22,
    .encryptFlagField = "ENCRYPT",
    .wordBytes = 2,
    .syncWord = 0xAA99,
    .syncBytes = 2,
    .crcBypassValue = 0x9876DEFC,
    .crcWriteFeedsCrc = false,
};
// Words have two bytes, but syncWord and syncBytes keep their defaults, so the sync pattern
// AA995566 is two words long, unlike that of Brisca-IIIa. The other difference in the check is
// that the running sum isn't reset after an automatic one.
constexpr DeviceFamilyType kBrisca6 = {
    .name = "Brisca6",
    .vocabulary = kBrisca6Vocabulary,
    .memoryTypes = blockRams::kBrisca6,
    .siteOrder = RowsOfBlocks,
    .check = Sum22,
    .encryptFlagField = "DEC",
    .wordBytes = 2,
    .crcBypassValue = 0x9876DEFC,
    .crcWriteFeedsCrc = false,
    .resetCrcAfterAutoCrc = false,
};

// The index is the major frame address and the value the block that it writes. After block 0 the
// order goes from the middle outwards, to either side in turn: address 1 writes block 4, address 2
// block 3, address 3 block 5, and address 7 block 7. A block may occur once at most, or two
// addresses would write the same one.
constexpr std::int8_t kEightColumns[] = {0, 4, 3, 5, 2, 6, 1, 7};
// The same order for six blocks, with block 3 at address 1. The length has to equal the number of
// blocks of the devices that use the list.
constexpr std::int8_t kSixColumns[] = {0, 3, 2, 4, 1, 5};
// With four blocks the order changes just the middle: address 1 writes block 2 and address 2 block
// 1. Without the list these two would be exchanged.
constexpr std::int8_t kFourColumns[] = {0, 2, 1, 3};
// Addresses 1 and 2 write no block, and address 3 writes block 1, not 3. The device rows still
// count four columns, so half of the locations are absent: dq2b300e has 8 * 4 = 32, of which 16
// have no site. The -1 is why the elements are signed.
constexpr std::int8_t kTwoOfFourColumns[] = {0, -1, -1, 1};
// Starts after block 0 with the middle one of twenty, 10, and goes on with 9, 11, 8, 12 until 1
// and 19 are left.
constexpr std::int8_t kTwentyColumns[] = {0, 10, 9, 11, 8, 12, 7, 13, 6, 14,
                                          5, 15, 4, 16, 3, 17, 2, 18, 1, 19};
// The middle of fourteen is 7, so address 1 writes block 7, address 2 block 6, and the last
// address, 13, block 13.
constexpr std::int8_t kFourteenColumns[] = {0, 7, 6, 8, 5, 9, 4, 10, 3, 11, 2, 12, 1, 13};

// Both ends of the ranges belong to them: rows 12 to 17 in columns 3 to 5 and in 10 to 12, which
// makes 2 * 6 * 3 = 36 absent sites. They still count in the rows and columns of the device, so
// that the sites around them keep their locations.
constexpr SiteArea kBesideTwoProcessors[] = {{12, 17, 3, 5}, {12, 17, 10, 12}};

// Names, family; rows, sites in a block, columns, blocks; first bit of the sites in a frame, bits in a frame
// of logic and in one of block RAM, frames before those.
constexpr DeviceTableType kDevices[] = {
    {"dq6blx4 da6blx4 dq6blx4l", kBrisca6, 32, 1, 2, 64, 144, 1040, 288, 2028},
    {"dq6blx9 da6blx9 dq6blx9l", kBrisca6, 32, 1, 2, 64, 144, 1040, 288, 2028},
    {"dq6blx16 da6blx16 dq6blx16l", kBrisca6, 32, 1, 2, 64, 144, 1040, 288, 2976},
    {"dq6blx25t da6blx25t", kBrisca6, 40, 1, 3, 120, 144, 1040, 288, 5065},
    {"dq6blx25 da6blx25 dq6blx25l", kBrisca6, 40, 1, 3, 120, 144, 1040, 288, 5065},
    {"dq6blx45t da6blx45t", kBrisca6, 64, 1, 4, 256, 144, 1040, 288, 9088},
    {"dq6blx45 da6blx45 dq6blx45l dk6blx45", kBrisca6, 64, 1, 4, 256, 144, 1040, 288, 9088},
    {"dq6blx75 dq6blx75t da6blx75 da6blx75t dq6blx75l dk6blx75 dk6blx75l dk6blx75t", kBrisca6, 96, 1, 4, 384,
     144, 1040, 288, 15384},
    {"dq6blx100t", kBrisca6, 96, 1, 6, 576, 144, 1040, 288, 20304},
    {"dq6blx100 dq6blx100l", kBrisca6, 96, 1, 6, 576, 144, 1040, 288, 20304},
    {"dq6blx150 dq6blx150l dk6blx150 dk6blx150l dk6blx150t", kBrisca6, 96, 1, 6, 576, 144, 1040, 288, 27240},
    {"dq6blx150t", kBrisca6, 96, 1, 6, 576, 144, 1040, 288, 27240},
    {"dq6tlx75t dq6tlx75tl dq6tcx75t", kTornel6, 24, 8, 7, 21, 0, 2592, 2592, 7422},
    {"dq6tlx115t", kTornel6, 24, 8, 9, 27, 0, 2592, 2592, 10782},
    {"dq6tlx130t dq6tlx130tl dq6tcx130t dk6tlx130t", kTornel6, 40, 8, 7, 35, 0, 2592, 2592, 12370},
    {"dq6tlx195t dq6tlx195tl dq6tcx195t", kTornel6, 40, 8, 9, 45, 0, 2592, 2592, 17970},
    {"dq6tlx240t dq6tlx240tl dq6tcx240t dk6tlx240t", kTornel6, 48, 8, 9, 54, 0, 2592, 2592, 21564},
    {"dq6thx250t", kTornel6, 48, 8, 11, 66, 0, 2592, 2592, 22344},
    {"dq6thx255t", kTornel6, 48, 8, 11, 66, 0, 2592, 2592, 22344},
    {"dq6tsx315t dq6tsx315tl dk6tsx315t", kTornel6, 48, 8, 15, 90, 0, 2592, 2592, 28764},
    {"dq6tlx365t dq6tlx365tl", kTornel6, 48, 8, 9, 54, 0, 2592, 2592, 30132},
    {"dq6thx380t", kTornel6, 72, 8, 11, 99, 0, 2592, 2592, 33516},
    {"dq6tsx475t dq6tsx475tl dk6tsx475t", kTornel6, 72, 8, 15, 135, 0, 2592, 2592, 43146},
    {"dq6tlx550t dq6tlx550tl dk6tlx550t", kTornel6, 72, 8, 9, 81, 0, 2592, 2592, 45198},
    {"dq6thx565t", kTornel6, 72, 8, 13, 117, 0, 2592, 2592, 46980},
    {"dq6tlx760 dq6tlx760l", kTornel6, 72, 8, 10, 90, 0, 2592, 2592, 59760},
    {"dq5tlx330t dk5tlx330t", kTornel5, 48, 4, 7, 84, 0, 1312, 1312, 52248},
    {"dq5tlx220t dk5tlx220t", kTornel5, 32, 4, 7, 56, 0, 1312, 1312, 34832},
    {"dq5tlx155t dk5tlx155t", kTornel5, 32, 4, 7, 56, 0, 1312, 1312, 25616},
    {"dq5tlx110t dk5tlx110t", kTornel5, 32, 4, 5, 40, 0, 1312, 1312, 18576},
    {"dq5tlx85t", kTornel5, 24, 4, 5, 30, 0, 1312, 1312, 13932},
    {"dq5tlx50t", kTornel5, 24, 4, 3, 18, 0, 1312, 1312, 8388},
    {"dq5tlx30t dk5tlx30t", kTornel5, 16, 4, 3, 12, 0, 1312, 1312, 5592},
    {"dq5tlx20t", kTornel5, 12, 4, 3, 9, 0, 1312, 1312, 3600},
    {"dq5tlx330", kTornel5, 48, 4, 6, 72, 0, 1312, 1312, 51504},
    {"dq5tlx220", kTornel5, 32, 4, 6, 48, 0, 1312, 1312, 34336},
    {"dq5tlx155", kTornel5, 32, 4, 6, 48, 0, 1312, 1312, 25120},
    {"dq5tlx110 dk5tlx110", kTornel5, 32, 4, 4, 32, 0, 1312, 1312, 18080},
    {"dq5tlx85 dk5tlx85", kTornel5, 24, 4, 4, 24, 0, 1312, 1312, 13560},
    {"dq5tlx50", kTornel5, 24, 4, 2, 12, 0, 1312, 1312, 8016},
    {"dq5tlx30", kTornel5, 16, 4, 2, 8, 0, 1312, 1312, 5344},
    {"dq5ttx240t", kTornel5, 48, 4, 7, 84, 0, 1312, 1312, 39336},
    {"dq5ttx150t", kTornel5, 40, 4, 6, 60, 0, 1312, 1312, 25280},
    {"dq5tsx240t dk5tsx240t", kTornel5, 48, 4, 11, 132, 0, 1312, 1312, 43752},
    {"dq5tsx95t dk5tsx95t", kTornel5, 32, 4, 8, 64, 0, 1312, 1312, 19008},
    {"dq5tsx50t dk5tsx50t", kTornel5, 24, 4, 6, 36, 0, 1312, 1312, 10632},
    {"dq5tsx35t", kTornel5, 16, 4, 6, 24, 0, 1312, 1312, 7088},
    {"dq5tfx200t dk5tfx200t", kTornel5, 48, 4, 11, 132, 0, 1312, 1312, 37080},
    {"dq5tfx130t dk5tfx130t dkr5tfx130", kTornel5, 40, 4, 9, 90, 0, 1312, 1312, 25980},
    {"dq5tfx100t dk5tfx100t", kTornel5, 32, 4, 9, 72, 0, 1312, 1312, 20784},
    {"dq5tfx70t dk5tfx70t", kTornel5, 32, 4, 6, 48, 0, 1312, 1312, 14432},
    {"dq5tfx30t", kTornel5, 16, 4, 6, 24, 0, 1312, 1312, 7216},
    {"dq4tlx200 dkr4tlx200", kTornel4, 48, 4, 7, 84, 0, 1312, 1312, 33720},
    {"dq4tlx160 dk4tlx160", kTornel4, 48, 4, 6, 72, 0, 1312, 1312, 26088},
    {"dq4tlx100 dk4tlx100", kTornel4, 48, 4, 5, 60, 0, 1312, 1312, 19512},
    {"dq4tlx80", kTornel4, 40, 4, 5, 50, 0, 1312, 1312, 14500},
    {"dq4tlx60 dk4tlx60", kTornel4, 32, 4, 5, 40, 0, 1312, 1312, 10896},
    {"dq4tlx40", kTornel4, 32, 4, 3, 24, 0, 1312, 1312, 7760},
    {"dq4tlx25 dk4tlx25", kTornel4, 24, 4, 3, 18, 0, 1312, 1312, 4764},
    {"dq4tlx15", kTornel4, 16, 4, 3, 12, 0, 1312, 1312, 2824},
    {"dq4tsx55 dk4tsx55 dkr4tsx55", kTornel4, 32, 4, 10, 80, 0, 1312, 1312, 12168},
    {"dq4tsx35", kTornel4, 24, 4, 8, 48, 0, 1312, 1312, 7326},
    {"dq4tsx25", kTornel4, 16, 4, 8, 32, 0, 1312, 1312, 4884},
    {"dq4tfx12 da4tfx12", kTornel4, 16, 4, 3, 12, 0, 1312, 1312, 2824},
    {"dq4tfx20", kTornel4, 16, 4, 5, 20, 0, 1312, 1312, 4200},
    {"dq4tfx40", kTornel4, 24, 4, 7, 42, 0, 1312, 1312, 8652},
    {"dq4tfx60 dk4tfx60 dkr4tfx60", kTornel4, 32, 4, 8, 64, 0, 1312, 1312, 11864},
    {"dq4tfx100 dk4tfx100", kTornel4, 40, 4, 10, 100, 0, 1312, 1312, 18750},
    {"dq4tfx140 dkr4tfx140", kTornel4, 48, 4, 12, 144, 0, 1312, 1312, 27204},
    {"dq2tp100", kTornel2Pro, 30, 30, 16, 16, 96, 9792, 9792, 2124, {}, kBesideTwoProcessors},
    {"dq2tpx70", kTornel2Pro, 26, 26, 14, 14, 96, 8512, 8512, 1860},
    {"dq2tp70 dk2tp70", kTornel2Pro, 26, 26, 14, 14, 96, 8512, 8512, 1860},
    {"dq2tp50", kTornel2Pro, 22, 22, 12, 12, 96, 7232, 7232, 1596},
    {"dq2tp40 dk2tp40", kTornel2Pro, 22, 22, 10, 10, 96, 7232, 7232, 1332},
    {"dq2tp30", kTornel2Pro, 20, 20, 8, 8, 96, 6592, 6592, 1068},
    {"dq2tpx20", kTornel2Pro, 14, 14, 8, 8, 96, 4672, 4672, 1068},
    {"dq2tp20", kTornel2Pro, 14, 14, 8, 8, 96, 4672, 4672, 1068},
    {"dq2tp7", kTornel2Pro, 10, 10, 6, 6, 96, 3392, 3392, 804},
    {"dq2tp4", kTornel2Pro, 10, 10, 4, 4, 96, 3392, 3392, 540},
    {"dq2tp2", kTornel2Pro, 4, 4, 4, 4, 96, 1472, 1472, 540},
    {"dq2t10000", kTornel2, 32, 32, 6, 6, 96, 10432, 10432, 2696},
    {"dq2t8000", kTornel2, 28, 28, 6, 6, 96, 9152, 9152, 2344},
    {"dq2t6000 dk2t6000 dkr2t6000", kTornel2, 24, 24, 6, 6, 96, 7872, 7872, 1992},
    {"dq2t4000", kTornel2, 20, 20, 6, 6, 96, 6592, 6592, 1640},
    {"dq2t3000 dk2t3000 dkr2t3000", kTornel2, 16, 16, 6, 6, 96, 5312, 5312, 1288},
    {"dq2t2000", kTornel2, 14, 14, 4, 4, 96, 4672, 4672, 1112},
    {"dq2t1500", kTornel2, 12, 12, 4, 4, 96, 4032, 4032, 936},
    {"dq2t1000 dk2t1000 dkr2t1000", kTornel2, 10, 10, 4, 4, 96, 3392, 3392, 760},
    {"dq2t500", kTornel2, 8, 8, 4, 4, 96, 2752, 2752, 584},
    {"dq2t250", kTornel2, 6, 6, 4, 4, 96, 2112, 2112, 408},
    {"dq2t80", kTornel2, 4, 4, 2, 2, 96, 1472, 1472, 232},
    {"dq2t40", kTornel2, 2, 2, 2, 2, 96, 832, 832, 232},
    {"dqt3200e", kTornelE, 26, 26, 8, 8, 18, 1952, 1952, 0, kEightColumns},
    {"dqt2600e", kTornelE, 23, 23, 8, 8, 18, 1728, 1728, 0, kEightColumns},
    {"dqt2000e dkt2000e", kTornelE, 20, 20, 8, 8, 18, 1536, 1536, 0, kEightColumns},
    {"dqt1600e", kTornelE, 18, 18, 8, 8, 18, 1376, 1376, 0, kEightColumns},
    {"dqt1000e dkt1000e", kTornelE, 16, 16, 6, 6, 18, 1248, 1248, 0, kSixColumns},
    {"dqt600e dkt600e", kTornelE, 12, 12, 6, 6, 18, 960, 960, 0, kSixColumns},
    {"dqt400e", kTornelE, 10, 10, 4, 4, 18, 800, 800, 0, kFourColumns},
    {"dqt300e", kTornelE, 8, 8, 4, 4, 18, 672, 672, 0, kFourColumns},
    {"dqt200e", kTornelE, 7, 7, 4, 4, 18, 576, 576, 0, kFourColumns},
    {"dqt100e", kTornelE, 5, 5, 4, 4, 18, 448, 448, 0, kFourColumns},
    {"dqt50e", kTornelE, 4, 4, 4, 4, 18, 384, 384, 0, kFourColumns},
    {"dqt812e", kTornelE, 14, 14, 20, 20, 18, 1088, 1088, 0, kTwentyColumns},
    {"dqt405e", kTornelE, 10, 10, 14, 14, 18, 800, 800, 0, kFourteenColumns},
    {"dqt1000 dkt1000 dktr1000", kTornel, 16, 16, 2, 2, 18, 1248, 1248, 0},
    {"dqt800", kTornel, 14, 14, 2, 2, 18, 1088, 1088, 0},
    {"dqt600 dkt600 dktr600", kTornel, 12, 12, 2, 2, 18, 960, 960, 0},
    {"dqt400", kTornel, 10, 10, 2, 2, 18, 800, 800, 0},
    {"dqt300 dkt300 dktr300", kTornel, 8, 8, 2, 2, 18, 672, 672, 0},
    {"dqt200", kTornel, 7, 7, 2, 2, 18, 576, 576, 0},
    {"dqt150", kTornel, 6, 6, 2, 2, 18, 512, 512, 0},
    {"dqt100 dkt100", kTornel, 5, 5, 2, 2, 18, 448, 448, 0},
    {"dqt50", kTornel, 4, 4, 2, 2, 18, 384, 384, 0},
    {"dq2b600e", kBrisca2e, 12, 12, 6, 6, 18, 960, 960, 0, kSixColumns},
    {"dq2b400e", kBrisca2e, 10, 10, 4, 4, 18, 800, 800, 0, kFourColumns},
    {"dq2b300e da2b300e", kBrisca2e, 8, 8, 4, 4, 18, 672, 672, 0, kTwoOfFourColumns},
    {"dq2b200e da2b200e", kBrisca2e, 7, 7, 4, 4, 18, 576, 576, 0, kTwoOfFourColumns},
    {"dq2b150e da2b150e", kBrisca2e, 6, 6, 4, 4, 18, 512, 512, 0, kTwoOfFourColumns},
    {"dq2b100e da2b100e", kBrisca2e, 5, 5, 4, 4, 18, 448, 448, 0, kTwoOfFourColumns},
    {"dq2b50e da2b50e", kBrisca2e, 4, 4, 4, 4, 18, 384, 384, 0, kTwoOfFourColumns},
    {"dq2b200", kBrisca2, 7, 7, 2, 2, 18, 576, 576, 0},
    {"dq2b150", kBrisca2, 6, 6, 2, 2, 18, 512, 512, 0},
    {"dq2b100", kBrisca2, 5, 5, 2, 2, 18, 448, 448, 0},
    {"dq2b50", kBrisca2, 4, 4, 2, 2, 18, 384, 384, 0},
    {"dq2b30", kBrisca2, 3, 3, 2, 2, 18, 288, 288, 0},
    {"dq2b15", kBrisca2, 2, 2, 2, 2, 18, 224, 224, 0},
    {"dq3bd3400a da3bd3400a", kBrisca3a, 26, 26, 5, 5, 80, 6816, 6816, 1243},
    {"dq3bd1800a da3bd1800a", kBrisca3a, 22, 22, 4, 4, 80, 5792, 5792, 1034},
    {"dq3b1400an dq3b1400a da3b1400a", kBrisca3a, 16, 16, 2, 2, 80, 4768, 4768, 806},
    {"dq3b700an dq3b700a da3b700a", kBrisca3a, 10, 10, 2, 2, 80, 3232, 3232, 654},
    {"dq3b400an dq3b400a da3b400a", kBrisca3a, 10, 10, 2, 2, 80, 2720, 2720, 502},
    {"dq3b200an dq3b200a da3b200a", kBrisca3a, 8, 8, 2, 2, 80, 2208, 2208, 350},
    {"dq3b50an dq3b50a", kBrisca3a, 3, 3, 1, 1, 336, 1184, 1184, 272},
    {"dq3b100e da3b100e", kBrisca3e, 4, 4, 1, 1, 272, 1568, 1568, 273},
    {"dq3b250e da3b250e", kBrisca3e, 6, 6, 2, 2, 400, 2336, 2336, 387},
    {"dq3b500e da3b500e", kBrisca3e, 10, 10, 2, 2, 272, 3104, 3104, 539},
    {"dq3b1200e da3b1200e", kBrisca3e, 14, 14, 2, 2, 208, 4000, 4000, 768},
    {"dq3b1600e da3b1600e", kBrisca3e, 18, 18, 2, 2, 208, 5024, 5024, 996},
    {"dq3b5000", kBrisca3, 26, 26, 4, 4, 80, 6816, 6816, 1565},
    {"dq3b4000l dq3b4000", kBrisca3, 24, 24, 4, 4, 80, 6304, 6304, 1413},
    {"dq3b2000", kBrisca3, 20, 20, 2, 2, 80, 5280, 5280, 1261},
    {"dq3b1500l dq3b1500 da3b1500", kBrisca3, 16, 16, 2, 2, 80, 4256, 4256, 1033},
    {"dq3b1000l dq3b1000 da3b1000", kBrisca3, 12, 12, 2, 2, 80, 3232, 3232, 805},
    {"dq3b400 da3b400", kBrisca3, 8, 8, 2, 2, 80, 2208, 2208, 577},
    {"dq3b200 da3b200", kBrisca3, 6, 6, 2, 2, 80, 1696, 1696, 425},
    {"dq3b50 da3b50", kBrisca3, 4, 4, 1, 1, 80, 1184, 1184, 273},
};

// Without "dq" for the commercial range, without the "d" for the others.
std::string_view shortForm(std::string_view name) { return name.substr(name.starts_with("dq") ? 2 : 1); }

// Whether it is followed by a package or a speed, and not by more digits of another chip's number: 4tlx250 is
// no 4tlx25.
bool isDeviceOf(std::string_view name, std::string_view partName) {
    // This runs before it is known whether the name fits. The minimum keeps substr from throwing
    // where the name is longer than the part: "dq3b" against "dq3b500e" leaves an empty rest, and
    // starts_with then says no.
    const std::string_view rest = partName.substr(std::min(name.size(), partName.size()));
    // A digit behind the name is refused just where the name ends in a digit too. "dq4tlx250"
    // leaves "0" behind "dq4tlx25" and is no match, while a digit behind "dq3b500e" may be a speed
    // and is accepted.
    return partName.starts_with(name) &&
           (rest.empty() || !platform::isDigit(rest.front()) || !platform::isDigit(name.back()));
}

}  // namespace

// The views point into the names of the row and copy no text. A row needs at least one name,
// because name() takes the front of this list without a test.
std::vector<std::string_view> DeviceTableType::fullNames() const {
    std::vector<std::string_view> list;
    // The step is taken after the body, so list.back() is the name just added. "dq2tp70 dk2tp70"
    // has 15 characters and gives the starts 0, 8 and 16; the last start goes past the end, so the
    // condition has to be "less than" and not "unequal".
    for (std::size_t start = 0; start < names.size(); start += list.back().size() + 1) {
        // Behind the last name find returns npos. The length is then far too large, and substr
        // cuts it to what is left.
        list.push_back(names.substr(start, names.find(' ', start) - start));
    }
    return list;
}

// In a row the numbers depend on each other: rows times columns, divided by the sites in a block,
// is the number of blocks, such as 24 * 7 / 8 = 21 for dq6tlx75t. A new row has to keep to that.
std::span<const DeviceTableType> deviceTables() { return kDevices; }

// Goes through the whole table, since a longer name may come in a later row. An empty part name
// gives null, because no name is a beginning of it.
const DeviceTableType* lookupDeviceTable(std::string_view partName) {
    const DeviceTableType* best = nullptr;
    // The length of the best name so far. It is the length of the form that was compared, full or
    // short, and the two don't mix within one call.
    std::size_t longest = 0;
    for (const DeviceTableType& device : kDevices) {
        for (const std::string_view fullName : device.fullNames()) {
            // The first letter of the part decides for the whole search. "kr2t3000cg717" is
            // compared with the short "kr2t3000" of dkr2t3000, and "dq3b500e" with full names
            // alone.
            const std::string_view name = partName.starts_with('d') ? fullName : shortForm(fullName);
            // A name has to be strictly longer to replace the best, so of equal ones the earlier
            // row stays. "dq6blx45t" fits both dq6blx45t and dq6blx45; the nine characters win
            // over the eight, whichever row comes first.
            if (name.size() <= longest || !isDeviceOf(name, partName)) continue;
            best = &device;
            longest = name.size();
        }
    }
    return best;
}

}  // namespace memmerge
