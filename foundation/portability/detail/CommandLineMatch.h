#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "foundation/portability/detail/UsageTemplate.h"

namespace Port {

// What a form of the template makes of a command line.
struct CommandLineMatch {
    std::wstring problem;  // empty when the command line fits
    int understood = 0;    // how many words were until then
    std::vector<UT_CMDSWINFO> switches;
    std::vector<UT_CMDARGINFO> arguments;
};

CommandLineMatch matchCommandLine(const std::vector<std::string>& words, const UsageForm& form);

}  // namespace Port
