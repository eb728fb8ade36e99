#include "tools/memmerge/engine/files/FileNames.h"

#include <algorithm>

#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {

fileSpecType::fileSpecType(std::string_view path) {
    const std::size_t nameStart = path.find_last_of("/\\") + 1;
    directory = path.substr(0, nameStart);
    std::ranges::replace(directory, '\\', '/');
    const std::string_view name = path.substr(nameStart);
    const std::size_t dot = name.ends_with('.') ? name.npos : name.rfind('.');
    baseName = name.substr(0, dot);
    if (dot != name.npos) extension = name.substr(dot + 1);
}

std::string fileSpecType::compose(std::string_view rule, std::string_view suffix) const {
    if (rule.starts_with('+')) rule = extension.empty() ? rule.substr(1) : extension;
    return (directory + baseName).append(suffix).append(".").append(rule);
}

std::string composeFileName(const std::string& name, std::string_view rule, std::string_view suffix) {
    const fileSpecType parts(name);
    if (!rule.starts_with('+') && !parts.extension.empty() && parts.extension != rule) {
        listWarning(Message::ExtensionReplaced, name, std::string(rule));
    }
    return parts.compose(rule, suffix);
}

}  // namespace memmerge
