#pragma once

// The forms of a bit file.
enum BS_BITFORMAT {
    BS_UNKNOWN = 0,
    BS_NEO = 1,   // the older binary form, which names its architecture and the size of its map
    BS_RBT = 2,   // text: a header, then '0' and '1'
    BS_3K = 3,    // binary with fields of fixed sizes, for at most 8159 bytes
    BS_4K = 4,    // binary with tagged fields: the usual ".bit"
    BS_1532 = 5,  // IEEE 1532 data; written only
    BS_BIN = 6,   // nothing but the configuration; written only
};

// Families that are configured in the same way.
enum FAMILY {
    FAMILY_UNKNOWN = 0,
    // A preamble with a length count, then the frames.
    FAMILY_DQ2000 = 1,
    FAMILY_DQ3000 = 2,
    FAMILY_DQ4000 = 3,
    FAMILY_DQ47 = 4,
    FAMILY_DQ5200 = 5,
    FAMILY_DQ6200 = 6,
    // A synchronisation word, then packets.
    FAMILY_TORNEL = 7,
    FAMILY_TORNEL2 = 8,
    FAMILY_TORNEL4 = 9,
    FAMILY_BRISCA3E = 10,
    FAMILY_TORNEL5 = 11,
    FAMILY_BRISCA3A = 12,
    FAMILY_TORNEL6 = 13,
    FAMILY_BRISCA6 = 14,
};

constexpr bool usesPackets(FAMILY family) { return family >= FAMILY_TORNEL; }

enum VOLTS {
    VOLTS_UNKNOWN = 0,
    VOLTS_5_0 = 1,
    VOLTS_3_3 = 2,
    VOLTS_2_5 = 3,
    VOLTS_1_8 = 4,
    VOLTS_1_5 = 5,
    VOLTS_1_2 = 6,
    VOLTS_1_0 = 7,
};

// How devices that share a PROM are wired.
enum BS_CHAINTYPE { BS_CHAIN_PLAIN = 0, BS_CHAIN_BPI_SERIAL = 1, BS_CHAIN_BPI_PARALLEL = 2 };

// The value is the number of bytes in a word.
enum BS_DATAWIDTH { BS_WIDTH_SERIAL = 0, BS_WIDTH_8 = 1, BS_WIDTH_16 = 2, BS_WIDTH_32 = 4 };
