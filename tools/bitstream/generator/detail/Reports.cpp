#include "tools/bitstream/generator/detail/Reports.h"

#include <algorithm>
#include <utility>

#include "foundation/portability/Release.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portstd/Port_Printf.h"
#include "tools/bitstream/detail/Texts.h"
#include "utilities/text/UT_TIMESTAMP.h"

namespace bitimage {
namespace {

using Port::formatted;

constexpr char kReleaseNotice[] = "A tool of the Dorvel configuration and debug system.";

// Behind the mark that begins a comment in the file.
std::string heading(const char* mark) {
    return formatted("%sTESSEL: Dorvel Prom Generator %s\n%s%s\n\n", mark, DORVEL_RELEASE, mark,
                     kReleaseNotice);
}

// Short data may leave nothing for some of the PROMs that stand side by side.
std::vector<const BS_PROM*> imagesIn(const PlacedProm& prom) {
    std::vector<const BS_PROM*> images;
    for (const auto& image : *prom.images) {
        if (image->data.getnumbits() != 0 && image->touches(prom.start, prom.last()))
            images.push_back(image.get());
    }
    return images;
}

// The first and the last address that the image has in the PROM, in the image's direction.
std::pair<std::int64_t, std::int64_t> shareOf(const BS_PROM& image, const PlacedProm& prom) {
    return {std::clamp(image.start, prom.start, prom.last()), std::clamp(image.end, prom.start, prom.last())};
}

std::string modificationTimeOf(const char* file) {
    std::int64_t seconds = 0;
    return Port::File::getdatetime(file, seconds) ? localTime("%b %e %H:%M:%S %Y", seconds) : "?";
}

std::string mapRows(const BS_PROM& image, const PlacedProm& prom) {
    const auto [first, last] = shareOf(image, prom);
    std::string addresses = formatted("%13s%13s ", image.formataddress(first), image.formataddress(last));
    std::string rows;
    for (int i = 0; i < image.getnumfiles(); ++i) {
        rows += formatted("%s%24s %s\n", addresses, modificationTimeOf(image.getfilename(i)),
                          image.getfilename(i));
        std::ranges::fill(addresses, ' ');
    }
    return rows;
}

std::string addressEntry(const BS_PROM& image, const PlacedProm& prom) {
    const auto [first, last] = shareOf(image, prom);
    std::string addresses = formatted("START_ADDRESS   0x%08lX END_ADDRESS 0x%08lX%s", first, last,
                                      image.up ? " DIRECTION_UP   " : " DIRECTION_DOWN ");
    std::string entry;
    for (int i = 0; i < image.getnumfiles(); ++i) {
        entry += formatted("%s\"%s\"", addresses, image.getfilename(i));
        if (const char* const part = image.getfilepart(i)) entry += formatted(" %s", part);
        if (image.isfileencrypted(i)) entry += " ENCRYPTED";
        if (image.isfiledatafile(i)) entry += " DATAFILE";
        entry += '\n';
        std::ranges::fill(addresses, ' ');
    }
    return entry;
}

// `number` counts the lines of the file.
std::string blockEntries(const BS_PROM& image, const PlacedProm& prom, int& number) {
    const auto blockOf = [](std::int64_t address) { return address / BS_PROM::kBlockSize; };
    const auto [first, last] = shareOf(image, prom);
    std::string entries;
    for (std::int64_t block = blockOf(first); block <= blockOf(last); ++block) {
        entries += formatted("BLOCK %d VERSION %d", number++, image.revision);
        if (block == blockOf(image.highest())) entries += " END";
        if (image.compressed) entries += " COMPRESSED";
        entries += formatted(" 0x%08X", image.checksum);
        if (image.lckcycle) entries += " DCM";
        if (image.matchcycle) entries += " DCI";
        entries += '\n';
    }
    return entries;
}

}  // namespace

std::string PlacedProm::nameWith(const char* extension) const {
    Port::FileName name(baseName.c_str());
    name.SetExtension(extension);
    return name.GetName().c_str();
}

std::string mapOf(const PlacedProm& prom, const Request& request, std::int64_t now) {
    const BS_PROM& first = *prom.images->front();
    std::string text = heading("") + formatted("tessel %s\n\n", request.commandLine);
    text += formatted("PROM %s map: %s\n", prom.mapName(), UT_TIMESTAMP(now).get_timestamp_string());
    if (request.checksums)
        text += formatted("Calculating PROM checksum with fill value %02x\n\n", request.fill);
    text += formatted("Format        %s\n", first.getformatname());
    text += formatted("Size          %dK\n", prom.size / kKilobyte);
    text += formatted("PROM start    %s\n", first.formataddress(prom.start));
    text += formatted("PROM end      %s\n", first.formataddress(prom.last()));
    if (request.checksums) text += formatted("PROM checksum %08x\n", prom.checksum);
    text += formatted("\n%13s%13s%25s File(s)\n", "Addr1", "Addr2", "Date");
    for (const BS_PROM* const image : imagesIn(prom)) text += mapRows(*image, prom);
    return text;
}

std::string signatureOf(const PlacedProm& prom, std::int64_t now) {
    std::string text = heading("// ") + localTime("DATE      %m/%d/%y-%H:%M\n", now);
    text += formatted("SOURCE    %s\n", prom.fileName());
    text += formatted("DEVICE    %s\n", prom.device);
    return text + formatted("SIGNATURE 0x%08X\n", prom.checksum);
}

std::string descriptionOf(const PlacedProm& prom, const Request& request, int spiWidth, std::int64_t now) {
    std::string text = heading("# ") + "SOFTWARE_VERSION " DORVEL_RELEASE "\n";
    text += localTime("DATE            %m/%d/%Y - %H:%M\n", now);
    text += formatted("SOURCE          %s\n", prom.fileName());
    text += formatted("DEVICE          %s\n",
                      prom.device.empty() ? formatted("%dK", prom.size / kKilobyte) : prom.device);
    text += formatted("DATA_WIDTH      %d\n", spiWidth != 0 ? spiWidth
                                              : request.spi ? 1
                                                            : 8 * request.dataWidth);
    text += formatted("FILL_DATA       0x%02X\n", request.fill);
    if (std::ranges::any_of(imagesIn(prom), &BS_PROM::compressed)) text += "COMPRESSED\n";
    if (request.checksums) text += formatted("SIGNATURE       0x%08X\n", prom.checksum);
    if (request.hasVersions && request.defaultVersion)
        text += formatted("DEFAULT VERSION %d\n", *request.defaultVersion);
    int blockNumber = 0;
    for (const BS_PROM* const image : imagesIn(prom))
        text += request.hasVersions ? blockEntries(*image, prom, blockNumber) : addressEntry(*image, prom);
    for (const auto& [name, value] : request.generalOptions)
        text += formatted("GENERAL_OPTION %s:%s\n", name, value);
    return text;
}

}  // namespace bitimage
