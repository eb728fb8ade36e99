#include "tools/bitstream/prom/BS_PROM.h"

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/portability/text/dorform.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/prom/Bs_PromCompress.h"

namespace {

struct Format {
    const char* extension;
    const char* name;
    std::int64_t size;
};
// By BS_PROMFORMAT.
constexpr Format kFormats[] = {
    {".mcs", "Mcs86 (32-bit)", BS_PROM::kLastAddress},
    {".exo", "Exormax", 0x1000000},
    {".tek", "TekHex", 0x10000},
    {".hex", "Hex", BS_PROM::kLastAddress + 1},
    {".bin", "Bin", BS_PROM::kLastAddress + 1},
    {".isc", "IEEE 1532", BS_PROM::kLastAddress},
    {".ufp", "User Defined", BS_PROM::kLastAddress},
};

constexpr int kSegmentSize = 16;
constexpr std::int64_t kSegmentedSize = 0x100000;

std::optional<std::string> copyOf(const char* text) {
    return text ? std::optional<std::string>(text) : std::nullopt;
}

}  // namespace

std::unique_ptr<BS_PROM> BS_PROM::create(BS_PROMFORMAT format, bool up, std::int64_t start) {
    if (static_cast<std::size_t>(format) >= std::size(kFormats))
        BS_MESSAGE.issueFatal(bitimage::kFailure, "Unknown PROM type.\n");
    if (format == BS_PROM_MCS) return std::make_unique<BS_MCSPROM>(up, start, 0);
    return std::unique_ptr<BS_PROM>(new BS_PROM(format, up, start));
}

const char* BS_PROM::getextension() const { return kFormats[format_].extension; }
const char* BS_PROM::getformatname() const { return kFormats[format_].name; }
std::int64_t BS_PROM::getmaxaddress() const { return kFormats[format_].size; }
const char* BS_PROM::formataddress(std::int64_t address) const { return dorform("%08lx", address); }

bool BS_PROM::compress(std::int64_t boundary) { return !Bs_PromCompress().Compress(this, boundary); }

void BS_PROM::addfile(const char* name, const char* part, bool datafile, bool encrypted) {
    files_.push_back({name ? name : "", copyOf(part), datafile, encrypted});
}

const char* BS_PROM::getfilename(int index) const {
    return hasFile(index) ? files_[index].name.c_str() : nullptr;
}

const char* BS_PROM::getfilepart(int index) const {
    return hasFile(index) && files_[index].part ? files_[index].part->c_str() : nullptr;
}

void BS_PROM::setfilepart(int index, const char* part) {
    if (hasFile(index)) files_[index].part = copyOf(part);
}

void BS_PROM::setfiledatafile(int index, bool datafile) {
    if (hasFile(index)) files_[index].isData = datafile;
}

void BS_PROM::setfileencrypted(int index, bool encrypted) {
    if (hasFile(index)) files_[index].isEncrypted = encrypted;
}

BS_MCSPROM::BS_MCSPROM(bool up, std::int64_t offset, std::int64_t segment)
    : BS_PROM(BS_PROM_MCS, up, segment * kSegmentSize + offset),
      mcs16(UT_STR::ICompare(Port_Env::GetEnv("DOR_PROM_MCS16"), "Yes") == 0) {}

const char* BS_MCSPROM::getformatname() const { return mcs16 ? "Mcs86 (16-bit)" : BS_PROM::getformatname(); }

std::int64_t BS_MCSPROM::getmaxaddress() const { return mcs16 ? kSegmentedSize : BS_PROM::getmaxaddress(); }

const char* BS_MCSPROM::formataddress(std::int64_t address) const {
    return dorform("%04lx:%04lx", getsegment(address) & 0xFFFF, address & 0xFFFF);
}

std::uint32_t BS_MCSPROM::getsegment(std::int64_t address) const {
    const std::uint32_t upperHalf = static_cast<std::uint32_t>(address) >> 16;
    return mcs16 ? upperHalf * (0x10000 / kSegmentSize) : upperHalf;
}
