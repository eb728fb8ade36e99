/*
 * Looks up a design's blocks and networks by tag in three maps, each filled by one walk over the
 * design. A lookup first compares its design with the one the cache holds and rebuilds on a
 * difference, so switching back and forth between two designs costs a walk each time. The caches
 * are shared by the whole process, and even a lookup may write to them. They hold plain pointers,
 * so they must be dropped or rebuilt once objects go.
 */
#include "tools/netlist/database/design/TagCaches.h"

#include <map>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/portability/text/dorform.h"
#include "tools/netlist/database/NetDb.h"

using namespace netlist;

namespace {

using Objects = std::vector<RN_INSTANCE*>;

// A design without this root gives an empty list, and so an empty cache.
Objects treeOf(RN_BLOCK* root) {
    if (!root) return {};
    const auto blocks = root->subtree();
    return {blocks.begin(), blocks.end()};
}

Objects networksOf(const RN_DESIGN& design) {
    const auto networks = design.networks().elements();
    return {networks.begin(), networks.end()};
}

class TagCache {
public:
    using Collect = Objects (*)(const RN_DESIGN& design);
    TagCache(const char* heading, Collect collect) : heading_(heading), collect_(collect) {}

    void build(const RN_DESIGN* design) {
        // Emptying first means that a null design leaves nothing of the former one behind.
        forget(nullptr);
        if (!expect(design, RN_BAD_DESIGN)) return;
        design_ = design;
        for (RN_INSTANCE* const object : collect_(*design)) {
            // The map keeps the first object of a tag and refuses the second, which leads to the
            // fatal message.
            if (objects_.emplace(object->get_tag(), object).second) continue;
            PORT_MESSAGE(kApplication)
                .issueFatal(kExitCode, "Multiple tags %d in design %s\n", object->get_tag(),
                            design->get_name());
        }
    }

    RN_INSTANCE* find(const RN_DESIGN* design, int tag) {
        // After forget() the held design is null, so the next lookup in a real design builds anew.
        if (design != design_) build(design);
        const auto found = objects_.find(tag);
        return found == objects_.end() ? nullptr : found->second;
    }

    void forget(const RN_DESIGN* design) {
        if (design && design != design_) return;
        design_ = nullptr;
        objects_.clear();
    }

    void dump(Port::Stream& out) const {
        out << dorform(heading_, objects_.size());
        // The map is ordered by tag, so the lines come in ascending order whatever the walk's
        // order was.
        for (const auto& [tag, object] : objects_) {
            const char* const name = object->get_name();
            out << dorform("   %d is %s\n", tag, name ? name : "NULL");
        }
        out.flush();
    }

private:
    const char* heading_;
    Collect collect_;
    const RN_DESIGN* design_ = nullptr;
    std::map<int, RN_INSTANCE*> objects_;
};

TagCache logicalBlocks("Dumping Logical Block Tag Cache (%d entries):\n",
                       [](const RN_DESIGN& design) { return treeOf(design.get_log_root()); });
TagCache physicalBlocks("Dumping Physical Block Tag Cache (%d entries):\n",
                        [](const RN_DESIGN& design) { return treeOf(design.get_phys_root()); });
TagCache networks("Dumping Network Tag Cache (%d entries):\n", networksOf);

constexpr TagCache* kCaches[] = {&logicalBlocks, &physicalBlocks, &networks};

}  // namespace

void rn_build_tag_caches(RN_DESIGN* design) {
    for (TagCache* const cache : kCaches) cache->build(design);
}

RN_BASELOGBLOCK* rn_find_lblk_tag(RN_DESIGN* design, int tag) {
    // The cast holds because this cache is filled from the logical root's subtree alone.
    return static_cast<RN_BASELOGBLOCK*>(logicalBlocks.find(design, tag));
}

RN_BASEPHYSBLOCK* rn_find_pblk_tag(RN_DESIGN* design, int tag) {
    return static_cast<RN_BASEPHYSBLOCK*>(physicalBlocks.find(design, tag));
}

RN_NETWORK* rn_find_net_tag(RN_DESIGN* design, int tag) {
    return static_cast<RN_NETWORK*>(networks.find(design, tag));
}

void rn_dump_tag_caches(Port::Stream& out) {
    for (const TagCache* const cache : kCaches) cache->dump(out);
}

void netlist::forgetTagCaches(const RN_DESIGN* design) {
    for (TagCache* const cache : kCaches) cache->forget(design);
}
