/*
 * Translates the kind of owner in both directions: an open's attributes become the text left for
 * other users, and a text found at a busy device becomes the code that refuses a download. Both
 * searches go through the same table.
 */
#include "hostaccess/scaniogx/Owners.h"

#include "hostaccess/api/HvScanioGx.h"

namespace hostaccess {
namespace {

struct OwnerKind {
    std::uint32_t attribute;
    std::int32_t refusal;
    const char* marker;  // stands somewhere in the text of every such owner
    // A text of its own must contain the marker, as the long one for the scan mode does, or
    // refusalBy won't recognise the owner.
    const char* text = marker;
};

constexpr OwnerKind kFunctionInterface = {0, HVSCANIOGX_HELD_BY_FUNCTION_INTERFACE,
                                          "other;host function interface"};

// Of several markers in one text, the first of this list counts.
constexpr OwnerKind kKinds[] = {
    {HVSCANIOGX_OWNER_FPGA_INTERFACE, HVSCANIOGX_HELD_BY_FPGA_INTERFACE, "host FPGA interface"},
    {HVSCANIOGX_OWNER_INTERACTIVE, HVSCANIOGX_HELD_BY_INTERACTIVE, "interactive"},
    {HVSCANIOGX_OWNER_SCAN_MODE, HVSCANIOGX_HELD_BY_SCAN_MODE, "scan programming mode",
     "other;The chassis is in its scan programming mode. Before FPGA designs can run, switch it to its FPGA "
     "programming mode in the chassis properties."},
    kFunctionInterface,
    {HVSCANIOGX_OWNER_EMULATION, HVSCANIOGX_HELD_BY_EMULATION, "emulation"},
};

}  // namespace

const char* ownerText(std::uint32_t attributes) {
    for (const OwnerKind& kind : kKinds) {
        if (kind.attribute == (attributes & HVSCANIOGX_OWNER_MASK)) return kind.text;
    }
    // Reached with attribute bits that no kind has, such as 0x1C000000.
    return kFunctionInterface.text;
}

std::int32_t refusalBy(std::string_view ownerText) {
    for (const OwnerKind& kind : kKinds) {
        if (ownerText.find(kind.marker) != ownerText.npos) return kind.refusal;
    }
    return HVSCANIOGX_HELD_BY_OTHER;
}

}  // namespace hostaccess
