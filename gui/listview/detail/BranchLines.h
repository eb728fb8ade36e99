#pragma once

#include <QPainter>
#include <QPalette>

namespace gui {

// Draws the dotted lines of a tree and its boxes with plus and minus.
class BranchLines {
public:
    // `contentsTop` is the place of the painter's origin in the whole tree: by it the dots of all rows agree.
    BranchLines(QPainter& painter, const QPalette& colors, int contentsTop)
        : painter_(painter), colors_(colors), contentsTop_(contentsTop) {}

    void drawDown(int x, int top, int bottom) const;
    // The branch to an item whose row is `band`, at half the height of its first line.
    void drawFork(const QRect& band, int firstLineHeight, bool expandable, bool open, bool continues) const;

private:
    void drawAcross(int left, int right, int y) const;
    void drawBox(QPoint centre, bool open) const;

    QPainter& painter_;
    const QPalette& colors_;
    const int contentsTop_;
};

}  // namespace gui
