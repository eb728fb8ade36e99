#include "engine/kbus/parameters/PelKbus_ParamChoiceAction.h"

#include <algorithm>
#include <ostream>
#include <stdexcept>
#include <string_view>

#include "engine/util/Pel_NumberUtil.h"
#include "engine/util/Pel_Util.h"

namespace PelRT {
namespace {

std::string_view significantDigits(std::string_view hexValue) {
    if (hexValue.starts_with("0x") || hexValue.starts_with("0X")) hexValue.remove_prefix(2);
    return hexValue.substr(std::min(hexValue.find_first_not_of('0'), hexValue.size()));
}

bool fits(const PelKbus_ParamChoice& choice, const TextMap& registers) {
    return std::ranges::all_of(choice.getRegValueList(), [&](const auto& setting) {
        const auto& [name, value] = setting;
        return Pel_Util::stricmp(significantDigits(value), significantDigits(valueOf(registers, name))) == 0;
    });
}

}  // namespace

void PelKbus_ParamChoice::toCSVFile(std::ostream& out, const PelKbus_ParamChoiceAction& action) const {
    out << name_;
    std::string bits;
    for (const auto& [name, value] : values_) {
        out << ',' << name << '='
            << Pel_NumberUtil::hexStr2BinStr(value.c_str(), action.getRegWidth(name), bits);
    }
}

void PelKbus_ParamChoiceAction::addChoice(const std::string& name, std::uint32_t index) {
    if (index != choices_.size()) throw std::logic_error("choice_index out-of-order");
    choices_.emplace_back(name);
}

void PelKbus_ParamChoiceAction::addChoiceRegSetting(std::uint32_t index, std::uint32_t width,
                                                    const std::string& registerName,
                                                    const std::string& hexValue) {
    if (std::size_t{index} + 1 != choices_.size()) throw std::logic_error("choice_index corrupt");
    registerWidths_.try_emplace(registerName, width);
    choices_.back().getRegValueList().emplace_back(registerName, hexValue);
}

std::uint32_t PelKbus_ParamChoiceAction::getRegWidth(const std::string& registerName) const {
    const auto entry = registerWidths_.find(registerName);
    return entry == registerWidths_.end() ? 0 : entry->second;
}

void PelKbus_ParamChoiceAction::toCSVFile(std::ostream& out) const {
    for (std::size_t index = 0; index < choices_.size(); ++index) {
        out << getParamName() << ',' << std::to_string(index) << ',';
        choices_[index].toCSVFile(out, *this);
        out << '\n';
    }
}

void PelKbus_ParamChoiceAction::getRegsToRead(TextMap& registers) const {
    for (const auto& [name, width] : registerWidths_) registers[name].clear();
}

void PelKbus_ParamChoiceAction::readRegsAndUpdateParams(bool, const TextMap& registers,
                                                        TextMap& params) const {
    const auto choice =
        std::ranges::find_if(choices_, [&](const auto& each) { return fits(each, registers); });
    params[getParamName()] = choice == choices_.end() ? "" : choice->getChoiceName();
}

void PelKbus_ParamChoiceAction::setParams(const TextMap& params, TextMap& registers) const {
    const std::string wanted = valueOf(params, getParamName());
    if (wanted.empty()) return;
    const auto choice = std::ranges::find_if(
        choices_, [&](const auto& each) { return Pel_Util::stricmp(each.getChoiceName(), wanted) == 0; });
    if (choice == choices_.end()) {
        throw std::logic_error("Setting Parameter '" + getParamName() + "' to value '" + wanted +
                               "' is not a valid choice.");
    }
    for (const auto& [name, value] : choice->getRegValueList()) registers[name] = value;
}

std::vector<std::string> PelKbus_ParamChoiceAction::getChoices(const TextMap&) const {
    std::vector<std::string> names;
    for (const PelKbus_ParamChoice& choice : choices_) names.push_back(choice.getChoiceName());
    return names;
}

}  // namespace PelRT
