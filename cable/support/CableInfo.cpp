#include "cable/support/CableInfo.h"

#include <cstring>
#include <istream>
#include <ostream>

#include "cable/support/Messages.h"
#include "foundation/portability/text/UT_STR.h"

namespace DorCommNS {
namespace {

struct Speed {
    int hertz;
    const char* plain;
    const char* display;
};
constexpr Speed kSpeeds[] = {
    {0, "0", "0"},
    {9600, "9600", "9600"},
    {19200, "19200", "19200"},
    {38400, "38400", "38400"},
    {57600, "57600", "57600"},
    {187000, "187000", "187 KHz"},
    {200000, "200000", "200 KHz"},
    {300000, "300000", "300 KHz"},
    {375000, "375000", "375 KHz"},
    {625000, "625000", "625 KHz"},
    {750000, "750000", "750 KHz"},
    {1250000, "1250000", "1.25 MHz"},
    {1500000, "1500000", "1.5 MHz"},
    {2500000, "2500000", "2.5 MHz"},
    {3000000, "3000000", "3 MHz"},
    {5000000, "5000000", "5 MHz"},
    {6000000, "6000000", "6 MHz"},
    {10000000, "10000000", "10 MHz"},
    {12000000, "12000000", "12 MHz"},
    {24000000, "24000000", "24 MHz"},
};

const char* speedText(int hertz, const char* Speed::*text) {
    const Speed* const row = std::ranges::find(kSpeeds, hertz, &Speed::hertz);
    if (row != std::end(kSpeeds)) return row->*text;
    CABLE_MESSAGE.issueInfo("Invalid speed %d.\n", hertz);
    return nullptr;
}

struct Kind {
    std::string_view name;  // of the port, or the extension of a file
    bool isFile;
    CableInfo::CableType type;
};
constexpr Kind kKinds[] = {
    {"svf", true, CableInfo::CABLE_SVF},     {"dsvf", true, CableInfo::CABLE_SVF},
    {"stapl", true, CableInfo::CABLE_STAPL}, {"USB2", false, CableInfo::CABLE_USB2},
    {"USB", false, CableInfo::CABLE_USB},    {"COM", false, CableInfo::CABLE_COM},
    {"LPT", false, CableInfo::CABLE_LPT},    {"NULL", false, CableInfo::CABLE_NULL},
};

std::string_view extensionOf(std::string_view path) {
    const std::size_t dot = path.find_last_of("./");
    return dot != path.npos && path[dot] == '.' ? path.substr(dot + 1) : std::string_view();
}

// The first row that fits a port's name decides.
struct PortNaming {
    std::string_view mark;
    bool isAtStart;  // in either case; else anywhere, as it stands
    const char* genericName;
    int (*number)(const char* behindMark);
};
int countedFromOne(const char* text) { return std::max(UT_STR::AToI(text), -1'000'000'000) - 1; }
int noNumber(const char*) { return -1; }
constexpr PortNaming kPortNamings[] = {
    {"COM", true, "COM", countedFromOne},
    {"USB2", true, "USB2", countedFromOne},
    {"USB", true, "USB", countedFromOne},
    {"ttyS", false, "COM", countedFromOne},
    {"tty", false, "COM", [](const char* text) { return *text == 'a' ? 0 : 1; }},
    {"parport", false, "LPT", UT_STR::AToI},
    {"LPT", true, "LPT", countedFromOne},
    {"SVF", true, "SVF", noNumber},
    {"STA", true, "STAPL", noNumber},
};

struct PortName {
    const char* genericName = nullptr;
    int number = -1;
};

PortName split(const char* text) {
    const std::string_view name = text;
    for (const PortNaming& naming : kPortNamings) {
        const std::size_t place = naming.isAtStart ? 0 : name.find(naming.mark);
        if (naming.isAtStart ? beginsWith(name, naming.mark) : place != name.npos) {
            return {naming.genericName, naming.number(text + place + naming.mark.size())};
        }
    }
    CABLE_MESSAGE.issueInfo("Invalid Display Port Name %s.\n", text);
    return {};
}

bool isSpace(char letter) { return letter == ' ' || letter == '\t' || letter == '\r' || letter == '\n'; }

}  // namespace

CableInfo::CableType CableInfo::getCableType() const {
    const std::string_view name = orEmpty(getPortName());
    const std::string_view extension = extensionOf(name);
    const Kind* const kind = std::ranges::find_if(
        kKinds, [&](const Kind& row) { return equalWithoutCase(row.name, row.isFile ? extension : name); });
    if (kind == std::end(kKinds)) return CABLE_NONE;
    if (kind->type != CABLE_USB2) return kind->type;
    if (flags_ & kSecondGeneration) return CABLE_USB2_SECOND_GENERATION;
    return flags_ & kEmbedded ? CABLE_USB2_EMBEDDED : CABLE_USB2;
}

const char* CableInfo::getDisplayPortName() {
    static constexpr struct {
        const char* name;
        bool isCounted;
    } kByType[] = {{"NULL", false}, {"USB", true},    {"COM", true},  {"LPT", true},  {"NULL", false},
                   {"SVF", false},  {"STAPL", false}, {"USB2", true}, {"USB2", true}, {"USB2", true}};
    const auto [name, isCounted] = kByType[getCableType()];
    displayPortName_ = name;
    if (isCounted && portNumber_ >= 0) displayPortName_ += std::to_string(std::int64_t{portNumber_} + 1);
    return displayPortName_.c_str();
}

const char* CableInfo::getCableNameWithoutSpace() {
    nameWithoutSpace_ = orEmpty(getCableName());
    return removeSpace(nameWithoutSpace_.data());
}

const char* CableInfo::getSpeedString(int speed) { return speedText(speed, &Speed::plain); }
const char* CableInfo::getDisplaySpeedString(int speed) { return speedText(speed, &Speed::display); }

int CableInfo::getSpeedNumber(const char* text) {
    text = orEmpty(text);
    for (const Speed& speed : kSpeeds) {
        if (equalWithoutCase(text, speed.plain) || equalWithoutCase(text, speed.display)) return speed.hertz;
    }
    CABLE_MESSAGE.issueStatus("Invalid input speed string %s.\n", text);
    return -1;
}

char* CableInfo::removeSpace(char* text) {
    if (text) *std::remove_if(text, text + std::strlen(text), isSpace) = '\0';
    return text;
}

const char* CableInfo::getPortGenericName(const char* name) { return split(orEmpty(name)).genericName; }
int CableInfo::getPortNumber(const char* name) { return split(orEmpty(name)).number; }

void CableInfo::dump() {
    const Port_MsgManData message = CABLE_MESSAGE;
    message.issueStatus("------------------------------------------\n");
    if (!getCableName()) return;
    message.issueStatus("Cable Name: %s\n", getCableName());
    if (getPortName()) message.issueStatus("Port Name: %s\n", getPortName());
    message.issueStatus("Port Number: %d\n", portNumber_);
    message.issueStatus("Port Speed: %d\n", portSpeed_);
    message.issueStatus("Display Cable Name: %s\n", getDisplayCableName());
    message.issueStatus("Cable Name w/o space: %s\n", getCableNameWithoutSpace());
    message.issueStatus("Display Port Speed: %s\n", getDisplaySpeedString());
    message.issueStatus("Port Speed string: %s\n", getSpeedString());
    if (getPortName()) message.issueStatus("Display Port Name: %s\n", getDisplayPortName());
}

void CableInfo::readStream(std::istream& in) {
    portName_.readStream(in);
    in >> portNumber_ >> portSpeed_;
    cableName_.readStream(in);
}

void CableInfo::writeStream(std::ostream& out) const {
    portName_.writeStream(out);
    out << portNumber_ << '\n' << portSpeed_ << '\n';
    cableName_.writeStream(out);
}

}  // namespace DorCommNS
