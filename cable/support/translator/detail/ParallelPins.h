#pragma once

#include <string>
#include <vector>

#include "cable/support/translator/detail/Report.h"
#include "cable/support/translator/detail/SvfTokenizer.h"

namespace translator {

// The statements PIOMAP and PIO, each read from behind its keyword. They are checked, but DSVF has no records
// for them.
class ParallelPins {
public:
    void readMap(SvfTokenizer& tokens, Report& report);
    void readLevels(SvfTokenizer& tokens, Report& report) const;

private:
    std::vector<std::string> directions_;  // of the pins in their order
};

}  // namespace translator
