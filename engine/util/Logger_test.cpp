#include "engine/util/Logger.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <thread>

#include "engine/util/Version.h"
#include "tests/support/TestFolder.h"

namespace PelRT {
namespace {

using ::testing::AllOf;
using ::testing::HasSubstr;
using ::testing::MatchesRegex;
using ::testing::Not;
using ::testing::StartsWith;

struct Settings {
    const char* detail = nullptr;
    const char* flags = nullptr;
};

// A logger starts once in its life, so each case has its own, with a file.
class LoggerTest : public testing::Test {
protected:
    ~LoggerTest() override {
        for (const char* name : {"DOR_PEL_LOGFILE", "DOR_PEL_LOGDETAIL", "DOR_PEL_LOGFLAGS"}) unsetenv(name);
    }

    std::string log(const Settings& settings, const std::function<void(Logger&)>& use) {
        setenv("DOR_PEL_LOGFILE", (" " + file_ + "\t").c_str(), 1);
        settings.detail ? setenv("DOR_PEL_LOGDETAIL", settings.detail, 1) : unsetenv("DOR_PEL_LOGDETAIL");
        settings.flags ? setenv("DOR_PEL_LOGFLAGS", settings.flags, 1) : unsetenv("DOR_PEL_LOGFLAGS");
        {
            Logger logger;
            logger.startLogging();
            use(logger);
        }
        return folder_.read("log");
    }

    // What a logger writes after its start at detail 1 and the given flags.
    std::string body(const char* flags, const std::function<void(Logger&)>& use) {
        const std::string text = log({nullptr, flags}, [&](Logger& logger) {
            logger.printLog(1, "----\n");
            use(logger);
        });
        return text.substr(text.find("----\n") + 5);
    }

    const platform::TestFolder folder_;
    const std::string file_ = folder_ / "log";
};

TEST_F(LoggerTest, TellsWhatTheEnvironmentSet) {
    const std::string text = log({"2", "3"}, [](Logger& logger) { logger.printLog(3, "too fine\n"); });
    EXPECT_THAT(text, StartsWith("ENVIRONMENT::DOR_PEL_LOGFILE=" + file_ +
                                 "\n"
                                 "ENVIRONMENT::DOR_PEL_LOGDETAIL=2\n"
                                 "ENVIRONMENT::DOR_PEL_LOGFLAGS=0x00000003\n"
                                 "      -PRINTBITS ON\n"
                                 "      -PRINTLARGEBUFS ON\n"
                                 "Pel - Version " +
                                 getVersionWithBuildNumber() + "\n\n----- Logging Started - "));
    EXPECT_THAT(text, AllOf(HasSubstr("\n----- Logging Ended - "), Not(HasSubstr("too fine"))));
}

TEST_F(LoggerTest, WritesNothingAboveItsDetail) {
    EXPECT_EQ(log({"0"}, [](Logger& logger) { logger.printLog(1, "error\n"); }),
              "ENVIRONMENT::DOR_PEL_LOGFILE=" + file_ + "\n");
    EXPECT_EQ(body(nullptr,
                   [](Logger& logger) {
                       logger.setDetailLevel(12);
                       logger.setDetailLevel(-1);
                       logger.printLog(2, "no\n");
                       logger.setDetailLevel(3);
                       logger.printLog(3, "%s\n", "yes");
                       logger.setDetailLevel(1);
                   }),
              "yes\n");
}

TEST_F(LoggerTest, StaysOffWithoutATarget) {
    setenv("DOR_PEL_LOGFILE", " \t", 1);
    Logger logger;
    logger.startLogging();
    EXPECT_FALSE(logger.shouldPrintLog(0));
    setenv("DOR_PEL_LOGFILE", file_.c_str(), 1);
    logger.startLogging();
    EXPECT_FALSE(std::filesystem::exists(file_)) << "only the first start counts";
}

TEST_F(LoggerTest, KeepsStandardOutputOpen) {
    setenv("DOR_PEL_LOGFILE", "stdout", 1);
    testing::internal::CaptureStdout();
    {
        Logger logger;
        logger.startLogging();
    }
    std::printf("still here\n");
    EXPECT_THAT(testing::internal::GetCapturedStdout(), HasSubstr("LOGFILE=stdout\nstill here\n"));
}

TEST_F(LoggerTest, IndentsWhatTracedMethodsWrite) {
    const std::string long_line(5000, 'x');
    const std::string text = log({"4"}, [&](Logger& logger) {
        logger.printLog(1, "----\n");
        logger.logMethodEntry("outer", "a=%d", 1);
        logger.logMethodEntry("inner");
        logger.printLog(1, "a\nb");
        logger.printLog(1, "c\n");
        std::thread([&] { logger.printLog(1, "other thread\n"); }).join();
        logger.logMethodExit("PEL_SUCCESS");
        logger.logMethodExit();
        logger.logMethodExit("nothing entered");
        logger.printLog(1, "%s\n", long_line.c_str());
    });
    EXPECT_THAT(text, HasSubstr("----\n"
                                "ENTERING outer a=1\n"
                                "  ENTERING inner \n"
                                "    a\n"
                                "bc\n"
                                "other thread\n"
                                "  EXITING inner -- returning PEL_SUCCESS\n"
                                "EXITING outer\n" +
                                long_line + "\n"));
}

TEST_F(LoggerTest, DumpsBuffersHighestByteFirst) {
    unsigned char data[20];
    for (unsigned char i = 0; i < 20; ++i) data[i] = i;
    EXPECT_EQ(body(nullptr, [&](Logger& logger) { logger.dumpBuffer(1, "100%s", data, 160); }),
              "100%s\n(MSB<-LSB)  f  e  d  c  b  a  9  8  7  6  5  4  3  2  1  0\n"
              "00000000h: 0f 0e 0d 0c 0b 0a 09 08 07 06 05 04 03 02 01 00 \n"
              "00000010h:                                     13 12 11 10 \n");
    EXPECT_EQ(body("1", [&](Logger& logger) { logger.dumpBuffer(1, data + 2, 9); }),
              "[Buffer Dump]\n(MSB<-LSB)        1        0\n"
              "00000000h:        1 00000010 \n");
    EXPECT_EQ(body(nullptr, [&](Logger& logger) { logger.dumpBuffer(1, "none", nullptr, 8); }),
              "none\n(MSB<-LSB)\n");
}

TEST_F(LoggerTest, CutsLongDumps) {
    const std::vector<unsigned char> data(10001);
    const auto dump = [&](std::uint32_t bytes) {
        return [&data, bytes](Logger& logger) { logger.dumpBuffer(1, "", data.data(), bytes * 8); };
    };
    constexpr char kNotice[] =
        "\n00002710h: ... (To display buffers larger than 10000, enable the print large\n"
        "buffer flag in DOR_PEL_LOGFLAGS. Set bit 1 high, where bit 0 is LSB.)\n";
    EXPECT_THAT(body(nullptr, dump(10000)), Not(HasSubstr("00002710h")));
    EXPECT_THAT(body(nullptr, dump(10001)), testing::EndsWith(kNotice));
    EXPECT_THAT(body("1", dump(10001)), testing::EndsWith(kNotice));
    EXPECT_THAT(body("2", dump(10001)), testing::EndsWith("00 \n"));
}

TEST(Version, NamesReleaseBuildAndTime) {
    EXPECT_THAT(
        getVersionWithBuildNumber(),
        MatchesRegex("[0-9]+\\.[0-9]+(\\.[0-9]+)? [^ ]+ - Compiled [A-Z][a-z][a-z] [ 1-3][0-9] [0-9]{4} "
                     "[0-9:]{8}"));
    EXPECT_THAT(getVersion(), StartsWith(getVersionNumber()));
}

}  // namespace
}  // namespace PelRT
