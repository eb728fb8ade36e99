#pragma once

#include <map>
#include <string>

#include "platform/Export.h"
#include "tools/bitstream/prom/BS_PROM.h"

class UT_CMDARGS;

// The PROM generator, which a program becomes with
//
//     const UT_CMDARGS args(argc, argv, BS_TESSEL::getcmdformat(), nullptr, 0);
//     return args.iserror() ? 1 : args.gaveusage() ? 0 : BS_TESSEL(&args).makeprom();
//
// "tessel -h" explains the switches.
class DORVEL_API BS_TESSEL {
public:
    // The command line isn't copied and must live as long as this object.
    explicit BS_TESSEL(const UT_CMDARGS* args) : args_(*args) {}

    static const char* getcmdformat();

    // Writes the PROM files and their reports. Answers 0, or 1 after a failure that error messages explain;
    // files that were finished before it stay. A bit file that can't be loaded and a chain that can't work
    // end the process with 1. Once a command line has asked for the old way of chaining (-y), all later ones
    // of the process get it.
    unsigned char makeprom();

    // Reads from the device data of this name which options "-g" may note in the description of a PROM. Null
    // stands for "proms".
    void loadOptionsData(const char* module);
    // Notes an option in the descriptions of the PROMs, as "-g name:value" does. False, after an error
    // message, for an unknown name, a wrong value, and a name that was set before.
    bool setGeneralOption(const char* name, const char* value);

    // `count` becomes the number of PROMs that stand side by side to fill the FPGA's port, or 0 when one
    // fills it. `proms` is how many there are, `datawidth` the width of one, `configwidth` that of the port.
    // True is a failure, which an error message explains: another number is needed, or the port is too
    // narrow.
    static bool getparallelproms(int& count, int proms, BS_DATAWIDTH datawidth, BS_DATAWIDTH configwidth);
    // Deals the words of each image out to `parallel` new ones at the same start, and leaves it empty. `out`
    // gets those of the first PROM, then those of the second, and so on.
    static void splitimages(DARRAY_BS_PROMPTR& images, DARRAY_BS_PROMPTR& out, int parallel,
                            BS_DATAWIDTH datawidth);
    // Moves the first `keep` of every `group` bytes from the source to the end of the target; the others
    // stay.
    static void takebytes(BS_BITSTREAM& source, BS_BITSTREAM& target, int keep, int group);

private:
    const UT_CMDARGS& args_;
    std::map<std::string, std::string> knownOptions_;  // with a regular expression for their values
    std::map<std::string, std::string> generalOptions_;
};
