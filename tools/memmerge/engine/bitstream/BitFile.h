#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "tools/memmerge/engine/files/Files.h"
#include "tools/memmerge/engine/mapping/AddressMapping.h"
#include "tools/memmerge/engine/options/CmdOptions.h"

// Bit files: a header, in the tagged form or the older one, and configuration data. Names without an
// extension get "bit".
namespace memmerge {

struct BitHeaderType {
    std::string design, part;
    std::string stamp;            // date and time
    std::size_t size = 0;         // of the header itself
    std::uint32_t byteCount = 0;  // of the data
};

struct BitFile {
    InputFile file;
    BitHeaderType header;
    const DeviceTableType* device;

    std::span<std::uint8_t> data() { return file.bytes().subspan(header.size, header.byteCount); }
};

// Fails for a file that is cut short or for a part that isn't known.
BitFile openBitFile(const std::string& name);

// Of a whole bit file in memory what stands behind its header, which has to name this device. Bytes without a
// header are all data.
std::span<std::uint8_t> configurationData(std::span<std::uint8_t> image, const DeviceTableType& device);

// See rewriteBitImage. Without an output name "_rp" is added to that of the input. The output, which may be
// the input, is replaced only by a whole new file.
void rewriteBitFile(const std::string& inputName, const std::string& outputName,
                    const AddressMappingType& mapping, ProgressFunction progress);

// The header, then dumpBitImage.
void dumpBitFile(const std::string& name, TextOutput& output, std::uint32_t flags,
                 const AddressMappingType* mapping);

}  // namespace memmerge
