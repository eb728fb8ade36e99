// The package pelknobtcl: the virtual I/O core.
#include "engine/api/PelKnob.h"
#include "tcl/bindings/jtag/runtime/Command.h"
#include "tcl/bindings/jtag/runtime/Parameters.h"

namespace bindings {
namespace {

using PelRT::Pel_ByteBuffer;

// Data, enable mask and width of an output port. The data hold a value, in whole bytes, for each of
// `kClocks`. At the width 0 the other two words aren't looked at, and their pointers are null.
template <std::uint32_t kClocks>
struct OutputPort : Parameter {
    static constexpr int kWords = 3;
    Pel_ByteBuffer data, mask;
    std::uint32_t width = 0;

    void read(Invocation& call) {
        const int dataWord = call.next(), maskWord = call.next();
        width = call.count(call.next(), kMostNumbers);
        if (width == 0) return;
        data = call.bits(dataWord, static_cast<std::uint32_t>(8 * bytesFor(width) * kClocks));
        mask = call.bits(maskWord, width);
    }
    auto values() { return std::tuple(data.uPtr(), mask.uPtr(), width); }
};
using AsyncOutputs = OutputPort<1>;
using SyncOutputs = OutputPort<16>;

// The vectors that an input port of the given width fills, each a result. At the width 0 their pointers are
// null.
template <std::size_t kVectors>
struct InputPortOut : Parameter {
    static constexpr int kWords = 1;
    std::array<Pel_ByteBuffer, kVectors> vectors;
    std::uint32_t width = 0;

    void read(Invocation& call) {
        width = call.count(call.next(), kMostNumbers);
        if (width == 0) return;
        for (Pel_ByteBuffer& vector : vectors) vector.init(bytesFor(width), 0, 0);
    }
    auto values() {
        return std::apply([this](auto&... vector) { return std::tuple(vector.uPtr()..., width); }, vectors);
    }
    void give(Invocation& call) {
        for (Pel_ByteBuffer& vector : vectors) call.addResult(newBits(vector, width));
    }
};
using AsyncInputsOut = InputPortOut<3>;  // value, activity up and down
using SyncInputsOut = InputPortOut<5>;   // and both activities as the design's clock saw them

struct BitIndexes : Parameter {
    static constexpr int kWords = 1;
    std::vector<std::uint32_t> indexes;

    void read(Invocation& call) {
        indexes = call.numbers(call.next(), 1, Invocation::kAnyNumber, &Invocation::getUIntArg,
                               "[list bitIndexes...]");
    }
    auto values() const { return std::tuple(indexes.data(), static_cast<std::uint32_t>(indexes.size())); }
};

#define CORE "handle [list deviceIndex userRegNumber coreIndex]"

constexpr Command kCommands[] = {
    {"::pelorin::pelknob_get_core_info " CORE " coreInfoTclArray",
     call<PelKnob_getCoreInfo, Session, Core, ArrayOut>},
    {"::pelorin::pelknob_is_knob_core " CORE, call<PelKnob_isKnobCore, Session, Core, NumberOut>},
    {"::pelorin::pelknob_init_core " CORE, call<PelKnob_initCore, Session, Core>},
    {"::pelorin::pelknob_terminate_core " CORE, call<PelKnob_terminateCore, Session, Core>},
    // There is no such argument as "command".
    {"::pelorin::pelknob_set_port_bits " CORE " command hexasyncOutData hexasyncOutEnableMask "
     "asyncOutDataBitCount hexsyncOutData hexsyncOutEnableMask syncOutDataBitCount",
     call<PelKnob_setPortBits, Session, Core, AsyncOutputs, SyncOutputs>},
    {"::pelorin::pelknob_get_port_bits " CORE " asyncInDataBitCount syncInDataBitCount",
     call<PelKnob_getPortBits, Session, Core, AsyncInputsOut, SyncInputsOut>},
    {"::pelorin::pelknob_define_signal " CORE " name flags bitIndex",
     call<PelKnob_defineSignal, Session, Core, Text, Number, Number>},
    {"::pelorin::pelknob_define_bus " CORE " name flags [list bitIndexes...]",
     call<PelKnob_defineBus, Session, Core, Text, Number, BitIndexes>},
    {"::pelorin::pelknob_undefine_name " CORE " name flags",
     call<PelKnob_undefineName, Session, Core, Text, Number>},
    {"::pelorin::pelknob_write_values " CORE " outputTclArray",
     call<PelKnob_writeValues, Session, Core, Array>},
    {"::pelorin::pelknob_read_values " CORE " inputTclArray",
     call<PelKnob_readValues, Session, Core, ArrayOut>},
};

}  // namespace
}  // namespace bindings

// Tcl's `load` makes the name of the function from that of the file.
extern "C" {

DORVEL_API int Pelknobtcl_Init(Tcl_Interp* interp) {
    return bindings::providePackage(interp, "pelknobtcl", bindings::kProceduresOf<bindings::kCommands>);
}
DORVEL_API int Pelknobclienttcl_Init(Tcl_Interp* interp) { return Pelknobtcl_Init(interp); }
DORVEL_API int Pelknobdtcl_Init(Tcl_Interp* interp) { return Pelknobtcl_Init(interp); }
DORVEL_API int Pelknobclientdtcl_Init(Tcl_Interp* interp) { return Pelknobtcl_Init(interp); }
}
