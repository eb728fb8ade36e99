#pragma once

#include <tcl.h>

#include <cstdint>
#include <limits>
#include <list>
#include <span>
#include <string>
#include <string_view>

#include "engine/api/PelContainer.h"
#include "engine/util/Pel_ByteBuffer.h"
#include "platform/Export.h"

namespace PelRT {

// Reads the words of one call of a Tcl command, or the elements of a list; the command's name has the index
// 0. Whatever it refuses, a missing word included, throws std::logic_error with "Usage: " and the usage text.
// It owns neither the words nor that text.
class DORVEL_API Pel_TclArgs {
public:
    static constexpr int kAnyNumber = std::numeric_limits<int>::max();

    // Throws std::logic_error with Tcl's "wrong # args" unless there are `minArgs` to `maxArgs` words.
    Pel_TclArgs(Tcl_Interp* interp, int objc, Tcl_Obj* const objv[], const char* usage, int minArgs,
                int maxArgs);

    // Reads a session, such as "PelHandle65536". Without a number behind the prefix it is 0, which no session
    // has.
    std::uint32_t getSessionHandleArg(int index) const;

    // The word as text, valid as long as the word and this object.
    char* getCStrArg(int index) const;

    // These three point into the word, and are valid only until somebody reads it as another kind of value,
    // as any script may. A word that is no list counts as one without elements. `count` may be null.
    unsigned char* getByteArrayArg(int index, int* length) const;
    Tcl_Obj** getTclListArg(int index, int count) const;
    Tcl_Obj** getTclListArg(int index, int* count, int minCount, int maxCount) const;

    // Reads a hexadecimal number, with or without "0x"; of a longer one the last eight digits count.
    std::uint32_t getHexUIntArg(int index) const;

    // The hexadecimal digits of a bit vector, two for each of its bytes, and a zero byte. Of a longer word
    // the last digits are taken. A shorter one is filled up in front: with 'F' when its first digit is 8 or
    // more, else with '0'. The caller deletes the buffer.
    [[nodiscard]] Pel_ByteBuffer* getHexBuffer(int index, int bitCount) const;

    // These read decimal digits, the first also a '-' and the third a '.', but no blanks. The empty word is
    // 0, and a number ends where it stops making sense: "1-2" is 1. The first two refuse what doesn't fit 32
    // bits; the last one counts modulo 2^64.
    std::int32_t getIntArg(int index) const;
    std::uint32_t getUIntArg(int index) const;
    double getDoubleArg(int index) const;
    std::uint64_t getULongLongArg(int index) const;

    // Adds the elements of the array that the word names to the map; none when there is no such array. Leaves
    // the interpreter's result empty.
    void getTclArrayArg(int index, PEL_CSTR_HASH_MAP* map) const;

    // Throws as for a word that doesn't fit, for callers with further demands on one.
    [[noreturn]] void refuse() const;

private:
    Tcl_Obj* word(int index) const;
    std::string_view text(int index) const;
    std::string_view decimalText(int index, std::string_view otherCharacters = {}) const;
    template <class Number>
    Number leadingNumber(std::string_view text) const;
    std::uint32_t hexDigit(char digit) const;
    std::uint32_t hexStringToUInt(const char* text) const;

    Tcl_Interp* interp_;
    std::span<Tcl_Obj* const> words_;
    const char* usage_;
    mutable std::list<std::string> texts_;  // of words whose text isn't UTF-8 inside Tcl
};

}  // namespace PelRT
