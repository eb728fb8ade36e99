#include "cable/support/host/CPortResources.h"

#include <algorithm>
#include <memory>
#include <mutex>

#include "foundation/portstd/Port_Printf.h"
#include "platform/bytes/Letters.h"
#include "platform/ports/HostPorts.h"

namespace DorCommNS {
namespace {

using platform::equalWithoutCase;

constexpr int kRegistersOfRange = 8;
constexpr int kUsbPorts = 4;

std::mutex instanceMutex;
std::unique_ptr<CPortResources> instance;

PortResource resourceOf(const platform::HostPort& port, const char* nameFormat) {
    PortResource resource;
    resource.setPortDisplayName(Port::formatted(nameFormat, port.device, port.number + 1));
    resource.setPortName(CPortResources::extractPortName(resource.getPortDisplayName()));
    if (port.address) {
        resource.setBaseStartAddress(*port.address);
        resource.setBaseEndAddress(*port.address + kRegistersOfRange - 1);
    }
    if (port.extendedAddress) {
        resource.setEcpStartAddress(*port.extendedAddress);
        resource.setEcpEndAddress(*port.extendedAddress + kRegistersOfRange - 1);
    }
    return resource;
}

}  // namespace

CPortResources::CPortResources(const std::string& root) {
    for (const auto& port : platform::parallelPortsOfHost(root))
        ports_.push_back(resourceOf(port, "Parallel port %s (LPT%d)"));
    for (const auto& port : platform::serialPortsOfHost(root))
        ports_.push_back(resourceOf(port, "Serial port %s (COM%d)"));
}

CPortResources* CPortResources::Instance() {
    const std::lock_guard lock(instanceMutex);
    if (!instance) instance = std::make_unique<CPortResources>();
    return instance.get();
}

void CPortResources::removeInstance() {
    const std::lock_guard lock(instanceMutex);
    instance.reset();
}

PortResource* CPortResources::getPortResource(const char* portName) {
    const auto found = std::ranges::find_if(ports_, [&](const PortResource& port) {
        return portName && equalWithoutCase(port.getPortName(), portName);
    });
    return found == ports_.end() ? nullptr : &*found;
}

bool CPortResources::getPortResources(const char* kind, std::list<PortResource*>& ports) const {
    const std::string_view wanted = kind ? kind : "";
    if (equalWithoutCase(wanted, "USB") || equalWithoutCase(wanted, "USB2")) {
        for (int number = 1; number <= kUsbPorts; ++number) {
            ports.emplace_back(new PortResource)->setPortName("usb" + std::to_string(number));
        }
        return true;
    }
    if (!equalWithoutCase(wanted, "LPT") && !equalWithoutCase(wanted, "COM")) return false;
    for (const PortResource& port : ports_) {
        const std::string_view name = port.getPortName();
        if (equalWithoutCase(name.substr(0, wanted.size()), wanted)) ports.push_back(new PortResource(port));
    }
    return true;
}

void CPortResources::deletePortResources(std::list<PortResource*>& ports) {
    for (const PortResource* const port : ports) delete port;
    ports.clear();
}

std::string CPortResources::extractPortName(std::string_view displayName) {
    for (const std::string_view opening : {"(LPT", "(COM"}) {
        const std::size_t start = displayName.find(opening);
        if (start == displayName.npos) continue;
        const std::size_t end = displayName.find_first_not_of("0123456789", start + opening.size());
        return std::string(displayName.substr(0, end).substr(start + 1));
    }
    return "";
}

}  // namespace DorCommNS
