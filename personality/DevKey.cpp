#include "personality/DevKey.h"

#include <new>

#include "foundation/portability/text/UT_STR.h"

namespace DeviceTraits {

DevKey::DevKey(const char* file, const PM_SPEC* module, int prefixes, bool quiet, bool merge, bool usecache)
    : PM_DEVKEY(file, module, quiet || !module, merge, usecache) {
    if (prefixes < 0) throw std::bad_alloc();
    prefixes_.resize(static_cast<std::size_t>(prefixes));
}

void DevKey::setkeyprefix(int index, const char* prefix) {
    prefixes_.at(static_cast<std::size_t>(index)) = prefix;
}

const char* DevKey::valueOf(const std::string& key) const {
    const auto local = localKeys_.find(key);
    return local != localKeys_.end() ? local->second.c_str() : valueInFile(key, "", 0);
}

const char* DevKey::valueInFile(const std::string& key, const std::string& begin, std::size_t prefix) const {
    if (prefix == prefixes_.size()) {
        const char* const value = reader().getkeyeddata((begin + key).c_str());
        return value && *value ? value : nullptr;
    }
    if (!prefixes_[prefix].empty()) {
        const char* const value = valueInFile(key, begin + prefixes_[prefix] + '_', prefix + 1);
        if (value) return value;
    }
    return valueInFile(key, begin, prefix + 1);
}

PM_DEVKEY::Text DevKey::GetStringByKey(const char* key, char sep1, short index1, char sep2,
                                       short index2) const {
    const char* value = valueOf(key);
    if (!value) {
        std::string plain = key;
        value = valueOf(UT_STR::Decode(plain.data()));
    }
    return GetStringByString(value, sep1, index1, sep2, index2);
}

std::int32_t DevKey::GetInt32ByKey(const char* key, const char* sep1, short index1, const char* sep2,
                                   short index2) const {
    return GetInt32ByString(GetStringByKey(key).c_str(), sep1, index1, sep2, index2);
}

}  // namespace DeviceTraits
