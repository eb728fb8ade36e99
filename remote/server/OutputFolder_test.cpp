/*
 * Checks OutputFolder::find() on real files, links and a pipe: each case pairs a name with the
 * path expected, and an empty path means that the name is refused.
 */
#include "remote/server/OutputFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "tests/support/TestFolder.h"

namespace {

TEST(OutputFolder, KeepsFilesInside) {
    const platform::TestFolder root;
    root.write("inside/here/old.svf", "");
    root.write("outside/secret", "");
    // Resolved here, since find() gives resolved paths and the test folder may itself lie behind a
    // link.
    const std::string inside = std::filesystem::canonical(root / "inside");
    std::filesystem::create_symlink("../outside", inside + "/away");
    std::filesystem::create_symlink("../outside/new", inside + "/dangling");
    std::filesystem::create_symlink("here", inside + "/within");
    ASSERT_EQ(::mkfifo((inside + "/pipe").c_str(), 0600), 0);
    const OutputFolder folder(root / "inside/");

    // The name made of inside and "side" begins with the folder's text but not with its path
    // components, which are what find() compares.
    const std::pair<std::string, std::string> cases[] = {
        {"new.svf", inside + "/new.svf"},
        {"here/../new.svf", inside + "/new.svf"},
        {"within/old.svf", inside + "/here/old.svf"},
        {inside + "/new.svf", inside + "/new.svf"},
        {"../outside/secret", ""},
        {"..\\outside\\secret", ""},
        {"here/../../new", ""},
        {"/etc/passwd", ""},
        {inside + "side", ""},
        {"away/secret", ""},
        {"away/new", ""},
        {"dangling", ""},
        {"dangling/file", ""},
        {"missing/../away/secret", ""},
        {"missing/../dangling", ""},
        {"pipe", ""},
        {"here", ""},
        {".", ""},
        {"", ""},
    };
    for (const auto& [name, path] : cases) EXPECT_EQ(folder.find(name).value_or(""), path) << name;
}

}  // namespace
