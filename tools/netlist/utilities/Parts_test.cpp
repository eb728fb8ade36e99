/*
 * Tests how Rnl_Util makes parts from names, writes them into properties, judges whether they are
 * usable and picks one for a design. The fixture first writes three families: one with aliases,
 * one with logical support and one in base mode. The tests then build blocks and properties on the
 * fixture's design and compare results, remaining properties and messages. Parts that the
 * functions hand over are put into a unique_ptr, since the caller owns them.
 */
#include "personality/PM_PIC.h"
#include "personality/testing/TestFamily.h"
#include "tests/support/TestMessages.h"
#include "tools/netlist/database/testing/NetlistTest.h"
#include "tools/netlist/utilities/Rnl_Util.h"

namespace {

using testing::HasSubstr;
using Part = std::unique_ptr<PM_PIC>;

class Parts : public NetlistTest {
protected:
    // Runs once, before the first test. The families must exist by then, because the list of
    // modules with aliases is read only once in the process.
    static void SetUpTestSuite() {
        TestInstallation::writeFamily("brisca", "LIBRARY_ALIAS=early,first;");
        TestInstallation::writeFamily("drawn", "SUPPORT_MODE=LOGICAL;");
        TestInstallation::writeFamily("shared", "BASE_MODE=TRUE;");
    }

    // The block counts as the netlist's until a test gives it a UCF property.
    RN_BLOCK* configuration(const char* part) {
        RN_BLOCK* const made = block(top_, "configuration");
        made->create_prop("TYPE", "CONFIG");
        made->create_prop("PART", part);
        return made;
    }
    std::string resolve(const char* given) {
        PM_PIC* chosen = nullptr;
        Rnl_Util::resolve_part(design_, given, &chosen);
        const Part part(chosen);
        // The name is copied into the returned string before the part is destroyed.
        return part ? part->get_partname().c_str() : "none";
    }

    const Port::TestMessages messages_;
};

TEST_F(Parts, AreMadeFromTheNameOrAliasOfAFamily) {
    for (const char* text : {"brisca", "Acme:brisca", "FIRST", "Acme:early"}) {
        // The temporary owner lives until the comparison is done. A null part gives a null name,
        // so it fails the test instead of crashing it.
        EXPECT_STREQ(Rnl_Util::get_physical_name(Part(Rnl_Util::create_picspec(text)).get()), "brisca")
            << text;
    }
    for (const char* text : {"unknown", "Acme:unknown", "Acme:", "", "base", "self", "a:b:c", "Acme:base",
                             "Acme:self", "../brisca"}) {
        EXPECT_EQ(Rnl_Util::create_picspec(text), nullptr) << text;
    }
}

TEST_F(Parts, GoIntoPropertiesAndComeOutOfThem) {
    // With neither PART nor LOG_PICSPEC there is no part.
    EXPECT_EQ(Rnl_Util::create_picspec(top_, false), nullptr);
    top_->create_prop("LOG_PICSPEC", "dq3b500epk100");
    top_->create_prop("LOG_PICSPEED", "-4");
    const Part part(Rnl_Util::create_picspec(top_, false));
    ASSERT_TRUE(part);
    RN_BLOCK* const unit = block(top_, "unit");
    Rnl_Util::add_picspec_props(unit, part.get(), false);
    Rnl_Util::add_library_prop(unit, part.get());
    Rnl_Util::set_physical_prop(unit, part.get());
    EXPECT_EQ(propertiesOf(unit),
              "\"PART\" = \"3b500epk100-4\"\n\"LIBRARY\" = \"brisca\"\n\"PHYSICAL\" = \"brisca\"\n");
    EXPECT_TRUE(Rnl_Util::check_physical_prop(unit, "BRISCA"));
    // The top block has no PHYSICAL, so copying from it removes the unit's.
    Rnl_Util::set_physical_prop(unit, top_);
    EXPECT_FALSE(Rnl_Util::check_physical_prop(unit, part.get()));

    const PM_PIC none;
    Rnl_Util::add_library_prop(design_, &none);
    EXPECT_STREQ(design_->find_text("LIBRARY"), "base");
    // LOG_PICSPEC is still valid, but the bad PART comes first and isn't passed over.
    top_->create_prop("PART", "nonsense");
    EXPECT_EQ(Rnl_Util::create_picspec(top_, false), nullptr);
    EXPECT_THAT(messages_.text(), HasSubstr("invalid PART property 'nonsense' on RNL object 'top'"));
}

TEST_F(Parts, AreUsableOnlyInFamiliesThatCanBeImplemented) {
    const PM_PIC usable("brisca");
    const PM_PIC drawn("drawn");
    const PM_PIC shared("shared");
    EXPECT_TRUE(Rnl_Util::validate_pic(&usable));
    EXPECT_FALSE(Rnl_Util::validate_pic(&drawn));
    // The variable is read at each call, so the same part becomes usable once it is set. It is
    // unset again to keep it from other tests.
    EXPECT_FALSE(Rnl_Util::validate_pic(&shared));
    ::setenv("DOR_MAP_BASE_MODE", "1", 1);
    EXPECT_TRUE(Rnl_Util::validate_pic(&shared));
    ::unsetenv("DOR_MAP_BASE_MODE");
}

TEST_F(Parts, AreResolvedFromTheStrongestUsableSource) {
    EXPECT_EQ(resolve(nullptr), "none");
    top_->create_prop("PART", "dq3b500epk999");
    EXPECT_EQ(resolve(nullptr), "none");
    EXPECT_THAT(messages_.text(), HasSubstr("invalid target package 'pk999' in source netlist"));
    EXPECT_FALSE(top_->find_prop("PART"));

    // Three sources compete: the CONFIG block's epk200 beats the design's epk100, and the UCF
    // block's unusable text leaves that choice alone.
    design_->create_prop("PART", "dq3b500epk100-4");
    RN_BLOCK* const netlist = configuration("dq3b500epk200-4");
    RN_BLOCK* const constraints = configuration("nonsense");
    constraints->create_prop("UCF", RN_PROP_NODATA);
    EXPECT_EQ(resolve(nullptr), "3b500epk200-4");
    EXPECT_THAT(messages_.text(), HasSubstr("in UCF PART"));
    EXPECT_STREQ(design_->find_text("PART"), "dq3b500epk200-4");
    EXPECT_FALSE(netlist->find_prop("PART") || constraints->find_prop("PART"));

    // Given text is stored as it is, without a check.
    resolve("not even valid");
    EXPECT_STREQ(design_->find_text("PART"), "not even valid");
}

}  // namespace
