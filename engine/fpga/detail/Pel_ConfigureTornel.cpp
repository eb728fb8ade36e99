#include "engine/fpga/detail/Pel_ConfigureTornel.h"

#include <cstdlib>

#include "engine/api/PelFpga.h"
#include "engine/fpga/detail/DeviceCodes.h"
#include "engine/fpga/detail/Pel_ConfigureTornel4.h"

// Scripts are packets of 32-bit words, see Pel_BitStreamPacket: 3000800100000008 writes 8 to the command
// register. Commands: 5 start, 7 reset the check, 8 assert GHIGH. They begin with a dummy and the sync word,
// ffffffff aa995566: a device that has its design from a PROM takes no packets before it.
namespace PelRT {
namespace {

constexpr std::uint32_t kWordBits = 32;
constexpr std::uint32_t kLaterWordBits = 64;

constexpr char kResetFailed[] = "Device reset by JPROG_B command, failed. INIT_COMPLETE did not go high.";

}  // namespace

void Pel_ConfigureTornel::doConfigure() {
    convertData();
    if (wants(PELFPGA_PROGRAM | PELFPGA_SHUTDOWN)) preloadSequence();
    load();
    checkResult();
}

// Has the device start with options that stop it, which clears the way for the data.
void Pel_ConfigureTornel::preloadSequence() const {
    device_.reset(10);
    device_.load(Pel_IRCommand::CFG_IN);
    device_.alignDataRegister(kWordBits);
    device_.sendPackets("ffffffffaa9955663001200100a0bf2d3000800100000005300080010000000700000000");
    device_.load(Pel_IRCommand::JSTART);
    device_.sendPackets("000");
    device_.load(Pel_IRCommand::CFG_IN);
    device_.alignDataRegister(kWordBits);
    device_.sendPackets("ffffffffaa99556630008001000000083001200100a03f2d");
    device_.reset();
}

void Pel_ConfigureTornel::load() {
    device_.reset(10);
    device_.load(Pel_IRCommand::CFG_IN);
    device_.alignDataRegister(kWordBits);
    shiftData();
    device_.load(Pel_IRCommand::JSTART);
    device_.sendPackets("0000");  // clocks for the start
    device_.reset(10);
}

void Pel_ConfigureTornelII::doConfigure() {
    convertData();
    if (wants(PELFPGA_PROGRAM)) clearConfiguration(Pel_IRCommand::BYPASS, kResetFailed);
    if (wants(PELFPGA_SHUTDOWN)) shutdown();
    insertPackets("3000800100000008", 8);
    load();
    checkResult();
}

void Pel_ConfigureTornelII::shutdown() const {
    device_.reset(10);
    device_.load(Pel_IRCommand::CFG_IN);
    device_.alignDataRegister(kLaterWordBits);
    device_.sendPackets("ffffffffaa99556630008001000000070000000000000000");
    device_.load(Pel_IRCommand::JSHUTDOWN);
    device_.idle(14);
    device_.reset();
}

void Pel_ConfigureTornelII::load() {
    device_.load(Pel_IRCommand::CFG_IN);
    device_.alignDataRegister(kLaterWordBits);
    shiftData();
    Pel_ConfigureTornel4::startup(device_);
}

void Pel_ConfigureBrisca3::doConfigure() {
    convertData();
    if (wants(PELFPGA_PROGRAM | PELFPGA_SHUTDOWN)) {
        const char* const old = std::getenv("PL_B3_OLD_CONFIG_ALGO");
        const bool isOld = old && *old == '1';
        if (isOld) device_.tell(PEL_MSG_INFO, "Using old Brisca3 configuration algorithm.");
        clearConfiguration(isOld ? Pel_IRCommand::BYPASS : Pel_IRCommand::CFG_IN, kResetFailed);
    }
    load();
    checkResult();
}

void Pel_ConfigureBrisca3::load() {
    device_.load(Pel_IRCommand::CFG_IN);
    device_.alignDataRegister(kLaterWordBits);
    shiftData();
    if (startsByDisable(device_.idcode())) {
        device_.load(Pel_IRCommand::ISC_DISABLE);
        device_.tell(PEL_MSG_INFO, "Using ISC_DISABLE instead of JSTART.\n");
    } else {
        device_.load(Pel_IRCommand::JSTART);
    }
    device_.idle(30);
    device_.reset();
}

}  // namespace PelRT
