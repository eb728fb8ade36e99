#pragma once

#include <cstdint>
#include <span>

#include "platform/Export.h"

namespace PelRT {

// Loads instructions into the instruction register of one FPGA of a chain; the other devices get BYPASS and
// the TAP comes to rest in Run-Test/Idle. What fails throws Pel_AbortException after the session has been
// told why.
class DORVEL_API Pel_IRCommand {
public:
    // Opcodes for shiftIR(): the lowest six bits are the code of the instruction, and the ones above fill
    // registers of any length.
    static constexpr std::uint32_t BYPASS = 0xFFFFFFFF;
    static constexpr std::uint32_t CFG_IN = 0xFFFFFFC5;   // configuration packets in
    static constexpr std::uint32_t CFG_OUT = 0xFFFFFFC4;  // what they asked for
    static constexpr std::uint32_t IDCODE = 0xFFFFFFC9;
    static constexpr std::uint32_t USERCODE = 0xFFFFFFC8;
    static constexpr std::uint32_t USER1 = 0xFFFFFFC2;
    static constexpr std::uint32_t USER2 = 0xFFFFFFC3;
    static constexpr std::uint32_t USER3 = 0xFFFFFFE2;
    static constexpr std::uint32_t USER4 = 0xFFFFFFE3;
    static constexpr std::uint32_t USER3_ALT = 0xFFFFFFDA;  // Brisca6
    static constexpr std::uint32_t USER4_ALT = 0xFFFFFFDB;
    static constexpr std::uint32_t JSTART = 0xFFFFFFCC;
    static constexpr std::uint32_t JSHUTDOWN = 0xFFFFFFCD;
    static constexpr std::uint32_t JPROGRAM = 0xFFFFFFCB;  // clears the configuration
    static constexpr std::uint32_t JPROG_B = JPROGRAM;
    static constexpr std::uint32_t MONITOR_DRP = 0xFFFFFFF7;
    static constexpr std::uint32_t ISC_DISABLE = 0xFFFFFFD6;
    static constexpr std::uint32_t ISC_NOOP = 0xFFFFFFD4;

    static void shiftIR(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t opcode);
    // Loads an instruction as shiftIR() does, and fails when nobody drives the line: what the registers
    // capture has ones and zeros. With an answer that has both nothing happens.
    static void confirm(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t opcode,
                        std::span<const std::uint8_t> answer = {});
    // Loads the instruction that connects the data register to a user scan chain of the device, 1 to 4.
    static void selectUserChain(std::uint32_t session, std::uint32_t deviceIndex,
                                std::uint32_t userRegNumber);
};

}  // namespace PelRT
