/*
 * Tests blocks, primitives and the renumbering of pins on small designs. Refused calls are judged
 * by their result and by statuses(), failed checks by the status with which the process ends, and
 * edits by isSound(). The last fixture gives one pin a connection, a map signal and a pin
 * reference, and follows all three through changes of the pins.
 */
#include "tests/support/TestMessages.h"
#include "tools/netlist/database/testing/NetlistTest.h"

namespace {

using testing::HasSubstr;

using Blocks = NetlistTest;

TEST_F(Blocks, AreNamedByTheirPath) {
    RN_BLOCK* const cpu = block(top_, "cpu");
    RN_BLOCK* const glass = block(cpu, "glass");
    RN_BLOCK* const alu = block(glass, "alu");
    glass->create_prop("TRANSPARENT", RN_PROP_NODATA);
    cpu->create_prop("USER_ALIAS", "core");
    EXPECT_STREQ(top_->get_hiername(), "");
    EXPECT_STREQ(alu->get_hiername(), "cpu/alu");
    EXPECT_STREQ(alu->get_hieralias(), "core/alu");
    EXPECT_STREQ(wire(alu, "carry")->get_hiername(), "cpu/alu/carry");
    // The number is the tag, which get_id_string() passes on, not the depth, although alu also
    // lies three below the root.
    EXPECT_STREQ(alu->get_id_string(), "\"alu\" (L3)");
    top_->set_name(nullptr);
    EXPECT_THAT(top_->get_id_string(), testing::MatchesRegex("\\(0x[0-9a-f]+\\) \\(L0\\)"));
    // From here the path replaces the name, and neither tag nor address is shown. The root has no
    // path and by now no name, which leaves only the placeholder.
    environment_.set_dump_diffable(true);
    EXPECT_STREQ(alu->get_id_string(), "\"cpu/alu\"");
    EXPECT_STREQ(top_->get_id_string(), "***UNNAMED***");
}

TEST_F(Blocks, WantDifferentNamesForThePinsInUse) {
    RN_BLOCK* const checked = block(top_, "checked", {"A", "a"});
    checked->get_nonprimitive()->expand_pins(3);
    const Port::TestMessages messages;
    EXPECT_FALSE(checked->check_pins(true));
    checked->get_pin(2)->create_prop("UNUSED", RN_PROP_NODATA);
    EXPECT_TRUE(checked->check_pins(true));
    // Without regard to case, a is a second A, and the message gives the name of the later pin.
    EXPECT_FALSE(checked->check_pins(false));
    EXPECT_THAT(messages.text(), HasSubstr("block 'checked': pin has empty name"));
    EXPECT_THAT(messages.text(), HasSubstr("block 'checked': multiple pins named 'a'"));
    top_->expand_pins(1);
    EXPECT_FATAL(design_->check(), "status 2049");
}

TEST_F(Blocks, FailTheirCheckWhenLinksAreWrong) {
    RN_BLOCK* const pair = block(top_, "pair", {"A", "B"});
    RN_SIGNAL* const signal = wire(top_, "a", {{pair, 0}});
    EXPECT_FATAL(top_->check(environment_.create_design("other", RN_SMALL_DESIGN)), "status 2050");
    EXPECT_FATAL(signal->check(pair), "status 2052");
    EXPECT_FATAL(wire(nullptr, nullptr)->check(nullptr), "status 2052");
    // Pin 1 now has the signal of pin 0, but that signal has a connection for index 0 only, so
    // find_conn() fails for index 1.
    pair->get_pin(1)->copy_pin_data(pair->get_pin(0));
    EXPECT_FATAL(pair->check(design_), "status 2050");
}

TEST_F(Blocks, KnowAWrapperOfTheirOwnType) {
    top_->add_pin(RN_PIN_IN, "A", false);
    top_->create_prop("TYPE", "adder");
    RN_BLOCK* const child = block(top_, "child", {"a"});
    EXPECT_FALSE(design_->isdegenerate());
    child->create_prop("TYPE", "ADDER");
    EXPECT_TRUE(design_->isdegenerate());
    block(design_->create_phys_root(), "slice");
    EXPECT_FALSE(design_->isdegenerate());
    // Pin b has no partner in top_. has_degen_child() is asked directly, since the physical block
    // already makes isdegenerate() false.
    child->get_nonprimitive()->add_pin(RN_PIN_IN, "b", false);
    EXPECT_FALSE(top_->has_degen_child());
}

TEST_F(Blocks, ListTheGlobalSignalsAtTheirChildren) {
    RN_BLOCK* const first = block(top_, "first", {"A"});
    RN_BLOCK* const second = block(top_, "second", {"A"});
    // The block deeper is a child of first, not of top_, so its connection must not appear in the
    // list.
    RN_SIGNAL* const reset = wire(nullptr, "reset", {{first, 0}, {block(first, "deeper", {"A"}), 0}});
    wire(nullptr, "reset", {{second, 0}});
    BLIST_RN_SIGNAL* const list = top_->create_global_siglist(true);
    ASSERT_EQ(namesOf(*list), Names{"reset"});
    // One connection each for first and second, from two signals that are both named reset.
    EXPECT_EQ(list->first()->get_conn_count(), 2U);
    EXPECT_TRUE(list->first()->find_conn(second, 0));
    EXPECT_EQ(first->get_pin(0)->get_parent_signal(), reset);
    RN_BLOCK::delete_global_siglist(list);
    EXPECT_TRUE(isSound(design_));
}

using Primitives = NetlistTest;

TEST_F(Primitives, HaveThePinsAndNamesOfTheirType) {
    const struct {
        RN_PRIMITIVE_TYPE type;
        std::uint16_t width;
        const char* name;
        Names pins;
    } cases[] = {
        {RN_PRIM_AND, 3, "D_AND3", {"IN0", "IN1", "IN2", "OUT"}},
        {RN_PRIM_ROM, 2, "D_LUT2", {"ADR0", "ADR1", "OUT"}},
        {RN_PRIM_RAMD, 2, "D_RAMD4", {"RADR0", "RADR1", "WADR0", "WADR1", "IN", "CLK", "WE", "OUT"}},
        {RN_PRIM_LATCH, RN_NO_WIDTH, "D_LATCH", {"IN", "CLK", "SET", "RST", "GE", "OUT"}},
        {RN_PRIM_MUX, RN_NO_WIDTH, "D_MUX2", {"INA", "INB", "SEL", "OUT"}},
        {RN_PRIM_PAD, RN_NO_WIDTH, "D_UPAD", {"PAD"}},
    };
    for (const auto& [type, width, name, pins] : cases) {
        const RN_LOGPRIM* const primitive = design_->create_logprim(top_, type, width, nullptr);
        EXPECT_STREQ(primitive->get_name(), name);
        EXPECT_EQ(pinsOf(primitive), pins);
        EXPECT_EQ(primitive->get_width(), width);
        for (std::uint16_t pin = 0; pin < pins.size(); ++pin)
            EXPECT_EQ(primitive->get_prim_pinname(pin), pins[pin]);
    }
    EXPECT_TRUE(isSound(design_));
    // The number for a RAM is two to the power of the width, here 2^40, which doesn't fit in 32
    // bits.
    EXPECT_STREQ(RN_PRIMITIVE::get_prim_name(RN_PRIM_RAM, 40), "D_RAM1099511627776");
}

// The name follows the state of the pins at the time of the call: an inverted output makes a
// buffer D_INV, and a connected RN_KIND_CE pin makes a latch D_LATCHE.
TEST_F(Primitives, AreNamedAfterTheUseOfTheirPins) {
    RN_LOGPRIM* const buffer = cell(top_, RN_PRIM_BUF);
    buffer->get_prim_pin(RN_KIND_OUT, RN_NO_PIN)->set_inverted(true);
    EXPECT_STREQ(buffer->get_prim_name(), "D_INV");
    RN_LOGPRIM* const latch = cell(top_, RN_PRIM_LATCH);
    wire(top_, "enable", {{latch, latch->get_prim_index(RN_KIND_CE, 0)}});
    EXPECT_STREQ(latch->get_prim_name(), "D_LATCHE");
    RN_LOGPRIM* const pad = cell(top_, RN_PRIM_PAD);
    pad->get_pin(0)->set_type(RN_PIN_BI);
    EXPECT_STREQ(pad->get_prim_name(), "D_BPAD");
}

TEST_F(Primitives, RefuseWidthsThatTheyCannotHave) {
    // A RAMD has two address pins for each step of width and four others, so 32766 would need 2 *
    // 32766 + 4 = 65536 pins, one more than a block can have.
    for (const auto& [type, width] : {std::pair<RN_PRIMITIVE_TYPE, std::uint16_t>{RN_PRIM_AND, 0},
                                      {RN_PRIM_AND, RN_NO_WIDTH},
                                      {RN_PRIM_MUX, 2},
                                      {RN_PRIM_RAMD, 32766},
                                      {RN_PRIM_RETIRED, RN_NO_WIDTH}}) {
        EXPECT_FALSE(design_->create_logprim(top_, type, width, "refused"));
        EXPECT_EQ(statuses(), Statuses{RN_BAD_PRIMITIVE});
    }
    const RN_LOGPRIM* const pinless = design_->create_logprim(top_, RN_PRIM_AND, 1, "pinless");
    EXPECT_EQ(statuses(), Statuses{RN_BAD_PIN});
    EXPECT_TRUE(designFrom(bytesOf(design_)));
    EXPECT_FATAL(pinless->check(design_), "status 2053");
}

TEST_F(Primitives, SwapInversionsAmongPinsOfOneKind) {
    RN_LOGPRIM* const gate = design_->create_logprim(top_, RN_PRIM_AND, 2, "gate");
    gate->get_prim_pin(0)->set_inverted(true);
    // Both maps pair an input with the output, pin 2, and each refused call leaves its own status.
    const std::uint16_t withOutput[] = {1, 2, 0};
    EXPECT_FALSE(gate->swap_inversions(withOutput, 3) || gate->swap_inversions(withOutput, 2));
    EXPECT_EQ(statuses(), Statuses(2, RN_BAD_PIN));
    const std::uint16_t inputs[] = {1, 0};
    EXPECT_TRUE(gate->swap_inversions(inputs, 2));
    EXPECT_FALSE(gate->get_prim_pin(0)->get_inverted());
    EXPECT_TRUE(gate->get_prim_pin(1)->get_inverted());
}

// A physical block whose pin C has a signal, a map signal and a reference to pin B.
class PinSurgery : public NetlistTest {
protected:
    PinSurgery() { slice_->get_pin(2)->create_prop("SETUP", RN_PROP_PINREF_DATA{.pin_index = 1}); }

    // `index` is where pin C should be now, and `referred` where pin B should be, or RN_NO_PIN
    // once B is gone.
    void expectAt(std::uint16_t index, std::uint16_t referred) {
        RN_PROP_PINREF_DATA reference;
        slice_->get_pin(index)->find_prop("SETUP")->get_data(&reference);
        EXPECT_EQ(reference.pin_index, referred);
        EXPECT_EQ(signal_->conns().first()->get_index(), index);
        EXPECT_EQ(mapSignal_->get_owner_idx(), index);
        EXPECT_TRUE(isSound(design_));
    }

    // The order of declaration matters, since the later members are built from the earlier ones.
    RN_BLOCK* const root_ = design_->create_phys_root();
    RN_BLOCK* const slice_ = block(root_, "slice", {"A", "B", "C"});
    RN_NONPRIMITIVE& pins_ = *slice_->get_nonprimitive();
    RN_SIGNAL* const signal_ = wire(root_, "c", {{slice_, 2}});
    RN_MAPSIGNAL* const mapSignal_ = slice_->as_physical()->create_map_signal(2, "m");
};

TEST_F(PinSurgery, RenumbersAllThatRefersToAPin) {
    // The pins go from A, B, C to first, A, B, C, so C moves to 3 and B, to which it refers, moves
    // to 2.
    EXPECT_EQ(pins_.add_pin(RN_PIN_IN, "first", true), 0);
    expectAt(3, 2);
    EXPECT_TRUE(pins_.remove_pin("a", false));
    expectAt(2, 1);
    EXPECT_TRUE(pins_.reorder_pins(block(top_, "model", {"c", "FIRST", "b"})));
    EXPECT_EQ(pinsOf(slice_), Names({"C", "first", "B"}));
    expectAt(0, 2);
    // Only C has a signal outside, so first and B go, and the reference is left without a pin.
    EXPECT_EQ(pins_.remove_unused_pins(), 2);
    expectAt(0, RN_NO_PIN);
    const auto mapSignals = RN_MAPSIGNAL::get_total_count();
    EXPECT_TRUE(pins_.remove_pin(0));
    EXPECT_EQ(RN_MAPSIGNAL::get_total_count(), mapSignals - 1);
    EXPECT_EQ(signal_->get_conn_count(), 0U);
}

TEST_F(PinSurgery, ChangesNothingWhenItIsRefused) {
    wire(slice_, "inner", {{slice_, 2}});
    // Pin 2 now has signals on both sides, there is no pin 3, two is fewer than the three pins
    // present, and create_pins() wants a block without pins. All four calls run only because each
    // answers false.
    EXPECT_FALSE(pins_.remove_pin(2) || pins_.remove_pin(3) || pins_.expand_pins(2) || pins_.create_pins(4));
    EXPECT_EQ(statuses(), Statuses({RN_BAD_PIN, RN_BAD_PIN, RN_BAD_BLOCK, RN_BAD_BLOCK}));
    EXPECT_FALSE(pins_.reorder_pins(block(top_, "other", {"C", "B", "X"})));
    // Pins 0 and 1 now match the same name, so the second of them finds its place taken.
    pins_.set_pin(0, "b", RN_PIN_IN);
    EXPECT_FALSE(pins_.reorder_pins(block(top_, "twice", {"C", "B", "b"})));
    expectAt(2, 1);
}

}  // namespace
