/*
 * Tests the environment and its libraries: statuses, ownership of objects and names, lookup,
 * dumps, files and merging. Tests on the NetlistTest fixture work in its environment_ and read the
 * reported codes back with statuses(). Those of PlainEnvironment make their own environment or
 * none, since a second one beside the fixture's would end the process. The Library fixture adds an
 * empty library that ignores case, and helpers that turn a library into text or bytes for
 * comparison.
 */
#include "personality/PM_SPEC.h"
#include "personality/testing/TestFamily.h"
#include "tests/support/TestMessages.h"
#include "tools/netlist/database/testing/NetlistTest.h"
#include "utilities/text/UT_NCH_CACHE.h"

namespace {

using testing::HasSubstr;
using testing::Not;

using Environment = NetlistTest;

// 257 is less severe than 513 and leaves it in place; 524 is no more severe, so the earlier code
// stays; 4099 is more severe and replaces it.
TEST_F(Environment, KeepsTheFirstStatusOfTheMostSevereClass) {
    for (const auto& [given, kept] : {std::pair{513U, 513U}, {257, 513}, {524, 513}, {4099, 4099}}) {
        environment_.set_status(given, "here", 1);
        EXPECT_EQ(environment_.get_status(), kept);
    }
    // This reports the recorded code once more, so 4099 stands twice in the list while the codes
    // that weren't kept stand there once.
    environment_.check_status("here", 2);
    EXPECT_EQ(statuses(), Statuses({513, 257, 524, 4099, 4099}));
}

// The first pattern wants the handler's text ahead of the abort message. The second line fails
// because the fixture's environment still exists when another is constructed.
TEST_F(Environment, EndsTheProcessAfterTheHandlerForFatalClasses) {
    EXPECT_FATAL(environment_.set_status(RN_NEW_FAILED, "here", 1), "status 1024.*RNL: aborting");
    EXPECT_FATAL(RN_ENVIRONMENT(), "status 1030");
}

// Without a handler the status decides what happens: RN_REDUNDANT stays silent, RN_NOT_A_MEMBER
// gives a message and lets the call return false, and RN_INVALID_DATA ends the process.
TEST(PlainEnvironment, ReportsInMessages) {
    const std::unique_ptr<RN_ENVIRONMENT> environment(RN_ENVIRONMENT::BuildMe());
    const Port::TestMessages messages;
    environment->set_status(RN_REDUNDANT, "here", 1);
    EXPECT_EQ(messages.text(), "");
    EXPECT_FALSE(environment->delete_design(nullptr));
    EXPECT_THAT(messages.text(), HasSubstr("(RNL-internal) not a list member."));
    EXPECT_FATAL(environment->set_status(RN_INVALID_DATA, "here", 1), "invalid read data");
}

// Has to be a plain TEST, because the fixture would supply the very environment whose absence is
// tested.
TEST(PlainEnvironment, IsNeededForProperties) {
    EXPECT_FATAL(RN_PROPERTY("early"), "RNL environment has not been initialized");
}

TEST(PlainEnvironment, LeavesNothingInABorrowedCache) {
    UT_NCH_CACHE names;
    // The counter belongs to the class and not to an environment, so the test compares with its
    // value from before.
    const auto pins = RN_PIN_PRIMITIVE::get_total_count();
    {
        RN_ENVIRONMENT environment(&names);
        environment.create_library("cells", true)
            ->create_design("ff")
            ->create_logprim(nullptr, RN_PRIM_FF, RN_NO_WIDTH, "ff");
        EXPECT_EQ(RN_PIN_PRIMITIVE::get_total_count(), pins + 6);
        EXPECT_NE(names.find("CLK"), nullptr);
    }
    // The cache was declared outside the block and is still there. It is empty because the
    // destructor cleans a borrowed cache after destroying the objects that used its names.
    EXPECT_EQ(names.get_count(), 0U);
    EXPECT_EQ(RN_PIN_PRIMITIVE::get_total_count(), pins);
    EXPECT_EQ(RN_ENVIRONMENT::GetInstance(), nullptr);
}

// Runs in a process of its own, since the design that is given up stays counted until the process
// ends. Exit code 0 means that the cache pointer was null, the design was never destroyed, rn_env
// was cleared and a new environment could start empty.
TEST(PlainEnvironment, GivesUpItsModelWithoutVisitingIt) {
    const auto flush = [] {
        {
            RN_ENVIRONMENT environment;
            environment.create_design("kept", RN_LARGE_DESIGN);
            environment.flush_memory();
            if (environment.get_namecache()) std::exit(1);
        }
        std::exit(RN_DESIGN::total_count == 1 && !rn_env && RN_ENVIRONMENT().get_design_count() == 0 ? 0 : 1);
    };
    EXPECT_EXIT(flush(), testing::ExitedWithCode(0), "");
}

// The library ignores case for the designs in it, but is itself found only by its exact name.
// Deleting it also takes its name out of the cache.
TEST_F(Environment, FindsDesignsAndLibrariesByName) {
    RN_DESIGN* const nameless = environment_.create_design(nullptr, RN_SMALL_DESIGN);
    RN_LIBRARY* const library = environment_.create_library("Cells", false);
    EXPECT_EQ(environment_.find_design("DEMO", false), design_);
    EXPECT_EQ(environment_.find_design("DEMO", true), nullptr);
    EXPECT_EQ(environment_.find_design(nullptr, true), nameless);
    EXPECT_EQ(environment_.find_library("Cells"), library);
    EXPECT_EQ(environment_.find_library("cells"), nullptr);
    EXPECT_TRUE(environment_.delete_library(library));
    EXPECT_EQ(environment_.get_namecache()->find("Cells"), nullptr);
}

// The figures follow from the nominal sizes: 6 primitive pins at 64 bytes are 384, and 3
// properties at 24 are 72. The minor version is -1 because no file has been read. The statistics
// stand one level deeper than the rest, hence their 3 extra blanks.
TEST_F(Environment, DumpsItselfWithStatistics) {
    wire(top_, "clock", {{cell(top_, RN_PRIM_FF), 1}})->create_prop("LOC", "P4");
    environment_.create_library("cells", true);
    const auto dump = [&](Port::Stream& out) { environment_.dump(out, 0, true, false, false, false); };
    const std::string text = written(dump);
    for (const char* line : {
             "   Own_namecache = TRUE\n",
             "   File version read = 2.-1\n",
             "              RNL Environment             64 bytes\n",
             "            6 Primitive Pins             384 bytes\n",
             "            3 Properties                  72 bytes\n",
             "Dumping 1 libraries:\n   cells\nDumping 1 designs:\n   demo\n\nRNL environment dump complete\n",
         }) {
        EXPECT_THAT(text, HasSubstr(line));
    }
    // There are no map signals, and a class with neither objects nor bytes has no line.
    EXPECT_THAT(text, Not(HasSubstr("Map Signals")));
    environment_.set_dump_diffable(true);
    EXPECT_THAT(written(dump), Not(HasSubstr("File version")));
}

class Library : public NetlistTest {
protected:
    // Makes the dump diffable so that equal libraries give equal texts. The setting stays on in
    // the environment after the call.
    std::string dumpOf(const RN_LIBRARY* library) {
        environment_.set_dump_diffable(true);
        return written([&](Port::Stream& out) { library->dump(out, 0, false); });
    }
    std::string bytesOf(RN_LIBRARY* library) {
        return written([&](UT_PTRFILE& file) { EXPECT_TRUE(environment_.write_library(&file, library)); });
    }

    // The base class is constructed first, so environment_ is ready here. Several tests rely on
    // case being ignored, such as those that look for "CORE" or create "CPU".
    RN_LIBRARY* const library_ = environment_.create_library("cells", false);
};

// The design is dumped as CORE, the spelling of the find_design() call just before, while the
// aliases keep the spelling they were given. One design with two names counts as 1 design and 2
// aliases.
TEST_F(Library, KeepsADesignUntilItsLastNameGoes) {
    RN_DESIGN* const cpu = library_->create_design("cpu");
    EXPECT_TRUE(library_->alias_design("cpu", "core"));
    EXPECT_EQ(library_->find_design("CORE"), cpu);
    EXPECT_EQ(dumpOf(library_),
              "***************************************\nDumping library cells\ndesign count is 1\n"
              "dumping all designs:\n   design name is CORE, alias count is 2\nalias count is 2\n"
              "dumping design aliases:\n   alias core is design CORE\n   alias cpu is design CORE\n");
    EXPECT_TRUE(library_->delete_design("cpu"));
    EXPECT_TRUE(library_->check());
    EXPECT_EQ(library_->get_design_count(), 1U);
    // The design may still be asked for its name, since "core" kept it alive when "cpu" went.
    // Removing this last name destroys it.
    EXPECT_TRUE(library_->delete_design(cpu->get_name()));
    EXPECT_EQ(library_->get_design_count(), 0U);
}

// Each of the five calls gives one RN_BAD_NAME: "CPU" equals "cpu" here, null is no name, "cpu" is
// taken as an alias by the design itself, and "fpu" is unknown. That own name is the one alias
// left at the end.
TEST_F(Library, RefusesNamesThatAreTakenOrUnknown) {
    library_->create_design("cpu");
    EXPECT_FALSE(library_->create_design("CPU"));
    EXPECT_FALSE(library_->create_design(static_cast<const char*>(nullptr)));
    EXPECT_FALSE(library_->alias_design("cpu", "cpu"));
    EXPECT_FALSE(library_->alias_design("fpu", "other"));
    EXPECT_FALSE(library_->delete_design("fpu"));
    EXPECT_EQ(statuses(), Statuses(5, RN_BAD_NAME));
    EXPECT_EQ(library_->get_alias_count(), 1U);
}

// Covers a pin on the top block, signals at the root and inside a block, a physical block, and
// properties on a signal and on the design. The dumps are compared sorted, so the order of
// creation doesn't matter.
TEST_F(Library, CopiesBothHierarchiesOfADesign) {
    top_->add_pin(RN_PIN_IN, "reset", false);
    wire(nullptr, "reset", {{top_, 0}});  // reaches nothing but the root
    wire(top_, "loop", {{cell(top_, RN_PRIM_BUF, "buffer"), 0}})->create_prop("KEEP", 1);
    block(design_->create_phys_root(), "slice", {"A"});
    design_->create_prop("PART", "any");
    RN_DESIGN* const copy = library_->create_design(design_);
    EXPECT_TRUE(isSound(copy));
    EXPECT_EQ(sortedDumpOf(copy), sortedDumpOf(design_));
}

TEST_F(Library, ComesBackFromAFile) {
    cell(top_, RN_PRIM_FF);
    library_->create_design(design_);
    library_->create_design("empty");
    const std::string longAlias(3000, 'a');
    library_->alias_design("demo", longAlias.c_str());
    RN_LIBRARY* const again = reading(bytesOf(library_), [&](UT_PTRFILE& file) {
        // Both questions go back to the start of the file, so create_library() can read it from
        // there afterwards.
        EXPECT_TRUE(RN_ENVIRONMENT::is_rnl_file(&file));
        EXPECT_EQ(environment_.get_file_type(&file), RN_LIBRARY_FILE);
        return environment_.create_library(&file);
    });
    ASSERT_TRUE(again);
    EXPECT_EQ(dumpOf(again), dumpOf(library_));
    // The long name has to come back as a second name of the same design and not as a copy.
    EXPECT_EQ(again->find_design(longAlias.c_str()), again->find_design("demo"));
    EXPECT_EQ(sortedDumpOf(again->find_design("demo")), sortedDumpOf(design_));
}

// Aliases are merged in the order of their names: differ, mux, or, select, xor. At "differ" the
// library has no "xor" yet, so it gets a copy called differ, and "xor" later becomes a design of
// its own. "select" finds mux present and becomes its alias. With the library's own "or" that
// makes 4 designs.
TEST_F(Library, TakesInTheNamesThatItLacks) {
    RN_DESIGN* const own = library_->create_design("or");
    RN_LIBRARY* const other = environment_.create_library("more", false);
    for (const char* name : {"or", "mux", "xor"}) other->create_design(name);
    other->alias_design("mux", "select");  // comes after its design
    other->alias_design("xor", "differ");  // comes before it
    environment_.merge_libs(library_, other);
    EXPECT_EQ(library_->find_design("or"), own);
    EXPECT_EQ(library_->find_design("select"), library_->find_design("mux"));
    EXPECT_NE(library_->find_design("differ"), library_->find_design("xor"));
    EXPECT_EQ(library_->get_design_count(), 4U);
    // Shows that the source design got its name back after being called "differ" for the copy.
    EXPECT_THAT(dumpOf(other), HasSubstr("alias differ is design xor"));
}

// The source tells "mux" from "MUX", but library_ doesn't. The fixture's handler returns from the
// status, so the merge goes on and takes in one of them.
TEST_F(Library, SaysThatItCannotTellTwoDesignsApart) {
    RN_LIBRARY* const other = environment_.create_library("more", true);
    for (const char* name : {"mux", "MUX"}) other->create_design(name);
    environment_.merge_libs(library_, other);
    EXPECT_EQ(statuses(), Statuses{RN_BAD_NAME});
    EXPECT_EQ(library_->get_design_count(), 1U);
}

TEST_F(Library, MayChangeWhileItIsTraversed) {
    for (int i = 0; i < 50; ++i) library_->create_design(("old" + std::to_string(i)).c_str());
    const auto replace = [](void** alias, void* library) {
        // Copies the text, because delete_design() below removes the alias that holds it. The new
        // name, such as "newold7", sorts before every "old" name, so the traversal has already
        // passed its place and doesn't replace it again.
        const std::string name = static_cast<RN_LIBALIAS*>(*alias)->name.text();
        static_cast<RN_LIBRARY*>(library)->create_design(("new" + name).c_str());
        static_cast<RN_LIBRARY*>(library)->delete_design(name.c_str());
    };
    library_->traverse(replace, library_, UT_BTR_TREE::LeftNodeRight);
    EXPECT_EQ(library_->get_design_count(), 50U);
    EXPECT_FALSE(library_->find_design("old49"));
    EXPECT_TRUE(library_->check());
}

TEST_F(Library, IsBuiltFromTheFilesOfAModuleAndItsFriends) {
    TestInstallation::writeFamily("older");
    TestInstallation::writeFamily("newer", "ARCH_FRIEND=older;");
    for (const auto& [folder, design] :
         {std::pair{"newer/data", "new"}, {"older/data", "old"}, {"data", "common"}}) {
        // The one library is used for three files in turn, so its design is removed again after
        // each is written.
        library_->create_design(design);
        TestInstallation::write("base/" + std::string(folder) + "/cells.rnl", bytesOf(library_));
        library_->delete_design(design);
    }
    const PM_SPEC module("newer");
    RN_LIBRARY* const built = environment_.build_library(&module, "cells.rnl");
    ASSERT_TRUE(built);
    // The designs appear in the order of merging: the module's own file, its friend's, then the
    // common one.
    EXPECT_THAT(dumpOf(built), testing::ContainsRegex("is new,.*is old,.*is common,"));
    EXPECT_EQ(environment_.build_library(&module, "missing.rnl"), nullptr);
    // The first 20 bytes of a library file are too few to read. The fixture's handler returns from
    // the status, so build_library() gets a null library and ends the process with its own
    // message.
    TestInstallation::write("base/newer/data/cut.rnl", bytesOf(library_).substr(0, 20));
    EXPECT_FATAL(environment_.build_library(&module, "cut.rnl"), "Cannot read library");
}

}  // namespace
