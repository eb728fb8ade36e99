/*
 * Presents a row of sections to callers while a gui::HeaderSections child holds their labels,
 * sizes, order and offset. Calls name a section or the index where it stands, and mapToSection and
 * mapToIndex translate between the two, with -1 for what doesn't exist. Changes of count, order or
 * grips made here pass through sectionsChanged. resizeSection is silent, whereas stretching goes
 * through resizeAndTell and key resizes through userResized, which emit sizeChange. A change of
 * orientation replaces the child, so no pointer to it may be kept across setOrientation.
 */
#include "gui/listview/Gq_Header.h"

#include <QKeyEvent>
#include <QPainter>
#include <QPointer>
#include <algorithm>

#include "gui/listview/detail/HeaderSections.h"

bool qt_Gq_Header_label_return_null_strings = false;

namespace {

constexpr int kDefaultSectionSize = 88;
// A floor for stretching alone; resizeSection takes sizes down to 0.
constexpr int kSmallestStretchedSize = 20;
constexpr int kKeyResizeStep = 10;
constexpr int kThicknessBesideText = 6;
constexpr int kArrowMargin = 8;

// -1 or 1 for an arrow key that runs along the header, else 0.
int stepOf(int key, Qt::Orientation orientation) {
    const bool horizontal = orientation == Qt::Horizontal;
    if (key == (horizontal ? Qt::Key_Left : Qt::Key_Up)) return -1;
    return key == (horizontal ? Qt::Key_Right : Qt::Key_Down) ? 1 : 0;
}

}  // namespace

Gq_Header::Gq_Header(QWidget* parent, const char* name) : Gq_Header(0, parent, name) {}

Gq_Header::Gq_Header(int sections, QWidget* parent, const char* name) : QWidget(parent) {
    setObjectName(name);
    setBackgroundRole(QPalette::Button);
    // The sections must exist first: reset and count() reach through sections_.
    createSections(Qt::Horizontal);
    reset(sections);
}

// The sections ask the header while they live.
Gq_Header::~Gq_Header() { delete sections_; }

void Gq_Header::createSections(Qt::Orientation orientation) {
    // The old pointer is overwritten, not deleted, so a caller that replaces the sections has to
    // own the former ones already, as setOrientation does.
    sections_ = new gui::HeaderSections(orientation, *this);
    sections_->setGeometry(rect());
    sections_->show();
    const QSizePolicy horizontal(QSizePolicy::Preferred, QSizePolicy::Fixed);
    setSizePolicy(orientation == Qt::Horizontal ? horizontal : horizontal.transposed());
}

// Back to the state of a new header with so many sections.
void Gq_Header::reset(int sections) {
    tracking_ = false;
    clickableByDefault_ = resizableByDefault_ = true;
    // kNoStretch is -2 because -1 already stands for all sections.
    stretching_ = kNoStretch;
    sortSection_ = pressedByKey_ = -1;
    focusIndex_ = 0;
    setMovingEnabled(true);
    sections_->setOffset(0);
    while (count() > 0) sections_->labels().remove(count() - 1);
    for (int section = 0; section < sections; ++section) {
        sections_->labels().append({});
        sections_->resizeSection(section, kDefaultSectionSize);
    }
    sectionsChanged();
}

// Brings grips and geometry in line with the sections.
void Gq_Header::sectionsChanged() {
    const int lastSection = mapToSection(count() - 1);
    for (int section = 0; section < count(); ++section) {
        // While anything stretches, userResized refits the last section to the space left, so its
        // own grip would have no lasting effect.
        const bool held = section == lastSection && stretching_ != kNoStretch;
        const bool hasGrip = sections_->labels()[section].resizable && !held;
        sections_->setSectionResizeMode(section, hasGrip ? QHeaderView::Interactive : QHeaderView::Fixed);
    }
    updateGeometry();
}

int Gq_Header::addLabel(const QString& label, int size) { return addLabel(QIcon(), label, size); }

int Gq_Header::addLabel(const QIcon& icon, const QString& label, int size) {
    const int section = count();
    sections_->labels().append({label, icon, clickableByDefault_, resizableByDefault_});
    // The new section is put at the last index, so the returned number is both its section and its
    // index.
    sections_->moveSection(mapToIndex(section), section);
    resizeSection(section, size < 0 ? sectionSizeHint(section) : size);
    sectionsChanged();
    return section;
}

void Gq_Header::removeLabel(int section) {
    if (!exists(section)) return;
    sections_->labels().remove(section);
    // The later sections move down by one: with section 3 stretching, removing 1 leaves 2
    // stretching, and removing 3 ends it. The marks -1 and -2 lie below every section number and
    // stay.
    if (stretching_ >= section) stretching_ = stretching_ == section ? kNoStretch : stretching_ - 1;
    if (sortSection_ >= section) sortSection_ = sortSection_ == section ? -1 : sortSection_ - 1;
    // std::clamp needs an upper bound no lower than 0, hence the max for a header that is now
    // empty.
    focusIndex_ = std::clamp(focusIndex_, 0, std::max(count() - 1, 0));
    sectionsChanged();
}

void Gq_Header::setLabel(int section, const QIcon& icon, const QString& label, int size) {
    if (!exists(section)) return;
    sections_->labels()[section].icon = icon;
    setLabel(section, label, size);
}

void Gq_Header::setLabel(int section, const QString& label, int size) {
    if (!exists(section)) return;
    sections_->labels()[section].label = label;
    sections_->labels().announceChange(section);
    resizeSection(section, size);
    updateGeometry();
}

QString Gq_Header::label(int section) const {
    if (!exists(section)) return {};
    const QString& label = sections_->labels()[section].label;
    // Only a null text is replaced: an empty one that isn't null comes back as it is. Section 1
    // without a label reads "2".
    return label.isNull() && !qt_Gq_Header_label_return_null_strings ? QString::number(section + 1) : label;
}

QIcon Gq_Header::iconSet(int section) const {
    return exists(section) ? sections_->labels()[section].icon : QIcon();
}

void Gq_Header::setOrientation(Qt::Orientation orientation) {
    if (orientation == this->orientation()) return;
    // Keeps the former sections alive until the method ends, because the labels, sizes and order
    // are read from them after sections_ points to the new ones.
    const std::unique_ptr<gui::HeaderSections> old(sections_);
    createSections(orientation);
    setMovingEnabled(old->sectionsMovable());
    for (const gui::HeaderSection& section : old->labels().all()) sections_->labels().append(section);
    // Indexes are settled from the front, and each move takes a section from this place or one
    // behind it, so settled ones stay put. For the order 2, 0, 1, moving section 2 to index 0 does
    // it all, and the other two moves change nothing.
    for (int index = 0; index < count(); ++index) {
        const int section = old->logicalIndex(index);
        sections_->resizeSection(section, old->sectionSize(section));
        sections_->moveSection(mapToIndex(section), index);
    }
    sectionsChanged();
}

Qt::Orientation Gq_Header::orientation() const { return sections_->orientation(); }

void Gq_Header::setTracking(bool enable) { tracking_ = enable; }

bool Gq_Header::tracking() const { return tracking_; }

void Gq_Header::setClickEnabled(bool enable, int section) {
    if (section == kAllSections) clickableByDefault_ = enable;
    for (int each = 0; each < count(); ++each)
        if (section == kAllSections || section == each) sections_->labels()[each].clickable = enable;
    sections_->viewport()->update();
}

bool Gq_Header::isClickEnabled(int section) const {
    if (section != kAllSections) return exists(section) && sections_->labels()[section].clickable;
    // True for a header without sections.
    return std::ranges::all_of(sections_->labels().all(), &gui::HeaderSection::clickable);
}

void Gq_Header::setResizeEnabled(bool enable, int section) {
    if (section == kAllSections) resizableByDefault_ = enable;
    for (int each = 0; each < count(); ++each)
        if (section == kAllSections || section == each) sections_->labels()[each].resizable = enable;
    sectionsChanged();
}

bool Gq_Header::isResizeEnabled(int section) const {
    if (section != kAllSections) return exists(section) && sections_->labels()[section].resizable;
    return std::ranges::all_of(sections_->labels().all(), &gui::HeaderSection::resizable);
}

void Gq_Header::setMovingEnabled(bool enable) { sections_->setSectionsMovable(enable); }

bool Gq_Header::isMovingEnabled() const { return sections_->sectionsMovable(); }

void Gq_Header::setStretchEnabled(bool enable, int section) {
    if (enable && section != kAllSections && !exists(section)) return;
    stretching_ = enable ? section : kNoStretch;
    sectionsChanged();
    adjustHeaderSize();
}

bool Gq_Header::isStretchEnabled() const { return stretching_ == kAllSections; }

bool Gq_Header::isStretchEnabled(int section) const {
    return stretching_ != kNoStretch && stretching_ == section;
}

void Gq_Header::adjustHeaderSize() { stretch(0); }

// With all sections stretching, a change of the header's length is shared out; without one they are made
// equal.
void Gq_Header::stretch(int lengthChange) {
    if (count() == 0 || stretching_ == kNoStretch) return;
    if (stretching_ != kAllSections) {
        // A last section that starts beyond the header's end is left alone. Filling would come to
        // length() minus its position, which is negative here, and so cut it to 20 pixels.
        const bool isLastAndOutOfSight =
            mapToIndex(stretching_) == count() - 1 && sectionPos(stretching_) > length();
        if (!isLastAndOutOfSight) stretchToFill(stretching_);
        return;
    }
    // The last index is left out and takes the remainder of the divisions. At length 400, three
    // sections get 133, 133 and 134; from 103, 133 and 164, growth by 30 gives 113, 143 and 174.
    for (int index = 0; index < count() - 1; ++index) {
        const int size = lengthChange == 0 ? length() / count() : cellSize(index) + lengthChange / count();
        resizeAndTell(mapToSection(index), std::max(size, kSmallestStretchedSize));
    }
    stretchToFill(mapToSection(count() - 1));
}

void Gq_Header::stretchToFill(int section) {
    // The difference is the free space, or the lack of it when negative: three sections of 88 in a
    // header of 400 leave 136, so the section grows to 224.
    resizeAndTell(section, std::max(sectionSize(section) + length() - headerWidth(), kSmallestStretchedSize));
}

void Gq_Header::resizeAndTell(int section, int size) {
    const int oldSize = sectionSize(section);
    resizeSection(section, size);
    if (sectionSize(section) != oldSize) emit sizeChange(section, oldSize, sectionSize(section));
}

void Gq_Header::userResized(int section, int oldSize) {
    if (sectionSize(section) == oldSize) return;
    // A slot may delete the header, which turns the pointer null; no member may be touched after
    // that.
    const QPointer<Gq_Header> alive = this;
    emit sizeChange(section, oldSize, sectionSize(section));
    // The last section gives way, whichever stretches: the one that the user has just sized must stay.
    if (alive && stretching_ != kNoStretch) stretchToFill(mapToSection(count() - 1));
}

void Gq_Header::resizeSection(int section, int size) {
    // An oversized request is cut to the maximum, while a negative one is dropped; setLabel relies
    // on that for its default of -1.
    if (exists(section) && size >= 0)
        sections_->resizeSection(section, std::min(size, sections_->maximumSectionSize()));
}

int Gq_Header::sectionSize(int section) const {
    return exists(section) ? sections_->sectionSize(section) : 0;
}

int Gq_Header::sectionPos(int section) const {
    return exists(section) ? sections_->sectionPosition(section) : 0;
}

int Gq_Header::sectionAt(int position) const {
    // The position just behind the last section still belongs to it: with a length of 264, 264
    // answers the last section and 265 answers -1.
    if (position == headerWidth()) return mapToSection(count() - 1);
    return position < 0 ? -1 : sections_->logicalIndexAt(position - offset());
}

QRect Gq_Header::sectionRect(int section) const {
    if (!exists(section)) return {};
    const int start = sectionPos(section) - offset();
    return orientation() == Qt::Horizontal ? QRect(start, 0, sectionSize(section), height())
                                           : QRect(0, start, width(), sectionSize(section));
}

int Gq_Header::count() const { return sections_->labels().count(); }

int Gq_Header::headerWidth() const { return sections_->length(); }

int Gq_Header::length() const { return orientation() == Qt::Horizontal ? width() : height(); }

int Gq_Header::offset() const { return sections_->offset(); }

void Gq_Header::setOffset(int position) { sections_->setOffset(headerWidth() < length() ? 0 : position); }

int Gq_Header::sectionSizeHint(int section) const {
    const bool hasArrow = section == sortSection_ && orientation() == Qt::Horizontal;
    return sections_->sectionSizeHint(section) + (hasArrow ? sizeHint().height() / 2 + kArrowMargin : 0);
}

QSize Gq_Header::sizeHint() const {
    const QSize labels = sections_->sizeHint();
    if (orientation() == Qt::Vertical)
        return {std::max(labels.width(), fontMetrics().horizontalAdvance(' ')), headerWidth()};
    return {headerWidth(), std::max(labels.height(), fontMetrics().lineSpacing() + kThicknessBesideText)};
}

void Gq_Header::setCellSize(int index, int size) { resizeSection(mapToSection(index), size); }

int Gq_Header::cellSize(int index) const { return sectionSize(mapToSection(index)); }

int Gq_Header::cellPos(int index) const {
    return index == count() ? headerWidth() : sectionPos(mapToSection(index));
}

int Gq_Header::cellAt(int position) const { return mapToIndex(sectionAt(position)); }

int Gq_Header::mapToSection(int index) const { return exists(index) ? sections_->logicalIndex(index) : -1; }

int Gq_Header::mapToIndex(int section) const {
    return exists(section) ? sections_->visualIndex(section) : -1;
}

void Gq_Header::moveSection(int section, int toIndex) {
    if (!exists(section) || toIndex < 0 || toIndex > count()) return;
    const int from = mapToIndex(section);
    // toIndex names a gap before the section is taken out, but the child wants the final index.
    // From 0 to gap 3 ends at index 2; the gaps on either side of the section leave it in place.
    sections_->moveSection(from, toIndex > from ? toIndex - 1 : toIndex);
    sectionsChanged();
}

void Gq_Header::moveCell(int index, int toIndex) { moveSection(mapToSection(index), toIndex); }

void Gq_Header::setSortIndicator(int section, bool ascending) {
    setSortIndicator(section, ascending ? Qt::AscendingOrder : Qt::DescendingOrder);
}

void Gq_Header::setSortIndicator(int section, Qt::SortOrder order) {
    sortSection_ = section;
    sortOrder_ = order;
    sections_->viewport()->update();
    updateGeometry();
}

int Gq_Header::sortIndicatorSection() const { return sortSection_; }

Qt::SortOrder Gq_Header::sortIndicatorOrder() const { return sortOrder_; }

void Gq_Header::paintSection(QPainter* painter, int index, const QRect& rect) {
    if (!exists(index)) return;
    const QStyleOptionHeaderV2 option = sections_->optionFor(mapToSection(index), rect);
    style()->drawControl(QStyle::CE_HeaderSection, &option, painter, sections_);
    paintSectionLabel(painter, index, rect);
}

void Gq_Header::paintSectionLabel(QPainter* painter, int index, const QRect& rect) {
    if (!exists(index)) return;
    const QStyleOptionHeaderV2 section = sections_->optionFor(mapToSection(index), rect);
    // A copy, because the style needs the whole section's rectangle again to place the arrow after
    // the label's has been set.
    QStyleOptionHeaderV2 part = section;
    part.rect = style()->subElementRect(QStyle::SE_HeaderLabel, &section, sections_);
    if (part.rect.isValid()) style()->drawControl(QStyle::CE_HeaderLabel, &part, painter, sections_);

    if (section.sortIndicator == QStyleOptionHeader::None) return;
    part.rect = style()->subElementRect(QStyle::SE_HeaderArrow, &section, sections_);
    style()->drawPrimitive(QStyle::PE_IndicatorHeaderArrow, &part, painter, sections_);
}

void Gq_Header::keyPressEvent(QKeyEvent* event) {
    const int section = mapToSection(focusIndex_);
    const int step = stepOf(event->key(), orientation());
    // An empty header maps the focus to -1 and ignores each key, so the steps below can count on a
    // section.
    if (section < 0 || (step == 0 && event->key() != Qt::Key_Space)) return event->ignore();

    sections_->viewport()->update();
    if (step != 0) return stepFocus(step, event->modifiers());
    // A held Space repeats its press event; the first part of the test lets just one pressed
    // through.
    if (pressedByKey_ >= 0 || !isClickEnabled(section)) return;
    pressedByKey_ = section;
    emit pressed(section);
}

void Gq_Header::stepFocus(int step, Qt::KeyboardModifiers modifiers) {
    const int section = mapToSection(focusIndex_);
    // If the section may not be resized, Control is disregarded and the arrow moves the focus.
    if (modifiers & Qt::ControlModifier && isResizeEnabled(section)) {
        const int oldSize = sectionSize(section);
        const int smallest = 2 * style()->pixelMetric(QStyle::PM_HeaderGripMargin, nullptr, this);
        // One pixel with Shift, else ten: 88 grows to 98, and a finer step back gives 97.
        const int change = step * (modifiers & Qt::ShiftModifier ? 1 : kKeyResizeStep);
        resizeSection(section, std::max(oldSize + change, smallest));
        return userResized(section, oldSize);
    }
    // Adding count() keeps the dividend from going negative, so the focus wraps: from index 0 of
    // three, a step of -1 gives 2.
    const int from = std::exchange(focusIndex_, (focusIndex_ + step + count()) % count());
    if (!(modifiers & (Qt::AltModifier | Qt::MetaModifier)) || !isMovingEnabled() || from == focusIndex_)
        return;
    // Counted as a gap, as moveSection wants it: from 1 to 2 means gap 3, while the wrap from 2 to
    // 0 means gap 0. The section lands where the focus now is.
    const int to = focusIndex_ > from ? focusIndex_ + 1 : focusIndex_;
    moveSection(section, to);
    const QPointer<Gq_Header> alive = this;
    emit moved(from, to);
    if (alive) emit indexChange(section, from, to);
}

void Gq_Header::keyReleaseEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Space || event->isAutoRepeat() || pressedByKey_ < 0) return event->ignore();
    const int section = std::exchange(pressedByKey_, -1);
    sections_->viewport()->update();
    // If an arrow has moved the focus off the pressed section meanwhile, the press lapses. A
    // section moved with Alt takes the focus along and still clicks.
    if (section != mapToSection(focusIndex_)) return;
    const QPointer<Gq_Header> alive = this;
    emit released(section);
    if (alive) emit sectionClicked(mapToIndex(section));
    if (alive) emit clicked(section);
}

void Gq_Header::resizeEvent(QResizeEvent* event) {
    sections_->setGeometry(rect());
    const QSize old = event->oldSize();
    const int oldLength = orientation() == Qt::Horizontal ? old.width() : old.height();
    // A change of thickness alone leaves the sizes as they are. Without a valid old size there is
    // no change to share out, and 0 makes stretch set equal sizes when all sections stretch.
    if (oldLength != length()) stretch(old.isValid() ? length() - oldLength : 0);
}
