#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <tuple>
#include <vector>

#include "engine/api/PelCore.h"
#include "engine/container/StringContainers.h"
#include "platform/Export.h"
#include "tcl/bindings/jtag/runtime/Invocation.h"
#include "tcl/bindings/jtag/runtime/Values.h"

// The kinds of parameters that the tables of several packages name. Those that end in "Out" bring results.
namespace bindings {

// A kind stands for one parameter of an engine function, or for a few that belong together, during one call.
// It replaces what it needs of these members, and adds `values()`: the tuple that the function is given.
struct DORVEL_API Parameter {
    static constexpr int kWords = 0;
    static constexpr int kOptionalWords = 0;

    void read(Invocation&) {}  // before the call
    void give(Invocation&) {}  // after its success
};

// One word, read by one of the functions of Pel_TclArgs.
template <class Value, Value (PelRT::Pel_TclArgs::*kRead)(int) const>
struct Word : Parameter {
    static constexpr int kWords = 1;
    Value value{};

    void read(Invocation& call) {
        const PelRT::Pel_TclArgs& reader = call;
        value = (reader.*kRead)(call.next());
    }
    auto values() const { return std::tuple(value); }
};
using Session = Word<std::uint32_t, &Invocation::getSessionHandleArg>;
using Number = Word<std::uint32_t, &Invocation::getUIntArg>;
using HexNumber = Word<std::uint32_t, &Invocation::getHexUIntArg>;
using Text = Word<char*, &Invocation::getCStrArg>;

// The name of the Tcl command that gets the progress of this call, or "0" for none.
class DORVEL_API Progress : public Parameter {
public:
    static constexpr int kWords = 1;

    Progress();
    ~Progress();
    Progress(const Progress&) = delete;
    Progress& operator=(const Progress&) = delete;

    void read(Invocation& call);
    std::tuple<PelJtagProgressFunc> values() const;

private:
    char* outerName_;  // of the command in whose callback this one runs
    Tcl_Interp* outerInterp_;
    bool isOuterFailureTold_;
    char* name_ = nullptr;
    Tcl_Interp* interp_ = nullptr;
};

// A list of three decimal numbers that says where something is.
template <class Place, const char* kUsage>
struct Reference : Parameter {
    static constexpr int kWords = 1;
    Place place{};

    void read(Invocation& call) {
        const auto numbers = call.numbers(call.next(), 3, 3, &Invocation::getUIntArg, kUsage);
        place = {numbers[0], numbers[1], numbers[2]};
    }
    auto values() const { return std::tuple(&place); }
};
inline constexpr char kCoreUsage[] = "PEL_CORE_REF [list deviceIndex userRegNumber coreIndex]";
using Core = Reference<PEL_CORE_REF, kCoreUsage>;

// The name of a Tcl array, for a parameter that is a map. An array that brings results is unset before it
// gets them.
template <bool kIsRead, bool kIsWritten>
struct TclArray : Parameter {
    static constexpr int kWords = 1;
    const char* name = nullptr;
    PelCstrHashMap texts;
    PEL_CSTR_HASH_MAP map{&texts};

    void read(Invocation& call) {
        const int word = call.next();
        name = call.getCStrArg(word);
        if (kIsRead) call.getTclArrayArg(word, &map);
    }
    auto values() { return std::tuple(&map); }
    void give(Invocation& call) {
        if (kIsWritten) Tcl_HashMap2TclArray(call.interpreter(), name, &map, true);
    }
};
using Array = TclArray<true, false>;
using ArrayOut = TclArray<false, true>;
using ArrayInOut = TclArray<true, true>;

// A number that the function stores; `kNewValue` makes the value that scripts see.
template <Tcl_Obj* (*kNewValue)(std::uint32_t), class Stored = std::uint32_t>
struct Output : Parameter {
    Stored number = 0;

    auto values() { return std::tuple(&number); }
    void give(Invocation& call) { call.addResult(kNewValue(static_cast<std::uint32_t>(number))); }
};
inline Tcl_Obj* newBoolean(std::uint32_t number) { return Tcl_NewBooleanObj(number != 0); }
using NumberOut = Output<newNumber>;
using BooleanOut = Output<newBoolean>;

// A text that the function writes into a buffer. The function gets the buffer and its size.
template <std::uint32_t kSize>
struct TextOut : Parameter {
    std::array<char, kSize> buffer{};

    auto values() { return std::tuple(buffer.data(), kSize); }
    void give(Invocation& call) { call.addResult(newTextIn(buffer.data(), kSize)); }
};

// Bits that the function writes into a buffer. A word says how many; the function gets the buffer and that
// number.
struct BitsOut : Parameter {
    static constexpr int kWords = 1;
    std::uint32_t bitCount = 0;
    PelRT::Pel_ByteBuffer bits;

    void read(Invocation& call) {
        bitCount = call.count(call.next(), kMostBits);
        bits.init(bytesFor(bitCount), 0, 0);
    }
    auto values() { return std::tuple(bits.uPtr(), bitCount); }
    void give(Invocation& call) { call.addResult(newBits(bits, bitCount)); }
};

}  // namespace bindings
