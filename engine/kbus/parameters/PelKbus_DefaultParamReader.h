#pragma once

#include <cstdint>
#include <iosfwd>
#include <string>

#include "engine/kbus/parameters/PelKbus_ParamAction.h"
#include "platform/Export.h"

namespace PelRT {

// Parameter files: the choice parameters of one type of slave. Behind its header the file has a line for each
// choice, those of one parameter following each other:
//     parameter, index of the choice from 0 on, name of the choice, REGISTER=bits, REGISTER=bits …
// Both functions throw std::logic_error when the file can't be read, and Pel_AbortException at a bad line.
// Either way the session has been told.
class DORVEL_API PelKbus_DefaultParamReader {
public:
    PelKbus_DefaultParamReader() = delete;

    // Adds the parameters whose names the map doesn't have yet. A session reads a file once, and all its
    // slaves share the actions.
    static void addToHashMap(std::uint32_t session, const std::string& fileName, ActionMap& actions);

    // Prints what counts in a parameter file, as a parameter file.
    static void readAndPrint(const std::string& fileName, std::ostream& out);
};

}  // namespace PelRT
