#pragma once

#include <map>
#include <string>
#include <vector>

#include "personality/PM_DEVKEY.h"

namespace DeviceTraits {

// Keyed access to a data file of a module or part in which the program's own keys hide those of the file.
// Of a part it takes the same blocks as of a module.
//
//     DevKey data("speeds", &module, 1, false, true, true);
//     data.setkeyprefix(0, "FAST");
//     data.GetStringByKey("CLOCK");  // the value of FAST_CLOCK, and without one that of CLOCK
//
// What PM_DEVKEY offers besides these functions asks the file alone.
class DORVEL_API DevKey : public PM_DEVKEY {
public:
    // Has room for `prefixes` key prefixes. Without a module all values are empty.
    DevKey(const char* file, const PM_SPEC* module, int prefixes, bool quiet, bool merge, bool usecache);

    // Several prefixes stand in the order of their indices, "FAST_LOW_CLOCK". The key that has most of them
    // counts, where the earlier ones weigh more.
    void setkeyprefix(int index, const char* prefix);

    void addlocalkey(const char* key, const char* value) { localKeys_[key] = value; }
    void dellocalkey(const char* key) { localKeys_.erase(key); }

    // These return values and their fields as PM_DEVKEY does. Keys may be scrambled (UT_STR::Encode).
    Text GetStringByKey(const char* key, char sep1 = 0, short index1 = 0, char sep2 = 0,
                        short index2 = 0) const;
    std::int32_t GetInt32ByKey(const char* key, const char* sep1 = nullptr, short index1 = 0,
                               const char* sep2 = nullptr, short index2 = 0) const;

private:
    // Null when nobody has the key.
    const char* valueOf(const std::string& key) const;
    const char* valueInFile(const std::string& key, const std::string& begin, std::size_t prefix) const;

    std::vector<std::string> prefixes_;
    std::map<std::string, std::string> localKeys_;
};

}  // namespace DeviceTraits
