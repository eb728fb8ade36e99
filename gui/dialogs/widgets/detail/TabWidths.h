#pragma once

#include <vector>

namespace gui {

// The widths of tabs in a bar with `available` pixels. Those that fit stay as they are. Otherwise each gives
// up its share of the excess, but one that would end below an equal share of the bar gets that.
std::vector<int> shrinkTabs(const std::vector<int>& natural, int available);

}  // namespace gui
