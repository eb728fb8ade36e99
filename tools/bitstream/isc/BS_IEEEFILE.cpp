// The writer of PROM files in the form of IEEE 1532.
#include <algorithm>

#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/isc/Bs_IscFile.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"
#include "tools/bitstream/prom/Bs_PromList.h"
#include "tools/bitstream/prom/detail/Runs.h"
#include "utilities/text/UT_TIMESTAMP.h"

using namespace bitimage;

namespace {

constexpr int kMostBanks = 4;

// The fields of a revision in BS_DATAREGISTERS::btc.
constexpr std::uint8_t kBlockFields = 0x0F, kAbsent = 0x10, kUncompressed = 0x20;

int banksOf(const std::string& prom) {
    Bs_PromList devices;
    devices.load("");
    const Bs_PromDevice* const device = devices.find(prom.c_str());
    return device ? device->getnumbanks() : 0;
}

void setBlocks(std::uint8_t& revision, std::int64_t first, std::int64_t last) {
    revision =
        static_cast<std::uint8_t>((revision & ~kBlockFields) | first % kMostBanks | last % kMostBanks << 2);
}

// `last` belongs to the range.
BS_DATAREGISTERS registersFor(const DARRAY_BS_PROMPTR& images, std::int64_t start, std::int64_t last,
                              int banks) {
    BS_DATAREGISTERS registers;
    bool hasRevisions = false;
    for (const auto& image : images) {
        if (image->defaultrevision)
            registers.sucr = static_cast<std::uint16_t>(image->revision | ~(kMostBanks - 1));
        if (!image->touches(start, last)) continue;
        const std::int64_t firstBlock = (std::max(image->lowest(), start) - start) / BS_PROM::kBlockSize;
        const std::int64_t lastBlock = (std::min(image->highest(), last) - start) / BS_PROM::kBlockSize;
        for (std::int64_t block = firstBlock; block <= lastBlock && block < kMostBanks; ++block)
            registers.done &= ~(1 << block);

        if (image->revision < 0 || image->revision >= std::ssize(registers.btc)) continue;
        hasRevisions = true;
        std::uint8_t& revision = registers.btc[image->revision];
        setBlocks(revision, firstBlock, lastBlock);
        const bool beginsOrEndsHere = image->lowest() >= start || image->highest() <= last;
        if (beginsOrEndsHere) revision &= ~kAbsent;
        if (image->compressed) revision &= ~kUncompressed;
    }
    if (!hasRevisions) {
        setBlocks(registers.btc[0], 0, banks - 1);
        registers.btc[0] &= ~kAbsent;
    }
    return registers;
}

}  // namespace

BS_IEEEFILE::BS_IEEEFILE(const char* filename, const DARRAY_BS_PROMPTR* proms, const char* partname)
    : BS_PROMFILE(filename, proms), partname(partname ? partname : "") {}

bool BS_IEEEFILE::write(std::int64_t start, std::int64_t end) {
    const BS_BITSTREAM content = collect(runsWithin(proms, start, end), end - start, fill, swap, checksum);
    const int banks = banksOf(partname);
    return !writeFile(filename, [&](OutputFile& file) {
        Port::Stream* const out = &file.stream();
        const UT_TIMESTAMP now;
        Bs_IscFile isc;
        isc.print_1532_header(out, &now, partname.c_str(), nullptr);
        if (banks < 1) {
            isc.print_prgm_data_sprom(out, &content);
        } else {
            isc.print_prgm_data_registers(out, registersFor(proms, start, end - 1, banks));
            isc.print_prgm_data_bank_sprom(out, &content);
        }
        isc.print_trailer(out);
        isc.print_dft_crc(out);
    });
}
