#include "personality/detail/DebugStream.h"

#include <gtest/gtest.h>

#include "personality/testing/TestInstallation.h"

namespace {

TEST(DebugStream, BeginsWithAnEmptyFile) {
    const auto text = [] {
        std::ifstream file(std::getenv("PM_DEBUG_FILE"));
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    EXPECT_EQ(text(), "");
    getDebugStream(true) << " traced" << std::flush;
    EXPECT_EQ(text(), "# traced");
}

}  // namespace
