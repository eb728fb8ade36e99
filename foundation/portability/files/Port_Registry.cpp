/*
 * Keeps settings in one SettingsStore file for each root key, below the folder of the user's
 * settings. A call opens the store of its root through storeOf, hands the work to it and drops it
 * again, so no state is cached here between calls. A null root or an unknown settings folder
 * leaves no store, and the call answers false. The root pointers are given out only while a
 * Port_RegistryInit object exists.
 */
#include "foundation/portability/files/Port_Registry.h"

#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "platform/settings/SettingsStore.h"

class Port_RegKey {
public:
    // Part of the file name, as in "Dorvel/HKEY_CURRENT_USER.settings": with another name the
    // settings stored so far would no longer be found.
    const char* name;
};

namespace {

using platform::SettingsStore;

constexpr Port_RegKey kCurrentUser{"HKEY_CURRENT_USER"};
constexpr Port_RegKey kLocalMachine{"HKEY_LOCAL_MACHINE"};
constexpr Port_RegKey kClassesRoot{"HKEY_CLASSES_ROOT"};

// Any program that uses this library has the roots from its start on.
const Port_RegistryInit thisLibrary;

std::optional<SettingsStore> storeOf(const Port_RegKey* root) {
    const std::string folder = platform::userSettingsFolder();
    if (!root || folder.empty()) return std::nullopt;
    return SettingsStore(folder + "/Dorvel/" + root->name + ".settings");
}

// A string_view must not be made from null, so null counts as the empty text in all calls below.
std::string_view given(const char* text) { return text ? text : ""; }

}  // namespace

// Must be zero before the first static Port_RegistryInit of any library counts itself, which
// constinit ensures.
constinit std::int32_t Port_RegistryInit::users = 0;

const Port_RegKey* Port_Registry::CurrentUser() { return Port_RegistryInit::users ? &kCurrentUser : nullptr; }
const Port_RegKey* Port_Registry::LocalMachine() {
    return Port_RegistryInit::users ? &kLocalMachine : nullptr;
}
const Port_RegKey* Port_Registry::ClassesRoot() { return Port_RegistryInit::users ? &kClassesRoot : nullptr; }

bool Port_Registry::CreateKey(const Port_RegKey* root, const char* path, const char* newKeyName) {
    if (given(path).empty() && root != &kClassesRoot) return false;
    auto store = storeOf(root);
    // An empty part leaves a separator at one end, "/new" or "d/"; the store has to read these as
    // "new" and "d".
    return store && store->createKey(std::string(given(path)) + '/' + std::string(given(newKeyName)));
}

bool Port_Registry::SetDataValue(const Port_RegKey* root, const char* path, const char* valueName,
                                 int value) {
    auto store = storeOf(root);
    // Numbers are stored unsigned: -1 goes in as 4294967295, and QueryDataValue casts it back to
    // -1.
    return store && store->setValue(given(path), given(valueName), static_cast<std::uint32_t>(value));
}

bool Port_Registry::SetDataValue(const Port_RegKey* root, const char* path, const char* valueName,
                                 const char* text) {
    auto store = storeOf(root);
    return store && store->setValue(given(path), given(valueName), std::string(given(text)));
}

bool Port_Registry::QueryDataValue(const Port_RegKey* root, const char* path, const char* valueName,
                                   Port::StringBase<char>& out) {
    const auto store = storeOf(root);
    const auto value = store ? store->value(given(path), given(valueName)) : std::nullopt;
    // Up to here `out` is untouched, so a failed query keeps the caller's text; a successful one
    // replaces it, unlike the Enum calls, which add to it.
    if (!value) return false;
    const auto* number = std::get_if<std::uint32_t>(&*value);
    out = number ? std::to_string(static_cast<std::int32_t>(*number)) : std::get<std::string>(*value);
    return true;
}

bool Port_Registry::EnumMember(const Port_RegKey* root, const char* path, Port::StringBase<char>& out) {
    const auto store = storeOf(root);
    const auto names = store ? store->subKeys(given(path)) : std::nullopt;
    // Only a missing list is a failure: an empty one gives true and adds nothing.
    if (!names) return false;
    for (const std::string& name : *names) out += name + '\n';
    return true;
}

bool Port_Registry::EnumValue(const Port_RegKey* root, const char* path, Port::StringBase<char>& out) {
    const auto store = storeOf(root);
    const auto names = store ? store->valueNames(given(path)) : std::nullopt;
    if (!names) return false;
    for (const std::string& name : *names) {
        if (name.empty()) {
            // Goes before the text that `out` held at the call, too: "abc" with the values "" and
            // "number" becomes "(default)\nabcnumber\n".
            out.Insert(0, "(default)\n");
        } else {
            out += name + '\n';
        }
    }
    return true;
}

bool Port_Registry::DeleteValue(const Port_RegKey* root, const char* path, const char* valueName) {
    auto store = storeOf(root);
    return store && store->removeValue(given(path), given(valueName));
}

bool Port_Registry::DeleteMember(const Port_RegKey* root, const char* path) {
    auto store = storeOf(root);
    return store && store->removeKey(given(path));
}
