#include "engine/fpga/detail/Pel_ConfigureTornel4.h"

#include <cstdlib>

#include "engine/api/PelFpga.h"
#include "engine/fpga/detail/DeviceCodes.h"

// Scripts are packets of 32-bit words, see Pel_BitStreamPacket: ffffffff aa995566 are a dummy and the sync
// word, 40000000 does nothing, 30008001 and a word are a command: 4 read frames, 7 reset the check, 8 assert
// GHIGH.
namespace PelRT {
namespace {

constexpr std::uint32_t kWordBits = 32;

constexpr char kShutdown[] = "ffffffffaa9955664000000030008001000000074000000000000000";
constexpr char kShutdownTornel6[] = "ffffffffaa9955664000000030008001000000074000000040000000";

constexpr char kResetFailed[] = "Device reset by JPROGRAM command, failed. INIT_COMPLETE did not go high.\n";

void shutdownBy(const char* packets, const FpgaDevice& device) {
    device.reset();
    device.load(Pel_IRCommand::CFG_IN);
    device.alignDataRegister(kWordBits);
    device.sendPackets(packets);
    device.load(Pel_IRCommand::JSHUTDOWN);
    device.idle(14);
    device.reset();
}

}  // namespace

void Pel_ConfigureTornel4::doConfigure() {
    convertData();
    if (wants(PELFPGA_PROGRAM)) resetByProgram();
    if (wants(PELFPGA_SHUTDOWN)) shutdown();
    if (!wants(PELFPGA_PROGRAM)) insertAssertGhigh();
    device_.load(Pel_IRCommand::CFG_IN);
    if (wants(PELFPGA_SHUTDOWN)) device_.alignDataRegister(kWordBits);
    shiftData();
    startup();
    checkResult();
    applyVccauxReduction(device_);
}

bool Pel_ConfigureTornel4::aligns() const {
    return wants(PELFPGA_SHUTDOWN) || isEngineeringSample(device_.idcode());
}

void Pel_ConfigureTornel4::resetByProgram() const {
    clearConfiguration(Pel_IRCommand::BYPASS,
                       "Device reset by JPROGRAM command, failed. INIT_COMPLETE did not go high.");
}

void Pel_ConfigureTornel4::insertAssertGhigh() { insertPackets("300080010000000840000000", 12); }

void Pel_ConfigureTornel4::shutdown(const FpgaDevice& device) { shutdownBy(kShutdown, device); }

void Pel_ConfigureTornel4::startup(const FpgaDevice& device) {
    device.reset();
    for (int i = 0; i < 2; ++i) {
        device.load(Pel_IRCommand::JSTART);
        device.idle(14);
        device.reset();
    }
}

void Pel_ConfigureTornel4::applyVccauxReduction(const FpgaDevice& device) {
    if (!isEngineeringSample(device.idcode())) return;
    device.tell(PEL_MSG_DEBUG,
                "Applied Vccaux power reduction for T4 Engineering Sample, after JTAG configuration");
    device.reset();
    device.load(Pel_IRCommand::CFG_IN);
    device.alignDataRegister(kWordBits);
    device.sendPackets("ffffffffaa99556640000000300080010000000400000000", PELJTAG_TEST_LOGIC_RESET);
}

void Pel_ConfigureTornel5::resetByProgram() const { clearConfiguration(Pel_IRCommand::BYPASS, kResetFailed); }

void Pel_ConfigureTornel5::insertAssertGhigh() {
    constexpr std::size_t kSearchedBytes = 96;
    insertPackets("40000000300080010000000840000000", 0, kSearchedBytes);
}

// What the device holds while it clears can be chosen, for boards that need another instruction.
void Pel_ConfigureTornel6::resetByProgram() const {
    const auto isSet = [](const char* variable) {
        const char* const value = std::getenv(variable);
        return value && *value;
    };
    std::uint32_t held = Pel_IRCommand::ISC_NOOP;
    if (isSet("DOR_CONFIG_USE_CFG_IN")) {
        held = Pel_IRCommand::CFG_IN;
        device_.tell(PEL_MSG_INFO, "Using CFG_IN instead of ISC_NOOP.\n");
    } else if (isSet("DOR_CONFIG_USE_BYPASS")) {
        held = Pel_IRCommand::BYPASS;
        device_.tell(PEL_MSG_INFO, "Using BYPASS instead of ISC_NOOP.\n");
    }
    clearConfiguration(held, kResetFailed);
}

void Pel_ConfigureTornel6::shutdown() const { shutdownBy(kShutdownTornel6, device_); }

void Pel_ConfigureTornel6::startup() const {
    if (!targetLimitsOf(device_.session()).answersNothing && hasBootErrors()) return;
    for (int i = 0; i < 2; ++i) {
        device_.load(Pel_IRCommand::JSTART);
        device_.idle(14);
    }
    device_.reset();
}

// The word in the boot history register.
std::uint32_t Pel_ConfigureTornel6::readBootStatus() const {
    device_.reset();
    device_.load(Pel_IRCommand::CFG_IN);
    device_.sendPackets("ffffffffaa995566400000002802c00140000000");
    device_.load(Pel_IRCommand::CFG_OUT);
    const std::uint32_t status = AnsweringDevice(device_).readWord(kWordBits);
    device_.reset();
    return status;
}

bool Pel_ConfigureTornel6::hasBootErrors() const {
    constexpr struct {
        std::uint32_t bit;
        const char* message;
    } kErrors[] = {
        {3, "WATCH DOG TIME-OUT error detected.\n"},
        {4, "IDCODE error detected.\n"},
        {5, "CRC error detected.\n"},
        {6, "WRAP AROUND error detected.\n"},
        {7, "HMAC error detected.\n"},
    };
    const std::uint32_t status = readBootStatus();
    bool found = false;
    for (const auto& error : kErrors) {
        if ((status >> error.bit & 1) == 0) continue;
        device_.tell(PEL_MSG_ERROR, error.message);
        found = true;
    }
    if (found) {
        device_.tell(PEL_MSG_ERROR,
                     "Configuration data download to FPGA was not successful. Error detected in boot history "
                     "register, "
                     "please check your configuration setup and mode settings.\n");
    }
    return found;
}

}  // namespace PelRT
