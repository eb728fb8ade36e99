#pragma once

#include <tcl.h>

#include <array>
#include <cstddef>
#include <span>
#include <string_view>
#include <tuple>
#include <utility>

#include "platform/Export.h"
#include "tcl/bindings/jtag/runtime/Invocation.h"
#include "tcl/bindings/jtag/runtime/Status.h"

// A package is a table with a row for each command: its usage text, which begins with its name, the function
// of the engine, and the kinds of that function's parameters (Parameters.h) in their order.
//
//     {"::pelorin::pelfpga_get_usercode handle deviceIndex",
//      call<PelFpga_getUsercode, Session, Number, NumberOut>},
namespace bindings {

// What a command does.
struct Action {
    int requiredWords;
    int optionalWords;
    void (*run)(Invocation& invocation);
};

struct Command {
    const char* usage;
    Action action;
    std::string_view subcommand = {};  // only where the usage text calls it otherwise
};

template <auto kFunction, class... Kinds>
void callWith(Invocation& invocation) {
    const auto steps = [&](Kinds&... parameters) {
        (parameters.read(invocation), ...);
        const auto status = std::apply(kFunction, std::tuple_cat(parameters.values()...));
        checkPelStatus(static_cast<unsigned int>(status));
        (parameters.give(invocation), ...);
    };
    std::tuple<Kinds...> parameters;
    std::apply(steps, parameters);
}

// Reads all words, calls the function and, unless that fails, gives the results.
template <auto kFunction, class... Kinds>
inline constexpr Action call{(Kinds::kWords + ...), (Kinds::kOptionalWords + ...),
                             &callWith<kFunction, Kinds...>};

// Makes a Tcl error of the exception that is being handled, and answers TCL_ERROR.
DORVEL_API int reportException(Tcl_Interp* interp);

// Runs a command whose name takes `nameWords` words, and answers TCL_OK or TCL_ERROR.
DORVEL_API int run(const Command& command, int nameWords, Tcl_Interp* interp, int objc,
                   Tcl_Obj* const objv[]);

// A row of a table with the procedure that Tcl calls for it, which needs no client data.
struct Procedure {
    const Command* command;
    Tcl_ObjCmdProc* function;
};

template <const auto& kTable, int kNameWords, std::size_t kRow>
int runRow(ClientData, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    return run(kTable[kRow], kNameWords, interp, objc, objv);
}

template <const auto& kTable, int kNameWords, std::size_t... kRows>
constexpr auto proceduresOfRows(std::index_sequence<kRows...>) {
    return std::array{Procedure{&kTable[kRows], &runRow<kTable, kNameWords, kRows>}...};
}

template <const auto& kTable, int kNameWords = 1>
inline constexpr auto kProceduresOf =
    proceduresOfRows<kTable, kNameWords>(std::make_index_sequence<std::size(kTable)>());

// "Pel Tcl 12.1 - " with the date and time of the build.
DORVEL_API const char* packageVersion();

// Creates the commands and provides the package. Answers TCL_OK.
DORVEL_API int providePackage(Tcl_Interp* interp, const char* name, std::span<const Procedure> commands);

}  // namespace bindings
