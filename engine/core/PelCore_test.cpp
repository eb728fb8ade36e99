#include "engine/api/PelCore.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <functional>

#include "tests/support/recorder/EngineTest.h"

// What the library sends through a cable that records it.
namespace {

using ::testing::AllOf;
using ::testing::Contains;
using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::Not;
using Bytes = std::vector<std::uint8_t>;
using Texts = std::vector<std::string>;

constexpr auto kFailure = static_cast<std::int32_t>(PELJTAG_FAILURE);

class PelCore : public EngineTest {
protected:
    PelCore() {
        writeDevices("XXXX_0001011_000011001_001100100001 10 11 0 4tlx25\n");
        cable_.idcodes = {0x21619321, 0x21619321};
        // Also what instruction registers may capture.
        cable_.onShift = [](const RecordedShift& shift) {
            if (shift.tdo) std::fill_n(shift.tdo, (shift.bitCount + 7) / 8, 0x55);
        };
        session_ = createSession();
        EXPECT_EQ(openTarget(session_), 0u);
        EXPECT_EQ(PelJtag_target_lock(session_, 0, nullptr), 0u);
        EXPECT_EQ(PelJtag_tap_autodetectChain(session_, PELJTAG_SCAN_DEFAULT), 0u);
        forget();
    }

    void forget() {
        cable_.calls.clear();
        messages.clear();
    }

    // Every core does, behind the zeros of a hub that is still silent.
    void answerWith(std::uint8_t value) {
        cable_.onShift = [=](const RecordedShift& shift) {
            if (!shift.tdo) return;
            std::fill_n(shift.tdo, (shift.bitCount + 7) / 8, value);
            shift.tdo[0] = 0;
        };
    }

    std::int32_t run(const std::string& text) {
        return PelCore_runCoreCommandSequence(session_, text.c_str(), nullptr, 0, nullptr);
    }

    // Bits that a read of a core goes through the whole chain with, and those that are only read behind them.
    // What is sent is in `buffer`.
    Texts partsOfRead(std::uint32_t bits);

    // The shifts through data registers among the calls.
    Texts shifts() const {
        Texts result;
        for (const std::string& call : cable_.calls) {
            if (call.find("DR(") != std::string::npos) result.push_back(call);
        }
        return result;
    }

    static SessionMessage error(std::uint32_t session, const char* text) {
        return {session, PEL_MSG_ERROR, text};
    }
    // The note behind a failure of which the session has been told.
    static SessionMessage aborted(std::uint32_t session) {
        return {session, PEL_MSG_DEBUG, "Pel abort command"};
    }

    std::uint32_t session_ = 0;
};

const PEL_CORE_REF kCore{1, 1, 3};
std::uint8_t buffer[200];
std::uint32_t count;
std::int32_t flag;
PEL_CORE_INFO info;

TEST_F(PelCore, NamesTheCoreBeforeItSendsOrReadsData) {
    const std::uint8_t data[] = {0x34, 0x12};
    const auto begun = [](const char* word) {
        return Texts{"writeDeviceIR(1, 10 bits, tdi ffc2, exit 1)", "navigateTAP(1, 0, 0)",
                     "writeDeviceDR(1, 17 bits, tdi " + std::string(word) + ", exit 1)"};
    };
    const auto expectCalls = [&](Texts expected, const char* frame) {
        expected.insert(expected.end(), {frame, "navigateTAP(1, 0, 0)"});
        EXPECT_EQ(cable_.calls, expected);
        forget();
    };
    EXPECT_EQ(PelCore_runCoreCommand(session_, &kCore, 1, data, nullptr, 12, nullptr), 0);
    expectCalls(begun("003100"), "writeDeviceDR(1, 20 bits, tdi 1234a9, exit 1)");
    EXPECT_EQ(PelCore_runCoreCommand(session_, &kCore, 0x25, data, buffer, 12, nullptr), 0);
    expectCalls(begun("003580"), "shiftChainDR(0, 24 bits, tdi 1234a9, exit 1)");
    EXPECT_EQ(PelCore_readQuorlStatus(session_, 1, 1, buffer, 64), 0);
    expectCalls(begun("00f000"), "shiftChainDR(0, 76 bits, tdi 000000000000000000a9, exit 1)");
}

// What comes back begins behind 10 clocks and one for each device.
TEST_F(PelCore, GivesTheBitsOfTheAnswerOnly) {
    cable_.onShift = [](const RecordedShift& shift) {
        if (shift.tdo) std::memcpy(shift.tdo, "\xFF\xEF\x5A\xF3\xFF\xFF", (shift.bitCount + 7) / 8);
    };
    std::fill_n(buffer, 4, 0xEE);
    EXPECT_EQ(PelCore_runCoreCommand(session_, &kCore, 1, nullptr, buffer, 13, nullptr), 0);
    EXPECT_THAT(Bytes(buffer, buffer + 3), ElementsAre(0xAE, 0x15, 0xEE));
}

Texts PelCore::partsOfRead(std::uint32_t bits) {
    EXPECT_EQ(PelCore_runCoreCommand(session_, &kCore, 1, buffer, buffer, bits, nullptr), 0);
    Texts parts;
    for (const std::string& shift : shifts()) {
        if (shift.find("Chain") != std::string::npos) parts.push_back(shift.substr(0, shift.find(", tdi")));
    }
    forget();
    return parts;
}

constexpr std::uint32_t kLongRead = 1013;  // 1025 bits in the chain

TEST_F(PelCore, OnlyReadsTheEndOfALongShiftUnlessItBringsData) {
    std::fill_n(buffer, sizeof buffer, 0);
    EXPECT_THAT(partsOfRead(kLongRead - 1), ElementsAre("shiftChainDR(0, 1024 bits"));
    EXPECT_THAT(partsOfRead(kLongRead), ElementsAre("shiftChainDR(0, 1024 bits", "readChainDR(0, 1 bits"));
    buffer[127] = 1;
    EXPECT_THAT(partsOfRead(1100), ElementsAre("shiftChainDR(0, 1112 bits"));
}

using PelCoreDeathTest = PelCore;

// The environment counts when the library is loaded, so this takes a new process.
TEST_F(PelCoreDeathTest, SendsAllOfALongShiftIfAsked) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto read = [&] {
        std::fill_n(buffer, sizeof buffer, 0);
        EXPECT_THAT(partsOfRead(kLongRead), ElementsAre("shiftChainDR(0, 1025 bits"));
        std::exit(HasFailure());
    };
    setenv("DOR_PEL_CORE_FAST_READ", "FALSE", 1);
    EXPECT_EXIT(read(), testing::ExitedWithCode(0), "");
    unsetenv("DOR_PEL_CORE_FAST_READ");
}

TEST_F(PelCore, ReadsTextsWithCommands) {
    const struct {
        const char* text;
        const char* frame;
    } cases[] = {
        {"0 1 2 4 0 C 5", "20 bits, tdi 0005a9"},
        {"0 1 2 4 0 8 9", "16 bits, tdi f9a9"},
        {"0 1 2 4 0 8 A", "16 bits, tdi 0aa9"},
        {"0 1 2 4 0 8 12345", "16 bits, tdi 45a9"},
        {"\n0x0 +1\t2 4 0 10 0xbeef\v", "24 bits, tdi beefa9"},
        {"0 1 2 4 0 0 x", "8 bits, tdi a9"},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(run(test.text), 0);
        EXPECT_THAT(shifts(), ElementsAre("writeDeviceDR(0, 17 bits, tdi 002400, exit 1)",
                                          "writeDeviceDR(0, " + std::string(test.frame) + ", exit 1)"));
        forget();
    }
    EXPECT_EQ(run(""), 0);
    EXPECT_THAT(cable_.calls, IsEmpty());
}

TEST_F(PelCore, ShiftsNothingForABadCommand) {
    for (const char* const text :
         {" ", "0 1 2 4 0 C", "garbage", "0 1 2 4 0 C g", "0 1 2 4 0 10 0x5", "0 1 2 4 x C 5",
          "0 1 2, 4 0 C 5", "0 1 2 4 0 0x 5", "0 1 2 4 1 FFFFFFFF 5", "0 1 2 4 1 8000001 5",
          "0 1 2 4 1 100000010 5", "0 1 2 4 1 -8 5"}) {
        EXPECT_EQ(run(text), kFailure) << text;
        EXPECT_THAT(cable_.calls, IsEmpty()) << text;
        EXPECT_THAT(messages, ElementsAre(error(session_, "Bad core command sequence."), aborted(session_)));
        forget();
    }
    EXPECT_EQ(run("0 1 2 4 0 C 5\n0 1 2 4 0 C"), kFailure);
    EXPECT_EQ(shifts().size(), 2u) << "the first command was good";
    for (const std::uint32_t bits : {0x8000001u, 0xFFFFFFFFu}) {
        forget();
        EXPECT_EQ(PelCore_runCoreCommand(session_, &kCore, 1, buffer, buffer, bits, nullptr), kFailure);
        EXPECT_EQ(PelCore_getCoreStatus(session_, &kCore, &info, buffer, bits), kFailure);
        EXPECT_THAT(cable_.calls, IsEmpty());
    }
}

TEST_F(PelCore, PutsAnswersBehindEachOtherAsLongAsThereIsRoom) {
    answerWith(0xFF);
    std::fill_n(buffer, 6, 0xEE);
    const char* const text = "0 1 2 4 1 C 0 0 1 2 4 0 C 0 0 1 2 4 1 9 0";
    EXPECT_EQ(PelCore_runCoreCommandSequence(session_, text, buffer, 33, nullptr), 0);
    EXPECT_THAT(Bytes(buffer, buffer + 6), ElementsAre(0xFF, 0x0F, 0xFF, 0x01, 0x00, 0xEE));
    EXPECT_EQ(PelCore_runCoreCommandSequence(session_, text, buffer, 24, nullptr), kFailure);
    EXPECT_THAT(Bytes(buffer, buffer + 4), ElementsAre(0xFF, 0x0F, 0x00, 0x01));
    EXPECT_EQ(messages.front(), error(session_, "Core command sequence readData buffer too small."));
}

// Registers often hold them.
TEST_F(PelCore, BelievesOnlyZerosAndOnlyOnesWithoutAnotherScan) {
    for (const std::uint8_t value : {0x00, 0xFF}) {
        answerWith(value);
        forget();
        EXPECT_EQ(PelCore_runCoreCommand(session_, &kCore, 1, nullptr, buffer, 16, nullptr), 0);
        EXPECT_THAT(Bytes(buffer, buffer + 2), Each(value));
        EXPECT_THAT(cable_.calls, Not(Contains(HasSubstr("shiftChainIR"))));
    }
}

TEST_F(PelCore, TellsOfACoreWhatItHasRead) {
    const struct {
        std::uint32_t bits;
        std::array<std::uint32_t, 5> fields;
    } cases[] = {
        {0, {0x55, 0x55, 5, 5, 0x55}}, {39, {0x55, 0x55, 5, 5, 0}}, {31, {0x55, 0x55, 0, 5, 0}}, {15, {}}};
    for (const auto& test : cases) {
        std::fill_n(buffer, 8, 0xEE);
        info = {9, 9, 9, 9, 9};
        EXPECT_EQ(PelCore_getCoreStatus(session_, &kCore, &info, buffer, test.bits), 0);
        EXPECT_EQ((std::array{info.manufacturer_id, info.core_type, info.core_major_version,
                              info.core_minor_version, info.core_revision}),
                  test.fields);
        EXPECT_EQ(buffer[0], test.bits == 0 ? 0xEE : 0x55) << "without a number of bits there is no buffer";
    }
}

using Call = std::function<std::int32_t(std::uint32_t session)>;

const Call kCalls[] = {
    [](auto session) { return PelCore_isCardmateDevice(session, 1, &flag); },
    [](auto session) { return PelCore_getCoreCount(session, 1, 1, &count); },
    [](auto session) { return PelCore_readQuorlStatus(session, 1, 1, buffer, 64); },
    [](auto session) { return PelCore_getCoreStatus(session, &kCore, &info, buffer, 64); },
    [](auto session) { return PelCore_runCoreCommand(session, &kCore, 1, buffer, buffer, 64, nullptr); },
    [](auto session) { return PelCore_runCoreCommandSequence(session, "1 1 3 1 1 4 0", buffer, 8, nullptr); },
};

TEST_F(PelCore, LeavesAChainAloneThatSomebodyElseHolds) {
    PelJtag_target_unlock(session_);
    cable_.statuses["lockTarget"] = PELJTAG_FAILURE;
    for (const Call& call : kCalls) {
        forget();
        EXPECT_EQ(call(session_), kFailure);
        EXPECT_THAT(cable_.calls, ElementsAre("lockTarget(60000)"));
        EXPECT_THAT(messages,
                    ElementsAre(testing::Field(&SessionMessage::text,
                                               HasSubstr("another session or program is using it"))));
    }
}

TEST_F(PelCore, EndsWithTheFirstStepThatFails) {
    for (const char* const step :
         {"navigateTAP", "writeDeviceIR", "writeDeviceDR", "shiftChainDR", "readDeviceDR"}) {
        cable_.statuses = {{step, PELJTAG_FAILURE}};
        for (const Call& call : kCalls) {
            forget();
            if (call(session_) == 0) {
                EXPECT_THAT(cable_.calls, Each(Not(HasSubstr(step))));
            } else {
                if (cable_.calls.back() == "flush()") cable_.calls.pop_back();  // of the steps before
                EXPECT_THAT(cable_.calls.back(), HasSubstr(step));
                EXPECT_EQ(messages.back(), aborted(session_));
            }
        }
    }
}

TEST_F(PelCore, SaysWhichArgumentIsMissing) {
    const struct {
        Call call;
        const char* message;
    } cases[] = {
        {[](auto s) { return PelCore_isCoresSupported(s, "", nullptr); },
         "PelFpga_isCoresSupported() result==NULL"},
        {[](auto s) { return PelCore_isCardmateDevice(s, 1, nullptr); },
         "PelFpga_isCardmateDevice() arg result==NULL"},
        {[](auto s) { return PelCore_getCoreCount(s, 1, 1, nullptr); },
         "PelFpga_getCoreCount() arg coreCount==NULL"},
        {[](auto s) { return PelCore_readQuorlStatus(s, 1, 1, nullptr, 64); },
         "PelFpga_getQuorlStatus() arg status==NULL"},
        {[](auto s) { return PelCore_readQuorlStatus(s, 1, 1, buffer, 63); },
         "Pel_getQuorlStatus() bitCount==63. Expected 64."},
        {[](auto s) { return PelCore_getCoreStatus(s, &kCore, nullptr, nullptr, 64); },
         "PelFpga_getCoreStatus() arg status==NULL&& coreInfo==NULL"},
        {[](auto s) { return PelCore_getCoreStatus(s, nullptr, &info, nullptr, 64); },
         "PelFpga_getCoreStatus() arg coreRef==NULL"},
        {[](auto s) { return PelCore_runCoreCommand(s, nullptr, 1, buffer, buffer, 64, nullptr); },
         "PelFpga_runCoreCommand() arg coreRef==NULL"},
        {[](auto s) { return PelCore_runCoreCommandSequence(s, nullptr, buffer, 8, nullptr); },
         "Error: PelFpga_coreCommandSequence() arg hexCommandText==NULL"},
    };
    for (const auto& test : cases) {
        forget();
        EXPECT_EQ(test.call(session_), kFailure);
        EXPECT_THAT(messages, ElementsAre(error(session_, test.message)));
        EXPECT_THAT(cable_.calls, IsEmpty());
    }
}

}  // namespace
