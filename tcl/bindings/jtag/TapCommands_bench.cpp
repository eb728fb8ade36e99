#include <benchmark/benchmark.h>

#include <string>

#include "tcl/bindings/jtag/runtime/Values.h"
#include "tcl/bindings/jtag/testing/Interpreter.h"

// What it costs to shift from a script, on a plug-in that does nothing.
namespace {

// Runs a script that Tcl has compiled once, as it does the body of a loop.
void repeat(benchmark::State& state, const std::string& preparation, const char* text) {
    RecordedSession tcl;
    tcl.cable.isRecording = false;
    tcl(preparation);
    const bindings::HeldValue script = bindings::hold(bindings::newText(text));
    for (auto _ : state) {
        if (Tcl_EvalObjEx(tcl, script.get(), 0) == TCL_OK) continue;
        state.SkipWithError(Tcl_GetStringResult(tcl));
        break;
    }
}

void yardstickEmptyProcedure(benchmark::State& state) {
    repeat(state, "proc empty {subcommand session device mode exit progress bitCount tdi} {}",
           "empty shift_device_dr $s 0 3 1 0 32 12345678");
}
BENCHMARK(yardstickEmptyProcedure);

void shift32Bits(benchmark::State& state) {
    repeat(state, "", "peljtag_tap shift_device_dr $s 0 3 1 0 32 12345678");
}
BENCHMARK(shift32Bits);

std::string longVector(const benchmark::State& state) {
    return "set bitCount " + std::to_string(state.range(0)) +
           "; set digits [string repeat 0123456789ABCDEF [expr {$bitCount / 64}]]";
}

void yardstickDecodeAndEncode(benchmark::State& state) {
    repeat(state, longVector(state), "binary encode hex [binary decode hex $digits]");
}
BENCHMARK(yardstickDecodeAndEncode)->Arg(1 << 20)->Arg(8 << 20)->Unit(benchmark::kMillisecond);

void shiftLongVector(benchmark::State& state) {
    repeat(state, longVector(state), "peljtag_tap shift_chain_dr $s 3 1 0 $bitCount $digits");
}
BENCHMARK(shiftLongVector)->Arg(1 << 20)->Arg(8 << 20)->Unit(benchmark::kMillisecond);

}  // namespace
