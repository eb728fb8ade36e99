#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace board {

// What the board does wrong on purpose, so that the far side can be tried against it.
struct Faults {
    std::optional<bool> stuckTdo = {};  // the level that TDO never leaves
    bool neverClears = false;
    bool clearsSlowly = false;
    bool expectsOtherIdcode = false;
    bool findsCheckError = false;
    bool showsBootErrors = false;
    bool hasUnreadableHub = false;
    bool looksLikeCardmate = false;
    bool acknowledgesNothing = false;
    bool neverRuns = false;
    bool neverEndsReset = false;
    bool closesInMidReply = false;
    bool repliesInSingleBytes = false;
    bool tinyVectors = false;
};

// A fault that can be asked for by name.
struct FaultChoice {
    std::string_view name;
    std::string_view meaning;
    void (*switchOn)(Faults& faults);
};
std::span<const FaultChoice> faultChoices();

}  // namespace board
