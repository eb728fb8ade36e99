#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/Export.h"
#include "tools/bitstream/prom/BS_PROM.h"

// The file of one PROM, to be written from a list of images or to be read:
//
//     BS_MCSFILE file("counter.mcs", &images);
//     const bool failed = file.checkloads() || file.write(0, file.promsize);
//
// The operations answer true for a failure, which an error message explains. A file that could not be written
// whole is not there afterwards, or still is the old one.
class DORVEL_API BS_PROMFILE {
public:
    BS_PROMFILE(const BS_PROMFILE&) = delete;
    BS_PROMFILE& operator=(const BS_PROMFILE&) = delete;
    virtual ~BS_PROMFILE() = default;

    // Gives `current` the data bytes in the order of the file; addresses and gaps are lost, with a warning
    // when that moves any. Only MCS, EXO, TEK and HEX files can be read, and none with a damaged record.
    virtual bool read();
    // Writes what the images have from address `start` up to, but without, `end`. In the file, `start`
    // becomes address 0.
    virtual bool write(std::int64_t start, std::int64_t end) = 0;
    // Writes all images. A format that fills gaps goes on to the end of the PROM or, while `promsize` is 0,
    // to the last byte of the images.
    virtual bool writeall();

    // Checks that no images overlap, and that none leaves the PROM or the addresses of its format. True is a
    // failure. Status messages list the images that are in order. While `promsize` is 0, it becomes the
    // smallest power of two, from 1024 on, that holds them all.
    bool checkloads();
    // Makes the same check, but issues nothing but error messages and leaves `promsize` alone.
    bool checkplacement() const;
    // Whether no image has an address from `low` to `high`, both included.
    bool israngeempty(std::int64_t low, std::int64_t high) const;
    // The sum of the bytes that this object has written, with the fill byte for each address without data.
    // HEX and BIN files have no such addresses.
    std::uint32_t getchecksum() const { return checksum; }

    bool swap = true;       // the bits of each byte are reversed, on the way into the file and out of it
    bool padtoend = false;  // a user's format is filled up to the end of the range
    std::uint8_t fill = 0;  // stands at addresses without data
    std::string filename;
    std::unique_ptr<BS_BITSTREAM> current;  // what was read
    std::int64_t promsize = 0;              // in bytes, 0 while it isn't known

protected:
    // The list isn't copied and must live as long as this object; null stands for an empty one.
    BS_PROMFILE(const char* filename, const DARRAY_BS_PROMPTR* proms);
    // The end that writeall() uses for a format that fills gaps.
    std::int64_t filledEnd() const;

    const DARRAY_BS_PROMPTR& proms;
    std::uint32_t checksum = 0;

private:
    bool findMisplaced(bool listOthers) const;
};

// Data records have 16 bytes, or as many from 17 to 127 as the environment variable DOR_PROM_MCS_LENGTH says.
class DORVEL_API BS_MCSFILE : public BS_PROMFILE {
public:
    BS_MCSFILE(const char* filename, const DARRAY_BS_PROMPTR* proms) : BS_PROMFILE(filename, proms) {}
    bool read() override;
    bool write(std::int64_t start, std::int64_t end) override;
};

// The file has S1 records, and S2 records from the first image on that needs them.
class DORVEL_API BS_EXOFILE : public BS_PROMFILE {
public:
    BS_EXOFILE(const char* filename, const DARRAY_BS_PROMPTR* proms) : BS_PROMFILE(filename, proms) {}
    bool read() override;
    bool write(std::int64_t start, std::int64_t end) override;
};

class DORVEL_API BS_TEKFILE : public BS_PROMFILE {
public:
    BS_TEKFILE(const char* filename, const DARRAY_BS_PROMPTR* proms) : BS_PROMFILE(filename, proms) {}
    bool read() override;
    bool write(std::int64_t start, std::int64_t end) override;
};

// The file has the images in the order of their list, without the gaps between them; a warning names the
// first address that this moves. All stand in one line, unless the environment variable DOR_PROM_HEX_LENGTH
// asks for lines of 16 or more bytes.
class DORVEL_API BS_HEXFILE : public BS_PROMFILE {
public:
    BS_HEXFILE(const char* filename, const DARRAY_BS_PROMPTR* proms) : BS_PROMFILE(filename, proms) {}
    bool read() override;
    bool write(std::int64_t start, std::int64_t end) override;
};

// The file has the images in the order of their list, without the gaps between them; a warning names the
// first address that this moves. It can't be read back.
class DORVEL_API BS_BINFILE : public BS_PROMFILE {
public:
    BS_BINFILE(const char* filename, const DARRAY_BS_PROMPTR* proms) : BS_PROMFILE(filename, proms) {}
    bool write(std::int64_t start, std::int64_t end) override;
};

// The file has the whole range, for the PROM that `partname` names (Bs_PromList). One with banks also gets
// its registers.
class DORVEL_API BS_IEEEFILE : public BS_PROMFILE {
public:
    BS_IEEEFILE(const char* filename, const DARRAY_BS_PROMPTR* proms, const char* partname);
    bool write(std::int64_t start, std::int64_t end) override;
    bool writeall() override { return write(0, filledEnd()); }

    std::string partname;
};

// The file is laid out as a control file says (Bs_UserTemplate), which also decides `swap`. A null
// `controlfile` stands for the installation's "default.pft".
class DORVEL_API BS_USERFILE : public BS_PROMFILE {
public:
    BS_USERFILE(const char* filename, const DARRAY_BS_PROMPTR* proms, const char* controlfile);
    bool write(std::int64_t start, std::int64_t end) override;
    bool writeall() override { return write(0, filledEnd()); }

    std::string controlfile;
};

// Makes an object that can read this file, chosen by the file's first character. Null when no format begins
// so, and for a pipe or a device. A file that can't be opened ends the process.
DORVEL_API std::unique_ptr<BS_PROMFILE> make_promfile(const char* path);
