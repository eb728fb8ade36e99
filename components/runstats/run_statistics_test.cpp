#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>

#include "components/runstats/RunStatsTable.h"
#include "components/runstats/UtilC_CRunStatistics.h"
#include "platform/files/FileLock.h"
#include "tests/support/TestFolder.h"

namespace {

using UtilI::IRunStatisticsErrorCode;

// The user's folder is a new one.
class RunStatistics : public testing::Test {
protected:
    RunStatistics() {
        setenv("APPDATA", user.path().c_str(), 1);
        writer = CommonI::RefCountPtr<UtilI::IRunStatisticsWriter>::Adopt(new UtilC::CRunStatisticsWriter);
        reader = CommonI::RefCountPtr<UtilI::IRunStatisticsReader>::Adopt(new UtilC::CRunStatisticsReader);
    }
    std::string content() const { return user.read(file); }

    const std::string file = "Dorvel/Kem/12.1/runstats";
    platform::TestFolder user;
    CommonI::RefCountPtr<UtilI::IRunStatisticsWriter> writer;
    CommonI::RefCountPtr<UtilI::IRunStatisticsReader> reader;
};

TEST_F(RunStatistics, CountsEachRunOnceAndByTheWayItEnded) {
    EXPECT_FALSE(writer->RecordFinish("x")) << "it hasn't started";
    EXPECT_TRUE(writer->RecordStart("x"));
    EXPECT_EQ(content(), "x Start=1 Finish=0 Fail=0 Fatal=0 Internal=0 Exception=0 Core=0\n");
    EXPECT_TRUE(writer->RecordFinish("x"));
    EXPECT_FALSE(writer->RecordFinish("x"));
    EXPECT_FALSE(writer->RecordError("x", IRunStatisticsErrorCode::Core));
    for (unsigned code = 0; code < 6; ++code) {
        EXPECT_TRUE(writer->RecordStart("a =b"));
        EXPECT_TRUE(writer->RecordError("a =b", IRunStatisticsErrorCode(code)));
    }
    EXPECT_EQ(content(),
              "a__b Start=6 Finish=0 Fail=1 Fatal=1 Internal=1 Exception=1 Core=1\n"
              "x Start=1 Finish=1 Fail=0 Fatal=0 Internal=0 Exception=0 Core=0\n");

    std::int32_t count = 0;
    EXPECT_TRUE(reader->GetStartCount("a =b", count));
    EXPECT_EQ(count, 6);
    EXPECT_TRUE(reader->GetErrorCount("a =b", IRunStatisticsErrorCode::Exception, count));
    EXPECT_EQ(count, 1);
    EXPECT_TRUE(reader->GetFinishCount("unknown", count));
    EXPECT_EQ(count, 0);

    EXPECT_TRUE(writer->RemoveProgram("a =b"));
    EXPECT_TRUE(content().starts_with("x "));
    EXPECT_TRUE(writer->RemoveAll());
    EXPECT_EQ(content(), "");
}

TEST_F(RunStatistics, CountsProcessesThatStartAndEndAtOnce) {
    constexpr int kProcesses = 8, kRuns = 25;
    for (int process = 0; process < kProcesses; ++process) {
        if (::fork() != 0) continue;
        bool counted = true;
        for (int run = 0; run < kRuns; ++run) {
            counted = writer->RecordStart("x") && writer->RecordFinish("x") && counted;
        }
        ::_exit(counted ? 0 : 1);
    }
    for (int process = 0; process < kProcesses; ++process) {
        int status = -1;
        ::wait(&status);
        EXPECT_EQ(status, 0);
    }
    EXPECT_TRUE(content().starts_with("x Start=200 Finish=200 ")) << content();
}

TEST_F(RunStatistics, StayWholeWhenAProcessIsKilled) {
    const std::string programs = "a Start=1\nz Start=1\n";
    user.write(file, programs);
    for (int attempt = 0; attempt < 20; ++attempt) {
        const pid_t process = ::fork();
        while (process == 0) writer->RecordStart("x");
        ::usleep(static_cast<useconds_t>(1000 + 100 * attempt));
        ::kill(process, SIGKILL);
        ::wait(nullptr);
        std::int32_t before = 0, after = 0, other = 0;
        reader->GetStartCount("x", before);
        EXPECT_TRUE(writer->RecordStart("x")) << "nothing keeps the file from the next one";
        reader->GetStartCount("x", after);
        reader->GetStartCount("z", other);
        EXPECT_EQ(after, before + 1);
        EXPECT_EQ(other, 1);
    }
}

TEST_F(RunStatistics, ReportsAllProgramsInATable) {
    Port::StringBase<char> report = "as it was";
    EXPECT_TRUE(reader->GetReport(report));
    EXPECT_EQ(report, "as it was");
    user.write(file, "b<&> Start=3 Finish=2\na Core=1\n");
    EXPECT_TRUE(reader->GetReport(report));
    EXPECT_THAT(std::string(report),
                testing::MatchesRegex(
                    "<table>\n<tr>\n  <td><dtag-program-name>a</dtag-program-name></td>\n.*"
                    "  <td><dtag-total-core-dump>1</dtag-total-core-dump></td>\n</tr>\n"
                    "<tr>\n  <td><dtag-program-name>b&lt;&amp;&gt;</dtag-program-name></td>\n"
                    "  <td><dtag-total-run-started>3</dtag-total-run-started></td>\n"
                    "  <td><dtag-total-run-finished>2</dtag-total-run-finished></td>\n.*</tr>\n</table>\n"));

    UtilI::IRunStatisticsReader::Names names;
    EXPECT_TRUE(reader->GetProgramNames(names));
    EXPECT_TRUE(reader->GetProgramNames(names));
    UtilI::IStringContainer::Iterator name;
    names->NewIterator(name);
    Port::StringBase<char> text;
    name->Next();
    name->Current(text);
    EXPECT_EQ(text, "b<&>");
    EXPECT_EQ(names->Count(), 2u);
}

TEST_F(RunStatistics, ForgetsNothingThatItCannotStoreOrRead) {
    user.write(file, "x Start=1\n");
    {
        const platform::FileLock other(user / file + ".lock");
        EXPECT_FALSE(writer->RecordStart("x")) << "another process keeps it for too long";
        EXPECT_FALSE(writer->RecordFinish("x")) << "a start that wasn't stored has no end";
    }
    std::filesystem::remove(user / file);
    std::filesystem::create_directory(user / file);
    EXPECT_FALSE(writer->RecordStart("x"));
    EXPECT_FALSE(writer->RemoveAll());
    unsetenv("APPDATA");
    EXPECT_FALSE(UtilC::CRunStatisticsWriter().RecordStart("x"));
}

TEST_F(RunStatistics, AreCountedThoughAFolderHasTheNameOfTheLock) {
    std::filesystem::create_directories(user / file + ".lock");
    EXPECT_TRUE(writer->RecordStart("x"));
}

TEST(RunStatsTable, ReadsLinesAsFarAsItKnowsTheWords) {
    const struct {
        const char* line;
        std::int32_t start, finish;
    } cases[] = {
        {"prog,Finish=2,Start=5", 5, 2},
        {"prog Start=5 Bogus=1 Finish=2\r", 5, 0},
        {"prog Start", 0, 0},
        {"prog Start=1 Start=5 start=7", 5, 0},
        {"prog Start=x Finish=-2", 0, -2},
        {" prog\tStart 5", 5, 0},
        {"prog Start=1\nprog Finish=2", 0, 2},
    };
    for (const auto& [line, start, finish] : cases) {
        const RunStatsTable table = tableFrom(line);
        ASSERT_EQ(table.size(), 1u) << line;
        EXPECT_EQ(table.at("prog")[RunCounter::Start], start) << line;
        EXPECT_EQ(table.at("prog")[RunCounter::Finish], finish) << line;
    }
    EXPECT_THAT(toText(tableFrom("ab\na\n\nB\n")), testing::MatchesRegex("B .*\na .*\nab .*\n"));
}

}  // namespace
