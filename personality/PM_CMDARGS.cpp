#include "personality/PM_CMDARGS.h"

#include <span>
#include <string>
#include <string_view>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/PM_PIC.h"
#include "personality/detail/Installation.h"

namespace {

using Words = std::span<const char* const>;

constexpr int kLongestLine = 254;  // what follows goes to the next one

// The word behind the first switch for help that has one; empty when there is none.
std::string familyIn(Words words) {
    const auto asksForHelp = [](std::string_view word) {
        return word == "-help" || word == "-h" || word == "-?";
    };
    for (std::size_t i = 0; i + 1 < words.size(); ++i) {
        if (asksForHelp(words[i])) return words[i + 1];
    }
    return {};
}

Port::Stream* open(const std::string& path) {
    return path.empty() ? nullptr : Port::File::open(path, Port::Stream::Read, false);
}

Port::Stream* openForFamily(const std::string& family, const std::string& program) {
    if (family.empty()) return nullptr;
    const PM_PIC part(family.c_str(), false, PM_BINDING_SUPPORTED_ONLY);
    if (part.get_depth() < 1) return nullptr;
    Port::Stream* const usage =
        open(std::string(part.GetDatafileName(1, (program + ".usg").c_str(), true, -1)));
    if (!usage) {
        PORT_MESSAGE("DeviceTraits")
            .issueStatus(
                "There is no %s architecture specific help available for %s.  The architecture independent "
                "help is instead provided below.\n",
                family, program);
    }
    return usage;
}

void print(Port::Stream* usage) {
    PORT_MESSAGE("DeviceTraits").issueStatus(" ");
    char line[kLongestLine + 1];
    while (usage->readline(line, sizeof line) > 0 && !usage->geteof()) {
        PORT_MESSAGE("DeviceTraits").issueStatus("%s\n", line);
    }
    Port::File::close(usage);
}

// Null when there is none.
Port::Stream* openHelp(const std::string& family, const std::string& program) {
    const char* const installation = Port_Env::GetEnv("DORVEL");
    if (!installation || !*installation) return nullptr;  // a program that needs none
    Port::Stream* const usage = openForFamily(family, program);
    return usage ? usage : open(Installation::find("/data/" + program + ".usg"));
}

void giveHelp(Words words, std::string_view usage, void (*showUsage)()) {
    const std::string program(usage.substr(0, usage.find(' ')));
    if (Port::Stream* const file = openHelp(familyIn(words), program)) {
        print(file);
    } else if (showUsage) {
        showUsage();
    }
}

}  // namespace

PM_CMDARGS::PM_CMDARGS(int argc, const char* const* argv, const char* usage, const char*, void (*showUsage)(),
                       unsigned short flags)
    : UT_CMDARGS(argc, argv, usage, flags, [&](Words words, bool) { giveHelp(words, usage, showUsage); }) {}
