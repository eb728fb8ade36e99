/*
 * Exercises a design from outside, through small netlists built by hand, and checks what an edit
 * leaves behind: names, tags, connection counts, reported statuses or the text of a whole dump.
 * The fixture supplies a design with a logical root, `top_`, which holds logical tag 0, and
 * googletest makes a new fixture for each test. Tags are given out in order of creation, with
 * separate counters for logical blocks, physical blocks and networks. The expected numbers
 * therefore depend on the order of the statements: another block or signal put in early shifts
 * those that follow.
 */
#include <climits>

#include "tools/netlist/database/testing/NetlistTest.h"

namespace {

using Design = NetlistTest;

TEST_F(Design, DumpsAllThatIsInIt) {
    RN_LOGPRIM* const pad = cell(top_, RN_PRIM_PAD, "pad");
    pad->set_user(true);
    pad->get_prim_pin(0)->set_inverted(true);
    wire(top_, "in", {{pad, 0}});
    RN_PHYSBLOCK* const chip = design_->create_physblock(nullptr, 0, "chip");
    chip->add_pin(RN_PIN_BI, "P1", false);
    // A null owner makes the signal global. Being global, it reaches the root's pin from inside,
    // so the dump calls it the child signal. It is made after "in" and so has network tag 1, not
    // 0.
    wire(nullptr, "power", {{chip, 0}});
    // The mapping has to come before the map signal, because a change of the physical parent takes
    // the map signals off the block's pins.
    design_->set_block_phys_parent(pad, chip);
    chip->create_map_signal(0, "m")->create_mapconn(pad, 0);
    pad->get_pin(0)->set_mapinverted(true);
    // The dump below is asked for properties too. A new design has a CREATE_TIMESTAMP, which would
    // make the text differ from run to run.
    design_->clear_properties();
    // One column for each level of nesting, which is what the expected text is laid out for.
    environment_.set_indent_incr(1);
    EXPECT_EQ(written([&](Port::Stream& out) { design_->dump(out, 0, true, false, true, true); }),
              R"(***************************************
Dumping design "demo"
next logical block tag is 2
next physical block tag is 1
next network block tag is 2
 ***************************************
 Dumping logical block "top" (L0)
 pin count is 0
 Dumping children:
  ***************************************
  Dumping logical primitive "pad" (L1)
  parent is "top" (L0)
  physical parent is "chip" (P0)
  USER flag is set
  primitive type PAD
  pin count is 1
  pin number 0: "PAD", NOTYPE (mapinverted)
   parent signal is "in" (N0)
   map signal is "m"
   primitive type is PAD, inverted
 Dumping signals:
  ***************************************
  Dumping signal "in" (N0)
     "pad" (L1), pin number 0
 ***************************************
 Dumping physical block "chip" (P0)
 logical children list:
    "pad" (L1)
 map signal list:
  ***************************************
  Dumping map signal "m"
     "chip" (P0), pin number 0
     "pad" (L1), pin number 0
 pin count is 1
 pin number 0: "P1", BI
  child signal is "power" (N1)
  map signal is "m"
Dumping all global signals in design:
 ***************************************
 Dumping signal "power" (N1)
    "chip" (P0), pin number 0
Dumping all networks in design:
 ***************************************
 Dumping network "in" (N0)
 signals:
    "in" (N0) in "top" (L0)
 ***************************************
 Dumping network "power" (N1)
 signals:
    "power" (N1) (global)
)");
}

TEST_F(Design, WarnsInTheDumpOfAnEmptyOne) {
    RN_DESIGN* const empty = environment_.create_design(nullptr, RN_SMALL_DESIGN);
    // With this setting the expected text has no lines for the next tags, unlike the dump above,
    // and no properties, although they are asked for.
    environment_.set_dump_diffable(true);
    EXPECT_EQ(written([&](Port::Stream& out) { empty->dump(out, 0, true, true, true, true); }),
              "***************************************\nDumping design \"***UNNAMED***\"\n"
              "WARNING: no logical root!!\nWARNING: design has no blocks!!\ndesign has no global signals\n"
              "WARNING: design has no networks!!\n");
}

TEST_F(Design, ListsItsBlocksOnceItIsAsked) {
    design_->create_physblock(nullptr, 0, "chip");
    RN_BLOCK* const first = block(top_, "first");
    block(top_, "second");
    block(first, "inner");
    // Has to be asked before blocks(), which makes the list; by then five blocks exist and the
    // count is still 0.
    EXPECT_EQ(design_->get_block_count(), 0U);
    EXPECT_EQ(namesOf(design_->blocks()), Names({"top", "first", "inner", "second", "chip"}));
    // From here on the list is kept up to date rather than made again: "late" goes to the end,
    // behind the physical "chip", although it lies in "first". The deleted child is "inner", which
    // was made earlier than "late".
    block(first, "late");
    design_->delete_block(first->children().first(), nullptr);
    EXPECT_EQ(namesOf(design_->blocks()), Names({"top", "first", "second", "chip", "late"}));
}

TEST_F(Design, GivesEachTagOnce) {
    RN_BLOCK* const old = block(top_, "old");
    design_->set_block_tag(old, 7);
    RN_BLOCK* const successor = block(top_, "successor");
    // The counter follows the highest tag: 7 was set by hand, so the next block gets 8, not 2.
    EXPECT_EQ(successor->get_tag(), 8);
    design_->delete_block(old, successor);
    EXPECT_EQ(successor->get_tag(), 7);

    // The first physical tree uses tags 0 and 1. The new root deletes that tree, and the physical
    // tags begin at 0 again instead of going on with 2.
    block(design_->create_phys_root(), "gone");
    RN_BLOCK* const root = design_->create_physblock(nullptr, 0, "chip");
    EXPECT_EQ(root->get_tag(), 0);
    EXPECT_EQ(block(root, "slice")->get_tag(), 1);

    // Later blocks must get a higher tag, and none is left above INT_MAX. INT_MAX - 1 can still be
    // set, but then the next block that is created ends the process.
    EXPECT_FATAL(design_->set_block_tag(top_, INT_MAX), "status 1029");
    design_->set_block_tag(top_, INT_MAX - 1);
    EXPECT_FATAL(block(top_, "one too many"), "status 1029");
}

TEST_F(Design, RefusesEditsAndStaysAsItWas) {
    RN_BLOCK* const outer = block(top_, "outer", {"A"});
    RN_BLOCK* const inner = block(outer, "inner", {"A"});
    RN_BLOCK* const chip = design_->create_phys_root();
    RN_SIGNAL* high = wire(top_, "high", {{outer, 0}});
    RN_SIGNAL* low = wire(outer, "low", {{inner, 0}});
    RN_SIGNAL* global = wire(nullptr, "global", {{block(top_, "user", {"A"}), 0}});
    RN_DESIGN* const other = environment_.create_design("other", RN_SMALL_DESIGN);
    RN_BLOCK* const foreign = block(other, nullptr, "foreign", {"A"});
    RN_SIGNAL* const foreignGlobal = wire(other, nullptr, "foreign");
    // Taken after the whole setup and compared at the end, so that a refused edit that changed
    // something on the way is noticed even if its status was right.
    const std::string before = sortedDumpOf(design_);

// The edit is pasted behind `design_->`, and its answer may be a null pointer or false. Exactly
// one status is expected each time, so statuses() has to yield only what was reported since it was
// last asked.
#define EXPECT_REFUSED(edit, status) \
    EXPECT_FALSE(design_->edit);     \
    EXPECT_EQ(statuses(), Statuses{status})
    EXPECT_REFUSED(create_logblock(chip, 0, "x"), RN_BAD_PARENT);
    EXPECT_REFUSED(create_logblock(foreign, 0, "x"), RN_BAD_PARENT);
    EXPECT_REFUSED(create_signal(nullptr, "x"), RN_BAD_OWNER);
    // `high` belongs to the root, so it can reach pins of the root and of its children, but not
    // those of `inner`, one level further down.
    EXPECT_REFUSED(create_conn(high, inner, 0), RN_BAD_BLOCK);
    EXPECT_REFUSED(create_conn(global, foreign, 0), RN_BAD_BLOCK);
    EXPECT_REFUSED(create_conn(foreignGlobal, inner, 0), RN_BAD_SIGNAL);
    // The block has a single pin, so index 1 is the first one out of range.
    EXPECT_REFUSED(create_conn(high, outer, 1), RN_BAD_PIN);
    EXPECT_REFUSED(delete_conn(high, inner, 0), RN_BAD_CONNECTION);
    EXPECT_REFUSED(delete_conn(high, low->conns().first()), RN_NOT_A_MEMBER);
    EXPECT_REFUSED(delete_signal(foreignGlobal), RN_BAD_SIGNAL);
    EXPECT_REFUSED(delete_network(foreignGlobal->get_network()), RN_NOT_A_MEMBER);
    EXPECT_REFUSED(delete_block(foreign, nullptr), RN_NOT_A_MEMBER);
    EXPECT_REFUSED(delete_block(outer, chip), RN_BAD_BLOCK);
    // The replacement lies inside the block and would be deleted along with it.
    EXPECT_REFUSED(delete_block(outer, inner), RN_BAD_BLOCK);
    EXPECT_REFUSED(set_block_parent(inner, outer), RN_REDUNDANT);
    // The block would end up inside its own child, and the tree would have a cycle.
    EXPECT_REFUSED(set_block_parent(outer, inner), RN_BAD_PARENT);
    EXPECT_REFUSED(set_block_parent(outer, chip), RN_BAD_PARENT);
    // The block isn't mapped yet, so mapping it onto none changes nothing.
    EXPECT_REFUSED(set_block_phys_parent(outer, nullptr), RN_REDUNDANT);
    EXPECT_REFUSED(set_block_phys_parent(outer, inner), RN_BAD_PARENT);
    EXPECT_REFUSED(set_block_phys_parent(foreign, chip), RN_BAD_BLOCK);
    EXPECT_REFUSED(copy_block(inner, outer, true, true), RN_BAD_PARENT);
    // A root has no parent to be dissolved into; `inner`, in the next line, is refused because it
    // is empty.
    EXPECT_REFUSED(eliminate_block(top_, true, true), RN_BAD_BLOCK);
    EXPECT_REFUSED(eliminate_block(inner, true, true), RN_BAD_BLOCK);
    EXPECT_REFUSED(graft(inner, design_, true, false, nullptr, false), RN_BAD_DESIGN);
    EXPECT_REFUSED(graft(outer, other, true, false, nullptr, false), RN_BAD_BLOCK);
#undef EXPECT_REFUSED
    // merge_signals() answers nothing, so the macro can't be used. Refused are a signal of another
    // owner, a global signal merged into a local one, and a signal merged into itself. An accepted
    // merge would set the second argument to null, which is why the pointers are checked below.
    design_->merge_signals(high, low, true, true);
    design_->merge_signals(high, global, true, true);
    design_->merge_signals(high, high, true, true);
    EXPECT_EQ(statuses(), Statuses(3, RN_BAD_SIGNAL));
    EXPECT_TRUE(high && low && global);
    EXPECT_EQ(sortedDumpOf(design_), before);
}

TEST_F(Design, KeepsTheOuterNetworkAndSplitsOffTheInner) {
    RN_BLOCK* const pair = block(top_, "pair", {"A", "B"});
    RN_SIGNAL* const inner = wire(pair, "inner", {{pair, 0}, {pair, 1}});
    inner->get_network()->create_prop("KEEP", RN_PROP_NODATA);
    RN_SIGNAL* const outer = wire(top_, "outer", {{pair, 0}, {pair, 1}});
    // Connecting a pin again to the signal it already has answers the existing connection. The
    // inner network had tag 0; it went into the outer one, tag 1, and took its property KEEP
    // along.
    EXPECT_EQ(design_->create_conn(outer, pair, 0), outer->conns().first());
    EXPECT_EQ(inner->get_network()->get_tag(), 1);
    EXPECT_STREQ(inner->get_network()->get_name(), "outer");
    EXPECT_TRUE(outer->get_network()->find_prop("KEEP"));

    // Pin 1 still joins the two signals, so there is one network yet. Only the loss of the second
    // connection parts them, and the inner signal gets a new network with the next tag, 2.
    design_->delete_conn(outer, pair, 0);
    EXPECT_EQ(design_->get_network_count(), 1U);
    design_->delete_conn(outer, pair, 1);
    EXPECT_EQ(inner->get_network()->get_tag(), 2);
    EXPECT_STREQ(inner->get_network()->get_name(), "pair/inner");
    // The network's name contains the name of the block, so it has to follow when the block is
    // renamed.
    pair->set_name("couple");
    EXPECT_STREQ(inner->get_network()->get_name(), "couple/inner");
}

TEST_F(Design, FindsGlobalSignalsUnderTheirPresentNames) {
    RN_SIGNAL* const reset = design_->find_global("reset");
    EXPECT_EQ(design_->find_global("reset"), reset);
    // The searches above have already looked the signal up under its old name. If the new name
    // were missed, find_global() would make another signal, and the comparison of pointers would
    // fail.
    reset->set_name("clear");
    EXPECT_EQ(design_->find_global("clear"), reset);
    RN_SIGNAL* const second = wire(nullptr, "clear");
    // Two global signals are called "clear" now. Once the first is gone, the second has to be
    // found, not a deleted signal or a new one.
    design_->delete_signal(reset);
    EXPECT_EQ(design_->find_global("clear"), second);
    wire(nullptr, nullptr);
    // Names are compared with their case, so this search makes a new signal.
    EXPECT_NE(design_->find_global("CLEAR"), second);
    EXPECT_EQ(statuses(), Statuses{RN_BAD_DESIGN});
}

TEST_F(Design, MergesSignalsAboveIntoAGlobalOneToo) {
    RN_BLOCK* const unit = block(top_, "unit", {"R"});
    RN_LOGPRIM* const inside = cell(unit, RN_PRIM_FF);
    RN_LOGPRIM* const beside = cell(top_, RN_PRIM_ZERO);
    unit->as_logical()->set_user(true);
    inside->set_user(true);
    RN_SIGNAL* local = wire(unit, "local", {{unit, 0}, {inside, 4}});
    wire(top_, "above", {{unit, 0}, {beside, 0}});
    RN_SIGNAL* const global = wire(nullptr, "reset");
    // `local` reaches the unit's pin from inside, which a global signal can't do. So `above`, on
    // the outer side of that pin, is merged into "reset" as well: the root has no signals left,
    // and the cell beside the unit is now on the global network.
    design_->merge_signals(global, local, true, true);
    EXPECT_EQ(local, nullptr);
    EXPECT_EQ(design_->get_network_count(), 1U);
    EXPECT_EQ(top_->get_signal_count(), 0U);
    EXPECT_EQ(global->get_network()->iszero(), beside);
    EXPECT_EQ(global->get_network()->isone(), nullptr);
    EXPECT_EQ(propertiesOf(global), "\"USER_SIGNAL\"\n\"SIG_ALIAS\" = \"local\"\n");
}

TEST_F(Design, MakesTheHighestSignalGlobal) {
    top_->add_pin(RN_PIN_IN, "R", false);
    RN_BLOCK* const unit = block(top_, "unit", {"R"});
    RN_SIGNAL* const low = wire(unit, "low", {{unit, 0}});
    RN_SIGNAL* const high = wire(top_, "high", {{top_, 0}, {unit, 0}});
    // Both signals share a network through the unit's pin, so the network of `low` leads to
    // `high`. As a global signal it gives up the root's own pin; asking again answers the same
    // signal with RN_REDUNDANT.
    EXPECT_EQ(design_->make_global(low->get_network()), high);
    EXPECT_EQ(namesOf(design_->global_signals()), Names{"high"});
    EXPECT_EQ(top_->get_pin(0)->get_child_signal(), nullptr);
    EXPECT_EQ(design_->make_global(low->get_network()), high);
    EXPECT_EQ(statuses(), Statuses{RN_REDUNDANT});
}

TEST_F(Design, CopiesABlockOntoTheOtherSideOrOverItsOwnTree) {
    RN_BLOCK* const unit = block(top_, "unit");
    wire(nullptr, "reset", {{cell(unit, RN_PRIM_FF, "bit"), 4}});
    const RN_BLOCK* const physical = design_->copy_block(design_->create_phys_root(), unit, true, true);
    EXPECT_EQ(physical->children().first()->get_block_type(), RN_PHYSICAL_PRIMITIVE);
    EXPECT_EQ(design_->find_global("reset")->get_conn_count(), 2U);
    // The cast picks the overload, as a bare null would fit several. The new root replaces the
    // tree that holds the source, so the copy must be complete before the old tree goes. "reset"
    // loses the old "bit", gains the new one and keeps the physical one: 2 connections again.
    const RN_BLOCK* const root =
        design_->copy_block(static_cast<RN_BASELOGBLOCK*>(nullptr), unit, true, true);
    EXPECT_EQ(design_->get_log_root(), root);
    EXPECT_EQ(namesOf(root->children()), Names{"bit"});
    EXPECT_EQ(design_->find_global("reset")->get_conn_count(), 2U);
    EXPECT_TRUE(isSound(design_));
}

TEST_F(Design, FindsObjectsByTagUntilItChanges) {
    RN_BLOCK* const first = block(top_, "first");
    RN_SIGNAL* const signal = wire(top_, "signal");
    EXPECT_EQ(rn_find_lblk_tag(design_, 1), first);
    EXPECT_EQ(rn_find_net_tag(design_, 0), signal->get_network());
    EXPECT_EQ(rn_find_pblk_tag(design_, 0), nullptr);
    RN_BLOCK* const late = block(top_, nullptr);
    design_->set_block_tag(late, INT_MIN);
    // The lookups above have filled the caches, and a tag that is set afterwards isn't found until
    // they are built again.
    EXPECT_EQ(rn_find_lblk_tag(design_, INT_MIN), nullptr);
    rn_build_tag_caches(design_);
    EXPECT_EQ(
        written(rn_dump_tag_caches),
        "Dumping Logical Block Tag Cache (3 entries):\n   -2147483648 is NULL\n   0 is top\n   1 is first\n"
        "Dumping Physical Block Tag Cache (0 entries):\nDumping Network Tag Cache (1 entries):\n"
        "   0 is signal\n");
    // set_block_tag() accepts a tag that `first` already has; the clash shows only when the caches
    // are built, which ends the process.
    design_->set_block_tag(late, 1);
    EXPECT_FATAL(rn_build_tag_caches(design_), "Multiple tags 1 in design demo");
    // The next design may be placed at the address of the deleted one, so an answer from the old
    // caches would be a block that no longer exists.
    environment_.delete_design(design_);
    EXPECT_EQ(rn_find_lblk_tag(environment_.create_design("next", RN_SMALL_DESIGN), 1), nullptr);
}

}  // namespace
