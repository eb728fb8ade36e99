#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/kbus/TextMap.h"
#include "platform/Export.h"

namespace PelRT {

class PelKbus_ParamAction;

// The action of each parameter of a slave.
using ActionMap = std::map<std::string, std::shared_ptr<const PelKbus_ParamAction>>;

// Translates between some parameters of a slave and the values of its registers. The slave asks all actions
// of a request, in the order of their priorities, and moves the registers of all of them in one go. What
// can't be done throws a std::logic_error with the message.
class DORVEL_API PelKbus_ParamAction {
public:
    // Puts the action into the map under each of its names, in the place of any other.
    static void addActionToHashMap(ActionMap& actions,
                                   const std::shared_ptr<const PelKbus_ParamAction>& action) {
        for (const std::string& name : action->getParamNames()) actions[name] = action;
    }

    virtual ~PelKbus_ParamAction() = default;

    virtual bool isChoiceParam() const { return false; }
    // The main one of its names.
    const std::string& getParamName() const { return names_.front(); }
    const std::vector<std::string>& getParamNames() const { return names_; }
    // The action with the lowest number runs first; so where two set the same register, the higher one wins.
    std::uint32_t getPriority() const { return priority_; }

    // Adds the names of the registers that its parameters are read from.
    virtual void getRegsToRead(TextMap& registers) const = 0;
    // Reads its parameters from the values of the registers. `params` is the request and receives them;
    // `areAllRequested` says that the request named no parameter.
    virtual void readRegsAndUpdateParams(bool areAllRequested, const TextMap& registers,
                                         TextMap& params) const = 0;
    // Adds to `registers` the values that they must have for the requested `params`.
    virtual void setParams(const TextMap& params, TextMap& registers) const = 0;
    // The values that a choice parameter can be set to.
    virtual std::vector<std::string> getChoices(const TextMap& /*params*/) const { return {}; }

protected:
    // There is at least one name.
    PelKbus_ParamAction(std::vector<std::string> names, std::uint32_t priority)
        : names_(std::move(names)), priority_(priority) {}

private:
    std::vector<std::string> names_;
    std::uint32_t priority_;
};

}  // namespace PelRT
