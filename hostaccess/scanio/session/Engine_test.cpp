#include "hostaccess/scanio/session/Engine.h"

#include <fcntl.h>
#include <gtest/gtest.h>

#include "hostaccess/common/Status.h"
#include "hostaccess/scanio/session/ScanSession.h"
#include "tests/host/HostBench.h"
#include "tests/support/TestFolder.h"

namespace hostaccess {
namespace {

// An installation with links to all libraries, and without a server.
class EngineBinding : public testing::Test {
protected:
    EngineBinding() {
        enterPrivateNetwork();
        std::filesystem::create_directories(folder / "lib/linux64");
        for (const auto& library : std::filesystem::directory_iterator(real / "lib/linux64")) {
            std::filesystem::create_symlink(library, folder / "lib/linux64" / library.path().filename());
        }
    }
    ~EngineBinding() override { endChildProcesses(); }

    std::int32_t bind() const {
        return codeOf([&] { bindEngine(folder.path()); });
    }

    const std::filesystem::path real = std::getenv("DORVEL");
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
    const std::string library = folder / "lib/linux64/libPelFpgaClient.so";
    std::filesystem::remove(library);
    EXPECT_EQ(bind(), -52005);
    std::filesystem::create_symlink("libPelJtagClient.so", library);
    EXPECT_EQ(bind(), -52005);
}

TEST_F(EngineBinding, KeepsItsServerFromTheInterruptsOfTheHostsTerminal) {
    const auto bindAtTerminal = [this] {
        ::setsid();
        const int terminal = ::posix_openpt(O_RDWR);
        ::unlockpt(terminal);
        ::open(::ptsname(terminal), O_RDWR);
        bindEngine(real);
        const pid_t interrupted = ::tcgetpgrp(terminal), server = ::getpgid(childProcesses().at(0));
        endChildProcesses();
        std::_Exit(interrupted == ::getpgrp() && server != interrupted ? 0 : 1);
    };
    EXPECT_EXIT(bindAtTerminal(), testing::ExitedWithCode(0), "");
}

TEST_F(EngineBinding, GivesUpInSilenceOnAServerThatDoesNotComeUp) {
    const std::string server = folder.write("bin/linux64/pel_server", "#!/bin/sh\necho no; echo never >&2\n");
    std::filesystem::permissions(server, std::filesystem::perms::owner_all);
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    const auto begin = std::chrono::steady_clock::now();
    const std::int32_t code =
        codeOf([&] { ScanSession([&] { return bindEngine(folder.path()); }).open({}); });
    EXPECT_EQ(testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr(), "");
    EXPECT_EQ(code, -310611);
    EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5));
}

}  // namespace
}  // namespace hostaccess
