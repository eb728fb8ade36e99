#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <string_view>

#include "platform/Export.h"

namespace Port {
class Stream;
}
class TextBlocks;
class UT_PTRFILE;

namespace Util::NameCache {

// A name that many objects share; see Cache. Equal names of one cache have the same address.
class DORVEL_API Name {
public:
    virtual ~Name();
    Name(const Name&) = delete;
    Name& operator=(const Name&) = delete;

    virtual const char* getName() const = 0;
    // Writes a line with the name and its counts.
    virtual void dump(Port::Stream& out) const;

    // How many objects use it. A count below 0 ends the process with 19.
    virtual int getRefCount() const { return references_; }
    virtual void addRefs(int n);
    virtual void deleteRefs(int n);
    // The users' marks: names with one can be written alone.
    virtual int getMarkCount() const { return static_cast<int>(marks_); }
    virtual void mark() { ++marks_; }
    virtual void clearMark() { marks_ = 0; }

protected:
    Name() = default;

private:
    friend class Cache;
    std::int32_t references_ = 0;
    std::uint32_t marks_ = 0;
};

// The names of a large model of objects, each text held once however many objects have it.
//
// A name stays, and so does its address, until clean() finds it without users, or flush(). Copies of a cache
// have names of their own with the same counts. One thread at a time uses a cache.
class DORVEL_API Cache {
public:
    // With `pointerOnly` texts are not copied and have to live as long as their name.
    explicit Cache(bool pointerOnly = false);
    explicit Cache(unsigned maxNameLength);
    Cache(const Cache& other);
    Cache& operator=(const Cache& other);
    ~Cache();

    // The name with this text, a new one if need be, and so many more users. A text that is too long ends the
    // process with 19.
    Name* add(const char* text, int refs);
    Name* find(const char* text) const;  // null when there is none
    void clean();
    void flush();
    void clearMarks();

    std::size_t size() const { return names_.size(); }
    unsigned getMaxNameLength() const { return maxLength_; }
    std::size_t getTotalMem() const;
    void dump(Port::Stream& out) const;
    void dump() const;  // to standard output

    // These do what UT_NCH_CACHE::write() and read() do, and the files fit both; only the order of the names
    // in them differs.
    void write(UT_PTRFILE* file, bool onlyMarked) const;
    bool read(UT_PTRFILE* file);

private:
    std::unique_ptr<TextBlocks> texts_;  // null for pointer-only caches
    unsigned maxLength_;
    std::map<std::string_view, std::unique_ptr<Name>> names_;
};

}  // namespace Util::NameCache
