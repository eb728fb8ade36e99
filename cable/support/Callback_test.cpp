/*
 * Checks when a progress function gets called and what it is told, and that an error code belongs
 * to one thread and can be taken once. The function used here writes each status and count into
 * one shared list, so a test clears that list before it relies on the contents.
 */
#include <gmock/gmock.h>

#include "cable/support/ErrorCode.h"
#include "cable/support/ProgressInterfaceClass.h"

namespace DorCommNS {
namespace {

using Progress = ProgressInterfaceClass;

std::vector<std::pair<int, int>> heard;  // statuses and counts

bool hear(Callback& record) {
    heard.emplace_back(record.getProgressStatus(), record.getCurrentCount());
    return true;
}

TEST(CallbackFunction, PassesOneStepForEachPercent) {
    CallbackFunction function;
    Callback record(Callback::kStep, 0, 2'000'000'000);
    EXPECT_FALSE(function.callFunction(record));
    function.setFunction(hear);
    heard.clear();
    // Each step is a tenth of a percent. The counts pass through the percents 0 to 100, which
    // makes 101 calls out of 1000, and the last count still fits an int.
    for (int step = 1; step <= 1000; ++step) {
        record.setCurrentCount(step * 2'000'000);
        function.callFunction(record);
    }
    EXPECT_EQ(heard.size(), 101u);
    record.setTotalCount(0);
    EXPECT_TRUE(function.callFunction(record));
}

TEST(ProgressInterface, ReportsFromStartToEndAndNoFurther) {
    heard.clear();
    Progress::setCallbackFunction(hear);
    Progress::startProgressUpdate(0);
    EXPECT_FALSE(Progress::updateProgress() || Progress::endProgressUpdate());
    Progress::startProgressUpdate(2, "Updating");
    for (int step = 0; step < 5; ++step) EXPECT_EQ(Progress::updateProgress(), step < 3);
    Progress::setProgressText("Done");
    Progress::endProgressUpdate();
    Progress::setCallbackFunction(nullptr);
    // The total of 0 gives only the first pair. The two refused updates leave no entry, so the
    // text still goes out with count 3, and the end puts it back to the total of 2.
    EXPECT_EQ(heard, (decltype(heard){{0, 0}, {0, 0}, {2, 1}, {2, 2}, {2, 3}, {3, 3}, {1, 2}}));
}

TEST(ErrorCode, IsToldOnceAndToItsOwnThread) {
    failWith(kCableLocked);
    std::thread([] { EXPECT_EQ(takeLastError(), 0u); }).join();
    EXPECT_EQ(takeLastError(), 8u);
    EXPECT_EQ(takeLastError(), 0u);
}

}  // namespace
}  // namespace DorCommNS
