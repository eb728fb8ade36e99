#pragma once

#include <QString>
#include <chrono>
#include <functional>
#include <optional>

namespace gui {

// Finds the row whose text begins with what the user types. Keys that follow each other quickly add up to
// one word.
class KeyboardSearch {
public:
    using Clock = std::chrono::steady_clock;
    // Empty for a row that can't be found.
    using TextOfRow = std::function<QString(int row)>;

    std::optional<int> find(const QString& typed, Clock::time_point now, int currentRow, int rowCount,
                            const TextOfRow& textOf);
    void reset() { word_.clear(); }

private:
    QString word_;
    Clock::time_point lastKey_;
};

}  // namespace gui
