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

    // Makes a bit file without bits: an object of the part's family, or a plain BS_BITFILE where the device
    // data name no family. `rows` and `cols` are the size of its configuration map.
    static std::unique_ptr<BS_BITFILE> newbitfile(const char* design, const char* architecture,
                                                  const char* part, int rows, int cols);
    // Loads a file into an object of its part's family. Null, after an error message, for a file that can't
    // be loaded. A part whose device data name no family library ends the process.
    static std::unique_ptr<BS_BITFILE> loadnewbitfile(const char* file);
    // Loads like loadnewbitfile(), but a header that can't be read ends the process.
    static std::unique_ptr<BS_BITFILE> getnewbitfile(const char* file);

    // Answers the form of the file as far as its first bytes tell, else BS_UNKNOWN. A missing or empty file
    // also gets an error message.
    static BS_BITFORMAT isbitfile(const char* file);
    // Stores what the header of the file says, whether or not the part is known. The caller frees the texts
    // with delete[]. False, with null and 0 stored, when the header can't be read.
    static bool getfileheader(const char* file, char** part, std::int64_t* bits, char** date);

    BS_BITFILE(const BS_BITFILE&) = delete;
    BS_BITFILE& operator=(const BS_BITFILE&) = delete;
    virtual ~BS_BITFILE();

    // Writes the file and takes its name and form. After a failure, which an error message explains, `format`
    // is BS_UNKNOWN and an old file is still there. In the form BS_1532 the keys of an encrypted design go to
    // NAME_key.isc, which only its owner can read.
    void dump(const char* file, BS_BITFORMAT form);
    // Prints the header, the options and the readback lengths as status messages.
    void printinfo();

    void resetstream() { stream.setnumbits(0, false); }
    std::int64_t getnumstreambits() const { return stream.getnumbits(); }
    const std::uint8_t* getstreambuffer() const { return stream.bytes().data(); }
    // Takes the earlier configuration that this one is a change of. One for another device ends the process.
    void setoldbitfile(std::unique_ptr<BS_BITFILE> old);
    // Family and core voltage come from the device data, where a wrong value ends the process. Where these
    // say nothing, the architecture's name tells them; for an unknown one there is a warning, and the answer
    // is FAMILY_UNKNOWN or VOLTS_UNKNOWN.
    FAMILY getfamily() const;
    VOLTS getvoltage() const;

    // Options stand in the configuration map, as the device data say, or behind the design's name:
    // "counter;UserID=1234". There only STEPPING, HW_TIMEOUT and USERID can be set, once and before the file
    // has bits. Names are compared in any case. setoption() answers false when the option can't be set so;
    // getoption() answers null when it has no value. The text is valid until the next question to any bit
    // file.
    virtual bool setoption(const char* name, const char* value);
    virtual const char* getoption(const char* name);
    // The options that the device data list. Null when there is no such option.
    virtual int getNumOptions() { return options.getnumoptions(); }
    virtual Bs_Option* getOption(const char* name) { return options.getoption(name); }
    virtual Bs_Option* getOption(int index) { return options.getoption(index); }

    // These ten are hooks that the class of a family may override. In this class the setters do nothing, and
    // each answer means that there is no such thing. The library itself asks only for the texts of getcor()
    // and getctl(), which printinfo() shows.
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

    // Joins a daisy chain: afterwards the stream of this first device carries those of the `count` further
    // devices as well, in the order of the chain. Their own streams are changed on the way. A chain that
    // can't work ends the process.
    virtual void chain(int count, BS_BITFILE** others);
    // Joins a chain in which all devices are of families with a length count.
    virtual void legacy_chain(int count, BS_BITFILE** others);
    virtual void bpi_chain(int count, BS_BITFILE** others, bool parallel, bool upward);

    // Make the configuration map from the stream, the stream from the map, and append the device's frames to
    // another stream. Each family has its own; those of this class end the process.
    virtual void stream2map();
    virtual void map2stream();
    virtual void addmap2stream(BS_BITSTREAM& to);

    // Answers how many bits of the two streams differ; bits that only the longer one has count too. With
    // `verbose` a status message names each bit that both have and that differs.
    virtual std::int64_t compare(const BS_BITFILE* other, bool verbose);

    // Lengths in bits: of the first line in the text form, of one frame, of any other line in the text form,
    // and of all frames together. The text form has a first line of its own only where its other lines are as
    // long as a frame.
    virtual int getrawheaderlen() { return 40; }
    virtual int getrawlinelen() { return rows; }
    virtual int getlinelen() { return getrawlinelen(); }
    virtual std::int64_t getrawstreamlen() { return std::int64_t{getrawlinelen()} * cols; }

    // Switch the express mode and partial configuration on or off. Where the part can't do it, there is a
    // warning, and nothing changes.
    virtual void setexpressmode(bool on);
    virtual void setpartial(bool on);
    virtual bool partial_compatible() { return false; }

    // These six, too, are for the class of a family, which can tell by them where the bit of the map at this
    // row and column stands in the stream. Nothing in the library asks for them.
    virtual std::int64_t get_mapoffset(int row, int col) { return std::int64_t{rows} * col + row; }
    virtual int get_frameoffset(int row, int) { return rows - row; }
    virtual int get_frame(int, int col) { return col + 1; }
    virtual int get_start() { return 0; }
    virtual int get_stop() { return 0; }
    virtual int get_postamble() { return 0; }

    // Set, and ask for, the bit of the map that makes a device ignore the length count. False also where
    // there is no such bit or no map.
    virtual bool disable_lc();
    virtual bool lc_disabled();

    // For families that make the configuration map from the data of a readback. This class does nothing and
    // answers false.
    virtual bool RdbkBuffer2Map(const std::uint8_t*, Bs_ReadbackType, int) { return false; }
    // Answers how many bits of the two maps differ where the mask is 0, or -1 when the maps can't be
    // compared. Without a mask (null) all bits count. With a `verbose` other than 0 an error message tells
    // the number or the obstacle; a negative one also lists each bit.
    virtual std::int64_t MaskAndCompare(const BS_BITFILE* other, const BS_BITFILE* mask, std::int8_t verbose);
    // The number of bits that such a readback gives, or -1 when the device data don't tell.
    virtual int getReadbackLength(Bs_ReadbackType type);

    // Makes this device pass the stream of the next one on, in a chain that a PROM feeds. The calls go from
    // the last device, whose `next` is null, to the first, whose `position` is 1; `upward` tells that the
    // PROM is read by ascending addresses. False, after an error message, for a chain that the family can't
    // form.
    virtual bool prom_chain(BS_BITFILE* next, BS_CHAINTYPE type, int position, bool upward);
    // Arranges the stream for a configuration port of this width. False, after an error message, for a width
    // that the family doesn't have.
    virtual bool ChangeBitOrder(BS_DATAWIDTH width);

    BS_BITFORMAT format = BS_UNKNOWN;  // the form of the file that was last loaded or dumped
    std::string typeText;              // only the text form has one
    std::string designName;
    std::string fileName;
    std::string partName;
    std::string archName;
    std::string dateText;  // "Thu Jan  1 00:00:00 1970\n"
    int rows = -1;         // the size of the configuration map, with `cols`
    int cols = -1;
    BS_BITSTREAM stream;
    std::unique_ptr<Bs_Bitmap> configMap;  // if the family has made one, dump() takes the bits from here
    bool useBitCounter = true;             // legacy_chain() counts with BS_BITCOUNTER, not by the older rule

protected:
    BS_BITFILE();
    // Makes a file with the present date, and without device data.
    BS_BITFILE(const char* design, const char* architecture, const char* part, int rows, int cols);
    // Sets the header, opens the part's device data and makes the options that they list.
    void init(const char* design, const char* architecture, const char* part, int rows, int cols);

    // Issues the error message for a chain type that the family can't do.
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
