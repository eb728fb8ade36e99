#include "personality/detail/DeviceNames.h"

#include <algorithm>
#include <cstdint>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "utilities/staticreaders/Switches.h"

namespace {

constexpr std::string_view kDigits = "0123456789";

// The digits from the first one at or behind `start`; empty at the end of the name when there are none.
std::string_view digitsFrom(std::string_view name, std::size_t start) {
    start = std::min(name.find_first_of(kDigits, start), name.size());
    return name.substr(start, name.find_first_not_of(kDigits, start) - start);
}

// The longer one of the first two numbers in a name, the second when they are equally long.
std::string_view mainNumber(const std::string& name) {
    const std::string_view first = digitsFrom(name, 0);
    if (first.empty()) return std::string_view(name).substr(0, 0);
    const std::string_view second = digitsFrom(name, static_cast<std::size_t>(first.end() - name.data()));
    return second.empty() || first.size() > second.size() ? first : second;
}

std::uint32_t valueOf(std::string_view digits) {
    std::uint32_t value = 0;
    for (const char digit : digits) value = value * 10 + static_cast<std::uint32_t>(digit - '0');
    return value;
}

// A name from its main number on, behind it what stands before the number, from right to left and without
// the prefix.
std::string keyOf(const std::string& name, std::size_t number) {
    std::string_view before = std::string_view(name).substr(0, number);
    for (const char letter : {'D', 'Q'}) {
        if (!before.empty() && UT_STR::ToUpper(before.front()) == letter) before.remove_prefix(1);
    }
    return name.substr(number) + std::string(before.rbegin(), before.rend());
}

// Moves a field from the front of a text, without the blanks around it.
std::string_view takeField(std::string_view& text, char separator) {
    const std::size_t end = std::min(text.find(separator), text.size());
    std::string_view field = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    field.remove_prefix(std::min(field.find_first_not_of(' '), field.size()));
    return field.substr(0, field.find_last_not_of(' ') + 1);
}

}  // namespace

int DeviceNames::compare(const std::string& a, const std::string& b) {
    const std::string_view numberOfA = mainNumber(a);
    const std::string_view numberOfB = mainNumber(b);
    const std::uint32_t valueOfA = valueOf(numberOfA);
    const std::uint32_t valueOfB = valueOf(numberOfB);
    if (valueOfA != valueOfB) return valueOfA > valueOfB ? 1 : -1;
    const auto placeInA = static_cast<std::size_t>(numberOfA.data() - a.data());
    const auto placeInB = static_cast<std::size_t>(numberOfB.data() - b.data());
    const int order = UT_STR::ICompare(a.c_str() + placeInA, b.c_str() + placeInB);
    if (order != 0 || placeInA == 0 || placeInB == 0) return order;
    return UT_STR::ICompare(keyOf(a, placeInA).c_str(), keyOf(b, placeInB).c_str());
}

std::vector<const char*> DeviceNames::keys() {
    static const bool withTestDevices = Port_Env::GetEnv(DataSwitches::kTestDevices) != nullptr;
    if (withTestDevices) return {"DEVICE_INTERNAL", "TEST_DEVICE_INTERNAL"};
    return {"DEVICE_INTERNAL"};
}

std::vector<DeviceNames::Names> DeviceNames::listed(const StaticAcdRead& definition, const char* key) {
    std::vector<Names> devices;
    const char* const table = definition.getkeyeddata(key);
    std::string_view rest = table ? table : "";
    while (!rest.empty()) {
        std::string_view entry = takeField(rest, ':');
        Names names;
        while (!entry.empty()) {
            const std::string_view name = takeField(entry, ',');
            if (name.empty()) break;
            names.emplace_back(name);
        }
        if (!names.empty()) devices.push_back(std::move(names));
    }
    return devices;
}

std::vector<DeviceNames::Names> DeviceNames::listed(const StaticAcdRead& definition) {
    std::vector<Names> devices;
    for (const char* key : keys()) {
        for (Names& names : listed(definition, key)) devices.push_back(std::move(names));
    }
    return devices;
}
