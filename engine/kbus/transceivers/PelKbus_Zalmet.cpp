/*
 * Adds a transceiver slave's own parameter actions, with priorities rising from START_PRIORITY in
 * the order in which they are added.
 */
#include "engine/kbus/transceivers/PelKbus_Zalmet.h"

#include "engine/kbus/transceivers/ClockActions.h"
#include "engine/kbus/transceivers/LineRateParamAction.h"

namespace PelRT {

void PelKbus_Zalmet::addToActionsHashMap(ActionMap& actions) {
    const auto add = [&](const auto& action) { PelKbus_ParamAction::addActionToHashMap(actions, action); };
    std::uint32_t priority = START_PRIORITY;
    add(std::make_shared<ClockFreqParamAction>(transceiver_.clocks, priority++));
    for (const Channel& channel : transceiver_.channels) {
        // The constructor looks up the channel's dividers in this slave and throws if one is
        // missing, so the file's parameters must be known by now.
        add(std::make_shared<LineRateParamAction>(*this, channel, priority++));
    }
    if (transceiver_.tellsClockSource)
        add(std::make_shared<PelKbus_T5Qom_RefClockParamAction>(*this, priority++));
    add(std::make_shared<SysclockFreqParamAction>(priority));
}

}  // namespace PelRT
