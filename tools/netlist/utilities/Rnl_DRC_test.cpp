/*
 * Runs the checker over a small sound design, whole and with faults put in. The fixture builds
 * that design in its member initialisers and its constructor, and each table row names a rule, a
 * part of the message and a function that spoils the fixture's design. One parameterised test
 * takes the rows in turn, first proving the design sound under all rules, then adding the fault
 * and switching on just the rule in question. The other tests use the same fixture for a root's
 * input without a pad, for libraries and for numbers that are no rule.
 */
#include "tools/netlist/utilities/Rnl_DRC.h"

#include <functional>

#include "tests/support/TestMessages.h"
#include "tools/netlist/database/testing/NetlistTest.h"

namespace {

using testing::HasSubstr;
using enum Rnl_DRC::Check;

// A sound design: a pad at the root's pin drives a buffer, which drives an output pad.
class DesignRules : public NetlistTest {
public:
    // The member initialisers below have already run here, so in_ and buffer_ exist. The pin added
    // first is the one that the connection then names as index 0.
    DesignRules() {
        top_->add_pin(RN_PIN_IN, "in", false);
        design_->create_conn(in_, top_, 0);
        top_->set_user(true);
        buffer_->set_user(true);
        // The physical root is empty, so without this property CHECK_PHYSICAL_EXPANSION would
        // report it as soon as all rules are on.
        design_->create_phys_root()->create_prop("TERMINAL", RN_PROP_NODATA);
    }

    RN_BLOCK* pad(RN_PIN_TYPE direction, const char* name) {
        RN_LOGPRIM* const made = cell(top_, RN_PRIM_PAD, name);
        made->get_pin(0)->set_type(direction);
        return made;
    }
    // The output is looked up by its kind because its index differs between primitives.
    void hang(RN_PRIMITIVE_TYPE type, RN_SIGNAL* signal) {
        RN_LOGPRIM* const made = cell(top_, type);
        design_->create_conn(signal, made, made->get_prim_index(RN_KIND_OUT, 0));
    }
    RN_BLOCK* terminal(const char* name, const Names& pins = {}) {
        RN_BLOCK* const made = block(top_, name, pins);
        made->create_prop("TERMINAL", RN_PROP_NODATA);
        return made;
    }
    // A signal that a constant drives, and one that reaches the input of a buffer.
    RN_SIGNAL* driven(RN_BLOCK* owner, const char* name) {
        // A null owner makes the signal global, but the cell still goes into the root. Each signal
        // gets this one connection, so what driven() makes lacks a load and what loaded() makes
        // lacks a driver.
        return wire(owner, name, {{cell(top_, RN_PRIM_ONE), 0}});
    }
    RN_SIGNAL* loaded(RN_BLOCK* owner, const char* name) {
        return wire(owner, name, {{cell(top_, RN_PRIM_BUF), 0}});
    }

    void setAll(Rnl_DRC::Status severity) {
        for (int check = 0; check < Rnl_DRC::kCheckCount; ++check)
            checker_.setCheck(Rnl_DRC::Check{check}, severity);
    }

    using NetlistTest::block;
    using NetlistTest::design_;
    using NetlistTest::top_;
    using NetlistTest::wire;
    // The order of these members matters: in_ and out_ connect to buffer_ in their initialisers,
    // at pin 0 for its input and pin 1 for its output.
    RN_LOGPRIM* const buffer_ = cell(top_, RN_PRIM_BUF, "buffer");
    RN_SIGNAL* const in_ = wire(top_, "in", {{pad(RN_PIN_IN, "in pad"), 0}, {buffer_, 0}});
    RN_SIGNAL* const out_ = wire(top_, "out", {{buffer_, 1}, {pad(RN_PIN_OUT, "out pad"), 0}});
    Rnl_DRC checker_;
    const Port::TestMessages messages_;
};

// The cause gets the whole fixture, so the members that it touches must be public. It is a plain
// function pointer, so the lambdas in the table can't capture anything.
struct Fault {
    Rnl_DRC::Check rule;
    const char* message;
    void (*cause)(DesignRules& test);
};

// GoogleTest calls this to describe a row. It prints the rule's number, so the four rows of
// CHECK_BLOCK_NAMES all show 1.
void PrintTo(const Fault& fault, std::ostream* out) { *out << fault.rule; }

// A row must raise exactly one finding of its rule; findings of other rules don't count. Some
// causes also add a case that must stay silent: for CHECK_USER_NET_DRIVER the global net is
// reported, but not the undriven one whose cell isn't marked as the user's.
const Fault kFaults[] = {
    {CHECK_DESIGN_NAME, "unnamed design", [](auto& test) { test.design_->set_name(nullptr); }},
    {CHECK_BLOCK_NAMES, "logical root block is unnamed", [](auto& test) { test.top_->set_name(nullptr); }},
    {CHECK_BLOCK_NAMES, "physical root block is unnamed",
     [](auto& test) { test.design_->get_phys_root()->set_name(nullptr); }},
    {CHECK_BLOCK_NAMES, "found unnamed block with 2 pins in block 'top'",
     [](auto& test) { test.buffer_->set_name(nullptr); }},
    {CHECK_BLOCK_NAMES, "multiple blocks named 'buffer' in block 'top'",
     [](auto& test) { test.terminal("buffer"), test.terminal("buffer"); }},
    {CHECK_SIGNAL_NAMES, "global signal on net '' is unnamed",
     [](auto& test) { test.wire(nullptr, nullptr); }},
    {CHECK_SIGNAL_NAMES, "multiple global signals named 'g'",
     [](auto& test) { test.wire(nullptr, "g"), test.wire(nullptr, "g"); }},
    {CHECK_SIGNAL_NAMES, "signal on net '' in block 'top' is unnamed",
     [](auto& test) { test.out_->set_name(nullptr); }},
    {CHECK_SIGNAL_NAMES, "multiple signals named 'in' in block 'top'",
     [](auto& test) { test.out_->set_name("in"); }},
    {CHECK_PIN_NAMES, "pin 1 on block 'buffer' is unnamed",
     [](auto& test) { test.buffer_->get_pin(1)->set_name(nullptr); }},
    {CHECK_PIN_NAMES, "multiple pins named 'A' on block 'twice'",
     [](auto& test) {
         test.terminal("twice", {"A", "A"});
     }},
    {CHECK_LOGICAL_EXPANSION, "logical block 'u1' with type 'adder' is unexpanded",
     [](auto& test) { test.block(test.top_, "u1")->create_prop("TYPE", "adder"); }},
    {CHECK_PHYSICAL_EXPANSION, "physical root block 'top' with type '**untyped**' is unexpanded",
     [](auto& test) { test.design_->get_phys_root()->clear_properties(); }},
    {CHECK_USER_NET_DRIVER, "global net 'g' has no driver",
     [](auto& test) { test.loaded(nullptr, "g"), test.loaded(test.top_, "made by a tool"); }},
    {CHECK_USER_NET_DRIVER, "NOTE: This design contains the undriven net 'n'",
     [](auto& test) { test.loaded(test.top_, "n")->get_network()->create_prop("PHYSONLY", RN_PROP_NODATA); }},
    {CHECK_NET_DRIVER, "logical net 'n' has no driver",
     [](auto& test) { test.loaded(test.top_, "n"), test.wire(test.design_->get_phys_root(), "physical"); }},
    {CHECK_USER_NET_LOAD, "global net 'g' has no load",
     [](auto& test) { test.driven(nullptr, "g"), test.driven(test.top_, "made by a tool"); }},
    {CHECK_NET_LOAD, "logical net 'n' has no load", [](auto& test) { test.driven(test.top_, "n"); }},
    {CHECK_MULTIPLE_DRIVERS, "logical net 'in' has multiple drivers",
     [](auto& test) { test.hang(RN_PRIM_ONE, test.in_); }},
    {CHECK_ACTIVE_TRISTATE, "logical net 'out' has both active and tristate drivers",
     [](auto& test) { test.hang(RN_PRIM_TRI, test.out_); }},
    {CHECK_ACTIVE_PULL, "logical net 'n' has an active driver and a pullup",
     [](auto& test) {
         // Only the first net counts. The second has a pull-up beside a driver too, but that
         // driver is a pad, which the rule excepts.
         test.hang(RN_PRIM_PULLUP, test.driven(test.top_, "n")), test.hang(RN_PRIM_PULLUP, test.in_);
     }},
    {CHECK_ACTIVE_PULL, "logical net 'n' has an active driver and a pulldown",
     [](auto& test) { test.hang(RN_PRIM_PULLDOWN, test.driven(test.top_, "n")); }},
    {CHECK_PULLUP_PULLDOWN, "logical net 'in' has both a pullup and a pulldown",
     [](auto& test) { test.hang(RN_PRIM_PULLUP, test.in_), test.hang(RN_PRIM_PULLDOWN, test.in_); }},
    {CHECK_MULTIPLE_PADS, "logical net 'out' has multiple pad connections",
     [](auto& test) { test.design_->create_conn(test.out_, test.pad(RN_PIN_OUT, "more"), 0); }},
    {CHECK_MULTIPLE_ROOTS, "logical net 'in' has multiple root connections",
     [](auto& test) {
         // The constructor has already joined in_ to pin 0 of the root, so this is its second root
         // pin.
         test.design_->create_conn(test.in_, test.top_, test.top_->add_pin(RN_PIN_OUT, "through", false));
     }},
    {CHECK_ROOT_PAD_TYPES, "logical net 'in' has conflicting root pin and pad types",
     [](auto& test) {
         // The pad at this net stays an input, so the two directions now conflict.
         test.top_->get_pin(0)->set_type(RN_PIN_OUT);
         // A three-state root pin agrees with an output pad, so this must not raise the count to
         // 2.
         test.design_->create_conn(test.out_, test.top_, test.top_->add_pin(RN_PIN_TRI, "out", false));
     }},
};

class DesignRule : public DesignRules, public testing::WithParamInterface<Fault> {};

TEST_P(DesignRule, FindsItsFaultOnceAndNothingInASoundDesign) {
    setAll(Rnl_DRC::STATUS_ERROR);
    ASSERT_EQ(checker_.run(design_), Rnl_DRC::STATUS_NONE);
    GetParam().cause(*this);
    // With every rule off even the faulty design yields no status and no text. The empty text also
    // covers the run before the fault.
    setAll(Rnl_DRC::STATUS_NONE);
    EXPECT_EQ(checker_.run(design_), Rnl_DRC::STATUS_NONE);
    EXPECT_EQ(messages_.text(), "");

    // The given severity replaces the rule's own, so rules that start as errors also end in a
    // warning here.
    checker_.setCheck(GetParam().rule, Rnl_DRC::STATUS_WARNING);
    EXPECT_EQ(checker_.run(design_), Rnl_DRC::STATUS_WARNING);
    EXPECT_EQ(checker_.getNumWarnings(), 1);
    EXPECT_THAT(messages_.text(), HasSubstr(GetParam().message));
}

INSTANTIATE_TEST_SUITE_P(Each, DesignRule, testing::ValuesIn(kFaults));

TEST_F(DesignRules, TakeARootsInputForADriverOnlyWithoutAPad) {
    // The comparison needs a name on each child that it visits, since a std::string can't be
    // compared with null.
    design_->delete_block(top_->children().find_if([](const RN_BLOCK* child) {
        return child->get_name() == std::string("in pad");
    }),
                          nullptr);
    EXPECT_EQ(checker_.run(design_), Rnl_DRC::STATUS_NONE);
    // As an output the root's pin no longer drives the net, and the pad is gone, so a new
    // checker's rule for undriven user nets applies.
    top_->get_pin(0)->set_type(RN_PIN_OUT);
    EXPECT_EQ(checker_.run(design_), Rnl_DRC::STATUS_WARNING);
}

TEST_F(DesignRules, NameEachFaultyDesignOfALibrary) {
    RN_LIBRARY* const library = environment_.create_library("cells", true);
    EXPECT_EQ(checker_.run(library), Rnl_DRC::STATUS_NONE);
    EXPECT_THAT(messages_.text(), HasSubstr("library 'cells' has no designs"));
    library->create_design(design_);
    const std::string longName(3000, 'A');
    // The twin pin names give the error, and the root, empty and without TERMINAL, gives the
    // warning. The message has to cope with a name of 3000 characters.
    block(library->create_design("faulty"), nullptr, "root", {longName, longName});
    EXPECT_EQ(checker_.run(library), Rnl_DRC::STATUS_ERROR);
    EXPECT_EQ(std::pair(checker_.getNumErrors(), checker_.getNumWarnings()), std::pair(1, 1));
    EXPECT_THAT(messages_.text(), HasSubstr("In design 'faulty':"));
    EXPECT_THAT(messages_.text(), testing::Not(HasSubstr("In design 'demo':")));
}

TEST_F(DesignRules, IgnoreNumbersThatAreNone) {
    // These are the neighbours of the valid range 0 to kCheckCount - 1; used as an index, either
    // would fall outside the array of severities.
    for (const int number : {-1, Rnl_DRC::kCheckCount}) {
        checker_.setCheck(Rnl_DRC::Check{number}, Rnl_DRC::STATUS_ERROR);
        EXPECT_EQ(checker_.getCheck(Rnl_DRC::Check{number}), Rnl_DRC::STATUS_NONE);
    }
}

}  // namespace
