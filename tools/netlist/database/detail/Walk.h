#pragma once

#include <ranges>
#include <vector>

#include "tools/netlist/database/blocks/RN_BLOCK.h"

namespace netlist {

// Goes through a tree of blocks depth first, however deep it is. `enter` is called for a block before all
// that is in it, and answers the children to visit; `leave` is called after them, and may destroy the block.
template <class Block, class Enter, class Leave>
void walk(Block* top, Enter enter, Leave leave) {
    struct Step {
        Block* block;
        bool entered;
    };
    std::vector<Step> steps{{top, false}};
    while (!steps.empty()) {
        const auto [block, entered] = steps.back();
        if (entered) {
            steps.pop_back();
            leave(block);
            continue;
        }
        steps.back().entered = true;
        const std::vector<RN_BLOCK*> children = enter(block);
        for (RN_BLOCK* const child : std::views::reverse(children)) steps.push_back({child, false});
    }
}

// Calls `visit` for each block after all that is in it.
template <class Visit>
void walkBottomUp(RN_BLOCK* top, Visit visit) {
    walk(
        top, [](const RN_BLOCK* block) { return block->children().elements(); }, visit);
}

}  // namespace netlist
