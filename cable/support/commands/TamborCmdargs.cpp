/*
 * Finds the format of a command by its name and parses a command line with it. The formats come
 * from the tool data into one map that all functions share. getCmdargs() fills the map when it is
 * empty, while the find functions only look into it, so one of the two loading functions must have
 * run before them.
 */
#include "cable/support/commands/TamborCmdargs.h"

#include <algorithm>
#include <map>

#include "cable/support/commands/AcdReader.h"
#include "cable/support/exception/TamborException.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_DEVKEY.h"
#include "platform/bytes/Letters.h"

namespace DorCommNS {
namespace {

// The values are the places of the fields within an entry, so their order must follow the data.
enum Field : short { kName, kIsBatch, kFormat };

std::map<std::string, TamborCmdargs::CommandFormat> commands;

// The search minds the case of letters. An unknown or null name gives an empty format that isn't
// for batch files, so callers need no check of their own.
TamborCmdargs::CommandFormat commandCalled(const char* name) {
    const auto found = commands.find(name ? name : "");
    return found == commands.end() ? TamborCmdargs::CommandFormat() : found->second;
}

}  // namespace

void TamborCmdargs::createCommandMap() {
    const AcdReader data;
    const auto field = [&](short entry, Field which) {
        return data.getDevkey()->getstringbykey("COMMAND_FORMAT", ":", entry, ",", which);
    };
    // The first entry without a name ends the list. A name that occurs twice keeps its last
    // format.
    for (short entry = 0; field(entry, kName); ++entry) {
        if (!field(entry, kFormat)) throw DataMismatchException(PORT_ORIGIN("Pel"));
        commands[field(entry, kName)] = {field(entry, kFormat),
                                         UT_STR::ICompare(field(entry, kIsBatch), "TRUE") == 0};
    }
}

std::string TamborCmdargs::findFormatString(const char* name) { return commandCalled(name).format; }

std::string TamborCmdargs::findBatchFormatString(const char* name) {
    const CommandFormat command = commandCalled(name);
    return command.isBatch ? command.format : "";
}

std::vector<std::string> TamborCmdargs::findMatchingCommands(const char* prefix) {
    std::vector<std::string> names;
    for (const auto& [name, command] : commands) {
        // An empty prefix compares no characters and so matches every name, which
        // findAllCommands() relies on.
        if (command.isBatch && UT_STR::INCompare(name.c_str(), prefix, UT_STR::Len(prefix)) == 0)
            names.push_back(name);
    }
    return names;
}

std::unique_ptr<UT_CMDARGS> TamborCmdargs::getCmdargs(int argc, const char* const* argv, bool strict) {
    if (argc < 1 || !argv || !argv[0]) throw InvalidArgumentException(PORT_ORIGIN("Pel"));
    if (commands.empty()) createCommandMap();
    std::string name = argv[0];
    // Only the copy for the search becomes lower case; UT_CMDARGS gets the words as they came.
    // Names in the data must be in small letters to be found here.
    std::ranges::transform(name, name.begin(), platform::lower<char>);
    const std::string format = findFormatString(name.c_str());
    if (format.empty()) throw ACDEntryNotFoundException(PORT_ORIGIN("Pel"));
    auto line = std::make_unique<UT_CMDARGS>(argc, argv, format.c_str(), nullptr, 0);
    // Without `strict` the caller has to ask iserror() before using the line.
    if (strict && line->iserror()) throw InvalidArgumentException(PORT_ORIGIN("Pel"));
    return line;
}

}  // namespace DorCommNS
