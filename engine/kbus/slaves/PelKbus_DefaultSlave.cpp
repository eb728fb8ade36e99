/*
 * Makes a slave from its register and parameter files and translates between parameters and
 * registers. To set parameters, the actions turn them into register values, which go to the
 * register handler in one call. To get them, the actions first name the registers they need, the
 * handler fills in the values, and the actions then work out the parameters. init() has to run
 * before any of this, as the handler pointer is null until then.
 */
#include "engine/kbus/slaves/PelKbus_DefaultSlave.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <stdexcept>

#include "engine/kbus/parameters/PelKbus_DefaultParamReader.h"
#include "engine/kbus/registers/PelKbus_RegisterHandler.h"
#include "engine/util/Pel_Exception.h"

namespace PelRT {
namespace {

// Any text that isn't empty switches this on, even "0". The variable is looked up anew for each
// slave that is initialized.
bool areSingleWordsWanted() {
    const char* const choice = std::getenv("DOR_PEL_SWITCH_REG_HANDLER");
    return choice && *choice;
}

// Ties the handler to the release function of the class that gave it out, so it goes back there
// when the slave is destroyed. The pointer type is the same for both handler classes, which lets
// init() choose between them in one expression.
template <class Handler>
auto useHandler(std::uint32_t session, const std::string& registerFile) {
    return std::unique_ptr<const PelKbus_RegisterHandler, void (*)(const PelKbus_RegisterHandler*)>(
        Handler::getRegisterHandler(session, registerFile), &Handler::releaseRegisterHandler);
}

[[noreturn]] void refuseChoices(const std::string& reason) {
    throw std::logic_error("PelKbus_getParameterChoices(): " + reason);
}

}  // namespace

std::unique_ptr<PelKbus_Slave> PelKbus_DefaultSlave::create(const SlaveDescription& description) {
    // The constructor is protected, so std::make_unique couldn't call it. The pointer already owns
    // the slave while init() runs and frees it if that throws.
    std::unique_ptr<PelKbus_DefaultSlave> slave(new PelKbus_DefaultSlave(description));
    try {
        slave->init(description.registerFile, description.parameterFile);
    } catch (const std::logic_error&) {
        throw Pel_AbortException();  // the readers of the files have said what is wrong
    }
    return slave;
}

void PelKbus_DefaultSlave::init(const std::string& registerFile, const std::string& parameterFile) {
    const std::uint32_t session = getOwnerHandle();
    registerHandler_ = areSingleWordsWanted()
                           ? useHandler<PelKbus_SingleRegisterHandler>(session, registerFile)
                           : useHandler<PelKbus_DefaultRegisterHandler>(session, registerFile);
    // Without parameters of its own file the slave keeps an empty action map, and a request for
    // any parameter name then fails as unknown.
    if (parameterFile.empty()) return;
    PelKbus_DefaultParamReader::addToHashMap(session, parameterFile, actions_);
    addToActionsHashMap(actions_);
}

void PelKbus_DefaultSlave::getRegisters(TextMap& registers) {
    registerHandler_->getRegisters(getOwnerHandle(), getSlaveRef(), registers);
}

void PelKbus_DefaultSlave::setRegisters(const TextMap& registers) {
    registerHandler_->setRegisters(getOwnerHandle(), getSlaveRef(), registers);
}

void PelKbus_DefaultSlave::setParameters(const TextMap& params) {
    TextMap registers;
    setParametersInRegisterHashMap(params, registers);
    setRegisters(registers);
}

void PelKbus_DefaultSlave::getParameters(TextMap& params) {
    // An empty map asks for all parameters. This has to be noted now, because the actions fill the
    // same map further down.
    const bool areAllRequested = params.empty();
    const ActionList actions = areAllRequested ? getAllActions() : getRequestedActions(params);
    TextMap registers;
    for (const PelKbus_ParamAction* const action : actions) action->getRegsToRead(registers);
    // When certain parameters are requested and none of their actions needs a register, the slave
    // isn't read. An empty register map is passed on only when all parameters are wanted.
    if (areAllRequested || !registers.empty()) getRegisters(registers);
    for (const PelKbus_ParamAction* const action : actions) {
        action->readRegsAndUpdateParams(areAllRequested, registers, params);
    }
}

std::vector<std::string> PelKbus_DefaultSlave::getParameterChoices(const TextMap& params) {
    if (params.empty()) refuseChoices("'params' argument has no parameter name passed in.");
    const auto main = std::ranges::find_if(params, [this](const auto& entry) {
        const PelKbus_ParamAction* const action = getParamAction(entry.first);
        return action && action->getParamName() == entry.first;
    });
    // If no entry is the main parameter of its action, the first entry stands in, and the checks
    // below judge it or name it in their message. The map isn't empty here, so begin() can be
    // used.
    const std::string& name = (main == params.end() ? params.begin() : main)->first;
    const PelKbus_ParamAction* const action = getParamAction(name);
    if (!action) refuseChoices("param '" + name + "' is not a valid parameter.");
    if (!action->isChoiceParam()) refuseChoices("param '" + name + "' is not a choice parameter.");
    return action->getChoices(params);
}

const PelKbus_ParamAction* PelKbus_DefaultSlave::getParamAction(const std::string& name) const {
    const auto entry = actions_.find(name);
    return entry == actions_.end() ? nullptr : entry->second.get();
}

void PelKbus_DefaultSlave::setParametersInRegisterHashMap(const TextMap& params, TextMap& registers) const {
    // The list is complete before the first action runs, so an unknown name throws while
    // `registers` is still untouched, and setParameters() then writes nothing. Each action gets
    // the whole map, not just its own parameters.
    for (const PelKbus_ParamAction* const action : getRequestedActions(params)) {
        action->setParams(params, registers);
    }
}

PelKbus_DefaultSlave::ActionList PelKbus_DefaultSlave::getAllActions() const {
    TextMap all;
    // Builds a request that names every parameter, so that getRequestedActions() does the ordering
    // and drops repeats for this case too. The end position is just a hint for the insertion.
    for (const auto& [name, action] : actions_) all.try_emplace(all.end(), name);
    return getRequestedActions(all);
}

PelKbus_DefaultSlave::ActionList PelKbus_DefaultSlave::getRequestedActions(const TextMap& params) const {
    ActionList actions;
    std::set<std::string> answered;
    for (const auto& [name, value] : params) {
        // One action can answer several names. If it answers "a" and "b" and both are requested,
        // "a" adds the action and marks both names, and "b" is skipped, so the action runs once.
        if (answered.contains(name)) continue;
        const PelKbus_ParamAction* const action = getParamAction(name);
        if (!action) throw std::logic_error("PelKbus_getParameter() - Unknown parameter name '" + name + "'");
        actions.push_back(action);
        answered.insert(action->getParamNames().begin(), action->getParamNames().end());
    }
    // Lower priority numbers run first; actions with equal ones keep the order of their names in
    // the request.
    std::ranges::stable_sort(actions, comparePriority);
    return actions;
}

}  // namespace PelRT
