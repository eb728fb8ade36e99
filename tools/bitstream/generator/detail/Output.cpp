#include "tools/bitstream/generator/detail/Output.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portability/process/UT_TIME.h"
#include "platform/files/FileReplacement.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/generator/detail/Reports.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"
#include "tools/bitstream/prom/detail/Runs.h"

namespace bitimage {
namespace {

// Several PROMs that have no names of their own are numbered.
std::string baseNameOf(const Request& request, std::size_t index, const BS_PROM& firstImage) {
    const std::vector<std::string>& names = request.outputNames;
    if (names.size() > 1) return names[index];
    Port::FileName name(names.empty() ? firstImage.getfilename(0) : names.front().c_str());
    if (request.proms.size() > 1) name.SetBase(name.GetBase() + "_" + std::to_string(index));
    return name.GetName().c_str();
}

// Where none was given there is one, whose size is still 0.
std::vector<PlacedProm> placeProms(const Request& request, const std::vector<DARRAY_BS_PROMPTR>& lists) {
    std::vector<PlacedProm> placed;
    const bool inSeries = lists.size() == 1;
    std::int64_t start = 0;
    for (const Prom& prom : request.proms.empty() ? std::vector{Prom{0}} : request.proms) {
        const DARRAY_BS_PROMPTR& images = lists[inSeries ? 0 : placed.size()];
        placed.push_back(
            {&images, start, prom.size, prom.name, baseNameOf(request, placed.size(), *images.front())});
        if (inSeries) start += prom.size;
    }
    return placed;
}

// "a.0" and "a.1" differ only in the extension, which is replaced, and links may lead to one file.
bool haveFilesOfTheirOwn(const std::vector<PlacedProm>& proms) {
    std::set<std::string> files;
    for (const PlacedProm& prom : proms) {
        for (const std::string& name :
             {prom.fileName(), prom.mapName(), prom.signatureName(), prom.descriptionName()}) {
            if (files.insert(platform::replacedFile(name)).second) continue;
            BS_MESSAGE.issueError("Two outputs would be written to the same file '%s'.\n", name);
            return false;
        }
    }
    return true;
}

std::unique_ptr<BS_PROMFILE> fileOfFormat(const Request& request, const PlacedProm& prom) {
    const std::string name = prom.fileName();
    switch (request.format) {
        case BS_PROM_EXO:
            return std::make_unique<BS_EXOFILE>(name.c_str(), prom.images);
        case BS_PROM_TEK:
            return std::make_unique<BS_TEKFILE>(name.c_str(), prom.images);
        case BS_PROM_HEX:
            return std::make_unique<BS_HEXFILE>(name.c_str(), prom.images);
        case BS_PROM_BIN:
            return std::make_unique<BS_BINFILE>(name.c_str(), prom.images);
        case BS_PROM_IEEE:
            return std::make_unique<BS_IEEEFILE>(name.c_str(), prom.images, prom.device.c_str());
        case BS_PROM_USER:
            return std::make_unique<BS_USERFILE>(name.c_str(), prom.images, request.controlFile);
        default:
            return std::make_unique<BS_MCSFILE>(name.c_str(), prom.images);
    }
}

// Also by a link that leads nowhere.
bool isTaken(const std::string& name) {
    std::error_code ignored;
    return std::filesystem::exists(std::filesystem::symlink_status(name, ignored));
}

// `cannotOpen` is the message for that case.
bool writeReport(const std::string& name, const std::string& text, const char* cannotOpen) {
    OutputFile out(name);
    if (!out.isOpen()) {
        BS_MESSAGE.issueError(cannotOpen, name);
        return false;
    }
    BS_MESSAGE.issueStatus("Writing file %s.\n", name);
    out.write(text);
    return out.finish();
}

class PromWriter {
public:
    PromWriter(const Request& request, const std::vector<DARRAY_BS_PROMPTR>& lists, int spiWidth)
        : request_(request), proms_(placeProms(request, lists)), spiWidth_(spiWidth) {}

    // A file that is in the way stops all writing, but the user is told of all others, too.
    bool writeAll() {
        if (!haveFilesOfTheirOwn(proms_)) return false;
        for (PlacedProm& prom : proms_) {
            checkAbsent(prom.fileName());
            checkAbsent(prom.mapName());
            if (request_.checksums) checkAbsent(prom.signatureName());
            if (isBlocked_) continue;
            if (&prom == &proms_.front() && !checkPlacement()) return false;
            if (!write(prom)) return false;
        }
        for (const PlacedProm& prom : proms_) {
            checkAbsent(prom.descriptionName());
            if (isBlocked_ || !prom.isWritten) continue;
            const std::string text = descriptionOf(prom, request_, spiWidth_, UT_TIME::Time());
            if (!writeReport(prom.descriptionName(), text, "Unable to open configuration file \"%s\".\n"))
                return false;
        }
        return !isBlocked_;
    }

private:
    void checkAbsent(const std::string& name) {
        if (request_.overwrites || !isTaken(name)) return;
        BS_MESSAGE.issueError("Output file '%s' exists.  Use -w to overwrite.\n", name);
        isBlocked_ = true;
    }

    std::unique_ptr<BS_PROMFILE> fileOf(const PlacedProm& prom) const {
        auto file = fileOfFormat(request_, prom);
        for (const PlacedProm& other : proms_) {
            if (other.images == prom.images) file->promsize += other.size;
        }
        file->swap = request_.reversesBits;
        file->padtoend = request_.fillsToEnd;
        file->fill = request_.fill;
        return file;
    }

    // Of every address space, before anything is written. It settles a size that wasn't given.
    bool checkPlacement() {
        PlacedProm& first = proms_.front();
        const auto file = fileOf(first);
        if (file->checkloads()) return false;
        if (first.size == 0) first.size = file->promsize;
        return std::ranges::none_of(proms_, [&](const PlacedProm& prom) {
            return prom.images != first.images && fileOf(prom)->checkplacement();
        });
    }

    // The file may lack what the options want to stand at them.
    void warnOfUnusedAddresses(const PlacedProm& prom) const {
        const BS_PROMFORMAT format = request_.format;
        const std::vector<Run> runs = runsWithin(*prom.images, prom.start, prom.start + prom.size);
        if (uncoveredBytes(runs, prom.size) == 0) return;
        if (request_.checksums && request_.fill != 0 && (format == BS_PROM_HEX || format == BS_PROM_BIN))
            BS_MESSAGE.issueWarning(
                "The checksum leaves out unused addresses (-c), since the format has none.\n");
        if (request_.fillsToEnd && format != BS_PROM_USER && format != BS_PROM_IEEE)
            BS_MESSAGE.issueWarning(
                "The file is not filled to its end (-all): only the formats ufp and ieee1532 are.\n");
    }

    bool write(PlacedProm& prom) {
        const auto file = fileOf(prom);
        if (file->israngeempty(prom.start, prom.last())) {
            const BS_PROM& image = *prom.images->front();
            BS_MESSAGE.issueWarning(
                "The address range %s - %s for the PROM %s does not contain any bitstream data.  No file "
                "will be written for this PROM.\n",
                std::string(image.formataddress(prom.start)), std::string(image.formataddress(prom.last())),
                file->filename);
            return true;
        }
        BS_MESSAGE.issueStatus("Writing file %s.\n", file->filename);
        warnOfUnusedAddresses(prom);
        if (file->write(prom.start, prom.start + prom.size)) return false;
        prom.checksum = file->getchecksum();
        prom.isWritten = true;

        const std::int64_t now = UT_TIME::Time();
        if (!writeReport(prom.mapName(), mapOf(prom, request_, now), "unable to open map file %s\n"))
            return false;
        if (!request_.checksums || prom.device.empty()) return true;
        return writeReport(prom.signatureName(), signatureOf(prom, now),
                           "Unable to open signature file \"%s\".\n");
    }

    const Request& request_;
    std::vector<PlacedProm> proms_;
    const int spiWidth_;
    bool isBlocked_ = false;
};

}  // namespace

bool writeProms(const Request& request, const std::vector<DARRAY_BS_PROMPTR>& lists, int spiWidth) {
    return PromWriter(request, lists, spiWidth).writeAll();
}

}  // namespace bitimage
