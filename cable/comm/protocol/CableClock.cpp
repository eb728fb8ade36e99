#include "cable/comm/protocol/CableClock.h"

#include "cable/support/CableData.h"
#include "cable/support/CableInfo.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "foundation/portability/text/UT_STR.h"

namespace DorCommNS {

bool CableClock::load(const std::string& family, int revision, int defaultRevision, void (*onUnknown)()) {
    const DebugTrace trace;
    std::string key = Port::formatted("%s%02X", family, revision);
    trace.print(" CABLE_ID_STRING=%s.\n", key);
    std::vector<std::string> fields = cableEntry(key);
    if (fields.empty()) {
        onUnknown();
        key = Port::formatted("%s%02X", family, defaultRevision);
        trace.print("Using speed list for %s.\n", key);
        fields = cableEntry(key);
    }
    codes_.clear();
    for (std::size_t i = 0; i + 1 < fields.size(); i += 2) {
        const int speed = UT_STR::AToI(fields[i].c_str());
        if (speed > 0) codes_.emplace(speed, UT_STR::AToI(fields[i + 1].c_str()));
    }
    if (codes_.empty()) CABLE_MESSAGE.issueStatus("Cannot find speed table for this revision.\n");
    return !codes_.empty();
}

// A code that the cable doesn't have counts for nothing.
int CableClock::overridden(int speed) const {
    const std::optional<int> wanted = numberSetting(codeSetting_);
    if (!wanted) return speed;
    for (const auto& [other, code] : codes_) {
        if (code == *wanted) return other;
    }
    CABLE_MESSAGE.issueWarning("%s is ignored: the cable has no clock value %d.\n", codeSetting_, *wanted);
    return speed;
}

std::optional<int> CableClock::codeOf(int speed, const std::string& cableName) const {
    const auto found = codes_.find(speed);
    if (found != codes_.end()) return found->second >= 0 ? std::optional(found->second) : std::nullopt;
    CABLE_MESSAGE.issueStatus("The specified speed, %d, is not supported by the %s cable.\n", speed,
                              cableName);
    return std::nullopt;
}

std::optional<int> CableClock::start(JtpPeripheral& peripheral, int speed, const std::string& cableName) {
    speed = overridden(speed);
    const std::optional<int> code = codeOf(speed, cableName);
    if (!code) failWith(kSpeedRefused);
    if (!code || peripheral.setClock(*code) != 0) return std::nullopt;
    CABLE_MESSAGE.issueStatus(" Setting cable speed to %s.\n", CableInfo::getDisplaySpeedString(speed));
    DebugTrace().print(" setClock value = %d.\n", *code);
    return speed;
}

std::optional<int> CableClock::change(JtpPeripheral& peripheral, int speed, int current,
                                      const std::string& cableName) {
    if (!codeOf(speed, cableName)) {
        CABLE_MESSAGE.issueStatus("The current speed, %d, will not be changed.\n", current);
        failWith(kSpeedRefused);
        return std::nullopt;
    }
    speed = overridden(speed);
    return peripheral.setClock(codes_.at(speed)) == 0 ? std::optional(speed) : std::nullopt;
}

int CableClock::nearest(int speed) const {
    if (codes_.empty()) return 0;
    const auto above = codes_.upper_bound(speed);
    return (above == codes_.begin() ? above : std::prev(above))->first;
}

bool CableClock::list(std::list<int>& speeds, int maxSpeed) const {
    speeds.clear();
    for (const auto& [speed, code] : codes_) {
        if (maxSpeed == 0 || speed <= maxSpeed) speeds.push_back(speed);
    }
    return !codes_.empty();
}

}  // namespace DorCommNS
