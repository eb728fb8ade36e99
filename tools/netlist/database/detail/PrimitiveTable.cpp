/*
 * Describes the pins of each primitive type as a constant table. Groups of pins are put together
 * into lists, the lists into shapes, and shapeOf() picks a shape by using the type as an index. A
 * shape's pin count follows from its list: single groups count once, rows count once for each unit
 * of width.
 */
#include "tools/netlist/database/detail/PrimitiveTable.h"

namespace netlist {
namespace {

constexpr bool kRow = true;
constexpr PinGroup kIn{"IN", RN_KIND_IN, RN_PIN_IN};
constexpr PinGroup kOut{"OUT", RN_KIND_OUT, RN_PIN_OUT};
constexpr PinGroup kClock{"CLK", RN_KIND_CLK, RN_PIN_IN};
constexpr PinGroup kEnable{"CE", RN_KIND_CE, RN_PIN_IN};
constexpr PinGroup kSet{"SET", RN_KIND_SET, RN_PIN_IN};
constexpr PinGroup kReset{"RST", RN_KIND_RST, RN_PIN_IN};
// Has the same kind as kEnable, and groupOf() returns the first match, so a list with both would
// hide the later one from a search by kind.
constexpr PinGroup kWriteEnable{"WE", RN_KIND_CE, RN_PIN_IN};
constexpr PinGroup kAddress{"ADR", RN_KIND_ADR, RN_PIN_IN, kRow};

constexpr PinGroup kBuffer[] = {kIn, kOut};
// The input is a row here, unlike kIn. Width 3 gives IN0, IN1, IN2 and OUT, 4 pins in all.
constexpr PinGroup kGate[] = {{"IN", RN_KIND_IN, RN_PIN_IN, kRow}, kOut};
constexpr PinGroup kThreeState[] = {kIn, {"OUT", RN_KIND_OUT, RN_PIN_TRI}, {"CTL", RN_KIND_CTL, RN_PIN_IN}};
constexpr PinGroup kFlipFlop[] = {kIn, kClock, kEnable, kSet, kReset, kOut};
constexpr PinGroup kLatch[] = {kIn, kClock, kSet, kReset, {"GE", RN_KIND_CE, RN_PIN_IN}, kOut};
constexpr PinGroup kPad[] = {{"PAD", RN_KIND_PAD, RN_PIN_NOTYPE}};
constexpr PinGroup kConstant[] = {kOut};
constexpr PinGroup kPull[] = {{"OUT", RN_KIND_OUT, RN_PIN_NOTYPE}};
// Without a clock of its own, it is clocked by its write enable.
constexpr PinGroup kRam[] = {kAddress, kIn, {"WE", RN_KIND_CLK, RN_PIN_IN}, kOut};
constexpr PinGroup kRom[] = {kAddress, kOut};
constexpr PinGroup kClockedRam[] = {kAddress, kIn, kClock, kWriteEnable, kOut};
// Two rows and four single pins, so width 4 makes 2 * 4 + 4 = 12 pins.
constexpr PinGroup kDualPortRam[] = {{"RADR", RN_KIND_RADR, RN_PIN_IN, kRow},
                                     {"WADR", RN_KIND_WADR, RN_PIN_IN, kRow},
                                     kIn,
                                     kClock,
                                     kWriteEnable,
                                     kOut};
// Has no row, so it comes to 4 pins at any width.
constexpr PinGroup kMultiplexer[] = {
    {"INA", RN_KIND_INA, RN_PIN_IN}, {"INB", RN_KIND_INB, RN_PIN_IN}, {"SEL", RN_KIND_SEL, RN_PIN_IN}, kOut};
constexpr PinGroup kSynchronousFlipFlop[] = {
    kIn, kClock, kEnable, kSet, kReset, {"SSET", RN_KIND_SSET, RN_PIN_IN}, {"SRST", RN_KIND_SRST, RN_PIN_IN},
    kOut};

constexpr bool kByWords = true;

// In the order of RN_PRIMITIVE_TYPE.
constexpr PrimitiveShape kShapes[] = {
    {"BUF", "D_BUF", kBuffer},
    {"CKBUF", "D_CKBUF", kBuffer},
    {"AND", "D_AND", kGate},
    {"OR", "D_OR", kGate},
    {"XOR", "D_XOR", kGate},
    {"TRI", "D_TRI", kThreeState},
    {"FF", "D_FF", kFlipFlop},
    {"LATCH", "D_LATCH", kLatch},
    {"PAD", "D_PAD", kPad},
    {"ONE", "D_ONE", kConstant},
    {"ZERO", "D_ZERO", kConstant},
    {"PULLUP", "D_PU", kPull},
    {"PULLDOWN", "D_PD", kPull},
    {"RAM", "D_RAM", kRam, kByWords},
    {"ROM", "D_LUT", kRom},
    {"RAMS", "D_RAMS", kClockedRam, kByWords},
    {"RAMD", "D_RAMD", kDualPortRam, kByWords},
    {"MUX", "D_MUX2", kMultiplexer},
    {"SFF", "D_SFF", kSynchronousFlipFlop},
};
// Catches a type added after the last one or a missing row, but not two rows that have changed
// places, as only the number is compared.
static_assert(std::size(kShapes) == RN_PRIM_SFF + 1);

}  // namespace

const PrimitiveShape* shapeOf(RN_PRIMITIVE_TYPE type) {
    // The shapes are static, so the pointer stays valid and callers needn't free it.
    return type < std::size(kShapes) ? &kShapes[type] : nullptr;
}

}  // namespace netlist
