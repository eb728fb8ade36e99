#include "engine/bsdl/detail/PortTable.h"

#include <algorithm>

std::string LogicalPort::bitName(int index) const {
    if (!isVector) return name;
    const int number = descending ? left - index : left + index;
    return number < 0 ? "" : name + '(' + std::to_string(number) + ')';
}

PortTable::PortTable(std::vector<LogicalPort> ports) {
    std::ranges::stable_sort(ports, {}, &LogicalPort::name);
    for (LogicalPort& port : ports) {
        if (!ports_.empty() && ports_.back().name == port.name) ports_.pop_back();
        ports_.push_back(std::move(port));
    }
    std::int64_t bits = 0;
    for (const LogicalPort& port : ports_) ends_.push_back(bits += port.width());
}

const LogicalPort* PortTable::find(std::string_view name) const {
    const auto found = std::ranges::lower_bound(ports_, name, {}, &LogicalPort::name);
    return found != ports_.end() && found->name == name ? &*found : nullptr;
}

std::string PortTable::bitName(std::int64_t index) const {
    const auto port = static_cast<std::size_t>(std::ranges::upper_bound(ends_, index) - ends_.begin());
    const std::int64_t before = port == 0 ? 0 : ends_[port - 1];
    return ports_[port].bitName(static_cast<int>(index - before));
}
