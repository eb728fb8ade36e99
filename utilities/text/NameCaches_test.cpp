/*
 * Runs the same tests on two name caches, and a few on just one of them. Old and New give both the
 * same set of static functions, which the typed tests call through TypeParam. Stored files are
 * checked in two ways: the fixture's write() has a separate script print them, and other tests
 * read them back into a second cache. Where a call should end the process, a child process makes
 * it, so the cache of the test itself stays as it was.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <thread>
#include <vector>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"
#include "utilities/files/UT_PTRFILE.h"
#include "utilities/testing/TestReader.h"
#include "utilities/text/UT_NCH_CACHE.h"
#include "utilities/text/Util_NameCache.h"

namespace {

// Both caches do the same under different names.
struct Old {
    using Cache = UT_NCH_CACHE;
    // Each line has a name's number in the file, its count and its text; the last line is the
    // number of the pointer written behind the names. Beta is number 1 here but 2 in the other
    // cache, which stores names in another order.
    static constexpr char kStored[] = "1 2 beta\n2 2 gamma ray\n3 2 a\n1\n";
    static int uses(const UT_NCH_NAME* name) { return name->rcnt; }
    static int marks(const UT_NCH_NAME* name) { return name->mcnt; }
    static const char* text(const UT_NCH_NAME* name) { return name->get_name(); }
    static void mark(UT_NCH_NAME* name) { ++name->mcnt; }
    static void drop(UT_NCH_NAME* name, int n) { name->delete_refs(n); }
    static void clearMarks(Cache& cache) { cache.clear_marks(); }
    static unsigned size(const Cache& cache) { return cache.get_count(); }
    // Leaves only the memory of the texts, as get_total_mem() counts 32 bytes for each name
    // besides.
    static std::size_t memory(const Cache& cache) { return cache.get_total_mem() - 32 * size(cache); }
};
struct New {
    using Cache = Util::NameCache::Cache;
    using Name = Util::NameCache::Name;
    static constexpr char kStored[] = "1 2 a\n2 2 beta\n3 2 gamma ray\n2\n";
    static int uses(const Name* name) { return name->getRefCount(); }
    static int marks(const Name* name) { return name->getMarkCount(); }
    static const char* text(const Name* name) { return name->getName(); }
    static void mark(Name* name) { name->mark(); }
    static void drop(Name* name, int n) { name->deleteRefs(n); }
    static void clearMarks(Cache& cache) { cache.clearMarks(); }
    static std::size_t size(const Cache& cache) { return cache.size(); }
    // Takes off 8 bytes for each name and a fixed 40, so that an emptied cache measures 0 like the
    // old one.
    static std::size_t memory(const Cache& cache) { return cache.getTotalMem() - 8 * size(cache) - 40; }
};

// Gives each test an empty cache that copies its texts, and a folder for files.
template <class Kind>
struct NameCache : testing::Test {
    // The fast style forks the child where the statement stands, without running the test again
    // from its start.
    static void SetUpTestSuite() { testing::FLAGS_gtest_death_test_style = "fast"; }
    using Cache = typename Kind::Cache;

    // Stores the names and one pointer behind them, and returns what the script prints. The file
    // stays at path_ for tests that read it back. A null pointer is printed as 0.
    std::string write(const Cache& names, bool marked, const void* other = nullptr) const {
        UT_PTRFILE file(Port::Stream::Write);
        Port::File::open(path_, &file, true);
        names.write(&file, marked);
        file.writeptr(other);
        Port::File::close(&file);
        return readIndependently("names", path_);
    }

    platform::TestFolder folder_;
    std::string path_ = folder_ / "file";
    Cache names_{false};
};
using Kinds = testing::Types<Old, New>;
TYPED_TEST_SUITE(NameCache, Kinds);

TYPED_TEST(NameCache, HoldsEachNameOnce) {
    auto& names = this->names_;
    // The lengths 0, 3, 4, 7 and 8 lie on both sides of the limits at which the old cache changes
    // the way it keeps a text.
    for (const char* text : {"", "abc", "abcd", "abcdefg", "abcdefgh"}) {
        const std::string original = text;
        auto* const name = names.add(original.c_str(), 1);
        EXPECT_STREQ(TypeParam::text(name), text);
        EXPECT_NE(TypeParam::text(name), original.c_str());
        EXPECT_EQ(names.add(text, 2), name);
        EXPECT_EQ(names.find(text), name);
        EXPECT_EQ(TypeParam::uses(name), 3);
    }
    EXPECT_EQ(names.find("ABC"), nullptr);
    EXPECT_EQ(names.add(nullptr, 1), nullptr);
    // Three uses less four would be -1. The child's loss does not reach this process.
    EXPECT_EXIT(TypeParam::drop(names.find("abc"), 4), testing::ExitedWithCode(19),
                "Reference count underflow.");
    EXPECT_EXIT(names.add("abc", 0x7FFFFFFF), testing::ExitedWithCode(19), "Reference count overflow.");
}

TYPED_TEST(NameCache, DropsUnusedNamesAndTheirMemory) {
    ::setenv("UT_NCH_SMOKETEST", "", 1);
    auto& names = this->names_;
    // Each text takes 9 bytes with its zero, so 28 of them fill 252 of 256 bytes. The 12 of
    // "another net" no longer fit and need a second block.
    for (int i = 1000; i < 1028; ++i) names.add(("net_" + std::to_string(i)).c_str(), 1);
    EXPECT_EQ(TypeParam::memory(names), 256u);
    names.add("another net", 0);
    names.add("unused", 0);
    EXPECT_EQ(TypeParam::memory(names), 512u);
    // A mark does not save a name: clean() looks at uses alone.
    TypeParam::mark(names.find("unused"));
    TypeParam::drop(names.find("net_1007"), 1);
    names.clean();
    EXPECT_EQ(TypeParam::memory(names), 256u);
    // Of the 28 names in use net_1007 has gone, and so have the two that never had a user.
    EXPECT_EQ(TypeParam::size(names), 27u);
    names.add(std::string(1000, 'x').c_str(), 1);
    // A text too long for a common block adds at least its own 1001 bytes.
    EXPECT_GE(TypeParam::memory(names), 256u + 1001);
    names.flush();
    EXPECT_EQ(TypeParam::memory(names), 0u);
    EXPECT_EQ(names.find("net_1000"), nullptr);
    ::unsetenv("UT_NCH_SMOKETEST");
}

TYPED_TEST(NameCache, StoresItsNames) {
    auto& names = this->names_;
    for (const char* text : {"beta", "a", "gamma ray"}) names.add(text, 2);
    // Leaves beta with 2 marks, gamma ray with 1 and "a" with none.
    for (const char* text : {"beta", "gamma ray", "beta"}) TypeParam::mark(names.find(text));
    void* beta = names.find("beta");
    EXPECT_EQ(this->write(names, false, beta), TypeParam::kStored);
    // Now the counts are the marks, and "a" is left out. This is also the file that is read below.
    EXPECT_EQ(this->write(names, true, beta), "1 2 beta\n2 1 gamma ray\n1\n");

    typename TypeParam::Cache copies(false);
    auto* const known = copies.add("beta", 1);
    UT_PTRFILE file(Port::Stream::Read);
    Port::File::open(this->path_, &file, false);
    EXPECT_TRUE(copies.read(&file));
    // The one use from add() plus the 2 marks stored for beta.
    EXPECT_EQ(TypeParam::uses(known), 3);
    EXPECT_EQ(TypeParam::uses(copies.find("gamma ray")), 1);
    // readptr() takes the stored number, and fixptr() turns it into the address that beta has in
    // the new cache. The names must have been read before.
    file.readptr(beta);
    file.fixptr(&beta);
    EXPECT_EQ(beta, known);

    TypeParam::clearMarks(names);
    // Without marks no name is written, and only the null pointer is printed.
    EXPECT_EQ(this->write(names, true), "0\n");
}

TYPED_TEST(NameCache, TakesNothingFromDamagedFiles) {
    this->names_.add("first", 1);
    this->names_.add("second one", 1);
    this->write(this->names_, false);
    const std::string whole = this->folder_.read("file");
    // The null pointer that write() puts behind the names takes the last 4 bytes, so the names end
    // before it.
    const std::size_t end = whole.size() - 4;
    const Port::TestMessages messages;
    // A refusal means three things: read() says false, the cache stays empty, and the file stands
    // at its end.
    const auto refuses = [this](const std::string& bytes) {
        typename TypeParam::Cache names(false);
        UT_PTRFILE file(Port::Stream::Read);
        Port::File::open(this->folder_.write("file", bytes), &file, false);
        return !names.read(&file) && TypeParam::size(names) == 0 && file.geteof();
    };
    // Cuts the file at each place before the end of the names, from no bytes at all up to one too
    // few.
    for (std::size_t size = 0; size < end; ++size) EXPECT_TRUE(refuses(whole.substr(0, size))) << size;
    EXPECT_FALSE(refuses(whole.substr(0, end)));
    // The file begins with the count of names, highest byte first: 7F makes it far larger than the
    // file can bear out, FF makes it negative.
    EXPECT_TRUE(refuses("\x7F" + whole.substr(1)));
    EXPECT_TRUE(refuses("\xFF" + whole.substr(1)));
    // Bytes 4 to 7 are the number of the first name, which may not be null.
    EXPECT_TRUE(refuses(std::string(whole).replace(4, 4, 4, '\0')));
    EXPECT_TRUE(refuses(std::string(whole).replace(8, 1, "\xFF"))) << "less than no uses";
    EXPECT_THAT(messages.text(), testing::HasSubstr("The names in a file are damaged or incomplete."));
}

TYPED_TEST(NameCache, KeepsToItsLongestName) {
    using Cache = typename TypeParam::Cache;
    // 2047 is the default limit, so one more character is too many.
    const std::string longest(2047, 'n');
    this->names_.add(longest.c_str(), 1);
    EXPECT_EXIT(this->names_.add((longest + 'n').c_str(), 1), testing::ExitedWithCode(19),
                "maximum name length exceeded.");
    this->write(this->names_, false);
    const auto read = [this](Cache& names) {
        UT_PTRFILE file(Port::Stream::Read);
        Port::File::open(this->path_, &file, false);
        return names.read(&file);
    };
    Cache same(false), pointerOnly(true);
    EXPECT_TRUE(read(same));
    EXPECT_EXIT(read(pointerOnly), testing::ExitedWithCode(19),
                "annot read name data into pointer-only cache");
    const char text[] = "a text of the caller's";
    // The address is the caller's own only because the text has more than 7 characters; the old
    // cache copies shorter ones even here. The array must outlive the name.
    EXPECT_EQ(TypeParam::text(pointerOnly.add(text, 0)), text);
    pointerOnly.clean();
    EXPECT_EQ(TypeParam::size(pointerOnly), 0u);
}

// Each thread has a cache of its own, so whatever the caches share behind the scenes is used by
// four threads at once.
TYPED_TEST(NameCache, DoesNotDisturbThoseOfOtherThreads) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([] {
            typename TypeParam::Cache names(false);
            // Odd numbers get one use and even ones none, so clean() leaves 1000 of 2000.
            for (int j = 0; j < 2000; ++j) names.add(("name " + std::to_string(j)).c_str(), j % 2);
            names.clean();
            EXPECT_EQ(TypeParam::size(names), 1000u);
        });
    }
    for (std::thread& thread : threads) thread.join();
}

// Checks the size classes at their limits: the closing zero counts, so 4 characters already need
// the class of 8 bytes, and 8 characters are kept elsewhere.
TEST(OldNameCache, TellsWhereTextsAreKeptAndWhatItHolds) {
    const Port::TestMessages messages;
    UT_NCH_CACHE names(false, 10);
    EXPECT_EQ(names.getMaxNameLength(), 10u);
    EXPECT_EQ(names.add("abc", 1)->get_size_class(), 4);
    EXPECT_EQ(names.add("abcd", 1)->get_size_class(), 8);
    EXPECT_EQ(names.add("abcdefgh", 1)->get_size_class(), 9);
    names.dump(false);
    EXPECT_THAT(messages.text(), testing::HasSubstr("\nDumping the name cache: 3 entries\n"
                                                    "\"abc\": rcnt = 1, mcnt = 0\n\"abcd\": rcnt = 1"));
}

TEST(NewNameCache, IsCopiedWithItsCounts) {
    Util::NameCache::Cache names(20u), copy;
    names.add("a long name", 2)->mark();
    // This name must be gone after the assignment, which replaces what the copy held.
    copy.add("another", 1);
    copy = names;
    // Emptying the source shows that the copy has texts of its own.
    names.flush();
    EXPECT_EQ(copy.size(), 1u);
    EXPECT_EQ(copy.getMaxNameLength(), 20u);
    const Util::NameCache::Name* const name = copy.find("a long name");
    EXPECT_EQ(name->getRefCount(), 2);
    EXPECT_EQ(name->getMarkCount(), 1);
    // Assigning a cache to itself must keep the names and even their addresses.
    copy = *&copy;
    EXPECT_EQ(copy.find("a long name"), name);
    testing::internal::CaptureStdout();
    copy.dump();
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "\"a long name\": rcnt = 2, mcnt = 1\n");
}

}  // namespace
