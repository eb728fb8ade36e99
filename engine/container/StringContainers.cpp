#include "engine/container/StringContainers.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <string_view>

const PelCstrHashMap::Texts::value_type* PelCstrHashMap::first() {
    place_ = texts_.begin();
    return entry();
}

const PelCstrHashMap::Texts::value_type* PelCstrHashMap::next() {
    if (place_) ++*place_;
    return entry();
}

const PelCstrHashMap::Texts::value_type* PelCstrHashMap::entry() {
    if (place_ == texts_.end()) place_.reset();
    return place_ ? &**place_ : nullptr;
}

namespace PelRT {
namespace {

using Bytes = std::vector<unsigned char>;

void append(Bytes& bytes, const std::string& text) {
    bytes.insert(bytes.end(), text.c_str(), text.c_str() + text.size() + 1);
}

// Takes the first text and its zero byte off the bytes.
std::string_view takeText(std::span<const unsigned char>& bytes) {
    const auto end = std::ranges::find(bytes, 0);
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()),
                                static_cast<std::size_t>(end - bytes.begin()));
    bytes = bytes.subspan(std::min(text.size() + 1, bytes.size()));
    return text;
}

}  // namespace

void PelContainer::cstrHashMapToStreamData(const PEL_CSTR_HASH_MAP* map, Bytes& bytes) {
    bytes.clear();
    if (!map || !map->container) return;
    std::size_t size = 0;
    for (const auto& [key, value] : map->container->texts()) size += key.size() + value.size() + 2;
    bytes.reserve(size);
    for (const auto& [key, value] : map->container->texts()) {
        append(bytes, key);
        append(bytes, value);
    }
}

void PelContainer::cstrVectorToStreamData(const PEL_CSTR_VECTOR* vector, Bytes& bytes) {
    bytes.clear();
    if (!vector || !vector->container) return;
    std::size_t size = 0;
    for (const std::string& text : vector->container->texts) size += text.size() + 1;
    bytes.reserve(size);
    for (const std::string& text : vector->container->texts) append(bytes, text);
}

void PelContainer::streamDataToCstrHashMap(PEL_CSTR_HASH_MAP* map, const Bytes& bytes) {
    if (!map || !map->container) return;
    PelCstrHashMap::Texts& texts = map->container->change();
    texts.clear();
    for (std::span<const unsigned char> rest = bytes; !rest.empty();) {
        std::string& value = texts[std::string(takeText(rest))];
        value = takeText(rest);
    }
}

void PelContainer::streamDataToCstrVector(PEL_CSTR_VECTOR* vector, const Bytes& bytes) {
    if (!vector || !vector->container) return;
    vector->container->texts.clear();
    for (std::span<const unsigned char> rest = bytes; !rest.empty();) {
        vector->container->texts.emplace_back(takeText(rest));
    }
}

}  // namespace PelRT
