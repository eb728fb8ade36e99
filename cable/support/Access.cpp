#include "cable/support/Access.h"

#include <cerrno>
#include <string>
#include <system_error>
#include <utility>

#include "cable/support/Messages.h"
#include "cable/support/Settings.h"

namespace DorCommNS {
namespace {

std::string nameOf(int id, Access::ACCESS_TYPE kind) {
    return (kind == Access::SHARE ? "CableSharing" : "CableShareCount") + std::to_string(id);
}

}  // namespace

Access::Access(int id, ACCESS_TYPE kind)
    : units_(nameOf(id, kind), kind == SHARE ? 1 : kMostClients), kind_(kind) {}

Access::~Access() {
    if (kind_ == SHARE) {
        unlock();
    } else {
        units_.leaveTaken();
    }
}

int Access::generatePortId(const char* portName, int port, ACCESS_TYPE kind) {
    static constexpr std::pair<const char*, unsigned> kOffsets[] = {
        {"LPT", 20}, {"USB", 40}, {"USB2", 60}, {"COM", 80}};
    const int base = kind == SHARE ? 100 : 1000;
    for (const auto& [name, offset] : kOffsets) {
        if (equalWithoutCase(name, orEmpty(portName))) return static_cast<int>(base + offset + port);
    }
    return base;
}

std::string Access::failure() const {
    return units_.failure() == 0 ? std::string() : std::system_category().message(units_.failure());
}

bool Access::lock() { return !isLocked_ && (isLocked_ = units_.take()); }

bool Access::unlock() {
    if (!std::exchange(isLocked_, false)) return false;
    const bool isReleased = units_.giveBack().has_value();
    if (!isReleased) CABLE_MESSAGE.issueStatus(" ReleaseSemaphore rc = %d.\n", errno);
    return isReleased;
}

bool Access::decCount() { return units_.take(); }

int Access::incCount() {
    const std::optional<int> free = units_.giveBackAny();
    if (!free) CABLE_MESSAGE.issueStatus(" Count ReleaseSemaphore rc = %d.\n", errno);
    return free.value_or(0);
}

int Access::getNormalizedCount() { return units_.taken(); }

}  // namespace DorCommNS
