#include "tools/netlist/database/objects/ReservedProperties.h"
#include "tools/netlist/database/testing/NetlistTest.h"

namespace {

using Properties = NetlistTest;

TEST_F(Properties, PrintTheirValuesAndComeBackFromAFile) {
    top_->create_prop("plain", RN_PROP_NODATA);
    top_->create_prop("integer", -7);
    top_->create_prop("float", 2.5);
    top_->create_prop("string", "text");
    top_->create_prop("no string", RN_PROP_STRING);
    top_->create_prop("no object", RN_PROP_OBJECT);
    top_->create_prop("timing", RN_PROP_TIMING_DATA{1, 2, RN_EDGE_TOZ});
    top_->create_prop("both", {1, 2, RN_TIMING_EDGE{9}}, "late");
    top_->create_prop("pin", RN_PROP_PINREF_DATA{3, 4, RN_EDGE_FALL, 5, RN_EDGE_RISE});
    top_->create_prop("no pin", RN_PROP_PINREF);
    top_->create_parameter("parameter", "WIDTH");
    const std::string lasting =
        "\"plain\"\n\"integer\" = -7\n\"float\" = 2.5\n\"string\" = \"text\"\n\"no string\" = NULL\n"
        "\"no object\" = NULL\n\"timing\" = TOZ (1, 2)\n\"both\" = **illegal** (1, 2), \"late\"\n"
        "\"pin\" = RISE Pin 5, FALL (3, 4)\n\"no pin\" = UNKNOWN Pin none, UNKNOWN (-2147483648, "
        "-2147483648)\n"
        "\"parameter\" = @\"WIDTH\"\n";
    top_->create_prop("note", "for now")->set_temp(true);
    EXPECT_EQ(propertiesOf(top_), lasting + "(temp) \"note\" = \"for now\"\n");
    const std::string bytes = bytesOf(design_);
    EXPECT_EQ(bytes.find("for now"), bytes.npos);
    EXPECT_EQ(propertiesOf(designFrom(bytes)->get_log_root()), lasting);
}

TEST_F(Properties, AnswerOnlyForTheirOwnType) {
    RN_PROPERTY* const both = top_->create_prop("both", {1, 2}, "late");
    RN_PROP_TIMING_DATA timing;
    const char* text = nullptr;
    EXPECT_FALSE(both->get_data(&timing) || both->get_data(&text) || both->set_data("other") ||
                 both->set_data(1));
    EXPECT_EQ(timing.first, RN_UNSET_TIME);
    EXPECT_TRUE(both->get_data(&timing, &text));
    EXPECT_TRUE(both->set_data({3, 4}, text));  // its own text
    EXPECT_EQ(propertiesOf(top_), "\"both\" = UNKNOWN (3, 4), \"late\"\n");
}

TEST_F(Properties, AreEqualWhateverTheCaseOfTheirNames) {
    const RN_PROPERTY_STRING string("loc", "p4");
    const RN_PROPERTY_PARAMETER parameter("loc", "p4");
    EXPECT_TRUE(top_->create_prop("LOC", "p4")->is_equal(&string));
    EXPECT_FALSE(top_->create_prop("LOC", "P4")->is_equal(&string));
    EXPECT_TRUE(top_->create_parameter("LOC", "P4")->is_equal(&parameter));
    EXPECT_FALSE(string.is_equal(&parameter));
}

TEST_F(Properties, AreCopiedUnlessTheyAreThere) {
    RN_OBJECT* const source = block(top_, "source");
    source->create_prop("W", 2)->set_temp(true);
    source->create_prop("same", 1);
    top_->create_prop("W", 1);
    top_->create_prop("SAME", 1);
    top_->copy_properties(source->get_properties(), false);
    EXPECT_EQ(top_->get_prop_count(), 2);
    top_->copy_properties(source->get_properties(), true);
    top_->copy_properties(top_->get_properties(), true);
    EXPECT_EQ(propertiesOf(top_), "\"W\" = 1\n\"SAME\" = 1\n\"W\" = 2\n");
    EXPECT_TRUE(top_->delete_prop("w", false));
    EXPECT_EQ(top_->get_prop_count(), 1);
}

TEST_F(Properties, AreRefusedWithoutANameOrFromAnotherObject) {
    top_->create_prop("own", 1);
    EXPECT_FALSE(top_->create_prop(static_cast<const char*>(nullptr), 1));
    EXPECT_FALSE(top_->create_prop(static_cast<RN_PROPERTY*>(nullptr), "copy"));
    EXPECT_FALSE(top_->delete_prop(design_->find_prop("create_timestamp")));
    EXPECT_EQ(statuses(), Statuses({RN_BAD_NAME, RN_REDUNDANT, RN_NOT_A_MEMBER}));
    EXPECT_EQ(top_->get_prop_count(), 1);
}

TEST_F(Properties, AreSortedByNameTypeAndValueWithoutThoseOfTheRun) {
    top_->create_prop("a", "text");
    top_->create_prop("a", 10);
    top_->create_prop("a", 9);
    top_->create_prop("B", RN_PROP_NODATA);
    top_->create_prop("build_version", "1");
    top_->create_prop("PNT2RNL_TIMESTAMP", 1);
    environment_.set_dump_sort(true);
    environment_.set_dump_diffable(true);
    EXPECT_EQ(propertiesOf(top_), "\"B\"\n\"a\" = 9\n\"a\" = 10\n\"a\" = \"text\"\n");
}

TEST(StandardProperties, HaveTheirTypes) {
    EXPECT_TRUE(RN_PROPERTY::check_type("loc", RN_PROP_STRING));
    EXPECT_FALSE(RN_PROPERTY::check_type("LOC", RN_PROP_INTEGER));
    EXPECT_TRUE(RN_PROPERTY::check_type("LOC", RN_PROP_PARAMETER));
    EXPECT_TRUE(RN_PROPERTY::check_type("RESERVED_1", RN_PROP_INTEGER));
    EXPECT_FALSE(RN_PROPERTY::check_type(netlist::scrambled("RESERVED_1").c_str(), RN_PROP_INTEGER));
}

TEST(JoinedNames, AreCutAtTheFront) {
    EXPECT_STREQ(RN_OBJECT::concat_names(nullptr, "b"), "/b");
    EXPECT_STREQ(RN_OBJECT::concat_names("a", RN_OBJECT::concat_names("b", "c")), "a/b/c");
    const std::string longName = std::string(2045, 'x');
    EXPECT_EQ(RN_OBJECT::concat_names("abc", longName.c_str()), "c/" + longName);
}

using Lists = NetlistTest;

TEST_F(Lists, MayChangeAndEndUnderAnIterator) {
    RN_BLOCK* const parent = block(top_, "parent");
    std::vector<RN_BLOCK*> children;
    for (const char* name : {"a", "b", "c", "d", "e"}) children.push_back(block(parent, name));
    BLIST_ITER_RN_BLOCK* iterator = nullptr;
    parent->create_child_iter(iterator);
    EXPECT_EQ(iterator->l_next(), children[0]);
    for (const int index : {0, 1, 3, 4}) design_->delete_block(children[index], nullptr);
    RN_BLOCK* const late = block(parent, "late");
    block(parent, "never met");
    EXPECT_EQ(iterator->l_next(), children[2]);
    EXPECT_EQ(iterator->l_next(), late);
    design_->delete_block(parent, nullptr);
    EXPECT_EQ(iterator->l_next(), nullptr);
    RN_BLOCK::delete_child_iter(iterator);
}

}  // namespace
