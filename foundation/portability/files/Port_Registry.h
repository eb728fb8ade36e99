#pragma once

#include <cstdint>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// One of the three root keys of Port_Registry.
class Port_RegKey;

// Settings that outlive the program: numbers and texts under names, in a tree of keys. All programs of a
// user share them; each root is a file below the folder of the user's settings.
//
// The levels of a path are separated by '/' or '\'. Names are found whatever the case of their letters.
// The empty name is a key's default value. Each call is complete when it returns, and answers false when
// it couldn't do its work: also when the key that it works on doesn't exist.
class DORVEL_API Port_Registry {
public:
    static const Port_RegKey* CurrentUser();
    static const Port_RegKey* LocalMachine();
    static const Port_RegKey* ClassesRoot();

    // Creates the key `newKeyName` below `path` and all keys above it; a null or empty name creates `path`
    // itself. Only the classes root has keys without a path.
    static bool CreateKey(const Port_RegKey* root, const char* path, const char* newKeyName);
    static bool SetDataValue(const Port_RegKey* root, const char* path, const char* valueName, int value);
    static bool SetDataValue(const Port_RegKey* root, const char* path, const char* valueName,
                             const char* text);
    // Puts the value into `out` as text; a number becomes a signed decimal one.
    static bool QueryDataValue(const Port_RegKey* root, const char* path, const char* valueName,
                               Port::StringBase<char>& out);
    // These add a line for each key below `path`, or for each of its values, to `out`. The default value is
    // called "(default)" and goes before everything else.
    static bool EnumMember(const Port_RegKey* root, const char* path, Port::StringBase<char>& out);
    static bool EnumValue(const Port_RegKey* root, const char* path, Port::StringBase<char>& out);
    static bool DeleteValue(const Port_RegKey* root, const char* path, const char* valueName);
    // Deletes a key with everything below it.
    static bool DeleteMember(const Port_RegKey* root, const char* path);
};

// While there is no object of this type, the root keys are null. The library itself has one.
class DORVEL_API Port_RegistryInit {
public:
    Port_RegistryInit() { ++users; }
    ~Port_RegistryInit() { --users; }
    Port_RegistryInit(const Port_RegistryInit&) = delete;
    Port_RegistryInit& operator=(const Port_RegistryInit&) = delete;

private:
    friend class Port_Registry;
    static std::int32_t users;
};
