#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/Export.h"
#include "tools/bitstream/bitfile/BitstreamTypes.h"

class BS_BITFILE;
class BS_BITSTREAM;
class UT_TIMESTAMP;
namespace Port {
class Stream;
}

// The registers of a PROM with banks, here as they are erased.
struct BS_DATAREGISTERS {
    // For each revision: bits 0-1 its first block, 2-3 its last one; bit 4 is 0 when it is there, bit 5 when
    // it is compressed.
    std::array<std::uint8_t, 4> btc = {0xFF, 0xFF, 0xFF, 0xFF};
    std::uint16_t sucr = 0xFFFF;  // bits 0-1: the revision to start with
    std::uint8_t done = 0xCF;     // bit n is 0 when block n holds data
};

// Writes an IEEE 1532 data file and keeps its two checks on the way. A file is the header, data sections, the
// trailer and the transmission CRC, in this order and from a new object or one whose CRCs were initialised.
class DORVEL_API Bs_IscFile {
public:
    // The transmission CRC is the CRC-16/IBM-SDLC of the text without its line ends. The print functions
    // count what they write; compute_transmission_crc() and dft_crc_buffer() count other text.
    void init_transmission_crc() { transmissionCrc_ = kInitialTransmissionCrc; }
    void compute_transmission_crc(char c);
    void dft_crc_buffer(std::string_view text);
    std::uint16_t transmission_crc_result() const { return static_cast<std::uint16_t>(~transmissionCrc_); }

    // The data CRC is taken of the bits of all data sections: their remainder by the polynomial of CRC-32,
    // with nothing appended.
    void init_DataCrc() { dataCrc_ = 0; }
    void computeDataCrc(int bit);
    std::uint32_t DataCrc_result() const { return dataCrc_; }

    // The value of a hexadecimal digit; any other character ends the process.
    static int cvt_ctoi(char c);
    // Appends the digit whose bits are those of text[index] in reverse order; 'F' for what is no digit.
    static void bitSwap(const char* text, int index, std::string& out);

    // The entity is called "entity_package", or just "entity" when `package` is null.
    void print_1532_header(Port::Stream* out, const UT_TIMESTAMP* time, const char* entity,
                           const char* package);
    void print_trailer(Port::Stream* out);
    void print_dft_crc(Port::Stream* out) const;
    void print_data_crc(Port::Stream* out);

    // Ends the process for a family whose configurations can't be written.
    static void require_writer(FAMILY family);
    // The first writes the data section of a configuration by the writer of its family, which is one of the
    // other four. A last item that isn't full is filled up with ones.
    void print_prgm_data_fpga(Port::Stream* out, BS_BITFILE* file);
    void print_prgm_data_tornel(Port::Stream* out, BS_BITFILE* file);
    void print_prgm_data_tornel2(Port::Stream* out, BS_BITFILE* file);
    void print_prgm_data_tornel4(Port::Stream* out, BS_BITFILE* file);
    void print_prgm_data_brisca3a(Port::Stream* out, BS_BITFILE* file);
    // Writes the data section of the keys: the file's options "Key0", "Keyseq0" and so on, as many as its
    // option "numkeys" says. Without keys nothing is written.
    void print_prgm_key(Port::Stream* out, BS_BITFILE* file);

    // Write the data sections of a PROM without banks, of one with banks, and of the registers of the latter.
    // Bits behind the last whole byte are left out.
    void print_prgm_data_sprom(Port::Stream* out, const BS_BITSTREAM* bits);
    void print_prgm_data_bank_sprom(Port::Stream* out, const BS_BITSTREAM* bits);
    void print_prgm_data_registers(Port::Stream* out, const BS_DATAREGISTERS& registers);

private:
    using Bytes = std::span<const std::uint8_t>;
    static constexpr std::uint16_t kInitialTransmissionCrc = 0xFFFF;

    void print(Port::Stream* out, std::string_view text);
    void feedData(std::uint8_t byte);
    void beginFpgaArray(Port::Stream* out, const BS_BITFILE& file, std::string_view item);
    void endArray(Port::Stream* out, std::string_view closing);
    void printGroups(Port::Stream* out, const BS_BITFILE& file, std::size_t groupSize, std::size_t perLine,
                     std::size_t skipped);
    void printChunks(Port::Stream* out, Bytes bytes, std::size_t chunkSize);

    std::uint16_t transmissionCrc_ = kInitialTransmissionCrc;
    std::uint32_t dataCrc_ = 0;
};
