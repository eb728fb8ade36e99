#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/portstd/Letters.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/portstd/Port_Scanf.h"
#include "platform/Export.h"

// Functions on texts that end with a zero.
//
// Letters are A to Z only, and numbers read the same in every locale. 8-bit texts are UTF-8. A null
// text counts as the empty one. New texts are made with new[] and freed by the caller with delete[];
// they are null for a null text. A destination must have room for the whole result.
class DORVEL_API UT_STR {
public:
    static constexpr bool IsAscii(char c) { return static_cast<unsigned char>(c) < 0x80; }
    static constexpr bool IsDigit(char c) { return Port::isDigit(c); }
    static constexpr bool IsXDigit(char c) { return IsDigit(c) || (ToUpper(c) >= 'A' && ToUpper(c) <= 'F'); }
    static constexpr bool IsAlpha(char c) { return ToUpper(c) >= 'A' && ToUpper(c) <= 'Z'; }
    static constexpr bool IsAlnum(char c) { return IsAlpha(c) || IsDigit(c); }
    static constexpr bool IsSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
    static constexpr char ToUpper(char c) { return Port::upper(c); }

    static std::size_t Len(const char* text);
    static char* Dup(const char* text);
    static void DelStrings(char** texts, int count);  // frees the texts and their array
    // These four answer the destination. NCopy and NCat take at most `count` characters; NCopy fills up with
    // zeros and ends the text only if there is room, as strncpy does.
    static char* Copy(char* destination, const char* text);
    static char* NCopy(char* destination, const char* text, std::size_t count);
    static char* Cat(char* destination, const char* text);
    static char* NCat(char* destination, const char* text, std::size_t count);

    // These answer 0 when the texts are equal, and a negative or positive number as `a` sorts before or after
    // `b`. From Compare and NCompare that is always -1 or 1.
    static int Compare(const char* a, const char* b);
    static int _Compare(const char* a, const char* b) { return Compare(a, b); }
    static int NCompare(const char* a, const char* b, std::size_t count);
    static int ICompare(const char* a, const char* b);  // without regard to case
    static int _ICompare(const char* a, const char* b) { return ICompare(a, b); }
    static int INCompare(const char* a, const char* b, std::size_t count);

    // Whether the pattern covers the whole text: '*' stands for any run of characters, also none, '?'
    // for any one character.
    static bool Match(const char* text, const char* pattern);
    // Compares without regard to case. A pattern with more than ten '*' matches nothing.
    static bool IMatch(const char* text, const char* pattern);
    // A backslash takes the meaning from a following '*', '?' or '\'; before any other character it
    // makes the pattern match nothing.
    static bool SimpleMatch(const char* text, const char* pattern);

    // The first occurrence (RFindChar: the last one), or null when there is none.
    static const char* FindChar(const char* text, char c);
    static const char* RFindChar(const char* text, char c);
    static const char* FindString(const char* text, const char* part);
    static char* FindChar(char* text, char c) {
        return const_cast<char*>(FindChar(const_cast<const char*>(text), c));
    }
    static char* RFindChar(char* text, char c) {
        return const_cast<char*>(RFindChar(const_cast<const char*>(text), c));
    }
    static char* FindString(char* text, const char* part) {
        return const_cast<char*>(FindString(const_cast<const char*>(text), part));
    }

    // These change the text itself and answer it.
    static char* Upper(char* text);
    static char* Lower(char* text);
    static char* Trim(char* text);  // removes blanks at both ends
    static char* Reverse(char* text);
    static char* ReplaceChar(char* text, char from, char to);
    // Encode hides a text from a casual look into a file, and Decode shows it again. Encode leaves hidden
    // texts alone, Decode all others.
    static char* Encode(char* text);
    static char* Decode(char* text);

    // Moves the next item from the front of `text` into `buffer`, after skipping blanks and control
    // characters. The answer is the separator that ended the item, 1 when the end of the text did, or 0 when
    // there was no item.
    static int GetToken(char* text, char* buffer, const char* separators);

    // The number at the front of a text, after blanks; 0 when there is none, and the nearest possible
    // value when it is too large. `end`, if not null, receives where the number ended.
    static std::int32_t StrToINT32(const char* text, char** end, int base);
    static std::int32_t StrToL(const char* text, char** end, int base) { return StrToINT32(text, end, base); }
    static std::uint64_t StrToUINT64(const char* text, char** end, int base);
    static double StrToD(const char* text, char** end);
    static std::int32_t AToI(const char* text) { return StrToINT32(text, nullptr, 10); }
    static std::int32_t AToL(const char* text) { return AToI(text); }
    static std::int32_t AToINT32(const char* text) { return AToI(text); }
    static double AToF(const char* text) { return StrToD(text, nullptr); }
    // These read a text that is a decimal number as a whole, but for blanks around it. When it isn't, or the
    // number doesn't fit, the answer is false and the result stays as it was.
    static bool StrToINT32(const char* text, int* result);
    static bool StrToD(const char* text, double& result);
    static char* IToA(char* buffer, std::int32_t value);

    // Printing and scanning with the portable conversions (Port_Printf.h, Port_Scanf.h).
    static int Printf(const char* format, auto... values) { return Port::printf(format, values...); }
    static int SPrintf(char* buffer, const char* format, auto... values) {
        return Port::sprintf(buffer, format, values...);
    }
    static int SScanf(const char* text, const char* format, auto*... places) {
        return Port::sscanf(text, format, places...);
    }

    // These turn 8-bit texts into new wide ones, and back. A byte that is no UTF-8 becomes the character of
    // the same value.
    static wchar_t* StrToLstr(const char* text);
    static wchar_t* StrToWstr(const char* text) { return StrToLstr(text); }
    static char* WstrToMbstr(const wchar_t* text);

    // These do for wide texts what the functions without the L do for 8-bit ones.
    static std::size_t LLen(const wchar_t* text);
    static wchar_t* LDup(const wchar_t* text);
    static wchar_t* LCopy(wchar_t* destination, const wchar_t* text);
    static wchar_t* LNCopy(wchar_t* destination, const wchar_t* text, std::size_t count);
    static wchar_t* LCat(wchar_t* destination, const wchar_t* text);
    static const wchar_t* LFindString(const wchar_t* text, const wchar_t* part);
};
