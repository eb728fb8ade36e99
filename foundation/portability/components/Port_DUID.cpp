/*
 * Turns ids into text and, in strict mode, refuses texts that don't come back the same from their
 * id.
 */
#include "foundation/portability/components/Port_DUID.h"

#include <array>
#include <atomic>
#include <cstdio>
#include <stdexcept>
#include <string>

namespace Port {
namespace {

std::atomic<bool> isStrict = false;

}  // namespace

StringBase<char> DUID::GetText() const {
    // 32 digits, 4 hyphens, 2 braces and the final null make 39.
    std::array<char, 39> text;
    const auto part = [](std::uint64_t word, int shift, std::uint64_t mask) {
        return static_cast<unsigned>(word >> shift & mask);
    };
    std::snprintf(text.data(), text.size(), "{%08X-%04X-%04X-%04X-%04X%08X}", part(high, 32, 0xFFFFFFFF),
                  part(high, 16, 0xFFFF), part(high, 0, 0xFFFF), part(low, 48, 0xFFFF), part(low, 32, 0xFFFF),
                  part(low, 0, 0xFFFFFFFF));
    return text.data();
}

void DUID::setStrict(bool strict) { isStrict = strict; }

void DUID::checkIfStrict(std::string_view text) const {
    // Compares the text with what its id prints: "{7EC083A0}" gives
    // {00000000-0000-0000-0000-00007EC083A0} and is refused.
    if (isStrict && GetText().Compare(text, StringCompare::IgnoreCase) != 0) {
        throw std::invalid_argument("\"" + std::string(text) + "\" is no component id.");
    }
}

}  // namespace Port
