#include <gmock/gmock.h>

#include <atomic>
#include <functional>
#include <future>
#include <latch>
#include <optional>
#include <semaphore>
#include <thread>
#include <utility>

#include "engine/api/PelFpga.h"
#include "foundation/thread/WorkLimit.h"
#include "tests/board/Server.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/TestFolder.h"
#include "tests/support/cables/CableSession.h"
#include "tests/support/cables/SimulatedCables.h"

// What a program with a window does: its message and progress functions call the engine again.
namespace {

using Bytes = std::vector<std::uint8_t>;
using testing::HasSubstr;

constexpr std::uint32_t kFrames = 900, kFrameWords = 41, kFrameBytes = 4 * kFrameWords;
const board::DeviceType kFpga = *board::findDeviceType("4tlx25");

// An open session, whose device runs the sample design.
class Bench {
public:
    explicit Bench(const std::string& cable) {
        const board::BoardOptions options{.devices = {*board::findDeviceType("6tlx240t"), kFpga}};
        if (cable == "usb") {
            usb_.emplace(std::vector{cable}, options);
        } else {
            board_.emplace(options);
            server_.emplace(*board_, 0, board::VirtualCable::Options{}, nullptr);
        }
        EXPECT_EQ(open(session), 0u);
        EXPECT_TRUE(session.lockAndScan());
        const Bytes design = board::sampleBitFile(kFpga, kFrames);
        std::uint32_t result = 0;
        EXPECT_EQ(PelFpga_configureDevice(session, 1, "bit", 0, design.data(),
                                          static_cast<std::uint32_t>(design.size()), &result, nullptr),
                  0);
    }

    std::uint32_t open(CableSession& user) {
        if (usb_) return user.open();
        const std::string host = "host=127.0.0.1:" + std::to_string(server_->port());
        return user.open("dorvel_dvc", {host.c_str()});
    }

    template <class Look>
    auto look(Look look) {
        const auto device = [&](board::Board& board) { return look(board.device(1)); };
        return usb_ ? usb_->withBoard(device) : server_->betweenExchanges([&] { return device(*board_); });
    }

    CableSession session;

private:
    std::optional<SimulatedCables> usb_;
    std::optional<board::Board> board_;
    std::optional<board::Server> server_;
};

std::function<void(std::uint32_t)> interruption;

std::uint32_t interrupt(std::uint32_t session, std::uint32_t, std::uint32_t, std::uint32_t) {
    interruption(session);
    return 1;
}

// Fails the test unless the engine refuses what would use the chain, and answers what doesn't.
void callEverything(std::uint32_t s) {
    static bool isCalling = false;  // the refusals are messages, too
    if (std::exchange(isCalling, true)) return;
    std::uint32_t word = 0, size = 64;
    std::uint8_t bits[8] = {};
    char text[64];
    PelJtagTargetInfo info;
    const std::uint32_t refused[] = {
        static_cast<std::uint32_t>(PelFpga_getUsercode(s, 1, &word)),
        PelJtag_tap_navigate(s, PELJTAG_TEST_LOGIC_RESET, 0, 0),
        PelJtag_tap_shiftChainDR(s, PELJTAG_SHIFT_READ, PELJTAG_RUN_TEST_IDLE, nullptr, 9, bits, bits,
                                 nullptr, nullptr),
        PelJtag_tap_autodetectChain(s, PELJTAG_SCAN_DEFAULT),
        PelJtag_tap_setDeviceCount(s, 1),
        PelJtag_target_pulsePin(s, PELJTAG_TCK, 1),
        PelJtag_target_flush(s),
        PelJtag_target_unlock(s),
        PelJtag_target_open(s, "dorvel_dvc", nullptr, 0, nullptr, nullptr),
    };
    EXPECT_THAT(refused, testing::Each(PELJTAG_FAILURE));
    EXPECT_THAT(CableSession::problems, HasSubstr("can't use the scan chain"));
    const std::uint32_t answered[] = {
        PelJtag_tap_getDeviceCount(s, &word),   PelJtag_tap_getDeviceIdcode(s, 1, text, sizeof text),
        PelJtag_tap_getIRLength(s, 1, &word),   PelJtag_target_getInfo(s, &info),
        PelJtag_target_getLockStatus(s, &word), PelJtag_target_isConnected(s, &word),
        PelJtag_file_isFileOutput(s, &word),
    };
    EXPECT_THAT(answered, testing::Each(0u));
    PelJtag_target_getOption(s, "electronic_sn", text, &size);
    isCalling = false;
}

class Callbacks : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(Cable, Callbacks, testing::Values("virtual", "usb"),
                         [](const auto& info) { return std::string(info.param); });

TEST_P(Callbacks, LeaveTheCallAloneThatTheyInterrupt) {
    Bench bench(GetParam());
    interruption = callEverything;
    Bytes frames(kFrames * kFrameBytes);
    ASSERT_EQ(PelFpga_getConfigFrame(bench.session, 1, 0, 0, frames.data(),
                                     static_cast<std::uint32_t>(frames.size()), interrupt),
              0);
    for (std::uint32_t i = 0; i < kFrames * kFrameWords; ++i) {
        const std::uint32_t word = std::uint32_t{frames[4 * i]} << 24 | frames[4 * i + 1] << 16 |
                                   frames[4 * i + 2] << 8 | frames[4 * i + 3];
        ASSERT_EQ(word, board::sampleWord(i / kFrameWords, i % kFrameWords)) << i;
    }

    const Bytes written(2 * kFrameBytes, 0x5A);
    CableSession::onMessage = callEverything;
    EXPECT_EQ(PelFpga_writeConfigFrame(bench.session, 1, 0, 3, written.data(),
                                       static_cast<std::uint32_t>(written.size()), interrupt),
              0);
    CableSession::onMessage = nullptr;
    EXPECT_EQ(PelJtag_target_unlock(bench.session), 0u) << "the lock is still there";
    for (const std::uint32_t frame : {3, 4}) {
        EXPECT_EQ(bench.look([&](auto& device) { return device.configuration()->frames().word(frame, 40); }),
                  0x5A5A5A5Au);
    }
}

TEST_P(Callbacks, MayEndTheSessionThatCallsThem) {
    for (const auto end : {PelJtag_target_close, PelJtag_session_destroy}) {
        Bench bench(GetParam());
        interruption = end;
        Bytes data(100'000);
        EXPECT_EQ(PelJtag_tap_shiftChainDR(bench.session, PELJTAG_SHIFT_READ, PELJTAG_RUN_TEST_IDLE,
                                           interrupt, 800'000, data.data(), data.data(), nullptr, nullptr),
                  0u);
        std::uint32_t count = 0;
        EXPECT_NE(PelJtag_tap_getDeviceCount(bench.session, &count), 0u);
    }
}

// The session is still needed when the data are there, to start the design.
TEST_P(Callbacks, LeaveTheDesignRunningWhenTheyEndTheSession) {
    for (const auto end : {PelJtag_target_close, PelJtag_session_destroy}) {
        for (const bool isOtherThread : {false, true}) {
            Bench bench(GetParam());
            interruption = [&](std::uint32_t session) {  // time and again
                EXPECT_EQ(isOtherThread ? std::async(std::launch::async, end, session).get() : end(session),
                          0u);
            };
            const Bytes design = board::sampleBitFile(kFpga, kFrames);
            std::uint32_t result = 0, count = 0;
            EXPECT_EQ(PelFpga_configureDevice(bench.session, 1, "bit", PELFPGA_SHUTDOWN, design.data(),
                                              static_cast<std::uint32_t>(design.size()), &result, interrupt),
                      0);
            EXPECT_TRUE(bench.look([](auto& device) { return device.configuration()->isConfigured(); }));
            EXPECT_NE(PelJtag_tap_getDeviceCount(bench.session, &count), 0u);
        }
    }
}

TEST_P(Callbacks, LeaveTheDesignRunningWhenTheyEndAReadBack) {
    Bench bench(GetParam());
    Bytes frames(kFrames * kFrameBytes);
    const auto read = [&](PelJtagProgressFunc progress) {
        EXPECT_EQ(PelFpga_getConfigFrame(bench.session, 1, PELFPGA_SHUTDOWN, 0, frames.data(),
                                         static_cast<std::uint32_t>(frames.size()), progress),
                  PELFPGA_FAILURE);
        const Port::WorkLimit none;
        std::uint32_t isConfigured = 0;
        EXPECT_EQ(PelFpga_isConfigured(bench.session, 1, &isConfigured), 0);
        EXPECT_EQ(isConfigured, 1u);
        EXPECT_TRUE(bench.look([](auto& device) { return device.configuration()->isConfigured(); }));
    };
    read([](std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t) { return 0u; });

    bool isWanted = true;
    interruption = [&](std::uint32_t) { isWanted = false; };
    const Port::WorkLimit limit([&] { return isWanted; });
    read(interrupt);
}

TEST_P(Callbacks, FindNoTargetAfterAClose) {
    Bench bench(GetParam());
    std::future<std::uint32_t> opened;
    interruption = [&](std::uint32_t session) {
        if (opened.valid()) return;
        const auto expectNoTarget = [session] {
            std::uint32_t count = 0;
            CableSession::problems.clear();
            EXPECT_EQ(PelJtag_tap_getDeviceCount(session, &count), PELJTAG_TARGET_NOT_OPEN);
            EXPECT_EQ(PelJtag_target_close(session), 0u) << "it is closing";
            EXPECT_THAT(CableSession::problems, HasSubstr("requires that a target is opened first"));
        };
        EXPECT_EQ(PelJtag_target_close(session), 0u);
        expectNoTarget();
        std::thread(expectNoTarget).join();
        opened = std::async(std::launch::async, [&] { return bench.open(bench.session); });
    };
    Bytes frames(kFrames * kFrameBytes);
    EXPECT_EQ(PelFpga_getConfigFrame(bench.session, 1, 0, 0, frames.data(),
                                     static_cast<std::uint32_t>(frames.size()), interrupt),
              0);
    EXPECT_EQ(opened.get(), 0u) << "has waited for the end of the call";
    EXPECT_TRUE(bench.session.lockAndScan());
}

TEST_P(Callbacks, AreNotNeededToStopThreadsThatKeepReading) {
    for (const auto end : {PelJtag_target_close, PelJtag_session_destroy}) {
        Bench bench(GetParam());
        PelJtag_target_unlock(bench.session);
        constexpr int kReaders = 4;
        std::latch haveRead(kReaders);
        std::counting_semaphore refused(0);
        std::atomic<bool> isOver = false;
        std::vector<std::jthread> readers;
        for (int i = 0; i < kReaders; ++i) {
            readers.emplace_back([&] {
                const auto read = [&] {
                    std::uint32_t usercode = 0;
                    return PelFpga_getUsercode(bench.session, 1, &usercode) == 0;
                };
                EXPECT_TRUE(read());
                haveRead.count_down();
                while (!isOver && read()) continue;
                refused.release();
                while (!isOver) read();
            });
        }
        haveRead.wait();
        EXPECT_EQ(end(bench.session), 0u);
        const auto latest = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        for (int i = 0; i < kReaders; ++i) EXPECT_TRUE(refused.try_acquire_until(latest));
        CableSession next;
        EXPECT_EQ(bench.open(next), 0u);
        EXPECT_TRUE(next.lockAndScan());
        isOver = true;
        if (HasFailure()) return;
    }
}

// Messages of the libraries below the engine go to all sessions, on the thread that causes them.
TEST(Callbacks, MayEndASessionThatAnotherThreadWorksWith) {
    CableSession::onMessage = [](std::uint32_t session) { PelJtag_target_close(session); };
    std::atomic<bool> isOver = false;
    std::thread others([&] {
        for (CableSession session; !isOver;) session.open("dorvel_file", {"file=/nowhere/x.svf"});
    });
    CableSession session;
    const platform::TestFolder folder;
    const std::string file = "file=" + folder / "x.svf";
    for (int i = 0; i < 500; ++i) {
        std::uint32_t isConnected = 0;
        session.open("dorvel_file", {file.c_str()});
        PelJtag_target_isConnected(session, &isConnected);
    }
    isOver = true;
    others.join();
    CableSession::onMessage = nullptr;
}

// The cable can't become free as long as the function waits for it. An open has the lock at most of its
// messages, which go to both sessions.
TEST(Callbacks, WaitForNoCableThatTheirOwnThreadWorksWith) {
    const SimulatedCables cables({"usb"});
    CableSession first, second;
    ASSERT_EQ(first.open(), 0u);
    static std::uint32_t asker, refusals;
    asker = first;
    refusals = 0;
    CableSession::onMessage = [](std::uint32_t session) {
        if (session != asker) return;
        asker = 0;  // the refusal is a message, too
        const bool isLocked = !PELJTAG_FAILED(PelJtag_target_lock(session, 3'600'000, nullptr));
        isLocked ? PelJtag_target_unlock(session) : ++refusals;
        asker = session;
    };
    EXPECT_EQ(second.open(), 0u);
    CableSession::onMessage = nullptr;
    EXPECT_GT(refusals, 3u);
    EXPECT_EQ(PelJtag_target_lock(first, 0, nullptr), 0u);
}

// It waits for a cable that another session has, and the function for a call that takes the cable.
TEST(Callbacks, OfAQuestionMayWaitForACall) {
    const SimulatedCables cables({"usb"});
    CableSession asker, other;
    ASSERT_EQ(asker.open() | other.open(), 0u);
    const auto lock = [](std::uint32_t session) { return PelJtag_target_lock(session, 0, nullptr); };
    std::thread([&] { EXPECT_EQ(lock(other), 0u); }).join();
    static std::function<void()> call;
    call = [&] { std::thread([&] { EXPECT_EQ(PelJtag_target_unlock(other) | lock(asker), 0u); }).join(); };
    CableSession::onMessage = [](std::uint32_t) {
        if (const auto once = std::exchange(call, nullptr)) once();
    };
    std::uint32_t isConnected = 0;
    EXPECT_EQ(PelJtag_target_isConnected(asker, &isConnected), 0u);
    CableSession::onMessage = nullptr;
    EXPECT_FALSE(call);
    EXPECT_EQ(isConnected, 1u);
    EXPECT_NE(lock(other), 0u) << "the call has kept the cable";
}

TEST(Callbacks, OfAQuestionMayUseTheChain) {
    const SimulatedCables cables({"usb"});
    CableSession asker, other;
    ASSERT_TRUE(asker.open() == 0 && other.open() == 0 && other.lockAndScan());
    static std::uint32_t status;
    status = PELJTAG_FAILURE;
    CableSession::onMessage = [](std::uint32_t session) { status = PelJtag_tap_setDeviceCount(session, 1); };
    std::uint32_t isConnected = 1;
    EXPECT_NE(PelJtag_target_isConnected(asker, &isConnected), 0u) << "this thread has locked the cable";
    EXPECT_EQ(isConnected, 1u) << "a call that fails leaves its outputs";
    CableSession::onMessage = nullptr;
    EXPECT_EQ(status, 0u);
}

// As those that a window puts on a timer.
TEST_P(Callbacks, AreNotNeededToAskWhileAnotherThreadWorks) {
    Bench bench(GetParam());
    PelJtag_target_unlock(bench.session);
    std::atomic<bool> isOver = false;
    std::jthread window([&] {
        while (!isOver) {
            std::uint32_t isConnected = 0;
            EXPECT_EQ(PelJtag_target_isConnected(bench.session, &isConnected), 0u);
            EXPECT_EQ(isConnected, 1u);
        }
    });
    Bytes frame(kFrameBytes);
    for (std::uint32_t i = 0; i < 50 && !HasFailure(); ++i) {
        EXPECT_EQ(PelFpga_getConfigFrame(bench.session, 1, 0, i, frame.data(), kFrameBytes, nullptr), 0);
        EXPECT_EQ(frame[3], board::sampleWord(i, 0) & 0xFF);
    }
    isOver = true;
}

TEST(Callbacks, OfOtherThreadsWaitForTheChain) {
    Bench bench("virtual");
    Bytes frames(kFrames * kFrameBytes), expected;
    std::optional<std::thread> other;
    std::int32_t status = -1;
    interruption = [&](std::uint32_t session) {
        if (other) return;
        other.emplace([&, session] {
            std::uint32_t usercode = 0;
            status = PelFpga_getUsercode(session, 1, &usercode);
        });
    };
    for (const PelJtagProgressFunc progress : {PelJtagProgressFunc{}, PelJtagProgressFunc{interrupt}}) {
        ASSERT_EQ(PelFpga_getConfigFrame(bench.session, 1, 0, 0, frames.data(),
                                         static_cast<std::uint32_t>(frames.size()), progress),
                  0);
        if (!progress) expected = frames;
    }
    other->join();
    EXPECT_EQ(status, 0);
    EXPECT_EQ(frames, expected);
}

}  // namespace
