#include "engine/fpga/detail/Pel_ConfigData.h"

#include <cstdlib>

#include "engine/fpga/detail/Pel_StreamSummary.h"
#include "engine/fpga/stream/ConfigFiles.h"
#include "engine/util/Pel_NumberUtil.h"
#include "engine/util/Pel_Util.h"

namespace PelRT {
namespace {

// A record at a high address makes the image of a PROM as large as it likes.
std::uint64_t mostImageBytes() {
    constexpr std::uint64_t kMostMegabytes = 512;
    const char* const megabytes = std::getenv("DOR_CONFIG_IMAGE_LIMIT");
    return (megabytes ? Pel_NumberUtil::decStr2ULL(megabytes) : kMostMegabytes) << 20;
}

// What one shift of the engine carries, less some room for added packets and for the other devices.
constexpr std::size_t kMostBytes = (std::size_t{1} << 29) - 1024;

struct Format {
    std::string_view name;
    Pel_ByteBuffer (*read)(std::span<const std::uint8_t> file);
};

constexpr Format kFormats[] = {
    {"bit", readBitFile},
    {"mcs", [](std::span<const std::uint8_t> file) { return readMcsFile(file, mostImageBytes()); }},
    {"rbt", readRbtFile},
};

Pel_ByteBuffer read(std::span<const std::uint8_t> file, std::string_view name) {
    for (const Format& format : kFormats) {
        if (Pel_Util::stricmp(format.name, name) == 0) return format.read(file);
    }
    throw ConfigFileError("Error: Pel_ConfigData::Convert() - bad configuration format type name");
}

}  // namespace

Pel_ConfigData Pel_ConfigData::convert(std::span<const std::uint8_t> file, std::string_view format,
                                       const FpgaDevice& device) {
    const std::uint32_t algorithmId = device.algorithmId();
    try {
        Pel_ByteBuffer stream = read(file, format);
        if (stream.getSize() > kMostBytes) throw ConfigFileError("Bad configuration data.");
        const Pel_StreamSummary summary({stream.uPtr(), stream.getSize()}, algorithmId);
        if (!summary.fitsDevice(device.session(), device.idcode())) {
            throw ConfigFileError(algorithmId == 1 && summary.isCompressed()
                                      ? "Compressed configuration stream is not supported for target device."
                                      : "Wrong configuration stream for device");
        }
        return {std::move(stream), summary.readbackAllowed(), summary.writeAllowed()};
    } catch (const ConfigFileError& error) {
        device.fail(error.what());
    }
}

}  // namespace PelRT
