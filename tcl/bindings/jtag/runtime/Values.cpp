/*
 * Makes Tcl values from text, numbers, sessions and bit vectors, and writes a map into a Tcl
 * array. Text goes through tcl::newText() or tcl::fromUtf8() on its way, while the digits of a bit
 * vector go straight into the value.
 */
#include "tcl/bindings/jtag/runtime/Values.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>
#include <string>

#include "engine/container/StringContainers.h"
#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"
#include "tcl/text/Text.h"

Tcl_Obj* Tcl_NewULongLongObj(unsigned long long value) { return bindings::newText(std::to_string(value)); }

void Tcl_HashMap2TclArray(Tcl_Interp* interp, const char* arrayName, PEL_CSTR_HASH_MAP* map,
                          bool clearFirst) {
    const std::string array = tcl::fromUtf8(arrayName);
    if (clearFirst) Tcl_UnsetVar2(interp, array.c_str(), nullptr, 0);
    if (!map || !map->container) return;
    for (const auto& [key, value] : map->container->texts()) {
        // On a failure the elements set so far stay in the array.
        if (!Tcl_SetVar2Ex(interp, array.c_str(), tcl::fromUtf8(key).c_str(), bindings::newText(value),
                           TCL_LEAVE_ERR_MSG)) {
            throw std::logic_error(tcl::resultOf(interp));
        }
    }
}

namespace bindings {

Tcl_Obj* newText(std::string_view text) { return tcl::newText(text); }

Tcl_Obj* newTextIn(const char* buffer, std::size_t size) {
    // Without a zero byte find() returns npos, the largest size, and the minimum is `size`.
    return newText({buffer, std::min(size, std::string_view(buffer, size).find('\0'))});
}

// A handle from 2^31 on is written as a negative number.
Tcl_Obj* newSession(std::uint32_t handle) {
    return newText(PelTcl_Globals::HANDLE_PREFIX + std::to_string(static_cast<std::int32_t>(handle)));
}

Tcl_Obj* newHexNumber(std::uint32_t number, int leastDigits) {
    // Not Tcl_ObjPrintf, which takes the number for a signed one and widens it to 64 bits.
    char digits[2 * sizeof number + 1];
    std::snprintf(digits, sizeof digits, "%0*X", leastDigits, number);
    return newText(digits);
}

// Written straight into the value: a long vector needs no second buffer for its digits.
Tcl_Obj* newBits(PelRT::Pel_ByteBuffer& bits, std::size_t bitCount) {
    constexpr std::size_t kBitsInDigit = 4;
    Tcl_Obj* const value = Tcl_NewObj();
    if (bitCount == 0) return value;
    // For 12 bits in two bytes this is 4: the bytes give four digits, and the first, a cleared
    // zero, is dropped. For 13 bits it is 3, and all four digits stay. More than 7 would leave
    // further zeros in front, since only one digit is ever dropped.
    const std::size_t unusedBits = 8 * bits.getSize() - bitCount;
    bits.setBits(bitCount, unusedBits, 0);
    Tcl_SetObjLength(value, static_cast<int>(2 * bits.getSize()));
    bits.bin2HexString(0, value->bytes);
    if (unusedBits >= kBitsInDigit) {
        std::shift_left(value->bytes, value->bytes + value->length, 1);
        Tcl_SetObjLength(value, value->length - 1);
    }
    return value;
}

}  // namespace bindings
