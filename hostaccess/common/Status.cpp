#include "hostaccess/common/Status.h"

#include <algorithm>
#include <cstddef>
#include <span>
#include <string_view>

namespace hostaccess {
namespace {

// The host has this layout built in.
static_assert(sizeof(HvScanioStatus) == 164 && offsetof(HvScanioStatus, source) == 18 &&
              offsetof(HvScanioStatus, line) == 120);

// The records of HvScanioGx never leave it, so this is the only name that anybody sees.
constexpr std::string_view kComponent = "HvScanio";

void fill(std::span<char> field, std::string_view text) {
    std::ranges::fill(field, '\0');
    text.copy(field.data(), field.size() - 1);
}

}  // namespace

void record(HvScanioStatus& status, std::int32_t code, std::source_location where) {
    const bool isTaken = status.code == 0 ? code != 0 : status.code > 0 && code < 0;
    if (!isTaken) return;
    status.code = code;
    if (status.size < sizeof status) return;
    fill(status.component, kComponent);
    fill(status.source, where.file_name());
    status.line = static_cast<std::int32_t>(where.line());
    status.extension[0] = 0;
}

}  // namespace hostaccess
