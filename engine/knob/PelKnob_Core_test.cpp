/*
 * Checks what a PelKnob_Core does without a board: decoding its status word, keeping names for
 * bits of its ports and refusing bad arguments. The fixture builds a core from a hand-made status
 * word, whose widths decide which ports and ready-made names it has. No session stands behind
 * these cores, so an attempted exchange shows up as a Pel_AbortException. The last test looks at
 * the display properties of a single signal.
 */
#include "engine/knob/PelKnob_Core.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string_view>

#include "engine/util/Pel_Exception.h"

// What needs no core to answer.
namespace {

using namespace PelRT;

TEST(KnobStatus, HasAnotherLayoutInEachAge) {
    const struct {
        std::uint32_t version;
        std::string_view status;  // behind the revision
        std::array<std::uint32_t, 7> fields;
    } cases[] = {
        {0x61, {"\x01\x02\x03\x04", 4}, {0, 0, 0, 1, 2, 3, 4}},
        {0x62, {"\x01\0\x02\0\x03\0\x04\x10", 8}, {0, 0, 0, 1, 2, 3, 0x1004}},
        {0x9F, {"\x01\0\x02\0\x03\0\x04\x10", 8}, {0, 0, 0, 1, 2, 3, 0x1004}},
        {0xA0, {"\x1C\x20\x56\x00\x30\x00\x60\x00\x20\x01", 10}, {12, 1, 0x62, 5, 3, 6, 0x12}},
        {0xFF, {"\x1C\x20\x56\x00\x30\x00\x60\x00\x20\x01", 10}, {12, 1, 0x62, 5, 3, 6, 0x12}},
    };
    for (const auto& test : cases) {
        Pel_ByteBuffer status(20, 0, 0);
        // The fields start behind five bytes. At 0x61 a count is one byte; at 0x62 and 0x9F it is
        // two, low byte first, so 04 10 gives 0x1004. From 0xA0 on the counts begin at bit 20,
        // after major, minor and alpha: 56 00 shifted right by 4 gives 5, and 20 01 gives 0x12.
        test.status.copy(status.ptr() + 5, test.status.size());
        const PELKNOB_CORE_INFO info =
            PelKnob_Core::getKnobCoreStatus({1, 9, test.version >> 4, test.version & 0xF, 0}, status);
        EXPECT_EQ((std::array{info.cg_major_version, info.cg_minor_version, info.cg_minor_version_alpha,
                              info.async_input_count, info.sync_input_count, info.async_output_count,
                              info.sync_output_count}),
                  test.fields);
    }
}

// A core whose four ports are so wide: asynchronous and synchronous inputs, then outputs.
class KnobCore : public testing::Test {
protected:
    // Version 1.0 lies below 0x62, so a width takes one byte here; 72 is the length of the nine
    // bytes in bits.
    static std::unique_ptr<PelKnob_Core> make(std::array<std::uint8_t, 4> widths) {
        std::array<std::uint8_t, 9> status{};
        std::ranges::copy(widths, status.begin() + 5);
        auto core = std::make_unique<PelKnob_Core>(PEL_CORE_REF{0, 1, 0}, PEL_CORE_INFO{1, 9, 1, 0, 0},
                                                   status.data(), 72);
        EXPECT_TRUE(core->initFromStatusWord(0));
        return core;
    }
};

// One name may stand for an input and an output at once, and the flag of getSignalSize picks the
// output when true. A bit may occur twice in a signal, as 0 does here, and still counts towards
// its size of 3.
TEST_F(KnobCore, NamesStandForBitsOfAPort) {
    const auto core = make({3, 0, 4, 0});
    core->defineSignal("clk", PELKNOB_ASYNC_INPUT, {2});
    core->defineSignal("clk", PELKNOB_ASYNC_OUTPUT, {3, 0, 0});
    EXPECT_EQ(core->getSignalSize("CLK", false), 1u);
    EXPECT_EQ(core->getSignalSize("CLK", true), 3u);
    EXPECT_EQ(core->getSignalSize("async_out_data", true), 4u);
    core->undefineSignal("async_out_data", 7);

    constexpr char kTaken[] =
        ", is already used by another signal and will not be re-defined. Note: Signal names are "
        "case-insensitive";
    constexpr char kUnknown[] = ", has not been defined. Note: Signal names are case-insensitive";
    constexpr char kBadIndex[] =
        "This signal cannot be defined because an index is greater than the number of this signal type.";
    // The first rows fix the order of the checks: name, size, type, index. With four asynchronous
    // outputs index 4 is the first one too high; without synchronous outputs even 0 is.
    const struct {
        std::function<void()> call;
        std::string message;
    } cases[] = {
        {[&] { core->defineSignal("", 9, {}); }, "Invalid signal name."},
        {[&] { core->defineSignal("a", 9, {}); }, "This signal cannot be defined with a size of 0."},
        {[&] { core->defineSignal("a", 4, {0}); },
         "This signal cannot be defined because the type is unknown."},
        {[&] {
             core->defineSignal("a", PELKNOB_ASYNC_OUTPUT, {0, 4});
         },
         kBadIndex},
        {[&] { core->defineSignal("a", PELKNOB_SYNC_OUTPUT, {0}); }, kBadIndex},
        {[&] { core->defineSignal("Clk", PELKNOB_ASYNC_INPUT, {0}); }, std::string("The name, Clk") + kTaken},
        {[&] { core->undefineSignal("", 0); }, "Invalid signal name."},
        {[&] { core->undefineSignal("a", 0); }, std::string("The name, a") + kUnknown},
        {[&] { core->undefineSignal("async_out_data", 0); },
         std::string("The name, async_out_data") + kUnknown},
        {[&] { core->getSignalSize("sync_out_data", true); },
         "Could not find a signal with the name: sync_out_data"},
    };
    for (const auto& test : cases) {
        EXPECT_THAT(test.call, testing::ThrowsMessage<std::logic_error>(test.message));
    }
}

// There is no session, so whatever is shifted fails.
TEST_F(KnobCore, WithoutPortsShiftsNothing) {
    // The map stays empty, yet writing to a core with outputs still shifts. Only a missing port
    // spares the exchange.
    PelKnob_Core::Texts values;
    const auto inputsOnly = make({1, 0, 0, 0}), outputsOnly = make({0, 0, 0, 1});
    EXPECT_NO_THROW(inputsOnly->writeValues(0, values));
    EXPECT_THROW(inputsOnly->readValues(0, values), Pel_AbortException);
    EXPECT_NO_THROW(outputsOnly->readValues(0, values));
    EXPECT_THROW(outputsOnly->writeValues(0, values), Pel_AbortException);
}

TEST(KnobSignal, BringsTextsForItsDisplay) {
    const PelKnob_Signal led(Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_OUTPUT, 0, 3, "led");
    EXPECT_EQ(led.getProperty("format"), "led:%b %a'");
    EXPECT_EQ(led.getProperty("high_value"), "1");
}

}  // namespace
