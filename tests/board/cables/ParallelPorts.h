#pragma once

#include <deque>
#include <map>
#include <span>
#include <string>

#include "tests/board/cables/Messages.h"
#include "tests/board/cables/ParallelCable.h"

namespace board {

// The parallel ports of the simulated machine, at their usual addresses, each with its cable.
class ParallelPorts {
public:
    explicit ParallelPorts(Say complain) : complain_(std::move(complain)) {}

    // Throws std::runtime_error beyond two.
    void add(Board& target, const CableOptions& options);
    ParallelCable& cable(std::size_t number) { return cables_.at(number); }

    // The variables that let a program at the ECP registers, where a cable has use for them.
    std::map<std::string, std::string> environment() const;

    standin::Outcome describe(std::uint32_t number, Bytes& reply) const;
    // `accesses` is a row of standin::PortAccess.
    standin::Outcome access(std::span<const std::uint8_t> accesses, Bytes& reply);

private:
    void access(const standin::PortAccess& access, Bytes& reply);

    Say complain_;
    std::deque<ParallelCable> cables_;
};

}  // namespace board
