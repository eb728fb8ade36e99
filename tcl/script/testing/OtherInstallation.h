#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "tests/support/TestFolder.h"

// Runs the rest of a test in a new process whose installation has `folder` in front, or only that folder. The
// installation of a process is fixed at its start.
class OtherInstallation {
public:
    explicit OtherInstallation(bool isAlone = false) : isAlone_(isAlone) {}

    // With characters that mean something to Tcl.
    std::string folder() const { return isInside() ? std::getenv(kVariable) : own_ / "an [odd] $name"; }
    void write(const std::string& file, const std::string& text) const {
        std::filesystem::create_directories(std::filesystem::path(folder() + '/' + file).parent_path());
        std::ofstream(folder() + '/' + file) << text;
    }

    // True in the new process; in the first one false, after the other has passed.
    bool enter() const {
        if (isInside()) return true;
        write("fileset.txt", "");
        const auto* const test = testing::UnitTest::GetInstance()->current_test_info();
        const std::string command = std::string("env -u TCL_LIBRARY ") + kVariable + "='" + folder() +
                                    "' DORVEL='" + folder() + (isAlone_ ? "' '" : ";'\"$DORVEL\" '") +
                                    std::filesystem::read_symlink("/proc/self/exe").string() +
                                    "' --gtest_filter=" + test->test_suite_name() + '.' + test->name();
        EXPECT_EQ(std::system(command.c_str()), 0);
        return false;
    }

private:
    static constexpr char kVariable[] = "DORVEL_TEST_INSTALLATION";
    static bool isInside() { return std::getenv(kVariable); }

    const platform::TestFolder own_;
    bool isAlone_;
};
