#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "utilities/containers/UT_BTR_TREE.h"

class TextBlocks;
class UT_PTRFILE;

// A name that many objects share; see UT_NCH_CACHE. Equal names of one cache have the same address.
class DORVEL_API UT_NCH_NAME {
public:
    UT_NCH_NAME() = default;
    virtual ~UT_NCH_NAME();
    UT_NCH_NAME(const UT_NCH_NAME&) = delete;
    UT_NCH_NAME& operator=(const UT_NCH_NAME&) = delete;

    virtual const char* get_name() const = 0;
    // Where the text is kept: 4 and 8 for so many bytes inside the object, 9 for elsewhere.
    virtual std::uint16_t get_size_class() const = 0;
    // How many more, or fewer, objects use the name. A count that isn't possible ends the process with 19.
    void add_refs(int n);
    virtual void delete_refs(int n);

    // Shows the name with its counts.
    void dump() const;
    void dump(Port::Stream& out) const;

    std::int32_t rcnt = 0;  // objects that use it
    std::int32_t mcnt = 0;  // a mark of the users': names with one can be written alone
};

// The names of a large model of objects, each text held once however many objects have it. As a UT_BTR_TREE
// it can be traversed in the order of the names.
//
// A name stays, and so does its address, until clean() finds it without users, or flush().
class DORVEL_API UT_NCH_CACHE : public UT_BTR_TREE {
public:
    // With `pointer_only` texts are not copied and have to live as long as their name. A text longer than
    // `max_length` ends the process with 19.
    explicit UT_NCH_CACHE(unsigned char pointer_only = 0, unsigned max_length = 2047);
    ~UT_NCH_CACHE() override;

    // The name with this text, a new one if need be, and so many more users. Null for a null text.
    UT_NCH_NAME* add(const char* text, int refs);
    UT_NCH_NAME* find(const char* text);  // null when there is none
    void clean();
    void flush();
    void clear_marks();

    // Stores the names, or those with a mark, and takes in stored ones. The users that a name had, or its
    // mark, are added to its users here, and pointers to names that are read from the same file will point
    // here. False when the stored names are damaged: then none is taken in, and the file stands at its end.
    void write(UT_PTRFILE* file, unsigned char marked_only) const;
    bool read(UT_PTRFILE* file);

    unsigned get_total_mem() const;
    unsigned getMaxNameLength() const { return maxLength_; }
    void dump(unsigned char verbose) const;
    void dump(Port::Stream& out, unsigned char verbose) const;

private:
    std::unique_ptr<TextBlocks> texts_;  // null for pointer-only caches
    unsigned maxLength_;
};
