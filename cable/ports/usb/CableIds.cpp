/*
 * Finds the USB cables whose ids the user has set. The text is parsed as pairs of hexadecimal
 * numbers, and one bad entry rejects the whole list, so that no search is made and a warning
 * explains the setting.
 */
#include "cable/ports/usb/CableIds.h"

#include <charconv>

#include "cable/support/Messages.h"
#include "cable/support/Settings.h"

namespace DorCommNS {
namespace {

constexpr char kIdsSetting[] = "DOR_TAMBOR_ENV_USB2_IDS";

// Takes a number and the separator behind it, or the end, from the text.
bool takeNumber(std::string_view& text, std::uint16_t& number, char separator) {
    // A number above FFFF is an error, and so is a prefix: "0x1d50" stops at the x, which isn't
    // the separator.
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number, 16);
    if (error != std::errc() || (end != text.end() && *end != separator)) return false;
    text = {end == text.end() ? end : end + 1, text.end()};
    return true;
}

}  // namespace

std::optional<std::vector<platform::UsbId>> parseCableIds(std::string_view text) {
    std::vector<platform::UsbId> ids;
    // The body runs at least once, so an empty text fails at its first number instead of giving an
    // empty list.
    do {
        platform::UsbId id{};
        if (!takeNumber(text, id.vendor, ':') || !takeNumber(text, id.product, ',')) return std::nullopt;
        ids.push_back(id);
    } while (!text.empty());
    return ids;
}

std::vector<platform::UsbDevice> findCables() {
    const char* const text = orEmpty(setting(kIdsSetting));
    if (const auto ids = parseCableIds(text)) return platform::UsbDevice::find(*ids);
    CABLE_MESSAGE.issueWarning(
        "No USB cable can be found, because %s is %s. Set it to the cable's ids as lsusb shows them, "
        "vvvv:pppp, with commas between several; for a debug server, where that runs.\n",
        kIdsSetting, *text ? "no list of ids" : "not set");
    return {};
}

}  // namespace DorCommNS
