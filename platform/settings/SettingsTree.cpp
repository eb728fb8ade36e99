#include "platform/settings/SettingsTree.h"

#include <algorithm>
#include <charconv>

#include "platform/bytes/Letters.h"

namespace platform {
namespace {

constexpr std::string_view kSeparators = "/\\";

// Takes the first level off the path; empty when none is left.
std::string_view takeLevel(std::string_view& path) {
    path.remove_prefix(std::min(path.find_first_not_of(kSeparators), path.size()));
    const std::string_view level = path.substr(0, path.find_first_of(kSeparators));
    path.remove_prefix(level.size());
    return level;
}

std::string escaped(std::string_view text) {
    std::string result;
    for (const char c : text) {
        if (c == '\\' || c == '"') result += '\\';
        result += c == '\n' ? std::string("\\n") : std::string(1, c);
    }
    return result;
}

// Takes an escaped text off the line, up to the quote that ends it or to the line's end.
std::string takeEscaped(std::string_view& line) {
    std::string result;
    while (!line.empty() && line.front() != '"') {
        char c = line.front();
        line.remove_prefix(1);
        if (c == '\\' && !line.empty()) {
            c = line.front() == 'n' ? '\n' : line.front();
            line.remove_prefix(1);
        }
        result += c;
    }
    return result;
}

std::optional<std::string> takeQuoted(std::string_view& line) {
    if (!line.starts_with('"')) return std::nullopt;
    line.remove_prefix(1);
    std::string text = takeEscaped(line);
    if (line.empty()) return std::nullopt;
    line.remove_prefix(1);
    return text;
}

std::optional<std::uint32_t> takeNumber(std::string_view& line) {
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), number);
    if (error != std::errc()) return std::nullopt;
    line.remove_prefix(static_cast<std::size_t>(end - line.data()));
    return number;
}

bool parseValue(std::string_view line, SettingsKey& key) {
    constexpr std::string_view equals = " = ";
    const auto name = takeQuoted(line);
    if (!name || !line.starts_with(equals)) return false;
    line.remove_prefix(equals.size());
    if (const auto text = takeQuoted(line)) {
        key.values[*name] = *text;
    } else if (const auto number = takeNumber(line)) {
        key.values[*name] = *number;
    } else {
        return false;
    }
    return line.empty();
}

void append(std::string& text, const std::string& path, const SettingsKey& key) {
    if (!path.empty()) text += "[" + escaped(path) + "]\n";
    for (const auto& [name, value] : key.values) {
        const auto* number = std::get_if<std::uint32_t>(&value);
        text += '"' + escaped(name) + "\" = ";
        text += number ? std::to_string(*number) : '"' + escaped(std::get<std::string>(value)) + '"';
        text += '\n';
    }
    for (const auto& [name, below] : key.keys) append(text, path.empty() ? name : path + '/' + name, below);
}

}  // namespace

bool CaseBlindLess::operator()(std::string_view a, std::string_view b) const {
    return std::ranges::lexicographical_compare(a, b, {}, lower<char>, lower<char>);
}

SettingsKey* SettingsKey::find(std::string_view path) {
    SettingsKey* key = this;
    for (auto level = takeLevel(path); !level.empty(); level = takeLevel(path)) {
        const auto found = key->keys.find(level);
        if (found == key->keys.end()) return nullptr;
        key = &found->second;
    }
    return key;
}

SettingsKey* SettingsKey::create(std::string_view path) {
    int levels = 0;
    for (auto rest = path; !takeLevel(rest).empty();) ++levels;
    if (levels > kMostLevels) return nullptr;
    SettingsKey* key = this;
    for (auto level = takeLevel(path); !level.empty(); level = takeLevel(path)) {
        key = &key->keys[std::string(level)];
    }
    return key;
}

bool SettingsKey::remove(std::string_view path) {
    const auto found = keys.find(takeLevel(path));
    if (found == keys.end()) return false;
    if (path.find_first_not_of(kSeparators) != path.npos) return found->second.remove(path);
    keys.erase(found);
    return true;
}

std::string formatSettings(const SettingsKey& root) {
    std::string text;
    append(text, "", root);
    return text;
}

std::optional<SettingsKey> parseSettings(std::string_view text) {
    SettingsKey root;
    SettingsKey* key = &root;
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        if (line.empty()) continue;
        if (line.starts_with('[') && line.ends_with(']')) {
            line = line.substr(1, line.size() - 2);
            key = root.create(takeEscaped(line));
            if (!key) return std::nullopt;
        } else if (!parseValue(line, *key)) {
            return std::nullopt;
        }
    }
    return root;
}

}  // namespace platform
