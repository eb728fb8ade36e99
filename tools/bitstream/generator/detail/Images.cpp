#include "tools/bitstream/generator/detail/Images.h"

#include <algorithm>
#include <utility>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/UT_PATH.h"
#include "foundation/portability/text/Port_Regexp.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/generator/detail/Addresses.h"
#include "tools/bitstream/generator/detail/Chaining.h"
#include "tools/bitstream/generator/detail/ProcessorData.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"

namespace bitimage {
namespace {

// A PROM that expands its data can begin at multiples of this.
constexpr std::int64_t kCompressionBoundary = 0x800000;
constexpr int kDqf128xAlignment = 8;

std::string bitFileName(const std::string& argument) {
    const std::string name = Port::FilePath(argument).text();
    return UT_PATH::GetExt(name.c_str(), nullptr) ? name : name + ".bit";
}

// Users who know "-u" give "-ver" an address, too. A file called "face" is none.
bool isNeedlessAddress(const UT_CMDSWINFO& given, int index) {
    const char* const text = given.getargtxt(index);
    return index + 1 < given.getnumargs() &&
           Port_Regexp("^0?[xX]?[0-9a-fA-F]+:?[0-9a-fA-F]*$").Covers(text) &&
           !Port::File::exist(bitFileName(text));
}

std::int64_t addressBehind(const BS_PROM& image) { return image.up ? image.end + 1 : image.end - 1; }

// The end stays where the design ends.
void fillBlocks(BS_PROM& image) {
    image.data.padto(8, 1);
    const std::int64_t missing =
        (BS_PROM::kBlockSize - image.data.getnumbytes() % BS_PROM::kBlockSize) % BS_PROM::kBlockSize;
    image.data.addbytes(std::vector(missing, image.padbyte));
}

class ImageReader {
public:
    ImageReader(const UT_CMDARGS& args, const Request& request) : args_(args), request_(request) {}

    std::optional<Images> read() {
        for (int i = 0; i < args_.getnumsw() && !failed_; ++i) visit(*args_.getsw(i));
        if (failed_ || !processorData_.addImages(images_, request_)) return std::nullopt;
        return std::move(images_);
    }

private:
    // Where the bit files of a switch go.
    struct Place {
        std::optional<std::int64_t> start;
        bool up = true;
        int firstFile = 1;  // among the switch's arguments
        std::int16_t revision = BS_PROM::kNoRevision;
    };

    void refuse(const char* format, const auto&... values) {
        BS_MESSAGE.issueError(format, values...);
        failed_ = true;
    }

    void visit(const UT_CMDSWINFO& given) {
        static constexpr std::pair<std::string_view, void (ImageReader::*)(const UT_CMDSWINFO&)> kSwitches[] =
            {
                {"-u", &ImageReader::takeBitFiles},          {"-d", &ImageReader::takeBitFiles},
                {"-n", &ImageReader::takeBitFiles},          {"-ver", &ImageReader::takeBitFiles},
                {"-data_file", &ImageReader::takeDataFiles}, {"-r", &ImageReader::takePromFile},
                {"-bm", &ImageReader::takeMemoryMap},        {"-bd", &ImageReader::takeProcessorData},
            };
        for (const auto& [name, take] : kSwitches) {
            if (name == given.getswname()) (this->*take)(given);
        }
    }

    BS_PROM& add(bool up, std::int64_t start) {
        images_.startAtZero |= start == 0;
        return addImage(images_, request_, up, start);
    }

    void compressIfAsked(BS_PROM& image) {
        if (!request_.compressesRevision(image.revision)) return;
        image.compress(kCompressionBoundary);
        image.compressed = true;
    }

    void takeBitFiles(const UT_CMDSWINFO& given) {
        if (args_.findsw("-r")) refuse("Can not use -r switch with -d, -u, or -n.\n");
        const Place place = placeOf(given);
        failed_ |= !place.start;
        if (request_.namesDqf128x) checkForDqf128x(place);
        if (failed_) return;

        BS_PROM& image = add(place.up, *place.start);
        image.revision = place.revision;
        image.defaultrevision = request_.defaultVersion == place.revision;
        for (const std::string& argument : argumentsOf(given, place.firstFile))
            addBitFile(image, bitFileName(argument));
        if (failed_)
            return refuse("Missing or invalid bit files found after the '%s' option.\n", given.getswname());
        failed_ = request_.chainsTheOldWay ? !oldchainbitfiles(request_, image)
                                           : !chainbitfiles(request_, image, images_.spiWidth);
        if (failed_) return;
        compressIfAsked(image);
        if (image.revision != BS_PROM::kNoRevision) fillBlocks(image);
    }

    Place placeOf(const UT_CMDSWINFO& given) {
        const std::string_view name = given.getswname();
        if (name == "-ver") return placeOfVersion(given);
        if (name != "-n") {
            const bool up = name == "-u";
            return {.start = bitFileAddress(given.getargtxt(0), up, request_.dataWidth), .up = up};
        }
        if (images_.list.empty()) {
            refuse("At least one -u or -d option must be specified.\n");
            return {};
        }
        const BS_PROM& last = *images_.list.back();
        return {.start = checkedAddress(addressBehind(last)), .up = last.up, .firstFile = 0};
    }

    // In the first block above all images.
    Place placeOfVersion(const UT_CMDSWINFO& given) {
        Place place{.start = 0, .revision = given.getargnum(0)};
        for (const auto& image : images_.list) {
            if (image->revision == place.revision)
                refuse("PROM version %d has already been defined.\n", place.revision);
            place.start = std::max(
                *place.start, (image->end + BS_PROM::kBlockSize) / BS_PROM::kBlockSize * BS_PROM::kBlockSize);
        }
        if (isNeedlessAddress(given, place.firstFile)) {
            BS_MESSAGE.issueInfo(
                "The \"-ver\" option does not require a start address. The address \"%s\" will be ignored.\n",
                given.getargtxt(place.firstFile++));
        }
        return place;
    }

    void checkForDqf128x(const Place& place) {
        if (!place.up) refuse("DQF128X PROM does not support loading bit files down.\n");
        if (place.start.value_or(0) % kDqf128xAlignment != 0)
            refuse("Three least significant bits of start address for DQF128X PROM must be zero.\n");
    }

    void addBitFile(BS_PROM& image, const std::string& name) {
        if (!InputFile(name).isOpen()) return refuse("Unable to read file '%s'\n", name);
        if (BS_BITFILE::isbitfile(name.c_str()) == BS_UNKNOWN)
            return refuse("Bad bitfile format for file %s.\n", name);
        image.addfile(name.c_str(), nullptr, false, false);
    }

    void takeDataFiles(const UT_CMDSWINFO& given) {
        const bool up = given.getargtxt(0) != std::string_view("down");
        const auto start = dataFileAddress(given.getargtxt(1), up, request_.dataWidth);
        failed_ |= !start;
        if (failed_) return;
        BS_PROM& image = add(up, *start);
        for (const std::string& argument : argumentsOf(given, 2))
            addDataFile(image, Port::FilePath(argument).text());
        image.settleend();
        if (failed_)
            return refuse("Missing or invalid data files found after the '%s' option.\n", given.getswname());
        compressIfAsked(image);
    }

    // A file without an end, such as a device, is read only until no PROM could hold it.
    void addDataFile(BS_PROM& image, const std::string& name) {
        constexpr std::int64_t kMoreThanFits = BS_PROM::kLastAddress + 2;
        InputFile file(name);
        if (file.isOpen()) file.appendTo(image.data, kMoreThanFits - image.data.getnumbytes());
        if (!file.isOpen() || file.failed()) return refuse("Unable to read file '%s'\n", name);
        if (image.data.getnumbytes() == kMoreThanFits)
            return refuse("File %s is too large for any PROM.\n", name);
        image.addfile(name.c_str(), nullptr, true, false);
    }

    void takePromFile(const UT_CMDSWINFO& given) {
        const char* const name = given.getargtxt(0);
        const auto file = make_promfile(name);
        if (!file) return refuse("File %s is not a valid prom file.\n", name);
        failed_ = file->read();
        if (failed_) return;
        BS_PROM& image = add(true, 0);
        image.addfile(name, nullptr, false, false);
        image.setdata(std::move(*file->current));
        image.settleend();
    }

    void refusePromFileWithProcessorData() {
        if (args_.findsw("-r")) refuse("Can not use -r switch with -bd or -bm.\n");
    }

    void takeMemoryMap(const UT_CMDSWINFO& given) {
        refusePromFileWithProcessorData();
        if (!failed_) processorData_.addMemoryMap(given.getargtxt(0));
    }

    // FILE [start ADDRESS] [tag NAME...]
    void takeProcessorData(const UT_CMDSWINFO& given) {
        refusePromFileWithProcessorData();
        const auto says = [&](int index, std::string_view word) {
            return index < given.getnumargs() && given.getargtxt(index) == word;
        };
        const char* const file = given.getargtxt(0);
        const bool hasStart = says(1, "start");
        std::optional<std::int64_t> start;
        if (hasStart) {
            start = dataFileAddress(given.getargtxt(2), true, request_.dataWidth);
            failed_ |= !start;
            images_.startAtZero |= start == 0;
        } else if (!processorData_.hasDataFile()) {
            start = startOfFirstDataFile(file);
        }
        const int tagsAt = hasStart ? 3 : 1;
        const auto tags = argumentsOf(given, says(tagsAt, "tag") ? tagsAt + 1 : given.getnumargs());
        failed_ = failed_ || !processorData_.addDataFile(file, start, tags);
    }

    std::optional<std::int64_t> startOfFirstDataFile(const char* file) {
        if (images_.list.empty()) {
            refuse(
                "First data file \"%s\" does not have load address and is not preceeded by any '-u' "
                "option.\n",
                file);
            return std::nullopt;
        }
        const auto start = checkedAddress(addressBehind(*images_.list.back()));
        failed_ |= !start;
        return start;
    }

    const UT_CMDARGS& args_;
    const Request& request_;
    Images images_;
    ProcessorData processorData_;
    bool failed_ = false;
};

}  // namespace

std::optional<Images> readImages(const UT_CMDARGS& args, const Request& request) {
    return ImageReader(args, request).read();
}

BS_PROM& addImage(Images& images, const Request& request, bool up, std::int64_t start) {
    BS_PROM& image = *images.list.emplace_back(BS_PROM::create(request.format, up, start));
    image.padbyte = request.fill;
    image.datawidth = request.dataWidth;
    return image;
}

}  // namespace bitimage
