#include "tools/bitstream/bitfile/Bs_OptionBag.h"

#include <utility>

#include "foundation/portability/text/UT_STR.h"
#include "tools/bitstream/detail/DeviceData.h"
#include "tools/bitstream/detail/Texts.h"

using namespace bitimage;

namespace {

template <class Item>
Item* at(const std::vector<std::unique_ptr<Item>>& items, int index) {
    return index >= 0 && index < std::ssize(items) ? items[index].get() : nullptr;
}

template <class Item>
Item* named(const std::vector<std::unique_ptr<Item>>& items, const char* name,
            const char* (Item::*nameOf)() const) {
    for (const auto& item : items) {
        if (name && equalWithoutCase((*item.*nameOf)(), name)) return item.get();
    }
    return nullptr;
}

int numberOf(const std::string& field) { return UT_STR::AToI(field.c_str()); }

}  // namespace

Bs_Option* Bs_OptionBag::getoption(int index) const { return at(options_, index); }

Bs_Option* Bs_OptionBag::getoption(const char* name) const {
    return named(options_, name, &Bs_Option::getOptionName);
}

void Bs_OptionBag::addoption(std::unique_ptr<Bs_Option> option) {
    if (option) options_.push_back(std::move(option));
}

void Bs_OptionBag::addoption(std::string name, std::vector<std::string> legalValues) {
    addoption(std::make_unique<Bs_Option>(std::move(name), std::move(legalValues), nullptr));
}

Bs_Manipulate* Bs_OptionBag::getmanipulator(int index) const { return at(manipulators_, index); }

Bs_Manipulate* Bs_OptionBag::getmanipulator(const char* name) const {
    return named(manipulators_, name, &Bs_Manipulate::getname);
}

bool Bs_OptionBag::addmanipulator(const char* name, const PM_DEVKEY* data, BS_BITFILE*) {
    if (!name || !data) return false;
    const Fields fields = fieldsOf(*data, "OPTION_" + inCapitals(name));
    if (fields.size() % 2 == 0) return false;
    const std::int64_t bitCount = numberOf(fields[0]), firstSetting = 1 + 2 * bitCount;
    if (bitCount < 1 || firstSetting >= std::ssize(fields)) return false;

    Bs_Manipulate rule(name);
    for (std::int64_t i = 1; i < firstSetting; i += 2)
        rule.bits_.push_back({.row = numberOf(fields[i]), .col = numberOf(fields[i + 1])});
    for (std::int64_t i = firstSetting; i < std::ssize(fields); i += 2) {
        if (std::ssize(fields[i]) < bitCount) return false;
        rule.settings_.push_back({.pattern = fields[i], .value = fields[i + 1]});
    }
    for (const std::string& field : fieldsOf(*data, "STATIC_" + inCapitals(name))) {
        const int index = numberOf(field);
        if (index < 0 || index >= bitCount) return false;
        rule.bits_[index].isstatic = true;
    }
    manipulators_.push_back(std::make_unique<Bs_Manipulate>(std::move(rule)));
    return true;
}

void Bs_OptionBag::empty() {
    options_.clear();
    manipulators_.clear();
}
