#pragma once

#include <cstdint>

// The numbers in which all parts of the cable layer speak, and which go into vector files and to cable
// servers.
namespace DorCommNS::TamborNS {

// What a cable is opened for. The engine knows boundary scan only.
enum MODE_TYPE : int {
    MODE_BS = 0,       // boundary scan
    MODE_SS = 1,       // serial configuration
    MODE_SM = 2,       // configuration through the wide port
    MODE_ADAPTER = 4,  // a device in the programming socket of the cable
    MODE_BS_FILE = 5,  // DorComm takes it for MODE_BS
    MODE_UNKNOWN = 9,
};

enum SUBMODE_TYPE : int { SUBMODE_UNKNOWN = 7 };

// States of the TAP controller (IEEE 1149.1).
enum TAP_STATE : int {
    STATE_TEST_LOGIC_RESET,
    STATE_RUN_TEST_IDLE,
    STATE_SELECT_DR_SCAN,
    STATE_CAPTURE_DR,
    STATE_SHIFT_DR,
    STATE_EXIT1_DR,
    STATE_PAUSE_DR,
    STATE_EXIT2_DR,
    STATE_UPDATE_DR,
    STATE_SELECT_IR_SCAN,
    STATE_CAPTURE_IR,
    STATE_SHIFT_IR,
    STATE_EXIT1_IR,
    STATE_PAUSE_IR,
    STATE_EXIT2_IR,
    STATE_UPDATE_IR,
};
inline constexpr int kTapStateCount = 16;

// The register that an end state is meant for.
enum SCAN_MODE : int { SCAN_IR = 0, SCAN_DR = 1 };

// What a write or a read of the cable interface does: their first argument.
enum : std::uint8_t {
    BS_START_DR_SCAN = 0x00,               // from Run-Test/Idle into Shift-DR, and stays there
    BS_START_DR_SCAN_WITH_TRAILER = 0x01,  // the same, with the trailer behind the bits
    BS_START_IR_SCAN = 0x10,               // the same into Shift-IR
    BS_CONTINUE_SCAN = 0x20,               // further bits of the scan
    BS_EXIT_SCAN = 0x30,                   // the last bit leaves the Shift state
    BS_EXIT_SCAN_WITH_HEADER = 0x31,       // the same, with the header in front of the bits
    BS_ATOMIC_DR_SCAN = 0x40,              // from Run-Test/Idle to Exit1-DR
    BS_ATOMIC_IR_SCAN = 0x50,              // from Run-Test/Idle to Exit1-IR
    BS_START_Fenwick_PROGRAM = 0x60,       // programs, and names what the next scan must read
    BS_ATOMIC_Fenwick_PROGRAM = 0x70,      // programs, and repeats the scan before until that reads right
    BS_START_Fenwick_VERIFY = 0x71,        // a data scan between header and trailer
    BS_ATOMIC_Fenwick_VERIFY = 0x72,       // the same, and compares
    BS_TDR_SCAN = 0x80,                    // these four set the bits behind and before those of later scans
    BS_TIR_SCAN = 0x90,
    BS_HDR_SCAN = 0xA0,
    BS_HIR_SCAN = 0xB0,
    SS_DOWNLOAD = 0xC0,     // sends the data of a serial configuration
    SM_WRITE = 0xD0,        // writes to the wide port
    SM_WRITE_BYTES = 0xD8,  // the same one by one, with a count of bytes in place of bits
    BS_READ_TDO = 0xE0,     // what the last write has captured
    SM_READ = 0xE2,         // reads from the wide port
};

// Pins of a cable. Those of serial configuration share the wires of boundary scan.
enum : int {
    CABLE_PIN_CCLK = 2,
    CABLE_PIN_DONE = 3,
    CABLE_PIN_DIN = 4,
    CABLE_PIN_PROG = 5,
    CABLE_PIN_INIT = 6,
    CABLE_PIN_RD_TDO = 9,
    CABLE_PIN_TDI = 11,
    CABLE_PIN_TCK = 12,
    CABLE_PIN_TMS = 13,
};

// Port numbers that stand for an output file, whose name is the port's name.
inline constexpr int kNewFile = -1;
inline constexpr int kAppendedFile = -2;

// Stands for a frequency in hertz: each cable has its own usual one.
inline constexpr int kDefaultSpeed = -1;

}  // namespace DorCommNS::TamborNS
