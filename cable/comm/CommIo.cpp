#include "cable/comm/CommIo.h"

#include <algorithm>

#include "cable/support/Settings.h"

namespace DorCommNS {

CommIo::~CommIo() = default;

bool CommIo::describe(CableInfo& info) const {
    info.setPortName(portName_.c_str());
    info.setPortNumber(portNumber_);
    info.setPortSpeed(speed_);
    info.setCableName(cableName_.c_str());
    info.setESN(serialNumber_.c_str());
    info.setAlias(alias_.c_str());
    info.setServerName(serverName_.c_str());
    return true;
}

bool isKeptOption(std::string_view key) {
    static constexpr std::string_view kKept[] = {
        "alias",
        "cable_revision",
        "cable_type",
        "check_pd_resistor",
        "cpld_version",
        "current_speed",
        "electronic_sn",
        "enable_pad_bits",
        "exit_rti",
        "fast_open",
        "hw_timer",
        "identify_speed",
        "nav_before_shift",
        "server_name",
        "set_shift_mode",
        "skip_cable_status_check",
        "skip_cable_update",
        "svf_no_freq_statement",
        "use_pgnd",
        "use_shift_read",
        "variable_speed",
        "vfs_pd_resistor_check",
    };
    return std::ranges::any_of(kKept, [key](std::string_view kept) { return equalWithoutCase(key, kept); });
}

}  // namespace DorCommNS
