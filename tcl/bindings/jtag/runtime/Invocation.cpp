#include "tcl/bindings/jtag/runtime/Invocation.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <stdexcept>
#include <string>

#include "engine/api/PelJtag.h"

using PelRT::Pel_ByteBuffer;
using PelRT::Pel_TclArgs;

namespace bindings {
namespace {

int leastWords(WordCounts counts) { return counts.name + counts.required; }

int mostWords(WordCounts counts) {
    return counts.optional == Pel_TclArgs::kAnyNumber ? counts.optional
                                                      : leastWords(counts) + counts.optional;
}

}  // namespace

Invocation::Invocation(Tcl_Interp* interp, std::span<Tcl_Obj* const> words, const char* usage,
                       WordCounts counts)
    : Pel_TclArgs(interp, static_cast<int>(words.size()), words.data(), usage, leastWords(counts),
                  mostWords(counts)),
      interp_(interp),
      words_(words),
      counts_(counts),
      next_(counts.name) {}

bool Invocation::hasOption(std::string_view option) const {
    for (int index = leastWords(counts_); index < std::ssize(words_); ++index) {
        if (getCStrArg(index) == option) return true;
    }
    return false;
}

std::uint32_t Invocation::count(int index, std::uint32_t most) const {
    const std::uint32_t number = getUIntArg(index);
    if (number > most) refuse();
    return number;
}

Pel_ByteBuffer Invocation::bits(int index, std::uint32_t bitCount) const {
    if (bitCount == 0) return {0, 0, 0};
    const std::unique_ptr<Pel_ByteBuffer> digits(getHexBuffer(index, static_cast<int>(bitCount)));
    const std::size_t lastDigit = digits->getSize() - 2;  // before the zero byte
    return digits->hex2Bin(0, lastDigit);
}

std::vector<std::uint8_t> Invocation::bytesAndZero(int index) const {
    int length = 0;
    const unsigned char* const bytes = getByteArrayArg(index, &length);
    std::vector<std::uint8_t> copy(static_cast<std::size_t>(length) + 1);
    std::copy_n(bytes, length, copy.begin());
    return copy;
}

std::vector<std::uint8_t> Invocation::bytesAndZero(int index, std::uint32_t statedLength,
                                                   const char* complaint) const {
    std::vector<std::uint8_t> bytes = bytesAndZero(index);
    const std::int64_t length = std::ssize(bytes) - 1;
    if (std::abs(length - statedLength) <= 1) return bytes;

    const std::string message = complaint + ("Real length:" + std::to_string(length)) +
                                "  -  specified length:" + std::to_string(statedLength) + '\n';
    PelJtag_session_sendMessage(getSessionHandleArg(counts_.name), PEL_MSG_ERROR, message.c_str());
    throw std::logic_error("");
}

std::vector<std::uint32_t> Invocation::numbers(int index, int least, int most, NumberReader read,
                                               const char* elementUsage) const {
    int count = 0;
    Tcl_Obj* const* const list = getTclListArg(index, &count, least, most);
    const Pel_TclArgs reader(interp_, count, list, elementUsage, count, count);
    std::vector<std::uint32_t> values;
    for (int element = 0; element < count; ++element) values.push_back((reader.*read)(element));
    return values;
}

std::span<Tcl_Obj*> Invocation::elements(int index) const {
    int count = 0;
    Tcl_Obj** list = nullptr;
    if (Tcl_ListObjGetElements(nullptr, words_[static_cast<std::size_t>(index)], &count, &list) != TCL_OK) {
        refuse();
    }
    return {list, static_cast<std::size_t>(count)};
}

void Invocation::addResult(Tcl_Obj* value) {
    if (resultCount_ == 0) {
        result_ = hold(value);
    } else if (resultCount_ == 1) {
        result_ = hold(newList({result_.get(), value}));
    } else {
        append(result_.get(), value);
    }
    ++resultCount_;
}

void Invocation::giveResults() const {
    if (result_) Tcl_SetObjResult(interp_, result_.get());
}

}  // namespace bindings
