/*
 * Drives the C interface, and in one test PelKnob_Core itself, against a simulated board whose
 * outputs are wired back to its inputs. Most tests build a KnobSession, write values by name,
 * compare the steps the board reports and then read the levels back. Container carries the values
 * across the C interface. Messages and the message function belong to BoardSession as a whole and
 * not to one session, so tests clear or reset them where earlier calls would disturb the result.
 */
#include "engine/api/PelKnob.h"

#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <memory>
#include <thread>

#include "engine/core/Pel_CoreList.h"
#include "engine/knob/PelKnob_Core.h"
#include "tests/support/engine/BoardSession.h"

// The library against the virtual I/O core of a simulated device, core 1 behind its hub: 6 asynchronous and 2
// synchronous outputs, wired back to the first of 5 and 3 inputs.
namespace {

using namespace PelRT;
using ::testing::AllOf;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::IsSupersetOf;
using ::testing::Pair;
using Values = std::map<std::string, std::string>;

constexpr auto kFailure = static_cast<std::int32_t>(PELJTAG_FAILURE);
// The numbers are device, user chain and core index. Both cores are on the same device and chain.
constexpr PEL_CORE_REF kSlaveBus{1, 1, 0}, kCore{1, 1, 1};

// A container of the C interface for the length of a call.
class Container {
public:
    Container() = default;
    explicit Container(const Values& values) {
        for (const auto& [name, value] : values) {
            PelContainer_hashmapCStr_setCStr(map_, name.c_str(), value.c_str());
        }
    }
    // The destructor releases the handle, which is why copying is ruled out: two owners would
    // release it twice.
    ~Container() { PelContainer_hashmapCStr_delete(map_); }
    Container(const Container&) = delete;
    Container& operator=(const Container&) = delete;

    PEL_CSTR_HASH_MAP* get() { return &map_; }
    Values values() const {
        // The pairs are copied into strings, so the result outlives the container it came from.
        Values result;
        const char *name = nullptr, *value = nullptr;
        // A null name marks the end. It is also the starting value, so an empty container gives an
        // empty map.
        for (PelContainer_hashmapCStr_getFirstPair(map_, &name, &value); name;
             PelContainer_hashmapCStr_getNextPair(map_, &name, &value)) {
            result[name] = value;
        }
        return result;
    }

private:
    PEL_CSTR_HASH_MAP map_ = PelContainer_hashmapCStr_new();
};

std::int32_t write(std::uint32_t session, const Values& values) {
    // The temporary container lives until the end of the full expression, and so for the whole
    // call.
    return PelKnob_writeValues(session, &kCore, Container(values).get());
}

Values read(std::uint32_t session) {
    Container container;
    EXPECT_EQ(PelKnob_readValues(session, &kCore, container.get()), 0);
    return container.values();
}

// A session that knows the core.
struct KnobSession : BoardSession {
    // Core references count devices from 0, so the core under test sits on the second of the
    // three.
    KnobSession() : BoardSession({"5tlx50", "6tlx240t", "4tlx25"}) {
        EXPECT_EQ(PelKnob_initCore(*this, &kCore), 0);
        // Fetching the steps also empties the record, so a test sees just what it caused itself.
        steps();
    }
};

TEST(KnobOnTheBoard, IsToldFromOtherCores) {
    BoardSession session({"5tlx50", "6tlx240t"});
    // Neither 0 nor 1, so the checks below show that the call really wrote its answer. Asking
    // about a core of another kind is no failure; it succeeds with 0.
    std::uint32_t isKnob = 9;
    EXPECT_EQ(PelKnob_isKnobCore(session, &kSlaveBus, &isKnob), 0);
    EXPECT_EQ(isKnob, 0u);
    EXPECT_EQ(PelKnob_isKnobCore(session, &kCore, &isKnob), 0);
    EXPECT_EQ(isKnob, 1u);

    // The container is filled up and not replaced: an unrelated entry stays, and an entry with a
    // key of the core information is overwritten.
    Container info(Values{{"mine", "stays"}, {"core_type", "old"}});
    EXPECT_EQ(PelKnob_getCoreInfo(session, &kCore, info.get()), 0);
    EXPECT_EQ(info.values(), (Values{{"mine", "stays"},
                                     {"manufacturer_id", "1"},
                                     {"core_type", "9"},
                                     {"core_major_version", "10"},
                                     {"core_minor_version", "1"},
                                     {"core_revision", "2"},
                                     {"cg_major_version", "12"},
                                     {"cg_minor_version", "1"},
                                     {"cg_minor_version_alpha", "0"},
                                     {"async_input_count", "5"},
                                     {"sync_input_count", "3"},
                                     {"async_output_count", "6"},
                                     {"sync_output_count", "2"}}));
    PELKNOB_CORE_INFO record;
    EXPECT_EQ(PelKnob_getInfo(session, &kCore, &record), 0);
    EXPECT_EQ(record.async_output_count, 6u);
    EXPECT_THAT(BoardSession::messages, IsEmpty());

    // The record still holds the values of the successful call above, so the 0 in core_type shows
    // that a failure clears it.
    EXPECT_EQ(PelKnob_getInfo(session, &kSlaveBus, &record), kFailure);
    EXPECT_EQ(record.core_type, 0u);
    EXPECT_EQ(PelKnob_initCore(session, &kSlaveBus), kFailure);
    EXPECT_THAT(
        BoardSession::messages,
        ElementsAre(
            Pair(PEL_MSG_ERROR, "PelKnob_getCoreInfo() for the wrong core type or non-existant core."),
            Pair(PEL_MSG_DEBUG, "Pel abort command"),
            Pair(PEL_MSG_ERROR, "PelKnob_initCore() for the wrong core type or non-existant core."),
            Pair(PEL_MSG_DEBUG, "Pel abort command")));
}

TEST(KnobOnTheBoard, SignalsAreDrivenAndReadByName) {
    KnobSession session;
    // The first index belongs to bit 0 of the bus. Value 5 therefore sets outputs 3 and 1 and
    // clears 2 and 0. With "led" on output 4 the inputs read 11010, which is 1A.
    const std::uint32_t highToLow[] = {3, 2, 1, 0};
    EXPECT_EQ(PelKnob_defineSignal(session, &kCore, "led", PELKNOB_ASYNC_OUTPUT, 4), 0);
    EXPECT_EQ(PelKnob_defineBus(session, &kCore, "Bus", PELKNOB_ASYNC_OUTPUT, highToLow, 4), 0);
    EXPECT_EQ(PelKnob_defineBus(session, &kCore, "Bus", PELKNOB_ASYNC_INPUT, highToLow, 4), 0);

    EXPECT_EQ(write(session, {{"LED", "1"}, {"bus.value", "05"}}), 0);
    // Output 5 is missing because no name in this write covers it, so it wasn't enabled.
    EXPECT_THAT(session.steps(),
                ElementsAre("device 1: virtual I/O: async_out[0]=0 async_out[1]=1 async_out[2]=0 "
                            "async_out[3]=1 async_out[4]=1"));
    EXPECT_EQ(read(session), (Values{{"Bus", "5"},
                                     {"Bus.value", "5"},
                                     {"Bus.activity_up", "5"},
                                     {"Bus.activity_down", "0"},
                                     {"async_in_data", "1A"},
                                     {"async_in_data.value", "1A"},
                                     {"async_in_data.activity_up", "1A"},
                                     {"async_in_data.activity_down", "00"},
                                     {"sync_in_data", "0"},
                                     {"sync_in_data.value", "0"},
                                     {"sync_in_data.activity_up", "0"},
                                     {"sync_in_data.activity_down", "0"},
                                     {"sync_in_data.sync_activity_up", "0"},
                                     {"sync_in_data.sync_activity_down", "0"}}));
    // Bit 0 of the bus falls, which is output 3, and output 1 stays high. "led" isn't named and
    // keeps its level, so the port reads 10010, or 12.
    EXPECT_EQ(write(session, {{"bus", "04"}}), 0);
    EXPECT_THAT(read(session), IsSupersetOf({Pair("Bus", "4"), Pair("Bus.activity_up", "0"),
                                             Pair("Bus.activity_down", "1"), Pair("async_in_data", "12")}));
    EXPECT_THAT(read(session), IsSupersetOf({Pair("Bus", "4"), Pair("Bus.activity_down", "0")}))
        << "a read begins a new time of watching";

    std::uint32_t sizes[2] = {};
    const char* const names[] = {"led", "BUS"};
    // The last argument asks for outputs. Names are found in any spelling of upper and lower case.
    EXPECT_EQ(PelKnob_getSignalSizes(session, &kCore, names, sizes, 2, 1), 0);
    EXPECT_THAT(sizes, ElementsAre(1, 4));
    // Removing the input leaves the output of the same name, as the write after it shows.
    EXPECT_EQ(PelKnob_undefineName(session, &kCore, "BUS", PELKNOB_ASYNC_INPUT), 0);
    EXPECT_EQ(read(session).count("Bus"), 0u);
    EXPECT_EQ(write(session, {{"bus", "00"}}), 0) << "the output of this name is still there";
    EXPECT_THAT(BoardSession::messages, IsEmpty());
}

TEST(KnobOnTheBoard, SynchronousOutputsPlayPulseTrains) {
    // The rows run in this order on one session and build on each other. The expected input is the
    // level after the sixteenth clock, so a train that ends low reads 0 even though it had a
    // pulse. A train of "8" is filled up with F, hence low for one clock and high for the others.
    const struct {
        Values values;
        const char* step;
        const char* input;
    } cases[] = {
        {{{"clk", "1"}}, " sync_out[0]=1111111111111111", "1"},
        {{{"clk.pulsetrain", "1"}}, " sync_out[0]=1000000000000000", "0"},
        {{{"clk.pulsetrain", "8"}}, " sync_out[0]=0111111111111111", "1"},
        // Two digits for each clock, that of the first one last.
        {{{"clk.pulsetrain", "00010001000100010001000100010001"}}, " sync_out[0]=1010101010101010", "0"},
        {{{"sync_out_data.pulsetrain", "03000000000000000000000000020001"}},
         " sync_out[0]=1000000000000001 sync_out[1]=0010000000000001",
         "3"},
        // The other output doesn't play its train again.
        {{{"clk", "0"}}, " sync_out[0]=0000000000000000", "2"},
    };
    KnobSession session;
    EXPECT_EQ(PelKnob_defineSignal(session, &kCore, "clk", PELKNOB_SYNC_OUTPUT, 0), 0);
    for (const auto& test : cases) {
        EXPECT_EQ(write(session, test.values), 0);
        EXPECT_THAT(session.steps(), ElementsAre(std::string("device 1: virtual I/O:") + test.step));
        EXPECT_EQ(read(session)["sync_in_data"], test.input);
    }
}

TEST(KnobOnTheBoard, WholePortsAreDrivenAndRead) {
    KnobSession session;
    // 2D is 101101, and the mask lets through its lower four bits: outputs 0 to 3 become 1, 0, 1
    // and 1.
    const std::uint8_t async[] = {0x2D}, asyncMask[] = {0x0F}, syncMask[] = {0x02};
    // One byte for each clock. The mask 02 selects output 1, whose bits in 03, 01 and 02 are 1, 0
    // and 1; output 0 has bits here too but isn't enabled.
    std::uint8_t sync[16] = {0x03, 0x01, 0x02};
    EXPECT_EQ(PelKnob_setPortBits(session, &kCore, async, asyncMask, 6, sync, syncMask, 2), 0);
    EXPECT_THAT(session.steps(),
                ElementsAre("device 1: virtual I/O: async_out[0]=1 async_out[1]=0 async_out[2]=1 "
                            "async_out[3]=1 sync_out[1]=1010000000000000"));
    // Filled with ones to show that the call overwrites its results completely, unlike getValues
    // of a signal group, which adds bits to what is there.
    std::uint8_t in[8] = {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF};
    EXPECT_EQ(PelKnob_getPortBits(session, &kCore, &in[0], &in[1], &in[2], 5, &in[3], &in[4], &in[5], &in[6],
                                  nullptr, 3),
              0);
    // Synchronous input 1 ends low but has risen and fallen, so its level is 0 while the activity
    // bytes hold 02. The last byte keeps FF because a null pointer was passed in its place.
    EXPECT_THAT(in, ElementsAre(0x0D, 0x0D, 0x00, 0x00, 0x02, 0x02, 0x02, 0xFF));

    // Without a number of bits a port is left alone.
    EXPECT_EQ(PelKnob_setPortBits(session, &kCore, nullptr, nullptr, 0, nullptr, nullptr, 0), 0);
    EXPECT_THAT(session.steps(), ElementsAre("device 1: virtual I/O: no output changes"));
    // The pointers are valid here, but with counts of 0 nothing is written through them.
    EXPECT_EQ(PelKnob_getPortBits(session, &kCore, &in[7], nullptr, nullptr, 0, nullptr, nullptr, nullptr,
                                  nullptr, &in[7], 0),
              0);
    EXPECT_EQ(in[7], 0xFF);
}

// Each command is a shift of the instruction, one of its number and one of its data, with the ways there and
// back, and two moments in Run-Test/Idle.
TEST(KnobOnTheBoard, CostsAsManyExchangesAsTwoCommands) {
    KnobSession session;
    // Locking comes before the count begins, so that its own exchanges aren't included.
    session.lock();
    const std::uint64_t before = session.exchanges();
    read(session);
    // The yardstick of the benchmark uses the same number as kExchanges. If the cost of a call
    // changes, both have to follow.
    EXPECT_EQ(session.exchanges() - before, 22u);
    write(session, {{"async_out_data", "00"}, {"sync_out_data", "0"}});
    EXPECT_EQ(session.exchanges() - before, 44u);
}

TEST(KnobOnTheBoard, IsForgottenOnRequest) {
    KnobSession session;
    EXPECT_EQ(PelKnob_defineSignal(session, &kCore, "led", PELKNOB_ASYNC_OUTPUT, 0), 0);
    // A second call for a known core starts it afresh, so "led" is gone and the write fails.
    EXPECT_EQ(PelKnob_initCore(session, &kCore), 0);
    EXPECT_EQ(write(session, {{"led", "1"}}), kFailure) << "the core began anew";
    EXPECT_EQ(PelKnob_terminateCore(session, &kCore), 0);
    // Ending a core that has already ended is no failure.
    EXPECT_EQ(PelKnob_terminateCore(session, &kCore), 0);
    // The failed write above left its message behind.
    BoardSession::messages.clear();
    // Even a write without values needs an initialized core.
    EXPECT_EQ(write(session, {}), kFailure);
    EXPECT_THAT(BoardSession::messages,
                ElementsAre(Pair(PEL_MSG_ERROR,
                                 "Data structures not initialized for Knob core Device:1, user chain "
                                 "number:1, core index:1.")));
}

// A failing call reports through the message function, and that function may close the target,
// destroy the session or end the core while the call is still running. Each of the three endings
// is combined with each of the three calls, so code that reports a message must not rely on these
// objects afterwards.
TEST(KnobOnTheBoard, CallsOutliveWhatTheirMessageFunctionEnds) {
    const std::function<void(std::uint32_t)> endings[] = {
        PelJtag_target_close,
        PelJtag_session_destroy,
        [](std::uint32_t handle) { PelKnob_terminateCore(handle, &kCore); },
    };
    const std::function<bool(KnobSession&)> failingCalls[] = {
        [](KnobSession& session) { return PELJTAG_FAILED(PelJtag_target_lock(session, 0, nullptr)); },
        [](KnobSession& session) {
            return PELJTAG_FAILED(PelJtag_tap_navigate(session, PELJTAG_PAUSE_DR, 0, 0));
        },
        [](KnobSession& session) {
            return write(session, {{"async_out_data", "1"}}) == kFailure;
        },
    };
    for (const auto& ending : endings) {
        for (const auto& fails : failingCalls) {
            // A new session for every pair, since the ending may have destroyed the one before.
            KnobSession session;
            session.lock();
            // Without its connection the session can't exchange anything, which makes the calls
            // below fail and report.
            session.disconnect();
            BoardSession::onMessage = ending;
            EXPECT_TRUE(fails(session));
            // Reset before the session is destroyed, so that messages from its cleanup don't run
            // the ending again.
            BoardSession::onMessage = nullptr;
        }
    }
}

TEST(KnobOnTheBoard, ValuesAreHexadecimalAndFilledUp) {
    // Six outputs take one byte, or two digits, and five of them are read back. "8" becomes F8,
    // whose lower five bits are 18. Of a longer text the last two digits count: "123" is taken as
    // 23 and reads 03, and the letters of "xyz15" are not looked at.
    const struct {
        const char* value;
        const char* input;
    } cases[] = {{"7", "07"}, {"8", "18"}, {"f", "1F"}, {"0A", "0A"}, {"123", "03"}, {"xyz15", "15"}};
    KnobSession session;
    for (const auto& test : cases) {
        EXPECT_EQ(write(session, {{"async_out_data", test.value}}), 0);
        EXPECT_EQ(read(session)["async_in_data"], test.input);
    }
}

TEST(KnobOnTheBoard, TheLastOfSeveralNamesForABitCounts) {
    KnobSession session;
    for (const char* const name : {"led", "a", "lamp", "z"}) {
        EXPECT_EQ(PelKnob_defineSignal(session, &kCore, name, PELKNOB_ASYNC_OUTPUT, 0), 0);
        // Writes are applied in the order of their names, so "a" comes before the port's own name
        // while "led", "lamp" and "z" come after it.
        const bool isLast = std::string(name) > "async_out_data";
        for (const char* const level : {"0", "1"}) {
            // The port gets the opposite level for bit 0, so the reading tells which of the two
            // names won. For "a" with level 1 the port's 00 comes later, and the input stays low.
            EXPECT_EQ(write(session, {{"async_out_data", *level == '1' ? "00" : "3F"}, {name, level}}), 0);
            const bool isHigh = std::stoul(read(session)["async_in_data"], nullptr, 16) % 2 != 0;
            EXPECT_EQ(isHigh, isLast == (*level == '1')) << name;
        }
    }
}

TEST(KnobOnTheBoard, RefusedWritesChangeNothing) {
    // "0x1" has enough digits, so its last two, "x1", are refused and the whole text is reported.
    // A short text is reported by its first digit: the train needs far more than the two digits of
    // "g1". In the row with "led" the first value is good, yet it isn't sent either.
    const struct {
        Values values;
        const char* message;
    } cases[] = {
        {{{"async_out_data", "0x1"}}, "Invalid Hex String: 0x1"},
        {{{"async_out_data", "g"}}, "Invalid Hex String: g"},
        {{{"async_out_data", ""}}, "Invalid Hex String: "},
        {{{"sync_out_data.pulsetrain", "g1"}}, "Invalid Hex String: g"},
        {{{"async_out_data", "3F"}, {"led.value", "1"}}, "Could not find a signal with the name: led"},
        {{{"async_in_data", "1"}}, "Could not find a signal with the name: async_in_data"},
        {{{"async_out_data.pulsetrain", "1"}},
         ".pulsetrain cannot be used with the non-synchronous output: async_out_data"},
    };
    KnobSession session;
    for (const auto& test : cases) {
        BoardSession::messages.clear();
        EXPECT_EQ(write(session, test.values), kFailure);
        EXPECT_THAT(BoardSession::messages, ElementsAre(Pair(PEL_MSG_ERROR, test.message)));
        EXPECT_THAT(session.steps(), IsEmpty());
    }
}

TEST(KnobOnTheBoard, SamplesAreWrittenAndReadOneAfterTheOther) {
    KnobSession session;
    session.lock();
    // PelKnob_initCore in KnobSession put this object into the list. The sample functions are
    // called on it directly, as member functions.
    auto& core = dynamic_cast<PelKnob_Core&>(*Pel_CoreList::getCore(session, kCore));
    // Twenty samples of one byte. Samples 0 and 2 set output 0; samples 2 and 18 set output 1.
    std::uint8_t values[20] = {1, 0, 3};
    values[18] = 2;
    const PelKnob_Core::OutputSamples train[] = {{"sync_out_data", values, sizeof values}};
    const PelKnob_Core::OutputSamples both[] = {train[0], {"async_out_data", values, 2}};
    // Both signals take their samples from the same array. Sample 0 is 1 and sample 1 is 0, sent
    // one after the other, and a synchronous output holds its level for all 16 clocks.
    core.writeValues(session, both, 2, false);
    EXPECT_THAT(session.steps(),
                ElementsAre(AllOf(HasSubstr("async_out[0]=1"), HasSubstr("sync_out[0]=1111111111111111")),
                            AllOf(HasSubstr("async_out[0]=0"), HasSubstr("sync_out[0]=0000000000000000"))));
    // The second sending holds samples 16 to 19, so sample 18 becomes its third clock. Sample 19
    // is 0 and is kept for the twelve clocks that are left.
    core.writeValues(session, train, 20, true);
    EXPECT_THAT(
        session.steps(),
        ElementsAre("device 1: virtual I/O: sync_out[0]=1010000000000000 sync_out[1]=0010000000000000",
                    "device 1: virtual I/O: sync_out[0]=0000000000000000 sync_out[1]=0010000000000000"));

    std::uint8_t levels[3] = {}, fallen[3] = {};
    const PelKnob_Core::InputSamples inputs[] = {{"async_in_data", {levels, nullptr, fallen}, 3}};
    core.readValues(session, inputs, 3);
    EXPECT_THAT(levels, ElementsAre(0, 0, 0));
    // The fall from sample 0 to sample 1 is reported by the first reading and is gone from the
    // next ones.
    EXPECT_THAT(fallen, ElementsAre(1, 0, 0));

    // Returns the text of the refusal, or "none" if the call went through, so a missing exception
    // shows up as a wrong text.
    const auto refusal = [&](auto call) {
        try {
            call();
        } catch (const std::logic_error& error) {
            return std::string(error.what());
        }
        return std::string("none");
    };
    // The size is large enough, so the check for room passes and the null pointer itself is
    // refused.
    const PelKnob_Core::OutputSamples none[] = {{"sync_out_data", nullptr, 20}};
    EXPECT_EQ(refusal([&] { core.writeValues(session, both, 2, true); }),
              "Burst mode cannot be used with the non-synchronous output: async_out_data");
    // Three samples need three bytes, but the asynchronous signal has two. Reading four samples
    // into three bytes fails the same way further down.
    EXPECT_EQ(refusal([&] { core.writeValues(session, both, 3, false); }),
              "The size of the value is not large enough for the signal: async_out_data");
    EXPECT_EQ(refusal([&] { core.writeValues(session, none, 1, false); }),
              "Invalid values for signal: sync_out_data");
    EXPECT_EQ(refusal([&] { core.readValues(session, inputs, 4); }),
              "The size of the value is not large enough for the signal: async_in_data");
    EXPECT_THAT(session.steps(), IsEmpty());
}

using Call = std::function<std::int32_t(std::uint32_t session)>;

TEST(KnobOnTheBoard, SaysWhichArgumentIsWrong) {
    // Static, so that the lambdas below can use these without capturing them.
    static std::uint8_t bits[16];
    static std::uint32_t sizes[2];
    static const char* const names[] = {"async_out_data", nullptr};
    static const std::uint32_t index = 0;
    // The mask of the synchronous port is null on purpose. With a count of 2, which fits the port,
    // the call gets past the count check and fails for the mask.
    const auto setBits = [](auto s, const std::uint8_t* async, std::uint32_t asyncBits,
                            std::uint32_t syncBits) {
        return PelKnob_setPortBits(s, &kCore, async, bits, asyncBits, bits, nullptr, syncBits);
    };
    // The counts have to be 0 or the exact width of the port: 6 is refused for five asynchronous
    // inputs and 2 for three synchronous ones.
    const auto getBits = [](auto s, std::uint32_t asyncBits, std::uint32_t syncBits) {
        return PelKnob_getPortBits(s, &kCore, bits, bits, bits, asyncBits, bits, bits, bits, bits, bits,
                                   syncBits);
    };
    const struct {
        Call call;
        const char* message;
    } cases[] = {
        {[](auto s) { return PelKnob_isKnobCore(s, &kCore, nullptr); },
         "PelKnob_isKnobCore() arg. failed:result!=0"},
        {[](auto s) { return PelKnob_getInfo(s, &kCore, nullptr); },
         "Arg. to function PelKnob_getCoreInfo() failed:coreInfo!=0"},
        {[](auto s) { return PelKnob_getCoreInfo(s, &kCore, nullptr); },
         "Arg. to function PelKnob_getCoreInfo() failed:coreInfo!=0"},
        {[](auto s) { return PelKnob_initCore(s, nullptr); }, "PelKnob arg. failed:coreRef!=0"},
        {[](auto s) { return PelKnob_defineSignal(s, &kCore, nullptr, 0, 0); },
         "PelKnob_defineSignal() arg. failed:name!=0"},
        {[](auto s) { return PelKnob_defineBus(s, &kCore, nullptr, 0, &index, 0); },
         "PelKnob_defineBus() arg. failed:name!=0"},
        {[](auto s) { return PelKnob_defineBus(s, &kCore, "bus", 0, nullptr, 1); },
         "PelKnob_defineBus() arg. failed:bitIndexArray!=0"},
        {[](auto s) { return PelKnob_defineBus(s, &kCore, "bus", 0, &index, 0); },
         "PelKnob_defineBus() arg. failed:arrayLen!=0"},
        {[](auto s) { return PelKnob_undefineName(s, &kCore, nullptr, 0); },
         "PelKnob_undefineName() arg. failed:name!=0"},
        {[](auto s) { return PelKnob_writeValues(s, &kCore, nullptr); },
         "PelKnob_writeValues() arg. failed:outputHashMap!=0"},
        {[](auto s) { return PelKnob_readValues(s, &kCore, nullptr); },
         "PelKnob_readValues() arg. failed:inputHashMap!=0"},
        {[](auto s) { return PelKnob_getSignalSizes(s, &kCore, nullptr, sizes, 1, 1); },
         "PelKnob_getSignalSizes() arg. failed:nameArray!=0"},
        {[](auto s) { return PelKnob_getSignalSizes(s, &kCore, names, nullptr, 1, 1); },
         "PelKnob_getSignalSizes() arg. failed:sizeArray!=0"},
        {[](auto s) { return PelKnob_getSignalSizes(s, &kCore, names, sizes, 0, 1); },
         "PelKnob_getSignalSizes() arg. failed:arrayLen!=0"},
        {[](auto s) { return PelKnob_getSignalSizes(s, &kCore, names, sizes, 2, 1); },
         "PelKnob_getSignalSizes() arg. failed:nameArray[i]!=0"},
        {[](auto s) { return PelKnob_getSignalSizes(s, &kCore, names, sizes, 1, 0); },
         "Could not find a signal with the name: async_out_data"},
        {[&](auto s) { return setBits(s, bits, 5, 0); },
         "PelKnob_setPortBits() arg. failed:(asyncOutDataBitCount == "
         "core->getCorePhysicalSignalCount(Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_OUTPUT)) || "
         "(asyncOutDataBitCount == 0)"},
        {[&](auto s) { return setBits(s, bits, 0, 1); },
         "PelKnob_setPortBits() arg. failed:(syncOutDataBitCount == "
         "core->getCorePhysicalSignalCount(Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_OUTPUT)) || "
         "(syncOutDataBitCount == 0)"},
        {[&](auto s) { return setBits(s, nullptr, 6, 0); },
         "PelKnob_setPortBits() arg. failed:asyncOutData!=0 && asyncOutEnableMask!=0"},
        {[&](auto s) { return setBits(s, bits, 0, 2); },
         "PelKnob_setPortBits() arg. failed:syncOutData!=0 && syncOutEnableMask!=0"},
        {[&](auto s) { return getBits(s, 6, 0); },
         "PelKnob_getPortBits() arg. failed:(asyncInDataBitCount == "
         "core->getCorePhysicalSignalCount(Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_INPUT)) || "
         "(asyncInDataBitCount == 0)"},
        {[&](auto s) { return getBits(s, 0, 2); },
         "PelKnob_getPortBits() arg. failed:(syncInDataBitCount == "
         "core->getCorePhysicalSignalCount(Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_INPUT)) || "
         "(syncInDataBitCount == 0)"},
    };
    KnobSession session;
    for (const auto& test : cases) {
        BoardSession::messages.clear();
        EXPECT_EQ(test.call(session), kFailure);
        // The comparison is exact and covers the condition quoted in the message, so rewording
        // such a condition in the library changes what is expected here.
        EXPECT_THAT(BoardSession::messages, ElementsAre(Pair(PEL_MSG_ERROR, test.message)));
    }
}

TEST(KnobOnTheBoard, ServesSessionsOnManyThreads) {
    std::vector<std::unique_ptr<KnobSession>> sessions;
    // The sessions are set up one after the other on this thread; the threads share the library
    // but have a session each.
    for (int i = 0; i < 3; ++i) sessions.push_back(std::make_unique<KnobSession>());
    // Declared after the sessions and so destroyed first. A std::jthread joins in its destructor,
    // which keeps the sessions alive until the threads are done.
    std::vector<std::jthread> threads;
    for (const auto& session : sessions) {
        threads.emplace_back([&session = *session] {
            for (int round = 0; round < 20; ++round) {
                // The two values are opposites in the five bits that are read back, 01010 and
                // 10101, so a level left from the round before, or taken from a session in another
                // round, would be noticed.
                const std::string value = round % 2 == 0 ? "0A" : "15";
                EXPECT_EQ(PelKnob_initCore(session, &kCore), 0);
                EXPECT_EQ(write(session, {{"async_out_data", value}}), 0);
                EXPECT_EQ(read(session)["async_in_data"], value);
                EXPECT_EQ(PelKnob_terminateCore(session, &kCore), 0);
            }
        });
    }
}

}  // namespace
