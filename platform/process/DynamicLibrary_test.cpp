#include "platform/process/DynamicLibrary.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include "tests/support/TestFolder.h"

namespace platform {
namespace {

TEST(DynamicLibrary, KeepsItsNamesToItselfAndFindsNoOthers) {
    const DynamicLibrary zlib = DynamicLibrary::load("libz.so.1");
    ASSERT_TRUE(zlib.isLoaded());
    const auto version = zlib.function<const char*()>("zlibVersion");
    ASSERT_NE(version, nullptr);
    EXPECT_EQ(version()[0], '1');
    EXPECT_EQ(dlsym(RTLD_DEFAULT, "zlibVersion"), nullptr) << "serves others";
    EXPECT_EQ(zlib.find("strlen"), nullptr) << "belongs to the C library";
}

TEST(DynamicLibrary, SaysWhyItCannotLoad) {
    std::string reason;
    EXPECT_FALSE(DynamicLibrary::load("/nowhere/libabsent.so", &reason).isLoaded());
    EXPECT_NE(reason.find("libabsent.so"), std::string::npos) << reason;
}

TEST(LibraryPath, IsAbsolute) {
    static const int here = 0;
    EXPECT_EQ(libraryPathOf(&here).front(), '/');
    EXPECT_EQ(libraryPathOf(nullptr), "");
}

TEST(LibraryPath, CountsFromWhereTheLibraryWasLoaded) {
    const TestFolder folder;
    const DynamicLibrary installed = DynamicLibrary::load("libz.so.1");
    std::filesystem::copy_file(libraryPathOf(installed.find("zlibVersion")), folder / "libcopy.so");
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder.path());
    const DynamicLibrary copy = DynamicLibrary::load("./libcopy.so");
    std::filesystem::current_path(before);
    EXPECT_EQ(libraryPathOf(copy.find("zlibVersion")), std::filesystem::canonical(folder / "libcopy.so"));
}

}  // namespace
}  // namespace platform
