#include "foundation/portability/files/UT_PATH.h"

#include <gtest/gtest.h>

#include <string>

namespace {

using Function = const char*(const char*, char*);

// What the function wrote, '|', and the rest of the path that it answered ("-" for null).
std::string result(Function* function, const char* path) {
    char out[64] = "untouched";
    const char* place = function(path, out);
    return std::string(out) + '|' + (place ? place : "-");
}

TEST(PathText, FallsIntoItsParts) {
    const struct {
        Function* function;
        const char* path;
        const char* expected;
    } cases[] = {
        {&UT_PATH::GetExt, "dir/file.txt", "txt|txt"},
        {&UT_PATH::GetExt, "dir.d/file", "|-"},
        {&UT_PATH::GetExt, "file.", "|"},
        {&UT_PATH::GetExt, nullptr, "untouched|-"},
        {&UT_PATH::GetRoot, "dir/file.tar.gz", "dir/file.tar|gz"},
        {&UT_PATH::GetRoot, "dir.d/file", "dir.d/file|-"},
        {&UT_PATH::GetRoot, nullptr, "|-"},
        {&UT_PATH::GetBase, "dir/file.tar.gz", "file.tar|file.tar.gz"},
        {&UT_PATH::GetBase, "a/..", "..|.."},
        {&UT_PATH::GetBase, "dir/.profile", "|.profile"},
        {&UT_PATH::GetTail, "a/b\\c.txt", "b\\c.txt|b\\c.txt"},
        {&UT_PATH::GetTail, nullptr, "untouched|-"},
        {&UT_PATH::GetHead, "a/b/c.txt", "a/b|c.txt"},
        {&UT_PATH::GetHead, "/c.txt", "|c.txt"},
        {&UT_PATH::GetHead, "c.txt", "|-"},
    };
    for (const auto& [function, path, expected] : cases) {
        EXPECT_EQ(result(function, path), expected) << (path ? path : "null");
    }
    EXPECT_EQ(UT_PATH::GetRoot("x.c", nullptr), nullptr);
    EXPECT_STREQ(UT_PATH::GetExt("x.c", nullptr), "c");
}

TEST(PathText, IsKnownFromDos) {
    for (const char* path : {"C:/PROGRA~1/readme.txt", "C:", "/dir/x", "../x.c"})
        EXPECT_TRUE(UT_PATH::IsDos(path)) << path;
    for (const char* path :
         {"readme.text", "verylongname.txt", "a b.txt", "dir/", "a//b", "C:\\dir\\f.txt", ""}) {
        EXPECT_FALSE(UT_PATH::IsDos(path)) << path;
    }
}

TEST(PathText, ChangesItsForm) {
    char path[] = "C:\\Dir\\File.TXT";
    EXPECT_STREQ(UT_PATH::InternalPath(path), "c:/dir/file.txt");
    EXPECT_STREQ(UT_PATH::ExternalPath(path), "c:\\dir\\file.txt");
    EXPECT_EQ(UT_PATH::InternalPath(nullptr), nullptr);
}

}  // namespace
