#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/Export.h"
#include "tools/bitstream/bitfile/BitstreamTypes.h"
#include "tools/bitstream/bits/BS_BITSTREAM.h"

enum BS_PROMFORMAT : std::int16_t {
    BS_PROM_MCS = 0,   // Intel hexadecimal records
    BS_PROM_EXO = 1,   // Motorola S-records
    BS_PROM_TEK = 2,   // Tektronix records
    BS_PROM_HEX = 3,   // nothing but hexadecimal digits
    BS_PROM_BIN = 4,   // nothing but the bytes
    BS_PROM_IEEE = 5,  // IEEE 1532 data
    BS_PROM_USER = 6,  // as a Bs_UserTemplate says
};

// An image: a run of bytes at its place among the addresses of a PROM.
class DORVEL_API BS_PROM {
public:
    static constexpr std::int64_t kLastAddress = 0x7FFFFFFF;
    static constexpr std::int16_t kNoRevision = -1;
    // A PROM with banks gives each revision of a design whole blocks of this many bytes.
    static constexpr std::int64_t kBlockSize = 0x100000;

    // Makes an image without data; any other number than those of BS_PROMFORMAT ends the process.
    static std::unique_ptr<BS_PROM> create(BS_PROMFORMAT format, bool up, std::int64_t start);
    BS_PROM(const BS_PROM&) = delete;
    BS_PROM& operator=(const BS_PROM&) = delete;
    virtual ~BS_PROM() = default;

    // The usual extension of such files, with its dot: ".mcs".
    virtual const char* getextension() const;
    virtual const char* getformatname() const;
    virtual BS_PROMFORMAT getformat() const { return format_; }
    // The size of the largest PROM that the format can describe.
    virtual std::int64_t getmaxaddress() const;
    // An address as messages and reports show it. The texts are dorform()'s: they are for use at once.
    virtual const char* formataddress(std::int64_t address) const;
    virtual const char* formatstart() const { return formataddress(start); }
    virtual const char* formatend() const { return formataddress(end); }

    // Replace the data, but leave `end` alone; settleend() sets it.
    void setdata(const BS_BITSTREAM* bits) { data = *bits; }
    void setdata(BS_BITSTREAM&& bits) { data = std::move(bits); }
    // Makes `end` the address of the data's last byte.
    void settleend() { end = up ? start + data.getnumbytes() - 1 : start - data.getnumbytes() + 1; }
    // Replaces the data by their compressed form (Bs_PromCompress) and settles the end. True is a failure:
    // after an error message, for a boundary below 1.
    bool compress(std::int64_t boundary);

    std::int64_t lowest() const { return std::min(start, end); }
    std::int64_t highest() const { return std::max(start, end); }
    // Whether any of its addresses lies from `low` to `high`, both included.
    bool touches(std::int64_t low, std::int64_t high) const { return highest() >= low && lowest() <= high; }

    // The files that the data came from. For an index that doesn't exist the answer is null or false, and
    // nothing changes.
    int getnumfiles() const { return static_cast<int>(files_.size()); }
    // `part` is the device that the file configures; it may be null.
    void addfile(const char* name, const char* part, bool datafile, bool encrypted);
    const char* getfilename(int index) const;
    const char* getfilepart(int index) const;
    bool isfiledatafile(int index) const { return hasFile(index) && files_[index].isData; }
    bool isfileencrypted(int index) const { return hasFile(index) && files_[index].isEncrypted; }
    void setfilepart(int index, const char* part);
    void setfiledatafile(int index, bool datafile);
    void setfileencrypted(int index, bool encrypted);

    bool up;                   // the first byte stands at `start`, and the others above it, not below
    std::uint8_t padbyte = 0;  // fills the last block of a revision
    std::int16_t revision = kNoRevision;
    std::int64_t start;
    std::int64_t end = 0;  // the address of the last byte
    BS_BITSTREAM data;
    bool matchcycle = false;  // a device waits at its start for its impedances to be matched
    bool lckcycle = false;    // a device waits at its start for its clocks to lock
    bool compressed = false;
    bool defaultrevision = false;  // the PROM starts with this revision
    std::uint32_t checksum = 0;    // the sum of the bytes that all writers so far have put out
    BS_DATAWIDTH datawidth = BS_WIDTH_8;

protected:
    BS_PROM(BS_PROMFORMAT format, bool up, std::int64_t start) : up(up), start(start), format_(format) {}

private:
    struct SourceFile {
        std::string name;
        std::optional<std::string> part;
        bool isData;
        bool isEncrypted;
    };

    bool hasFile(int index) const { return index >= 0 && index < getnumfiles(); }

    BS_PROMFORMAT format_;
    std::vector<SourceFile> files_;
};

using DARRAY_BS_PROMPTR = std::vector<std::unique_ptr<BS_PROM>>;

class DORVEL_API BS_MCSPROM : public BS_PROM {
public:
    // Makes an image that starts at the address 16 * segment + offset.
    BS_MCSPROM(bool up, std::int64_t offset, std::int64_t segment);

    const char* getformatname() const override;
    std::int64_t getmaxaddress() const override;
    // The address as "segment:offset", both in hexadecimal.
    const char* formataddress(std::int64_t address) const override;

    // The number that an extended address record holds for this address: its upper 16 bits, or a segment when
    // `mcs16` is set.
    std::uint32_t getsegment(std::int64_t address) const;
    std::uint32_t getstartsegment() const { return getsegment(start); }
    std::uint32_t getendsegment() const { return getsegment(end); }

    // Addresses are given by segments, for programmers that know no more than 1 MB. So it is when the
    // environment variable DOR_PROM_MCS16 is "Yes".
    bool mcs16;
};

// The images of the other formats differ in nothing but their format.
template <BS_PROMFORMAT kFormat>
class BS_PLAINPROM : public BS_PROM {
public:
    BS_PLAINPROM(bool up, std::int64_t start) : BS_PROM(kFormat, up, start) {}
};
using BS_EXOPROM = BS_PLAINPROM<BS_PROM_EXO>;
using BS_TEKPROM = BS_PLAINPROM<BS_PROM_TEK>;
using BS_HEXPROM = BS_PLAINPROM<BS_PROM_HEX>;
using BS_BINPROM = BS_PLAINPROM<BS_PROM_BIN>;
using BS_IEEEPROM = BS_PLAINPROM<BS_PROM_IEEE>;
using BS_USERPROM = BS_PLAINPROM<BS_PROM_USER>;
