/*
 * Turns the PROM_DEVICES records of the device data into lists of PROMs, for two interfaces that
 * share the helpers at the top. Both skip records that lack a name or an interface, but they
 * differ in the rest: Bs_PromList reports skipped records, refuses repeated names and reads the
 * widths, while BS_PROMDEVICE skips silently and keeps repetitions. Each list owns its devices
 * through unique pointers, so a pointer from a lookup stays valid while the list grows and ends
 * with the list.
 */
#include "tools/bitstream/prom/Bs_PromList.h"

#include <algorithm>

#include "foundation/portability/text/UT_STR.h"
#include "tools/bitstream/detail/DeviceData.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"

using namespace bitimage;

namespace {

// The fields of a record.
enum Field { kName, kSize, kInterface, kVoltage, kBanks, kFieldCount };

constexpr std::pair<double, VOLTS> kVoltages[] = {{5.0, VOLTS_5_0}, {3.3, VOLTS_3_3}, {2.5, VOLTS_2_5},
                                                  {1.8, VOLTS_1_8}, {1.5, VOLTS_1_5}, {1.2, VOLTS_1_2}};

// Compares exactly and without a tolerance: 3.31 gives VOLTS_UNKNOWN, and so does 0.
VOLTS codeOf(double volts) {
    for (const auto& [known, code] : kVoltages) {
        if (known == volts) return code;
    }
    return VOLTS_UNKNOWN;
}

std::vector<Fields> promsIn(const PM_DEVKEY& data) { return recordsOf(data, "PROM_DEVICES", kFieldCount); }

bool hasSerialInterface(const Fields& record) { return equalWithoutCase(record[kInterface], "Serial"); }

// The widths stand under a key of their own, made from the name as the record spells it. Without
// any, a serial PROM gets the width 1 and another one 8, so the result is never empty.
std::vector<std::int32_t> widthsOf(const PM_DEVKEY& data, const Fields& record) {
    std::vector<std::int32_t> widths;
    for (const std::string& width : fieldsOf(data, record[kName] + "_SUPPORTED_CONFIGWIDTHS"))
        widths.push_back(UT_STR::AToI(width.c_str()));
    if (widths.empty()) widths.push_back(hasSerialInterface(record) ? 1 : 8);
    return widths;
}

}  // namespace

// Copies the widths, so the caller's array may go afterwards. A negative count is taken as 0.
Bs_PromDevice::Bs_PromDevice(const Port::StringBase<char>& name, std::int32_t size, VOLTS voltage, int banks,
                             const std::int32_t* widths, int widthCount)
    : name_(inCapitals(name)),
      size_(size),
      voltage_(voltage),
      banks_(banks),
      widths_(widths, widths + std::max(widthCount, 0)) {}

BS_DATAWIDTH Bs_PromDevice::getconfigwidth(int index) const {
    if (index < 0 || index >= numconfigwidths()) {
        BS_MESSAGE.issueError("Index into PROM device %d not less than number of configwidths\n", index);
        return BS_WIDTH_SERIAL;
    }
    // A width other than 8 and 16 is answered as serial, whereas isserial() looks for a width of
    // exactly 1.
    return widths_[index] == 8 ? BS_WIDTH_8 : widths_[index] == 16 ? BS_WIDTH_16 : BS_WIDTH_SERIAL;
}

bool Bs_PromDevice::isserial() const { return std::ranges::count(widths_, 1) > 0; }

bool Bs_PromList::load(const Port::StringBase<char>& name) {
    const PM_DEVKEY data = promData(name.c_str());
    bool isComplete = true;
    for (const Fields& record : promsIn(data)) {
        const std::int32_t size = UT_STR::AToI(record[kSize].c_str());
        // find() also sees devices from earlier calls, so loading the same data twice adds nothing
        // the second time and answers false. Records that were good stay in the list even when the
        // answer is false.
        if (record[kName].empty() || find(record[kName]) || size == 0 || record[kInterface].empty()) {
            isComplete = false;
            continue;
        }
        const std::vector<std::int32_t> widths = widthsOf(data, record);
        devices_.push_back(std::make_unique<Bs_PromDevice>(
            record[kName], size, codeOf(UT_STR::AToF(record[kVoltage].c_str())),
            UT_STR::AToI(record[kBanks].c_str()), widths.data(), static_cast<int>(widths.size())));
    }
    return isComplete && !devices_.empty();
}

const Bs_PromDevice* Bs_PromList::getprom(int index) const {
    return index >= 0 && index < getnumproms() ? devices_[index].get() : nullptr;
}

const Bs_PromDevice* Bs_PromList::find(const Port::StringBase<char>& name) const {
    for (const auto& device : devices_) {
        if (equalWithoutCase(device->getname(), name)) return device.get();
    }
    return nullptr;
}

std::unique_ptr<DARRAY_BS_PROMDEVICEPTR> BS_PROMDEVICE::load(const char* name) {
    auto list = std::make_unique<DARRAY_BS_PROMDEVICEPTR>();
    for (const Fields& record : promsIn(promData(name))) {
        int size = 0;
        // Here the size has to be readable as a number, but unlike in Bs_PromList::load() a 0 is
        // not ruled out by a test of its own.
        if (record[kName].empty() || !UT_STR::StrToINT32(record[kSize].c_str(), &size)) continue;
        if (record[kInterface].empty()) continue;
        // The voltage doesn't decide whether a record counts; 0 is in no row of kVoltages and so
        // means an unknown one.
        double volts = 0;
        UT_STR::StrToD(record[kVoltage].c_str(), volts);
        list->push_back(std::make_unique<BS_PROMDEVICE>(inCapitals(record[kName]).c_str(), size,
                                                        hasSerialInterface(record), codeOf(volts)));
    }
    return list;
}

BS_PROMDEVICE* BS_PROMDEVICE::find(const DARRAY_BS_PROMDEVICEPTR* list, const char* name) {
    // A null list or name is answered like a name that isn't found.
    if (!list || !name) return nullptr;
    for (const auto& device : *list) {
        if (equalWithoutCase(device->name, name)) return device.get();
    }
    return nullptr;
}
