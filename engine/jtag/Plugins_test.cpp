#include <gmock/gmock.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "tests/support/recorder/EngineTest.h"

namespace {

// Plug-ins in a folder of the test's own.
class Plugins : public EngineTest {
protected:
    Plugins() {
        setenv("DOR_PEL_PLUGIN_PATH", folder_.path().c_str(), 1);
        add("Test", "first", "first");
    }

    // A copy of the recording plug-in that offers another target type.
    void add(const std::string& company, const std::string& name, const std::string& type) {
        const std::string base = "plugins/" + company + '/' + name + '/' + name;
        folder_.write(base + ".xml", "<PelPlugin><targetname>" + type + "</targetname></PelPlugin>");
        std::filesystem::copy(recorderPath() + "/plugins/Test/recorder/recorder.so",
                              folder_ / (base + ".so"));
    }

    static std::vector<std::pair<std::string, std::string>> targets(std::uint32_t session) {
        std::uint32_t count = 0;
        PelJtag_session_getTargetCount(session, &count);
        std::vector<std::pair<std::string, std::string>> result;
        for (std::uint32_t i = 0; i < count; ++i) {
            char type[20];
            char plugin[20];
            PelJtag_session_getTargetByIndex(session, i, nullptr, 0, type, sizeof type, plugin,
                                             sizeof plugin);
            result.emplace_back(type, plugin);
        }
        return result;
    }

    bool isLoaded(const std::string& name) const {
        std::ostringstream maps;
        maps << std::ifstream("/proc/self/maps").rdbuf();
        return maps.str().find(folder_ / ("plugins/Test/" + name)) != std::string::npos;
    }

    std::uint32_t open(std::uint32_t session, const char* type) {
        const std::string argument = cable_.argument();
        const char* const argv[] = {argument.c_str()};
        return PelJtag_target_open(session, type, nullptr, 1, argv, nullptr);
    }
};

TEST_F(Plugins, AreFoundInOrderOfTheirNames) {
    add("Able", "zeta", "z");
    add("Test", ".hidden", "hidden");
    folder_.write("plugins/file", "");
    folder_.write("plugins/Test/bare/readme", "no descriptor");
    folder_.write("plugins/Test/damaged/damaged.xml", "<PelPlugin><targetname>d</targetname></PelPlugin>");
    folder_.write("plugins/Test/damaged/damaged.so", "no library");
    EXPECT_THAT(targets(createSession()),
                testing::ElementsAre(testing::Pair("z", "zeta"), testing::Pair("first", "first")));
}

TEST_F(Plugins, CanBeAddedWhileATargetIsOpen) {
    const std::uint32_t session = createSession();
    ASSERT_EQ(open(session, "first"), 0u);
    add("Test", "second", "first");
    EXPECT_EQ(PelJtag_session_refreshTargetList(session), 0u);
    EXPECT_EQ(PelJtag_session_refreshTargetList(session), 0u);
    EXPECT_THAT(targets(session),
                testing::ElementsAre(testing::Pair("first", "second"), testing::Pair("first", "second")));

    // The open target stays with the library that made it, a new one comes from the later library.
    EXPECT_EQ(PelJtag_target_flush(session), 0u);
    EXPECT_EQ(PelJtag_target_close(session), 0u);
    EXPECT_EQ(open(session, "first"), 0u);
}

TEST_F(Plugins, AreUnloadedWithTheLastSession) {
    const std::uint32_t first = createSession();
    const std::uint32_t second = createSession();
    EXPECT_EQ(PelJtag_session_destroy(first), 0u);
    EXPECT_TRUE(isLoaded("first"));
    EXPECT_EQ(PelJtag_session_destroy(second), 0u);
    EXPECT_FALSE(isLoaded("first"));

    EXPECT_EQ(PelJtag_session_destroy(createSession({"UnloadTargetsOnDestroy=FALSE"})), 0u);
    EXPECT_EQ(PelJtag_session_destroy(createSession({"unloadtargetsondestroy="})), 0u);
    EXPECT_TRUE(isLoaded("first"));
    EXPECT_EQ(PelJtag_session_destroy(createSession({"unloadtargetsondestroy=1"})), 0u);
    EXPECT_FALSE(isLoaded("first"));
}

std::atomic<int> heard;

TEST_F(Plugins, ServeSessionsOfSeveralThreads) {
    heard = 0;
    std::atomic<int> failures = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&failures] {
            for (int round = 0; round < 25; ++round) {
                std::uint32_t session = 0;
                std::uint8_t bits[4] = {1, 2, 3, 4};
                failures +=
                    PelJtag_session_create([](auto, auto, auto) { ++heard; }, 0, nullptr, &session) != 0;
                PORT_MESSAGE("Pel").issueStatus("for every session\n");
                failures += PelJtag_target_open(session, "first", nullptr, 0, nullptr, nullptr) != 0;
                failures += PelJtag_target_lock(session, 0, nullptr) != 0;
                failures += PelJtag_session_refreshTargetList(session) != 0;
                failures += PelJtag_tap_shiftDeviceDR(session, 0, PELJTAG_SHIFT_READWRITE, 1, nullptr, 32,
                                                      bits, bits, nullptr, nullptr) != 0;
                failures += PelJtag_session_destroy(session) != 0;
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(failures, 0);
    EXPECT_GE(heard, 100);
    EXPECT_FALSE(isLoaded("first"));
}

}  // namespace
