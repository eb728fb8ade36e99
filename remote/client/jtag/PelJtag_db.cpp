#include <string>

#include "engine/api/PelJtag.h"
#include "remote/client/jtag/LocalFile.h"
#include "remote/client/jtag/RemoteCall.h"

using namespace remote;

std::uint32_t PelJtag_db_addDeviceData(std::uint32_t handle, const char* filename, const void* buf,
                                       std::uint32_t bufsize) {
    return remoteCall("PelJtag_db_addDeviceData", handle, filename, buf, bufsize);
}

std::uint32_t PelJtag_db_lookupDevice(std::uint32_t handle, const char* idcode, char* deviceName,
                                      std::uint32_t devicebuf_size, std::uint32_t* irlen, char* cmd_bypass,
                                      std::uint32_t bypassbuf_size) {
    return remoteCall("PelJtag_db_lookupDevice", handle, idcode, deviceName, devicebuf_size, irlen,
                      cmd_bypass, bypassbuf_size);
}

std::uint32_t PelJtag_db_getDeviceNameForIdcode(std::uint32_t handle, const char* idcode, char* deviceName,
                                                std::uint32_t devicebuf_size) {
    return remoteCall("PelJtag_db_getDeviceNameForIdcode", handle, idcode, deviceName, devicebuf_size);
}

std::uint32_t PelJtag_db_getIRLengthForIdcode(std::uint32_t handle, const char* idcode,
                                              std::uint32_t* irlen) {
    return remoteCall("PelJtag_db_getIRLengthForIdcode", handle, idcode, irlen);
}

std::uint32_t PelJtag_db_getBypassForIdcode(std::uint32_t handle, const char* idcode, char* cmd_bypass,
                                            std::uint32_t bypassbuf_size) {
    return remoteCall("PelJtag_db_getBypassForIdcode", handle, idcode, cmd_bypass, bypassbuf_size);
}

std::uint32_t PelJtag_db_parseBSDL(std::uint32_t handle, const char* filename, const void* buf,
                                   std::uint32_t bufLen, char* deviceName, std::uint32_t deviceNameLen,
                                   std::uint32_t* irlength, char* idcode, std::uint32_t idcodeLen,
                                   char* cmd_bypass, std::uint32_t bypassbufLen) {
    return remoteCall("PelJtag_db_parseBSDL", handle, filename, buf, bufLen, deviceName, deviceNameLen,
                      irlength, idcode, idcodeLen, cmd_bypass, bypassbufLen);
}

std::uint32_t PelJtag_db_parseBSDLFile(std::uint32_t handle, const char* filename, char* deviceName,
                                       std::uint32_t deviceNameLen, std::uint32_t* irlength, char* idcode,
                                       std::uint32_t idcodeLen, char* cmd_bypass,
                                       std::uint32_t bypassbufLen) {
    if (!filename) return PELJTAG_INVALID_ARGUMENT;
    return exported(handle, [&] {
        constexpr std::uint32_t kLargestFile = 0x80000;
        const LocalFile file = readLocalFile(filename, kLargestFile);
        if (!file.exists || file.isTooLarge) {
            const std::string problem = file.isTooLarge
                                            ? "File is too large for parseBSDLFile, Use parseBSDL instead."
                                            : "Unable to open BSDL file: '" + std::string(filename) + "'";
            Pel_clientMessage(handle, PEL_MSG_ERROR, problem.c_str());
            return PELJTAG_FAILURE;
        }
        const void* const content = file.content.data();
        return remoteCall("PelJtag_db_parseBSDL", handle, filename, content, file.size(), deviceName,
                          deviceNameLen, irlength, idcode, idcodeLen, cmd_bypass, bypassbufLen);
    });
}
