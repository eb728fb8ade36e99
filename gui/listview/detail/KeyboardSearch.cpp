/*
 * Collects keys into a lower-case word and searches the rows in a circle for the first text that
 * starts with it.
 */
#include "gui/listview/detail/KeyboardSearch.h"

namespace gui {
namespace {

constexpr std::chrono::milliseconds kLongestPauseInAWord(400);

// With 5 rows and start 3 it reads 3, 4, 0, 1, 2. The word must be lower-case already.
std::optional<int> firstMatch(const QString& word, int start, int rowCount,
                              const KeyboardSearch::TextOfRow& textOf) {
    for (int step = 0; step < rowCount; ++step) {
        const int row = (start + step) % rowCount;
        if (textOf(row).left(word.size()).toLower() == word) return row;
    }
    return std::nullopt;
}

}  // namespace

std::optional<int> KeyboardSearch::find(const QString& typed, Clock::time_point now, int currentRow,
                                        int rowCount, const TextOfRow& textOf) {
    QString word = typed.toLower();
    std::optional<int> found;
    // A longer word may still fit the current row; a new one looks for another.
    if (!word_.isEmpty() && now - lastKey_ <= kLongestPauseInAWord)
        found = firstMatch(word_ + word, currentRow, rowCount, textOf);
    if (found)
        word.prepend(word_);
    else
        found = firstMatch(word, currentRow + 1, rowCount, textOf);

    // A miss changes nothing: the mistyped key is forgotten, and the pause still counts from the
    // last hit.
    if (found) {
        word_ = word;
        lastKey_ = now;
    }
    return found;
}

}  // namespace gui
