#include "tools/netlist/database/blocks/BlockSides.h"

#include "tools/netlist/database/blocks/RN_PIN.h"
#include "tools/netlist/database/design/RN_DESIGN.h"
#include "tools/netlist/database/detail/Dumping.h"

using namespace netlist;

namespace {

bool standsInTree(const RN_BLOCK& block, const RN_BLOCK* root) {
    const RN_BLOCK* const parent = block.get_parent();
    return expect(parent ? parent->is_physical() == block.is_physical() : &block == root,
                  RN_BLOCK_CHECK_FAILED);
}

}  // namespace

RN_BASEPHYSBLOCK::~RN_BASEPHYSBLOCK() {
    for (const RN_MAPSIGNAL* const signal : mapSignals_) delete signal;
}

void RN_BASEPHYSBLOCK::create_log_child_iter(BLIST_ITER_RN_BLOCK*& iterator) const {
    iterator = new BLIST_ITER_RN_BLOCK(&logicalChildren_);
}

RN_MAPSIGNAL* RN_BASEPHYSBLOCK::create_map_signal(std::uint16_t index, const char* name) {
    const RN_PIN* const pin = get_pin(index);
    if (!expect(pin, RN_BAD_OWNER_INDEX)) return nullptr;
    if (!expect(!pin->get_map_signal(), RN_REDUNDANT)) return pin->get_map_signal();
    auto* const signal = new RN_MAPSIGNAL(this, name);
    mapSignals_.l_append(signal);
    signal->attach(this, index, false);
    return signal;
}

bool RN_BASEPHYSBLOCK::delete_map_signal(std::uint16_t index) {
    RN_MAPSIGNAL* const signal = get_pin(index) ? get_pin(index)->get_map_signal() : nullptr;
    if (!expect(signal, RN_BAD_OWNER_INDEX)) return false;
    for (RN_CONN* const conn : signal->conns()) signal->detach(conn);
    mapSignals_.l_remove(signal);
    delete signal;
    return true;
}

std::vector<const RN_MAPSIGNAL*> RN_BASEPHYSBLOCK::mapSignalsByPin() const {
    std::vector<const RN_MAPSIGNAL*> found;
    for (std::uint16_t index = 0; index < get_pin_count(); ++index) {
        if (const RN_MAPSIGNAL* const signal = get_pin(index)->get_map_signal()) found.push_back(signal);
    }
    return found;
}

bool RN_BASEPHYSBLOCK::check(const RN_DESIGN* design) const {
    bool sound = RN_BLOCK::check(design);
    sound &= standsInTree(*this, design ? design->get_phys_root() : nullptr);
    for (const RN_MAPSIGNAL* const signal : mapSignalsByPin()) sound &= signal->check(this);
    return sound;
}

void RN_BASEPHYSBLOCK::dumpSide(Port::Stream& out, std::uint8_t level, bool signals, bool properties) const {
    const Indent indent{level};
    if (!logicalChildren_.empty()) out << indent << "logical children list:\n";
    // Sorted too, since files don't keep their order.
    const auto pathOf = [](const RN_BLOCK* block) { return std::string(block->get_hiername()); };
    for (const RN_BLOCK* const child : inDumpOrder(logicalChildren_.elements(), pathOf)) {
        out << indent << "   " << child->get_id_string() << '\n';
    }
    if (!signals || mapSignals_.empty()) return;
    out << indent << "map signal list:\n";
    for (const RN_MAPSIGNAL* const signal : mapSignalsByPin()) signal->dump(out, level + 1, properties);
}

void RN_BASELOGBLOCK::moveOnto(RN_BASEPHYSBLOCK* physical) {
    if (physicalParent_) physicalParent_->logicalChildren_.l_remove(this);
    physicalParent_ = physical;
    if (physicalParent_) physicalParent_->logicalChildren_.l_append(this);
}

bool RN_BASELOGBLOCK::check(const RN_DESIGN* design) const {
    bool sound = RN_BLOCK::check(design);
    sound &= standsInTree(*this, design ? design->get_log_root() : nullptr);
    const bool isListed = !physicalParent_ || physicalParent_->logicalChildren_.l_find(this);
    return expect(isListed, RN_BLOCK_CHECK_FAILED) && sound;
}

void RN_BASELOGBLOCK::dumpSide(Port::Stream& out, std::uint8_t level, bool, bool) const {
    const Indent indent{level};
    if (physicalParent_) out << indent << "physical parent is " << physicalParent_->get_id_string() << '\n';
    if (user_) out << indent << "USER flag is set\n";
}
