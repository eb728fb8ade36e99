/*
 * Answers lookups in one data file through a PM_DEVKEY, built for a device's family or for the
 * module "base". The getters read entries_, and setDevice() exchanges it together with part_,
 * which it may be built from. The list getters split an entry into items first and then convert
 * them.
 */
#include "cable/support/commands/AcdReader.h"

#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_DEVKEY.h"
#include "personality/PicConfig.h"

namespace DorCommNS {
namespace {

constexpr char kModule[] = "base";

template <class Module>
std::unique_ptr<PM_DEVKEY> entriesOf(const Module& module) {
    return std::make_unique<PM_DEVKEY>("tambor.acd", &module, true, true, true);
}

}  // namespace

AcdReader::AcdReader() : entries_(entriesOf(PM_SPEC(kModule))) {}

AcdReader::AcdReader(const char* device) { setDevice(device); }

// Stands here because the header only declares the classes behind the two pointers, and deleting
// needs their definitions.
AcdReader::~AcdReader() = default;

void AcdReader::setDevice(const char* device) {
    auto part = std::make_unique<DeviceTraits::PicConfig>(device, false, PM_BINDING_DEFAULT);
    // entries_ is replaced first, so the old entries are gone before the part they may refer to.
    // Moving `part` afterwards leaves the object at the address that the new entries were given.
    entries_ = part->get_pm() ? entriesOf<PM_PIC>(*part) : entriesOf(PM_SPEC(kModule));
    part_ = std::move(part);
}

const char* AcdReader::getStringByKey(const char* key) const { return entries_->getstringbykey(key); }

std::int32_t AcdReader::getLongByKey(const char* key) const { return entries_->GetInt32ByKey(key); }

bool AcdReader::isKey(const char* key) const { return UT_STR::Compare(getStringByKey(key), "TRUE") == 0; }

std::vector<std::string> AcdReader::getStringVectorByKey(const char* key) const {
    std::vector<std::string> items;
    for (short index = 0; const char* const item = entries_->getstringbykey(key, ",", index); ++index) {
        items.emplace_back(item);
    }
    return items;
}

std::vector<std::int32_t> AcdReader::getLongVectorByKey(const char* key) const {
    std::vector<std::int32_t> numbers;
    for (const std::string& item : getStringVectorByKey(key)) numbers.push_back(UT_STR::AToI(item.c_str()));
    return numbers;
}

const char* AcdReader::getPM() const { return part_ && part_->get_pm() ? part_->get_pm() : kModule; }

}  // namespace DorCommNS
