#pragma once

#include <cstdint>
#include <mutex>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

#include "hostaccess/api/GxHost.h"

// Plays the functions of GxHost.h for as long as it lives, one at a time; without one they fail. Its blocks
// are exactly as large as asked for, begin full of rubbish, and move with every resize.
class StandInHost {
public:
    StandInHost();
    ~StandInHost();

    // Failures on demand.
    std::int32_t resizeAnswer = 0;
    bool givesHandles = true;
    bool takesCleanUps = true;

    std::size_t liveHandles() const { return handles_.size(); }
    std::size_t registeredCleanUps() const { return cleanUps_.size(); }
    // Calls the registered procedures and forgets them, as when all callers stop.
    void cleanUp();

    // The functions themselves.
    void** newHandle(std::size_t size);
    void dispose(void* handle);
    std::int32_t resize(std::int32_t elementType, void** handle, std::int32_t count);
    bool setCleanUp(GxHostCleanUp procedure, std::uint32_t reference, std::int32_t mode);

private:
    std::mutex mutex_;
    std::set<void*> handles_;
    std::set<std::pair<std::uint32_t, GxHostCleanUp>> cleanUps_;
};

// A string or an array of the host, given back with the object.
template <class Block>
class HostData {
public:
    using Element = std::remove_extent_t<decltype(Block::elements)>;

    explicit HostData(const std::vector<Element>& elements = {})
        : handle_(GxHost_newHandle(sizeof(Block) + elements.size() * sizeof(Element))) {
        Block* const block = operator->();
        for (block->count = 0; const Element& element : elements) block->elements[block->count++] = element;
    }
    ~HostData() { GxHost_disposeHandle(handle_); }
    HostData(const HostData&) = delete;

    operator Block**() const { return reinterpret_cast<Block**>(handle_); }
    Block* operator->() const { return static_cast<Block*>(*handle_); }
    std::vector<Element> elements() const {
        const Block* const block = operator->();
        return {block->elements, block->elements + block->count};
    }

private:
    void** handle_;
};

using HostWords = HostData<GxHostWordBlock>;
using HostBytes = HostData<GxHostByteBlock>;
using HostStrings = HostData<GxHostStringArrayBlock>;

struct HostString : HostData<GxHostStringBlock> {
    explicit HostString(std::string_view text) : HostData(std::vector(text.begin(), text.end())) {}
};
