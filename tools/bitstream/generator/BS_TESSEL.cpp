#include "tools/bitstream/generator/BS_TESSEL.h"

#include <algorithm>

#include "foundation/portability/text/Port_Regexp.h"
#include "tools/bitstream/detail/DeviceData.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/generator/detail/Images.h"
#include "tools/bitstream/generator/detail/Output.h"
#include "tools/bitstream/generator/detail/Request.h"

using namespace bitimage;

namespace {

// Issues an error and answers false.
bool refuse(const char* format, const auto&... values) {
    BS_MESSAGE.issueError(format, values...);
    return false;
}

bool sizesFitFormat(const Request& request, const BS_PROM& image) {
    if (request.format == BS_PROM_HEX || request.format == BS_PROM_BIN) return true;
    bool fit = true;
    for (std::size_t i = 0; i < request.proms.size(); ++i) {
        if (request.proms[i].size <= image.getmaxaddress()) continue;
        fit = refuse("Size of prom %d (%dK) exceeds maximum size of %dK for %s prom format.\n", i,
                     request.proms[i].size / kKilobyte, image.getmaxaddress() / kKilobyte,
                     image.getformatname());
    }
    return fit;
}

bool fitTogether(const UT_CMDARGS& args, const Request& request, const Images& images) {
    if (request.namesSerialProm && args.findsw("-d"))
        return refuse("Can not load down with a serial PROM.\n");
    if (request.namesSerialProm && !images.startAtZero)
        return refuse("Can not load from an address other than 0 with a serial PROM.\n");
    if (request.outputNames.size() > 1 && request.outputNames.size() != request.proms.size()) {
        return refuse(
            "The number of prom sizes, %d, and the number of output files, %d,\n are incompatible.\n",
            request.proms.size(), request.outputNames.size());
    }
    if (images.list.empty()) return refuse("At least one -u, -d or -r option must be specified.\n");
    if (images.spiWidth != 0 && args.findsw("-data_width")) {
        return refuse(
            "-data_width switch cannot be used with bitfiles that configure a device in SPIx%d mode.\n",
            images.spiWidth);
    }
    return sizesFitFormat(request, *images.list.front());
}

// Whoever asks for something that these images can't have must not believe that the files have it.
void warnOfUnmet(const Request& request, const DARRAY_BS_PROMPTR& images) {
    const auto warn = [](const char* format, const auto&... values) {
        BS_MESSAGE.issueWarning(format, values...);
    };
    if (request.defaultVersion && std::ranges::none_of(images, &BS_PROM::defaultrevision))
        warn("The PROM is to start with version %d, which is not among its images.\n",
             *request.defaultVersion);
    if (request.compresses) {
        bool hasSome = false;
        for (const auto& image : images) {
            if (!request.compressesRevision(image->revision)) continue;
            hasSome = true;
            if (!image->compressed) warn("The data of %s are not compressed.\n", image->getfilename(0));
        }
        if (!hasSome)
            warn("Nothing is compressed: version %d is not among the images.\n", *request.compressedVersion);
    }
    if (request.controlFile && request.format != BS_PROM_USER)
        warn("Template %s is not used: it is for the format ufp (-p).\n", request.controlFile);
}

// The images of each address space: one list, or one for each of the PROMs that stand side by side. None
// after an error message.
std::vector<DARRAY_BS_PROMPTR> dealOut(DARRAY_BS_PROMPTR images, const Request& request) {
    int parallel = 0;
    const int proms = std::max(static_cast<int>(request.proms.size()), 1);
    if (BS_TESSEL::getparallelproms(parallel, proms, request.dataWidth, request.configWidth)) return {};
    std::vector<DARRAY_BS_PROMPTR> lists(std::max(parallel, 1));
    if (parallel == 0) {
        lists.front() = std::move(images);
        return lists;
    }
    if (std::ranges::any_of(images, &BS_PROM::compressed)) {
        refuse("Compressed data (-z) cannot be split among parallel PROMs: none could expand its share.\n");
        return {};
    }
    DARRAY_BS_PROMPTR parts;
    BS_TESSEL::splitimages(images, parts, parallel, request.dataWidth);
    for (std::size_t i = 0; i < parts.size(); ++i) lists[i / images.size()].push_back(std::move(parts[i]));
    return lists;
}

// The same but for its data.
std::unique_ptr<BS_PROM> emptyCopyOf(const BS_PROM& image) {
    auto copy = BS_PROM::create(image.getformat(), image.up, image.start);
    for (int i = 0; i < image.getnumfiles(); ++i)
        copy->addfile(image.getfilename(i), image.getfilepart(i), image.isfiledatafile(i),
                      image.isfileencrypted(i));
    copy->revision = image.revision;
    copy->padbyte = image.padbyte;
    copy->matchcycle = image.matchcycle;
    copy->lckcycle = image.lckcycle;
    copy->compressed = image.compressed;
    copy->defaultrevision = image.defaultrevision;
    copy->datawidth = image.datawidth;
    copy->checksum = image.checksum;
    return copy;
}

struct ParallelWiring {
    BS_DATAWIDTH configWidth;
    BS_DATAWIDTH dataWidth;
    const char* wrongCount;  // message
};
constexpr ParallelWiring kParallelWirings[] = {
    {BS_WIDTH_16, BS_WIDTH_8,
     "Two PROMs are required to program an FPGA in Wideport16 mode with 8-bit wide PROMs.\n"},
    {BS_WIDTH_32, BS_WIDTH_8,
     "Four PROMs are required to program an FPGA in Wideport32 mode with 8-bit wide PROMs.\n"},
    {BS_WIDTH_32, BS_WIDTH_16,
     "Two PROMs are required to program an FPGA in Wideport32 mode with 16-bit wide PROMs.\n"},
};

}  // namespace

const char* BS_TESSEL::getcmdformat() {
    return "tessel [-b] [-spi] [-p mcs|exo|tek|hex|bin|ieee1532|ufp] [-o <outfile> {<outfile>}] "
           "[-s <size> {<size>}] [-x <dorvel_prom> {<dorvel_prom>}] [-c [<hexbyte>]] [-l] [-w] [--a] [--all] "
           "[-bpi_dc serial|parallel] [-intstyle kem|zorun|silent] [-t <templatefile[.pft]>] "
           "[-z [<version:0,3>]] [-i <version:0,3>] [-data_width 8|16|32] "
           "[-config_mode wideport8|wideport16|wideport32] {-ver <version:0,3> <file> {<file>}} "
           "{-u <hexaddr> <file> {<file>}} {-d <hexaddr> <file> {<file>}} {-n <file> {<file>}} "
           "{-bd <file> [start <hexaddr>] [tag <tagname> {<tagname>}]}{-bm <file>}"
           "{-data_file up|down <hexaddr> <file> {<file>}}[-r <promfile>]{--g <option>}[--y]";
}

unsigned char BS_TESSEL::makeprom() {
    const std::map<std::string, std::string> optionsBefore = generalOptions_;
    std::optional<Request> request = readRequest(args_, *this);
    // Another run of the same command line may set its options again.
    const std::map<std::string, std::string> options = std::exchange(generalOptions_, optionsBefore);
    if (!request) return kFailure;
    request->generalOptions = options;
    std::optional<Images> images = readImages(args_, *request);
    if (!images || !fitTogether(args_, *request, *images)) return kFailure;
    warnOfUnmet(*request, images->list);
    const std::vector<DARRAY_BS_PROMPTR> lists = dealOut(std::move(images->list), *request);
    return !lists.empty() && writeProms(*request, lists, images->spiWidth) ? 0 : kFailure;
}

void BS_TESSEL::loadOptionsData(const char* module) {
    for (const Fields& record : recordsOf(promData(module), "GENERAL_OPTIONS", 2)) {
        const std::string &name = record[0], &pattern = record[1];
        if (Port_Regexp(pattern).GetStatus() != 0)
            BS_MESSAGE.issueInternal("Incorrect general options expression %s.\n", pattern);
        knownOptions_.emplace(name, pattern);
    }
}

bool BS_TESSEL::setGeneralOption(const char* name, const char* value) {
    const auto known = knownOptions_.find(name);
    if (known == knownOptions_.end()) return refuse("\"-g %s\" is not a supported general option.\n", name);
    if (!Port_Regexp(known->second).Covers(value))
        return refuse("General option \"-g %s\" has illegal value \"%s\".\n", name, value);
    return generalOptions_.emplace(name, value).second ||
           refuse("General option \"-g %s\" cannot be specified more than once.\n", name);
}

bool BS_TESSEL::getparallelproms(int& count, int proms, BS_DATAWIDTH datawidth, BS_DATAWIDTH configwidth) {
    count = 0;
    if (configwidth == datawidth) return false;
    for (const ParallelWiring& wiring : kParallelWirings) {
        if (wiring.configWidth != configwidth || wiring.dataWidth != datawidth) continue;
        if (proms != configwidth / datawidth) return !refuse(wiring.wrongCount);
        count = proms;
        return false;
    }
    return !refuse("FPGA configuration width cannot be less than PROM width.\n");
}

void BS_TESSEL::splitimages(DARRAY_BS_PROMPTR& images, DARRAY_BS_PROMPTR& out, int parallel,
                            BS_DATAWIDTH datawidth) {
    DARRAY_BS_PROMPTR parts;  // `out` may be `images`
    for (int left = parallel; left > 0; --left) {
        for (const auto& image : images) {
            BS_PROM& part = *parts.emplace_back(emptyCopyOf(*image));
            takebytes(image->data, part.data, datawidth, left * datawidth);
            part.settleend();
            image->settleend();
        }
    }
    std::ranges::move(parts, std::back_inserter(out));
}

void BS_TESSEL::takebytes(BS_BITSTREAM& source, BS_BITSTREAM& target, int keep, int group) {
    source.setnumbits(source.getnumbits() / 8 * 8, false);
    const std::span<std::uint8_t> bytes = source.bytes();
    std::vector<std::uint8_t> taken;
    std::int64_t staying = 0;
    int place = 0;
    for (const std::uint8_t byte : bytes) {
        if (place < keep) {
            taken.push_back(byte);
        } else {
            bytes[staying++] = byte;
        }
        if (++place == group) place = 0;
    }
    source.setnumbits(8 * staying, false);
    target.addbytes(taken);
}
