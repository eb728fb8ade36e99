/*
 * Leads each port access to the cable and register that its address names. A cable's place in
 * cables_ is also the place of its base address in kBases, so the order of the add() calls settles
 * the addresses. describe() and environment() tell a client these addresses, and access() plays
 * its reads and writes in the order given.
 */
#include "tests/board/cables/ParallelPorts.h"

#include <cstring>
#include <stdexcept>

namespace board {
namespace {

using namespace standin;
using Register = ParallelCable::Register;

constexpr std::uint16_t kBases[] = {0x378, 0x278};
constexpr std::uint16_t kToExtended = 0x400;

// Offsets from a base: the first port has its FIFO at 0x778 and its extended control at 0x77A.
constexpr std::pair<int, Register> kRegisters[] = {
    {0, Register::Data},
    {1, Register::Status},
    {2, Register::Control},
    {kToExtended, Register::Fifo},
    {kToExtended + 2, Register::Extended},
};

}  // namespace

void ParallelPorts::add(Board& target, const CableOptions& options) {
    // Keeps every index into cables_ valid for kBases too.
    if (cables_.size() == std::size(kBases)) throw std::runtime_error("there are only two parallel ports");
    cables_.emplace_back(target, options, complain_);
}

std::map<std::string, std::string> ParallelPorts::environment() const {
    std::map<std::string, std::string> variables;
    for (std::size_t number = 0; number < cables_.size(); ++number) {
        const CableOptions& options = cables_[number].options;
        if (options.kind == CableKind::Tarn || !options.hasEcpRange) continue;
        // Names count from 1: a second cable with ECP registers gives LPT2 the value 0678.
        variables[text("DOR_TAMBOR_ENV_LPT%zu_ECP_ADDRESS", number + 1)] =
            text("%04X", kBases[number] + kToExtended);
    }
    return variables;
}

Outcome ParallelPorts::describe(std::uint32_t number, Bytes& reply) const {
    if (number >= cables_.size()) return Outcome::Gone;
    const CableOptions& options = cables_[number].options;
    const ParallelDescription port{
        kBases[number], static_cast<std::uint16_t>(options.hasEcpRange ? kBases[number] + kToExtended : 0)};
    reply.resize(sizeof port);
    // The description is filled in even when permission is refused.
    std::memcpy(reply.data(), &port, sizeof port);
    return options.forbidsAccess ? Outcome::NoPermission : Outcome::Done;
}

Outcome ParallelPorts::access(std::span<const std::uint8_t> accesses, Bytes& reply) {
    // Records are copied out because the bytes may not be aligned for them. A tail shorter than
    // one record is ignored.
    for (PortAccess next; accesses.size() >= sizeof next; accesses = accesses.subspan(sizeof next)) {
        std::memcpy(&next, accesses.data(), sizeof next);
        access(next, reply);
    }
    return Outcome::Done;
}

void ParallelPorts::access(const PortAccess& access, Bytes& reply) {
    for (std::size_t number = 0; number < cables_.size(); ++number) {
        ParallelCable& cable = cables_[number];
        for (const auto& [offset, which] : kRegisters) {
            // Without ECP registers their addresses match nothing and end in the complaint below.
            if (access.address != kBases[number] + offset ||
                (offset >= kToExtended && !cable.options.hasEcpRange))
                continue;
            return access.isRead ? reply.push_back(cable.read(which)) : cable.write(which, access.value);
        }
    }
    complain_(text("address %04X is of no parallel port", access.address));
}

}  // namespace board
