#pragma once

#include <vector>

#include "tools/netlist/database/objects/RN_LIST.h"
#include "tools/netlist/database/objects/RN_OBJECT.h"
#include "utilities/containers/UT_BTR_TREE.h"

// One design of a library.
struct DORVEL_API RN_LIBLINK {
    RN_DESIGN* design;
    std::int32_t count = 0;   // of the names that lead here
    std::uint32_t place = 0;  // for the library's use only
};
using BLIST_ITER_RN_LIBLINK = RN_LIST_ITER<RN_LIBLINK>;

// One name of a design.
struct DORVEL_API RN_LIBALIAS {
    netlist::Name name;
    RN_LIBLINK* link;
};

// The names of a library. Its items are RN_LIBALIAS records; it keeps the counts of their links.
class DORVEL_API RN_LIBTREE : public UT_BTR_TREE {
public:
    explicit RN_LIBTREE(bool case_sensitive);
    ~RN_LIBTREE() override;

    // A name that is there already keeps its link.
    void add(const char* name, RN_LIBLINK* link);
    // These answer null for an unknown name.
    RN_LIBLINK* find(const char* name);
    RN_LIBLINK* remove(const char* name);
};

// Designs, each under one or more names. A design lives until its last name is deleted. The environment
// makes and deletes libraries.
//
// An operation reports RN_BAD_NAME (RN_STATUS.h) for a name that is null, taken where it should be new, or
// unknown where it should be there.
class DORVEL_API RN_LIBRARY final : public RN_OBJECT {
public:
    RN_COUNTED();

    // Names are compared as it was said when the library was made or read.
    bool get_case_sense() const { return caseSensitive_; }
    void set_case_sense(bool sensitive) { caseSensitive_ = sensitive; }

    RN_DESIGN* create_design(const char* name);
    // Adds a copy of a design under the same name, with both hierarchies but without the mapping between
    // them.
    RN_DESIGN* create_design(RN_DESIGN* source);
    bool alias_design(const char* name, const char* alias);
    // Answers the design that has this name or alias; null, without a status, when there is none. The design
    // takes the name by which it was asked for.
    RN_DESIGN* find_design(const char* name);
    bool delete_design(const char* name);

    std::uint32_t get_design_count() const { return links_.get_count(); }
    const RN_LIST<RN_LIBLINK>& links() const { return links_; }
    void create_liblink_iter(BLIST_ITER_RN_LIBLINK*& iterator) const;
    static void delete_liblink_iter(BLIST_ITER_RN_LIBLINK*& iterator) { delete iterator; }

    // The number of all names, the designs' first ones included.
    std::uint32_t get_alias_count() const { return names_.get_count(); }
    std::vector<const RN_LIBALIAS*> aliases() const;  // ascending
    // Calls the function for the place of each alias. It may add and delete designs and aliases, but isn't
    // called for new names, nor for those that are gone before their turn.
    void traverse(void (*visit)(void** alias, void* data), void* data, UT_BTR_TREE::TRAV_TYPE order) const;

    // Whether each design is sound, and each one's count of names right. If not, the process ends.
    bool check() const;
    void dump(Port::Stream& out, std::uint8_t level, bool designs) const;

private:
    friend RN_ENVIRONMENT;
    friend netlist::FileReader;

    RN_LIBRARY(Name name, bool caseSensitive);
    ~RN_LIBRARY() override;

    RN_LIBLINK* adopt(netlist::Owned<RN_DESIGN> design);
    void destroy(RN_LIBLINK* link);
    void mark_cache() const;
    // Whether each name still leads to its own design where names are compared so.
    bool namesAreClear(bool caseSensitive) const;
    void write(UT_PTRFILE* file) const;

    RN_LIST<RN_LIBLINK> links_{&RN_LIBLINK::place};  // owns them and their designs
    RN_LIBTREE names_;
    bool caseSensitive_;
};
