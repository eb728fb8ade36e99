// The writers of the formats that need nothing but the images.
#include <algorithm>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"
#include "tools/bitstream/prom/detail/Records.h"
#include "tools/bitstream/prom/detail/Runs.h"

using namespace bitimage;

namespace {

constexpr int kUsualRecordSize = 16, kLargestMcsRecordSize = 127;
constexpr std::int64_t kAddressesOf16Bits = 0x10000, kAddressesOf24Bits = 0x1000000;
constexpr std::int64_t kAddressesOf32Bits = 0x100000000;

int numberInEnvironment(const char* name) { return UT_STR::AToI(Port_Env::GetEnv(name)); }

std::size_t mcsRecordSize() {
    const int size = numberInEnvironment("DOR_PROM_MCS_LENGTH");
    return size >= kUsualRecordSize && size <= kLargestMcsRecordSize ? size : kUsualRecordSize;
}

const BS_MCSPROM* segmented(const Run& run) {
    const auto* const image = dynamic_cast<const BS_MCSPROM*>(run.image);
    return image && image->mcs16 ? image : nullptr;
}

std::int64_t mcsAddresses(const Run& run) {
    return segmented(run) ? run.image->getmaxaddress() : kAddressesOf32Bits;
}

// A run without data at an address that records can't name is dropped. True, after an error message, when
// there are data at such an address.
bool dropUnreachable(std::vector<Run>& runs, const std::string& file,
                     std::int64_t (*addressesFor)(const Run&)) {
    std::erase_if(runs,
                  [&](const Run& run) { return run.bytes.empty() && run.address >= addressesFor(run); });
    for (const Run& run : runs) {
        if (run.end() <= addressesFor(run)) continue;
        BS_MESSAGE.issueError("Address 0x%x is beyond what the format of file %s can hold.\n", run.end() - 1,
                              file);
        return true;
    }
    return false;
}

// No record crosses a multiple of 64 KB; each such stretch begins with the upper part of its addresses.
void writeMcsRun(OutputFile& out, const Run& run, RunReader in, std::size_t recordSize) {
    do {
        const std::int64_t address = in.address(), offset = address % kAddressesOf16Bits;
        const BS_MCSPROM* const bySegments = segmented(run);
        const std::int64_t upper =
            bySegments ? bySegments->getsegment(address) : address / kAddressesOf16Bits;
        const std::uint8_t upperBytes[] = {static_cast<std::uint8_t>(upper >> 8),
                                           static_cast<std::uint8_t>(upper)};
        writeRecords<kMcsRecord>(out, 0, upperBytes, recordSize, bySegments ? kSegment : kUpperAddress);
        writeRecords<kMcsRecord>(out, offset, in.take(kAddressesOf16Bits - offset), recordSize);
    } while (!in.atEnd());
}

template <const RecordForm& kForm>
void writeRun(OutputFile& out, RunReader in) {
    static_assert(kPieceSize % kUsualRecordSize == 0);
    do {
        const std::int64_t address = in.address();
        writeRecords<kForm>(out, address, in.take(kPieceSize), kUsualRecordSize);
    } while (!in.atEnd());
}

// The runs as a file without addresses has them. A warning says so when that moves any.
std::vector<Run> runsInSequence(const DARRAY_BS_PROMPTR& images, std::int64_t start, std::int64_t end,
                                const std::string& file) {
    std::vector<Run> runs = runsWithin(images, start, end);
    Sequence sequence;
    for (const Run& run : runs) sequence.append(run.address, run.bytes.size());
    if (const auto& move = sequence.firstMove()) {
        BS_MESSAGE.issueWarning("File %s has no addresses: what belongs to 0x%x stands at 0x%x in it.\n",
                                file, start + move->from, move->to);
    }
    return runs;
}

// Digits in lines of so many bytes, counted over all images.
class HexLines {
public:
    explicit HexLines(OutputFile& out) : out_(out) {
        const int size = numberInEnvironment("DOR_PROM_HEX_LENGTH");
        left_ = lineSize_ = size >= kUsualRecordSize ? size : SIZE_MAX;
    }

    void write(Bytes bytes) {
        while (!bytes.empty()) {
            const Bytes part = bytes.first(std::min(left_, bytes.size()));
            char* end = putHex<kSmallLetters>(out_.room(2 * part.size() + 1), part);
            bytes = bytes.subspan(part.size());
            left_ -= part.size();
            if (left_ == 0) {
                *end++ = '\n';
                left_ = lineSize_;
            }
            out_.took(end);
        }
    }

private:
    OutputFile& out_;
    std::size_t lineSize_;
    std::size_t left_;
};

}  // namespace

bool BS_MCSFILE::write(std::int64_t start, std::int64_t end) {
    std::vector<Run> runs = runsWithin(proms, start, end);
    if (dropUnreachable(runs, filename, mcsAddresses)) return true;
    checksum += static_cast<std::uint32_t>(fill * uncoveredBytes(runs, end - start));
    return !writeFile(filename, [&](OutputFile& out) {
        for (const Run& run : runs) writeMcsRun(out, run, RunReader(run, swap, checksum), mcsRecordSize());
        out.write(":00000001FF\n");
    });
}

bool BS_EXOFILE::write(std::int64_t start, std::int64_t end) {
    std::vector<Run> runs = runsWithin(proms, start, end);
    if (dropUnreachable(runs, filename, [](const Run&) { return kAddressesOf24Bits; })) return true;
    checksum += static_cast<std::uint32_t>(fill * uncoveredBytes(runs, end - start));
    return !writeFile(filename, [&](OutputFile& out) {
        bool isWide = false;
        for (const Run& run : runs) {
            isWide |= run.end() >= kAddressesOf16Bits;
            const auto writeInForm = isWide ? writeRun<kS2Record> : writeRun<kS1Record>;
            writeInForm(out, RunReader(run, swap, checksum));
        }
        out.write(isWide ? "S804000000FB\n" : "S9030000FC\n");
    });
}

bool BS_TEKFILE::write(std::int64_t start, std::int64_t end) {
    std::vector<Run> runs = runsWithin(proms, start, end);
    // A record without data would end the file.
    std::erase_if(runs, [](const Run& run) { return run.bytes.empty(); });
    if (dropUnreachable(runs, filename, [](const Run&) { return kAddressesOf16Bits; })) return true;
    checksum += static_cast<std::uint32_t>(fill * uncoveredBytes(runs, end - start));
    return !writeFile(filename, [&](OutputFile& out) {
        for (const Run& run : runs) writeRun<kTekRecord>(out, RunReader(run, swap, checksum));
        out.write("/00000000\n");
    });
}

bool BS_HEXFILE::write(std::int64_t start, std::int64_t end) {
    const std::vector<Run> runs = runsInSequence(proms, start, end, filename);
    return !writeFile(filename, [&](OutputFile& out) {
        HexLines lines(out);
        for (const Run& run : runs) {
            for (RunReader in(run, swap, checksum); !in.atEnd();) lines.write(in.take(kPieceSize));
        }
        out.write("\n");
    });
}

bool BS_BINFILE::write(std::int64_t start, std::int64_t end) {
    const std::vector<Run> runs = runsInSequence(proms, start, end, filename);
    return !writeFile(filename, [&](OutputFile& out) {
        for (const Run& run : runs) {
            for (RunReader in(run, swap, checksum); !in.atEnd();) out.write(in.take(kPieceSize));
        }
    });
}
