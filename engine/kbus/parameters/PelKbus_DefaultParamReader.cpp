#include "engine/kbus/parameters/PelKbus_DefaultParamReader.h"

#include <memory>
#include <ostream>
#include <stdexcept>
#include <vector>

#include "engine/kbus/detail/CsvFile.h"
#include "engine/kbus/detail/SessionStore.h"
#include "engine/kbus/parameters/PelKbus_ParamChoiceAction.h"
#include "engine/util/Pel_NumberUtil.h"

namespace PelRT {
namespace {

constexpr CsvFormat kFormat{"Unable to open PelKbus parameter file: ", ""};

enum Column : std::size_t { kParameter, kChoiceIndex, kChoiceName, kFirstSetting };

// What a file holds.
struct ParamList {
    std::string header;
    std::vector<std::shared_ptr<PelKbus_ParamChoiceAction>> actions;
};
using ParamStorage = SessionStore<std::string, const ParamList>;

// "REGISTER=bits", or nothing.
bool parseSetting(const std::string& field, std::uint32_t choiceIndex, PelKbus_ParamChoiceAction& action) {
    constexpr std::size_t kShortest = 3;
    if (field.empty()) return true;
    const std::size_t equals = field.find('=');
    if (field.size() < kShortest || equals == std::string::npos) return false;
    const std::string bits = field.substr(equals + 1);
    if (bits.find_first_not_of("01") != std::string::npos) throw std::logic_error("Expected a binary value");
    std::string hexValue;
    Pel_NumberUtil::binStr2HexStr(bits.c_str(), hexValue);
    action.addChoiceRegSetting(choiceIndex, static_cast<std::uint32_t>(bits.size()), field.substr(0, equals),
                               hexValue);
    return true;
}

bool parseLine(const CsvLine& line, ParamList& list) {
    const Fields& fields = line.fields;
    if (fields.size() <= kFirstSetting) return false;
    const std::string& name = fields[kParameter];
    if (list.actions.empty() && name.empty()) return false;
    if (list.actions.empty() || list.actions.back()->getParamName() != name) {
        const std::uint32_t priority = PelKbus_ParamChoiceAction::START_PRIORITY + line.number;
        list.actions.push_back(std::make_shared<PelKbus_ParamChoiceAction>(name, priority));
    }
    PelKbus_ParamChoiceAction& action = *list.actions.back();
    const auto choiceIndex = static_cast<std::uint32_t>(leadingInteger(fields[kChoiceIndex]));
    action.addChoice(fields[kChoiceName], choiceIndex);
    for (std::size_t column = kFirstSetting; column < fields.size(); ++column) {
        if (!parseSetting(fields[column], choiceIndex, action)) return false;
    }
    return true;
}

ParamList readParamsFromFile(std::uint32_t session, const std::string& fileName) {
    ParamList list;
    list.header =
        readCsvFile(session, fileName, kFormat, [&](const CsvLine& line) { return parseLine(line, list); });
    return list;
}

}  // namespace

void PelKbus_DefaultParamReader::addToHashMap(std::uint32_t session, const std::string& fileName,
                                              ActionMap& actions) {
    ParamStorage& storage = ParamStorage::getInstance();
    std::shared_ptr<const ParamList> list = storage.find(session, fileName);
    if (!list) {
        list = std::make_shared<ParamList>(readParamsFromFile(session, fileName));
        storage.add(session, fileName, list);
    }
    for (const auto& action : list->actions) actions.try_emplace(action->getParamName(), action);
}

void PelKbus_DefaultParamReader::readAndPrint(const std::string& fileName, std::ostream& out) {
    constexpr std::uint32_t kNoSession = 0;
    const ParamList list = readParamsFromFile(kNoSession, fileName);
    out << list.header << '\n';
    for (const auto& action : list.actions) action->toCSVFile(out);
}

}  // namespace PelRT
