// What the module knows of the part.
#include <algorithm>
#include <boost/regex.hpp>
#include <stdexcept>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/detail/Letters.h"
#include "personality/detail/PMPicImp.h"

std::vector<std::string> PMPicImp::values(const char* key) const {
    const std::string list = value(key);
    std::vector<std::string> values;
    if (list.empty()) return values;
    const short separators = static_cast<short>(std::ranges::count(list, ','));
    for (short i = 0; i <= separators; ++i) {
        values.emplace_back(StaticAcdRead::GetStringFromString(list.c_str(), ',', i, 0, 0));
    }
    return values;
}

bool PMPicImp::is_disallowed_speed(const std::string& speed) {
    load_partdata();
    return std::ranges::any_of(values("DISALLOW_SPEEDS"),
                               [&](const std::string& other) { return isSameName(other, speed); });
}

std::string PMPicImp::GetSubFamilySpecifier() const {
    // A family with a single group doesn't name it.
    if (device().empty() || values("SUBFAM_SPECS").size() < 2) return {};
    const boost::regex format(value("SUBFAM_FORMAT"));
    boost::smatch match;
    try {
        if (!boost::regex_match(device(), match, format) || match.size() < 2) return {};
    } catch (const std::runtime_error&) {  // it would take for ever
        return {};
    }
    return match[1].str();
}

std::string PMPicImp::GetSubFamily() const {
    const std::vector<std::string> specifiers = values("SUBFAM_SPECS");
    const std::vector<std::string> names = values("SUBFAM_NAMES");
    const auto found = std::ranges::find(specifiers, GetSubFamilySpecifier());
    const auto place = static_cast<std::size_t>(found - specifiers.begin());
    return place < specifiers.size() && place < names.size() ? names[place] : std::string();
}

std::string PMPicImp::get_range() const {
    const std::vector<std::string> ranges = getsupportedranges();
    if (ranges.empty()) return {};
    if (speed().empty()) return ranges.front();
    const std::string range(1, UT_STR::ToUpper(speed().back()));
    return std::ranges::find(ranges, range) == ranges.end() ? ranges.front() : range;
}

void PMPicImp::printme(const char*) const {
    const auto show = [](const char* format, const auto&... values) {
        PORT_MESSAGE("DeviceTraits").issueStatus(format, values...);
    };
    const auto orDash = [](const std::string& text) { return text.empty() ? "-" : text; };
    PMSpecImp::printme("PM_PIC ");
    show("   pic is officially %s, and %svalid\n", isunsupported() ? "Unsupported" : "Supported",
         isInstalled() ? "" : "not ");
    show("   vendor:family:device:package:speed = <%s:%s:%s:%s:%s>\n", orDash(vendor()), orDash(family()),
         orDash(device()), orDash(package()), orDash(speed()));
    show("   Databook spec = [%s]\n", databookName());
    if (!package().empty()) show("   Has %sminimum speed\n", minspd ? "" : "no ");
    show("   Power Temperature Range = [%s]\n", get_range());
    if (getsupportedranges().empty()) return;
    show("   The Supported Power Temperature Ranges are:");
    for (const std::string& range : getsupportedranges()) show(" %s", range);
    show("\n");
}
