#pragma once

#include <utility>
#include <vector>

#include "tools/netlist/database/RN_ENVIRONMENT.h"
#include "tools/netlist/database/detail/FileFormat.h"
#include "tools/netlist/database/files/detail/References.h"
#include "tools/netlist/database/objects/RN_OBJECT.h"

namespace netlist {

// The name and the properties of an object that is yet to be made.
struct ObjectRecord {
    Name name;
    std::vector<std::pair<Name, RN_PROPERTY::Value>> properties;
};

// Reads one netlist file of any minor version. Whatever it throws, nothing of the file is left but unused
// names in the cache.
class FileReader {
public:
    FileReader(RN_ENVIRONMENT& environment, Port::Stream& file) : environment_(environment), input_(file) {}

    // One of these.
    RN_FILE_TYPE readHeader();
    Owned<RN_DESIGN> readDesign(bool topOnly);
    Owned<RN_LIBRARY> readLibrary();

    // For the records of a hierarchy.
    FileInput& input() { return input_; }
    References& references() { return references_; }
    bool isBefore(MinorVersion version) const { return environment_.get_read_minorver() < version; }
    ObjectRecord readObject(bool hasName = true);
    static void giveProperties(RN_OBJECT& object, const ObjectRecord& record);

private:
    Name readText();
    Name readName() { return references_.find<Name>(input_.u32()); }
    void readNames();
    RN_PROPERTY::Value readValue(std::uint8_t type);
    RN_PROP_TIMING_DATA readTiming();
    RN_PROP_PINREF_DATA readPinReference();
    Owned<RN_DESIGN> readDesignObject();

    RN_ENVIRONMENT& environment_;
    FileInput input_;
    References references_{input_};
};

}  // namespace netlist
