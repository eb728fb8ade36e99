#pragma once

#include <iosfwd>
#include <string>
#include <utility>
#include <vector>

// The FPGAs that an installation knows, as devices.txt lists them. The comment at its beginning says what
// the words mean.
struct Catalogue {
    // Names and codes without their leading ones.
    using Instructions = std::vector<std::pair<std::string, unsigned>>;

    struct Device {
        std::string name;
        bool isNewChip;  // no other one in front of it has the same
        unsigned chip;
        unsigned frameBits, frames;
        std::vector<std::string> packages, speeds;

        // As it is called in part names: "4tlx25" of "dq4tlx25", "a4tfx12" of "da4tfx12".
        std::string shortName() const;
    };
    struct Chips {
        unsigned maker, family, variant;
        unsigned registerLength;
        Instructions instructions;
        std::vector<Device> devices;

        // The identification code, bit 31 first, with a text between its fields: revision ("XXXX" for any),
        // family, chip and maker.
        std::string idcodeOf(const Device& device, const std::string& between) const;
    };
    struct Family {
        std::string module, bitstreams, voltage, title;
        std::vector<Chips> chips;
    };

    std::vector<Family> families;

    // `maker` is the hexadecimal end of all identification codes. Throws std::runtime_error with the line and
    // what is wrong with it.
    static Catalogue read(std::istream& table, const std::string& maker);
};
