#include "utilities/memory/Util_Debug.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"

namespace Util {
namespace {

std::string shownBy(auto action) {
    const Port::TestMessages messages;
    action();
    return messages.text();
}

TEST(ObjectCounts, ShowWhoComesAndGoes) {
    setenv("DORVEL_STRUCTOR_VERBOSE", "", 1);
    const StatsFunctionObject stats("Chain");
    void* const object = reinterpret_cast<void*>(0x1234);
    EXPECT_NE(shownBy([&] { stats(object, true); }).find("Info : Construct Chain object(0x"),
              std::string::npos);
    EXPECT_NE(shownBy([&] { stats(object, false); }).find("Info : Destruct Chain object("),
              std::string::npos);
    const StatsFunctionObject copy = stats;
    for (int i = 1; i < 50; ++i) copy(object, true);
    EXPECT_NE(shownBy([&] { stats(object, false); }).find("Info : Destruct (2/50) Chain"), std::string::npos);
}

TEST(ObjectCounts, AreSilentUnlessAsked) {
    unsetenv("DORVEL_STRUCTOR_VERBOSE");
    EXPECT_EQ(shownBy([] { StatsFunctionObject()(nullptr, true); }), "");
}

TEST(Aliases, AreListedInOrder) {
    const platform::TestFolder folder;
    Port::Stream* const file = Port::File::open(folder / "aliases", Port::Stream::Write, true);
    const AliasCache::Table table{{"b", "second"}, {"a", "first %s"}};
    AliasCache::dumpCache(&table, *file);
    EXPECT_EQ(folder.read("aliases"), "   a, (first %s)\n   b, (second)\n");
    Port::File::close(file);
}

}  // namespace
}  // namespace Util
