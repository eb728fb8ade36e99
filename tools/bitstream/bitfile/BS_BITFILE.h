#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "platform/Export.h"
#include "tools/bitstream/bitfile/BitstreamTypes.h"
#include "tools/bitstream/bitfile/Bs_OptionBag.h"
#include "tools/bitstream/bits/BS_BITSTREAM.h"
#include "tools/bitstream/bits/Bs_Bitmap.h"

namespace bitimage {
class InputFile;
}

// The configuration of one device, with what its file says about it:
//
//     const auto design = BS_BITFILE::loadnewbitfile("counter.bit");
//     if (design) design->dump("counter.rbt", BS_RBT);
//
// What depends on the layout of a family's frames is left to a subclass. The device data of a part
// ("bsdata") name the function that makes its objects, one of the type Factory:
//
//     VENTRY_BS_BITFILE = create_PacketBitfile, BitFamily;
//
// One thread at a time uses this library.
class DORVEL_API BS_BITFILE {
public:
    using Factory = BS_BITFILE* (*)();
    enum Bs_ReadbackType { RDBK_CONFIG = 0, RDBK_BRAM = 1, RDBK_ALL = 2, RDBK_POSTCRC = 3 };

    // One without bits: an object of the part's family, or a plain one where none is named.
    static std::unique_ptr<BS_BITFILE> newbitfile(const char* design, const char* architecture,
                                                  const char* part, int rows, int cols);
    // Null, after an error message, for a file that can't be loaded. A part whose device data name no family
    // library ends the process.
    static std::unique_ptr<BS_BITFILE> loadnewbitfile(const char* file);
    // The same, but a header that can't be read ends the process.
    static std::unique_ptr<BS_BITFILE> getnewbitfile(const char* file);

    // The form as far as the first bytes tell. A missing or empty file also gets an error message.
    static BS_BITFORMAT isbitfile(const char* file);
    // What the header says, whether or not the part is known. The caller frees the texts with delete[].
    // False, with null and 0, when it can't be read.
    static bool getfileheader(const char* file, char** part, std::int64_t* bits, char** date);

    BS_BITFILE(const BS_BITFILE&) = delete;
    BS_BITFILE& operator=(const BS_BITFILE&) = delete;
    virtual ~BS_BITFILE();

    // Writes the file and takes its name and form. After a failure, which an error message explains, `format`
    // is BS_UNKNOWN and an old file is still there. In the form BS_1532 the keys of an encrypted design go to
    // NAME_key.isc, which only its owner can read.
    void dump(const char* file, BS_BITFORMAT form);
    // As status messages.
    void printinfo();

    void resetstream() { stream.setnumbits(0, false); }
    std::int64_t getnumstreambits() const { return stream.getnumbits(); }
    const std::uint8_t* getstreambuffer() const { return stream.bytes().data(); }
    // The earlier configuration that this one changes. One for another device ends the process.
    void setoldbitfile(std::unique_ptr<BS_BITFILE> old);
    // From the device data, where a wrong value ends the process, or else from the architecture's name, where
    // an unknown one gives a warning.
    FAMILY getfamily() const;
    VOLTS getvoltage() const;

    // Options stand in the configuration map, as the device data say, or behind the design's name:
    // "counter;UserID=1234". There only STEPPING, HW_TIMEOUT and USERID can be set, once and before the file
    // has bits. Names are of any case. A value is null when there is none, and valid until the next question
    // to any bit file.
    virtual bool setoption(const char* name, const char* value);
    virtual const char* getoption(const char* name);
    // Those that the device data list.
    virtual int getNumOptions() { return options.getnumoptions(); }
    virtual Bs_Option* getOption(const char* name) { return options.getoption(name); }
    virtual Bs_Option* getOption(int index) { return options.getoption(index); }

    // For families that have such things.
    virtual int get_padrow() { return -1; }
    virtual int get_numpad() { return 0; }
    virtual void setreadback() {}
    virtual bool isreadback() { return false; }
    virtual void setmfw() {}
    virtual bool ismfw() { return false; }
    virtual void setcor(short, char) {}
    virtual const char* getcor() { return nullptr; }
    virtual void setctl(short, char) {}
    virtual const char* getctl() { return nullptr; }

    // Daisy chains: this stream comes to carry those of `count` further devices, whose own streams are used
    // up on the way. A chain that can't work ends the process.
    virtual void chain(int count, BS_BITFILE** others);
    // Of families with a length count only.
    virtual void legacy_chain(int count, BS_BITFILE** others);
    virtual void bpi_chain(int count, BS_BITFILE** others, bool parallel, bool upward);

    // What every family provides; here they end the process. The third appends the device's frames.
    virtual void stream2map();
    virtual void map2stream();
    virtual void addmap2stream(BS_BITSTREAM& to);

    // How many bits of the streams differ, those that only one has included.
    virtual std::int64_t compare(const BS_BITFILE* other, bool verbose);

    // In bits: the first line of the text form, a frame, a line, all frames.
    virtual int getrawheaderlen() { return 40; }
    virtual int getrawlinelen() { return rows; }
    virtual int getlinelen() { return getrawlinelen(); }
    virtual std::int64_t getrawstreamlen() { return std::int64_t{getrawlinelen()} * cols; }

    // A part that can't do it gets a warning instead.
    virtual void setexpressmode(bool on);
    virtual void setpartial(bool on);
    virtual bool partial_compatible() { return false; }

    // Where a bit of the map stands in the stream.
    virtual std::int64_t get_mapoffset(int row, int col) { return std::int64_t{rows} * col + row; }
    virtual int get_frameoffset(int row, int) { return rows - row; }
    virtual int get_frame(int, int col) { return col + 1; }
    virtual int get_start() { return 0; }
    virtual int get_stop() { return 0; }
    virtual int get_postamble() { return 0; }

    // The bit of the map that lets a device ignore the length count. False where there is no such bit.
    virtual bool disable_lc();
    virtual bool lc_disabled();

    virtual bool RdbkBuffer2Map(const std::uint8_t*, Bs_ReadbackType, int) { return false; }
    // How many bits of the maps differ where the mask, if there is one, is 0; -1 when they can't be compared.
    // Unless `verbose` is 0 messages tell the result, if it is negative also each bit.
    virtual std::int64_t MaskAndCompare(const BS_BITFILE* other, const BS_BITFILE* mask, std::int8_t verbose);
    // -1 when the device data don't tell.
    virtual int getReadbackLength(Bs_ReadbackType type);

    // One link of a chain that a PROM feeds, called from the last device (with null) to the first, whose
    // position is 1. These two answer false, after an error message, for what the family can't do.
    virtual bool prom_chain(BS_BITFILE* next, BS_CHAINTYPE type, int position, bool upward);
    // Arranges the stream for a configuration port of this width.
    virtual bool ChangeBitOrder(BS_DATAWIDTH width);

    BS_BITFORMAT format = BS_UNKNOWN;  // of the file last loaded or dumped
    std::string typeText;              // only the text form has one
    std::string designName;
    std::string fileName;
    std::string partName;
    std::string archName;
    std::string dateText;  // "Thu Jan  1 00:00:00 1970\n"
    int rows = -1;         // of the configuration map
    int cols = -1;
    BS_BITSTREAM stream;
    std::unique_ptr<Bs_Bitmap> configMap;  // if the family has made one, dump() takes the bits from here
    bool useBitCounter = true;             // legacy_chain() counts with BS_BITCOUNTER, not by the older rule

protected:
    BS_BITFILE();
    // Dated now, and without device data.
    BS_BITFILE(const char* design, const char* architecture, const char* part, int rows, int cols);
    // Also opens the device data and makes the options that they list.
    void init(const char* design, const char* architecture, const char* part, int rows, int cols);

    // The error message of prom_chain().
    void refuseChainType() const;

    std::unique_ptr<Bs_Bitmap> secondMap;  // for the family's own use
    std::unique_ptr<BS_BITFILE> oldBitfile;
    Bs_OptionBag options;
    std::unique_ptr<PM_DEVKEY> deviceData;
    bool asciiTarget = true;  // false once it was dumped in another form than text
    bool expressMode = false;
    bool expressCompatible = false;
    bool partialMode = false;

private:
    class LegacyChain;
    struct MapBit;

    // The two passes of the factories: a plain object with the header, then one of its family with
    // everything.
    static std::unique_ptr<BS_BITFILE> loadHeader(const char* file);
    static std::unique_ptr<BS_BITFILE> loadIntoFamily(std::unique_ptr<BS_BITFILE> header);
    void addOptions(const char* key);
    bool openDeviceData();
    std::optional<MapBit> lengthCountBit();

    // These answer true for a failure. With `lookup` the part must be known, and gives the size of the map.
    bool load(const char* file, bool headerOnly, bool lookup);
    bool loadneobits(bitimage::InputFile& in, bool headerOnly);
    bool loadrawbits(bitimage::InputFile& in, bool headerOnly, bool lookup);
    bool loaddorbits(bitimage::InputFile& in, bool headerOnly, bool lookup);
    bool lookUpPart(bool architectureIsGiven);
    bool loadBytes(bitimage::InputFile& in, std::int64_t bits, bool headerOnly);
};
