/*
 * Gathers the clocks spent in each state into lines of text. States that pass in one clock collect
 * in path_ until a state that can last completes the line, with the data if it is a shift.
 */
#include "tests/board/TapNarrator.h"

namespace board {
namespace {

bool isShift(TapState state) { return state == TapState::ShiftDr || state == TapState::ShiftIr; }
// A state can last when one of its two arrows leads back to itself.
bool canLast(TapState state) { return next(state, false) == state || next(state, true) == state; }

std::string bits(std::uint64_t first, std::uint64_t count) {
    // Rounds up to whole hexadecimal digits, so 37 bits take 10.
    const int digits = count >= 64 ? 16 : static_cast<int>((count + 3) / 4);
    return text("0x%0*llX%s", digits, static_cast<unsigned long long>(first), count > 64 ? "…" : "");
}

}  // namespace

void TapNarrator::spent(TapState state, std::uint64_t clocks, std::uint64_t tdi, std::uint64_t tdo) {
    if (state != state_) finishLine();
    state_ = state;
    // Shifting by 64 or more would be undefined, and later bits are not shown anyway. Bits of tdi
    // and tdo beyond `clocks` must be zero, or they would mix with the next piece.
    if (clocks_ < 64) {
        tdi_ |= tdi << clocks_;
        tdo_ |= tdo << clocks_;
    }
    clocks_ += clocks;
}

void TapNarrator::pause() {
    if (!isShift(state_)) finishLine();
}

void TapNarrator::finishLine() {
    if (clocks_ == 0) return;
    path_ += path_.empty() ? "" : ", ";
    path_ += name(state_);
    if (canLast(state_)) {
        path_ += text(" for %llu clock%s", static_cast<unsigned long long>(clocks_), clocks_ == 1 ? "" : "s");
        if (isShift(state_)) path_ += ": in " + bits(tdi_, clocks_) + ", out " + bits(tdo_, clocks_);
        say_(path_);
        path_.clear();
    }
    clocks_ = tdi_ = tdo_ = 0;
}

}  // namespace board
