#include "engine/api/PelJtag.h"
#include "tcl/bindings/jtag/detail/Subcommands.h"

namespace bindings {
namespace {

using DeviceNameOut = TextOut<128>;

// The bytes of a file and the length that the script states, which may count a zero byte behind them.
template <const char* kComplaint>
struct FileText : Parameter {
    static constexpr int kWords = 2;
    std::vector<std::uint8_t> bytes;
    std::uint32_t length = 0;

    void read(Invocation& call) {
        const int word = call.next();
        length = call.getUIntArg(call.next());
        bytes = call.bytesAndZero(word, length, kComplaint);
    }
    auto values() const { return std::tuple(bytes.data(), length); }
};
constexpr char kWrongListLength[] = "Error: Real devicedata is different than specified.\n";
constexpr char kWrongBsdlLength[] = "Error: Real bufLen is different than specified.\n";
using DeviceList = FileText<kWrongListLength>;
using Bsdl = FileText<kWrongBsdlLength>;

constexpr Command kCommands[] = {
    {"::pelorin::peljtag_db add_device_data handle filename buf bufLen",
     call<PelJtag_db_addDeviceData, Session, Text, DeviceList>},
    {"::pelorin::peljtag_db lookup_device handle idcode",
     call<PelJtag_db_lookupDevice, Session, Text, DeviceNameOut, NumberOut, BypassOut>},
    {"::pelorin::peljtag_db get_device_name_for_idcode handle idcode",
     call<PelJtag_db_getDeviceNameForIdcode, Session, Text, DeviceNameOut>},
    {"::pelorin::peljtag_db get_irlength_for_idcode handle idcode",
     call<PelJtag_db_getIRLengthForIdcode, Session, Text, NumberOut>},
    {"::pelorin::peljtag_db get_bypass_for_idcode handle idcode",
     call<PelJtag_db_getBypassForIdcode, Session, Text, BypassOut>},
    {"::pelorin::peljtag_db parse_bsdl handle filename buf bufLen",
     call<PelJtag_db_parseBSDL, Session, Text, Bsdl, DeviceNameOut, NumberOut, IdcodeOut, BypassOut>},
    {"::pelorin::peljtag_db parse_bsdl_file handle filename",
     call<PelJtag_db_parseBSDLFile, Session, Text, DeviceNameOut, NumberOut, IdcodeOut, BypassOut>},
};

}  // namespace

std::span<const Procedure> databaseSubcommands() { return kSubcommandsOf<kCommands>; }

}  // namespace bindings
