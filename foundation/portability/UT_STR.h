#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/Export.h"

// Functions on texts that end with a zero.
//
// Letters are A to Z only, and numbers read the same in every locale. A null text counts as the empty
// one unless a function says otherwise. New texts are made with new[]; the caller frees them with
// delete[]. A destination must have room for the whole result.
class DORVEL_API UT_STR {
public:
    // Characters.
    static constexpr bool IsAscii(char c) { return static_cast<unsigned char>(c) < 0x80; }
    static constexpr bool IsDigit(char c) { return c >= '0' && c <= '9'; }
    static constexpr bool IsXDigit(char c) { return IsDigit(c) || (ToUpper(c) >= 'A' && ToUpper(c) <= 'F'); }
    static constexpr bool IsAlpha(char c) { return ToUpper(c) >= 'A' && ToUpper(c) <= 'Z'; }
    static constexpr bool IsAlnum(char c) { return IsAlpha(c) || IsDigit(c); }
    static constexpr bool IsSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
    static constexpr char ToUpper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
    static constexpr char ToLower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

    // Lengths and copies. Copies answer the destination.
    static std::size_t Len(const char* text);
    static char* Dup(const char* text);  // null for null
    static char* Copy(char* destination, const char* text);
    static char* NCopy(char* destination, const char* text, std::size_t count);  // as strncpy
    static char* Cat(char* destination, const char* text);
    static char* NCat(char* destination, const char* text, std::size_t count);  // as strncat
    static void DelStrings(char** texts, int count);  // frees the texts and the array

    // Comparison: 0 when equal, negative or positive as `a` sorts before or after `b`.
    static int Compare(const char* a, const char* b);  // -1, 0 or 1
    static int _Compare(const char* a, const char* b) { return Compare(a, b); }
    static int NCompare(const char* a, const char* b, std::size_t count);
    static int ICompare(const char* a, const char* b);
    static int _ICompare(const char* a, const char* b) { return ICompare(a, b); }
    static int INCompare(const char* a, const char* b, std::size_t count);

    // Whether a pattern covers the whole text: '*' stands for any run of characters, also none, '?' for
    // any one character.
    static bool Match(const char* text, const char* pattern);
    static bool IMatch(const char* text, const char* pattern);  // without regard to case
    // As Match, and a backslash takes the special meaning from a following '\', '?' or '*'. Before any
    // other character it makes the pattern match nothing.
    static bool SimpleMatch(const char* text, const char* pattern);

    // The place of the first (RFindChar: last) occurrence, or null.
    static const char* FindChar(const char* text, char c);
    static char* FindChar(char* text, char c) { return const_cast<char*>(FindChar(static_cast<const char*>(text), c)); }
    static const char* RFindChar(const char* text, char c);
    static char* RFindChar(char* text, char c) { return const_cast<char*>(RFindChar(static_cast<const char*>(text), c)); }
    static const char* FindString(const char* text, const char* part);
    static char* FindString(char* text, const char* part) {
        return const_cast<char*>(FindString(static_cast<const char*>(text), part));
    }

    // Changes in place; each answers the text.
    static char* Upper(char* text);
    static char* Lower(char* text);
    static char* Trim(char* text);  // blanks at both ends
    static char* Reverse(char* text);
    static char* ReplaceChar(char* text, char from, char to);
    // Scrambles a text, so that it can't be read at a glance, and back. A scrambled text begins with a
    // byte from 0x80 on; Decode leaves any other text as it is.
    static char* Encode(char* text);
    static char* Decode(char* text);

    // Takes the next item off the front of `text`, after skipping control characters and blanks, and
    // copies it into `buffer`. Answers the separator that ended it, 1 when the end of the text did, and
    // 0 when there was no item.
    static int GetToken(char* text, char* buffer, const char* separators);

    // Numbers. The first group reads what stands at the front, after blanks, and answers the nearest
    // possible value when the number is too large; `end`, if not null, receives where it stopped.
    static std::int32_t AToI(const char* text) { return StrToINT32(text, nullptr, 10); }
    static std::int32_t AToL(const char* text) { return StrToINT32(text, nullptr, 10); }
    static std::int32_t AToINT32(const char* text) { return StrToINT32(text, nullptr, 10); }
    static std::int32_t StrToL(const char* text, char** end, int base) { return StrToINT32(text, end, base); }
    static std::int32_t StrToINT32(const char* text, char** end, int base);
    static std::uint64_t StrToUINT64(const char* text, char** end, int base);
    static double AToF(const char* text) { return StrToD(text, nullptr); }
    static double StrToD(const char* text, char** end);
    // True when the whole text, apart from blanks around it, is a number that fits.
    static bool StrToINT32(const char* text, int* result);
    static bool StrToD(const char* text, double& result);
    static char* IToA(char* buffer, std::int32_t value);

    // Formatting and scanning with the portable conversions.
    static int Printf(const char* format, ...);
    static int SPrintf(char* buffer, const char* format, ...);
    static int SScanf(const char* text, const char* format, ...);  // the number of values stored

    // Wide texts. Narrow ones are UTF-8; a byte that isn't becomes the character of the same value.
    static wchar_t* StrToLstr(const char* text);
    static wchar_t* StrToWstr(const char* text) { return StrToLstr(text); }
    static char* WstrToMbstr(const wchar_t* text);
    static std::size_t LLen(const wchar_t* text);
    static wchar_t* LDup(const wchar_t* text);  // null for null
    static wchar_t* LCopy(wchar_t* destination, const wchar_t* text);
    static wchar_t* LNCopy(wchar_t* destination, const wchar_t* text, std::size_t count);
    static wchar_t* LCat(wchar_t* destination, const wchar_t* text);
    static const wchar_t* LFindString(const wchar_t* text, const wchar_t* part);
};
