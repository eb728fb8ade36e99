#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "tools/bitstream/prom/BS_PROM.h"

class BS_TESSEL;

namespace bitimage {

constexpr std::int64_t kKilobyte = 1024;

// A PROM that the user has given by its size or its name.
struct Prom {
    std::int64_t size;
    std::string name = {};  // only of one that can configure serially
};

// What a command line asks of the PROM generator, apart from the images.
struct Request {
    BS_PROMFORMAT format = BS_PROM_MCS;
    const char* controlFile = nullptr;
    std::vector<std::string> outputNames;
    std::vector<Prom> proms;
    bool namesSerialProm = false;
    bool namesDqf128x = false;

    bool reversesBits = true;
    bool spi = false;
    BS_DATAWIDTH dataWidth = BS_WIDTH_8;    // of a PROM
    BS_DATAWIDTH configWidth = BS_WIDTH_8;  // of the FPGA's port
    std::uint8_t fill = 0xFF;
    bool fillsToEnd = false;
    bool checksums = false;
    bool overwrites = false;

    BS_CHAINTYPE chainType = BS_CHAIN_PLAIN;
    bool chainsTheOldWay = false;
    bool disablesLengthCount = false;
    bool usesBitCounter = true;

    bool hasVersions = false;
    std::optional<int> defaultVersion;
    bool compresses = false;
    std::optional<int> compressedVersion;  // without one, all

    std::string commandLine;
    std::map<std::string, std::string> generalOptions;

    bool compressesRevision(int revision) const {
        return compresses && compressedVersion.value_or(revision) == revision;
    }
};

// Nothing after error messages. General options are set in the generator, not in the request.
std::optional<Request> readRequest(const UT_CMDARGS& args, BS_TESSEL& generator);

// Those of a switch from the one with this index on.
std::vector<std::string> argumentsOf(const UT_CMDSWINFO& given, int first = 0);

}  // namespace bitimage
