#pragma once

#include "tools/memmerge/engine/mapping/AddressMapping.h"
#include "tools/memmerge/engine/options/CmdOptions.h"

namespace memmerge {

// Writes what the options ask for of a translated mapping, in this order: the bit file, the UCF, Verilog and
// VHDL files, and a MEM file for each lane. Spaces without data are left out unless "-u" is given. An output
// for which that leaves nothing isn't written. That is a warning beside any other output, also one that isn't
// written here (a dump, the programs' MEM file, the map), and else a failure.
//
// A lane's MEM file has the name of its INIT, OUTPUT or INPUT file, so the INIT file itself is brought up to
// date when "-bx" names its folder. A lane without any gets "space_N.mem", which becomes its INPUT file.
// INIT files have the form in which loadInitFiles() reads them; in all others addresses count words. Lanes
// with different data for one file are a failure, and so is a file that the mapping has its content from and
// that would read differently afterwards.
//
// A block RAM that processors share has its INIT records once, in the first of its spaces that is written.
void writeInitOutputs(const CmdOptionsType& options, AddressMappingType& mapping);

}  // namespace memmerge
