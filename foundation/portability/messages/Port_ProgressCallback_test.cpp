/*
 * Checks which positions reach UpdateProgress, and whose answer UpdateTaskProgress returns, with a
 * derived class that records each percentage shown.
 */
#include "foundation/portability/messages/Port_ProgressCallback.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

namespace {

struct Progress final : Port::ProgressCallback {
    ProgressStatus UpdateProgress() override {
        shown.push_back(GetPercentDone());
        return answer;
    }
    // Differs from both values of answer, which tells the two callbacks apart.
    ProgressStatus BackgroundUpdate() override { return 7; }

    std::vector<unsigned int> shown;
    ProgressStatus answer = 0;
};

TEST(ProgressCallback, ShowsWhatHasMovedFarEnough) {
    Progress progress;
    progress.SetUpdateThreshold(5);
    progress.SetNextTaskMinMaxLimits(0, 200);
    for (const unsigned int position : {4, 9, 10, 19, 20, 200})
        EXPECT_EQ(progress.UpdateTaskProgress(position), 7);
    // Of 200, position 9 is 4 % and 19 is 9 %, each one short of the next step of 5.
    EXPECT_THAT(progress.shown, testing::ElementsAre(5, 10, 100));

    progress.SetNextTaskMinMaxLimits(0, 4000000000);
    progress.answer = 3;
    EXPECT_EQ(progress.UpdateTaskProgress(2000000000), 3);
    progress.SetNextTaskMinMaxLimits(10, 110);
    // One below the minimum wraps to 4294967295; times 100 in 32 bits that is 4294967196, divided
    // by 100 it gives 42949671.
    progress.UpdateTaskProgress(9);
    EXPECT_THAT(progress.shown, testing::ElementsAre(5, 10, 100, 50, 42949671));

    progress.SetNextTaskMinMaxLimits(10, 10);
    EXPECT_EQ(progress.UpdateTaskProgress(10), 7);
}

}  // namespace
