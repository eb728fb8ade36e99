#pragma once

#include <cstdint>

// The command bytes of the cables that have a controller of their own.
namespace DorCommNS::Jtp {

enum Command : std::uint8_t {
    kNop = 0x00,  // with an argument it writes the cable's register
    kPowerOff = 0x10,
    kWideportOff = 0x14,
    kPowerOn = 0x18,
    kWideportOn = 0x1C,
    kLoopback = 0x20,
    kSetClock = 0x28,
    kWriteLine = 0x30,
    kWriteWideportLine = 0x34,
    kReadLine = 0x38,
    kReadWideportLine = 0x3C,
    kGetVersion = 0x40,
    kGetSerialNumber = 0x42,
    kGetStatus = 0x48,
    kReadRegister = 0x50,
    kSelectJtagPort = 0x52,
    kReadIdentity = 0x54,
    kUpdateStream = 0x56,
    kUpdateStreamWithCapture = 0x58,
    kReadWordOption = 0x60,
    kWriteWordOption = 0x62,
    kWriteControlWord = 0x64,
    kReadSystemStatus = 0x66,
    kNavigate = 0x68,
    kTimeWait = 0x70,
    kClockRepeat = 0x78,
    kShiftRead = 0x84,
    kShiftWrite = 0x88,
    kShiftReadWrite = 0x98,
    kRenumerate = 0xA0,
    kStream = 0xA6,
    kWideportWrite = 0xC8,
    kEnterLoader = 0xD0,
    kWideportRead = 0xD4,
};

// Bits that vary a command.
enum Modifier : std::uint8_t {
    kCompletion = 1,  // the cable answers with the command byte when it is done
    kLast = 2,        // TMS rises with the last clock
    kLongCount = 4,   // of two bytes
};

// The forms with a completion byte of kPowerOff, kPowerOn, kReadLine and kWriteLine, which don't follow the
// rule of kCompletion.
inline constexpr std::uint8_t kPowerOffConfirmed = 0x21, kPowerOnConfirmed = 0x29;
inline constexpr std::uint8_t kReadLineConfirmed = 0x41, kWriteLineConfirmed = 0x49;

// What a shift does with TDI and TDO.
enum ShiftType : int { kWrite = 1, kReadWrite = 2, kRead = 3 };

enum ShiftMode : int {
    kJtag = 1,
    kSerial = 2,  // every piece ends as the last one does
    kWideport = 3,
};

}  // namespace DorCommNS::Jtp
