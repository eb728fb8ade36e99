#include "personality/PM_DLM.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>
#include <vector>

#include "personality/PM_DEVKEY.h"
#include "personality/PM_SPEC.h"
#include "personality/testing/TestInstallation.h"

namespace {

using TestInstallation::path;
using TestInstallation::write;

// The cable data that the system ships, with test libraries in place of the ports'.
struct EntryPoints : testing::Test {
    static void SetUpTestSuite() {
        install(std::getenv("DORVEL_SOURCE") + std::string("/data/base/data"), "base/base/data");
        install(TEST_LIBRARIES, "base/lib/linux64");
        write("base/base/data/libPelDorCommJtpPortUsb.acd", "::DEPEND=Needed;;");
        write("base/base/data/libNeeded.acd", "::DEPEND=PelDorCommJtpPortUsb;;");
        write("base/base/data/entries.acd",
              "::VENTRY_plain=create_JtpPortUsb,Needed;"
              "VENTRY_platform=absent,missing;VENTRY_LINUX64_platform=create_JtpPortUsb(void),Needed;"
              "VENTRY_null=NULL,Needed;VENTRY_nulllib=f,null;VENTRY_nolib=f;VENTRY_nolib2=f(),;VENTRY_open=f("
              "a,Needed;"
              "VENTRY_noentry=f,Needed;VENTRY_missing=f,missing;VENTRY_outside=f,../linux64/libNeeded;;");
    }
    static void install(const std::string& folder, const std::string& to) {
        std::filesystem::create_directories(path(to));
        using Options = std::filesystem::copy_options;
        std::filesystem::copy(folder, path(to), Options::recursive | Options::overwrite_existing);
    }
    PM_DLM::Function find(const char* function) {
        return libraries_.get_ventrypoint(function, "entries.acd");
    }

    PM_SPEC base_{"base"};
    PM_DLM libraries_{&base_};
};

TEST_F(EntryPoints, OfCablePortsComeFromTheInstalledData) {
    const PM_DEVKEY data("pel_jtpapi.acd", &base_, false, true, true);
    EXPECT_EXIT(
        {
            libraries_.get_ventrypoint("CREATE_JtpPortUsb", &data)();
            libraries_.get_ventrypoint("CREATE_JtpPortUsb", &data)();
            std::exit(0);
        },
        testing::ExitedWithCode(0),
        "^init Needed\ninit PelDorCommJtpPortUsb\n"
        "create PelDorCommJtpPortUsb\ncreate PelDorCommJtpPortUsb\n"
        "fini PelDorCommJtpPortUsb\nfini Needed\n$");
    EXPECT_EQ(libraries_.get_ventrypoint("CREATE_JtpPortOther", &data), nullptr);
    EXPECT_STREQ(data.getstringbykey("USB20_SPEED_REV00", ",", 4), "6000000");
    EXPECT_STREQ(data.getstringbykey("0005", ",", 0), "Vantor USB II");
}

TEST_F(EntryPoints, MayBeAbsentOrNamedInTwoForms) {
    EXPECT_NE(find("plain"), nullptr);
    EXPECT_EQ(find("platform"), find("plain"));
    for (const char* function : {"other", "null", "nulllib", "nolib", "nolib2", "open", "noentry"}) {
        EXPECT_EQ(find(function), nullptr) << function;
    }
    EXPECT_EQ(libraries_.get_ventrypoint("plain"), nullptr);
    for (const char* function : {"missing", "outside"}) {
        EXPECT_EXIT(find(function), testing::ExitedWithCode(92), "dll library <.*> does not exist")
            << function;
    }
}

TEST_F(EntryPoints, AreSetUpOnceForAllThreads) {
    testing::internal::CaptureStderr();
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([] {
            const PM_SPEC base("base");
            EXPECT_NE(PM_DLM(&base).get_ventrypoint("plain", "entries.acd"), nullptr);
        });
    }
    for (std::thread& thread : threads) thread.join();
    const std::string told = testing::internal::GetCapturedStderr();
    EXPECT_EQ(told.find("init Needed"), told.rfind("init Needed")) << told;
}

}  // namespace
