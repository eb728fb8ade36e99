#include "foundation/portability/process/Port_Host.h"

#include "foundation/portability/messages/Port_MsgManData.h"
#include "platform/network/HostLookup.h"

namespace Port {
namespace {

constexpr std::uint32_t kNoAddress = 0xFFFFFFFF;

}  // namespace

SocketAddress::SocketAddress(const char* text)
    : text_(text), address_(platform::parseAddress(text_.c_str()).value_or(kNoAddress)) {
    if (address_ == kNoAddress) {
        PORT_MESSAGE("Portability").issueError("Error Creating Socket : %s\n", text_.c_str());
    }
}

Host::Host(const char* name) : name_(name) {
    const auto host = platform::lookUpHost(name_.c_str());
    valid_ = host.has_value();
    if (!valid_) return;
    // The name service tells only the host's own name, so this is the only other one that is known.
    if (!host->canonicalName.empty() && name_ != host->canonicalName) aliases_.push_back(name_);
    for (const std::string& address : host->addresses) addresses_.emplace_back(address.c_str());
}

StringBase<char> Host::GetLocalHostId() {
    const auto number = platform::machineNumber();
    if (!number) PORT_MESSAGE("Portability").issueWarning("The volume serial number can't be obtained.");
    return StringBase<char>::doFormat("%012x", number.value_or(0));
}

}  // namespace Port
