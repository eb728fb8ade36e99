#include <gmock/gmock.h>

#include <algorithm>
#include <map>
#include <random>

#include "cable/comm/player/PlayDsvf.h"
#include "cable/support/translator/Svf2Dsvf.h"
#include "platform/bytes/BitOrder.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/cables/testing/OpenedCable.h"
#include "tests/stapl/StaplPlayer.h"
#include "tests/support/TestFolder.h"
#include "tests/support/cables/CableSession.h"
#include "tests/svf/SvfPlayer.h"

// The same calls go to a vector file and to a cable. Whoever plays the file has to do to the devices what the
// cable has done.
namespace {

using board::TapState;

constexpr std::uint32_t kReset = PELJTAG_TEST_LOGIC_RESET, kIdle = PELJTAG_RUN_TEST_IDLE,
                        kPauseDr = PELJTAG_PAUSE_DR, kPauseIr = PELJTAG_PAUSE_IR;
constexpr double kClocksOfMicrosecond = 6;  // at the speed of the cables here
constexpr double kClocksOfResets = 40;      // that only keep the port in Test-Logic-Reset

// What the devices notice: a scan with its bits or a reset, and how long the port rested behind it, and
// where.
struct Deed {
    struct Rest {
        double clocks = 0, microseconds = 0;
    };
    Rest in(TapState state) const {
        const auto found = rests.find(state);
        return found == rests.end() ? Rest() : found->second;
    }
    // In clocks and in microseconds, as the player of DSVF takes both for the same.
    double time() const {
        double sum = 0;
        for (const auto& [state, rest] : rests) sum += rest.clocks + rest.microseconds;
        return sum;
    }

    std::string what;
    std::map<TapState, Rest> rests;
};
void PrintTo(const Deed& deed, std::ostream* out) {
    *out << '\n' << deed.what.substr(0, 60);
    for (const auto& [state, rest] : deed.rests)
        *out << ", " << rest.clocks << " clocks and " << rest.microseconds << " us in " << name(state);
}

std::vector<Deed> deedsOf(const board::Recording& wires) {
    using enum TapState;
    std::vector<Deed> deeds;
    TapState state = TestLogicReset;
    bool isScanning = false;
    auto pause = wires.pauses.begin();
    const auto enterReset = [&] {
        if (deeds.empty() || deeds.back().what != "reset") deeds.push_back({"reset", {}});
    };
    enterReset();
    for (std::size_t i = 0;; ++i) {
        for (; pause != wires.pauses.end() && pause->clock == i; ++pause)
            deeds.back().rests[state].microseconds += static_cast<double>(pause->time.count()) / 1000;
        if (i == wires.tms.size()) return deeds;
        const TapState next = board::next(state, wires.tms[i] == '1');
        const bool shifts = next == ShiftDr || next == ShiftIr;
        if (shifts && !std::exchange(isScanning, true))
            deeds.push_back({next == ShiftDr ? "data " : "instruction ", {}});
        if (next == UpdateDr || next == UpdateIr) isScanning = false;
        if (state == ShiftDr || state == ShiftIr) {
            deeds.back().what += wires.tdi[i];
        } else if (next == state) {
            ++deeds.back().rests[state].clocks;
        }
        if (next == TestLogicReset && state != next) enterReset();
        state = next;
    }
}

// A cable, or a vector file of which some calls are special.
class Target {
public:
    virtual ~Target() = default;
    virtual void endScansIn(std::uint32_t /*dataState*/, std::uint32_t /*instructionState*/) {}
    // The chain is reset behind it.
    virtual void beginAnew(bool /*byOption*/) {
        EXPECT_EQ(PelJtag_tap_navigate(session, kReset, 0, 0), 0u);
        EXPECT_EQ(PelJtag_tap_navigate(session, kIdle, 0, 0), 0u);
    }

    CableSession session;
};

class FileTarget : public Target {
public:
    FileTarget(std::string path, const char* deviceType) : path_(std::move(path)), deviceType_(deviceType) {
        open("");
    }
    void endScansIn(std::uint32_t dataState, std::uint32_t instructionState) override {
        EXPECT_EQ(PelJtag_file_scanEndState(session, 0, static_cast<std::int32_t>(instructionState)), 0u);
        EXPECT_EQ(PelJtag_file_scanEndState(session, 1, static_cast<std::int32_t>(dataState)), 0u);
    }
    void beginAnew(bool byOption) override {
        if (byOption && path_.ends_with(".dsvf")) {
            EXPECT_EQ(PelJtag_target_setOption(session, "flush_dsvf", ""), 0u);
        } else {
            close();
            open("append");
        }
    }
    void close() {
        EXPECT_EQ(PelJtag_target_close(session), 0u) << session.told;
        EXPECT_EQ(session.problems, "");
    }

private:
    void open(const std::string& mode) {
        ASSERT_EQ(session.open("dorvel_file", {("file=" + path_).c_str(), ("mode=" + mode).c_str()}), 0u);
        ASSERT_EQ(PelJtag_target_setOption(session, "device_type", deviceType_), 0u);
        ASSERT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
    }

    std::string path_;
    const char* deviceType_;
};

// Random calls, the same for the same seed.
class Calls {
public:
    Calls(unsigned seed, Target& target) : random_(seed), target_(target) {}

    void make(unsigned count) {
        constexpr unsigned kShift = 7;
        EXPECT_EQ(PelJtag_tap_navigate(target_.session, kReset, 0, 0), 0u);
        while (count-- > 0) {
            // Whoever leaves an open scan in another way shifts one more bit on a cable.
            switch (isOpen() ? kShift : below(8)) {
                case 0:
                    rest(pick({kIdle, kIdle, kReset, kPauseDr, kPauseIr}), amount(), 0);
                    break;
                case 1:
                    if (isResting_) rest(state_, 0, 3 * amount());
                    break;
                case 2:
                    if (!isResting_) break;
                    EXPECT_EQ(PelJtag_target_waitTime(target_.session, 3 * amount()), 0u);
                    break;
                case 3:
                    target_.endScansIn(kPauseDr, kPauseIr);
                    shift(kIdle);
                    EXPECT_EQ(PelJtag_target_waitTime(target_.session, 3 * amount()), 0u);
                    target_.endScansIn(kIdle, kIdle);
                    break;
                case 4:
                    if (below(3) != 0) break;
                    target_.beginAnew(below(2) != 0);
                    state_ = kIdle;
                    isResting_ = true;
                    break;
                default:
                    shift(pick({kIdle, kIdle, kIdle, kReset, PELJTAG_PAUSE_DR, PELJTAG_SHIFT_DR}));
            }
        }
        if (isOpen()) shift(kIdle);
        EXPECT_EQ(PelJtag_tap_navigate(target_.session, kReset, 0, 0), 0u);
        EXPECT_EQ(PelJtag_target_flush(target_.session), 0u);
    }

private:
    bool isOpen() const { return state_ == PELJTAG_SHIFT_DR || state_ == PELJTAG_SHIFT_IR; }
    unsigned below(unsigned end) { return static_cast<unsigned>(random_() % end); }
    std::uint32_t pick(std::initializer_list<std::uint32_t> values) {
        return values.begin()[below(static_cast<unsigned>(values.size()))];
    }
    std::uint32_t amount() { return 60 + below(100); }

    void rest(std::uint32_t state, std::uint32_t clocks, std::uint32_t microseconds) {
        EXPECT_EQ(PelJtag_tap_navigate(target_.session, state, clocks, microseconds), 0u);
        state_ = state;
        isResting_ = true;
    }

    // A file's scans all end in a stable state. A cable that pauses has to go on before it can be compared.
    void shift(std::uint32_t exitState) {
        const bool isInstruction =
            state_ == PELJTAG_SHIFT_IR || (state_ != PELJTAG_SHIFT_DR && below(3) == 0);
        // The states of the two registers have the same order.
        constexpr std::uint32_t kToInstruction = PELJTAG_SHIFT_IR - PELJTAG_SHIFT_DR;
        state_ = exitState + (isInstruction && exitState > kIdle ? kToInstruction : 0);
        isResting_ = state_ == kIdle || state_ == kReset;
        std::vector<std::uint8_t> bits(below(4) == 0 ? 400 : 3);
        for (std::uint8_t& byte : bits) byte = static_cast<std::uint8_t>(random_());
        const auto count = static_cast<std::uint32_t>(8 * bits.size()) - below(8);
        const auto call = isInstruction ? PelJtag_tap_shiftChainIR : PelJtag_tap_shiftChainDR;
        EXPECT_EQ(call(target_.session, PELJTAG_SHIFT_WRITE, state_, nullptr, count, bits.data(), nullptr,
                       nullptr, nullptr),
                  0u);
    }

    std::mt19937 random_;
    Target& target_;
    std::uint32_t state_ = kReset;
    bool isResting_ = true;  // in a stable state that a file's player has gone to as well
};

constexpr unsigned kCalls = 20;

// A player of SVF has to rest in the same states, for as many clocks and as long.
void expectSameRests(const Deed& played, const Deed& sent) {
    for (const TapState state :
         {TapState::TestLogicReset, TapState::RunTestIdle, TapState::PauseDr, TapState::PauseIr}) {
        const Deed::Rest one = played.in(state), other = sent.in(state);
        EXPECT_NEAR(one.clocks, other.clocks, state == TapState::TestLogicReset ? kClocksOfResets : 0)
            << name(state);
        EXPECT_NEAR(one.microseconds, other.microseconds, 0.05 * other.microseconds) << name(state);
    }
}

// STAPL counts clocks in Run-Test/Idle alone.
void expectSameTime(const Deed& played, const Deed& sent) {
    EXPECT_NEAR(played.time(), sent.time(), kClocksOfResets + 0.05 * sent.time());
}

// DSVF lets a wait hold for the next scan, too.
void expectSameClocks(const Deed& played, const Deed& sent, const Deed& sentBefore) {
    EXPECT_GE(played.time() + kClocksOfResets, 0.95 * kClocksOfMicrosecond * (sent.time() - kClocksOfResets));
    EXPECT_LE(played.time(),
              1.05 * kClocksOfMicrosecond * (sent.time() + sentBefore.time() + kClocksOfResets));
}

// Two cables at one board: the first is driven by the calls, the second by the player of DSVF.
class Bench {
public:
    Bench() {
        bool isReady = false;
        const std::string told = TestConsole::shownBy([&] {
            isReady =
                cable_.session.open() == 0 && PelJtag_target_lock(cable_.session, 0, nullptr) == 0 &&
                second_.setCable("USB2", 1, 6'000'000, DorCommNS::TamborNS::MODE_BS, false, nullptr, false) &&
                second_.setCableOption("power", "true");
        });
        EXPECT_TRUE(isReady) << told << cable_.session.told;
    }

    std::vector<Deed> sentBy(unsigned seed) {
        Calls(seed, cable_).make(kCalls);
        return news();
    }
    std::vector<Deed> played(const std::string& path, const std::string& text) {
        if (path.ends_with(".dsvf")) {
            const char* const words[] = {"playdsvf", path.c_str()};
            DorCommNS::setCommProxy(&second_);
            bool isPlayed = false;
            const std::string told =
                TestConsole::shownBy([&] { isPlayed = playDsvfInterface(2, words) == 1; });
            EXPECT_TRUE(isPlayed) << told;
            return news();
        }
        board::Board board({.devices = {*board::findDeviceType("4tlx25")}, .records = true});
        path.ends_with(".svf") ? void(svf::play(text, board)) : void(stapl::play(text, board));
        return deedsOf(board.recording());
    }

private:
    // What the board has recorded since the last call, which has left the port in Test-Logic-Reset as well.
    std::vector<Deed> news() {
        board::Recording wires = cables_.withBoard([](board::Board& board) { return board.takeRecording(); });
        return deedsOf(wires);
    }

    SimulatedCables cables_{{"usb", "usb"}, {.devices = {*board::findDeviceType("4tlx25")}, .records = true}};
    Target cable_;
    DorCommNS::DorComm second_;
};

TEST(PlayedFiles, DoToTheDevicesWhatTheCableHasDone) {
    const platform::TestFolder folder;
    const std::pair<std::string, const char*> kKinds[] = {{"calls.svf", ""},       {"calls.stapl", ""},
                                                          {"calls.dsvf", ""},      {"calls.dsvf", "fpga"},
                                                          {"calls.dsvf", "prom2"}, {"calls.dsvf", "cpld2"}};
    Bench bench;
    for (unsigned seed = 1; seed <= 24 && !HasFailure(); ++seed) {
        const auto& [file, deviceType] = kKinds[seed % std::size(kKinds)];
        const std::string path = folder / file;
        {
            FileTarget target(path, deviceType);
            Calls(seed, target).make(kCalls);
            target.close();
        }
        SCOPED_TRACE(testing::Message() << "seed " << seed << ", " << file << ' ' << deviceType);
        const std::vector<Deed> sent = bench.sentBy(seed), done = bench.played(path, folder.read(file));
        for (std::size_t i = 0; i < std::max(done.size(), sent.size()) && !HasFailure(); ++i) {
            const Deed none;
            const Deed& one = i < done.size() ? done[i] : none;
            const Deed& other = i < sent.size() ? sent[i] : none;
            SCOPED_TRACE("played and sent as number " + std::to_string(i) + ':' +
                         testing::PrintToString(one) + testing::PrintToString(other));
            EXPECT_EQ(one.what, other.what);
            if (file.ends_with(".svf")) expectSameRests(one, other);
            if (file.ends_with(".stapl")) expectSameTime(one, other);
            if (file.ends_with(".dsvf")) expectSameClocks(one, other, i > 0 ? sent[i - 1] : none);
        }
    }
}

// The value of a scan whose first byte goes first, from its highest bit on.
std::string svfValue(const std::vector<std::uint8_t>& stream) {
    std::string digits;
    for (auto byte = stream.rbegin(); byte != stream.rend(); ++byte)
        digits += board::text("%02X", platform::reversedByte(*byte));
    return digits;
}

// The device loses data that come before it has cleared its old configuration, which takes it some time.
TEST(PlayedFiles, WaitAsLongAsTheirSourceWhereverItSaysSo) {
    const std::pair<const char*, bool> kCases[] = {
        {"", false},
        {"RUNTEST 1E-3 SEC;", false},
        {"RUNTEST 0.1 SEC;", true},
        {"STATE IDLE; RUNTEST IDLE 2 TCK 1.00E-01 SEC;", true},
        {"FREQUENCY 1E5 HZ; RUNTEST 0.1 SEC; FREQUENCY;", true},
        {"SDR 1200 TDI (0); RUNTEST 100000 TCK;", true},
    };
    const board::DeviceType device = *board::findDeviceType("4tlx25");
    const std::vector<std::uint8_t> design = board::sampleStream(device, 5);
    const platform::TestFolder folder;
    const std::string output = folder / "design.dsvf";
    for (const auto& [wait, isLongEnough] : kCases) {
        const std::string input = folder.write(
            "design.svf", std::string("STATE RESET IDLE;\nSIR 10 TDI (3CB);\n") + wait +
                              "\nSIR 10 TDI (3C5);\nSDR " + std::to_string(8 * design.size()) + " TDI (" +
                              svfValue(design) + ");\nSIR 10 TDI (3CC);\nRUNTEST 20 TCK;\n");
        const char* const translation[] = {"svf2dsvf", "-d",          "-fpga", "-rlen",       "1024",
                                           "-i",       input.c_str(), "-o",    output.c_str()};
        SimulatedCables cables({"usb"}, {.devices = {device}, .faults = {.clearsSlowly = true}});
        DorCommNS::DorComm cable;
        const char* const playing[] = {"playdsvf", output.c_str()};
        std::chrono::steady_clock::time_point start;
        TestConsole::shownBy([&] {
            EXPECT_EQ(svf2DsvfInterface(static_cast<int>(std::size(translation)), translation), 1);
            ASSERT_TRUE(
                cable.setCable("USB2", 0, 6'000'000, DorCommNS::TamborNS::MODE_BS, false, nullptr, false));
            ASSERT_TRUE(cable.setCableOption("power", "true"));
            start = std::chrono::steady_clock::now();
            EXPECT_EQ(playDsvfInterface(2, playing), 1);
        });
        const bool isConfigured = cables.withBoard(
            [](board::Board& board) { return board.device(0).configuration()->isConfigured(); });
        // A busy machine may spend the time that the file doesn't ask for.
        const bool wasSlow = std::chrono::steady_clock::now() - start >= std::chrono::milliseconds(40);
        EXPECT_TRUE(isConfigured == isLongEnough || (isConfigured && wasSlow)) << wait;
    }
}

}  // namespace
