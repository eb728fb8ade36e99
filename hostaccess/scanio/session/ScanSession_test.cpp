#include "hostaccess/scanio/session/ScanSession.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <deque>

#include "hostaccess/common/Status.h"

// What the session asks of the engine, and what it makes of answers that no simulated board gives.
namespace hostaccess {
namespace {

using testing::ElementsAre;

constexpr Resource kResource = {0x4C2E321, 1, 0x3C2};
constexpr std::uint64_t kWritten = 1ull << 32, kRead = 2ull << 32, kRefused = 3ull << 32;

struct Script {
    std::map<std::string, std::uint32_t> answers;  // by call; the others succeed
    std::uint32_t lockStatus = PELJTAG_LOCKED_OTHER;
    std::uint32_t instructionLength = 10;
    std::deque<std::uint64_t> replies;  // when they run out, the design does what it was asked for

    std::string calls;
    std::vector<std::uint8_t> instruction;
    std::vector<std::uint64_t> requests;

    std::uint32_t answer(const std::string& call) {
        calls += (calls.empty() ? "" : " ") + call;
        return answers[call];
    }
} script;

std::uint32_t shiftData(std::uint32_t, std::uint32_t, std::uint32_t mode, std::uint32_t, PelJtagProgressFunc,
                        std::uint32_t, const std::uint8_t* in, std::uint8_t* out, const std::uint8_t*,
                        const std::uint8_t*) {
    constexpr std::size_t kWordBytes = 6;
    if (mode == PELJTAG_SHIFT_WRITE) {
        std::memcpy(&script.requests.emplace_back(), in, kWordBytes);
        return script.answer("request");
    }
    if (script.replies.empty()) script.replies.push_back(script.requests.back() & kRefused);
    std::memcpy(out, &script.replies.front(), kWordBytes);
    script.replies.pop_front();
    return script.answer("poll");
}

Engine scriptedEngine() {
    return {
        .createSession = [](auto, auto, auto, auto handle) { return *handle = 7, script.answer("create"); },
        .openTarget = [](auto, auto, auto, auto, auto, auto) { return script.answer("open"); },
        .lock = [](auto, auto, auto status) { return *status = script.lockStatus, script.answer("lock"); },
        .detectChain = [](auto, auto) { return script.answer("detect"); },
        .getDeviceCount = [](auto, auto count) { return *count = 2, script.answer("count"); },
        .getIdcode =
            [](auto, auto, auto text, auto) {
                std::strcpy(text, "10100100110000101110001100100001");
                return script.answer("idcode");
            },
        .getInstructionLength =
            [](auto, auto, auto length) {
                return *length = script.instructionLength, script.answer("length");
            },
        .shiftInstruction =
            [](auto, auto, auto, auto, auto, auto bits, auto in, auto, auto, auto) {
                script.instruction.assign(in, in + (bits + 7) / 8);
                return script.answer("select");
            },
        .flush = [](auto) { return PELJTAG_FAILURE; },
        .unlock = [](auto) { return script.answer("unlock"); },
        .cleanLocks = [](auto) { return script.answer("clean"); },
        .closeTarget = [](auto) { return script.answer("close"); },
        .destroySession = [](auto) { return script.answer("destroy"); },
        .shiftData = shiftData,
        .configure =
            [](auto, auto, auto, auto, auto, auto, auto result, auto) {
                *result = PELFPGA_STATUS_DONE;
                return static_cast<std::int32_t>(script.answer("configure"));
            },
    };
}

class ScriptedSession : public testing::Test {
protected:
    ScriptedSession() { script = {}; }

    std::int32_t openAndClose(const Resource& resource = kResource) {
        return codeOf([&] { session.close(session.open(resource), false); });
    }
    Design& openDesign() {
        Design& design = session.design(session.open(kResource));
        design.setControlAddresses({.reset = 8, .control = 4});
        script.calls.clear();
        return design;
    }

    ScanSession session{scriptedEngine};
};

TEST_F(ScriptedSession, IsTornDownWhicheverStepOfTheOpenFails) {
    const std::string kSteps = "create open lock detect count idcode length select";
    for (const std::string step : {"open", "lock", "detect", "count", "idcode", "length", "select"}) {
        script = {};
        script.answers[step] = PELJTAG_FAILURE;
        EXPECT_EQ(openAndClose(), step == "open" ? -310601 : -310602) << step;
        EXPECT_EQ(script.calls, kSteps.substr(0, kSteps.find(step)) + step + " unlock close destroy");
        script.answers[step] = 0x8000FAB4;
        EXPECT_EQ(openAndClose(), -310610) << step;
    }
    script = {};
    script.answers["lock"] = PELJTAG_FAILURE;
    script.lockStatus = PELJTAG_LOCKED_ME;
    EXPECT_EQ(openAndClose(), 0);
}

TEST_F(ScriptedSession, GoesThroughItsTearDownWhateverFails) {
    script.answers["unlock"] = PELJTAG_FAILURE;
    EXPECT_EQ(openAndClose(), 0);
    for (const char* step : {"clean", "close", "destroy"}) {
        script = {};
        script.answers = {{"unlock", PELJTAG_FAILURE}, {step, PELJTAG_FAILURE}};
        EXPECT_EQ(openAndClose(), -310602) << step;
        EXPECT_THAT(script.calls, testing::MatchesRegex("create .* unlock clean close destroy"));
    }
}

TEST_F(ScriptedSession, ChecksTheResourceAgainstTheChain) {
    script.instructionLength = 6;
    EXPECT_EQ(openAndClose({0xF4C2E321, 1, 0x3F}), 0);
    EXPECT_EQ(openAndClose({0x0CC2E321, 1, 0x3F}), -310603);
    EXPECT_EQ(openAndClose({0x04C2E321, 2, 0x3F}), -310611);
    EXPECT_EQ(openAndClose({0x04C2E321, 1, 0x40}), -310611);
    script.instructionLength = 0;
    EXPECT_EQ(openAndClose({0x04C2E321, 1, 0}), -310611);
    script.instructionLength = 70;
    EXPECT_EQ(openAndClose({0x04C2E321, 1, 0x800003C2}), 0);
    EXPECT_THAT(script.instruction, ElementsAre(0xC2, 3, 0, 0x80, 0, 0, 0, 0, 0));
}

TEST_F(ScriptedSession, CountsReferencesFromTheHandleAndNeverRepeatsOne) {
    EXPECT_EQ(session.open(kResource), 7u);
    EXPECT_EQ(session.open(kResource), 8u);
    session.close(7, false);
    session.close(8, false);
    EXPECT_EQ(session.open(kResource), 9u);
    EXPECT_EQ(codeOf([&] { session.close(7, false); }), -310608);
}

TEST_F(ScriptedSession, PacksRequestsAndPollsUntilTheyAreAcknowledged) {
    Design& design = openDesign();
    design.write(0x10, 0x12345678);
    script.replies = {1, kWritten | 2, 0x7FFull << 34 | kRead | 3};
    EXPECT_EQ(design.read(0x13), 3u);
    design.read(8191);
    EXPECT_EQ(codeOf([&] { design.read(8192); }), -310609);
    EXPECT_THAT(script.requests, ElementsAre(0x0011'12345678u, 0x0012'00000000u, 0x1FFE'00000000u));
    EXPECT_EQ(script.calls, "request poll request poll poll poll request poll");
}

TEST_F(ScriptedSession, TakesBackAStopWhoseFirstWriteFails) {
    Design& design = openDesign();
    script.replies = {kRefused};
    EXPECT_EQ(codeOf([&] { design.reset(); }), -310605);
    EXPECT_THAT(script.requests, ElementsAre(0x5'00000004u, 0x5'00000000u));
}

TEST_F(ScriptedSession, SelectsTheChainAgainAfterADownloadThatFails) {
    Design& design = openDesign();
    script.answers["configure"] = PELJTAG_FAILURE;
    EXPECT_EQ(codeOf([&] { design.download(std::vector<std::uint8_t>(1)); }), -310602);
    EXPECT_EQ(script.calls, "request poll request poll configure length select");
}

TEST_F(ScriptedSession, EndsWithTheProcessButNotWithAForkedCopyOfIt) {
    openDesign();
    EXPECT_EXIT((session.clear(), std::_Exit(script.calls.empty() ? 0 : 1)), testing::ExitedWithCode(0), "");
    session.clear();
    EXPECT_EQ(script.calls, "unlock close destroy");
}

TEST(ControlRegister, ShowsTheGravestError) {
    constexpr std::int32_t kCases[][2] = {{0x07, 0},      {0x18, -310602}, {0x80, -310602},
                                          {0x70, -61046}, {0x60, -61406},  {0x42, -61083}};
    for (const auto& [value, code] : kCases) EXPECT_EQ(stateOf(value).error, code) << value;
}

}  // namespace
}  // namespace hostaccess
