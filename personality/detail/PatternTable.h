#pragma once

#include <memory>
#include <string>
#include <vector>

#include "foundation/portability/text/Port_Regexp.h"

// What the process has learnt about parts: which expression matches the names of which module's parts. It
// begins with the lines "expression=module" of the files "data/patternfile". For any thread.
namespace PatternTable {

struct Row {
    std::string module;
    std::shared_ptr<const Port_Regexp> expression;
};

// By the modules' names.
std::vector<Row> rows();
void learn(const Row& row);

}  // namespace PatternTable
