#include "tools/bitstream/prom/detail/Runs.h"

#include <algorithm>

#include "platform/bytes/BitOrder.h"
#include "tools/bitstream/detail/Files.h"

namespace bitimage {

std::vector<Run> runsWithin(const DARRAY_BS_PROMPTR& images, std::int64_t start, std::int64_t end) {
    std::vector<Run> runs;
    for (const auto& image : images) {
        const std::span<const std::uint8_t> bytes = image->data.bytes();
        const std::int64_t lowest = image->up ? image->start : image->start - std::ssize(bytes) + 1;
        const std::int64_t behind = lowest + std::ssize(bytes);
        const std::int64_t first = std::max(lowest, start), last = std::min(behind, end);
        if (lowest < start ? last <= first : last < first) continue;
        const std::int64_t skipped = image->up ? first - lowest : behind - last;
        runs.push_back({image.get(), first - start, bytes.subspan(skipped, last - first)});
    }
    return runs;
}

std::int64_t uncoveredBytes(std::vector<Run> runs, std::int64_t size) {
    std::ranges::sort(runs, {}, &Run::address);
    std::int64_t uncovered = 0, reached = 0;
    for (const Run& run : runs) {
        uncovered += std::max<std::int64_t>(run.address - reached, 0);
        reached = std::max(reached, run.end());
    }
    return uncovered + std::max<std::int64_t>(size - reached, 0);
}

std::span<const std::uint8_t> RunReader::take(std::size_t most) {
    const std::size_t size = std::min(most, rest_.bytes.size());
    const bool up = rest_.image->up;
    std::span<const std::uint8_t> taken = up ? rest_.bytes.first(size) : rest_.bytes.last(size);
    rest_.bytes = up ? rest_.bytes.subspan(size) : rest_.bytes.first(rest_.bytes.size() - size);
    rest_.address += std::ssize(taken);

    piece_.resize(size);
    if (!up) {
        std::ranges::reverse_copy(taken, piece_.begin());
        taken = piece_;
    }
    if (swap_) {
        platform::reverseBitsOfBytes(taken.data(), piece_.data(), size);
        taken = piece_;
    }
    const std::uint32_t sum = sumOf(taken);
    checksum_ += sum;
    rest_.image->checksum += sum;
    return taken;
}

BS_BITSTREAM collect(const std::vector<Run>& runs, std::int64_t size, std::uint8_t fill, bool swap,
                     std::uint32_t& checksum) {
    BS_BITSTREAM content;
    content.setnumbits(8 * size, true);
    std::ranges::fill(content.bytes(), fill);
    for (const Run& run : runs) {
        for (RunReader in(run, swap, checksum); !in.atEnd();) {
            const auto place = content.bytes().begin() + in.address();
            std::ranges::copy(in.take(kPieceSize), place);
        }
    }
    checksum += static_cast<std::uint32_t>(fill * uncoveredBytes(runs, size));
    return content;
}

}  // namespace bitimage
