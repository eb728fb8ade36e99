#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

// One declared port, which is one signal or a vector of them.
struct LogicalPort {
    std::int64_t width() const { return std::int64_t(std::abs(left - right)) + 1; }
    // "D(7)" for the vector's signal at this place, counted from its left bound; empty beyond "D(0)".
    std::string bitName(int index) const;

    std::string name;
    bool isVector = false;
    bool descending = false;
    int left = 0;
    int right = 0;
};

// The ports of a device, in the order of their names.
class PortTable {
public:
    PortTable() = default;
    // Of two ports with one name the later one counts.
    explicit PortTable(std::vector<LogicalPort> ports);

    const std::vector<LogicalPort>& all() const { return ports_; }
    const LogicalPort* find(std::string_view name) const;

    // The signals of all ports, one port behind the other.
    std::int64_t numberOfBits() const { return ends_.empty() ? 0 : ends_.back(); }
    // `index` is less than their number.
    std::string bitName(std::int64_t index) const;

private:
    std::vector<LogicalPort> ports_;
    std::vector<std::int64_t> ends_;  // of each port, the number of signals up to its last one
};
