#include "engine/api/PelCore.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "engine/api/PelFpga.h"
#include "engine/core/Pel_CoreComm.h"
#include "engine/fpga/Pel_IRCommand.h"
#include "engine/jtag/TargetCall.h"
#include "engine/util/Pel_ByteBuffer.h"

using namespace PelRT;

std::int32_t PelCore_isCoresSupported(std::uint32_t handle, const char* idcode, std::int32_t* result) {
    std::int32_t status = targetCall(handle, [&](TargetCall& call) {
        call.require(result, "PelFpga_isCoresSupported() result==NULL");
        *result = 0;
    });
    std::uint32_t chains = 0;
    if (status == 0) status = PelFpga_getUserChainCount(handle, idcode, &chains);
    if (chains > 0) *result = 1;
    return status;
}

std::int32_t PelCore_isCardmateDevice(std::uint32_t handle, std::uint32_t deviceIndex, std::int32_t* result) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(result, "PelFpga_isCardmateDevice() arg result==NULL");
        *result = 0;
        *result = Pel_CoreComm::isCardmateDevice(handle, deviceIndex);
        if (!*result) Pel_IRCommand::confirm(handle, deviceIndex, Pel_IRCommand::BYPASS);
    });
}

std::int32_t PelCore_getCoreCount(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t userChain,
                                  std::uint32_t* coreCount) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(coreCount, "PelFpga_getCoreCount() arg coreCount==NULL");
        *coreCount = 0;
        if (Pel_CoreComm::isCardmateDevice(handle, deviceIndex)) return;
        *coreCount = Pel_CoreComm::getCoreCount(handle, deviceIndex, userChain);
    });
}

std::int32_t PelCore_readQuorlStatus(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t userChain,
                                     std::uint8_t* status, std::uint32_t bitCount) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(status, "PelFpga_getQuorlStatus() arg status==NULL");
        if (bitCount != Pel_CoreComm::QUORL_STATUS_WORD_BITLEN) {
            call.refuse("Pel_getQuorlStatus() bitCount==" + std::to_string(bitCount) + ". Expected 64.");
        }
        std::fill_n(status, bitCount / 8, 0);
        Pel_ByteBuffer answer;
        Pel_CoreComm::getQuorlStatus(handle, deviceIndex, userChain, answer);
        std::memcpy(status, answer.uPtr(), answer.getSize());
    });
}

std::int32_t PelCore_getCoreStatus(std::uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CORE_INFO* coreInfo,
                                   std::uint8_t* status, std::uint32_t bitCount) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(status || coreInfo, "PelFpga_getCoreStatus() arg status==NULL&& coreInfo==NULL");
        call.require(coreRef, "PelFpga_getCoreStatus() arg coreRef==NULL");
        std::uint8_t* const out = bitCount == 0 ? nullptr : status;
        const std::uint32_t count = bitCount == 0 ? Pel_CoreComm::QUORL_STATUS_WORD_BITLEN : bitCount;
        if (out) std::fill_n(out, Pel_CoreComm::dataSize(handle, count), 0);
        Pel_ByteBuffer answer;
        Pel_CoreComm::getCoreStatus(handle, *coreRef, coreInfo, answer, count);
        if (out) std::memcpy(out, answer.uPtr(), answer.getSize());
    });
}

std::int32_t PelCore_runCoreCommand(std::uint32_t handle, const PEL_CORE_REF* coreRef, std::uint32_t command,
                                    const std::uint8_t* writeData, std::uint8_t* readData,
                                    std::uint32_t bitCount, PelJtagProgressFunc progressFunc) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(coreRef, "PelFpga_runCoreCommand() arg coreRef==NULL");
        call.allowCollecting();
        const std::size_t size = Pel_CoreComm::dataSize(handle, bitCount);
        constexpr std::size_t kSpare = 10;  // for what a command puts around its data
        Pel_ByteBuffer data = writeData ? Pel_ByteBuffer(writeData, size, kSpare, kSpare)
                                        : Pel_ByteBuffer(size, kSpare, kSpare);
        if (readData) std::fill_n(readData, size, 0);
        Pel_CoreComm::command(handle, *coreRef, command, readData != nullptr, data, bitCount, progressFunc);
        if (readData) std::memcpy(readData, data.uPtr(), size);
    });
}

std::int32_t PelCore_runCoreCommandSequence(std::uint32_t handle, const char* hexCommandText,
                                            std::uint8_t* readData, std::uint32_t readDataBits,
                                            PelJtagProgressFunc progressFunc) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(hexCommandText, "Error: PelFpga_coreCommandSequence() arg hexCommandText==NULL");
        if (readData) std::fill_n(readData, (std::size_t{readDataBits} + 7) / 8, 0);
        Pel_CoreComm::commandSequence(handle, hexCommandText, readData, readDataBits, progressFunc);
    });
}
