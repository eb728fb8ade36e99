#include "platform/settings/SettingsStore.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <random>
#include <thread>

#include "platform/settings/SettingsTree.h"
#include "tests/support/TestFolder.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::Optional;

struct SettingsStoreTest : testing::Test {
    const TestFolder folder_;
    const std::string file_ = folder_ / "new/folder/user";
    SettingsStore store_{file_};
};

TEST_F(SettingsStoreTest, FindsKeysAndValuesWhateverTheirCase) {
    ASSERT_TRUE(store_.createKey("Tools\\Viewer"));
    ASSERT_TRUE(store_.createKey("tools/Editor"));
    ASSERT_TRUE(store_.setValue("TOOLS/viewer/", "Title", "text"));
    ASSERT_TRUE(store_.setValue("tools/viewer", "TITLE", 7U));

    EXPECT_THAT(store_.subKeys(""), Optional(ElementsAre("Tools")));
    EXPECT_THAT(store_.subKeys("tools"), Optional(ElementsAre("Editor", "Viewer")));
    EXPECT_THAT(store_.valueNames("tools/viewer"), Optional(ElementsAre("Title")));
    EXPECT_EQ(SettingsStore(file_).value("tools/viewer", "title"), SettingsStore::Value(7U));
}

TEST_F(SettingsStoreTest, RemovesAKeyWithAllBelowIt) {
    ASSERT_TRUE(store_.createKey("a/b/c"));
    ASSERT_TRUE(store_.createKey("a/d"));
    EXPECT_TRUE(store_.removeKey("a/b"));
    EXPECT_FALSE(store_.removeKey("a/b"));
    EXPECT_FALSE(store_.removeKey("/")) << "the root stays";
    EXPECT_THAT(store_.subKeys("a"), Optional(ElementsAre("d")));
    EXPECT_FALSE(store_.setValue("a/b", "x", 1U));
}

TEST_F(SettingsStoreTest, NeverTouchesAFileThatItCannotRead) {
    std::string deep = "[a";
    for (int i = 0; i < 500'000; ++i) deep += "/a";
    for (const std::string& content : {std::string("something else\n"), deep + "]\n"}) {
        folder_.write("new/folder/user", content);
        EXPECT_FALSE(store_.createKey("a"));
        EXPECT_FALSE(store_.subKeys(""));
        EXPECT_EQ(folder_.read("new/folder/user"), content);
    }
}

TEST_F(SettingsStoreTest, MakesNoKeyThatItCouldNotReadAgain) {
    std::string path = "a";
    for (int level = 2; level <= 512; ++level) path += "/a";
    EXPECT_TRUE(store_.createKey(path) && store_.setValue(path, "v", 1U));
    EXPECT_FALSE(store_.createKey(path + "/a"));
    EXPECT_EQ(store_.value(path, "v"), SettingsStore::Value(1U));
}

TEST_F(SettingsStoreTest, KeepsTheChangesOfAllWriters) {
    ASSERT_TRUE(store_.createKey("k"));
    const auto writer = [&](const char* name) {
        for (std::uint32_t i = 1; i <= 20; ++i)
            SettingsStore(file_).setValue("k", name + std::to_string(i), i);
    };
    std::thread other(writer, "a");
    writer("b");
    other.join();
    EXPECT_EQ(store_.valueNames("k")->size(), 40U);
}

TEST_F(SettingsStoreTest, IsWholeWhenAWriterIsKilled) {
    const SettingsStore::Value contents[] = {std::string(1000000, 'x'), std::string(500000, 'y')};
    ASSERT_TRUE(store_.createKey("k") && store_.setValue("k", "v", contents[0]));
    std::minstd_rand random(1);
    for (int round = 0; round < 40; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            for (int i = 0;; ++i) store_.setValue("k", "v", contents[i % 2]);
        }
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 10000));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const auto found = store_.value("k", "v");
        ASSERT_TRUE(found == contents[0] || found == contents[1]) << "round " << round;
    }
    EXPECT_TRUE(store_.setValue("k", "v", 1U)) << "a killed writer leaves no lock behind";
}

TEST(SettingsText, KeepsAnyText) {
    SettingsKey root;
    root.values[""] = "default";
    SettingsKey& key = *root.create("odd] \"key\"\n");
    key.values["a\" = \"b\\"] = "\\n\n\"";
    key.values["zero"] = std::string("\0\r", 2);
    key.values["number"] = 0xFFFFFFFFU;
    const std::string text = formatSettings(root);
    const auto read = parseSettings(text);
    ASSERT_TRUE(read) << text;
    EXPECT_EQ(formatSettings(*read), text);
    EXPECT_EQ(read->keys.at("odd] \"key\"\n").values, key.values);
}

}  // namespace
}  // namespace platform
