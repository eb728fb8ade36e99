/*
 * Turns what Qt's QHeaderView does with the mouse into the signals of a Gq_Header, and feeds the
 * view its labels through a model that has header data but no cells. A left press starts a fresh
 * gesture_, which slots fill while Qt's own handlers run: the section pressed, resized or moved.
 * The release takes that record out and announces it. Painting goes back to the Gq_Header, while
 * sort arrow and sunken look are decided here in the style option.
 */
#include "gui/listview/detail/HeaderSections.h"

#include <QMouseEvent>
#include <QPainter>
#include <QPointer>

#include "gui/listview/Gq_Header.h"

namespace gui {

HeaderLabels::HeaderLabels(Qt::Orientation orientation, QObject* parent)
    : QAbstractTableModel(parent), orientation_(orientation) {}

// The begin and end calls must enclose the push_back, because the view learns its number of
// sections from them. With three sections present, first and last are both 3: one new section at
// the end.
void HeaderLabels::append(const HeaderSection& section) {
    const bool horizontal = orientation_ == Qt::Horizontal;
    horizontal ? beginInsertColumns({}, count(), count()) : beginInsertRows({}, count(), count());
    sections_.push_back(section);
    horizontal ? endInsertColumns() : endInsertRows();
}

// The section must exist, 0 to count() - 1; it goes unchecked to the model calls and to erase().
void HeaderLabels::remove(int section) {
    const bool horizontal = orientation_ == Qt::Horizontal;
    horizontal ? beginRemoveColumns({}, section, section) : beginRemoveRows({}, section, section);
    sections_.erase(sections_.begin() + section);
    horizontal ? endRemoveColumns() : endRemoveRows();
}

int HeaderLabels::rowCount(const QModelIndex& parent) const {
    return orientation_ == Qt::Vertical && !parent.isValid() ? count() : 0;
}

int HeaderLabels::columnCount(const QModelIndex& parent) const {
    return orientation_ == Qt::Horizontal && !parent.isValid() ? count() : 0;
}

// Only a null label is replaced by a number, counted from 1: section 0 shows "1". A label that is
// empty but not null stays blank.
QVariant HeaderLabels::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != orientation_ || section < 0 || section >= count()) return {};
    const HeaderSection& shown = sections_[section];
    if (role == Qt::DisplayRole) return shown.label.isNull() ? QString::number(section + 1) : shown.label;
    if (role == Qt::DecorationRole && !shown.icon.isNull()) return shown.icon;
    return {};
}

HeaderSections::HeaderSections(Qt::Orientation orientation, Gq_Header& header)
    : QHeaderView(orientation, &header), header_(header), labels_(new HeaderLabels(orientation, this)) {
    setModel(labels_);
    setLayoutDirection(Qt::LeftToRight);
    setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    setMinimumSectionSize(0);
    setSectionsClickable(true);
    setSectionsMovable(true);
    setFirstSectionMovable(true);
    // Qt emits this from within its press handler and only away from the grips, so pressed stays
    // -1 while a grip is dragged.
    connect(this, &QHeaderView::sectionPressed, this, [this](int section) { gesture_.pressed = section; });
    connect(this, &QHeaderView::sectionHandleDoubleClicked, &header, &Gq_Header::sectionHandleDoubleClicked);
}

bool HeaderSections::isClickable(int section) const {
    return section >= 0 && header_.isClickEnabled(section);
}

QStyleOptionHeaderV2 HeaderSections::optionFor(int section, const QRect& rect) const {
    QStyleOptionHeaderV2 option;
    initStyleOption(&option);
    option.rect = rect;
    initStyleOptionForIndex(&option, section);
    return option;
}

void HeaderSections::initStyleOptionForIndex(QStyleOptionHeader* option, int section) const {
    QHeaderView::initStyleOptionForIndex(option, section);
    const bool sorted = section == header_.sortIndicatorSection();
    if (sorted) {
        const bool ascending = header_.sortIndicatorOrder() == Qt::AscendingOrder;
        // The same mapping that QHeaderView uses for its own indicator: ascending is SortDown.
        option->sortIndicator = ascending ? QStyleOptionHeader::SortDown : QStyleOptionHeader::SortUp;
    }
    // This test comes first, so a sorted section that can't be clicked keeps its arrow but never
    // looks sunken.
    if (!isClickable(section))
        option->state &= ~(QStyle::State_Sunken | QStyle::State_MouseOver);
    else if (sorted || section == header_.pressedByKey_)
        option->state |= QStyle::State_Sunken;
}

void HeaderSections::paintSection(QPainter* painter, const QRect& rect, int section) const {
    if (!rect.isValid()) return;
    // The Gq_Header paints and keeps its focus by visual index, Qt passes the logical one. The
    // focus frame is drawn last so that it lies on top.
    const int index = visualIndex(section);
    header_.paintSection(painter, index, rect);
    if (!header_.hasFocus() || index != header_.focusIndex_) return;
    QStyleOptionFocusRect mark;
    mark.initFrom(&header_);
    mark.state |= QStyle::State_KeyboardFocusChange;
    mark.rect = rect.adjusted(2, 2, -2, -2);
    style()->drawPrimitive(QStyle::PE_FrameFocusRect, &mark, painter, this);
}

void HeaderSections::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    // Cleared before Qt's handler, since sectionPressed fills it during that call.
    gesture_ = {};
    QHeaderView::mousePressEvent(event);
    if (isClickable(gesture_.pressed)) emit header_.pressed(gesture_.pressed);
}

void HeaderSections::mouseMoveEvent(QMouseEvent* event) {
    // A section that can't be clicked can't be dragged elsewhere either. Resizing and plain
    // hovering get through, as pressed is -1 for both.
    if (gesture_.pressed >= 0 && !isClickable(gesture_.pressed)) return;
    int section = -1, oldSize = 0;
    const auto watch = connect(this, &QHeaderView::sectionResized, this, [&](int resized, int old) {
        section = resized;
        oldSize = old;
    });
    QHeaderView::mouseMoveEvent(event);
    disconnect(watch);
    if (section < 0) return;

    // Both of the section's grips stay within reach.
    const int smallest = 2 * style()->pixelMetric(QStyle::PM_HeaderGripMargin, nullptr, this);
    // Runs after the disconnect, so this correction doesn't overwrite section and oldSize. With a
    // grip margin of 4, a drag down to 3 ends at 8.
    resizeSection(section, std::max(sectionSize(section), smallest));
    // Only the first resize of a gesture is recorded: going from 100 over 90 to 80, sizeAtPress
    // stays 100. Without tracking, the release reports that size once.
    if (gesture_.resized < 0) gesture_ = {.resized = section, .sizeAtPress = oldSize};
    if (header_.tracking()) header_.userResized(section, oldSize);
}

void HeaderSections::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const auto watch = connect(this, &QHeaderView::sectionMoved, this, [this](int, int from, int to) {
        gesture_.movedFrom = from;
        // The target is told as a gap counted before the section is taken out: a move from 1 to 3
        // gives 4, one from 3 to 1 gives 1.
        gesture_.movedTo = to > from ? to + 1 : to;
    });
    QHeaderView::mouseReleaseEvent(event);
    disconnect(watch);
    // gesture_ is emptied before any signal goes out, so later mouse moves don't see the old
    // press.
    announceRelease(std::exchange(gesture_, {}), event->position().toPoint());
}

void HeaderSections::announceRelease(const Gesture& gesture, const QPoint& position) {
    if (gesture.resized >= 0 && !header_.tracking())
        header_.userResized(gesture.resized, gesture.sizeAtPress);
    const int section = gesture.pressed;
    if (section < 0 || !isClickable(section)) return;

    // A slot may delete the header and this child with it, so the pointer is tested again before
    // each further signal.
    const QPointer<Gq_Header> header = &header_;
    if (gesture.movedFrom >= 0) {
        header->sectionsChanged();
        emit header->moved(gesture.movedFrom, gesture.movedTo);
        if (header) emit header->indexChange(section, gesture.movedFrom, gesture.movedTo);
        if (header) emit header->released(section);
        return;
    }
    // Determined before released() goes out, whose slots may change the sections. Letting go
    // outside the pressed section gives released() but no click.
    const bool inside = header->sectionRect(section).contains(position);
    emit header->released(section);
    if (header && inside) emit header->sectionClicked(header->mapToIndex(section));
    if (header && inside) emit header->clicked(section);
}

void HeaderSections::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    // Away from the grips it is the second of two quick clicks.
    bool onSection = false;
    const auto watch = connect(this, &QHeaderView::sectionDoubleClicked, this, [&] { onSection = true; });
    QHeaderView::mouseDoubleClickEvent(event);
    disconnect(watch);
    // Qt sends a double click in place of the second press. Without this call the release after it
    // would find pressed at -1 and announce nothing.
    if (onSection) mousePressEvent(event);
}

}  // namespace gui
