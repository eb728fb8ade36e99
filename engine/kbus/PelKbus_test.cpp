/*
 * Drives the Kbus calls of the C interface against a simulated board and checks both their answers
 * and what is left in the slaves. The fixture lends the session, the current slave_ and the
 * helpers: must goes around calls that have to succeed, failure around those that have to fail,
 * and it yields their messages. After transfers and number texts come resets, refused arguments
 * and absent buses, and at the end what stays known when a slave, a session, the board or the
 * target goes away.
 */
#include "engine/api/PelKbus.h"

#include <algorithm>
#include <optional>

#include "engine/api/PelKnob.h"
#include "engine/kbus/bus/PelKbus_BusList.h"
#include "engine/kbus/slaves/PelKbus_Slave.h"
#include "engine/kbus/testing/SlaveTest.h"

namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::StartsWith;

using PelKbus = SlaveTest;

constexpr std::uint32_t kFree = 0x100;           // from here on every slave is plain memory
constexpr std::uint32_t kOtherBits = 0x1000000;  // of a handle, which name no other session
constexpr char kAddressRule[] = ".  Kbus bus addresses must be between 0x0 - 0x1ffff.\n";

TEST_F(PelKbus, CountsAndIdentifiesSlaves) {
    std::uint32_t count = 0;
    must(PelKbus_getSlaveCount(session_, kDevice, kBus, &count));
    EXPECT_EQ(count, 6u);
    // Eight places but a count of seven: the handles are the plain indices, even past the six
    // slaves there are, and the last 99 shows that nothing is written beyond the count.
    Words handles(8, 99);
    must(PelKbus_getSlaveHandles(session_, kDevice, kBus, handles.data(), 7));
    EXPECT_THAT(handles, ElementsAre(0, 1, 2, 3, 4, 5, 6, 99));

    // The map comes with entries of its own: a name that the bus also has gets the new value, and
    // a foreign one is left alone.
    CallMap bus({{"period_int", "old"}, {"mine", "stays"}});
    must(PelKbus_getBusInfo(session_, kDevice, kBus, bus.get()));
    EXPECT_EQ(
        bus.values(),
        (TextMap{{"period_int", "20"}, {"period_frc", "0"}, {"dclk_has_reset", "1"}, {"mine", "stays"}}));

    slave_ = kFirstT5Qom;
    const TextMap expected{{"slave_type", "66"},   {"pel_drv_ver", "1"},   {"core_type", "128"},
                           {"cg_ver", "12.1"},     {"cg_ver.major", "12"}, {"cg_ver.minor", "1"},
                           {"cg_alpha_ver", "0"},  {"eda_ver", "12.1"},    {"eda_ver.major", "12"},
                           {"eda_ver.minor", "1"}, {"next_slave", "1"}};
    EXPECT_EQ(answer(PelKbus_getSlaveInfo, {}), expected);
}

TEST_F(PelKbus, MovesSingleWordsOf16Bits) {
    std::uint32_t word = 0, status = 99;
    // The highest address, with a value wider than 16 bits, of which only 0x1234 arrives.
    must(PelKbus_singleSlaveWrite(session_, &kPlain, 0x1FFFF, 0xABCD1234, &status));
    EXPECT_EQ(status, 0u);
    // The first mask sets bits, the second keeps them: 0x1234 & 0x0FF0 is 0x0230, and | 0x8001
    // makes it 0x8231. With the masks swapped it would be 0x0FF0.
    must(PelKbus_singleSlaveReadModifyWrite(session_, &kPlain, 0x1FFFF, 0x8001, 0x0FF0, nullptr));
    must(PelKbus_singleSlaveRead(session_, &kPlain, 0x1FFFF, &word, nullptr));
    EXPECT_EQ(word, 0x8231u);
    // The answer is read back after the write, so it is what the slave holds and not the 5 that
    // was sent.
    must(PelKbus_singleSlaveWriteAndInspect(session_, &kT6Qir, 0x1FFF0, 5, &word, nullptr));
    EXPECT_EQ(word, 69u) << "its type can't be written";

    // One write reaches all six slaves, cut to 0x5555, and the zero behind it shows that the next
    // address wasn't touched.
    must(PelKbus_broadcastSingleWrite(session_, kDevice, kBus, kFree, 0x35555, nullptr));
    for (slave_.slaveIndex = 0; slave_.slaveIndex < 6; ++slave_.slaveIndex) {
        EXPECT_THAT(words(kFree, 2), ElementsAre(0x5555, 0));
    }
}

TEST_F(PelKbus, MovesBurstsUpToAllAddresses) {
    Words all(0x20000);
    // Each word is below 65521 and so fits 16 bits, and neighbours differ, which reveals words
    // that are lost or moved between bursts.
    std::ranges::generate(all, [i = 0u]() mutable { return ++i * 40503 % 65521; });
    setWords(0, all);
    std::ranges::copy(words(0x1FFF0, 8), all.begin() + 0x1FFF0);  // what the slave is
    EXPECT_TRUE(words(0, 0x20000) == all);

    Words same(0x20001);
    // Without an increment only the one address counts, so there may be more words than addresses.
    // 0x20001 words take bursts of 0x10000, 0x10000 and 1, and each must stay at 0x1FFFF.
    must(PelKbus_burstSlaveRead(session_, &kPlain, 0x1FFFF, 0, same.data(), 0x20001, nullptr));
    EXPECT_TRUE(same == Words(0x20001, all.back()));
    // All three words go to address 0, one over the other, so the last, all[7], remains and
    // address 1 keeps all[1].
    must(PelKbus_burstSlaveWrite(session_, &kPlain, 0, 0, &all[5], 3, nullptr));
    EXPECT_THAT(words(0, 2), ElementsAre(all[7], all[1]));
}

TEST_F(PelKbus, ReadsWordsOverTheReferenceOfTheirSlave) {
    const Words all{0xFFFF, 0xFFFE, 6};  // the last of them is no slave
    setWords(kFree, all);
    PEL_SLAVE_REF slave = kPlain;
    std::uint32_t errors = 99;
    // The buffer is the reference itself, so it is overwritten while the error status still has to
    // be asked for. The call must work with a copy made beforehand: index 6, read from here again,
    // would lie behind the last slave.
    must(PelKbus_burstSlaveRead(session_, &slave, kFree, 1, &slave.deviceIndex, 3, &errors));
    EXPECT_EQ((Words{slave.deviceIndex, slave.busHandle, slave.slaveIndex}), all);
    EXPECT_EQ(errors, 0u);
}

TEST_F(PelKbus, ReadsAndWritesWordsAsOneNumber) {
    // The lowest digits go to the first address: 0x0012 to kFree and 0xABCD to the one after it.
    must(PelKbus_write(session_, &kPlain, kFree, 2, "abcd0012"));
    must(PelKbus_write(session_, &kPlain, kFree + 2, 1, "00F0"));
    EXPECT_THAT(words(kFree, 3), ElementsAre(0x0012, 0xABCD, 0x00F0));
    // Two words need eight digits and a terminating null; the tenth character must still be #
    // afterwards.
    std::string text(10, '#');
    must(PelKbus_read(session_, &kPlain, kFree, 2, text.data()));
    EXPECT_EQ(text, std::string("ABCD0012\0#", 10));
    must(PelKbus_read(session_, &kPlain, kFree + 2, 1, text.data()));
    EXPECT_STREQ(text.c_str(), "00F0");
    // The second word would lie at 0x20000, so the call fails, and the text holds zeros instead of
    // digits from an earlier read.
    failure(PelKbus_read(session_, &kPlain, 0x1FFFF, 2, text.data()));
    EXPECT_STREQ(text.c_str(), "00000000");
}

TEST_F(PelKbus, WritesNothingForATextThatIsNoNumber) {
    initialize(kPlain);
    const TextMap before = registers();
    const Words old{0x1234, 0x5678};
    setWords(kFree, old);
    // Each text has the four characters that one word needs, so the write can't refuse it for its
    // length, only for what is in it.
    for (const std::string text : {"12G4", "0x12", "1 34", "    ", "12\t4", "-123"}) {
        const Texts refused = error("Invalid Hex String: " + text);
        EXPECT_EQ(failure(PelKbus_write(session_, &kPlain, kFree, 1, text.c_str())), refused);
        EXPECT_EQ(failure(call(PelKbus_setRegisters, {{"MODE", text}})), refused);
    }
    EXPECT_EQ(words(kFree, 2), old);
    EXPECT_EQ(registers(), before);
    // Blanks in front count as zeros, unlike blanks inside or a text of nothing else: this is
    // 0x000009AB, so the second word becomes 0.
    must(PelKbus_write(session_, &kPlain, kFree, 2, "     9aB"));
    EXPECT_THAT(words(kFree, 2), ElementsAre(0x09AB, 0));
    setRegisters({{"MODE", " 1"}});
    EXPECT_EQ(registers({{"MODE", ""}}).at("MODE"), "1");
}

TEST_F(PelKbus, ResetsOneSlaveOrAll) {
    std::uint32_t count = 0;
    const struct {
        const char* name;
        std::function<std::int32_t()> run;
        Words left;  // in the first two slaves
    } cases[] = {
        {"slave", [&] { return PelKbus_resetSlave(session_, &kB6Qel); }, {7, 0}},
        {"bus", [&] { return PelKbus_resetBus(session_, kDevice, kBus); }, {0, 0}},
        {"errors", [&] { return PelKbus_clearBusErrorStatus(session_, kDevice, kBus); }, {0, 0}},
        {"count", [&] { return PelKbus_getSlaveCount(session_, kDevice, kBus, &count); }, {0, 0}},
        {"other device", [&] { return PelKbus_resetBus(session_, 0, kBus); }, {7, 7}},
        {"other bits in the handle",
         [&] { return PelKbus_enableSlave(session_ | kOtherBits, &kPlain); },
         {7, 7}},
    };
    // All slaves get a 7 before each case, so a 0 afterwards means a reset. Clearing the errors
    // and counting the slaves reset the bus too, while a reset on the other device must not reach
    // this one. If the extra handle bits passed for another session, its bus would be unknown, and
    // the scan for it would reset the slaves.
    for (const auto& [name, run, left] : cases) {
        must(PelKbus_broadcastSingleWrite(session_, kDevice, kBus, kFree, 7, nullptr));
        must(run());
        for (slave_.slaveIndex = 0; slave_.slaveIndex < 2; ++slave_.slaveIndex) {
            EXPECT_EQ(words(kFree, 1)[0], left[slave_.slaveIndex]) << name;
        }
    }
}

TEST_F(PelKbus, RefusesBadArgumentsBeforeItSendsAnything) {
    initialize(kPlain);
    const std::uint32_t s = session_;
    // Index 6 is the first past the six slaves. 258 would turn into 2, an index that exists, if
    // only its low eight bits were looked at.
    const PEL_SLAVE_REF seventh{kDevice, kBus, 6}, wrapped{kDevice, kBus, 258};
    std::uint32_t word = 0;
    char text[5];
    // A map that was never created, which the calls refuse just as they do a null pointer.
    PEL_CSTR_HASH_MAP noMap{};
    const std::string index = "Invalid slave index (Slave Index >= Maximum Slaves Supported).\n";
    const std::string address = std::string("Invalid address: 0x20000") + kAddressRule;
    const auto range = [](const std::string& what) {
        return "Invalid address range: " + what + kAddressRule;
    };
    const auto refused = [](std::int32_t status, const std::string& message) {
        EXPECT_EQ(failure(status), error(message));
    };
    const auto checked = [&](std::int32_t status, const std::string& name, const std::string& expression) {
        refused(status, "PelKbus_" + name + "() argument checking failed:" + expression);
    };
    const std::uint64_t before = session_.coreCommands(kDevice);

    refused(PelKbus_singleSlaveRead(s, &seventh, 0, &word, nullptr), index);
    refused(PelKbus_singleSlaveWrite(s, &wrapped, 0, 1, nullptr), index);
    refused(PelKbus_burstSlaveWrite(s, &wrapped, 0, 1, &word, 1, nullptr), index);
    refused(PelKbus_resetSlave(s, &seventh), index);
    refused(PelKbus_singleSlaveRead(s, &kPlain, 0x20000, &word, nullptr), address);
    refused(PelKbus_singleSlaveWriteAndInspect(s, &kPlain, 0x20000, 1, &word, nullptr), address);
    refused(PelKbus_broadcastSingleWrite(s, kDevice, kBus, 0x20000, 1, nullptr), address);
    refused(PelKbus_burstSlaveRead(s, &kPlain, 0x20000, 0, &word, 1, nullptr), address);
    // The last address is the first plus the count less one: 0x1fff0 + 17 - 1 is 0x20000, one too
    // far.
    refused(PelKbus_burstSlaveRead(s, &kPlain, 0x1FFF0, 2, &word, 17, nullptr), range("0x1fff0 to 0x20000"));
    // 2 + 0xFFFFFFFF - 1 would wrap to 0 in 32 bits and look like a valid end, so the sum needs a
    // wider type.
    refused(PelKbus_burstSlaveWrite(s, &kPlain, 2, 1, &word, ~0u, nullptr), range("0x2 to 0x100000000"));
    refused(PelKbus_read(s, &kPlain, 0, 0x40000001, text), range("0 to 0x40000000"));
    refused(PelKbus_getBusErrorStatus(s, kDevice, kBus, &word, 5),
            "errorStatusLen must equal to maximum slaves supported.\n");
    refused(PelKbus_initialize(s, &seventh),
            "Device:1, user chain number:1, slave index:6, does not have a valid PelKbus slave index.\n");
    // This slave isn't initialized and the map is null as well; the unknown slave is reported
    // first. With kPlain, which is initialized, the check of the map gets its turn.
    refused(PelKbus_getRegisters(s, &kB6Qel, nullptr),
            "Data structures not initialized for PelKbus slave Device:1, user chain number/bus:1, slave "
            "index:1.");

    checked(PelKbus_getSlaveCount(s, kDevice, kBus, nullptr), "getSlaveCount", "count != 0");
    checked(PelKbus_getSlaveHandles(s, kDevice, kBus, &word, 0), "getSlaveHandles",
            "(slaveHandles != 0) && (count != 0)");
    checked(PelKbus_getBusInfo(s, kDevice, kBus, &noMap), "getBusInfo", "busInfoHash != 0");
    checked(PelKbus_getBusErrorStatus(s, kDevice, kBus, nullptr, 6), "getBusErrorStatus",
            "(errorStatus != 0) && (errorStatusLen != 0)");
    checked(PelKbus_getSlaveInfo(s, &kPlain, nullptr), "getSlaveInfo", "slaveInfoHash != 0");
    checked(PelKbus_getRegisters(s, &kPlain, &noMap), "getRegisters", "(registers != 0)");
    checked(PelKbus_setRegisters(s, &kPlain, nullptr), "setRegisters", "(registers != 0)");
    checked(PelKbus_getParameters(s, &kPlain, nullptr), "getParameters", "(params != 0)");
    checked(PelKbus_setParameters(s, &kPlain, &noMap), "setParameters", "(params != 0)");
    checked(PelKbus_getParameterChoices(s, &kPlain, CallMap().get(), nullptr), "getParameterChoices",
            "(params != 0) && (choices != 0)");
    checked(PelKbus_read(s, &kPlain, 0, 0, text), "read", "(data != 0) && (size != 0)");
    checked(PelKbus_write(s, &kPlain, 0, 1, nullptr), "write", "(data != 0) && (size != 0)");
    checked(PelKbus_write(s, &kPlain, 0, 1, "12345"), "write", "strlen(data) == (size*4)");
    // Four digits for each of 0x40000001 words are 0x100000004, which cut to 32 bits would be 4,
    // just the length of this text.
    checked(PelKbus_write(s, &kPlain, 0, 0x40000001, "1234"), "write", "strlen(data) == (size*4)");
    checked(PelKbus_testSlaveInterface(s, &kPlain, nullptr), "testSlaveInterface", "result != 0");
    checked(PelKbus_singleSlaveRead(s, &kPlain, 0, nullptr, nullptr), "singleSlaveRead", "buffer != 0");
    checked(PelKbus_singleSlaveWriteAndInspect(s, &kPlain, 0, 0, nullptr, nullptr),
            "singleSlaveWriteAndInspect", "rdBuf != 0");
    checked(PelKbus_burstSlaveRead(s, &kPlain, 0, 1, &word, 0, nullptr), "burstSlaveRead",
            "(buffer != 0) && (numRead != 0)");
    checked(PelKbus_burstSlaveWrite(s, &kPlain, 0, 1, nullptr, 1, nullptr), "burstSlaveWrite",
            "(buffer != 0) && (numWrite != 0)");
    checked(PelKbus_resetSlave(s, nullptr), "resetSlave", "slaveRef != 0");
    checked(PelKbus_terminate(s, nullptr), "terminate", "slaveRef != 0");

    // Equal counts mean that each refusal came before the first command, so a bad argument leaves
    // no transfer half done.
    EXPECT_EQ(session_.coreCommands(kDevice), before);
}

TEST_F(PelKbus, FindsNoBusWhereThereIsNone) {
    const struct {
        const char* name;
        board::Faults faults;
        std::uint32_t chain;
    } cases[] = {{"other chain", {}, 3},
                 {"no hub", {.hasUnreadableHub = true}, 1},
                 {"controller", {.looksLikeCardmate = true}, 1}};
    // Each case has a board of its own, since the faults belong to the board. Counting succeeds
    // with 0 where there is no bus, and replaces the 9, whereas a reset needs a bus and fails.
    for (const auto& [name, faults, chain] : cases) {
        SCOPED_TRACE(name);
        const BoardSession session({"4tlx25"}, faults);
        std::uint32_t count = 9;
        must(PelKbus_getSlaveCount(session, 0, chain, &count));
        EXPECT_EQ(count, 0u);
        EXPECT_EQ(failure(PelKbus_resetBus(session, 0, chain)),
                  error("Invalid Kbus Bus Device:0, user chain number/bus:" + std::to_string(chain) + '.'));
    }
}

TEST_F(PelKbus, KeepsASlaveBesideTheCoreOfTheSameIndex) {
    // Device, chain and index are those of the slave kB6Qel, so a store that mixed cores and
    // slaves would take one for the other.
    constexpr PEL_CORE_REF kVirtualIo{kDevice, kBus, kB6Qel.slaveIndex};
    const auto readCore = [&] { return PelKnob_readValues(session_, &kVirtualIo, CallMap().get()); };
    must(PelKnob_initCore(session_, &kVirtualIo));
    initialize(kB6Qel);
    must(readCore());
    must(PelKnob_initCore(session_, &kVirtualIo));
    must(PelKnob_terminateCore(session_, &kVirtualIo));
    EXPECT_EQ(parameters().at("tx_data_width0"), "20");

    must(PelKnob_initCore(session_, &kVirtualIo));
    // The second time there is nothing left to forget, and that has to succeed too. The slave is
    // unknown afterwards, while the core still answers.
    for (int time = 0; time < 2; ++time) must(PelKbus_terminate(session_, &kB6Qel));
    failure(call(PelKbus_getParameters, {}));
    must(readCore());
}

TEST_F(PelKbus, ForgetsTheBusesOfASessionThatEnds) {
    using PelRT::PelKbus_BusList;
    // Optional, so that the session can end within the test. Its handle is copied first, because
    // the lookups need it after that.
    std::optional<BoardSession> other(std::in_place, std::vector{"4tlx25"});
    const std::uint32_t handle = *other;
    // The reset makes the bus known. It is found under the plain handle below, so the extra bits
    // don't lead to an entry of their own.
    must(PelKbus_resetBus(handle | kOtherBits, 0, kBus));
    must(PelKbus_resetBus(session_, 0, kBus));
    EXPECT_TRUE(PelKbus_BusList::findTransaction(handle, 0, kBus));
    // Only the buses of the ended session may go; session_ keeps its own, though device and chain
    // are the same.
    other.reset();
    EXPECT_FALSE(PelKbus_BusList::findTransaction(handle, 0, kBus));
    EXPECT_TRUE(PelKbus_BusList::findTransaction(session_, 0, kBus));
}

TEST_F(PelKbus, FailsWhenTheBoardIsGone) {
    initialize(kPlain);
    session_.disconnect();
    std::uint32_t word = 0;
    EXPECT_THAT(failure(call(PelKbus_setRegisters, {{"MODE", "1"}})), Contains(StartsWith("256 ")));
    failure(PelKbus_singleSlaveWrite(session_, &kPlain, 0, 1, nullptr));
    failure(PelKbus_getSlaveCount(session_, kDevice, kBus, &word));
}

TEST_F(PelKbus, LetsTheMessageFunctionForgetTheSlave) {
    initialize(kB6Qel);
    // The callback drops the slave while a call is still at work with it, so the call needs its
    // own hold on the slave until it returns. Two unknown names leave it something to do after the
    // first.
    BoardSession::onMessage = [](std::uint32_t session) { PelKbus_terminate(session, &kB6Qel); };
    failure(call(PelKbus_getRegisters, {{"NONE", ""}, {"NOR", ""}}));
    initialize(kB6Qel);
    session_.disconnect();
    failure(call(askChoices, {{"refclk_freq0", "125"}}));
    // onMessage is static and would otherwise stay in force for later tests.
    BoardSession::onMessage = nullptr;
}

TEST_F(PelKbus, LetsTheMessageFunctionEndTheSession) {
    initialize(kB6Qel);
    // The whole session ends in the middle of a call. Slave and bus must be gone afterwards, so
    // the rest of the call may not put either back.
    BoardSession::onMessage = [](std::uint32_t session) { PelJtag_session_destroy(session); };
    failure(call(PelKbus_getRegisters, {{"NONE", ""}}));
    BoardSession::onMessage = nullptr;
    EXPECT_FALSE(PelRT::PelKbus_Slave::find(session_, kB6Qel));
    EXPECT_FALSE(PelRT::PelKbus_BusList::findTransaction(session_, kDevice, kBus));
}

TEST_F(PelKbus, OnlyForgetsSlavesWithoutATarget) {
    initialize(kPlain);
    // Reading registers is aborted without an open target, but forgetting a slave must still work,
    // so that a program can clean up.
    ASSERT_EQ(PelJtag_target_close(session_), 0u);
    EXPECT_THAT(failure(call(PelKbus_getRegisters, {})), Contains(kAborted));
    must(PelKbus_terminate(session_, &kPlain));
}

}  // namespace
