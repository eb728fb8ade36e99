#pragma once

#include <cstdint>

namespace DorCommNS {

// DSVF, the compact form of SVF, is a row of records: one of these bytes, then its operands. Numbers and
// values have their most significant byte first. A value has as many bytes as its bits need: those of the
// last DSDRSIZE, unless the record has a length of its own.
enum class DsvfRecord : std::uint8_t {
    DCOMPLETE = 0x00,  // ends the file
    DTDOMASK = 0x01,   // value: which bits of TDO are compared
    DSIR = 0x02,       // length (1 byte), TDI
    DSDR = 0x03,       // TDI
    DRUNTEST = 0x04,   // microseconds (4 bytes) in Run-Test/Idle after each of the following scans
    DREPEAT = 0x07,    // how often (1 byte) a scan is tried again whose TDO differs
    DSDRSIZE = 0x08,   // bits (4 bytes)
    DSDRTDO = 0x09,    // TDI, expected TDO
    DMASKSET = 0x0A,   // address mask, data mask
    DSDRSTEP = 0x0B,   // TDI, a count (1 byte), and as often the bits for the data mask's places
    DSDRB = 0x0C,      // TDI: the first piece of a scan
    DSDRC = 0x0D,      // TDI: a further one
    DSDRE = 0x0E,      // TDI: the last
    DSDRTDOB = 0x0F,   // the same three, each with its expected TDO
    DSDRTDOC = 0x10,
    DSDRTDOE = 0x11,
    DSTATE = 0x12,    // state (1 byte)
    DENDIR = 0x13,    // instruction scans end in Run-Test/Idle (0) or in Pause (1)
    DENDDR = 0x14,    // the same for data scans
    DSIR2 = 0x15,     // length (2 bytes), TDI
    DCOMMENT = 0x16,  // characters, then a zero
    DWAIT = 0x17,     // the state to wait in, the state to end in, microseconds (4 bytes)
};

// A player refuses values of more bytes.
inline constexpr std::uint64_t kLongestDsvfValue = 7000;

}  // namespace DorCommNS
