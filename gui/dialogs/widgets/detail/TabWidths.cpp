/*
 * Shrinks tab widths to fit a bar in two passes, the second taking from wide tabs what the narrow
 * ones couldn't give.
 */
#include "gui/dialogs/widgets/detail/TabWidths.h"

#include <algorithm>
#include <cstdint>
#include <numeric>

namespace gui {

std::vector<int> shrinkTabs(const std::vector<int>& natural, int available) {
    const std::int64_t total = std::accumulate(natural.begin(), natural.end(), std::int64_t{0});
    if (natural.empty() || total <= std::max(available, 0)) return natural;
    const std::int64_t excess = total - available;
    const int equalShare = available / static_cast<int>(natural.size());
    const auto proportional = [&](int width) { return width - static_cast<int>(excess * width / total); };

    std::vector<int> widths = natural;
    // In both passes this is the sum of the widths less the available pixels, so a pass can stop
    // once it isn't positive.
    std::int64_t remaining = excess;
    int uncapped = 0;
    for (std::size_t tab = 0; tab < natural.size() && remaining > 0; ++tab) {
        if (proportional(natural[tab]) >= equalShare) ++uncapped;
        widths[tab] = std::max(proportional(natural[tab]), equalShare);
        remaining -= natural[tab] - widths[tab];
    }
    if (remaining > 0 && uncapped == 0) widths.back() -= static_cast<int>(remaining);

    // What the narrow tabs didn't give is taken from the wide ones.
    const int extra = uncapped > 0 ? static_cast<int>(remaining / uncapped) + 1 : 0;
    // In 400 pixels, 120, 240, 60 and 180 have become 100, 160, 100 and 120. The 80 too many cost
    // both wide tabs 80 / 2 + 1 = 41, leaving 119 and 79.
    for (std::size_t tab = 0; tab < natural.size() && remaining > 0; ++tab) {
        if (proportional(natural[tab]) <= equalShare) continue;
        widths[tab] = proportional(natural[tab]) - extra;
        remaining -= extra;
    }
    // With less than a pixel each, the tabs get one and exceed the bar.
    for (int& width : widths) {
        if (width < 1) width = std::max(equalShare, 1);
    }
    return widths;
}

}  // namespace gui
