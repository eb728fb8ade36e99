#include "cable/plugins/base/IdcodeReader.h"
#include "cable/plugins/base/PelPluginBase.h"

#include <array>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace PelPluginInterface {

std::uint32_t PelPluginBase::scanJTAGChain() {
    MethodTrace trace("PelPlugin::scanJTAGChain");
    if (!mayDrive()) return trace.status(PELJTAG_FAILURE);
    const char* description = std::getenv("DOR_PELORIN_JTAGFILE");
    return description ? fileScanJTAGChain(description) : targetScanJTAGChain();
}

std::uint32_t PelPluginBase::targetScanJTAGChain() {
    return traced("PelPlugin::targetScanJTAGChain", [&]() -> std::uint32_t {
        std::uint32_t status = initializeTAP();
        if (PELJTAG_FAILED(status)) return status;
        constexpr std::uint32_t kBlockBits = 1024;
        IdcodeReader reader;
        std::array<std::uint8_t, kBlockBits / 8> block;
        do {
            block.fill(0xFF);
            status = shiftChainDR(block.data(), block.data(), nullptr, nullptr, kBlockBits, PELJTAG_SHIFT_DR,
                                  nullptr);
            if (PELJTAG_FAILED(status)) return status;
            dumpBuffer(5, "BUFFER AFTER SHIFTDR:", block.data(), kBlockBits);
        } while (reader.read(block.data(), kBlockBits));
        initializeTAP();
        status = navigateTAP(PELJTAG_RUN_TEST_IDLE, 0);
        if (PELJTAG_FAILED(status)) return status;
        const std::vector<std::uint32_t> nearestTdiFirst(reader.idcodes().rbegin(), reader.idcodes().rend());
        return adoptScan(nearestTdiFirst);
    });
}

std::uint32_t PelPluginBase::fileScanJTAGChain(const char* path) {
    return traced("PelPlugin::fileScanJTAGChain", [&]() -> std::uint32_t {
        printLog(3, "Reading JTAG chain description from file %s\n", path);
        std::error_code ignored;
        std::ifstream file;
        if (std::filesystem::is_regular_file(path, ignored)) file.open(path, std::ios::binary);
        if (!file.is_open()) {
            printLog(1, "ERROR: Could not open %s for reading\n", path);
            return PELJTAG_FAILURE;
        }
        std::vector<std::uint32_t> idcodes;
        for (std::string line; std::getline(file, line);) {
            const std::size_t end = line.find_last_not_of('\r');
            if (end == std::string::npos) continue;
            line.resize(end + 1);
            printLog(4, "fileScanJTAGChain: Parsing '%s'\n", line.c_str());
            idcodes.push_back(describedIdcode(line));
            printLog(4, "fileScanJTAGChain: Read deviceid %08x from file\n", idcodes.back());
            if (idcodes.size() > JtagChain::kMostDevices) {
                printLog(1, "<PelPlugin> device count too large\n");
                return PELJTAG_FAILURE;
            }
        }
        if (file.bad()) {
            printLog(1, "ERROR: Could not read all of %s\n", path);
            return PELJTAG_FAILURE;
        }
        return adoptScan(idcodes);
    });
}

// Keeps the IR lengths that the engine has set as long as the chain is still the same.
std::uint32_t PelPluginBase::adoptScan(std::span<const std::uint32_t> idcodes) {
    if (idcodes.empty()) {
        chain_.reset(0);
        sendMessage(PEL_MSG_ERROR, "No devices detected while scanning the JTAG chain\n");
        return PELJTAG_FAILURE;
    }
    if (chain_.hasCodes(idcodes)) {
        printLog(2, "No JTAG chain changes detected...\n");
    } else {
        printLog(2, "JTAG chain changed... Resetting IR Lengths\n");
        chain_.assign(idcodes);
    }
    printLog(3, "JTAG DeviceCount=%d\n", chain_.count());
    for (std::uint32_t i = 0; i < chain_.count(); ++i)
        printLog(3, "Device[%d]=%08x\n", i, chain_.device(i).idcode);
    return PELJTAG_SUCCESS;
}

}  // namespace PelPluginInterface
