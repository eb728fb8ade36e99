#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/kbus/slaves/PelKbus_DefaultSlave.h"
#include "engine/kbus/transceivers/Transceiver.h"
#include "platform/Export.h"

namespace PelRT {

// The slave of a transceiver test core. To the parameters of its file it adds those that its kind of
// transceiver has: the frequencies of clocks, line rates, and the source of the reference clock.
class DORVEL_API PelKbus_Zalmet : public PelKbus_DefaultSlave {
public:
    // The priority of its first action, so that its own actions run before those of the file.
    static constexpr std::uint32_t START_PRIORITY = 5000;

protected:
    PelKbus_Zalmet(const SlaveDescription& description, const Transceiver& transceiver)
        : PelKbus_DefaultSlave(description), transceiver_(transceiver) {}

    void addToActionsHashMap(ActionMap& actions) override;

private:
    const Transceiver& transceiver_;
};

// Where a pair of transceivers lies in the device: "dual_2:1", from the values of two registers.
struct DualLocation {
    static constexpr char DUAL_NUMBER[] = "DUAL_NUMBER";
    static constexpr char DUAL_COORDINATE[] = "DUAL_COORDINATE";

    static std::string makeLocationName(const TextMap& values) {
        return "dual_" + valueOf(values, DUAL_NUMBER) + ':' + valueOf(values, DUAL_COORDINATE);
    }
};

// Where a group of four transceivers lies in the device: "quad_2:1".
struct QuadLocation {
    static constexpr char QUAD_NUMBER[] = "QUAD_NUMBER";
    static constexpr char QUAD_COORDINATE[] = "QUAD_COORDINATE";

    static std::string makeLocationName(const TextMap& values) {
        return "quad_" + valueOf(values, QUAD_NUMBER) + ':' + valueOf(values, QUAD_COORDINATE);
    }
};

// The class of the slaves for one kind of transceiver.
template <const Transceiver& transceiver, class Location>
class PelKbus_ZalmetFor final : public PelKbus_Zalmet, public Location {
public:
    // Throws when a file is missing or bad, or lacks a parameter that a line rate is read from.
    static std::unique_ptr<PelKbus_Slave> create(const SlaveDescription& description) {
        auto slave = std::make_unique<PelKbus_ZalmetFor>(description);
        slave->init(description.registerFile, description.parameterFile);
        return slave;
    }

    explicit PelKbus_ZalmetFor(const SlaveDescription& description)
        : PelKbus_Zalmet(description, transceiver) {}
};

using PelKbus_ZalmetB6Qel = PelKbus_ZalmetFor<kB6Qel, DualLocation>;
using PelKbus_ZalmetT5Qom = PelKbus_ZalmetFor<kT5Qom, DualLocation>;
using PelKbus_ZalmetT6Qir = PelKbus_ZalmetFor<kT6Qir, QuadLocation>;
using PelKbus_ZalmetT6Qom = PelKbus_ZalmetFor<kT6Qom, DualLocation>;

}  // namespace PelRT
