/*
 * Makes all three reports in a child process and compares what the child writes to standard error
 * with the expected lines. Each case needs a process of its own, because the switch is read from
 * the environment only once. The child leaves through std::exit(0), so the exit code and the text
 * are both checked.
 */
#include "foundation/portability/process/Port_RunStats.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/components/CitP_InstanceTable.h"

namespace {

// A run of a program in an installation whose writer says what it is told.
[[noreturn]] void run() {
    setenv("DORVEL", TEST_INSTALLATION, 1);
    const CitP::InstanceTableInit instanceTable;
    const CitP::FactoryInit factory;
    Port::RunStats::Start();
    Port::RunStats::Record();
    Port::RunStats::RecordWithError(UtilI::IRunStatisticsErrorCode::Exception);
    std::exit(0);
}

TEST(RunStatisticsDeathTest, CountTheStartAndTheEndOfTheProgram) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(run(), testing::ExitedWithCode(0),
                "^start HostLayer_tests -1\nfinish HostLayer_tests -1\nerror HostLayer_tests 3\n$");
    // The child inherits this, and "^$" then demands that it writes nothing at all.
    setenv("DORVEL_RUNSTATS_OFF", "", 1);
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "^$");
    // The variable would otherwise stay set for later tests in this process.
    unsetenv("DORVEL_RUNSTATS_OFF");
}

}  // namespace
