/*
 * Links blocks and signals into a tree and answers questions about it. A child or signal lies in
 * its owner's list and points back to the owner, and the add and remove functions change both
 * together. Paths are built by climbing parent_ to the root; subtrees and dumps go down through
 * walk(), with one callback for entering a block and one for leaving it. check() tests the links
 * from both ends.
 */
#include "tools/netlist/database/blocks/RN_BLOCK.h"

#include <optional>
#include <span>
#include <unordered_map>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "tools/netlist/database/blocks/BlockSides.h"
#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/detail/PinReferences.h"
#include "tools/netlist/database/detail/PinsByName.h"
#include "tools/netlist/database/detail/TextBuffer.h"
#include "tools/netlist/database/detail/Walk.h"

using namespace netlist;

namespace {

TextBuffer hierarchicalNameBuffer;

// By RN_BLOCK_TYPE.
constexpr const char* kTitles[] = {"Dumping logical block ", "Dumping physical block ",
                                   "Dumping logical primitive ", "Dumping physical primitive "};

}  // namespace

RN_BLOCK::~RN_BLOCK() {
    for (const RN_SIGNAL* const signal : signals_) delete signal;
}

RN_BASELOGBLOCK* RN_BLOCK::as_logical() {
    // The cast is not checked at run time, so get_block_type() has to agree with the class of the
    // object.
    return is_physical() ? nullptr : static_cast<RN_BASELOGBLOCK*>(this);
}

RN_BASEPHYSBLOCK* RN_BLOCK::as_physical() {
    return is_physical() ? static_cast<RN_BASEPHYSBLOCK*>(this) : nullptr;
}

bool RN_BLOCK::is_user_block() const {
    return !is_physical() && static_cast<const RN_BASELOGBLOCK*>(this)->get_user();
}

const RN_BLOCK* RN_BLOCK::get_root() const {
    const RN_BLOCK* root = this;
    while (root->parent_) root = root->parent_;
    return root;
}

// Climbs from this block until it meets the other or passes the root, so a block is within itself
// and a null `other` gives false.
bool RN_BLOCK::is_within(const RN_BLOCK* other) const {
    const RN_BLOCK* block = this;
    while (block && block != other) block = block->parent_;
    return block != nullptr;
}

std::size_t RN_BLOCK::ancestor_count() const {
    std::size_t count = 0;
    for (const RN_BLOCK* ancestor = parent_; ancestor; ancestor = ancestor->parent_) ++count;
    return count;
}

std::vector<RN_BLOCK*> RN_BLOCK::subtree() {
    std::vector<RN_BLOCK*> blocks;
    const auto enter = [&](RN_BLOCK* block) {
        blocks.push_back(block);
        return block->children_.elements();
    };
    walk(this, enter, [](RN_BLOCK*) {});
    return blocks;
}

void RN_BLOCK::add_child(RN_BLOCK* child) {
    // A block has a single placeInParent_ and a single parent_, so it must leave its old list
    // before it enters another. Adding it again to the same parent moves it to the end.
    if (child->parent_) child->parent_->remove_child(child);
    children_.l_append(child);
    child->parent_ = this;
}

void RN_BLOCK::remove_child(RN_BLOCK* child) {
    children_.l_remove(child);
    child->parent_ = nullptr;
}

void RN_BLOCK::add_signal(RN_SIGNAL* signal) {
    if (signal->owner_) signal->owner_->remove_signal(signal);
    signals_.l_append(signal);
    signal->owner_ = this;
}

void RN_BLOCK::remove_signal(RN_SIGNAL* signal) {
    signals_.l_remove(signal);
    signal->owner_ = nullptr;
}

void RN_BLOCK::create_child_iter(BLIST_ITER_RN_BLOCK*& iterator) const {
    iterator = children_.empty() ? nullptr : new BLIST_ITER_RN_BLOCK(&children_);
}

void RN_BLOCK::create_signal_iter(BLIST_ITER_RN_SIGNAL*& iterator) const {
    iterator = signals_.empty() ? nullptr : new BLIST_ITER_RN_SIGNAL(&signals_);
}

bool RN_BLOCK::has_degen_child() const {
    const RN_BLOCK* const child = children_.first();
    if (!child || !child->isempty() || child->get_primitive()) return false;
    // Both need the property, so two blocks without a TYPE don't pass as blocks of the same one.
    if (!find_prop("TYPE") || !child->find_prop("TYPE")) return false;
    if (UT_STR::ICompare(find_text("TYPE"), child->find_text("TYPE")) != 0) return false;
    // Names are compared without regard to case. Only the child's pins are looked up, so further
    // pins of this block don't matter, and a child without pins passes.
    const PinsByName own(*this, false);
    for (std::uint16_t index = 0; index < child->get_pin_count(); ++index) {
        if (own.find(child->get_pin(index)->get_name()) == RN_NO_PIN) return false;
    }
    return true;
}

std::string RN_BLOCK::hierarchicalName(const char* aliasProperty) const {
    std::optional<std::string> path;
    // Climbs from the inside out and puts each name in front: alu gives "alu", a TRANSPARENT glass
    // adds nothing, and cpu then makes it "cpu/alu". The loop ends at the block without a parent,
    // so the root adds no name.
    for (const RN_BLOCK* block = this; block->parent_; block = block->parent_) {
        if (block->find_prop("TRANSPARENT")) continue;
        const char* const alias = block->find_text(aliasProperty);
        const std::string_view own = alias ? alias : orEmpty(block->get_name());
        path = path ? joinedNames(own, *path) : std::string(own.substr(0, kLongestText));
        if (path->size() == kLongestText) break;
    }
    return path.value_or("");
}

const char* RN_BLOCK::get_hiername() const { return hierarchicalNameBuffer.hold(hierarchicalName(nullptr)); }

const char* RN_BLOCK::get_hieralias(const char* property_name) const {
    return hierarchicalNameBuffer.hold(hierarchicalName(property_name ? property_name : "USER_ALIAS"));
}

const char* RN_BLOCK::get_id_string() const {
    // This buffer is separate, and hierarchicalName() is called directly, so a text from
    // get_hiername() stays valid.
    static TextBuffer buffer;
    // A root has no path, so it is shown by its own name even in diffable dumps.
    const bool byPath = parent_ && rn_env->get_dump_diffable();
    const std::string path = byPath ? hierarchicalName(nullptr) : "";
    return buffer.hold(
        identification(byPath ? path.c_str() : get_name(), this, is_physical() ? 'P' : 'L', get_tag()));
}

BLIST_RN_SIGNAL* RN_BLOCK::create_global_siglist(bool copy_properties) const {
    auto list = std::make_unique<BLIST_RN_SIGNAL>();
    std::unordered_map<std::string_view, RN_SIGNAL*> copies;
    const auto copyOf = [&](const RN_SIGNAL& global) {
        // A reference into the map, so the assignment below also records the copy. Global signals
        // of the same name share one copy, which takes its network and properties from the first
        // that is met.
        RN_SIGNAL*& copy = copies[orEmpty(global.get_name())];
        if (copy) return copy;
        copy = new RN_SIGNAL(global.name());
        copy->network_ = global.network_;
        if (copy_properties) copy->copy_properties(global.get_properties(), true);
        list->l_append(copy);
        return copy;
    };
    for (RN_BLOCK* const child : children_) {
        for (std::uint16_t index = 0; index < child->get_pin_count(); ++index) {
            // Only the signal outside a child's pin counts. If pin A of two children is on global
            // signals named reset, the one copy gets two connections.
            const RN_SIGNAL* const signal = child->get_pin(index)->get_parent_signal();
            if (signal && signal->isglobal()) copyOf(*signal)->create_conn(child, index);
        }
    }
    return list.release();
}

void RN_BLOCK::delete_global_siglist(BLIST_RN_SIGNAL* list) {
    if (!list) return;
    for (const RN_SIGNAL* const copy : *list) delete copy;
    delete list;
}

void RN_BLOCK::map_pinref_props(std::uint16_t pin_index, const std::uint16_t* map, std::uint16_t count,
                                bool inverse) {
    const RN_PIN* const pin = get_pin(pin_index);
    if (expect(pin, RN_BAD_PIN)) mapPinReferences(pin->properties(), {map, count}, inverse);
}

bool RN_BLOCK::check_pins(bool case_sensitive) const {
    PinsByName seen(case_sensitive);
    for (std::uint16_t index = 0; index < get_pin_count(); ++index) {
        // This comes before the name is looked at, so an unused pin may be nameless or share a
        // name.
        if (get_pin(index)->find_prop("UNUSED")) continue;
        const char* const name = get_pin(index)->get_name();
        if (!name) {
            PORT_MESSAGE(kApplication).issueInternal("block '%s': pin has empty name\n", get_hiername());
            return false;
        }
        // add() refuses a name that is there already. With pins A and a, the second passes if case
        // counts and is reported otherwise.
        if (!seen.add(name, index)) {
            PORT_MESSAGE(kApplication)
                .issueInternal("block '%s': multiple pins named '%s'\n", get_hiername(), name);
            return false;
        }
    }
    return true;
}

bool RN_BLOCK::check(const RN_DESIGN*) const {
    bool sound = expect(!parent_ || parent_->children_.l_find(this), RN_BLOCK_CHECK_FAILED);
    for (const RN_SIGNAL* const signal : signals_) sound &= signal->check(this);
    for (std::uint16_t index = 0; index < get_pin_count(); ++index) {
        const RN_PIN* const pin = get_pin(index);
        for (const RN_SIGNAL* const signal : {pin->get_parent_signal(), pin->get_child_signal()}) {
            // The link is followed back: a signal on either side of the pin must have a connection
            // with this very block and index.
            sound &= expect(!signal || signal->find_conn(this, index), RN_BLOCK_CHECK_FAILED);
        }
    }
    return sound;
}

void RN_BLOCK::dumpItself(Port::Stream& out, std::uint8_t level, bool signals, bool properties) const {
    out << Heading{level} << kTitles[get_block_type()] << get_id_string() << '\n';
    RN_OBJECT::dump(out, level, properties);
    if (parent_) out << Indent{level} << "parent is " << parent_->get_id_string() << '\n';
    dumpSide(out, level, signals, properties);
    dumpPins(out, level, properties);
}

void RN_BLOCK::dump(Port::Stream& out, std::uint8_t level, bool children, bool signals,
                    bool properties) const {
    dumpItself(out, level, signals, properties);
    dump_hierarchy(out, level, children, signals, properties);
    out.flush();
}

void RN_BLOCK::dump_hierarchy(Port::Stream& out, std::uint8_t level, bool children, bool signals,
                              bool properties) const {
    // Both callbacks share `level`: entering a block below this one raises it, and leaving lowers
    // it. Begun at 2, children are written at 3, their children at 4 and the next child at 3
    // again.
    const auto enter = [&](const RN_BLOCK* block) {
        if (block != this) block->dumpItself(out, ++level, signals, properties);
        // An empty answer keeps the walk from going deeper, but the block's signals are still
        // written on leaving it.
        if (!children || block->children_.empty()) return std::vector<RN_BLOCK*>();
        out << Indent{level} << "Dumping children:\n";
        return inDumpOrder(block->children_.elements());
    };
    const auto leave = [&](const RN_BLOCK* block) {
        if (signals && !block->signals_.empty()) {
            out << Indent{level} << "Dumping signals:\n";
            for (const RN_SIGNAL* const signal : inDumpOrder(block->signals_.elements())) {
                signal->dump(out, level + 1, properties);
            }
        }
        --level;
    };
    walk(this, enter, leave);
}
