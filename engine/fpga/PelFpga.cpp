#include "engine/api/PelFpga.h"

#include <algorithm>
#include <limits>
#include <string>
#include <string_view>
#include <utility>

#include "engine/fpga/detail/FamilyTable.h"
#include "engine/fpga/detail/Pel_ConfigFrame.h"
#include "engine/fpga/detail/Pel_ConfigStatus.h"
#include "engine/fpga/detail/Pel_Configure.h"
#include "engine/fpga/detail/Pel_IRStatus.h"
#include "engine/fpga/detail/SystemMonitor.h"
#include "engine/jtag/IDCode.h"
#include "engine/jtag/TargetCall.h"
#include "engine/util/Pel_Util.h"
#include "foundation/portability/files/Port_File.h"
#include "platform/files/FileContent.h"

using namespace PelRT;

namespace {

std::string readFile(const TargetCall& call, const std::string& name) {
    auto content =
        platform::fileContent(Port::FilePath(name).text(), std::numeric_limits<std::uint32_t>::max());
    if (!content) call.refuse("Failed to open file: '" + name + "'.");
    return std::move(*content);
}

// The extension of the last part of a path.
std::string_view formatOf(std::string_view path) {
    const std::size_t mark = path.find_last_of("/\\.");
    return mark != path.npos && path[mark] == '.' ? path.substr(mark + 1) : "";
}

// Answers a question about a device family.
template <class Answer>
std::int32_t askFamily(std::uint32_t handle, const char* idcode, std::uint32_t* result, const char* function,
                       Answer answer) {
    return targetCall(handle, [&](TargetCall& call) {
        if (!result) call.refuse(std::string(function) + "() result==NULL");
        *result = 0;
        if (!idcode) call.refuse(std::string(function) + "() idcode==NULL");
        *result = answer(familyOf(handle, IDCode(idcode).getIDCode32()));
    });
}

void copyNames(std::string_view names, char* field, std::uint32_t size) {
    if (!field || size == 0) return;
    field[names.copy(field, size - 1)] = '\0';
}

std::size_t bytesOf(std::uint32_t bitCount) { return (std::size_t{bitCount} + 7) / 8; }

}  // namespace

std::int32_t PelFpga_configureDevice(std::uint32_t handle, std::uint32_t deviceIndex, const char* format,
                                     std::uint32_t options, const std::uint8_t* fileData,
                                     std::uint32_t fileDataByteLen, std::uint32_t* configStatus,
                                     PelJtagProgressFunc progressFunc) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(fileData || fileDataByteLen > 0, "PelFpga_Configure():fileData is zero length");
        call.require(fileData, "PelFpga_Configure():fileData is NULL");
        call.require(format, "PelFpga_Configure():format is NULL");
        call.require(configStatus, "PelFpga_Configure():configStatus is NULL");
        Pel_Configure::configure(handle, deviceIndex, {fileData, fileDataByteLen}, format, options,
                                 configStatus, progressFunc);
    });
}

std::int32_t PelFpga_configureDeviceWithFile(std::uint32_t handle, std::uint32_t deviceIndex,
                                             const char* filename, std::uint32_t options,
                                             std::uint32_t* configStatus, PelJtagProgressFunc progressFunc) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(configStatus, "PelFpga_ConfigureWithFile():configStatus is NULL");
        call.require(filename && *filename, "PelFpga_ConfigureWithFile():filename is empty");
        const std::string name = Pel_Util::trimWhitespace(filename);
        const std::string file = readFile(call, name);
        Pel_Configure::configure(handle, deviceIndex,
                                 {reinterpret_cast<const std::uint8_t*>(file.data()), file.size()},
                                 std::string(formatOf(name)).c_str(), options, configStatus, progressFunc);
    });
}

std::int32_t PelFpga_isConfigSupported(std::uint32_t handle, const char* idcode, std::uint32_t* result) {
    return askFamily(handle, idcode, result, "PelFpga_isConfigSupported", familyConfigSupported);
}

std::int32_t PelFpga_isSysMonSupported(std::uint32_t handle, const char* idcode, std::uint32_t* result) {
    return askFamily(handle, idcode, result, "Error: PelFpga_isSysMonSupported", familySysMonSupported);
}

std::int32_t PelFpga_getUserChainCount(std::uint32_t handle, const char* idcode, std::uint32_t* result) {
    return askFamily(handle, idcode, result, "PelFpga_getUserChainCount", familyUserChainCount);
}

std::int32_t PelFpga_isConfigured(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t* result) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(result, "PelFpga_isConfigured() result==NULL");
        *result = 0;
        const FpgaDevice device(handle, deviceIndex);
        const std::uint32_t algorithmId = device.algorithmId();
        if (algorithmId == 0) return;  // it can't be configured
        Pel_IRStatus capture(device, algorithmId);
        capture.read(Pel_IRCommand::BYPASS);
        *result = capture.isDone();
    });
}

std::int32_t PelFpga_getUsercode(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t* usercode) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(usercode, "PelFpga_getUsercode() arg usercode==NULL");
        *usercode = 0;
        const AnsweringDevice device({handle, deviceIndex});
        device.load(Pel_IRCommand::USERCODE);
        Pel_ByteBuffer code(sizeof *usercode, 0, 0);
        device.read(Pel_IRCommand::USERCODE, code);
        *usercode = code.getBits(0, 32);
    });
}

std::int32_t PelFpga_getConfigReg(std::uint32_t handle, std::uint32_t deviceIndex, std::uint8_t* readData,
                                  std::uint32_t bitCount, char* fieldNames, std::uint32_t fieldNamesLen) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(readData, "PelFpga_getConfigReg()  arg readData==NULL");
        std::fill_n(readData, bytesOf(bitCount), 0);
        const FpgaDevice device(handle, deviceIndex);
        Pel_ConfigStatus status(device, device.algorithmId());
        status.read();
        status.copyTo(readData, bitCount);
        copyNames(status.getFieldNames(), fieldNames, fieldNamesLen);
    });
}

std::int32_t PelFpga_getInstructionReg(std::uint32_t handle, std::uint32_t deviceIndex,
                                       std::uint8_t* readData, std::uint32_t bitCount, char* fieldNames,
                                       std::uint32_t fieldNamesLen) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(readData, "PelFpga_getInstructionReg()  arg readData==NULL");
        std::fill_n(readData, bytesOf(bitCount), 0);
        const FpgaDevice device(handle, deviceIndex);
        Pel_IRStatus capture(device, device.algorithmId());
        capture.read(Pel_IRCommand::BYPASS);
        capture.copyCapture(readData, bitCount);
        copyNames(capture.getFieldNames(), fieldNames, fieldNamesLen);
    });
}

std::int32_t PelFpga_getConfigFrame(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t options,
                                    std::uint32_t frameAddress, std::uint8_t* frameData,
                                    std::uint32_t frameDataByteLen, PelJtagProgressFunc progressFunc) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(frameData || frameDataByteLen > 0, "PelFpga_getConfigFrame():frameData is zero length");
        call.require(frameData, "PelFpga_getConfigFrame():frameData is NULL");
        Pel_ConfigFrame({handle, deviceIndex}, frameAddress, options, progressFunc)
            .readFrames({frameData, frameDataByteLen});
    });
}

std::int32_t PelFpga_writeConfigFrame(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t options,
                                      std::uint32_t frameAddress, const std::uint8_t* frameData,
                                      std::uint32_t frameDataByteLen, PelJtagProgressFunc progressFunc) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(frameData || frameDataByteLen > 0,
                     "PelFpga_ConfigFrameWrite():frameData is zero length");
        call.require(frameData, "PelFpga_ConfigFrameWrite():frameData is NULL");
        Pel_ConfigFrame({handle, deviceIndex}, frameAddress, options, progressFunc)
            .writeFrames({frameData, frameDataByteLen});
    });
}

std::int32_t PelFpga_getSysMonReg(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t address,
                                  std::uint32_t* data) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(data, "PelFpga_getSysMonReg() data==NULL");
        *data = 0;
        *data = SystemMonitor({handle, deviceIndex}).read(address);
    });
}

std::int32_t PelFpga_setSysMonReg(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t address,
                                  std::uint32_t data) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        SystemMonitor({handle, deviceIndex}).write(address, data);
    });
}

std::int32_t PelFpga_runSysMonCommandSequence(std::uint32_t handle, std::uint32_t deviceIndex,
                                              const std::uint32_t* addresses, std::uint32_t* data,
                                              const std::uint32_t* setModes, std::uint32_t commandCount) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(commandCount == 0 || (addresses && data && setModes),
                     "PelFpga_runSysMonCommandSequence() addresses, data or setModes==NULL");
        SystemMonitor monitor({handle, deviceIndex});
        for (std::uint32_t i = 0; i < commandCount; ++i) {
            if (setModes[i]) {
                monitor.write(addresses[i], data[i]);
            } else {
                data[i] = monitor.read(addresses[i]);
            }
        }
    });
}
