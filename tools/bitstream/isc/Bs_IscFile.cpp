#include "tools/bitstream/isc/Bs_IscFile.h"

#include <algorithm>
#include <ranges>

#include "foundation/portability/files/Port_Version.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/bytes/BitOrder.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"
#include "utilities/text/UT_TIMESTAMP.h"

using namespace bitimage;

namespace {

constexpr std::string_view kNextLine = "\n\t\t";

// What eight steps make of the byte that leaves each register.
constexpr auto kTransmissionSteps = [] {
    constexpr std::uint16_t kReflectedPolynomial = 0x8408;
    std::array<std::uint16_t, 256> steps{};
    for (std::uint16_t byte = 0; byte < steps.size(); ++byte) {
        std::uint16_t crc = byte;
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? kReflectedPolynomial : 0);
        steps[byte] = crc;
    }
    return steps;
}();

constexpr std::uint32_t shiftedIn(std::uint32_t crc, bool bit) {
    constexpr std::uint32_t kPolynomial = 0x04C11DB7;
    return (crc << 1 | bit) ^ (crc >> 31 ? kPolynomial : 0);
}
constexpr auto kDataSteps = [] {
    std::array<std::uint32_t, 256> steps{};
    for (std::uint32_t byte = 0; byte < steps.size(); ++byte) {
        steps[byte] = byte << 24;
        for (int bit = 0; bit < 8; ++bit) steps[byte] = shiftedIn(steps[byte], false);
    }
    return steps;
}();

// An item is a number whose lowest bit is shifted first. Bytes that it lacks are ones.
void appendFpgaItem(std::string& text, std::span<const std::uint8_t> bytes, std::size_t size) {
    text.append(2 * (size - bytes.size()), 'F');
    for (const std::uint8_t byte : bytes | std::views::reverse) appendHex(text, platform::reversedByte(byte));
}

using FpgaWriter = void (Bs_IscFile::*)(Port::Stream*, BS_BITFILE*);

constexpr std::pair<FAMILY, FpgaWriter> kFpgaWriters[] = {
    {FAMILY_TORNEL, &Bs_IscFile::print_prgm_data_tornel},
    {FAMILY_TORNEL2, &Bs_IscFile::print_prgm_data_tornel2},
    {FAMILY_TORNEL4, &Bs_IscFile::print_prgm_data_tornel4},
    {FAMILY_BRISCA3E, &Bs_IscFile::print_prgm_data_tornel4},
    {FAMILY_TORNEL5, &Bs_IscFile::print_prgm_data_tornel4},
    {FAMILY_TORNEL6, &Bs_IscFile::print_prgm_data_tornel4},
    {FAMILY_BRISCA3A, &Bs_IscFile::print_prgm_data_brisca3a},
    {FAMILY_BRISCA6, &Bs_IscFile::print_prgm_data_brisca3a},
};

FpgaWriter writerOf(FAMILY family) {
    for (const auto& [known, writer] : kFpgaWriters) {
        if (known == family) return writer;
    }
    BS_MESSAGE.issueUserFatal(kFailure,
                              "The creation of IEEE 1532 format files is not currently supported.\n");
}

// The place of the key in its sequence (single, first, middle or last), then the key.
std::string keyItem(BS_BITFILE& file, int index) {
    constexpr std::string_view kPlaces = "SFML", kNoKey = "00000000000000";
    const char* const sequence = file.getoption(Port::formatted("Keyseq%d", index).c_str());
    const std::size_t place = sequence ? kPlaces.find(UT_STR::ToUpper(*sequence)) : kPlaces.npos;
    std::string item = Port::formatted("%02d", place == kPlaces.npos ? 0 : place);
    const char* const key = file.getoption(Port::formatted("Key%d", index).c_str());
    return item.append(key && *key ? key : kNoKey);
}

std::span<const std::uint8_t> wholeBytesOf(const BS_BITSTREAM& bits) {
    return bits.bytes().first(std::min<std::size_t>(bits.bytes().size(), bits.getnumbits() / 8));
}

// Takes up to `size` bytes off the front.
std::span<const std::uint8_t> takeFrom(std::span<const std::uint8_t>& bytes, std::size_t size) {
    const auto taken = bytes.first(std::min(size, bytes.size()));
    bytes = bytes.subspan(taken.size());
    return taken;
}

}  // namespace

void Bs_IscFile::compute_transmission_crc(char c) {
    if (c == '\r' || c == '\n') return;
    transmissionCrc_ =
        transmissionCrc_ >> 8 ^ kTransmissionSteps[static_cast<std::uint8_t>(transmissionCrc_ ^ c)];
}

void Bs_IscFile::dft_crc_buffer(std::string_view text) {
    for (const char c : text) compute_transmission_crc(c);
}

void Bs_IscFile::computeDataCrc(int bit) { dataCrc_ = shiftedIn(dataCrc_, bit != 0); }

// The most significant bit first.
void Bs_IscFile::feedData(std::uint8_t byte) {
    dataCrc_ = (dataCrc_ << 8 | byte) ^ kDataSteps[dataCrc_ >> 24];
}

int Bs_IscFile::cvt_ctoi(char c) {
    const std::uint8_t value = platform::valueOfHexDigit(c);
    if (value != platform::kNoHexDigit) return value;
    BS_MESSAGE.issueFatal(kFailure, "Invalid Hex char '%c' encounted during Data CRC Calculations\n", c);
}

void Bs_IscFile::bitSwap(const char* text, int index, std::string& out) {
    out += platform::kUpperHexDigits[platform::reversedByte(platform::valueOfHexDigit(text[index])) >> 4];
}

void Bs_IscFile::print(Port::Stream* out, std::string_view text) {
    out->write(reinterpret_cast<const unsigned char*>(text.data()), text.size());
    dft_crc_buffer(text);
}

void Bs_IscFile::print_1532_header(Port::Stream* out, const UT_TIMESTAMP* time, const char* entity,
                                   const char* package) {
    print(out, "IEEE_1532_Data\n");
    print(out, "(Header\t\t(STD_Version STD_1532_2001\n");
    print(out, localTime("\t\tCreation_Date %Y%m%d.%H%M\n", time->get_absolute_time()));
    print(out,
          Port::formatted("\t\tCreator  \"%s\"\n", Port::Version::toString("Dedudivid", DORVEL_RELEASE)));
    print(out, Port::formatted(package ? "\t\tEntity %s_%s\n" : "\t\tEntity %s\n", entity, package));
    print(out, "\t\t)\n");
}

void Bs_IscFile::print_trailer(Port::Stream* out) { print(out, ")\n"); }

void Bs_IscFile::print_dft_crc(Port::Stream* out) const {
    *out << Port::formatted("%x\n", transmission_crc_result()).c_str();
}

void Bs_IscFile::print_data_crc(Port::Stream* out) {
    print(out, Port::formatted("\t\tdata_CRC (%x)\n", dataCrc_));
}

void Bs_IscFile::require_writer(FAMILY family) { writerOf(family); }

void Bs_IscFile::print_prgm_data_fpga(Port::Stream* out, BS_BITFILE* file) {
    (this->*writerOf(file->getfamily()))(out, file);
}

void Bs_IscFile::beginFpgaArray(Port::Stream* out, const BS_BITFILE& file, std::string_view item) {
    for (const std::uint8_t byte : file.stream.bytes()) feedData(byte);
    print(out, "Data\t\tarray (\n");
    print(out, item);
}

void Bs_IscFile::endArray(Port::Stream* out, std::string_view closing) {
    print(out, ")\n");
    print_data_crc(out);
    print(out, closing);
}

// The whole stream is one item.
void Bs_IscFile::print_prgm_data_tornel(Port::Stream* out, BS_BITFILE* file) {
    constexpr std::size_t kBytesPerLine = 16;
    beginFpgaArray(out, *file, "\t\tInitialize (\n\t\t");
    std::string line;
    for (Bytes bytes = file->stream.bytes(); !bytes.empty(); line.clear()) {
        const Bytes last = bytes.last(std::min(bytes.size(), kBytesPerLine));
        bytes = bytes.first(bytes.size() - last.size());
        appendFpgaItem(line, last, last.size());
        if (last.size() == kBytesPerLine) line += kNextLine;
        print(out, line);
    }
    endArray(out, "\t)\n");
}

void Bs_IscFile::printGroups(Port::Stream* out, const BS_BITFILE& file, std::size_t groupSize,
                             std::size_t perLine, std::size_t skipped) {
    beginFpgaArray(out, file, "\t\tRepeat (\n\t\t");
    Bytes bytes = file.stream.bytes();
    takeFrom(bytes, skipped * groupSize);
    for (std::string line; !bytes.empty(); line = kNextLine) {
        for (std::size_t i = 0; i < perLine && !bytes.empty(); ++i) {
            appendFpgaItem(line, takeFrom(bytes, groupSize), groupSize);
            if (!bytes.empty()) line += ", ";
        }
        print(out, line);
    }
    endArray(out, "\t)\n");
}

// Without the first item, which holds the dummy word and the synchronisation word.
void Bs_IscFile::print_prgm_data_tornel2(Port::Stream* out, BS_BITFILE* file) {
    printGroups(out, *file, 8, 3, 1);
}
void Bs_IscFile::print_prgm_data_tornel4(Port::Stream* out, BS_BITFILE* file) {
    printGroups(out, *file, 4, 6, 0);
}
void Bs_IscFile::print_prgm_data_brisca3a(Port::Stream* out, BS_BITFILE* file) {
    printGroups(out, *file, 2, 12, 0);
}

void Bs_IscFile::print_prgm_key(Port::Stream* out, BS_BITFILE* file) {
    constexpr int kKeysPerLine = 3;
    const int count = UT_STR::AToI(file->getoption("numkeys"));
    if (count < 1) return;
    print(out, "Data\t\tkey (\n");
    print(out, "\t\tInitialize (\n\t\t" + keyItem(*file, 0) + ")\n");
    print(out, "\t\tRepeat (\n\t\t");
    for (int i = 1; i < count; ++i) {
        if (i > 1) print(out, ", ");
        if (i % kKeysPerLine == 0) print(out, kNextLine);
        print(out, keyItem(*file, i));
    }
    print(out, ")\n\t)\n");
}

// The first chunk in an item of its own, the others in one that is left open. The bytes of a PROM already
// have the bit that is shifted first at their low end.
void Bs_IscFile::printChunks(Port::Stream* out, Bytes bytes, std::size_t chunkSize) {
    const auto printNext = [&](std::string text) {
        const Bytes chunk = takeFrom(bytes, chunkSize);
        for (const std::uint8_t byte : chunk) feedData(platform::reversedByte(byte));
        for (const std::uint8_t byte : chunk | std::views::reverse) appendHex(text, byte);
        print(out, text);
    };
    printNext("\t\tInitialize (");
    printNext(")\n\t\tRepeat     (");
    while (!bytes.empty()) printNext(",\n\t\t\t\t\t");
}

void Bs_IscFile::print_prgm_data_sprom(Port::Stream* out, const BS_BITSTREAM* bits) {
    constexpr std::int64_t kBitsOfLargeProm = 0x200000;
    constexpr std::size_t kSmallChunk = 256, kLargeChunk = 512;
    print(out, "Data\t\tarray (\n");
    printChunks(out, wholeBytesOf(*bits), bits->getnumbits() < kBitsOfLargeProm ? kSmallChunk : kLargeChunk);
    endArray(out, "\t)\n");
}

void Bs_IscFile::print_prgm_data_bank_sprom(Port::Stream* out, const BS_BITSTREAM* bits) {
    constexpr std::size_t kChunk = 32, kBankSize = 0x100000;
    Bytes bytes = wholeBytesOf(*bits);
    for (int bank = 0; !bytes.empty(); ++bank) {
        if (bank > 0) print(out, ")\n\t\t),\n");
        print(out, Port::formatted("Data\t\tarray%d (\n", bank));
        printChunks(out, takeFrom(bytes, kBankSize), kChunk);
    }
    endArray(out, "\t\t)\n");
}

void Bs_IscFile::print_prgm_data_registers(Port::Stream* out, const BS_DATAREGISTERS& registers) {
    constexpr int kFieldBits = 6;
    std::uint32_t btc = ~0u;
    for (const std::uint8_t field : registers.btc | std::views::reverse)
        btc = btc << kFieldBits | (field & ((1 << kFieldBits) - 1));
    print(out, Port::formatted("Data\t\tBTC (Initialize (%08X)),\n", btc));
    print(out, Port::formatted("Data\t\tSUCR (Initialize (%04X)),\n", registers.sucr));
    print(out, Port::formatted("Data\t\tDONE (Initialize (%02X)),\n", registers.done));
}
