#pragma once

#include <span>

#include "tcl/bindings/jtag/runtime/Command.h"
#include "tcl/bindings/jtag/runtime/Parameters.h"

// The tables of the JTAG package, one for each of its commands.
namespace bindings {

using IdcodeOut = TextOut<128>;
using BypassOut = TextOut<33>;

template <const auto& kTable>
inline constexpr std::span<const Procedure> kSubcommandsOf = kProceduresOf<kTable, 2>;

std::span<const Procedure> sessionSubcommands();
std::span<const Procedure> targetSubcommands();
std::span<const Procedure> tapSubcommands();
std::span<const Procedure> fileSubcommands();
std::span<const Procedure> databaseSubcommands();

}  // namespace bindings
