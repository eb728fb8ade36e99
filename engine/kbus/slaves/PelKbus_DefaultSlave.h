#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/kbus/parameters/PelKbus_ParamAction.h"
#include "engine/kbus/slaves/PelKbus_Slave.h"
#include "platform/Export.h"

namespace PelRT {

class PelKbus_RegisterHandler;

// A slave with the registers of its register file and the parameters of its parameter file. Classes that
// derive from it add parameters of their own.
class DORVEL_API PelKbus_DefaultSlave : public PelKbus_Slave {
public:
    // Throws Pel_AbortException when a file is missing or bad; the session has been told.
    static std::unique_ptr<PelKbus_Slave> create(const SlaveDescription& description);

    void getRegisters(TextMap& registers) override;
    void setRegisters(const TextMap& registers) override;
    void setParameters(const TextMap& params) override;
    void getParameters(TextMap& params) override;
    // Answers the choices of the first parameter in the map that is the main one of its action; the others
    // there bring values that it needs.
    std::vector<std::string> getParameterChoices(const TextMap& params) override;

    // The action of a parameter; null when there is no such parameter.
    const PelKbus_ParamAction* getParamAction(const std::string& name) const;
    // Adds the values that the parameters give to registers, and writes nothing to the slave.
    void setParametersInRegisterHashMap(const TextMap& params, TextMap& registers) const;

    static bool comparePriority(const PelKbus_ParamAction* first, const PelKbus_ParamAction* second) {
        return first->getPriority() < second->getPriority();
    }

protected:
    using PelKbus_Slave::PelKbus_Slave;

    void init(const std::string& registerFile, const std::string& parameterFile) override;
    // Adds the actions of a derived class. It is called after the parameter file was read, and not where
    // there is none.
    virtual void addToActionsHashMap(ActionMap& /*actions*/) {}

private:
    using ActionList = std::vector<const PelKbus_ParamAction*>;
    using HandlerUse =
        std::unique_ptr<const PelKbus_RegisterHandler, void (*)(const PelKbus_RegisterHandler*)>;

    // Each once, in the order in which they run.
    ActionList getAllActions() const;
    ActionList getRequestedActions(const TextMap& params) const;

    HandlerUse registerHandler_{nullptr, nullptr};
    ActionMap actions_;
};

}  // namespace PelRT
