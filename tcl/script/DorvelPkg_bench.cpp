#include <benchmark/benchmark.h>
#include <tcl.h>

#include <cstdlib>
#include <deque>

#include "tcl/script/DorvelPkg.h"
#include "tcl/script/handles/PtrHandleBase.h"
#include "tcl/script/tasks/TclCmdArgs.h"

namespace {

using namespace Script;
using Interpreter = std::unique_ptr<Tcl_Interp, void (*)(Tcl_Interp*)>;

Interpreter newInterpreter() {
    Tcl_FindExecutable(nullptr);
    return {Tcl_CreateInterp(), Tcl_DeleteInterp};
}

void callWithThreeWords(benchmark::State& state, Tcl_ObjCmdProc* command) {
    const Interpreter interp = newInterpreter();
    Tcl_CreateObjCommand(interp.get(), "command", command, nullptr, nullptr);
    const TclObject held[] = {"command", "12", "0.5", "text"};
    Tcl_Obj* const words[] = {held[0], held[1], held[2], held[3]};
    for (auto _ : state) {
        if (Tcl_EvalObjv(interp.get(), std::size(words), words, 0) != TCL_OK) state.SkipWithError("refused");
    }
}

void yardstickBareCommand(benchmark::State& state) {
    callWithThreeWords(state, [](void*, Tcl_Interp* interp, int, Tcl_Obj* const objv[]) {
        int number;
        double fraction;
        benchmark::DoNotOptimize(Tcl_GetString(objv[3]));
        return Tcl_GetIntFromObj(interp, objv[1], &number) | Tcl_GetDoubleFromObj(interp, objv[2], &fraction);
    });
}
BENCHMARK(yardstickBareCommand);

void threeTypedArguments(benchmark::State& state) {
    callWithThreeWords(state, [](void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
        static const TclTypeBuiltin integer("int32"), real("double"), string("string");
        static TclCmdArgFmtIn a("a", &integer, nullptr, nullptr, nullptr),
            b("b", &real, nullptr, nullptr, nullptr), c("c", &string, nullptr, nullptr, nullptr);
        const TclType* const types[] = {&integer, &real, &string, nullptr};
        const char* const names[] = {"a", nullptr, "b", nullptr, "c", nullptr, nullptr};
        TclCmdArgFmt* const required[] = {&a, &b, &c, nullptr};
        TclCmdArgs arguments(interp, types, names, "int32", required, required + 3);
        int number, result;
        double fraction;
        String text;
        void* const variables[] = {&number, &fraction, &text, nullptr};
        arguments.SetTclArgs(objc, objv);
        arguments.SetCppArgPtrs(&result, variables);
        arguments.SetCppArgs(false);
        return arguments.GetError() ? TCL_ERROR : TCL_OK;
    });
}
BENCHMARK(threeTypedArguments);

struct PlainHandle : PtrHandleBase {
    PlainHandle() = default;
    Handle* CreateHandle(Tcl_Interp*) const override { return new PlainHandle; }
};

void findHandleAmong(benchmark::State& state, std::size_t count) {
    const Interpreter interp = newInterpreter();
    const std::deque<PlainHandle> handles(count);
    const TclObject text = handles[count / 2].GetString();
    for (auto _ : state) benchmark::DoNotOptimize(PtrHandleBase::GetHandleFromTclObj(text));
}
void yardstickHandleAmong10(benchmark::State& state) { findHandleAmong(state, 10); }
void handleAmong100000(benchmark::State& state) { findHandleAmong(state, 100'000); }
BENCHMARK(yardstickHandleAmong10);
BENCHMARK(handleAmong100000);

// Called by a name in a variable, Tcl's own loop isn't compiled into the procedure either.
void loop(benchmark::State& state, bool hasPackage) {
    const Interpreter interp = newInterpreter();
    if (hasPackage) Dorvelpkg_Init(interp.get());
    Tcl_Eval(interp.get(),
             "set all [lrepeat 1000 1]; proc walk {all {loop foreach}} {$loop x $all {incr sum $x}}");
    for (auto _ : state) Tcl_Eval(interp.get(), "walk $all");
}
void yardstickForeachAsACommand(benchmark::State& state) { loop(state, false); }
void foreachOfThePackage(benchmark::State& state) { loop(state, true); }
BENCHMARK(yardstickForeachAsACommand);
BENCHMARK(foreachOfThePackage);

void start(benchmark::State& state, const char* command) {
    for (auto _ : state) {
        if (std::system(command) != 0) state.SkipWithError(command);
    }
}
void yardstickTclshStarts(benchmark::State& state) { start(state, "exec tclsh8.6 /dev/null"); }
void dtclshStarts(benchmark::State& state) { start(state, "exec \"$DORVEL/bin/linux64/dtclsh\" /dev/null"); }
BENCHMARK(yardstickTclshStarts)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(dtclshStarts)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
