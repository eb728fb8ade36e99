#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/files/FileReplacement.h"
#include "tools/memmerge/engine/mapping/AddressMapping.h"

namespace memmerge {

// Fills each lane that names an INIT file. The addresses of such a file are those inside its one device.
void loadInitFiles(AddressMappingType& mapping, const std::string& startText);

// The data files that a mapping has its content from. Some may be named again as outputs.
class ReadFiles {
public:
    explicit ReadFiles(const AddressMappingType& mapping);

    bool contains(const std::string& file) const { return uses_.contains(platform::replacedFile(file)); }
    // Whether a MEM file of this text may take the file's place: it has to give the lanes that the file has
    // filled their present content and, where the file was placed by the map, the same data as the file.
    bool isReplaceable(const std::string& file, std::string text) const;

private:
    struct Uses {
        std::string dataFile = {};  // as it was opened, if the map has placed it
        std::vector<const InitFileUse*> lanes = {};
    };
    std::map<std::string, Uses> uses_;  // by replacedFile()
};

}  // namespace memmerge
