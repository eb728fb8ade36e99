#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/Export.h"

class PM_DEVKEY;
namespace DeviceTraits {
class PicConfig;
}

namespace DorCommNS {

// The entries of "tambor.acd", of a device's family or else of the module "base". Where there is no such
// file, there are no entries.
class DORVEL_API AcdReader {
public:
    AcdReader();
    explicit AcdReader(const char* device);
    ~AcdReader();

    void setDevice(const char* device);

    // Null when there is no such entry. PM_DEVKEY says how long the text is valid.
    const char* getStringByKey(const char* key) const;
    // 0 when there is no such entry.
    std::int32_t getLongByKey(const char* key) const;
    // Whether the entry is "TRUE", in capitals.
    bool isKey(const char* key) const;
    // The items of an entry, which commas separate.
    std::vector<std::string> getStringVectorByKey(const char* key) const;
    std::vector<std::int32_t> getLongVectorByKey(const char* key) const;

    const PM_DEVKEY* getDevkey() const { return entries_.get(); }
    // The name of the device's family, or "base".
    const char* getPM() const;

private:
    std::unique_ptr<DeviceTraits::PicConfig> part_;  // null for "base"
    std::unique_ptr<PM_DEVKEY> entries_;
};

}  // namespace DorCommNS
