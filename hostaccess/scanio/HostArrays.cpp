#include "hostaccess/scanio/HostArrays.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <utility>

#include "hostaccess/common/HostFunction.h"

namespace hostaccess {
namespace {

using OwnedString = std::unique_ptr<void*, decltype(&GxHost_disposeHandle)>;

template <class Block>
void makeEmpty(Block** array) {
    if (*array) (*array)->count = 0;
}

// The count stays 0 until the caller has put something into the elements.
template <class Block>
void makeRoom(Block** array, GxHostElementType type, std::size_t count) {
    makeEmpty(array);
    require(std::in_range<std::int32_t>(count), HVSCANIO_BAD_ARGUMENT);
    auto handle = reinterpret_cast<void**>(array);
    const std::int32_t answer =
        HOST_FUNCTION(GxHost_resizeArray)(type, 1, &handle, static_cast<std::int32_t>(count));
    require(answer == 0, answer);
    require(*array, HVSCANIO_NOT_POSSIBLE);
    makeEmpty(array);
}

// With a zero byte behind its characters, which the count leaves out.
OwnedString newString(const std::string& text) {
    const auto dispose = HOST_FUNCTION(GxHost_disposeHandle);
    OwnedString owned(HOST_FUNCTION(GxHost_newHandle)(sizeof(GxHostStringBlock) + text.size() + 1), dispose);
    require(owned != nullptr, HVSCANIO_NOT_POSSIBLE);
    GxHostStringBlock& block = **reinterpret_cast<GxHostString>(owned.get());
    block.count = static_cast<std::int32_t>(text.size());
    std::memcpy(block.elements, text.c_str(), text.size() + 1);
    return owned;
}

}  // namespace

std::string textOf(GxHostString string) {
    const std::span<char> characters = elementsOf(string);
    return {characters.begin(), characters.end()};
}

std::span<std::uint32_t> resizeToZeros(GxHostWordArray array, std::uint32_t count) {
    require(array, HVSCANIO_BAD_ARGUMENT);
    makeRoom(array, GXHOST_UINT32, count);
    (*array)->count = static_cast<std::int32_t>(count);
    const std::span<std::uint32_t> words = elementsOf(array);
    std::ranges::fill(words, 0);
    return words;
}

void store(GxHostStringArray array, const std::vector<std::string>& texts) {
    if (texts.empty()) return makeEmpty(array);
    makeRoom(array, GXHOST_UINT64, texts.size());
    std::vector<OwnedString> strings;
    for (const std::string& text : texts) strings.push_back(newString(text));
    GxHostStringArrayBlock& block = **array;
    for (OwnedString& string : strings) {
        block.elements[block.count++] = reinterpret_cast<GxHostString>(string.release());
    }
}

}  // namespace hostaccess
