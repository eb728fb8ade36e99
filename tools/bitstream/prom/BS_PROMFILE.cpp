#include "tools/bitstream/prom/BS_PROMFILE.h"

#include <algorithm>
#include <bit>
#include <map>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/text/UT_STR.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"

namespace {

constexpr std::int64_t kKilobyte = 1024;
constexpr std::int64_t kLargestGeneratedSize = 0x100000 * kKilobyte;
constexpr std::int64_t kBehindAllAddresses = 0xFFFFFFFF;

const DARRAY_BS_PROMPTR kNoImages;

bool isEmpty(const BS_PROM& image) { return image.data.getnumbits() == 0; }

// Each answers whether it has reported something.
bool reportOutside(const BS_PROM& image, std::int64_t size) {
    const std::int64_t bytes = image.data.getnumbytes();
    const bool beginsAbove = image.start >= size;
    const bool endsAbove = image.up && image.end >= size;
    const bool overflows = image.up && image.end > BS_PROM::kLastAddress;
    const bool reachesBelow = image.start < 0 || (image.end < 0 && !isEmpty(image));
    if (beginsAbove)
        BS_MESSAGE.issueError("Load address 0x%x is above the maximum load address of 0x%x.\n", image.start,
                              size - 1);
    if (endsAbove)
        BS_MESSAGE.issueError("0x%x bytes loaded up from 0x%x would exceed promsize 0x%x.\n", bytes,
                              image.start, size);
    if (overflows) {
        BS_MESSAGE.issueError(
            "0x%x bytes loaded up from 0x%x would cause overflow past maximum address 0x7fffffff.\n", bytes,
            image.start);
    }
    if (reachesBelow)
        BS_MESSAGE.issueError("0x%x bytes loaded down from 0x%x would load below 0.\n", bytes, image.start);
    return beginsAbove || endsAbove || overflows || reachesBelow;
}

// For each image, the indexes of those before it in the list that share addresses with it.
std::vector<std::vector<std::size_t>> findOverlaps(const DARRAY_BS_PROMPTR& images) {
    std::vector<std::size_t> byAddress;
    for (std::size_t i = 0; i < images.size(); ++i) {
        if (!isEmpty(*images[i])) byAddress.push_back(i);
    }
    std::ranges::sort(byAddress, {}, [&](std::size_t i) { return images[i]->lowest(); });
    std::vector<std::vector<std::size_t>> overlaps(images.size());
    std::multimap<std::int64_t, std::size_t> present;  // by their ends, those that reach the next image
    for (const std::size_t i : byAddress) {
        present.erase(present.begin(), present.lower_bound(images[i]->lowest()));
        for (const auto& [end, other] : present) overlaps[std::max(i, other)].push_back(std::min(i, other));
        present.emplace(images[i]->highest(), i);
    }
    for (std::vector<std::size_t>& earlier : overlaps) std::ranges::sort(earlier);
    return overlaps;
}

void reportOverlap(const BS_PROM& image, const BS_PROM& earlier) {
    BS_MESSAGE.issueError(image.up ? "0x%x bytes loaded up from 0x%x overlaps load at 0x%x\n"
                                   : "0x%x bytes loaded down from 0x%x overlaps load at 0x%x\n",
                          image.data.getnumbytes(), image.start, earlier.start);
}

std::int64_t highestAddress(const DARRAY_BS_PROMPTR& images) {
    std::int64_t highest = -1;
    for (const auto& image : images) highest = std::max(highest, image->highest());
    return highest;
}

}  // namespace

BS_PROMFILE::BS_PROMFILE(const char* filename, const DARRAY_BS_PROMPTR* proms)
    : filename(filename ? filename : ""), proms(proms ? *proms : kNoImages) {}

bool BS_PROMFILE::read() {
    BS_MESSAGE.issueError("Unable to read file %s.\n", filename);
    return true;
}

bool BS_PROMFILE::writeall() { return write(0, kBehindAllAddresses); }

std::int64_t BS_PROMFILE::filledEnd() const { return promsize != 0 ? promsize : highestAddress(proms) + 1; }

bool BS_PROMFILE::findMisplaced(bool listOthers) const {
    const std::vector<std::vector<std::size_t>> overlaps = findOverlaps(proms);
    bool found = false;
    for (std::size_t i = 0; i < proms.size(); ++i) {
        const BS_PROM& image = *proms[i];
        found |= reportOutside(image, promsize != 0 ? promsize : image.getmaxaddress());
        for (const std::size_t earlier : overlaps[i]) reportOverlap(image, *proms[earlier]);
        found |= !overlaps[i].empty();
        if (found || !listOthers) continue;
        BS_MESSAGE.issueStatus(
            image.up ? "0x%x (%d) bytes loaded up from 0x%x\n" : "0x%x (%d) bytes loaded down from 0x%x\n",
            image.data.getnumbytes(), image.data.getnumbytes(), image.start);
    }
    return found;
}

bool BS_PROMFILE::checkplacement() const { return findMisplaced(false); }

bool BS_PROMFILE::checkloads() {
    if (findMisplaced(true)) return true;
    if (promsize != 0) {
        BS_MESSAGE.issueStatus("Using user-specified prom size of %dK\n", promsize / kKilobyte);
        return false;
    }
    const std::int64_t highest = highestAddress(proms);
    if (highest >= kLargestGeneratedSize) {
        BS_MESSAGE.issueError("Address 0x%x is beyond the maximum prom size of %dK.\n", highest,
                              kLargestGeneratedSize / kKilobyte);
        return true;
    }
    promsize = static_cast<std::int64_t>(std::bit_ceil<std::uint64_t>(std::max(highest + 1, kKilobyte)));
    BS_MESSAGE.issueStatus("Using generated prom size of %dK\n", promsize / kKilobyte);
    return false;
}

bool BS_PROMFILE::israngeempty(std::int64_t low, std::int64_t high) const {
    return std::ranges::none_of(proms, [&](const auto& image) { return image->touches(low, high); });
}

std::unique_ptr<BS_PROMFILE> make_promfile(const char* path) {
    bitimage::InputFile in(path ? path : "");
    if (!in.isOpen()) {
        BS_MESSAGE.issueError("Could not open file %s for input.\n", path);
        Port_MsgDispatcher::exit(bitimage::kFailure);
    }
    // What is read of a pipe here would be missing when the file is opened again.
    if (!Port::File::isfile(path)) return nullptr;
    const std::string_view first = in.peek(1);
    if (first == "S") return std::make_unique<BS_EXOFILE>(path, nullptr);
    if (first == "/") return std::make_unique<BS_TEKFILE>(path, nullptr);
    if (first == ":") return std::make_unique<BS_MCSFILE>(path, nullptr);
    if (!first.empty() && UT_STR::IsXDigit(first.front())) return std::make_unique<BS_HEXFILE>(path, nullptr);
    return nullptr;
}
