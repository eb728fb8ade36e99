#include "personality/catalogue/DeviceData.h"

#include <algorithm>
#include <bitset>
#include <fstream>
#include <initializer_list>
#include <set>
#include <stdexcept>
#include <string_view>

#include "foundation/portstd/Letters.h"
#include "utilities/files/UT_IFILE.h"

namespace {

using Device = Catalogue::Device;
using Chips = Catalogue::Chips;
using Family = Catalogue::Family;
using std::filesystem::path;

constexpr char kDefinition[] = R"(::
ARCH_NAME       = $MODULE;
ARCH_FRIEND     = base;
ARCH_TYPE       = FPGA;
BASE_MODE       = FALSE;
SUPPORT_MODE    = PHYSICAL;
VENDOR          = Dorvel;
FAMILY          = $MODULE;
ALIAS_$MODULE = "$TITLE";
PARTNAMECHAR    = d;
RANGES          = $RANGES;
DEVICE_FORMAT   = "$FORMAT";
DEVICE_INTERNAL = $DEVICES;;
)";

constexpr char kBitstreams[] = R"(::
BSFAMILY  = $BITSTREAMS;
BSVOLTAGE = $VOLTAGE;
VENTRY_BS_BITFILE = create_PacketBitfile, BitFamily;;
)";
constexpr char kBitstreamSize[] = R"($DEVICE::
BMROWS = $ROWS;
BMCOLS = $COLUMNS;;
)";

constexpr char kIdcodeListHead[] =
    R"(# Devices that the engine knows by their identification code, one a line:
#   identification code (bit 31 first, X: any value), length of the instruction register,
#   family, family variant, name
# Bits 31-28 are the device's revision, 27-21 its family, 20-12 its chip, 11-0 the maker.
)";

constexpr char kBsdl[] =
    R"BSDL(-- What the debug engine needs to know. Pins and boundary cells are not the real ones.
entity $NAME is
generic (PHYSICAL_PIN_MAP : string := "NO_PACKAGE");
port (TCK, TDI, TMS : in bit; TDO : out bit);
use STD_1149_1_2001.all;
attribute COMPONENT_CONFORMANCE of $NAME : entity is "STD_1149_1_2001";
attribute PIN_MAP of $NAME : entity is PHYSICAL_PIN_MAP;
constant NO_PACKAGE : PIN_MAP_STRING := "TCK : TCK, TDI : TDI, TDO : TDO, TMS : TMS";
attribute TAP_SCAN_IN of TDI : signal is true;
attribute TAP_SCAN_MODE of TMS : signal is true;
attribute TAP_SCAN_OUT of TDO : signal is true;
attribute TAP_SCAN_CLOCK of TCK : signal is (10.0e6, BOTH);
attribute INSTRUCTION_LENGTH of $NAME : entity is $LENGTH;
attribute INSTRUCTION_OPCODE of $NAME : entity is
$OPCODES;
attribute INSTRUCTION_CAPTURE of $NAME : entity is "$CAPTURE";
attribute IDCODE_REGISTER of $NAME : entity is
    "$IDCODE";
attribute BOUNDARY_LENGTH of $NAME : entity is 1;
attribute BOUNDARY_REGISTER of $NAME : entity is "0 (BC_1, *, internal, X)";
end $NAME;
)BSDL";

using Values = std::initializer_list<std::pair<std::string_view, std::string>>;

// A text with values in the place of their names, "$NAME".
std::string filled(std::string text, Values values) {
    for (const auto& [name, value] : values) {
        for (auto place = text.find(name); place != text.npos; place = text.find(name, place + value.size()))
            text.replace(place, name.size(), value);
    }
    return text;
}

std::string inCapitals(std::string text) {
    std::ranges::transform(text, text.begin(), Port::upper<char>);
    return text;
}

void write(const path& file, const std::string& text) {
    create_directories(file.parent_path());
    if (!(std::ofstream(file) << text).flush()) throw std::runtime_error("can't write " + file.string());
}

// Packages and speed grades are kept as names of segments.
void writeNames(const path& file, const std::string& prefix, const std::vector<std::string>& names) {
    UT_IFILE segments;
    bool written = segments.create(file.c_str());
    for (const std::string& name : names) {
        written = written && segments.putdataseg((prefix + name).c_str(), 0, 0) && segments.enddataseg();
    }
    if (!written || !segments.unload()) throw std::runtime_error("can't write " + file.string());
}

template <class Use>
void forEachDevice(const Family& family, Use use) {
    for (const Chips& chips : family.chips) {
        for (const Device& device : chips.devices) use(chips, device);
    }
}

// The regular expression for the names of the family's devices, with any number where the last one stands
// and without the "d" and "q" at their beginning. What a part's name says behind the device doesn't matter.
std::string formatOf(const Family& family) {
    constexpr std::string_view kDigits = "0123456789";
    const auto longerFirst = [](const std::string& a, const std::string& b) {
        return a.size() != b.size() ? a.size() > b.size() : a < b;
    };
    std::set<std::string, decltype(longerFirst)> names(longerFirst);
    forEachDevice(family, [&](const Chips&, const Device& device) {
        const std::size_t last = device.name.find_last_of(kDigits);
        const std::size_t first = device.name.find_last_not_of(kDigits, last) + 1;
        const std::string begin = device.name.substr(1, first - 1);
        names.insert((begin.starts_with('q') ? "q?" + begin.substr(1) : begin) + "[0-9]+" +
                     device.name.substr(last + 1));
    });
    std::string format;
    for (const std::string& name : names) format += (format.empty() ? "#^d?(" : "|") + name;
    return format + ')';
}

// Temperature ranges by the letter that ends a speed grade; the usual one, C, has none.
std::string rangesOf(const Family& family) {
    std::set<char> letters;
    forEachDevice(family, [&](const Chips&, const Device& device) {
        for (const std::string& speed : device.speeds) {
            if (!Port::isDigit(speed.back())) letters.insert(Port::upper(speed.back()));
        }
    });
    std::string ranges = "C";
    for (const char letter : letters) ranges += std::string(",") + letter;
    return ranges;
}

std::string definitionOf(const Family& family) {
    std::string devices;
    forEachDevice(family, [&](const Chips&, const Device& device) {
        devices += (devices.empty() ? "" : " :\n    ") + device.name + ',' + device.shortName();
    });
    return filled(kDefinition, {{"$MODULE", family.module},
                                {"$TITLE", family.title},
                                {"$RANGES", rangesOf(family)},
                                {"$FORMAT", formatOf(family)},
                                {"$DEVICES", devices}});
}

std::string bitstreamsOf(const Family& family) {
    std::string text =
        filled(kBitstreams, {{"$BITSTREAMS", family.bitstreams}, {"$VOLTAGE", family.voltage}});
    forEachDevice(family, [&](const Chips&, const Device& device) {
        text += filled(kBitstreamSize, {{"$DEVICE", inCapitals(device.name)},
                                        {"$ROWS", std::to_string(device.frameBits)},
                                        {"$COLUMNS", std::to_string(device.frames)}});
    });
    return text;
}

std::string bsdlOf(const Chips& chips, const Device& device) {
    std::string opcodes;
    for (const auto& [name, code] : chips.instructions) {
        const std::string bits = std::bitset<32>(~0x3Fu | code).to_string();
        opcodes += (opcodes.empty() ? "    \"" : ",\" &\n    \"") + name + " (" +
                   bits.substr(bits.size() - chips.registerLength) + ')';
    }
    return filled(kBsdl, {{"$NAME", inCapitals(device.name)},
                          {"$LENGTH", std::to_string(chips.registerLength)},
                          {"$OPCODES", opcodes + '"'},
                          {"$CAPTURE", std::string(chips.registerLength - 2, 'X') + "01"},
                          {"$IDCODE", chips.idcodeOf(device, "\" & \"")}});
}

std::string idcodeListOf(const Catalogue& catalogue) {
    std::string list = kIdcodeListHead;
    for (const Family& family : catalogue.families) {
        list += "\n# " + family.title + '\n';
        forEachDevice(family, [&](const Chips& chips, const Device& device) {
            if (!device.isNewChip) return;
            list += chips.idcodeOf(device, "_") + ' ' + std::to_string(chips.registerLength) + ' ' +
                    std::to_string(chips.family) + ' ' + std::to_string(chips.variant) + ' ' +
                    device.shortName() + '\n';
        });
    }
    return list;
}

void writeFamily(const Family& family, const path& data) {
    remove_all(data);  // the files of devices that have left the catalogue
    write(data / (family.module + ".acd"), definitionOf(family));
    write(data / "bsdata.acd", bitstreamsOf(family));
    forEachDevice(family, [&](const Chips& chips, const Device& device) {
        const std::string file = data / device.shortName();
        write(file + ".nph", "");  // says that there is a model of the device for design tools
        write(file + ".bsd", bsdlOf(chips, device));
        writeNames(file + ".pkg", "", device.packages);
        writeNames(file + ".spd", "-", device.speeds);
    });
}

}  // namespace

void writeDeviceData(const Catalogue& catalogue, const path& installation) {
    for (const Family& family : catalogue.families)
        writeFamily(family, installation / family.module / "data");
    write(installation / "data/pel/idcode.lst", idcodeListOf(catalogue));
}
