#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace platform {

struct SettingsKey;

// Named values in a tree of keys, kept in one text file that all programs of a user share.
// A key's path separates its levels by '/' or '\'; the empty path is the root, which always exists.
// Names are found without regard to the case of their letters and keep the spelling they were created
// with. Every change replaces the whole file, one process at a time. A file that this class didn't
// write and can't read is left alone: all operations fail.
class SettingsStore {
public:
    using Value = std::variant<std::uint32_t, std::string>;

    explicit SettingsStore(std::string file) : file_(std::move(file)) {}

    // With all levels above it, of which there may be 511. An existing key stays as it is.
    bool createKey(std::string_view path);
    // The key must exist, here and below.
    bool setValue(std::string_view path, std::string_view name, Value value);
    std::optional<Value> value(std::string_view path, std::string_view name) const;
    // In alphabetical order.
    std::optional<std::vector<std::string>> subKeys(std::string_view path) const;
    std::optional<std::vector<std::string>> valueNames(std::string_view path) const;
    bool removeValue(std::string_view path, std::string_view name);
    // With everything below it. The root can't be removed.
    bool removeKey(std::string_view path);

private:
    bool change(const std::function<bool(SettingsKey&)>& apply);

    std::string file_;
};

// Where the settings of the user's programs lie; empty when the environment names no such folder.
std::string userSettingsFolder();

}  // namespace platform
