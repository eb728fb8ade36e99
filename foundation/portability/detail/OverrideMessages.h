#pragma once

#include <atomic>

#include "foundation/portability/text/UT_STR.h"

namespace Port {

// Decides which of the messages about files that hide installed ones the user sees.
class OverrideMessages {
public:
    // Null, or a value that means nothing, asks for the first message only.
    explicit OverrideMessages(const char* wish) {
        for (const auto& row : kWishes) {
            if (wish && UT_STR::ICompare(wish, row.text) != 0) continue;
            shown_ = row.shown;
            understood_ = true;
            break;
        }
    }

    // True once when the value means nothing.
    bool takeComplaint() { return !understood_.exchange(true); }

    // Whether the next message is shown.
    bool takeNext() {
        const bool first = !begun_.exchange(true);
        return shown_ == Shown::All || (shown_ == Shown::First && first);
    }

private:
    enum class Shown { None, First, All };
    struct Wish {
        const char* text;
        Shown shown;
    };
    static constexpr Wish kWishes[] = {{"ONE", Shown::First},
                                       {"NO", Shown::First},
                                       {"NONE", Shown::None},
                                       {"ALL", Shown::All},
                                       {"YES", Shown::All}};

    Shown shown_ = Shown::First;
    std::atomic<bool> understood_ = false;
    std::atomic<bool> begun_ = false;
};

}  // namespace Port
