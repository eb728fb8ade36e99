#include "foundation/portability/messages/ut_assert.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

TEST(Assertion, EndsOnlyAutomaticRuns) {
    testing::internal::CaptureStderr();
    ut_assert_failed("File.cpp", 12, "a == b", "why");
    EXPECT_EQ(testing::internal::GetCapturedStderr().find("Assertion failed: file File.cpp"), 0u);
    setenv("TESK_BUILD", "1", 1);
    EXPECT_EXIT(ut_assert_failed("File.cpp", 12, "a == b", "why"), testing::ExitedWithCode(1),
                "line 12.*a == b.*why");
    unsetenv("TESK_BUILD");
}

}  // namespace
