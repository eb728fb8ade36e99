#include "cable/comm/usb/UsbCable.h"
#include "cable/support/Messages.h"

namespace DorCommNS {
namespace {

constexpr int kFirmwareRegister = 0, kCpldRegister = 1, kPromRegister = 3;

}  // namespace

bool UsbCable::needsUpdate(int) {
    if (!lines_) return false;
    const CableFiles files = cableFiles(type_);
    updateFirmware(files);
    if (isFastOpen_) return false;

    const std::optional<int> version = readLogicVersion();
    if (!version) {
        CABLE_MESSAGE.issueStatus("Error reading cpld version.\n");
        return false;
    }
    const std::optional<std::string> path = findUpdateFile(files.logic);
    if (!path) {
        CABLE_MESSAGE.issueInfo(
            "The Vantor USB firmware update file %s is not available. Firmware update will be skipped.\n",
            files.logic);
        return false;
    }
    if (type_ == kSecondGeneration && !isDone()) {
        CABLE_MESSAGE.issueStatus(" Done pin is low. Cable will be updated.\n");
        return true;
    }
    if (type_ == kSecondGeneration && forcesLogicUpdate_) {
        CABLE_MESSAGE.issueStatus(" Forcing a cable firmware update via the force update env variable.\n");
        return true;
    }
    const bool isWanted = forcesLogicUpdate_ || *version == kErased || *version < logicFileVersion(*path);
    CABLE_MESSAGE.issueStatus(" PLD version = %04Xh.\n", *version);
    return isWanted;
}

void UsbCable::updateFirmware(const CableFiles& files) {
    std::optional<int> version = readVersionRegister(kFirmwareRegister);
    if (version) {
        CABLE_MESSAGE.issueStatus("Firmware version = %d.\n", *version);
        const std::optional<std::string> path = newerFirmware(files, *version);
        if (!path) return;
        if (peripheral().downloadFirmware(path->c_str()) != 0) {
            return CABLE_MESSAGE.issueStatus("Hex file download failed.\n");
        }
        version = readVersionRegister(kFirmwareRegister);
    }
    if (!version) return CABLE_MESSAGE.issueStatus("Error reading firmware version.\n");
    CABLE_MESSAGE.issueStatus("Downloaded firmware version = %d.\n", *version);
}

std::optional<int> UsbCable::readVersionRegister(int number) {
    std::uint8_t low = 0, high = 0;
    if (peripheral().readRegister(number, &low, &high) != 0) return std::nullopt;
    return high << 8 | low;
}

std::optional<int> UsbCable::readLogicVersion() {
    const bool hasProm = type_ == kSecondGeneration || type_ == kEmbedded;
    const std::optional<int> version = readVersionRegister(hasProm ? kPromRegister : kCpldRegister);
    logicVersion_ = version.value_or(logicVersion_);
    return version;
}

int UsbCable::logicFileVersion(const std::string& path) {
    const std::optional<int> version = dsvfFileVersion(path);
    if (version) CABLE_MESSAGE.issueStatus("PLD file version = %04Xh.\n", *version);
    return version.value_or(0);
}

// Whether the FPGA of a second-generation cable runs.
bool UsbCable::isDone() { return readWordOption(kDoneWord).value_or(0) & 1; }

}  // namespace DorCommNS
