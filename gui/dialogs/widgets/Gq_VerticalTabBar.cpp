/*
 * Leaves layout and tab shapes to Qt but paints the labels itself, so that their direction can be
 * chosen. paintEvent first draws the shapes with their labels removed, then calls paint for each
 * visible tab; that turns the painter where needed, and paintLabel draws as for an upright tab.
 * The sizes depend on the text direction, so a new one starts a new layout.
 */
#include "gui/dialogs/widgets/Gq_VerticalTabBar.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyleOptionTab>
#include <QToolButton>

#include "gui/dialogs/widgets/detail/TabLabels.h"

Gq_VerticalTabBar::Gq_VerticalTabBar(QWidget* parent, const char* name) : QTabBar(parent) {
    setObjectName(name);
    setShape(RoundedWest);
    setExpanding(false);
    setUsesScrollButtons(true);
    setElideMode(Qt::ElideNone);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
}

void Gq_VerticalTabBar::setTextAlignment(TextAlignment alignment) {
    if (std::exchange(textAlignment_, alignment) != alignment) layoutTabs();
}

void Gq_VerticalTabBar::removeAllTabs() {
    while (count() > 0) removeTab(count() - 1);
}

QSize Gq_VerticalTabBar::tabSizeHint(int index) const {
    const QSize upright = QTabBar::tabSizeHint(index);
    // For a bar at the side Qt's hint suits turned text; a horizontal one needs 30 x 100 made into
    // 100 x 30.
    return textAlignment_ == TextHorizontal ? upright.transposed() : upright;
}

void Gq_VerticalTabBar::keyPressEvent(QKeyEvent* event) {
    // Other keys stay unaccepted and go on to the parent.
    event->setAccepted(event->key() == Qt::Key_Up || event->key() == Qt::Key_Down);
    if (!event->isAccepted()) return;
    const int step = event->key() == Qt::Key_Up ? -1 : 1;
    // Passes over disabled and hidden tabs, and stops at the ends without wrapping round.
    for (int index = currentIndex() + step; index >= 0 && index < count(); index += step) {
        if (isTabEnabled(index) && isTabVisible(index)) return setCurrentTab(index);
    }
}

void Gq_VerticalTabBar::initStyleOption(QStyleOptionTab* option, int index) const {
    QTabBar::initStyleOption(option, index);
    if (paintingShapes_) gui::removeLabel(*option);
}

// Qt paints the tabs without their labels, which it would turn its own way.
void Gq_VerticalTabBar::paintEvent(QPaintEvent* event) {
    tabRect(0);  // a layout that is due must still see the texts
    paintingShapes_ = true;
    QTabBar::paintEvent(event);
    paintingShapes_ = false;

    QRegion besideArrows = rect();
    for (const QToolButton* arrow : findChildren<QToolButton*>(Qt::FindDirectChildrenOnly)) {
        if (arrow->isVisible()) besideArrows -= arrow->geometry();
    }
    QPainter painter(this);
    painter.setClipRegion(besideArrows);
    for (int index = 0; index < count(); ++index) {
        if (isTabVisible(index)) paint(&painter, index, index == currentIndex());
    }
}

void Gq_VerticalTabBar::paint(QPainter* painter, int index, bool selected) const {
    QRect label = tabRect(index);
    painter->save();
    // For a tab at (0, 100), 30 wide and 80 high, the origin moves to (30, 100) for downward text
    // and to (0, 180) for upward text. After the turn the label is 80 x 30 from the origin.
    if (textAlignment_ != TextHorizontal) {
        const bool downwards = textAlignment_ == TextTopToBottom;
        painter->translate(label.topLeft() +
                           (downwards ? QPoint(label.width(), 0) : QPoint(0, label.height())));
        painter->rotate(downwards ? 90 : -90);
        label = {QPoint(), label.size().transposed()};
    }
    paintLabel(painter, label, index, selected && hasFocus());
    painter->restore();
}

void Gq_VerticalTabBar::paintLabel(QPainter* painter, const QRect& rect, int index, bool hasFocus) const {
    QStyleOptionTab option;
    initStyleOption(&option, index);
    // With the shape of a bar at the side the style would turn the text once more.
    option.shape = RoundedNorth;
    gui::prepareLabel(option, rect, hasFocus);
    option.text = tabText(index);
    style()->drawControl(QStyle::CE_TabBarTabLabel, &option, painter, this);
}
