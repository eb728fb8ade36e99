#include "engine/api/PelJtag.h"

#include <algorithm>
#include <sstream>

#include "engine/jtag/Sessions.h"
#include "engine/jtag/detail/ExportedCall.h"
#include "engine/jtag/detail/TraceText.h"
#include "engine/jtag/detail/devices/BsdlDevice.h"
#include "engine/util/Pel_Util.h"

using namespace PelRT;

namespace {

std::string_view textOf(const void* buffer, std::uint32_t size) {
    return {static_cast<const char*>(buffer), size};
}

// The caller's fields for what a BSDL description says; each may be null.
struct BsdlOutputs {
    char* name;
    std::uint32_t nameSize;
    std::uint32_t* irLength;
    char* idcode;
    std::uint32_t idcodeSize;
    char* bypass;
    std::uint32_t bypassSize;

    void write(const BsdlDevice& device) const {
        copyText(device.name, name, nameSize);
        if (irLength) *irLength = device.irLength;
        copyText(device.idcode, idcode, idcodeSize);
        copyText(device.bypass, bypass, bypassSize);
    }
};

void traceBsdl(const ExportedCall& call, const BsdlDevice& device) {
    call.returning("deviceName=%s, irlength=%u, idcode=%s, cmd_bypass=%s", device.name.c_str(),
                   device.irLength, device.idcode.c_str(), device.bypass.c_str());
}

// Looks a device up for one of the functions that do so; the outputs may be null.
std::uint32_t lookup(const char* function, std::uint32_t handle, const char* idcode, char* deviceName,
                     std::uint32_t devicebuf_size, std::uint32_t* irlen, char* cmd_bypass,
                     std::uint32_t bypassbuf_size) {
    return exported(function, handle, [&](ExportedCall& call) {
        call.arguments(", idcode=%s, devicebuf_size=%u, bypassbuf_size=%u", textOrNull(idcode),
                       devicebuf_size, bypassbuf_size);
        call.require(idcode, "idcode");
        // What the caller finds when the lookup fails.
        copyText({}, deviceName, devicebuf_size);
        if (irlen) *irlen = 0;
        if (cmd_bypass) std::fill_n(cmd_bypass, bypassbuf_size, '\xFF');

        std::string name;
        std::string bypass;
        std::uint32_t length = 0;
        const std::uint32_t status =
            idcodeLookup(handle, std::string(idcode), name, &length, nullptr, nullptr, bypass, nullptr);
        if (PELJTAG_FAILED(status)) return status;
        copyText(name, deviceName, devicebuf_size);
        if (irlen) *irlen = length;
        copyText(bypass, cmd_bypass, bypassbuf_size);
        call.returning("deviceName=%s, irlen=%u, cmd_bypass=%s", name.c_str(), length, bypass.c_str());
        return status;
    });
}

}  // namespace

std::uint32_t PelJtag_db_addDeviceData(std::uint32_t handle, const char* filename, const void* buf,
                                       std::uint32_t bufsize) {
    return exported("PelJtag_db_addDeviceData", handle, [&](ExportedCall& call) {
        call.arguments(", filename=%s, bufsize=%u", textOrNull(filename), bufsize);
        call.require(buf, "buf");
        call.require(filename, "filename");
        std::istringstream text{std::string(textOf(buf, bufsize))};
        return addDeviceData(handle, filename, text);
    });
}

std::uint32_t PelJtag_db_lookupDevice(std::uint32_t handle, const char* idcode, char* deviceName,
                                      std::uint32_t devicebuf_size, std::uint32_t* irlen, char* cmd_bypass,
                                      std::uint32_t bypassbuf_size) {
    return lookup("PelJtag_db_lookupDevice", handle, idcode, deviceName, devicebuf_size, irlen, cmd_bypass,
                  bypassbuf_size);
}

std::uint32_t PelJtag_db_getDeviceNameForIdcode(std::uint32_t handle, const char* idcode, char* deviceName,
                                                std::uint32_t devicebuf_size) {
    return lookup("PelJtag_db_getDeviceNameForIdcode", handle, idcode, deviceName, devicebuf_size, nullptr,
                  nullptr, 0);
}

std::uint32_t PelJtag_db_getIRLengthForIdcode(std::uint32_t handle, const char* idcode,
                                              std::uint32_t* irlen) {
    return lookup("PelJtag_db_getIRLengthForIdcode", handle, idcode, nullptr, 0, irlen, nullptr, 0);
}

std::uint32_t PelJtag_db_getBypassForIdcode(std::uint32_t handle, const char* idcode, char* cmd_bypass,
                                            std::uint32_t bypassbuf_size) {
    return lookup("PelJtag_db_getBypassForIdcode", handle, idcode, nullptr, 0, nullptr, cmd_bypass,
                  bypassbuf_size);
}

std::uint32_t PelJtag_db_parseBSDL(std::uint32_t handle, const char* filename, const void* buf,
                                   std::uint32_t bufLen, char* deviceName, std::uint32_t deviceNameLen,
                                   std::uint32_t* irlength, char* idcode, std::uint32_t idcodeLen,
                                   char* cmd_bypass, std::uint32_t bypassbufLen) {
    return exported("PelJtag_db_parseBSDL", handle, [&](ExportedCall& call) {
        const BsdlOutputs outputs{deviceName, deviceNameLen, irlength,    idcode,
                                  idcodeLen,  cmd_bypass,    bypassbufLen};
        outputs.write({});
        call.arguments(", filename=%s, bufLen=%u", textOrNull(filename), bufLen);
        call.require(buf, "buf");
        call.require(filename, "filename");
        const BsdlDevice device =
            readBsdlText(call.session(), Pel_Util::trimWhitespace(filename), textOf(buf, bufLen));
        outputs.write(device);
        traceBsdl(call, device);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_db_parseBSDLFile(std::uint32_t handle, const char* filename, char* deviceName,
                                       std::uint32_t deviceNameLen, std::uint32_t* irlength, char* idcode,
                                       std::uint32_t idcodeLen, char* cmd_bypass,
                                       std::uint32_t bypassbufLen) {
    return exported("PelJtag_db_parseBSDLFile", handle, [&](ExportedCall& call) {
        const BsdlOutputs outputs{deviceName, deviceNameLen, irlength,    idcode,
                                  idcodeLen,  cmd_bypass,    bypassbufLen};
        outputs.write({});
        call.arguments(", filename=%s", textOrNull(filename));
        call.require(filename, "filename");
        const BsdlDevice device = readBsdlFile(Pel_Util::trimWhitespace(filename));
        outputs.write(device);
        traceBsdl(call, device);
        return PELJTAG_SUCCESS;
    });
}
