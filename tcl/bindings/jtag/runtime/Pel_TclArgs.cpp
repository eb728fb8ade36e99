#include "tcl/bindings/jtag/runtime/Pel_TclArgs.h"

#include <algorithm>
#include <charconv>
#include <memory>
#include <stdexcept>
#include <string>

#include "engine/container/StringContainers.h"
#include "platform/bytes/HexDigits.h"
#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"
#include "tcl/bindings/jtag/runtime/Values.h"
#include "tcl/text/Text.h"

namespace PelRT {
namespace {

[[noreturn]] void refuseWith(const char* usage) { throw std::logic_error(std::string("Usage: ") + usage); }

std::span<Tcl_Obj*> elementsOf(Tcl_Obj* list) {
    int count = 0;
    Tcl_Obj** elements = nullptr;
    if (Tcl_ListObjGetElements(nullptr, list, &count, &elements) != TCL_OK) return {};
    return {elements, static_cast<std::size_t>(count)};
}

}  // namespace

Pel_TclArgs::Pel_TclArgs(Tcl_Interp* interp, int objc, Tcl_Obj* const objv[], const char* usage, int minArgs,
                         int maxArgs)
    : interp_(interp), words_(objv, static_cast<std::size_t>(objc)), usage_(usage) {
    if (objc >= minArgs && objc <= maxArgs) return;
    Tcl_WrongNumArgs(interp, 0, objv, usage);
    throw std::logic_error(tcl::resultOf(interp));
}

void Pel_TclArgs::refuse() const { refuseWith(usage_); }

Tcl_Obj* Pel_TclArgs::word(int index) const {
    if (index < 0 || index >= std::ssize(words_)) refuse();
    return words_[static_cast<std::size_t>(index)];
}

std::string_view Pel_TclArgs::text(int index) const {
    int length = 0;
    const char* const characters = Tcl_GetStringFromObj(word(index), &length);
    return {characters, static_cast<std::size_t>(length)};
}

std::uint32_t Pel_TclArgs::getSessionHandleArg(int index) const {
    const std::string_view prefix = PelTcl_Globals::HANDLE_PREFIX;
    const std::string_view name = text(index);
    if (!name.starts_with(prefix)) refuse();
    std::int32_t handle = 0;  // also for a number too large, which must not wrap round to another session
    std::from_chars(name.data() + prefix.size(), name.data() + name.size(), handle);
    return static_cast<std::uint32_t>(handle);
}

char* Pel_TclArgs::getCStrArg(int index) const {
    std::string converted;
    const char* const text = tcl::textOf(word(index), converted);
    return const_cast<char*>(converted.empty() ? text : texts_.emplace_back(std::move(converted)).c_str());
}

unsigned char* Pel_TclArgs::getByteArrayArg(int index, int* length) const {
    return Tcl_GetByteArrayFromObj(word(index), length);
}

Tcl_Obj** Pel_TclArgs::getTclListArg(int index, int count) const {
    return getTclListArg(index, nullptr, count, count);
}

Tcl_Obj** Pel_TclArgs::getTclListArg(int index, int* count, int minCount, int maxCount) const {
    const std::span<Tcl_Obj*> elements = elementsOf(word(index));
    if (std::ssize(elements) < minCount || std::ssize(elements) > maxCount) refuse();
    if (count) *count = static_cast<int>(elements.size());
    return elements.data();
}

std::uint32_t Pel_TclArgs::hexDigit(char digit) const {
    const std::uint8_t value = platform::valueOfHexDigit(digit);
    if (value == platform::kNoHexDigit) refuse();
    return value;
}

std::uint32_t Pel_TclArgs::hexStringToUInt(const char* text) const {
    std::string_view digits = text;
    if (digits.starts_with("0x") || digits.starts_with("0X")) digits.remove_prefix(2);
    std::uint32_t value = 0;
    for (const char digit : digits) value = value * 16 + hexDigit(digit);
    return value;
}

std::uint32_t Pel_TclArgs::getHexUIntArg(int index) const { return hexStringToUInt(getCStrArg(index)); }

Pel_ByteBuffer* Pel_TclArgs::getHexBuffer(int index, int bitCount) const {
    if (bitCount < 0) refuse();
    const std::size_t wanted = 2 * bindings::bytesFor(static_cast<std::size_t>(bitCount));
    std::string_view digits = text(index);
    if (digits.size() > wanted) digits.remove_prefix(digits.size() - wanted);
    for (const char digit : digits) hexDigit(digit);

    const bool isNegative = !digits.empty() && hexDigit(digits.front()) >= 8;
    auto buffer = std::make_unique<Pel_ByteBuffer>(wanted + 1, 0, 0);
    std::ranges::copy(digits, std::fill_n(buffer->ptr(), wanted - digits.size(), isNegative ? 'F' : '0'));
    return buffer.release();
}

std::string_view Pel_TclArgs::decimalText(int index, std::string_view otherCharacters) const {
    const std::string_view characters = text(index);
    for (const char character : characters) {
        const bool isDigit = character >= '0' && character <= '9';
        if (!isDigit && otherCharacters.find(character) == std::string_view::npos) refuse();
    }
    return characters;
}

template <class Number>
Number Pel_TclArgs::leadingNumber(std::string_view text) const {
    Number number = 0;
    const auto reading = std::from_chars(text.data(), text.data() + text.size(), number);
    if (reading.ec == std::errc::result_out_of_range) refuse();
    return number;
}

std::int32_t Pel_TclArgs::getIntArg(int index) const {
    return leadingNumber<std::int32_t>(decimalText(index, "-"));
}

std::uint32_t Pel_TclArgs::getUIntArg(int index) const {
    return leadingNumber<std::uint32_t>(decimalText(index));
}

double Pel_TclArgs::getDoubleArg(int index) const { return leadingNumber<double>(decimalText(index, ".")); }

std::uint64_t Pel_TclArgs::getULongLongArg(int index) const {
    std::uint64_t value = 0;
    for (const char digit : decimalText(index)) value = value * 10 + static_cast<unsigned>(digit - '0');
    return value;
}

void Pel_TclArgs::getTclArrayArg(int index, PEL_CSTR_HASH_MAP* map) const {
    using namespace bindings;
    Tcl_Obj* const name = word(index);
    // A list, not a script: nothing in the name is run.
    const HeldValue command = hold(newList({newText("::array"), newText("get"), name}));
    const int outcome = Tcl_EvalObjEx(interp_, command.get(), TCL_EVAL_DIRECT);
    const HeldValue result = hold(Tcl_GetObjResult(interp_));
    Tcl_ResetResult(interp_);
    if (outcome != TCL_OK) refuse();

    std::span<Tcl_Obj*> rest = elementsOf(result.get());
    for (; rest.size() >= 2; rest = rest.subspan(2)) {
        if (map && map->container) map->container->change()[tcl::textOf(rest[0])] = tcl::textOf(rest[1]);
    }
    if (!rest.empty()) refuseWith("A Tcl Array is required with atleast one value.");
}

}  // namespace PelRT
