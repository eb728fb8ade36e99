// What every kind of cable promises, whoever else uses it and whatever goes wrong.
#include <gmock/gmock.h>

#include <cstring>

#include "cable/support/ErrorCode.h"
#include "tests/support/cables/CableSession.h"
#include "tests/support/cables/SimulatedCables.h"

namespace {

using Arguments = std::vector<const char*>;

constexpr std::uint32_t kIdle = PELJTAG_RUN_TEST_IDLE;
constexpr std::uint32_t kLocked = PELJTAG_FAILURE | DorCommNS::kCableLocked;
const board::DeviceType kDevice = *board::findDeviceType("4tlx25");

struct Road {
    const char* name;
    const char* cable;
    const char* type;
    Arguments fast, slow;
    std::vector<const char*> faults;
    unsigned stride;  // between the transfers that a fault strikes
    bool seesPower = true;
    bool isBuffered = true;
};
void PrintTo(const Road& road, std::ostream* out) { *out << road.cable; }

const Arguments kFastUsb{"port=USB21", "frequency=6000000", "fast_open=true"},
    kSlowUsb{"port=USB21", "frequency=750000", "fast_open=true"}, kFastLpt{"port=LPT1", "frequency=5000000"},
    kSlowLpt{"port=LPT1", "frequency=200000"};
const Road kRoads[] = {
    {"Usb", "usb", "dorvel_vantorusb", kFastUsb, kSlowUsb, {"unplug", "timeout", "short"}, 1},
    {"UsbImmediate", "usb", "dorvel_vantorusb", kFastUsb, kSlowUsb, {"unplug", "timeout"}, 1, true, false},
    {"Serial", "serial", "dorvel_vantorusb", kFastUsb, kSlowUsb, {"unplug"}, 1},
    {"Tarn", "tarn", "dorvel_parallel", kSlowLpt, kSlowLpt, {"unplug"}, 41, false},
    {"Merl", "merl", "dorvel_parallel", kFastLpt, kSlowLpt, {"unplug"}, 41},
    {"Sorrel", "sorrel", "dorvel_parallel", kFastLpt, kSlowLpt, {"unplug"}, 41, false},
    {"NewerSorrel", "sorrel,version=C2", "dorvel_parallel", kFastLpt, kSlowLpt, {"unplug"}, 37},
    {"Server", "server", "dorvel_vantorusb", kFastUsb, kSlowUsb, {"unplug", "refuse"}, 2},
    {"LocalServer", "server,local-socket", "dorvel_vantorusb", kFastUsb, kSlowUsb, {"unplug", "refuse"}, 2},
};

std::uint32_t lock(const CableSession& session) { return PelJtag_target_lock(session, 1000, nullptr); }

// Fails also when something else comes than the identification code, which stands there behind a lock.
std::uint32_t readCode(const CableSession& session) {
    std::uint32_t code = 0;
    auto* const bytes = reinterpret_cast<std::uint8_t*>(&code);
    const std::uint32_t status = PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE, kIdle, nullptr,
                                                          32, bytes, bytes, nullptr, nullptr);
    EXPECT_TRUE(status != 0 || code == kDevice.idcode) << std::hex << code;
    return status;
}

std::uint32_t writeBits(const CableSession& session) {
    const std::uint8_t bits[] = {0x12, 0x34};
    return PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_WRITE, kIdle, nullptr, 13, bits, nullptr, nullptr,
                                    nullptr);
}

std::uint32_t isConnected(const CableSession& session) {
    std::uint32_t isThere = 0;
    const std::uint32_t status = PelJtag_target_isConnected(session, &isThere);
    return status != 0 ? status : isThere ? 0 : PELJTAG_FAILURE;
}

class CableRules : public testing::TestWithParam<Road> {
protected:
    std::uint32_t open(CableSession& session, const Arguments& arguments = GetParam().fast) {
        return session.open(GetParam().type, arguments);
    }
    // TMS and TDI of each clock since the last call.
    std::string clocks() {
        return cables_.withBoard([this](board::Board& board) {
            const board::Recording& all = board.recording();
            const std::size_t start = std::exchange(seen_, all.tms.size());
            return all.tms.substr(start) + ' ' + all.tdi.substr(start);
        });
    }

    const TestSettings settings_{
        {"DOR_TAMBOR_ENV_JTP_USB2_BUFFERED_MODE", GetParam().isBuffered ? nullptr : "false"}};
    SimulatedCables cables_{{GetParam().cable}, {.devices = {kDevice}, .records = true}};
    CableSession session_;

private:
    std::size_t seen_ = 0;
};
INSTANTIATE_TEST_SUITE_P(Road, CableRules, testing::ValuesIn(kRoads),
                         [](const auto& info) { return info.param.name; });

// Strikes one transfer after the other. Until then every call answers 0 and the board sees what it sees
// without a fault; from then on every call fails, also when it is repeated, until the target is opened anew.
TEST_P(CableRules, AnswerZeroOnlyForWhatTheBoardHasSeen) {
    struct Call {
        const char* name;
        std::uint32_t (*run)(const CableSession& session);
        bool sendsAll;
    };
    constexpr Call kCalls[] = {
        {"lock", lock, false},
        {"read", readCode, true},
        {"write", writeBits, false},
        {"flush", [](const CableSession& session) { return PelJtag_target_flush(session); }, true},
        {"pulse",
         [](const CableSession& session) { return PelJtag_target_pulsePin(session, PELJTAG_TCK, 3); }, false},
        {"question", isConnected, false},
        {"unlock", [](const CableSession& session) { return PelJtag_target_unlock(session); }, true},
    };
    std::vector<std::string> sound;
    const auto runUntilItFails = [&] {
        clocks();
        for (std::size_t i = 0; i < std::size(kCalls); ++i) {
            const auto& [name, run, sendsAll] = kCalls[i];
            SCOPED_TRACE(name);
            if (run(session_) != 0) {
                PelJtag_target_getInfo(session_, &session_.info);  // a new connection to a server
                for (; i < std::size(kCalls); ++i) EXPECT_NE(kCalls[i].run(session_), 0u) << kCalls[i].name;
                return false;
            }
            if (!sendsAll) continue;
            if (sound.size() <= i) sound.resize(i + 1);
            const std::string seen = clocks();
            if (sound[i].empty()) sound[i] = seen;
            EXPECT_EQ(seen, sound[i]);
        }
        return true;
    };
    ASSERT_EQ(open(session_), 0u) << session_.told;
    ASSERT_TRUE(runUntilItFails()) << session_.told;
    for (const char* const fault : GetParam().faults) {
        for (unsigned transfer = 0;; transfer += GetParam().stride) {
            const std::string option = fault + ("-after=" + std::to_string(transfer));
            SCOPED_TRACE(option);
            PelJtag_target_close(session_);
            const board::CableOptions before = cables_.withOptions([](auto& options) { return options; });
            ASSERT_EQ(open(session_), 0u) << session_.told;
            cables_.change(option.c_str());
            const bool isDone = runUntilItFails();
            const bool hasStruck = cables_.withOptions([&](board::CableOptions& options) {
                const board::CableOptions struck = std::exchange(options, before);
                return !struck.unplugsAfter && !struck.timesOutAfter && !struck.readsShortAfter &&
                       !struck.refusesAfter;
            });
            // When the reply to a request for a server's lock is lost, nobody can know whose it is.
            if (std::string_view(GetParam().cable).starts_with("server"))
                cables_.withServer([](board::CableServer& server) { server.cable.isLocked = false; });
            if (!hasStruck || HasFailure()) break;
            EXPECT_FALSE(isDone);
        }
    }
    EXPECT_TRUE(runUntilItFails());
}

// One has the cable open at its highest speed, the other at its lowest, which may be another protocol.
TEST_P(CableRules, KeepTwoClientsApart) {
    CableSession other;
    ASSERT_EQ(open(session_), 0u) << session_.told;
    const std::string frequency = session_.info.frequency;
    for (const auto& [arguments, isFirst] : {std::pair(GetParam().slow, true), {GetParam().fast, false}}) {
        ASSERT_EQ(open(other, arguments), 0u) << other.told;
        ASSERT_EQ(lock(session_) | readCode(session_), 0u);
        EXPECT_EQ(PelJtag_target_getInfo(session_, &session_.info), 0u);
        EXPECT_EQ(session_.info.frequency, frequency);
        PelJtag_target_flush(session_);
        clocks();
        EXPECT_EQ(PelJtag_target_cleanLocks(CableSession()), 0u);
        EXPECT_EQ(isConnected(other), kLocked);
        EXPECT_EQ(PelJtag_target_pulsePin(other, PELJTAG_TCK, 1), kLocked);
        if (isFirst) {
            EXPECT_EQ(PelJtag_target_close(other), 0u);
        }
        EXPECT_EQ(clocks(), " ");
        EXPECT_EQ(readCode(session_), 0u);
        EXPECT_EQ(PelJtag_target_unlock(session_), 0u);
    }
    EXPECT_EQ(lock(other) | readCode(other) | PelJtag_target_unlock(other), 0u);
    EXPECT_EQ(lock(session_) | readCode(session_) | PelJtag_target_unlock(session_), 0u);
}

TEST_P(CableRules, DriveTheBoardAlsoForACallWithoutTheLock) {
    ASSERT_EQ(open(session_), 0u) << session_.told;
    clocks();
    EXPECT_EQ(PelJtag_target_pulsePin(session_, PELJTAG_TCK, 3), 0u);
    EXPECT_EQ(clocks(), "000 000");
    const std::uint32_t clocksInPlace[] = {0xFFFFFFFF, 5, 0xFFFFFFFF};
    EXPECT_EQ(PelJtag_target_sendCommand(session_, "file_gotostate_and_wait", clocksInPlace,
                                         sizeof clocksInPlace, nullptr, nullptr, nullptr),
              0u);
    EXPECT_EQ(clocks(), "11111000000 00000000000");
}

TEST_P(CableRules, TellATargetWithoutPowerFromOneWithIt) {
    ASSERT_EQ(open(session_), 0u) << session_.told;
    EXPECT_EQ(isConnected(session_), 0u);
    cables_.change("no-voltage");
    for (const bool isLocked : {false, true}) {
        EXPECT_EQ(isConnected(session_) != 0, GetParam().seesPower) << isLocked;
        EXPECT_EQ(isLocked ? PelJtag_target_flush(session_) : lock(session_), 0u) << "the cable is there";
    }
    const TestSettings settings{{"DOR_TAMBOR_ENV_CHECK_CABLE_STATUS", "false"}};
    const bool isAskedHere = !std::string_view(GetParam().cable).starts_with("server");
    EXPECT_EQ(isConnected(session_) == 0, isAskedHere);
}

TEST_P(CableRules, TakeFourWordsForTrueAndAllOthersForFalse) {
    if (std::string_view(GetParam().cable) == "tarn") GTEST_SKIP() << "its outputs are always on";
    ASSERT_EQ(open(session_) | lock(session_), 0u) << session_.told;
    for (const auto& [word, isTrue] : {std::pair("false", false),
                                       {"on", true},
                                       {"off", false},
                                       {"YES", true},
                                       {"", false},
                                       {"1", true},
                                       {"11", false},
                                       {"True", true}}) {
        EXPECT_EQ(PelJtag_target_setOption(session_, "power", word), 0u);
        PelJtag_target_flush(session_);
        clocks();
        EXPECT_EQ(PelJtag_target_pulsePin(session_, PELJTAG_TCK, 1) | PelJtag_target_flush(session_), 0u);
        EXPECT_EQ(clocks() != " ", isTrue) << word;
    }
}

TEST_P(CableRules, RefuseWhatTheyDoNotHave) {
    if (std::string_view(GetParam().cable).starts_with("server")) GTEST_SKIP() << "it takes everything";
    ASSERT_EQ(open(session_) | lock(session_), 0u) << session_.told;
    PelJtag_target_getInfo(session_, &session_.info);
    const std::string frequency = session_.info.frequency;
    for (const auto& [key, value] : {std::pair("pwoer", "true"),
                                     {"blink_lde", "true"},
                                     {"vfs_level", "5.0"},
                                     {"frequency", "7"},
                                     {"frequency", "fast"},
                                     {"frequency", "1500000 Hz"}}) {
        EXPECT_NE(PelJtag_target_setOption(session_, key, value), 0u) << key << '=' << value;
    }
    std::uint32_t room = 0;
    EXPECT_NE(PelJtag_target_sendCommand(session_, "frequency", "7", 1, nullptr, &room, nullptr), 0u);
    PelJtag_target_getInfo(session_, &session_.info);
    EXPECT_EQ(session_.info.frequency, frequency);
    EXPECT_EQ(readCode(session_), 0u);
}

// Neither the cable's self-test without its loopback board nor a compare that differs is a fault of the
// cable.
TEST_P(CableRules, GoOnBehindAFailureThatIsAnAnswer) {
    if (std::string_view(GetParam().cable).starts_with("server")) GTEST_SKIP() << "it has no such requests";
    ASSERT_EQ(open(session_) | lock(session_), 0u) << session_.told;
    const auto command = [&](const char* name, std::vector<std::uint8_t> in) {
        return PelJtag_target_sendCommand(session_, name, in.data(), static_cast<std::uint32_t>(in.size()),
                                          nullptr, nullptr, nullptr);
    };
    // The code's lowest byte is 21.
    EXPECT_NE(command("BS_ATOMIC_Fenwick_VERIFY", {8, 0, 0, 0, 0, 0, 0x20, 0xFF}), 0u);
    EXPECT_EQ(PelJtag_target_flush(session_) | readCode(session_), 0u);
    command("run_diagnostics", {});
    EXPECT_EQ(readCode(session_) | PelJtag_target_unlock(session_), 0u);
}

}  // namespace
