#include "engine/api/PelContainer.h"

#include <exception>
#include <memory>
#include <string>
#include <utility>

#include "engine/container/StringContainers.h"

namespace {

// What there is no memory for is not done, and answered with nothing.
template <class Work>
auto unlessMemoryEnds(Work work) -> decltype(work()) {
    try {
        return work();
    } catch (const std::exception&) {
        return decltype(work())();
    }
}

// A copy, since the text may lie in the very container that is about to change.
std::string copyOf(const char* text) { return text ? text : ""; }

void give(const PelCstrHashMap::Texts::value_type* entry, const char** key, const char** value) {
    *key = entry ? entry->first.c_str() : nullptr;
    *value = entry ? entry->second.c_str() : nullptr;
}

}  // namespace

PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_new() {
    return unlessMemoryEnds([] { return PEL_CSTR_HASH_MAP{new PelCstrHashMap}; });
}

void PelContainer_hashmapCStr_delete(PEL_CSTR_HASH_MAP map) { delete map.container; }

PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_copyConstructor(PEL_CSTR_HASH_MAP map) {
    if (!map.container) return {};
    return unlessMemoryEnds([&] {
        auto copy = std::make_unique<PelCstrHashMap>();
        copy->change() = map.container->texts();
        return PEL_CSTR_HASH_MAP{copy.release()};
    });
}

PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_copyAssign(PEL_CSTR_HASH_MAP destination,
                                                      PEL_CSTR_HASH_MAP source) {
    if (!destination.container || !source.container) return {};
    if (destination.container == source.container) return destination;
    PelContainer_hashmapCStr_delete(destination);
    return PelContainer_hashmapCStr_copyConstructor(source);
}

void PelContainer_hashmapCStr_clear(PEL_CSTR_HASH_MAP map) {
    if (map.container) map.container->change().clear();
}

std::uint32_t PelContainer_hashmapCStr_size(PEL_CSTR_HASH_MAP map) {
    return map.container ? static_cast<std::uint32_t>(map.container->texts().size()) : 0;
}

const char* PelContainer_hashmapCStr_getCStr(PEL_CSTR_HASH_MAP map, const char* key) {
    if (!map.container || !key) return nullptr;
    return unlessMemoryEnds([&] {
        const auto entry = map.container->texts().find(key);
        return entry == map.container->texts().end() ? nullptr : entry->second.c_str();
    });
}

void PelContainer_hashmapCStr_setCStr(PEL_CSTR_HASH_MAP map, const char* key, const char* value) {
    if (!map.container || !key || !value) return;
    unlessMemoryEnds([&] { map.container->change().insert_or_assign(key, copyOf(value)); });
}

void PelContainer_hashmapCStr_erase(PEL_CSTR_HASH_MAP map, const char* key) {
    if (!map.container || !key) return;
    unlessMemoryEnds([&] { map.container->change().erase(key); });
}

void PelContainer_hashmapCStr_getFirstPair(PEL_CSTR_HASH_MAP map, const char** key, const char** value) {
    if (map.container && key && value) give(map.container->first(), key, value);
}

void PelContainer_hashmapCStr_getNextPair(PEL_CSTR_HASH_MAP map, const char** key, const char** value) {
    if (map.container && key && value) give(map.container->next(), key, value);
}

PEL_CSTR_VECTOR PelContainer_vectorCStr_new() {
    return unlessMemoryEnds([] { return PEL_CSTR_VECTOR{new PelCstrVector}; });
}

void PelContainer_vectorCStr_delete(PEL_CSTR_VECTOR vector) { delete vector.container; }

PEL_CSTR_VECTOR PelContainer_vectorCStr_copyConstructor(PEL_CSTR_VECTOR vector) {
    if (!vector.container) return {};
    return unlessMemoryEnds([&] { return PEL_CSTR_VECTOR{new PelCstrVector(*vector.container)}; });
}

PEL_CSTR_VECTOR PelContainer_vectorCStr_copyAssign(PEL_CSTR_VECTOR destination, PEL_CSTR_VECTOR source) {
    if (!destination.container || !source.container) return {};
    if (destination.container == source.container) return destination;
    PelContainer_vectorCStr_delete(destination);
    return PelContainer_vectorCStr_copyConstructor(source);
}

void PelContainer_vectorCStr_clear(PEL_CSTR_VECTOR vector) {
    if (vector.container) vector.container->texts.clear();
}

std::uint32_t PelContainer_vectorCStr_size(PEL_CSTR_VECTOR vector) {
    return vector.container ? static_cast<std::uint32_t>(vector.container->texts.size()) : 0;
}

const char* PelContainer_vectorCStr_getCStr(PEL_CSTR_VECTOR vector, std::uint32_t index) {
    return index < PelContainer_vectorCStr_size(vector) ? vector.container->texts[index].c_str() : nullptr;
}

void PelContainer_vectorCStr_setCStr(PEL_CSTR_VECTOR vector, std::uint32_t index, const char* text) {
    if (!vector.container) return;
    unlessMemoryEnds([&] {
        std::string copy = copyOf(text);
        std::vector<std::string>& texts = vector.container->texts;
        if (index >= texts.size()) texts.resize(std::size_t{index} + 1);
        texts[index] = std::move(copy);
    });
}

void PelContainer_vectorCStr_appendCStr(PEL_CSTR_VECTOR vector, const char* text) {
    if (!vector.container) return;
    unlessMemoryEnds([&] { vector.container->texts.push_back(copyOf(text)); });
}

void PelContainer_vectorCStr_erase(PEL_CSTR_VECTOR vector, std::uint32_t index) {
    if (index >= PelContainer_vectorCStr_size(vector)) return;
    vector.container->texts.erase(vector.container->texts.begin() + index);
}
