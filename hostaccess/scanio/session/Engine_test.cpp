#include "hostaccess/scanio/session/Engine.h"

#include <gtest/gtest.h>

#include "hostaccess/common/Status.h"
#include "hostaccess/scanio/session/UserChain.h"
#include "tests/host/HostBench.h"
#include "tests/support/TestFolder.h"

namespace hostaccess {
namespace {

// An installation that lacks what a test doesn't put into it.
class EngineBinding : public testing::Test {
protected:
    EngineBinding() {
        enterPrivateNetwork();
        std::filesystem::create_directories(folder / "lib/linux64");
    }
    ~EngineBinding() override { endChildProcesses(); }

    void addLibrary(const std::string& name, const std::string& original) const {
        std::filesystem::remove(folder / "lib/linux64/" + name);
        std::filesystem::create_symlink(real + "/lib/linux64/" + original, folder / "lib/linux64/" + name);
    }
    std::int32_t bind() const {
        return codeOf([&] { bindEngine(folder.path()); });
    }

    const std::string real = std::getenv("DORVEL");
    const platform::TestFolder folder;
    TestSettings settings{{"DORVEL", "/elsewhere"}, {"PATH", "/bin"}};
};

TEST_F(EngineBinding, PutsTheInstallationInFrontOfThePathOnce) {
    const std::string ours = folder / "bin/linux64:" + folder / "lib/linux64";
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(bind(), -310611);  // there is no server to start
        EXPECT_EQ(std::getenv("PATH"), ours + ":/bin");
        EXPECT_EQ(std::getenv("DORVEL"), folder.path());
    }
    settings.set("PATH", nullptr);
    bind();
    EXPECT_EQ(std::getenv("PATH"), ours);
}

TEST_F(EngineBinding, TakesARunningServerAndNeedsBothLibrariesWhole) {
    const auto server = platform::ListeningSocket::open(50001, platform::ListeningSocket::Peers::ThisMachine);
    addLibrary("libPelJtagClient.so", "libPelJtagClient.so");
    EXPECT_EQ(bind(), -52005);
    addLibrary("libPelFpgaClient.so", "libPelJtagClient.so");
    EXPECT_EQ(bind(), -52005);
}

TEST_F(EngineBinding, GivesUpInSilenceOnAServerThatDoesNotComeUp) {
    const std::string server = folder.write("bin/linux64/pel_server", "#!/bin/sh\necho no; echo never >&2\n");
    std::filesystem::permissions(server, std::filesystem::perms::owner_all);
    addLibrary("libPelJtagClient.so", "libPelJtagClient.so");
    addLibrary("libPelFpgaClient.so", "libPelFpgaClient.so");
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    const auto begin = std::chrono::steady_clock::now();
    const std::int32_t code = codeOf([&] { UserChain(bindEngine(folder.path()), {}); });
    EXPECT_EQ(testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr(), "");
    EXPECT_EQ(code, -310611);
    EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5));
}

}  // namespace
}  // namespace hostaccess
