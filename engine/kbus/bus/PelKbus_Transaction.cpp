/*
 * Guards the address range of a slave and words the error for addresses outside it.
 */
#include "engine/kbus/bus/PelKbus_Transaction.h"

#include <stdexcept>
#include <string>

#include "engine/util/Pel_NumberUtil.h"

namespace PelRT {
namespace {

std::string addressText(std::uint64_t address) {
    std::string digits;
    return address == 0 ? "0" : "0x" + Pel_NumberUtil::uLL2HexStr(address, digits);
}

}  // namespace

// The 64-bit count keeps the sum from wrapping. From 0x1FFFF one word fits, but two give 0x20001
// and throw; a count of 0 passes.
void PelKbus_Transaction::checkAddresses(std::uint32_t first, std::uint64_t count) {
    constexpr char kRule[] = ".  Kbus bus addresses must be between 0x0 - 0x1ffff.\n";
    if (first >= ADDRESS_COUNT) throw std::logic_error("Invalid address: " + addressText(first) + kRule);
    if (first + count <= ADDRESS_COUNT) return;
    throw std::logic_error("Invalid address range: " + addressText(first) + " to " +
                           addressText(first + count - 1) + kRule);
}

}  // namespace PelRT
