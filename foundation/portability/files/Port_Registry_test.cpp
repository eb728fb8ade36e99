/*
 * Exercises Port_Registry on real settings files, which the fixture directs into a test folder.
 * The cases cover the round trip of values, the deletion of key trees, and the rules for empty
 * paths and null arguments.
 */
#include "foundation/portability/files/Port_Registry.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <limits>

#include "tests/support/TestFolder.h"

namespace {

struct Registry : testing::Test {
    // This is early enough, because the settings folder is asked for at each call that opens a
    // store; CurrentUser below opens none.
    Registry() { setenv("XDG_CONFIG_HOME", folder_.path().c_str(), 1); }
    ~Registry() override { unsetenv("XDG_CONFIG_HOME"); }

    const platform::TestFolder folder_;
    const Port_RegKey* const user_ = Port_Registry::CurrentUser();
    Port::StringBase<char> text_;
};

TEST_F(Registry, KeepsNumbersAndTexts) {
    ASSERT_TRUE(Port_Registry::CreateKey(user_, "Software/Dorvel", "Viewer"));
    // The same key as above in other letters and with the other separator.
    const char* key = "software\\dorvel\\viewer";
    // The smallest int shows that the sign survives the unsigned storage.
    EXPECT_TRUE(Port_Registry::SetDataValue(user_, key, "number", std::numeric_limits<int>::min()));
    EXPECT_TRUE(Port_Registry::SetDataValue(user_, key, "text", "abc"));
    // Null name and null text count as empty, so this sets the default value, which EnumValue
    // lists below.
    EXPECT_TRUE(Port_Registry::SetDataValue(user_, key, nullptr, static_cast<const char*>(nullptr)));
    EXPECT_TRUE(Port_Registry::QueryDataValue(user_, key, "number", text_));
    EXPECT_EQ(text_, "-2147483648");
    EXPECT_TRUE(Port_Registry::QueryDataValue(user_, key, "text", text_));
    EXPECT_EQ(text_, "abc");
    EXPECT_TRUE(Port_Registry::EnumValue(user_, key, text_));
    EXPECT_EQ(text_, "(default)\nabcnumber\ntext\n") << "lists are added to what is there";

    EXPECT_TRUE(Port_Registry::DeleteValue(user_, key, "text"));
    EXPECT_FALSE(Port_Registry::QueryDataValue(user_, key, "text", text_));
}

TEST_F(Registry, DeletesWholeKeys) {
    ASSERT_TRUE(Port_Registry::CreateKey(user_, "a/b", "c"));
    ASSERT_TRUE(Port_Registry::CreateKey(user_, "d", ""));
    // A path of separators alone names no key, so a root can't be deleted as a whole.
    EXPECT_FALSE(Port_Registry::DeleteMember(user_, "\\"));
    EXPECT_TRUE(Port_Registry::DeleteMember(user_, "a/"));
    // "a" went with its subkeys "b" and "c"; "d" was created by itself through the empty name.
    EXPECT_TRUE(Port_Registry::EnumMember(user_, "", text_));
    EXPECT_EQ(text_, "d\n");
}

TEST_F(Registry, HasKeysWithoutAPathOnlyForClasses) {
    EXPECT_FALSE(Port_Registry::CreateKey(user_, "", "new"));
    EXPECT_TRUE(Port_Registry::CreateKey(Port_Registry::ClassesRoot(), nullptr, "new"));
    // True although "new" has no subkeys: the key exists, and that is enough.
    EXPECT_TRUE(Port_Registry::EnumMember(Port_Registry::ClassesRoot(), "new", text_));
    EXPECT_FALSE(Port_Registry::EnumMember(Port_Registry::LocalMachine(), "new", text_)) << "another root";
    EXPECT_FALSE(Port_Registry::SetDataValue(nullptr, "a", "b", 1));
}

}  // namespace
