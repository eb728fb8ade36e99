#include "platform/settings/SettingsStore.h"

#include <cstdlib>
#include <filesystem>

#include "platform/files/FileContent.h"
#include "platform/files/FileLock.h"
#include "platform/files/FileReplacement.h"
#include "platform/settings/SettingsTree.h"

namespace platform {
namespace {

constexpr std::uint64_t kLargestFile = 1 << 30;

std::optional<SettingsKey> read(const std::string& file) {
    std::error_code error;
    if (!std::filesystem::exists(file, error)) return error ? std::nullopt : std::optional(SettingsKey());
    const auto text = fileContent(file, kLargestFile);
    return text ? parseSettings(*text) : std::nullopt;
}

bool write(const std::string& file, const SettingsKey& root) {
    return replaceFile(file, formatSettings(root), 0600);
}

template <class Map>
std::vector<std::string> namesOf(const Map& map) {
    std::vector<std::string> names;
    for (const auto& entry : map) names.push_back(entry.first);
    return names;
}

}  // namespace

bool SettingsStore::change(const std::function<bool(SettingsKey&)>& apply) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(file_).parent_path(), error);
    const FileLock lock(file_ + ".lock");
    if (!lock.isHeld()) return false;
    auto root = read(file_);
    return root && apply(*root) && write(file_, *root);
}

bool SettingsStore::createKey(std::string_view path) {
    return change([&](SettingsKey& root) { return root.create(path) != nullptr; });
}

bool SettingsStore::setValue(std::string_view path, std::string_view name, Value value) {
    return change([&](SettingsKey& root) {
        SettingsKey* key = root.find(path);
        if (key) key->values[std::string(name)] = std::move(value);
        return key != nullptr;
    });
}

bool SettingsStore::removeValue(std::string_view path, std::string_view name) {
    return change([&](SettingsKey& root) {
        SettingsKey* key = root.find(path);
        return key && key->values.erase(std::string(name)) != 0;
    });
}

bool SettingsStore::removeKey(std::string_view path) {
    return change([&](SettingsKey& root) { return root.remove(path); });
}

std::optional<SettingsStore::Value> SettingsStore::value(std::string_view path, std::string_view name) const {
    auto root = read(file_);
    const SettingsKey* key = root ? root->find(path) : nullptr;
    if (!key) return std::nullopt;
    const auto found = key->values.find(name);
    return found == key->values.end() ? std::nullopt : std::optional(found->second);
}

std::optional<std::vector<std::string>> SettingsStore::subKeys(std::string_view path) const {
    auto root = read(file_);
    const SettingsKey* key = root ? root->find(path) : nullptr;
    return key ? std::optional(namesOf(key->keys)) : std::nullopt;
}

std::optional<std::vector<std::string>> SettingsStore::valueNames(std::string_view path) const {
    auto root = read(file_);
    const SettingsKey* key = root ? root->find(path) : nullptr;
    return key ? std::optional(namesOf(key->values)) : std::nullopt;
}

std::string userSettingsFolder() {
    if (const char* folder = std::getenv("XDG_CONFIG_HOME"); folder && *folder == '/') return folder;
    const char* home = std::getenv("HOME");
    return home && *home ? std::string(home) + "/.config" : std::string();
}

}  // namespace platform
