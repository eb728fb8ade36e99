#include "tools/netlist/database/RN_LIBRARY.h"

#include <algorithm>

#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/detail/Dumping.h"

using namespace netlist;

namespace {

RN_LIBALIAS* aliasOf(void* item) { return static_cast<RN_LIBALIAS*>(item); }

int compareExactly(void* item, const char* key) { return UT_STR::Compare(key, aliasOf(item)->name.text()); }
int compareAnyCase(void* item, const char* key) { return UT_STR::ICompare(key, aliasOf(item)->name.text()); }

RN_LIBLINK* release(RN_LIBALIAS* alias) {
    RN_LIBLINK* const link = alias->link;
    --link->count;
    delete alias;
    return link;
}

}  // namespace

RN_LIBTREE::RN_LIBTREE(bool case_sensitive) : UT_BTR_TREE(case_sensitive ? compareExactly : compareAnyCase) {}

RN_LIBTREE::~RN_LIBTREE() {
    flush([](void** item, void*) { release(aliasOf(*item)); });
}

void RN_LIBTREE::add(const char* name, RN_LIBLINK* link) {
    if (!name || find(name)) return;
    auto alias = std::make_unique<RN_LIBALIAS>(name, link);
    *UT_BTR_TREE::add(name) = alias.release();
    ++link->count;
}

RN_LIBLINK* RN_LIBTREE::find(const char* name) {
    void** const item = name ? UT_BTR_TREE::find(name) : nullptr;
    return item ? aliasOf(*item)->link : nullptr;
}

RN_LIBLINK* RN_LIBTREE::remove(const char* name) {
    void* const item = name ? UT_BTR_TREE::remove(name) : nullptr;
    return item ? release(aliasOf(item)) : nullptr;
}

RN_LIBRARY::RN_LIBRARY(Name name, bool caseSensitive)
    : RN_OBJECT(std::move(name)), names_(caseSensitive), caseSensitive_(caseSensitive) {}

RN_LIBRARY::~RN_LIBRARY() {
    for (const RN_LIBALIAS* const alias : aliases()) names_.remove(alias->name.text());
    for (RN_LIBLINK* const link : links_) destroy(link);
}

RN_LIBLINK* RN_LIBRARY::adopt(Owned<RN_DESIGN> design) {
    auto* const link = new RN_LIBLINK{design.release()};
    links_.l_append(link);
    return link;
}

void RN_LIBRARY::destroy(RN_LIBLINK* link) {
    links_.l_remove(link);
    Destroy()(link->design);
    delete link;
}

RN_DESIGN* RN_LIBRARY::create_design(const char* name) {
    if (!expect(name && !names_.find(name), RN_BAD_NAME)) return nullptr;
    RN_LIBLINK* const link = adopt(RN_DESIGN::create(name));
    names_.add(name, link);
    return link->design;
}

RN_DESIGN* RN_LIBRARY::create_design(RN_DESIGN* source) {
    if (!expect(source, RN_BAD_DESIGN)) return nullptr;
    RN_DESIGN* const design = create_design(source->get_name());
    if (!design) return nullptr;
    if (RN_BLOCK* const root = source->get_log_root()) {
        design->copy_block(static_cast<RN_BASELOGBLOCK*>(nullptr), root, true, true);
    }
    if (RN_BLOCK* const root = source->get_phys_root()) {
        design->copy_block(static_cast<RN_BASEPHYSBLOCK*>(nullptr), root, true, true);
    }
    design->copy_properties(source->get_properties(), false);
    return design;
}

bool RN_LIBRARY::alias_design(const char* name, const char* alias) {
    RN_LIBLINK* const link = names_.find(name);
    if (!expect(link && alias && !names_.find(alias), RN_BAD_NAME)) return false;
    names_.add(alias, link);
    return true;
}

RN_DESIGN* RN_LIBRARY::find_design(const char* name) {
    const RN_LIBLINK* const link = names_.find(name);
    if (!link) return nullptr;
    link->design->set_name(name);
    return link->design;
}

bool RN_LIBRARY::delete_design(const char* name) {
    RN_LIBLINK* const link = names_.remove(name);
    if (!expect(link, RN_BAD_NAME)) return false;
    if (link->count == 0) destroy(link);
    return true;
}

void RN_LIBRARY::create_liblink_iter(BLIST_ITER_RN_LIBLINK*& iterator) const {
    iterator = new BLIST_ITER_RN_LIBLINK(&links_);
}

std::vector<const RN_LIBALIAS*> RN_LIBRARY::aliases() const {
    using Aliases = std::vector<const RN_LIBALIAS*>;
    Aliases all;
    const auto collect = [](void** item, void* list) {
        static_cast<Aliases*>(list)->push_back(aliasOf(*item));
    };
    names_.traverse(collect, &all, UT_BTR_TREE::LeftNodeRight);
    return all;
}

// The tree itself must stay as it is while it is traversed.
void RN_LIBRARY::traverse(void (*visit)(void** alias, void* data), void* data,
                          UT_BTR_TREE::TRAV_TYPE order) const {
    std::vector<Name> present;
    const auto collect = [](void** item, void* list) {
        static_cast<std::vector<Name>*>(list)->push_back(aliasOf(*item)->name);
    };
    names_.traverse(collect, &present, order);
    UT_BTR_TREE& names = const_cast<RN_LIBTREE&>(names_);  // whose search changes nothing
    for (const Name& name : present) {
        if (void** const place = names.find(name.text())) visit(place, data);
    }
}

bool RN_LIBRARY::check() const {
    bool sound = true;
    std::int64_t names = 0;
    for (const RN_LIBLINK* const link : links_) {
        sound &= link->design->check();
        names += link->count;
    }
    return expect(names == get_alias_count(), RN_LIBRARY_CHECK_FAILED) && sound;
}

bool RN_LIBRARY::namesAreClear(bool caseSensitive) const {
    RN_LIBTREE names(caseSensitive);
    return std::ranges::all_of(aliases(), [&](const RN_LIBALIAS* alias) {
        names.add(alias->name.text(), alias->link);
        return names.find(alias->name.text()) == alias->link;
    });
}

void RN_LIBRARY::dump(Port::Stream& out, std::uint8_t level, bool designs) const {
    const Indent indent{level};
    out << Heading{level} << "Dumping library " << orEmpty(get_name()) << '\n';
    RN_OBJECT::dump(out, level, true);
    out << indent << "design count is " << get_design_count() << '\n';
    if (!links_.empty()) out << indent << "dumping all designs:\n";
    for (const RN_LIBLINK* const link : links_) {
        out << indent << "   design name is " << orEmpty(link->design->get_name()) << ", alias count is "
            << link->count << '\n';
        if (designs) link->design->dump(out, level + 1, true, false, true, true);
    }
    out << indent << "alias count is " << get_alias_count() << '\n';
    out << indent << "dumping design aliases:\n";
    for (const RN_LIBALIAS* const alias : aliases()) {
        out << indent << "   alias " << alias->name.text() << " is design "
            << orEmpty(alias->link->design->get_name()) << '\n';
    }
    out.flush();
}
