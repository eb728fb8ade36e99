// The package pelfpgatcl: configuration, status and system monitor of FPGAs.
#include <string>

#include "engine/api/PelFpga.h"
#include "tcl/bindings/jtag/runtime/Command.h"
#include "tcl/bindings/jtag/runtime/Parameters.h"

namespace bindings {
namespace {

Tcl_Obj* newReading(std::uint32_t number) { return newHexNumber(number); }
using ReadingOut = Output<newReading>;

// The bytes of a configuration file with their true number; the length that the script states is a check.
struct FileData : Parameter {
    static constexpr int kWords = 2;
    std::vector<std::uint8_t> bytes;

    void read(Invocation& call) {
        const int word = call.next();
        bytes = call.bytesAndZero(word, call.getUIntArg(call.next()),
                                  "Error: Real fileData is different than specified.\n");
    }
    auto values() const { return std::tuple(bytes.data(), static_cast<std::uint32_t>(bytes.size() - 1)); }
};

// Scripts get the whole buffer, with the zero characters behind the names.
struct FieldNamesOut : TextOut<8192> {
    void give(Invocation& call) { call.addResult(newText({buffer.data(), buffer.size()})); }
};

// Three lists of hexadecimal numbers and their length. The result is the data after the call.
struct MonitorAccesses : Parameter {
    static constexpr int kWords = 4;
    std::vector<std::uint32_t> addresses, data, setModes;
    std::uint32_t count = 0;

    void read(Invocation& call) {
        const int addressWord = call.next(), dataWord = call.next(), modeWord = call.next();
        count = call.count(call.next(), kMostNumbers);
        addresses = readList(call, addressWord, "Addresses");
        data = readList(call, dataWord, "Data");
        setModes = readList(call, modeWord, "SetModes");
    }
    std::vector<std::uint32_t> readList(const Invocation& call, int word, const std::string& name) const {
        const std::string usage = name + " List should have " + std::to_string(count) + " elements";
        const auto length = static_cast<int>(count);
        std::vector<std::uint32_t> list =
            call.numbers(word, length, length, &Invocation::getHexUIntArg, usage.c_str());
        list.reserve(1);  // the engine takes no null pointer for an empty list
        return list;
    }
    auto values() { return std::tuple(addresses.data(), data.data(), setModes.data(), count); }
    void give(Invocation& call) {
        Tcl_Obj* const readings = newList();
        for (const std::uint32_t number : data) append(readings, newReading(number));
        call.addResult(readings);
    }
};

constexpr Command kCommands[] = {
    {"::pelorin::pelfpga_configure_device handle deviceIndex format options fileData fileDataByteLen "
     "progressFunc",
     call<PelFpga_configureDevice, Session, Number, Text, Number, FileData, NumberOut, Progress>},
    {"::pelorin::pelfpga_configure_device_with_file handle deviceIndex filename options progressFunc",
     call<PelFpga_configureDeviceWithFile, Session, Number, Text, Number, NumberOut, Progress>},
    {"::pelorin::pelfpga_get_config_reg handle deviceIndex bitCount",
     call<PelFpga_getConfigReg, Session, Number, BitsOut, FieldNamesOut>},
    {"::pelorin::pelfpga_get_instruction_reg handle deviceIndex bitCount",
     call<PelFpga_getInstructionReg, Session, Number, BitsOut, FieldNamesOut>},
    {"::pelorin::pelfpga_get_usercode handle deviceIndex",
     call<PelFpga_getUsercode, Session, Number, NumberOut>},
    {"::pelorin::pelfpga_get_user_chain_count handle idcode",
     call<PelFpga_getUserChainCount, Session, Text, NumberOut>},
    {"::pelorin::pelfpga_is_configured handle device_index",
     call<PelFpga_isConfigured, Session, Number, BooleanOut>},
    {"::pelorin::pelfpga_is_config_supported handle idcode",
     call<PelFpga_isConfigSupported, Session, Text, BooleanOut>},
    {"::pelorin::pelfpga_is_sys_mon_supported handle idcode",
     call<PelFpga_isSysMonSupported, Session, Text, NumberOut>},
    {"::pelorin::pelfpga_run_sys_mon_command_sequence handle deviceIndex [list hexaddresses...] "
     "[list hexdata...][list setModes...] commandCount",
     call<PelFpga_runSysMonCommandSequence, Session, Number, MonitorAccesses>},
    {"::pelorin::pelfpga_get_sys_mon_reg handle deviceIndex hexaddress",
     call<PelFpga_getSysMonReg, Session, Number, HexNumber, ReadingOut>},
    {"::pelorin::pelfpga_set_sys_mon_reg handle deviceIndex hexaddress hexdata",
     call<PelFpga_setSysMonReg, Session, Number, HexNumber, HexNumber>},
};

}  // namespace
}  // namespace bindings

// Tcl's `load` makes the name of the function from that of the file.
extern "C" {

DORVEL_API int Pelfpgatcl_Init(Tcl_Interp* interp) {
    return bindings::providePackage(interp, "pelfpgatcl", bindings::kProceduresOf<bindings::kCommands>);
}
DORVEL_API int Pelfpgaclienttcl_Init(Tcl_Interp* interp) { return Pelfpgatcl_Init(interp); }
DORVEL_API int Pelfpgadtcl_Init(Tcl_Interp* interp) { return Pelfpgatcl_Init(interp); }
DORVEL_API int Pelfpgaclientdtcl_Init(Tcl_Interp* interp) { return Pelfpgatcl_Init(interp); }
}
