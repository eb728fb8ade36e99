// Grafting, flattening and remapping.
#include "tests/support/TestMessages.h"
#include "tools/netlist/database/testing/NetlistTest.h"

namespace {

using testing::HasSubstr;

// Tests how a design takes in another, how a block is dissolved into its parent, and how logical
// pins are tied to physical ones, moved and swapped. Each of the three fixtures builds a few small
// blocks in its members, on top of the design_ and top_ that it inherits. The tests call the
// design and compare names, printed properties and reported statuses. Several end with isSound, to
// show that the links within the design still agree after a change or a refusal.
class Grafting : public NetlistTest {
protected:
    // Case does not count and the kinds are not crossed. The name of a pin that fails to match
    // ends up in badPin_.
    RN_BLOCK* graft(RN_BLOCK* instance, bool strict = false) {
        return design_->graft(instance, source_, false, false, &badPin_, strict);
    }

    // Declared before root_, whose initializer uses it.
    RN_DESIGN* const source_ = environment_.create_design("adder", RN_SMALL_DESIGN);
    RN_BLOCK* const root_ = block(source_, nullptr, "root", {"A", "B", "C"});
    const char* badPin_ = nullptr;
};

TEST_F(Grafting, BeginsWithAnInstanceOfThePinsInUse) {
    root_->get_pin(1)->create_prop("UNUSED", RN_PROP_NODATA);
    // C is pin 2 of the root but pin 1 of the instance, since B is left out.
    root_->get_pin(0)->create_prop("SETUP", RN_PROP_PINREF_DATA{.pin_index = 2});
    // Refers to the pin that is left out, so the copy refers to none.
    root_->get_pin(2)->create_prop("HOLD", RN_PROP_PINREF_DATA{.pin_index = 1});
    root_->create_prop("TYPE", "other");
    const RN_BLOCK* const instance = design_->instantiate(top_, source_, false);
    EXPECT_EQ(pinsOf(instance), Names({"A", "C"}));
    EXPECT_THAT(propertiesOf(instance->get_pin(0)), HasSubstr("Pin 1,"));
    EXPECT_THAT(propertiesOf(instance->get_pin(1)), HasSubstr("Pin none,"));
    EXPECT_EQ(propertiesOf(instance), "\"TYPE\" = \"adder\"\n");
    // The source has only a logical root, and crossing from a logical parent asks for a physical
    // one.
    EXPECT_EQ(design_->instantiate(top_, source_, true), nullptr);
}

TEST_F(Grafting, MatchesPinsByNameAndAddsThoseThatAreMissing) {
    RN_BLOCK* const gate = source_->create_logprim(root_, RN_PRIM_BUF, RN_NO_WIDTH, "gate");
    wire(source_, root_, "a", {{root_, 0}, {gate, 0}});
    root_->get_pin(0)->set_type(RN_PIN_IN);
    root_->get_pin(0)->create_prop("SETUP", RN_PROP_PINREF_DATA{1, 1, RN_EDGE_RISE, 2});
    // Other case and other order, so the root's A goes to pin 1 and C to pin 0, while B is added
    // as pin 2.
    RN_BLOCK* const instance = block(top_, "u1", {"c", "a"});
    instance->get_pin(1)->create_prop("PAD", 3);
    instance->get_pin(1)->create_prop("INVERTED", RN_PROP_NODATA);
    const RN_SIGNAL* const outer = wire(top_, "outer", {{instance, 1}});

    ASSERT_EQ(graft(instance), instance);
    EXPECT_EQ(pinsOf(instance), Names({"c", "a", "B"}));
    // The copied inner signal belongs to the same network as the outer one, being joined to it
    // through the pin.
    EXPECT_EQ(namesOf(outer->get_network()->signals()), Names({"outer", "a"}));
    EXPECT_EQ(instance->get_pin(1)->get_type(), RN_PIN_IN);
    // PAD has left the pin, INVERTED stays although it was pushed inside, and the reference to C
    // went from 2 to 0.
    EXPECT_EQ(propertiesOf(instance->get_pin(1)), "\"INVERTED\"\n\"SETUP\" = UNKNOWN Pin 0, RISE (1, 1)\n");
    EXPECT_EQ(propertiesOf(outer->get_network()), "\"PAD\" = 3\n");
    // The gate is behind the inverted pin, so its own input now carries the inversion.
    EXPECT_TRUE(instance->children().first()->get_primitive()->get_prim_pin(0)->get_inverted());
}

TEST_F(Grafting, NamesThePinThatDoesNotMatch) {
    // B and C are merely missing and could be added; D has no partner in the root, and that is the
    // error.
    EXPECT_FALSE(graft(block(top_, "u1", {"A", "D"})));
    EXPECT_STREQ(badPin_, "D");
    // A primitive cannot be given pins, so the first pin of the root that it lacks is reported.
    EXPECT_FALSE(graft(cell(top_, RN_PRIM_BUF)));
    EXPECT_STREQ(badPin_, "A");
}

TEST_F(Grafting, WantsTheSameGlobalSignalOnBothSides) {
    // Without an owner the signal is global, and it is tied to the root's pin from the inside.
    wire(source_, nullptr, "reset", {{root_, 0}});
    RN_BLOCK* const instance = block(top_, "u1", {"A"});
    RN_SIGNAL* const global = wire(nullptr, "clear", {{instance, 0}});
    EXPECT_FALSE(graft(instance));
    EXPECT_EQ(statuses(), Statuses{RN_BAD_DESIGN});
    // Differs from the inner name only in case, which the fixture's graft ignores.
    global->set_name("RESET");
    EXPECT_TRUE(graft(instance));
    // The graft cut this connection in the source design itself.
    EXPECT_EQ(root_->get_pin(0)->get_child_signal(), nullptr);
}

TEST_F(Grafting, CannotPushAnInversionBackUp) {
    // Ties two pins of the root to each other, so an inversion at A would have to leave again
    // through B.
    wire(source_, root_, "through", {{root_, 0}, {root_, 1}});
    RN_BLOCK* const instance = block(top_, "u1", {"A", "B"});
    instance->get_pin(0)->create_prop("INVERTED", RN_PROP_NODATA);
    EXPECT_FALSE(graft(instance));
    EXPECT_EQ(statuses(), Statuses{RN_BAD_DESIGN});
    // The refusal comes after the contents were copied, and the design must hold together even so.
    EXPECT_TRUE(isSound(design_));
}

TEST_F(Grafting, ReplacesTheInstanceByAPrimitiveRoot) {
    // Made without a parent, so it takes the place of root_ as the source's logical root.
    source_->create_logprim(nullptr, RN_PRIM_TRI, RN_NO_WIDTH, nullptr);  // IN OUT CTL
    RN_BLOCK* const slice = block(design_->create_phys_root(), "slice", {"CTL", "IN", "OUT"});
    // CTL, IN and OUT are pins 0, 1 and 2 here but 2, 0 and 1 of the primitive, so each check
    // below tells the two numberings apart.
    RN_BLOCK* const instance = block(top_, "u1", {"CTL", "IN", "OUT"});
    const int tag = instance->get_tag();
    RN_SIGNAL* const enable = wire(top_, "enable", {{instance, 0}});
    instance->get_pin(0)->create_prop("INVERTED", RN_PROP_NODATA);
    instance->get_pin(2)->create_prop("PINDELAY", RN_PROP_PINREF_DATA{1, 1, RN_EDGE_RISE, 0});
    // Has to precede the map connection, which only a mapped block can get.
    design_->set_block_phys_parent(instance, slice);
    slice->as_physical()->create_map_signal(0, "m")->create_mapconn(instance->as_logical(), 0);
    instance->get_pin(0)->set_mapinverted(true);

    RN_BLOCK* const logical = graft(instance);
    // The slice is physical and the source has no physical root, so it gets the logical primitive
    // as well. It comes second, so it has to take over a logical block that was itself just
    // replaced.
    RN_BLOCK* const physical = graft(slice);
    ASSERT_TRUE(logical && logical->get_primitive() && physical && physical->get_primitive());
    EXPECT_EQ(namesOf(top_->children()), Names{"u1"});
    EXPECT_EQ(logical->get_tag(), tag);
    EXPECT_EQ(logical->get_pin(2)->get_parent_signal(), enable);
    EXPECT_TRUE(logical->get_primitive()->get_prim_pin(2)->get_inverted());
    // PINDELAY moved with OUT from pin 2 to pin 1, and its reference to CTL from 0 to 2.
    EXPECT_THAT(propertiesOf(logical->get_pin(1)), HasSubstr("Pin 2,"));
    EXPECT_EQ(logical->physical_home(), physical);
    // The map signal was made at pin 0 of the slice, its CTL, which is pin 2 of the primitive.
    EXPECT_EQ(logical->get_pin(2)->get_map_signal()->get_owner_idx(), 2);
    EXPECT_TRUE(logical->get_pin(2)->get_mapinverted());
    EXPECT_TRUE(isSound(design_));
}

// Parameters inside the source take their values from the instance: WHO from its name, SIZE from
// its WIDTH. The pin's SIZE becomes 1, the WIDTH of the instance's pin that it is wired to, and
// not the block's 8.
TEST_F(Grafting, ResolvesParameters) {
    RN_BLOCK* const part = block(source_, root_, "part", {"X"});
    wire(source_, root_, "a", {{root_, 0}, {part, 0}});
    part->create_parameter("WHO", "name");
    part->create_parameter("SIZE", "WIDTH");
    part->create_parameter("OPEN", "MISSING");
    part->get_pin(0)->create_parameter("SIZE", "WIDTH");
    for (const bool strict : {false, true}) {
        RN_BLOCK* const instance = block(top_, "u1", {"A"});
        instance->create_prop("WIDTH", 8);
        instance->get_pin(0)->create_prop("WIDTH", 1);
        const RN_BLOCK* const copy = graft(instance, strict)->children().first();
        // OPEN finds no value. It stays as a reference in the lenient run and is gone in the
        // strict one.
        EXPECT_EQ(propertiesOf(copy), std::string(strict ? "" : "\"OPEN\" = @\"MISSING\"\n") +
                                          "\"WHO\" = \"u1\"\n\"SIZE\" = 8\n");
        EXPECT_EQ(propertiesOf(copy->get_pin(0)), "\"SIZE\" = 1\n");
    }
    // Differs from the parameter SIZE only in case, yet counts as the same name and stops the
    // strict run.
    part->create_prop("size", 4);
    EXPECT_FATAL(graft(block(top_, "u2"), true), "parameter 'SIZE' already resolved");
}

// A unit within top_ that holds one part; the tests dissolve the unit and look at what reaches
// top_.
class Flattening : public NetlistTest {
protected:
    RN_BLOCK* const unit_ = block(top_, "unit", {"A", "B", "C"});
    RN_BLOCK* const part_ = block(unit_, "part", {"X", "Y"});
};

TEST_F(Flattening, MovesUpUnderTheNameOfTheBlock) {
    const RN_SIGNAL* const outer = wire(top_, "outer", {{unit_, 0}});
    // Meets outer at pin 0 of the unit. The two become one under the outer name, and the alias is
    // kept with the unit's name in front.
    wire(unit_, "inner", {{unit_, 0}, {part_, 0}})->create_prop("SIG_ALIAS", "old");
    wire(unit_, "own", {{part_, 1}});
    // Ties nothing but a pin of the unit, so nothing of it is left in top_.
    wire(unit_, "dangling", {{unit_, 1}});
    unit_->create_prop("TYPE", "adder");
    unit_->create_prop("LOC", "X0");
    EXPECT_TRUE(design_->eliminate_block(unit_, true, true));
    EXPECT_EQ(namesOf(top_->children()), Names{"unit/part"});
    EXPECT_EQ(namesOf(top_->signals()), Names({"outer", "unit/own"}));
    EXPECT_EQ(part_->get_pin(0)->get_parent_signal(), outer);
    EXPECT_EQ(propertiesOf(outer), "\"SIG_ALIAS\" = \"unit/old\"\n");
    // LOC is handed down to the part, while TYPE, which describes the unit itself, is not.
    EXPECT_EQ(propertiesOf(part_), "\"LOC\" = \"X0\"\n");
}

// The mark keeps the unit's name out of the part's name, and it is not handed down itself.
TEST_F(Flattening, KeepsTheNamesInATransparentBlock) {
    unit_->create_prop("TRANSPARENT", RN_PROP_NODATA);
    design_->eliminate_block(unit_, true, false);
    EXPECT_EQ(namesOf(top_->children()), Names{"part"});
    EXPECT_EQ(part_->get_prop_count(), 0);
}

TEST_F(Flattening, LetsAGlobalSignalSurviveAndElseTheLargerOne) {
    top_->set_user(true);
    unit_->as_logical()->set_user(true);
    RN_BLOCK* const many = block(top_, "many", {"0", "1", "2"});
    // Joins all three pins of the unit, so that large, small and global must become one signal.
    wire(unit_, "through", {{unit_, 0}, {unit_, 1}, {unit_, 2}});
    wire(top_, "large", {{unit_, 0}, {many, 0}, {many, 1}, {many, 2}});
    wire(top_, "small", {{unit_, 1}});
    const RN_SIGNAL* const global = wire(nullptr, "global", {{unit_, 2}});
    design_->eliminate_block(unit_, false, false);
    EXPECT_EQ(top_->get_signal_count(), 0U);
    // Just the three pins of many; those of the unit went with it.
    EXPECT_EQ(global->get_conn_count(), 3U);
    // The aliases stand in the order of the pins: small went into the larger signal at pin 1, and
    // that into the global one at pin 2.
    EXPECT_EQ(propertiesOf(global),
              "\"USER_SIGNAL\"\n\"SIG_ALIAS\" = \"small\"\n\"SIG_ALIAS\" = \"large\"\n");
}

// A gate that is mapped onto a slice, with its pin 0 tied to the slice's pin A, inverted.
class Remapping : public NetlistTest {
protected:
    // Runs after all the members below are set up. The gate has to be mapped onto the slice before
    // its pin can be tied.
    Remapping() {
        design_->set_block_phys_parent(gate_, slice_);
        mapSignal_->create_mapconn(gate_, 0);
        gate_->get_pin(0)->set_mapinverted(true);
    }
    bool swap(RN_BLOCK* swapped, const std::vector<std::uint16_t>& map) {
        return design_->swap_conns(swapped, map.data(), static_cast<std::uint16_t>(map.size()));
    }

    RN_LOGPRIM* const gate_ = design_->create_logprim(top_, RN_PRIM_AND, 2, "gate");
    RN_BLOCK* const chip_ = design_->create_phys_root();
    RN_BASEPHYSBLOCK* const slice_ = block(chip_, "slice", {"A", "B", "C"})->as_physical();
    RN_BASEPHYSBLOCK* const target_ = block(chip_, "target", {"A", "B", "C"})->as_physical();
    RN_MAPSIGNAL* const mapSignal_ = slice_->create_map_signal(0, "m");
};

TEST_F(Remapping, TiesOnlyPinsOfMappedBlocks) {
    // A pin has one map signal at most; asking again returns the first and reports RN_REDUNDANT.
    EXPECT_EQ(slice_->create_map_signal(0, "again"), mapSignal_);
    // Each call returns false, so the chain runs to its end and reports one status per call, in
    // this order: no map signal at pin 1, a block that is not mapped, a pin that the gate lacks,
    // and a connection that may not go.
    EXPECT_FALSE(slice_->delete_map_signal(1) || mapSignal_->create_mapconn(top_, 0) ||
                 mapSignal_->create_mapconn(gate_, 3) ||
                 mapSignal_->delete_mapconn(mapSignal_->conns().first()));
    EXPECT_EQ(statuses(),
              Statuses({RN_REDUNDANT, RN_BAD_OWNER_INDEX, RN_BAD_BLOCK, RN_BAD_PIN, RN_BAD_CONNECTION}));
    // Deleting the physical tree must also clear what the surviving gate knows of it: parent, map
    // signal and inversion.
    design_->delete_block(chip_, nullptr);
    EXPECT_FALSE(gate_->get_phys_parent() || gate_->get_pin(0)->get_map_signal() ||
                 gate_->get_pin(0)->get_mapinverted());
}

TEST_F(Remapping, MovesBlocksAndTheMapSignalsThatSayWhere) {
    // Sends the map signal of the slice's pin 0 to pin 2 of the target.
    slice_->get_pin(0)->create_prop("AXMVMAP", 2);
    slice_->create_map_signal(1, "stays")->create_mapconn(gate_, 1);
    EXPECT_TRUE(design_->move_mapping(target_, {slice_}));
    EXPECT_EQ(gate_->get_phys_parent(), target_);
    EXPECT_EQ(gate_->get_pin(0)->get_map_signal(), target_->get_pin(2)->get_map_signal());
    EXPECT_TRUE(gate_->get_pin(0)->get_mapinverted());
    EXPECT_EQ(slice_->get_pin(0)->get_map_signal(), nullptr);
    EXPECT_STREQ(gate_->get_pin(1)->get_map_signal()->get_name(), "stays");
    // The moved mapping must also survive being written out and read back.
    EXPECT_TRUE(isSound(designFrom(bytesOf(design_))));
}

TEST_F(Remapping, RefusesSourcesThatDoNotBelongTogether) {
    const Port::TestMessages messages;
    // The second source lies within the first, so the two do not stand side by side.
    EXPECT_FALSE(design_->move_mapping(target_, {slice_, block(slice_, "deeper")->as_physical()}));
    EXPECT_THAT(messages.text(), HasSubstr("out of scope block slice/deeper"));
    // A block cannot be both source and target.
    EXPECT_FALSE(design_->move_mapping(slice_, {slice_}));
    EXPECT_EQ(gate_->get_phys_parent(), slice_);
    // The target has pins 0 to 2, so 3 is the first index out of range.
    slice_->get_pin(0)->create_prop("AXMVMAP", 3);
    EXPECT_FATAL(design_->move_mapping(target_, {slice_}), "pin index '3' exceeds");
}

TEST_F(Remapping, SwapsAllThatIsAtThePins) {
    const RN_SIGNAL* const signal = wire(top_, "in", {{gate_, 0}});
    gate_->get_pin(1)->create_prop("TIEOFF", 1);
    EXPECT_TRUE(swap(gate_, {1, 0}));
    EXPECT_EQ(gate_->get_pin(1)->get_parent_signal(), signal);
    EXPECT_EQ(gate_->get_pin(1)->get_map_signal(), mapSignal_);
    EXPECT_TRUE(gate_->get_pin(1)->get_mapinverted());
    // The two dumps joined show TIEOFF just once, so it was moved and not copied; the next line
    // tells to which pin.
    EXPECT_EQ(propertiesOf(gate_->get_pin(0)) + propertiesOf(gate_->get_pin(1)), "\"TIEOFF\" = 1\n");
    EXPECT_TRUE(gate_->get_pin(0)->find_prop("TIEOFF"));
    EXPECT_TRUE(isSound(design_));
    // Index 2 lies beyond the two entries of the map.
    EXPECT_FATAL(swap(gate_, {2, 0}), "bad index in swap map");
    // Pin 0 holds the map signal, but no entry names 0, so no pin would inherit it.
    EXPECT_FATAL(swap(slice_, {1, RN_NO_PIN}), "bad swap map on block slice pin 0");
}

TEST_F(Remapping, JoinsPhysicalPinsThatInheritOneMapSignal) {
    const auto signalAt = [&](std::uint16_t pin) { return slice_->get_pin(pin)->get_parent_signal(); };
    // Pins 0 and 1 both inherit from pin 0. One map signal cannot sit at two pins, so a new signal
    // in the chip ties them together.
    EXPECT_TRUE(swap(slice_, {0, 0}));
    ASSERT_EQ(namesOf(chip_->signals()), Names{"slice.B"});
    EXPECT_TRUE(signalAt(0) == signalAt(1) && signalAt(0)->find_prop("PHYSPINMAP"));
    // Exchanges pins 0 and 2, so the tied pair is now 1 and 2. The signal made before is used
    // again, and the map signal remains at pin 1.
    EXPECT_TRUE(swap(slice_, {2, 1, 0}));
    EXPECT_EQ(chip_->get_signal_count(), 1U);
    EXPECT_TRUE(!signalAt(0) && signalAt(1) && signalAt(1) == signalAt(2));
    EXPECT_EQ(mapSignal_->get_owner_idx(), 1);

    for (const char* pin : {"A", "B"}) chip_->get_nonprimitive()->add_pin(RN_PIN_IN, pin, false);
    chip_->as_physical()->create_map_signal(0, "of a root");
    // The chip is a root, so there is no block around it to own a signal that would tie its pins.
    EXPECT_FALSE(swap(chip_, {0, 0}));
    EXPECT_EQ(statuses(), Statuses{RN_BAD_OWNER});
    EXPECT_TRUE(isSound(design_));
}

}  // namespace
