#pragma once

#include <cstdint>
#include <iosfwd>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/kbus/parameters/PelKbus_ParamAction.h"
#include "platform/Export.h"

namespace PelRT {

class PelKbus_ParamChoiceAction;

// A value of a choice parameter, and what it stands for.
class DORVEL_API PelKbus_ParamChoice {
public:
    // Names of registers with their values in hexadecimal; a register may be there twice.
    using RegValueList = std::vector<std::pair<std::string, std::string>>;

    explicit PelKbus_ParamChoice(std::string name) : name_(std::move(name)) {}

    const std::string& getChoiceName() const { return name_; }
    const RegValueList& getRegValueList() const { return values_; }
    RegValueList& getRegValueList() { return values_; }

    // Writes the fields that describe this choice in a line of a parameter file.
    void toCSVFile(std::ostream& out, const PelKbus_ParamChoiceAction& action) const;

private:
    std::string name_;
    RegValueList values_;
};

// A parameter with a fixed list of values. It reads as the first choice that the registers fit, else as the
// empty text; and is set by the name of a choice in any case, or left alone by the empty text.
class DORVEL_API PelKbus_ParamChoiceAction final : public PelKbus_ParamAction {
public:
    // The priority of a parameter from a file is this number plus that of its first line.
    static constexpr std::uint32_t START_PRIORITY = 10000;

    PelKbus_ParamChoiceAction(const std::string& name, std::uint32_t priority)
        : PelKbus_ParamAction({name}, priority) {}

    // Choices come in the order of their indexes, from 0 on, each with its settings; else these throw
    // std::logic_error.
    void addChoice(const std::string& name, std::uint32_t index);
    void addChoiceRegSetting(std::uint32_t index, std::uint32_t width, const std::string& registerName,
                             const std::string& hexValue);

    // The width of a register in bits, as its first setting had it; 0 for a register that no choice sets.
    std::uint32_t getRegWidth(const std::string& registerName) const;
    // Writes the lines that describe this parameter in a parameter file.
    void toCSVFile(std::ostream& out) const;

    bool isChoiceParam() const override { return true; }
    void getRegsToRead(TextMap& registers) const override;
    void readRegsAndUpdateParams(bool, const TextMap& registers, TextMap& params) const override;
    void setParams(const TextMap& params, TextMap& registers) const override;
    std::vector<std::string> getChoices(const TextMap&) const override;

private:
    std::map<std::string, std::uint32_t> registerWidths_;
    std::vector<PelKbus_ParamChoice> choices_;
};

}  // namespace PelRT
