#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace board {

enum class CableKind { Usb, Serial, Tarn, Merl, Sorrel, Server };

// What a simulated download cable is, and what it does wrong on purpose.
struct CableOptions {
    CableKind kind = CableKind::Usb;
    std::uint16_t type = 5;
    std::uint8_t version = 0x04;  // its hardware type, and above five bits its revision
    std::uint8_t firstSpeedCode = 15, lastSpeedCode = 20;
    // Of its clock, at the first code. Each further one doubles it, or more.
    std::chrono::nanoseconds shortestPeriod{42};
    std::uint16_t firmwareVersion = 1;
    std::uint16_t logicVersion = 1;
    bool isDone = true;                              // the FPGA of a second-generation cable runs
    std::optional<std::uint64_t> serialNumber = {};  // else one by its place among the cables
    unsigned packetSize = 512;
    bool takesSlowNavigation = false;
    bool hasLoopbackBoard = false;  // in place of the target
    bool hasEcpRange = true;        // its parallel port
    bool hasLocalSocket = false;    // a cable server

    bool hasNoVoltage = false;
    bool echoesWrongly = false;
    bool forbidsAccess = false;
    bool hasBadCheckByte = false;
    bool repliesInSingleBytes = false;
    bool staysOld = false;  // whatever is played into its own chain
    bool isAbsent = false;  // from its parallel port
    bool fifoNeverEmpties = false;
    bool completesWrongly = false;
    bool refusesLock = false;
    bool isSilent = false;
    bool claimsAbsurdLength = false;
    // Each of these happens once, when so many more transfers have gone well.
    std::optional<std::uint64_t> unplugsAfter = {};  // and is plugged in again at once
    std::optional<std::uint64_t> refusesAfter = {};  // a server; counts requests for the wires only
    std::optional<std::uint64_t> timesOutAfter = {};
    std::optional<std::uint64_t> stallsAfter = {};      // counts requests only
    std::optional<std::uint64_t> readsShortAfter = {};  // counts reads of data only

    // Of a text such as "packets=64". Throws std::runtime_error that says what is wrong.
    void apply(std::string_view option);
};

// Of a text such as "usb,type=0004,no-voltage". Throws as above.
CableOptions parseCable(std::string_view text);

// Kinds and options, one a line.
std::string cableHelp();

// Counts a transfer against a fault; true when it is due.
bool isDue(std::optional<std::uint64_t>& fault);

}  // namespace board
