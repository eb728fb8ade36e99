/*
 * Tries fileContent() on files around the limit and on what is no regular file.
 */
#include "platform/files/FileContent.h"

#include <gtest/gtest.h>

#include "tests/support/TestFolder.h"

namespace platform {
namespace {

TEST(FileContent, IsThatOfARegularFileWithinTheLimit) {
    const TestFolder folder;
    // With its length given, the text keeps what follows the zero byte.
    const std::string bytes("a\0\r\n", 4);
    const std::string file = folder.write("file", bytes);
    EXPECT_EQ(fileContent(file, 4), bytes);
    EXPECT_EQ(fileContent(folder.write("empty", ""), 0), "");
    EXPECT_FALSE(fileContent(file, 3));
    EXPECT_FALSE(fileContent(folder.path(), 1 << 20));
    // A device is refused by its kind, before its size is asked for.
    EXPECT_FALSE(fileContent("/dev/zero", 1 << 20));
    EXPECT_FALSE(fileContent(folder / "absent", 4));
}

}  // namespace
}  // namespace platform
