#pragma once

#include <string_view>
#include <vector>

namespace hostaccess {

// The texts of those elements of a bitfile that matter here, as they stand in it; empty when they are absent.
struct BitfileDocument {
    struct Register {
        std::string_view name, offset;
    };

    std::string_view encoding = "base64";  // unless the bitfile names another
    std::string_view signature;
    std::string_view bitstreamVersion;
    std::vector<Register> registers;
    std::string_view targetClass;
    std::string_view autoRun;
    std::string_view baseAddress;
    std::string_view bitstream;
};

// Checks the whole text against the grammar, and fails with HVSCANIOGX_BAD_BITFILE at the first departure.
// What follows the root element is not looked at. The answer points into the text.
BitfileDocument parseBitfile(std::string_view text);

}  // namespace hostaccess
