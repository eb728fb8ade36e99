// The package pelcoretcl: the debug cores behind a hub.
#include "engine/api/PelCore.h"
#include "tcl/bindings/jtag/runtime/Command.h"
#include "tcl/bindings/jtag/runtime/Parameters.h"

namespace bindings {
namespace {

using SignedBooleanOut = Output<newBoolean, std::int32_t>;

// The data of a core's command with their bit count. The result is as many bits of the core's answer, unless
// the script wants none.
struct CommandData : Parameter {
    static constexpr int kWords = 2;
    static constexpr int kOptionalWords = 1;
    std::uint32_t bitCount = 0;
    PelRT::Pel_ByteBuffer data, answer;  // an answer that isn't wanted has a null pointer

    void read(Invocation& call) {
        const int dataWord = call.next();
        bitCount = call.count(call.next(), kMostBits);
        data = call.bits(dataWord, bitCount);
        if (!call.hasOption("-write_only")) answer.init(bytesFor(bitCount), 0, 0);
    }
    auto values() { return std::tuple(data.uPtr(), answer.uPtr(), bitCount); }
    void give(Invocation& call) {
        if (answer.uPtr()) call.addResult(newBits(answer, bitCount));
    }
};

struct CoreInfoOut : Parameter {
    PEL_CORE_INFO info{};

    auto values() { return std::tuple(&info); }
    void give(Invocation& call) {
        call.addResult(newList({newNumber(info.manufacturer_id), newNumber(info.core_type),
                                newNumber(info.core_major_version), newNumber(info.core_minor_version),
                                newNumber(info.core_revision)}));
    }
};

constexpr Command kCommands[] = {
    {"::pelorin::pelcore_run_core_command handle [list deviceIndex userRegNumber coreIndex] command "
     "hexinData "
     "bitCount progressFunc (optional: -write_only)",
     call<PelCore_runCoreCommand, Session, Core, Number, CommandData, Progress>},
    {"::pelorin::pelcore_run_core_command_sequence handle hexCommandText outBitCount progressFunc",
     call<PelCore_runCoreCommandSequence, Session, Text, BitsOut, Progress>},
    {"::pelorin::pelcore_get_core_count handle deviceIndex userRegNumber",
     call<PelCore_getCoreCount, Session, Number, Number, NumberOut>},
    {"::pelorin::pelcore_get_core_status handle [list deviceIndex userRegNumber coreIndex] bitCount",
     call<PelCore_getCoreStatus, Session, Core, CoreInfoOut, BitsOut>},
    {"::pelorin::pelcore_is_cores_supported handle idcode",
     call<PelCore_isCoresSupported, Session, Text, SignedBooleanOut>},
};

}  // namespace
}  // namespace bindings

// Tcl's `load` makes the name of the function from that of the file.
extern "C" {

DORVEL_API int Pelcoretcl_Init(Tcl_Interp* interp) {
    return bindings::providePackage(interp, "pelcoretcl", bindings::kProceduresOf<bindings::kCommands>);
}
DORVEL_API int Pelcoreclienttcl_Init(Tcl_Interp* interp) { return Pelcoretcl_Init(interp); }
DORVEL_API int Pelcoredtcl_Init(Tcl_Interp* interp) { return Pelcoretcl_Init(interp); }
DORVEL_API int Pelcoreclientdtcl_Init(Tcl_Interp* interp) { return Pelcoretcl_Init(interp); }
}
