#include <gmock/gmock.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <optional>

#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_Util.h"
#include "tests/support/TestFolder.h"

namespace PelRT {
namespace {

namespace fs = std::filesystem;
using ::testing::ElementsAre;
using ::testing::EndsWith;

std::string messageOf(const std::function<void()>& call) {
    try {
        call();
    } catch (const Pel_Exception& exception) {
        return exception.what();
    }
    return "no exception";
}

// Each test stands in an empty folder and may change the environment.
class PathFunctions : public testing::Test {
protected:
    PathFunctions() { fs::current_path(folder_); }
    ~PathFunctions() override {
        for (const auto& [name, value] : before_) value ? setenv(name, value->c_str(), 1) : unsetenv(name);
        Pel_Util::setUserDataDirPath("");
        fs::current_path("/");
    }
    void set(const char* name, const std::string& value) {
        const char* const old = std::getenv(name);
        before_.try_emplace(name, old ? std::optional<std::string>(old) : std::nullopt);
        setenv(name, value.c_str(), 1);
    }

    const platform::TestFolder home_;
    const std::string folder_ = fs::canonical(home_.path());
    std::map<const char*, std::optional<std::string>> before_;
};

TEST_F(PathFunctions, NormalizePaths) {
    EXPECT_EQ(Pel_Util::normalizePath(""), "");
    EXPECT_EQ(Pel_Util::normalizePath("."), folder_);
    EXPECT_EQ(Pel_Util::normalizePath("./a/"), folder_ + "/a/");
    EXPECT_EQ(Pel_Util::normalizePath("a/../b"), folder_ + "/b");
    EXPECT_EQ(Pel_Util::normalizePath("/a/../b/."), "/b");
}

TEST_F(PathFunctions, ListFolders) {
    fs::create_directory("b");
    for (const char* file : {"a", "B", ".hidden"}) std::ofstream{file};
    EXPECT_THAT(Pel_Util::getDirectoryFileList(folder_, false), ElementsAre("B", "a", "b"));
    EXPECT_THAT(Pel_Util::getDirectoryFileList(folder_, true),
                ElementsAre(".", "..", ".hidden", "B", "a", "b"));
    EXPECT_EQ(messageOf([] { Pel_Util::getDirectoryFileList("a", false); }),
              "Could not open the directory: a\n");
    EXPECT_EQ(Pel_Util::isDirectory("b"), 1);
    EXPECT_EQ(Pel_Util::isDirectory("a"), 0);
}

TEST_F(PathFunctions, FindLibraries) {
    fs::create_directory("bin");
    std::ofstream{"bin/libHere.so"};
    set("PATH", "/nowhere:" + folder_ + "/bin");
    EXPECT_EQ(Pel_Util::findLibInPath("libHere"), folder_ + "/bin");
    EXPECT_EQ(messageOf([] { Pel_Util::findLibInPath("libGone"); }), "Could not find libGone in path.\n");
    fs::current_path("bin");
    EXPECT_EQ(Pel_Util::findLibInPath("libHere.so"), ".");
    set("PATH", "");
    EXPECT_EQ(messageOf([] { Pel_Util::findLibInPath("libGone"); }),
              "PATH Environmental Variable not set.\n");
}

TEST_F(PathFunctions, ChooseTheDataFolder) {
    set("DOR_PEL_DATADIR", "");
    set("DOR_PEL_ZALMETDATADIR", "");
    const std::string installed = std::getenv("DORVEL");
    EXPECT_EQ(Pel_Util::getDataDirPath(), installed + "/data/pel/");
    EXPECT_EQ(Pel_Util::getZalmetDataDirPath(), installed + "/data/pelorin/");
    Pel_Util::setUserDataDirPath("mine");
    EXPECT_EQ(Pel_Util::getDataDirPath(), folder_ + "/mine/");
    set("DOR_PEL_DATADIR", "/pel/x/../data");
    EXPECT_EQ(Pel_Util::getDataDirPath(), "/pel/data/");
}

TEST_F(PathFunctions, CreateTemporaryFilesThatOnlyTheUserReads) {
    set("USERPROFILE", folder_);
    EXPECT_EQ(Pel_Util::createDotPelorinTempFile("trace"), folder_ + "/.pel/trace0");
    EXPECT_EQ(Pel_Util::createDotPelorinTempFile("trace"), folder_ + "/.pel/trace1");
    EXPECT_EQ(Pel_Util::createDotPelorinTempFile("../../et\\c/p art\n.bsd"), folder_ + "/.pel/part.bsd0");
    struct stat status {};
    ASSERT_EQ(stat((folder_ + "/.pel/trace0").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);

    set("USERPROFILE", folder_ + "/gone");
    EXPECT_EQ(messageOf([] { Pel_Util::createDotPelorinTempFile("trace"); }),
              "Cannot create " + folder_ + "/gone/.pel directory, check the USERPROFILE variable.\n");
    set("USERPROFILE", "");
    set("HOME", "/home/somebody");
    EXPECT_EQ(Pel_Util::getHomePath(), "/home/somebody");
}

}  // namespace
}  // namespace PelRT
