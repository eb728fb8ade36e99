/*
 * Rebuilds the blocks, networks, signals and pins of one design in two passes. The first takes the
 * records in file order, makes the objects and notes the numbers of what they refer to. The second
 * looks these numbers up, links trees, networks and pins, and checks the result. Blocks belong to
 * blocks_ until everything has passed, and only then go to the design through its roots. Pins find
 * their numbers by position alone, so pins_ must keep the order of blocks_ and of the pins within
 * each block.
 */
#include "tools/netlist/database/files/detail/HierarchyReader.h"

#include <limits>

#include "tools/netlist/database/detail/PrimitiveTable.h"
#include "tools/netlist/database/detail/ShortLists.h"

namespace netlist {
namespace {

// By their codes, from 1.
constexpr const char* kOldFamilies[] = {"dq3000", "act1", "pasic1", "dq4000", "mpa1000", "dq4000a", "orca"};

// What the old numbers from that of RN_PRIM_RAM on meant.
constexpr RN_PRIMITIVE_TYPE kOldPrimitives[] = {RN_PRIM_RETIRED, RN_PRIM_RAM, RN_PRIM_ROM, RN_PRIM_MUX,
                                                RN_PRIM_SFF};

// The low bits of a packed pin's first reference tell which others follow.
constexpr Reference kInnerFollows = 1;
constexpr Reference kMappingFollows = 2;

// The cast is unchecked, so this is only for pins that readPins made with PinForm::Primitive.
RN_PIN_PRIMITIVE& primitivePin(const std::unique_ptr<RN_PIN>& pin) {
    return static_cast<RN_PIN_PRIMITIVE&>(*pin);
}

}  // namespace

void HierarchyReader::read() {
    // The roots are only numbers as yet, since no block has been read.
    const Reference logicalRoot = input_.u32();
    const Reference physicalRoot = input_.u32();
    design_.nextLogicalTag_ = input_.i32();
    design_.nextPhysicalTag_ = input_.i32();
    design_.nextNetworkTag_ = input_.i32();
    for (std::uint32_t left = input_.u32(); left > 0; --left) readBlock();
    for (std::uint32_t left = input_.u32(); left > 0; --left) readNetwork();
    const std::uint32_t globals = input_.u32();
    require(globals <= kShortListLimit);
    for (std::uint32_t left = globals; left > 0; --left)
        design_.listGlobal(readSignal(globalSignals_).release());

    // The logical root is at 0 and the physical one at 1, so linkTrees can use a bool as the
    // index.
    const std::array roots{references_.find<RN_BLOCK*>(logicalRoot),
                           references_.find<RN_BLOCK*>(physicalRoot)};
    // The order matters: linkPin compares a signal's owner with the block's parent, which
    // linkTrees sets, and the networks of two signals, which linkNetworks sets.
    linkTrees(roots);
    linkNetworks();
    linkPins();
    checkNetworks();

    // Nothing is lost by letting go here, because linkTrees has shown that the roots reach every
    // block.
    for (PendingBlock& pending : blocks_) std::ignore = pending.block.release();
    for (RN_BLOCK* const root : roots) {
        if (root) design_.setRoot(root);
    }
    for (const Reference number : ownNumbers_) references_.close(number);  // to the next design of a library
}

template <class Thing>
void HierarchyReader::enter(Reference number, Thing* thing) {
    // The number is also kept in ownNumbers_, so that read() can close it when the design is
    // complete.
    references_.add(number, thing);
    ownNumbers_.push_back(number);
}

void HierarchyReader::readNetwork() {
    const ObjectRecord record = file_.readObject(false);
    const int tag = input_.i32();
    auto* const network = new RN_NETWORK(tag);
    // The design owns the network before anything that can throw is called, so a damaged record
    // doesn't leak it.
    design_.networks_.l_append(network);
    FileReader::giveProperties(*network, record);
    enter(input_.u32(), network);
}

Owned<RN_SIGNAL> HierarchyReader::readSignal(std::deque<PendingSignal>& pending) {
    const ObjectRecord record = file_.readObject();
    Owned<RN_SIGNAL> signal(new RN_SIGNAL(record.name));
    FileReader::giveProperties(*signal, record);
    enter(input_.u32(), signal.get());
    // Networks come after the blocks in the file, so the signal's network can only be noted by
    // number here.
    pending.push_back({signal.get(), input_.u32()});
    return signal;
}

Owned<RN_MAPSIGNAL> HierarchyReader::readMapSignal() {
    const ObjectRecord record = file_.readObject();
    // The owner is null because the block is made only after its pins have been read. readBlock
    // fills it in.
    Owned<RN_MAPSIGNAL> signal(new RN_MAPSIGNAL(nullptr, record.name));
    FileReader::giveProperties(*signal, record);
    enter(input_.u32(), signal.get());
    if (file_.isBefore(kShortMapSignals)) input_.u8();
    return signal;
}

void HierarchyReader::readFamilyCode(ObjectRecord& block) {
    // The byte is consumed in any case, even where the version gives it no meaning. Code 0 means
    // no family, code 4 picks entry 3, "dq4000", and code 8 is beyond the seven names.
    const std::uint8_t code = input_.u8();
    if (file_.isBefore(kFamilyCodes) || code == 0) return;
    // The one fault after which nothing else is lost, so reading goes on.
    if (!expect(code <= std::size(kOldFamilies), RN_INVALID_DATA)) return;
    block.properties.emplace_back("PHYSICAL", RN_PROPERTY::Text{kOldFamilies[code - 1]});
}

// Which class it is shows only with its pins, which come last.
void HierarchyReader::readBlock() {
    const std::uint8_t type = input_.u8();
    // The type is used as bits from here on: RN_PHYSICAL_BLOCK tells the side and
    // RN_LOGICAL_PRIMITIVE tells a primitive from a plain block.
    require(type <= RN_PHYSICAL_PRIMITIVE);
    ObjectRecord record = file_.readObject();
    const int tag = input_.i32();
    const Reference number = input_.u32();
    PendingBlock pending;
    pending.parent = input_.u32();
    // These wait here with an owner until there is a block to take them.
    std::vector<Owned<RN_SIGNAL>> signals;
    for (std::uint32_t left = input_.u32(); left > 0; --left) signals.push_back(readSignal(localSignals_));

    std::vector<Owned<RN_MAPSIGNAL>> mapSignals;
    bool user = false;
    if (type & RN_PHYSICAL_BLOCK) {
        for (std::uint16_t left = input_.u16(); left > 0; --left) mapSignals.push_back(readMapSignal());
    } else {
        // Only a logical block can lie on a physical one, so for physical blocks this number stays
        // 0 and linkTrees passes over it.
        pending.physicalParent = input_.u32();
        if (file_.isBefore(kNoFamilyCodes)) readFamilyCode(record);
        user = input_.u8() != 0;
    }

    // This may append a property to the record, so giveProperties has to come later. It also adds
    // the block's entries to pins_, and the block must join blocks_ before another block's pins
    // are read.
    pending.block = readPinPart(static_cast<RN_BLOCK_TYPE>(type), tag, record);
    RN_BLOCK& block = *blocks_.emplace_back(std::move(pending)).block;
    FileReader::giveProperties(block, record);
    enter(number, &block);
    if (user) block.as_logical()->set_user(true);
    for (auto& signal : signals) block.add_signal(signal.release());
    for (auto& signal : mapSignals) {
        signal->owner_ = &block;
        block.as_physical()->mapSignals_.l_append(signal.release());
    }
}

Owned<RN_BLOCK> HierarchyReader::readPinPart(RN_BLOCK_TYPE type, int tag, ObjectRecord& record) {
    const bool physical = type & RN_PHYSICAL_BLOCK;
    const auto plainBlock = [&](Pins pins) {
        if (physical) return Owned<RN_BLOCK>(new RN_PHYSBLOCK(tag, record.name, std::move(pins)));
        return Owned<RN_BLOCK>(new RN_LOGBLOCK(tag, record.name, std::move(pins)));
    };
    if (!(type & RN_LOGICAL_PRIMITIVE)) return plainBlock(readPins(PinForm::Plain));

    const RN_PRIMITIVE_TYPE primitiveType = readPrimitiveType();
    if (primitiveType == RN_PRIM_RETIRED) {
        // A retired primitive lives on as a plain block with a new tag from the design's counter
        // for its side. A counter at the greatest int is refused before takeTag uses it.
        require(design_.nextBlockTag(physical) < std::numeric_limits<int>::max());
        tag = RN_DESIGN::takeTag(design_.nextBlockTag(physical));
        record.properties.emplace_back("TERMINAL", RN_PROPERTY::Value());
        // The pins still have the bytes of a primitive's pins, which must be read although a plain
        // pin has no place for them.
        return plainBlock(readPins(PinForm::PrimitiveAsPlain));
    }
    Pins pins = readPins(PinForm::Primitive);
    updatePins(primitiveType, pins);
    // This is asked before the pins are moved into the block, which leaves the vector empty in any
    // case.
    const bool mayBePinless = pins.empty() && shapeOf(primitiveType)->rows() > 0;
    Owned<RN_BLOCK> block;
    if (physical) {
        block.reset(new RN_PHYSPRIM(tag, record.name, primitiveType, std::move(pins)));
    } else {
        block.reset(new RN_LOGPRIM(tag, record.name, primitiveType, std::move(pins)));
    }
    // No pins at all will do if the shape has rows. Otherwise the pins have to suit the type.
    require(mayBePinless || block->get_primitive()->hasPinsOfType());
    return block;
}

RN_PRIMITIVE_TYPE HierarchyReader::readPrimitiveType() {
    const auto type = static_cast<RN_PRIMITIVE_TYPE>(input_.u8());
    if (file_.isBefore(kPresentPrimitives) && type >= RN_PRIM_RAM) {
        // The old number RN_PRIM_RAM gives RN_PRIM_RETIRED, the one after it gives RN_PRIM_RAM,
        // and RN_PRIM_RAM + 5 is already past the table.
        require(type - RN_PRIM_RAM < std::ssize(kOldPrimitives));
        return kOldPrimitives[type - RN_PRIM_RAM];
    }
    // A retired primitive needs no shape, because readPinPart makes a plain block of it.
    require(type == RN_PRIM_RETIRED || shapeOf(type));
    return type;
}

HierarchyReader::PinReferences HierarchyReader::readPinReferences() {
    if (file_.isBefore(kPackedPins) || !file_.isBefore(kNoPackedPins)) {
        return {input_.u32(), input_.u32(), input_.u32()};
    }
    const Reference first = input_.u32();
    // A packed first number of 9 means reference 8 with an inner one following and no mapping.
    // Missing ones are 0, which finds nothing later. The braces keep the reads in file order.
    return {first & ~(kInnerFollows | kMappingFollows), first & kInnerFollows ? input_.u32() : 0,
            first & kMappingFollows ? input_.u32() : 0};
}

HierarchyReader::Pins HierarchyReader::readPins(PinForm form) {
    constexpr std::uint16_t kUsualPins = 8;
    const std::uint16_t count = input_.u16();
    Pins pins;
    // The count may come from a damaged file, so memory for more than 8 pins is taken only as they
    // are really read.
    pins.reserve(std::min(count, kUsualPins));
    while (pins.size() < count) {
        const ObjectRecord record = file_.readObject();
        // Exactly one entry for each pin, in the same order, is what linkPins relies on.
        pins_.push_back(readPinReferences());
        const auto direction = static_cast<RN_PIN_TYPE>(input_.u8());
        const bool mapInverted = !file_.isBefore(kMapInversion) && input_.u8() != 0;
        const auto kind = static_cast<RN_PIN_PRIMITIVE_TYPE>(form == PinForm::Plain ? 0 : input_.u8());
        const bool inverted = form != PinForm::Plain && input_.u8() != 0;
        // PrimitiveAsPlain takes the other branch, where the kind and the inversion just read are
        // dropped.
        if (form == PinForm::Primitive) {
            primitivePin(pins.emplace_back(new RN_PIN_PRIMITIVE(record.name, direction, kind)))
                .set_inverted(inverted);
        } else {
            pins.emplace_back(new RN_PIN(record.name, direction));
        }
        pins.back()->set_mapinverted(mapInverted);
        FileReader::giveProperties(*pins.back(), record);
    }
    return pins;
}

// Makes the pins of a primitive of an old file those of today.
void HierarchyReader::updatePins(RN_PRIMITIVE_TYPE type, Pins& pins) {
    // The steps below use the first pin and the place before the last, which need at least one
    // pin.
    if (pins.empty()) return;
    const auto changeKind = [&](RN_PIN_PRIMITIVE_TYPE from, RN_PIN_PRIMITIVE_TYPE to) {
        for (const auto& pin : pins) {
            if (primitivePin(pin).kind_ == from) primitivePin(pin).kind_ = to;
        }
    };
    if (file_.isBefore(kPullsHaveOutputs) && (type == RN_PRIM_PULLUP || type == RN_PRIM_PULLDOWN)) {
        primitivePin(pins.front()).kind_ = RN_KIND_OUT;
    }
    if (file_.isBefore(kRamClocks) && type == RN_PRIM_RAM) changeKind(RN_KIND_CE, RN_KIND_CLK);
    if (file_.isBefore(kPresentPrimitives) && (type == RN_PRIM_RAM || type == RN_PRIM_ROM)) {
        changeKind(RN_KIND_CTL, RN_KIND_ADR);
    }
    if (file_.isBefore(kLatchEnables) && type == RN_PRIM_LATCH) {
        // The new pin goes before the last one: of three pins, the last moves from index 2 to 3.
        // This block's entries are still the end of pins_, so an entry of zeros goes to the same
        // place there. Without it, the last pin and all pins of later blocks would get their
        // neighbours' numbers.
        pins.emplace(pins.end() - 1, new RN_PIN_PRIMITIVE("GE", RN_PIN_IN, RN_KIND_CE));
        pins_.insert(pins_.end() - 1, PinReferences());
    }
}

void HierarchyReader::linkTrees(const std::array<RN_BLOCK*, 2>& roots) {
    for (const auto& [block, parentNumber, physicalNumber] : blocks_) {
        if (RN_BLOCK* const parent = references_.find<RN_BLOCK*>(parentNumber)) {
            // A tree is wholly logical or wholly physical. Blocks of the two sides meet only
            // through moveOnto.
            require(parent->is_physical() == block->is_physical());
            parent->add_child(block.get());
        }
        if (RN_BLOCK* const physical = references_.find<RN_BLOCK*>(physicalNumber)) {
            require(physical->is_physical());
            block->as_logical()->moveOnto(physical->as_physical());
        }
    }
    // The roots reach neither a further root nor blocks that are their own ancestors.
    std::size_t reached = 0;
    for (const bool physical : {false, true}) {
        RN_BLOCK* const root = roots[physical];
        if (!root) continue;
        // A root with a parent would be part of another tree, or of a ring.
        require(!root->get_parent() && root->is_physical() == physical);
        reached += root->subtree().size();
    }
    // The two trees lie on different sides and share no block, so the sum counts none twice. If
    // two of five blocks are each other's parent, the roots reach at most three, and the file is
    // refused.
    require(reached == blocks_.size());
}

void HierarchyReader::linkNetworks() {
    for (const auto* const signals : {&globalSignals_, &localSignals_}) {
        for (const auto& [signal, number] : *signals) {
            RN_NETWORK* const network = references_.find<RN_NETWORK*>(number);
            // The number 0 finds null, so a signal without a network is refused as well.
            require(network);
            network->add_signal(signal);
        }
    }
}

void HierarchyReader::linkPin(RN_BLOCK& block, std::uint16_t index, const PinReferences& numbers) {
    RN_PIN& pin = *block.get_pin(index);
    for (const RN_PIN::Side side : {RN_PIN::Outside, RN_PIN::Inside}) {
        RN_SIGNAL* const signal = references_.find<RN_SIGNAL*>(numbers[side]);
        // The number 0 leaves this side of the pin unconnected.
        if (!signal) continue;
        // The signal inside belongs to the block itself, the one outside to the block's parent.
        // Global signals are exempt from this.
        const RN_BLOCK* const scope = side == RN_PIN::Inside ? &block : block.get_parent();
        require((signal->isglobal() || signal->get_owner() == scope) &&
                RN_DESIGN::sideOf(&block, signal) == side);
        pin.attach(side, signal, &block, index);
    }
    if (RN_MAPSIGNAL* const signal = references_.find<RN_MAPSIGNAL*>(numbers[RN_PIN::Mapping])) {
        // A pin of a physical block may attach to a map signal only while that has no ownConn_, so
        // two such pins can't share one.
        require(signal->get_owner() == block.physical_home() && !(block.is_physical() && signal->ownConn_));
        signal->attach(&block, index, pin.get_mapinverted());
    }
    const RN_SIGNAL* const outer = pin.get_parent_signal();
    const RN_SIGNAL* const inner = pin.get_child_signal();
    // A pin that is connected on both sides joins two signals of one network, never two networks.
    require(!outer || !inner || outer->get_network() == inner->get_network());
}

void HierarchyReader::linkPins() {
    // There is no test for the end, because readPins and updatePins add an entry for each pin they
    // make.
    auto numbers = pins_.begin();
    for (const PendingBlock& pending : blocks_) {
        RN_BLOCK& block = *pending.block;
        for (std::uint16_t index = 0; index < block.get_pin_count(); ++index)
            linkPin(block, index, *numbers++);
        // This has to wait until the block's pins are linked. A map signal that still has no
        // ownConn_ then is refused.
        if (const RN_BASEPHYSBLOCK* const physical = block.as_physical()) {
            require(
                !physical->mapSignals_.find_if([](const RN_MAPSIGNAL* signal) { return !signal->ownConn_; }));
        }
    }
}

void HierarchyReader::checkNetworks() const {
    // An empty network can be seen only after linkNetworks has given out the signals.
    for (const RN_NETWORK* const network : design_.networks()) require(!network->signals().empty());
}

}  // namespace netlist
