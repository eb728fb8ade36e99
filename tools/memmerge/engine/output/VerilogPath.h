#pragma once

#include <string>

namespace memmerge {

// An instance's path as a Verilog source names it: "top/my-ram[3]" becomes "top.\my-ram [3]". Only names that
// the language couldn't read otherwise are escaped.
std::string verilogPath(const std::string& path);

}  // namespace memmerge
