#include "personality/detail/DisplayNames.h"

#include <algorithm>
#include <map>

#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrMutex.h"

namespace {

struct Names {
    Port_ThrMutex mutex;
    std::map<std::string, std::string> ofModules;
};

// Never destroyed: other threads may still ask while the process ends.
Names& names() {
    static auto& names = *new Names;
    return names;
}

}  // namespace

void DisplayNames::add(const std::string& module, const std::string& displayName) {
    const Port_ThrGuard guard(names().mutex);
    names().ofModules.emplace(module, displayName);
}

std::string DisplayNames::of(const std::string& module) {
    const Port_ThrGuard guard(names().mutex);
    const auto found = names().ofModules.find(module);
    return found == names().ofModules.end() ? std::string() : found->second;
}

std::string DisplayNames::moduleNamed(const std::string& displayName) {
    const Port_ThrGuard guard(names().mutex);
    const auto found =
        std::ranges::find(names().ofModules, displayName, [](const auto& pair) { return pair.second; });
    return found == names().ofModules.end() ? std::string() : found->first;
}
