#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/api/PelCore.h"
#include "engine/util/Pel_ByteBuffer.h"
#include "platform/Export.h"

namespace PelRT {

// The road to the debug cores of a device, through the hub on one of its user scan chains. The session has
// the lock of its target. What fails throws Pel_AbortException after the session has been told why.
class DORVEL_API Pel_CoreComm {
public:
    Pel_CoreComm() = delete;

    // The command to which every core answers with its status word, and the greatest length of that word.
    static constexpr std::uint32_t CORE_STATUS_COMMAND = 0;
    static constexpr std::uint32_t CORE_STATUS_WORD_BITLEN = 1232;
    // The number by which the hub itself is addressed among the cores, and the length of its status word.
    static constexpr std::uint32_t QUORL_CORE_INDEX = 15;
    static constexpr std::uint32_t QUORL_STATUS_WORD_BITLEN = 64;

    // The number of bytes that so many bits of data take. Refuses more than 2^27 bits.
    static std::size_t dataSize(std::uint32_t session, std::uint32_t bitCount);

    // Sends a command, 0 to 63, with the bits in `data`, and zeros where it is shorter. A read leaves the
    // answer there, in exactly as many bytes as it takes; a write leaves nothing of use. `progress` may be
    // null. A read fails when the line from the board is stuck at one; stuck at zero, only that of a status
    // word does, for other registers may hold zeros.
    static void command(std::uint32_t session, const PEL_CORE_REF& core, std::uint32_t command, bool isRead,
                        Pel_ByteBuffer& data, std::uint32_t bitCount, PelJtagProgressFunc progress);

    // Reads the first `bitCount` bits of a core's status word. `info`, which may be null, receives what they
    // tell; what lies behind them is 0 there.
    static void getCoreStatus(std::uint32_t session, const PEL_CORE_REF& core, PEL_CORE_INFO* info,
                              Pel_ByteBuffer& status, std::uint32_t bitCount);

    static void getQuorlStatus(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t userChain,
                               Pel_ByteBuffer& status);
    // Whether the status word is that of a hub.
    static bool isValidQuorlCore(Pel_ByteBuffer& status);
    // The number of cores behind the hub; 0 where no hub answers.
    static std::uint32_t getCoreCount(std::uint32_t session, std::uint32_t deviceIndex,
                                      std::uint32_t userChain);

    // Runs the commands of a text, see PelCore_runCoreCommandSequence.
    static void commandSequence(std::uint32_t session, const char* text, unsigned char* readData,
                                std::uint32_t readDataBits, PelJtagProgressFunc progress);

    // Whether the device is a configuration controller.
    static bool isCardmateDevice(std::uint32_t session, std::uint32_t deviceIndex);
};

}  // namespace PelRT
