#include <utility>

#include "cable/comm/MicroTimer.h"
#include "cable/comm/player/UpdateFile.h"
#include "cable/comm/usb/UsbCable.h"
#include "cable/support/Messages.h"
#include "cable/support/ProgressInterfaceClass.h"

namespace DorCommNS {
namespace {

constexpr int kStepsOfWaits = 500;
constexpr int kMostPasses = 3;
constexpr char kProgressText[] = "Updating the cable firmware.\n";

bool reportUpdate(bool succeeded) {
    if (succeeded) {
        CABLE_MESSAGE.issueStatus("Firmware update completed successfully.\n");
    } else {
        CABLE_MESSAGE.issueError("Firmware update failed.\n");
    }
    ProgressInterfaceClass::setProgressText("");
    ProgressInterfaceClass::endProgressUpdate();
    return succeeded;
}

}  // namespace

bool UsbCable::updateCable(int) {
    if (!lines_) return false;
    if (type_ == kSecondGeneration) return updateProm();
    const std::optional<std::string> file = findUpdateFile(cableFiles(type_).logic);
    if (!file) return false;
    if (type_ == kWithoutSerialNumber) {
        CABLE_MESSAGE.issueWarning(
            "Vantor USB firmware must be updated. This operation may take up to 10 minutes on a USB 2.0 "
            "port\n"
            " or up to 30 minutes on a USB 1.1 port. Please do not stop the process or disconnect the cable "
            "prior to completion. The cable\n"
            " STATUS LED will be RED for the duration of the update process.\n");
    } else if (type_ == kFirstGeneration) {
        CABLE_MESSAGE.issueWarning(
            "Vantor USB firmware must be updated. This operation may take up to 10 seconds. Please\n"
            " do not stop the process or disconnect the cable prior to completion. The cable STATUS LED will "
            "be RED for the duration\n"
            " of the update process.\n");
    }
    CABLE_MESSAGE.issueStatus("\nUpdating the cable firmware...\n");
    beginUpdateProgress(*file, {"Updating the cable firmware...", nullptr, kProgressText}, kStepsOfWaits);
    return reportUpdate(playIntoOwnChain(*file));
}

// Each type has its own way to take clocks for its logic. Nothing is played unless every step to it has
// worked, for the clocks would go to the target.
bool UsbCable::playIntoOwnChain(const std::string& file) {
    isPinLevel_ = type_ == kWithoutSerialNumber;
    isUpdatingCpld_ = type_ == kEmbedded || type_ == kSecondGeneration;
    const bool isPlayed =
        peripheral().powerOn(false) == 0 &&
        (isUpdatingCpld_ ? peripheral().setOption("update_cpld", "true") : setBuffered(false)) &&
        peripheral().selectJTAGPort(true) == 0 && playUpdate(file, false);
    const bool isSent = flush();
    const bool isBack = peripheral().selectJTAGPort(false) == 0;
    if (isUpdatingCpld_) peripheral().setOption("update_cpld", "false");
    isPinLevel_ = isUpdatingCpld_ = false;
    return restoreBuffering() && isPlayed && isSent && isBack;
}

// The PROM hangs on the cable's FPGA, which passes the ordinary stream on to it.
bool UsbCable::playIntoProm(const std::string& file) {
    constexpr unsigned kLeadsToProm = 3;
    constexpr std::uint8_t kLoadFromProm = 0x10;
    constexpr std::uint32_t kLoadingTime = 1'000'000;
    const bool isPlayed =
        peripheral().powerOn(true) == 0 && writeWordOption(kLedWord, kLeadsToProm) && playUpdate(file, false);
    const bool isSent = flush();
    const bool isLoading = writeWordOption(kLoadFromProm, 0);
    MicroTimer::sleep(kLoadingTime);
    return restoreBuffering() && isPlayed && isSent && isLoading;
}

// A cable whose FPGA isn't configured gets that first, for the PROM can't be reached without it.
bool UsbCable::updateProm() {
    const std::optional<std::string> file = findUpdateFile(cableFiles(type_).logic);
    if (!file) return false;
    bool isForced = forcesLogicUpdate_, hasLoadedFpga = false, isProgrammed = true;
    for (int fpgaLoads = 0, promPasses = 0;;) {
        if (std::exchange(isForced, false) || !isDone()) {
            CABLE_MESSAGE.issueStatus(" Done pin is low. Current retry count = %d.\n", fpgaLoads);
            if (++fpgaLoads > kMostPasses) break;
            programCableFirmware(true);
            hasLoadedFpga = true;
            continue;
        }
        if (isPromCurrent(*file, std::exchange(hasLoadedFpga, false))) return isProgrammed;
        if (++promPasses > kMostPasses) break;
        isProgrammed = programCableFirmware(false);
    }
    CABLE_MESSAGE.issueStatus("Error updating cable firmware.\n");
    return false;
}

bool UsbCable::isPromCurrent(const std::string& file, bool hasLoadedFpga) {
    const int fileVersion = logicFileVersion(file);
    const int promVersion = readLogicVersion().value_or(0);
    if (hasLoadedFpga) {
        CABLE_MESSAGE.issueStatus(
            "PROM will be reprogrammed since the FPGA is not configured during the cable power up.\n");
        return false;
    }
    CABLE_MESSAGE.issueStatus("PROM file version = %04Xh.\n", fileVersion);
    CABLE_MESSAGE.issueStatus("PROM version = %04Xh.\n", promVersion);
    return promVersion >= fileVersion && promVersion != kErased;
}

bool UsbCable::programCableFirmware(bool isFpga) {
    const CableFiles files = cableFiles(type_);
    const std::optional<std::string> file = findUpdateFile(isFpga ? files.fpga : files.logic);
    if (!file) return false;
    if (isFpga) {
        CABLE_MESSAGE.issueStatus("\nUpdating the cable fpga firmware...\n");
    } else {
        CABLE_MESSAGE.issueWarning(
            "Vantor USB firmware must be updated. This operation may take up to 40 seconds. Please\n"
            " do not stop the process or disconnect the cable prior to completion. The cable STATUS LED will "
            "be RED for the duration\n"
            " of the update process.\n");
        CABLE_MESSAGE.issueStatus("\nUpdating the cable firmware...\n");
    }
    beginUpdateProgress(*file, {nullptr, kProgressText, nullptr}, kStepsOfWaits);
    return reportUpdate(isFpga ? playIntoOwnChain(*file) : playIntoProm(*file));
}

}  // namespace DorCommNS
