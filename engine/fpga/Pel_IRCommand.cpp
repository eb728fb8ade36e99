#include "engine/fpga/Pel_IRCommand.h"

#include <algorithm>
#include <vector>

#include "engine/api/PelJtag.h"
#include "engine/fpga/detail/FamilyTable.h"
#include "engine/fpga/detail/FpgaDevice.h"
#include "engine/fpga/detail/Pel_IRStatus.h"
#include "engine/util/Pel_Exception.h"

namespace PelRT {
namespace {

constexpr std::uint32_t kFamilyWithOwnChains = 32;

bool hasOwnUpperChains(std::uint32_t session, std::uint32_t deviceIndex) {
    return familyOf(session, FpgaDevice(session, deviceIndex).idcode()).type == kFamilyWithOwnChains;
}

}  // namespace

void Pel_IRCommand::shiftIR(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t opcode) {
    const std::uint32_t length = FpgaDevice(session, deviceIndex).irLength();
    std::vector<std::uint8_t> bits(length / 8 + sizeof opcode, 0xFF);
    for (std::size_t i = 0; i < sizeof opcode; ++i) bits[i] = static_cast<std::uint8_t>(opcode >> 8 * i);
    if (PELJTAG_FAILED(PelJtag_tap_shiftDeviceIR(session, deviceIndex, PELJTAG_SHIFT_WRITE,
                                                 PELJTAG_RUN_TEST_IDLE, nullptr, length, bits.data(),
                                                 bits.data(), nullptr, nullptr))) {
        throw Pel_AbortException();
    }
}

void Pel_IRCommand::confirm(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t opcode,
                            std::span<const std::uint8_t> answer) {
    const auto hasOnly = [&](std::uint8_t byte) {
        return std::ranges::all_of(answer, [=](std::uint8_t found) { return found == byte; });
    };
    if (hasOnly(0x00) || hasOnly(0xFF)) Pel_IRStatus(FpgaDevice(session, deviceIndex), 0).read(opcode);
}

void Pel_IRCommand::selectUserChain(std::uint32_t session, std::uint32_t deviceIndex,
                                    std::uint32_t userRegNumber) {
    constexpr std::uint32_t kChains[] = {USER1, USER2, USER3, USER4};
    constexpr std::uint32_t kOwnChains[] = {USER1, USER2, USER3_ALT, USER4_ALT};
    if (userRegNumber < 1 || userRegNumber > 4) {
        FpgaDevice(session, deviceIndex).fail("User register number not valid/ supported.");
    }
    const bool hasOwn = userRegNumber > 2 && hasOwnUpperChains(session, deviceIndex);
    shiftIR(session, deviceIndex, (hasOwn ? kOwnChains : kChains)[userRegNumber - 1]);
}

}  // namespace PelRT
