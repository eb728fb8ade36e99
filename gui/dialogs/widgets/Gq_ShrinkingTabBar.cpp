/*
 * Narrows tabs to the width of the bar by answering Qt's own layout with other sizes. When Qt asks
 * for the size of a tab, computeWidths works out all widths together and notes in shrinking_
 * whether they differ from the natural ones. After the layout, tabLayoutChange drops the widths
 * and renews the tips. Painting follows the same flag: the style draws labels that have their full
 * room, and paintLabel draws the others with shortened texts.
 */
#include "gui/dialogs/widgets/Gq_ShrinkingTabBar.h"

#include <QPainter>
#include <QStyleOptionTab>

#include "gui/appfw/basics/Gq_String.h"
#include "gui/dialogs/widgets/detail/TabLabels.h"
#include "gui/dialogs/widgets/detail/TabWidths.h"

namespace {

constexpr int kLabelMargin = 4;

}  // namespace

Gq_ShrinkingTabBar::Gq_ShrinkingTabBar(QWidget* parent, const char* name) : QTabBar(parent) {
    setObjectName(name);
    setExpanding(false);
    setUsesScrollButtons(false);
    setElideMode(Qt::ElideRight);
}

QSize Gq_ShrinkingTabBar::sizeHint() const {
    return QTabBar::sizeHint().expandedTo({parentWidget() ? parentWidget()->width() : 0, 0});
}

// QTabBar has no function for it, but this setter doesn't ask whether anything has changed.
void Gq_ShrinkingTabBar::layoutTabs() { setElideMode(elideMode()); }

// Hidden tabs take no part in the shrinking but keep a 0 in widths_, so that it can be read by
// index. With tabs 0 and 2 visible and results of 80 and 60 it becomes 80, 0, 60. This needs one
// result for each visible tab, in order.
void Gq_ShrinkingTabBar::computeWidths() const {
    std::vector<int> natural;
    for (int index = 0; index < count(); ++index) {
        if (isTabVisible(index)) natural.push_back(QTabBar::tabSizeHint(index).width());
    }
    const std::vector<int> shrunk = gui::shrinkTabs(natural, width());
    shrinking_ = shrunk != natural;

    widths_.clear();
    auto next = shrunk.begin();
    for (int index = 0; index < count(); ++index) widths_.push_back(isTabVisible(index) ? *next++ : 0);
}

// Asking for 0, 1, 2 costs one computation, at 0; asking for 2 again starts another. The
// comparison with count() also catches the list that tabLayoutChange has emptied.
QSize Gq_ShrinkingTabBar::tabSizeHint(int index) const {
    // A layout asks from left to right. Qt also asks about single tabs, and their texts may change after
    // that.
    if (std::exchange(lastAsked_, index) >= index || std::ssize(widths_) != count()) computeWidths();
    if (index < 0 || index >= count()) return {};
    return {widths_[index], QTabBar::tabSizeHint(index).height()};
}

QSize Gq_ShrinkingTabBar::minimumTabSizeHint(int index) const {
    // With a minimum of 1 pixel the texts don't keep the bar from getting narrower.
    return {1, QTabBar::tabSizeHint(index).height()};
}

void Gq_ShrinkingTabBar::tabLayoutChange() {
    widths_.clear();
    updateToolTips();
    emit layoutChanged();
}

// A tip counts as the bar's own if it is empty, equals the tab's text or was recorded in the last
// run; others are left alone. Own tips are cleared again once the tabs fit.
void Gq_ShrinkingTabBar::updateToolTips() {
    const QSet<QString> earlier = std::exchange(ownToolTips_, {});
    for (int index = 0; index < count(); ++index) {
        const QString tip = tabToolTip(index);
        if (!tip.isEmpty() && tip != tabText(index) && !earlier.contains(tip)) continue;
        // A tab shows "&&" as one sign, a tip as two.
        setTabToolTip(index, shrinking_ ? gui::shownAsText(tabText(index).replace("&&", "&")) : QString());
        ownToolTips_.insert(tabToolTip(index));
    }
}

void Gq_ShrinkingTabBar::initStyleOption(QStyleOptionTab* option, int index) const {
    QTabBar::initStyleOption(option, index);
    if (paintingShapes_) gui::removeLabel(*option);
}

// Qt paints the tabs without their labels, which are then paintLabel's.
void Gq_ShrinkingTabBar::paintEvent(QPaintEvent* event) {
    tabRect(0);  // a layout that is due must still see the texts
    paintingShapes_ = true;
    QTabBar::paintEvent(event);
    // Must be reset before the labels are painted, because paintLabel fills its option through
    // initStyleOption too and needs the icon.
    paintingShapes_ = false;

    QPainter painter(this);
    for (int index = 0; index < count(); ++index) {
        if (isTabVisible(index))
            paintLabel(&painter, tabRect(index), index, hasFocus() && index == currentIndex());
    }
}

void Gq_ShrinkingTabBar::paintLabel(QPainter* painter, const QRect& rect, int index, bool hasFocus) const {
    QStyleOptionTab option;
    initStyleOption(&option, index);
    gui::prepareLabel(option, rect, hasFocus);
    if (!shrinking_) {
        style()->drawControl(QStyle::CE_TabBarTabLabel, &option, painter, this);
        return;
    }

    const auto metric = [&](QStyle::PixelMetric which) { return style()->pixelMetric(which, &option, this); };
    // A missing button can have an invalid size with a width of -1, which max turns into 0. In a
    // tab 100 wide with only a left button of 16, the label starts at 20 and is 76 wide.
    QRect label = rect.adjusted(kLabelMargin + std::max(option.leftButtonSize.width(), 0), 0,
                                -kLabelMargin - std::max(option.rightButtonSize.width(), 0), 0);
    if (index == currentIndex()) {
        label.adjust(0, 0, 0, -metric(QStyle::PM_DefaultFrameWidth));
    } else {
        label.translate(metric(QStyle::PM_TabBarTabShiftHorizontal),
                        metric(QStyle::PM_TabBarTabShiftVertical));
    }
    const bool enabled = option.state & QStyle::State_Enabled;
    painter->save();
    // A very narrow tab can be smaller than its icon; the clip keeps this off the neighbours.
    painter->setClipRect(rect);
    if (hasFocus && !tabText(index).isEmpty()) {
        QStyleOptionFocusRect focus;
        focus.initFrom(this);
        focus.rect = label.adjusted(-kLabelMargin / 2, kLabelMargin, kLabelMargin / 2, -kLabelMargin / 2);
        style()->drawPrimitive(QStyle::PE_FrameFocusRect, &focus, painter, this);
    }
    if (!option.icon.isNull()) {
        const QIcon::Mode mode = !enabled ? QIcon::Disabled : hasFocus ? QIcon::Active : QIcon::Normal;
        option.icon.paint(painter, {label.topLeft(), QSize(option.iconSize.width(), label.height())},
                          Qt::AlignCenter, mode);
        // The text starts after the icon and a margin, and is shortened below to the width that is
        // left.
        label.setLeft(label.left() + option.iconSize.width() + kLabelMargin);
    }
    const int mnemonic = style()->styleHint(QStyle::SH_UnderlineShortcut, &option, this)
                             ? Qt::TextShowMnemonic
                             : Qt::TextHideMnemonic;
    const QString text =
        fontMetrics().elidedText(tabText(index), elideMode(), label.width(), Qt::TextShowMnemonic);
    style()->drawItemText(painter, label, Qt::AlignLeft | Qt::AlignVCenter | mnemonic, option.palette,
                          enabled, text, QPalette::WindowText);
    painter->restore();
}

Gq_ShrinkingTabWidget::Gq_ShrinkingTabWidget(QWidget* parent, const char* name) : QTabWidget(parent) {
    setObjectName(name);
    // Qt wants the tab bar replaced before the first page is added, so this belongs in the
    // constructor.
    auto* const bar = new Gq_ShrinkingTabBar(this, "shriking tab widget");
    bar->setDrawBase(false);
    setTabBar(bar);
}
