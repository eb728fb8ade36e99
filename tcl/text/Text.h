#pragma once

#include <tcl.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

// Every text on its way between Tcl and native code, where texts are UTF-8. Tcl's own differ: they have two
// surrogates of three bytes each for a character above U+FFFF, and two bytes for a zero.
namespace tcl {
namespace detail {

template <auto convert>
std::string converted(std::string_view text) {
    const Tcl_Encoding utf8 = Tcl_GetEncoding(nullptr, "utf-8");
    Tcl_DString buffer;
    convert(utf8, text.data(), static_cast<int>(text.size()), &buffer);
    std::string result(Tcl_DStringValue(&buffer), static_cast<std::size_t>(Tcl_DStringLength(&buffer)));
    Tcl_DStringFree(&buffer);
    Tcl_FreeEncoding(utf8);
    return result;
}

}  // namespace detail

inline std::string toUtf8(Tcl_Obj* value) {
    int length = 0;
    const char* const text = Tcl_GetStringFromObj(value, &length);
    return detail::converted<Tcl_UtfToExternalDString>({text, static_cast<std::size_t>(length)});
}

// For callers that want a C string: the value's own text, or `storage` where that had to be converted. Zeros
// stay as Tcl has them, for they would end the text.
inline const char* textOf(Tcl_Obj* value, std::string& storage) {
    const char* const text = Tcl_GetString(value);
    if (!std::strchr(text, '\xED') || std::strstr(text, "\xC0\x80")) return text;
    storage = toUtf8(value);
    return storage.c_str();
}
inline std::string textOf(Tcl_Obj* value) {
    std::string storage;
    return textOf(value, storage);
}
inline std::string resultOf(Tcl_Interp* interp) { return textOf(Tcl_GetObjResult(interp)); }

// A byte that is no UTF-8 becomes the character of the same value.
inline std::string fromUtf8(std::string_view text) {
    const bool isPlain = std::ranges::all_of(text, [](char byte) { return byte > '\0'; });
    return isPlain ? std::string(text) : detail::converted<Tcl_ExternalToUtfDString>(text);
}
inline Tcl_Obj* newText(std::string_view text) {
    const std::string spelled = fromUtf8(text);
    return Tcl_NewStringObj(spelled.data(), static_cast<int>(spelled.size()));
}

}  // namespace tcl
