/*
 * Tests the shared netlist functions on one small hierarchy, in which a network runs from a signal
 * of the root through a unit's pin to a flip-flop. The same fixture serves all suites, under an
 * alias for trimming, properties and value texts, and is built anew for each test. Tests extend it
 * step by step, so later expectations often rest on objects that earlier lines added or deleted.
 * Properties are mostly compared through their dumped text, which also fixes their order.
 */
#include "tools/netlist/utilities/Rnl_Util.h"

#include <climits>

#include "tests/support/TestMessages.h"
#include "tools/netlist/database/testing/NetlistTest.h"

namespace {

using testing::HasSubstr;

// A signal of the root goes on inside a unit, to the input of a flip-flop.
class Searching : public NetlistTest {
protected:
    RN_BLOCK* const unit_ = block(top_, "unit", {"D"});
    RN_LOGPRIM* const load_ = cell(unit_, RN_PRIM_FF, "load");
    // The connection to the unit's pin 0 leads up from the inside; outer_ meets the same pin from
    // the outside. Members are initialised in this order, and each needs those above it.
    RN_SIGNAL* const inner_ = wire(unit_, "inner", {{load_, 0}, {unit_, 0}});
    RN_SIGNAL* const outer_ = wire(top_, "outer", {{unit_, 0}});
    // The network covers both signals, so a search that starts here also reaches the flip-flop on
    // inner_.
    RN_NETWORK* const net_ = outer_->get_network();
    // Starts as true, so that a function which forgets to write false is noticed.
    std::uint8_t multiple_ = true;
};

TEST_F(Searching, FindsObjectsByNameAndType) {
    // A pin without a name must be passed over, and must not match the empty name that is searched
    // below.
    load_->get_pin(0)->set_name(nullptr);
    EXPECT_EQ(Rnl_Util::find_pin(load_, "clk", false), 1);
    EXPECT_EQ(Rnl_Util::find_pin(load_, "clk", true), RN_NO_PIN);
    EXPECT_EQ(Rnl_Util::find_pin(load_, "", true), RN_NO_PIN);
    EXPECT_EQ(Rnl_Util::find_blk(top_, "unit"), unit_);
    // Only direct children are searched, and this block lies one level deeper.
    EXPECT_EQ(Rnl_Util::find_blk(top_, "load"), nullptr);
    EXPECT_EQ(Rnl_Util::find_sig(unit_, "inner"), inner_);
    EXPECT_EQ(Rnl_Util::find_global_sig(design_, "outer"), nullptr);
    EXPECT_EQ(Rnl_Util::find_parent_conn(inner_)->get_block(), unit_);
    top_->create_prop("TYPE", "cell");
    load_->create_prop("TYPE", "CELL");
    const std::unique_ptr<BLIST_RN_BLOCK> typed(Rnl_Util::find_blk_type(top_, "Cell"));
    // The list starts with the block itself and goes down through all levels: load is found
    // although the unit between them has no TYPE.
    EXPECT_EQ(namesOf(*typed), Names({"top", "load"}));
    EXPECT_FATAL(Rnl_Util::find_blk(nullptr, "unit"), "NULL block argument");
    // No pin has this index, so the lookup yields null and ends the process.
    EXPECT_FATAL(Rnl_Util::is_driver(load_, RN_NO_PIN, false), "NULL pin argument");
}

TEST_F(Searching, FindsPrimitivesOnANetwork) {
    // The flip-flop is now on the network twice, at pins 0 and 1. As `multiple` counts
    // connections, not primitives, it stays false for the clock kind alone and becomes true for
    // RN_KIND_ANY.
    design_->create_conn(inner_, load_, 1);
    EXPECT_EQ(Rnl_Util::find_prim(net_, RN_PRIM_FF, RN_KIND_CLK, &multiple_)->get_index(), 1);
    EXPECT_FALSE(multiple_);
    EXPECT_EQ(Rnl_Util::find_prim(net_, RN_PRIM_FF, RN_KIND_ANY, &multiple_)->get_index(), 0);
    EXPECT_TRUE(multiple_);
    EXPECT_EQ(Rnl_Util::find_prim(net_, RN_PRIM_BUF, RN_KIND_ANY, nullptr), nullptr);
}

TEST_F(Searching, FindsDrivers) {
    RN_LOGPRIM* const pull = cell(unit_, RN_PRIM_PULLUP);
    design_->create_conn(inner_, pull, 0);
    EXPECT_EQ(Rnl_Util::find_driver(net_, &multiple_, false), pull);
    EXPECT_FALSE(multiple_);
    EXPECT_EQ(Rnl_Util::find_driver(net_, nullptr, true), nullptr);

    RN_LOGPRIM* const pad = cell(top_, RN_PRIM_PAD);
    pad->get_pin(0)->set_type(RN_PIN_IN);
    design_->create_conn(outer_, pad, 0);
    // The pad on outer_ is found ahead of the pull-up on inner_, although it was connected later.
    EXPECT_EQ(Rnl_Util::find_driver(net_, &multiple_, false), pad);
    EXPECT_TRUE(multiple_);

    RN_BLOCK* const keeper = block(unit_, "keeper");
    design_->create_conn(inner_, keeper, keeper->get_nonprimitive()->add_pin(RN_PIN_BI, "O", false));
    // With the pull-up gone, the keeper is the only candidate left on inner_.
    design_->delete_block(pull, nullptr);
    // The pad still drives the network, but the overload for a signal regards just that signal's
    // own connections. The keeper doesn't count until it has the property.
    EXPECT_EQ(Rnl_Util::find_gatesim_driver(inner_, nullptr, false), nullptr);
    keeper->create_prop("GATESIMTYPE", "d_keeper");
    EXPECT_EQ(Rnl_Util::find_gatesim_driver(inner_, nullptr, false)->get_block(), keeper);
    EXPECT_EQ(Rnl_Util::find_gatesim_driver(inner_, nullptr, true), nullptr);
    // Without the simulator's view a block that is no primitive isn't a driver, whatever its
    // GATESIMTYPE.
    EXPECT_EQ(Rnl_Util::find_driver(inner_, nullptr, false), nullptr);
}

using Trimming = Searching;

TEST_F(Trimming, TakesAwayAllThatLedOnlyToThePin) {
    RN_LOGPRIM* const other = cell(top_, RN_PRIM_FF, "other");
    design_->create_conn(outer_, other, 0);
    // This deletes inner_, which led only to the pin, and takes the unit's pin off outer_. That
    // signal survives because it still feeds the other flip-flop, so its connections go from 2 to
    // 1.
    EXPECT_TRUE(Rnl_Util::trim_signal(design_, load_, 0));
    EXPECT_EQ(unit_->get_signal_count(), 0U);
    EXPECT_EQ(outer_->get_conn_count(), 1U);
    EXPECT_TRUE(Rnl_Util::trim_signal(design_, other, 0));
    EXPECT_EQ(design_->get_network_count(), 0U);
    // The pin is already disconnected, so there is nothing to trim.
    EXPECT_FALSE(Rnl_Util::trim_signal(design_, other, 0));
    EXPECT_TRUE(isSound(design_));
    EXPECT_FATAL(Rnl_Util::trim_signal(design_, load_, 6), "invalid pin index 6 on block unit/load");
}

TEST_F(Trimming, LeavesWhatMayBeDriven) {
    // Each obstacle is removed again before the next one comes, so every refusal has a single
    // cause.
    RN_PROPERTY* const wish = net_->create_prop("NOCLIP", RN_PROP_NODATA);
    EXPECT_FALSE(Rnl_Util::trim_signal(design_, load_, 0));
    net_->delete_prop(wish);

    RN_BLOCK* const model = block(top_, "model");
    model->create_prop("GATESIMTYPE", "any");
    design_->create_conn(outer_, model, model->get_nonprimitive()->add_pin(RN_PIN_OUT, "O", false));
    EXPECT_FALSE(Rnl_Util::trim_signal(design_, load_, 0));
    design_->delete_block(model, nullptr);

    // An input of the root may bring in a value from outside the design, so the pin must stay
    // connected.
    design_->create_conn(outer_, top_, top_->add_pin(RN_PIN_IN, "D", false));
    EXPECT_FALSE(Rnl_Util::trim_signal(design_, load_, 0));
    // An output of the root can't drive the net. Nor does it keep outer_ alive: the whole network
    // goes.
    top_->get_pin(0)->set_type(RN_PIN_OUT);
    EXPECT_TRUE(Rnl_Util::trim_signal(design_, load_, 0));
    EXPECT_EQ(design_->get_network_count(), 0U);
}

using PropertyTools = Searching;

TEST_F(PropertyTools, TellTheStageOfADesign) {
    EXPECT_EQ(Rnl_Util::get_rnl_status(design_), Rnl_Util::RNL_UNKNOWN);
    EXPECT_TRUE(Rnl_Util::create_tstamp_prop(design_, "MAP_TIMESTAMP"));
    EXPECT_EQ(Rnl_Util::get_rnl_status(design_), Rnl_Util::RNL_MAPPED);
    design_->create_prop("anno_timestamp", "yesterday");
    // The older stamp is found in spite of its lower case and its text value. It is replaced, not
    // added to, which is why the answer is false and the type is now integer.
    EXPECT_FALSE(Rnl_Util::create_tstamp_prop(design_, "ANNO_TIMESTAMP"));
    EXPECT_EQ(design_->find_prop("ANNO_TIMESTAMP")->get_type(), RN_PROP_INTEGER);
    // Both stamps are present now, and the later stage wins.
    EXPECT_EQ(Rnl_Util::get_rnl_status(design_), Rnl_Util::RNL_ANNOTATED);
}

TEST_F(PropertyTools, SetOrCreate) {
    const Port::TestMessages messages;
    Rnl_Util::replace_prop(top_, "LOC", "P1");
    Rnl_Util::replace_prop(top_, "loc", "P2");
    // The property holds text, so this leaves "P2" in place and only warns.
    Rnl_Util::replace_prop(top_, "loc", 3);
    EXPECT_THAT(messages.text(), HasSubstr("property loc is not integer type"));
    // The first time is the number of properties before the call, which shows what each pass did:
    // 1 makes the RISE entry, 2 makes a separate FALL entry, and 3 overwrites the RISE entry, as
    // the edges match.
    for (const auto edge : {RN_EDGE_RISE, RN_EDGE_FALL, RN_EDGE_RISE}) {
        Rnl_Util::replace_prop(top_, "DELAY", RN_PROP_TIMING_DATA{top_->get_prop_count(), 9, edge});
    }
    // The argument is the very property that gets deleted, so the copy must be made first. The
    // copy is appended, which moves LOC behind the delays.
    EXPECT_TRUE(Rnl_Util::replace_prop(top_, Rnl_Util::set_prop(top_, "LOC")));  // its own
    EXPECT_EQ(propertiesOf(top_), "\"DELAY\" = RISE (3, 9)\n\"DELAY\" = FALL (2, 9)\n\"LOC\" = \"P2\"\n");
    EXPECT_EQ(Rnl_Util::find_prop(top_, "delay", RN_EDGE_RISE), nullptr);
}

TEST_F(PropertyTools, CollectUpwards) {
    // Each TNM holds the name of its object, so the dump shows where an entry came from. The unit
    // gets none, and the scan must go on past it.
    for (RN_OBJECT* const object :
         std::vector<RN_OBJECT*>{top_, load_, load_->get_pin(0), unit_->get_pin(0)}) {
        object->create_prop("TNM", object->get_name());
        object->create_prop("other", 1);
    }
    BLISTS_RN_PROPERTY list(5);
    Rnl_Util::scan_props(&list, load_, "tnm");
    // Appends to the same list: the flip-flop's pin first, then the unit's pin that inner_ leads
    // up to.
    Rnl_Util::scan_props(&list, load_->get_pin(0), "tnm");
    unit_->copy_properties(&list, true);
    EXPECT_EQ(propertiesOf(unit_),
              "\"TNM\" = \"load\"\n\"TNM\" = \"top\"\n\"TNM\" = \"IN\"\n\"TNM\" = \"D\"\n");
}

TEST_F(PropertyTools, AddUpDelays) {
    RN_PIN* const pin = load_->get_pin(0);
    Rnl_Util::add_delay(pin, "DELAY", RN_PROP_TIMING_DATA{3, 5});
    // Only the first time is set, so 3 + 3 gives 6 while the second stays 5. The two are not put
    // in order.
    Rnl_Util::add_delay(pin, "DELAY", RN_PROP_TIMING_DATA{3});
    // Shows both limits of adding: an unset time takes the new value 1, and INT_MAX + 1 stays at
    // 2147483647 instead of overflowing.
    Rnl_Util::add_delay(pin, "SETUP", RN_PROP_PINREF_DATA{RN_UNSET_TIME, INT_MAX, RN_EDGE_RISE, 1});
    Rnl_Util::add_delay(pin, "SETUP", RN_PROP_PINREF_DATA{1, 1, RN_EDGE_RISE, 1});
    const std::string setup = "\"SETUP\" = UNKNOWN Pin 1, RISE (1, 2147483647)\n";
    EXPECT_EQ(propertiesOf(pin), "\"DELAY\" = UNKNOWN (6, 5)\n" + setup);
    Rnl_Util::clear_delays(pin);
    EXPECT_EQ(propertiesOf(pin), setup);
    // The clock pin has a delay to the output, the data input has none.
    EXPECT_TRUE(Rnl_Util::pin_is_intdelay(load_, 1));
    EXPECT_FALSE(Rnl_Util::pin_is_intdelay(load_, 0));
}

using ValueTexts = Searching;

TEST_F(ValueTexts, BecomePropertiesOfTheRightType) {
    // A message doesn't tell whether there is a property: FIXED gets one although its value is
    // ignored, while the last SETUP row gets none although its message also speaks of ignoring.
    // Numbers too large for an int become floating point, and those too large for that stay text.
    const struct {
        const char* name;
        const char* text;
        const char* value;  // as it is dumped; null for no property
        const char* message = nullptr;
    } cases[] = {
        {"any", "", ""},
        {"any", "12", " = 12"},
        {"any", "1.5e3", " = 1500"},
        {"any", "99999999999", " = 1e+11"},
        {"any", "0x10", " = \"0x10\""},
        {"any", "INF", " = \"INF\""},
        {"any", "1e999", " = \"1e999\""},
        {"LOC", "12", " = \"12\""},
        {"DRIVE", "@WIDTH", " = @\"WIDTH\""},
        {"FIXED", "yes", "", "ignoring FIXED property value"},
        {"DRIVE", "1.5", nullptr, "invalid DRIVE property value (integer expected)"},
        {"OBUFLEVEL", "high", nullptr, "invalid OBUFLEVEL property value (float expected)"},
        {"TS_OBJREF", "x", nullptr, "cannot create TS_OBJREF property (object data required)"},
        {"DELAY", "5", " = UNKNOWN (5, 5)"},
        {"DELAY", "5,", " = UNKNOWN (5, 5)"},
        {"DELAY", " 5, RISE", " = RISE (5, 5)"},
        {"DELAY", "2,7", " = UNKNOWN (2, 7)"},
        {"DELAY", "2,skipped,TOZ", " = TOZ (2, 2)"},
        {"DELAY", "2,7,FALL", " = FALL (2, 7)"},
        {"DELAY", "2,7,rise", nullptr, "Extra data on timing property DELAY"},
        {"DELAY", "2,7,", nullptr, "badly formed data in timing property: 2,7,"},
        {"DELAY", "x", nullptr, "error translating timing value x to long"},
        {"DELAY", "", nullptr, "No value for timing property DELAY"},
        {"SETUP", "CLK,2,7,FALL,RISE", " = RISE Pin 1, FALL (2, 7)"},
        {"SETUP", "clk,2", " = UNKNOWN Pin 1, UNKNOWN (2, 2)"},
        {"SETUP", "CLK", nullptr, "incomplete data for pinref prop: CLK"},
        {"SETUP", "Q,2", nullptr, "pin Q does not exist on block load."},
        {"SETUP", "CLK,2,FALL,up", nullptr, "Unrecognized edge in property: up"},
        {"SETUP", "CLK,2,FALL,RISE,more", nullptr, "ignoring extra data in pinref property more"},
    };
    for (const auto& [name, text, value, expectedMessage] : cases) {
        SCOPED_TRACE(text);
        char* message = nullptr;
        const std::unique_ptr<RN_PROPERTY> property(Rnl_Util::parse_prop(name, text, message, load_));
        // EXPECT_STREQ takes two nulls as equal, so rows without a message also check that none
        // was set.
        EXPECT_STREQ(message, expectedMessage);
        // A mismatch ends the whole test, not just this row. Past the next line both are known to
        // be there, so `value` can be appended without a check for null.
        ASSERT_EQ(property != nullptr, value != nullptr);
        if (!property) continue;
        EXPECT_EQ(written([&](Port::Stream& out) { property->dump(out, 0); }),
                  '"' + std::string(name) + '"' + value + '\n');
    }
}

TEST_F(ValueTexts, AreWrittenAsTheyAreRead) {
    const RN_PROPERTY_TIMINGSTR withText("any", {2, 7, RN_EDGE_FALL}, "late");
    // Equal times are written once, and an edge outside the enumeration becomes UNKNOWN.
    EXPECT_STREQ(Rnl_Util::form_timing({5, 5, RN_TIMING_EDGE{9}}), "5,UNKNOWN");
    EXPECT_STREQ(Rnl_Util::form_timingstr(&withText), "2,7,FALL,late");
    EXPECT_STREQ(Rnl_Util::form_pinref({2, 7, RN_EDGE_FALL, 1, RN_EDGE_RISE}, load_), "CLK,2,7,FALL,RISE");
    // The pin's edge is written even when it was not given.
    EXPECT_STREQ(Rnl_Util::form_pinref({2, 2, RN_EDGE_TOZ, 0}, unit_), "D,2,TOZ,UNKNOWN");
}

}  // namespace
