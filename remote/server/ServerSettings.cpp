#include "remote/server/ServerSettings.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <stdexcept>

#include "engine/util/Pel_Util.h"
#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "foundation/portability/files/Port_Env.h"

namespace {

struct Switch {
    const char* name;
    bool takesValue;
};
constexpr Switch kSwitches[] = {
    {"-port", true},     {"-password", true},     {"-l", true},
    {"-intstyle", true}, {"-multiclient", false}, {"-exit_on_session_end", false},
};

// Calls `action` with the switch, the word that gives it and the one with its value, which may be null.
template <class Action>
void forEachSwitch(int argc, char** argv, Action action) {
    for (int i = 1; i < argc; ++i) {
        const auto found = std::ranges::find_if(kSwitches, [&](const Switch& known) {
            return PelRT::Pel_Util::stricmp(argv[i], known.name) == 0;
        });
        if (found == std::end(kSwitches)) continue;
        char* const word = argv[i];
        char* const value = found->takesValue && i + 1 < argc ? argv[++i] : nullptr;
        action(*found, word, value);
    }
}

std::string textOf(const UT_CMDARGS& commandLine, const char* name) {
    const UT_CMDSWINFO* const given = commandLine.getsw(name, 0);
    const char* const text = given ? given->getargtxt(0) : nullptr;
    return text ? text : "";
}

std::string environment(const char* name, const std::string& otherwise = {}) {
    const char* const value = Port_Env::GetEnv(name);
    return value && *value ? value : otherwise;
}

}  // namespace

void lowerSwitches(int argc, char** argv) {
    forEachSwitch(argc, argv, [](const Switch& known, char* word, char*) { std::strcpy(word, known.name); });
}

std::string takePassword(int argc, char** argv) {
    std::string password;
    forEachSwitch(argc, argv, [&](const Switch& known, char*, char* value) {
        if (!value || std::strcmp(known.name, "-password") != 0) return;
        if (password.empty()) password = value;
        std::memset(value, '*', std::strlen(value));
    });
    return password;
}

ServerSettings readServerOptions(const UT_CMDARGS& commandLine, const std::string& password) {
    ServerSettings settings;
    settings.logFile = textOf(commandLine, "-l");
    settings.password = password.empty() ? textOf(commandLine, "-password") : password;  // of a command file
    if (settings.password.empty()) settings.password = environment("DOR_PEL_SERVER_PASSWORD");
    if (const UT_CMDSWINFO* const port = commandLine.getsw("-port", 0)) {
        const std::int32_t number = port->getargnum32(0);
        if (number < 0 || number > std::numeric_limits<std::uint16_t>::max()) {
            throw std::runtime_error("There is no port " + std::to_string(number) +
                                     ": ports go up to 65535.");
        }
        if (number != 0) settings.port = static_cast<std::uint16_t>(number);
    }
    settings.exitsOnSessionEnd = commandLine.findsw("-exit_on_session_end");
    settings.isMultiClient = commandLine.findsw("-multiclient") && !settings.exitsOnSessionEnd;
    settings.isOpen = Port_Env::GetEnv("DOR_PEL_SERVER_OPEN") != nullptr;
    settings.outputFolder = environment("DOR_PEL_SERVER_FOLDER", settings.outputFolder);
    return settings;
}
