// A design as a whole: its lists, tags and dump.
#include "tools/netlist/database/design/RN_DESIGN.h"

#include <limits>

#include "tools/netlist/database/design/TagCaches.h"
#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/detail/Walk.h"
#include "utilities/text/UT_TIMESTAMP.h"

using namespace netlist;

namespace {

// Looks after what belongs to a design as a whole: a logical and a physical block tree, the global
// signals and the networks. Membership of a block is decided by its topmost block, that of a
// signal by its owner or by the list of globals. Tags come from separate counters, which keepAbove
// holds above each tag handed out or set by hand. The flat block list is built on first demand,
// and the dump relies on it. The largest tag has no successor in an int, which is why it is
// singled out here.
constexpr int kLargestTag = std::numeric_limits<int>::max();

// Raises the counter but does not lower it: with next at 5, tag 9 makes it 10 and tag 3 leaves it
// at 5. The largest tag is reported instead, since adding 1 would overflow.
void keepAbove(int& next, int tag) {
    if (expect(tag != kLargestTag, RN_TAG_OVERFLOW)) next = std::max(next, tag + 1);
}

// Orders networks by name and, under equal names, logical before physical. A network that is empty
// or begins with a global signal counts as logical.
auto networkKey(const RN_NETWORK* network) {
    const RN_SIGNAL* const first = network->signals().first();
    const bool isPhysical = first && first->get_owner() && first->get_owner()->is_physical();
    return std::pair(sortKey(network->get_name()), isPhysical);
}

}  // namespace

void netlist::stampCreation(RN_OBJECT& object) {
    object.create_prop("CREATE_TIMESTAMP", static_cast<int>(UT_TIMESTAMP().get_absolute_time()));
}

Owned<RN_DESIGN> RN_DESIGN::create(const char* name) {
    Owned<RN_DESIGN> design(new RN_DESIGN(name));
    stampCreation(*design);
    return design;
}

// Everything goes, so nobody has to be told.
RN_DESIGN::~RN_DESIGN() {
    // The caches are kept outside the design, so an entry for it would otherwise outlast it.
    forgetTagCaches(this);
    // Bottom up, so that no block goes before its children.
    for (const bool physical : {true, false}) {
        if (RN_BLOCK* const root = rootOf(physical)) walkBottomUp(root, Destroy());
    }
    for (const RN_SIGNAL* const signal : globals_) delete signal;
    for (const RN_NETWORK* const network : networks_) delete network;
}

RN_BLOCK* RN_DESIGN::rootOf(bool physical) const {
    if (physical) return physicalRoot_;
    return logicalRoot_;
}

// Climbs to the topmost block and compares it with this design's root of the same kind. Null
// belongs to no design.
bool RN_DESIGN::holds(const RN_BLOCK* block) const {
    return block && block->get_root() == rootOf(block->is_physical());
}

bool RN_DESIGN::holds(const RN_SIGNAL* signal) const {
    return signal && (signal->isglobal() ? globals_.l_find(signal) : holds(signal->get_owner()));
}

std::vector<RN_BLOCK*> RN_DESIGN::blocksInTreeOrder() const {
    std::vector<RN_BLOCK*> all = logicalRoot_ ? logicalRoot_->subtree() : std::vector<RN_BLOCK*>();
    if (physicalRoot_) std::ranges::copy(physicalRoot_->subtree(), std::back_inserter(all));
    return all;
}

// Filled on first use, logical blocks first. A list that is not empty is returned without another
// look at the trees.
const BLIST_RN_BLOCK& RN_DESIGN::blocks() {
    if (!allBlocks_.empty()) return allBlocks_;
    for (RN_BLOCK* const block : blocksInTreeOrder()) allBlocks_.l_append(block);
    return allBlocks_;
}

// The iterator is made with new and left to the caller, who has to delete it.
void RN_DESIGN::create_network_iter(BLIST_ITER_RN_NETWORK*& iterator) const {
    iterator = new BLIST_ITER_RN_NETWORK(&networks_);
}

void RN_DESIGN::create_global_signal_iter(BLISTS_ITER_RN_SIGNAL*& iterator) const {
    iterator = new BLISTS_ITER_RN_SIGNAL(&globals_);
}

// With the counter at 7 this returns 7 and leaves 8. At the largest tag the counter stays put and
// the overflow is reported.
int RN_DESIGN::takeTag(int& next) {
    const int tag = next;
    keepAbove(next, tag);
    return tag;
}

void RN_DESIGN::set_block_tag(RN_BLOCK* block, int tag) {
    if (!expect(holds(block), RN_BAD_BLOCK)) return;
    // Logical and physical blocks count separately. Raising the counter keeps takeTag from handing
    // out this number later.
    keepAbove(nextBlockTag(block->is_physical()), tag);
    block->tag_ = tag;
}

void RN_DESIGN::set_net_tag(RN_NETWORK* network, int tag) {
    if (!expect(networks_.l_find(network), RN_BAD_NETWORK)) return;
    keepAbove(nextNetworkTag_, tag);
    network->tag_ = tag;
}

// A missing root counts as sound.
bool RN_DESIGN::check() const {
    const auto isSound = [](const RN_BLOCK* root) { return !root || root->check_pins(true); };
    return expect(isSound(logicalRoot_) && isSound(physicalRoot_), RN_DESIGN_CHECK_FAILED);
}

// False without a logical root or once the physical tree has contents; otherwise the logical
// root's children decide.
bool RN_DESIGN::isdegenerate() const {
    if (!logicalRoot_ || (physicalRoot_ && !physicalRoot_->isempty())) return false;
    return logicalRoot_->has_degen_child();
}

void RN_DESIGN::dump(Port::Stream& out, std::uint8_t level, bool blocks, bool flat, bool signals,
                     bool properties) {
    const Indent indent{level};
    out << Heading{level} << "Dumping design " << Quoted{get_name() ? get_name() : kUnnamed} << '\n';
    RN_OBJECT::dump(out, level, properties);
    // The counters depend on how the design came about, not only on what it holds, and would
    // disturb a comparison of dumps.
    if (!rn_env->get_dump_diffable()) {
        out << indent << "next logical block tag is " << nextLogicalTag_ << '\n';
        out << indent << "next physical block tag is " << nextPhysicalTag_ << '\n';
        out << indent << "next network block tag is " << nextNetworkTag_ << '\n';
    }
    if (blocks && flat) {
        dumpAllBlocks(out, level, signals, properties);
    } else if (blocks) {
        if (logicalRoot_) logicalRoot_->dump(out, level + 1, true, signals, properties);
        if (physicalRoot_) physicalRoot_->dump(out, level + 1, true, signals, properties);
    }
    if (signals) dumpSignals(out, level, properties);
    out.flush();
}

void RN_DESIGN::dumpAllBlocks(Port::Stream& out, std::uint8_t level, bool signals, bool properties) {
    const Indent indent{level};
    if (logicalRoot_) {
        out << indent << "logical root is " << logicalRoot_->get_id_string() << '\n';
    } else {
        out << "WARNING: no logical root!!\n";
    }
    if (physicalRoot_) out << indent << "physical root is " << physicalRoot_->get_id_string() << '\n';
    out << indent
        << (blocks().empty() ? "WARNING: design has no blocks!!\n" : "Dumping all blocks in design:\n");
    // Reads the member directly, which works because the call of blocks() above has just filled
    // it.
    for (const RN_BLOCK* const block : inDumpOrder(allBlocks_.elements())) {
        block->dump(out, level + 1, true, signals, properties);
    }
}

void RN_DESIGN::dumpSignals(Port::Stream& out, std::uint8_t level, bool properties) const {
    out << Indent{level}
        << (globals_.empty() ? "design has no global signals\n" : "Dumping all global signals in design:\n");
    for (const RN_SIGNAL* const signal : inDumpOrder(globals_.elements())) {
        signal->dump(out, level + 1, properties);
    }
    out << Indent{level}
        << (networks_.empty() ? "WARNING: design has no networks!!\n" : "Dumping all networks in design:\n");
    // Networks can share a name, so the key also takes their kind into account.
    for (const RN_NETWORK* const network : inDumpOrder(networks_.elements(), networkKey)) {
        network->dump(out, level + 1, false, properties);
    }
}
