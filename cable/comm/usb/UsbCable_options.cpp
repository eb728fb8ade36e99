#include "cable/comm/usb/UsbCable.h"
#include "cable/support/Messages.h"
#include "foundation/portability/text/UT_STR.h"

namespace DorCommNS {
namespace {

using ForcedReads = ScanTranslator::ForcedReads;

// Of the control word.
constexpr unsigned kSupplies = 0x07, kProgrammingSupply = 0x02;
constexpr unsigned kSupplyLevel = 0x18, kLevel25 = 0x08, kLevel18 = 0x10;
constexpr unsigned kPullDownCheck = 0x20;
constexpr unsigned kGroundHigh = 0x80;

// Of the system status.
constexpr unsigned kProgrammingOverCurrent = 1, kSupplyOverCurrent = 2, kPullDownMissing = 4;

constexpr unsigned kBlinking = 0xF0;

}  // namespace

struct UsbCable::Option {
    std::string_view key;
    bool (*set)(UsbCable& cable, const char* value);

    template <bool UsbCable::*flag>
    static bool setFlag(UsbCable& cable, const char* value) {
        cable.*flag = isTrue(value);
        return true;
    }
    static bool setFastOpen(UsbCable& cable, const char* value) {
        cable.isFastOpen_ = isTrue(value);
        return true;
    }
    static bool setNavigation(UsbCable& cable, const char* value) {
        cable.navigatesBeforeShift_ = isTrue(value);
        return true;
    }
    static bool setShiftRead(UsbCable& cable, const char* value) {
        cable.translator_.setForcedReads(isTrue(value) ? ForcedReads::All : ForcedReads::None);
        return true;
    }
    static bool setAlias(UsbCable& cable, const char* value) {
        cable.alias_ = value;
        return true;
    }
    static bool setPullDownCheck(UsbCable& cable, const char* value) {
        cable.controlWord_ = (cable.controlWord_ & ~kPullDownCheck) | (isTrue(value) ? kPullDownCheck : 0);
        return true;
    }

    static bool setPower(UsbCable& cable, const char* value) {
        return isTrue(value) ? cable.powerOn() : cable.powerOff();
    }
    static bool adjustSpeed(UsbCable& cable, const char* value) {
        const int speed = cable.clock_.nearest(UT_STR::AToI(value));
        cable.trace_.print(" New speed = %d.\n", speed);
        return cable.changeSpeed(speed);
    }
    static bool setSupplyLevel(UsbCable& cable, const char* value) {
        static constexpr std::pair<std::string_view, unsigned> kLevels[] = {
            {"1.8", kLevel18}, {"2.5", kLevel25}, {"3.3", 0}};
        for (const auto& [volts, bits] : kLevels) {
            if (volts == value) return cable.changeControlWord(kSupplyLevel, bits);
        }
        return false;
    }
    template <unsigned bits>
    static bool setSupplies(UsbCable& cable, const char* value) {
        return cable.changeControlWord(kSupplies, isTrue(value) ? bits : 0);
    }
    static bool setGround(UsbCable& cable, const char* value) {
        return cable.changeControlWord(kGroundHigh, equalWithoutCase(value, "high") ? kGroundHigh : 0);
    }
    static bool blink(UsbCable& cable, const char* value) {
        return cable.writeWordOption(kLedWord, isTrue(value) ? kBlinking : 0);
    }
    static bool setBuffering(UsbCable& cable, const char* value) { return cable.setBuffered(isTrue(value)); }
};

bool UsbCable::setCableOption(const char* key, const char* value) {
    static constexpr Option kOptions[] = {
        {"skip_cable_status_check", Option::setFlag<&UsbCable::skipsStatusCheck_>},
        {"exit_rti", Option::setFlag<&UsbCable::exitsAtWait_>},
        {"use_pgnd", Option::setFlag<&UsbCable::usesProgrammableGround_>},
        {"fast_open", Option::setFastOpen},
        {"nav_before_shift", Option::setNavigation},
        {"use_shift_read", Option::setShiftRead},
        {"alias", Option::setAlias},
        {"vfs_pd_resistor_check", Option::setPullDownCheck},
        {"power", Option::setPower},
        {"adjust_speed", Option::adjustSpeed},
        {"vfs_level", Option::setSupplyLevel},
        {"vfs", Option::setSupplies<kSupplies>},
        {"vpp", Option::setSupplies<kProgrammingSupply>},
        {"set_pgnd_level", Option::setGround},
        {"blink_led", Option::blink},
        {"buffered_mode", Option::setBuffering},
    };
    if (StreamCable::setCableOption(key, value)) return true;
    for (const Option& option : kOptions) {
        if (equalWithoutCase(key, option.key))
            return (lines_ || isKeptOption(key)) && option.set(*this, value);
    }
    return false;
}

const char* UsbCable::getCableOption(const char* key) {
    static constexpr std::pair<std::string_view, const char*> kFixed[] = {{"cable_type", "usb20"},
                                                                          {"hw_timer", "true"},
                                                                          {"variable_speed", "true"},
                                                                          {"identify_speed", "3000000"}};
    const auto is = [key](std::string_view name) { return equalWithoutCase(key, name); };
    const auto hasFault = [this](unsigned bit) { return textOf(readSystemStatus() && systemStatus_ & bit); };
    for (const auto& [name, value] : kFixed) {
        if (is(name)) return value;
    }
    if (is("current_speed")) return reply(std::to_string(speed_));
    if (is("cpld_version")) return reply(std::to_string(logicVersion_));
    if (is("vfs_over-current_fault")) return hasFault(kSupplyOverCurrent);
    if (is("vpp_over-current_fault")) return hasFault(kProgrammingOverCurrent);
    if (is("check_pd_resistor")) return textOf(!(systemStatus_ & kPullDownMissing));
    if (is("electronic_sn")) return reply(serialNumber_);
    return kNotSupported;
}

// Another program may have used the cable since the last time, so all is set anew.
bool UsbCable::powerOn() {
    translator_.setForcedReads(ForcedReads::None);
    if (!changeControlWord(~0u, usesProgrammableGround_ ? 0 : kGroundHigh) ||
        peripheral().powerOn(true) != 0 || !changeSpeed(speed_)) {
        return false;
    }
    const bool hasVoltage = statusCheck();
    if (!hasVoltage && usesProgrammableGround_) changeControlWord(0, kGroundHigh);
    return flush() && hasVoltage;
}

bool UsbCable::powerOff() {
    const bool isFlushed = flush();
    if (!statusCheck()) {
        CABLE_MESSAGE.issueStatus(
            "\n\nVREF was lost during the current operation. It is recommended that the operation be "
            "repeated.\n");
    }
    const bool isOff = peripheral().powerOn(false) == 0;
    if (usesProgrammableGround_) changeControlWord(0, kGroundHigh);
    return isFlushed && isOff;
}

bool UsbCable::changeControlWord(unsigned clear, unsigned set) {
    controlWord_ = (controlWord_ & ~clear) | set;
    if (type_ == kSecondGeneration) return writeWordOption(kControlWord, controlWord_);
    if (type_ != kEmbedded) return true;
    const std::uint8_t request[JtpPort::kRequestBytes] = {Jtp::kWriteControlWord, 0,
                                                          static_cast<std::uint8_t>(controlWord_),
                                                          static_cast<std::uint8_t>(controlWord_ >> 8)};
    return peripheral().write(0, request, nullptr) == 0;
}

bool UsbCable::writeWordOption(std::uint8_t option, unsigned value) {
    const std::uint8_t request[JtpPort::kRequestBytes] = {Jtp::kWriteWordOption, option,
                                                          static_cast<std::uint8_t>(value),
                                                          static_cast<std::uint8_t>(value >> 8)};
    return peripheral().write(0, request, nullptr) == 0;
}

// The first byte of the answer is the low one.
std::optional<unsigned> UsbCable::readWord(std::uint8_t command, std::uint8_t option) {
    const std::uint8_t request[JtpPort::kRequestBytes] = {command, option};
    std::uint8_t word[2] = {};
    if (!lines_ || peripheral().read(sizeof word, request, word) != 0) return std::nullopt;
    return word[0] | word[1] << 8;
}

std::optional<unsigned> UsbCable::readWordOption(WordOption option) {
    if (type_ != kSecondGeneration) return std::nullopt;
    if (const auto given = wordSetting("DOR_TAMBOR_ENV_TEST_CABLE_WORD_OPTION_DATA")) return *given;
    return readWord(Jtp::kReadWordOption, option);
}

bool UsbCable::readSystemStatus() {
    std::optional<unsigned> status = systemStatus_;
    if (const auto given = wordSetting("DOR_TAMBOR_ENV_TEST_SYS_STATUS_DATA")) {
        status = *given;
    } else if (type_ == kSecondGeneration) {
        status = readWordOption(kStatusWord);
    } else if (type_ == kEmbedded) {
        status = readWord(Jtp::kReadSystemStatus, 0);
        if (status) status = *status >> 8 | (*status & 0xFF) << 8;  // this one comes with its high byte first
    }
    systemStatus_ = status.value_or(systemStatus_);
    return status.has_value();
}

}  // namespace DorCommNS
