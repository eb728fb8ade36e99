#pragma once

#include <QIcon>
#include <QWidget>

#include "platform/Export.h"

namespace gui {
class HeaderSections;
}

// While set, Gq_Header::label answers a null text for a section without a label, in place of its number.
extern DORVEL_API bool qt_Gq_Header_label_return_null_strings;

// A strip of labelled sections that the user clicks, resizes and moves: the header of a Gq_ListView.
//
// A *section* keeps its number when it is moved; its *index* is the place where it stands. Positions are
// counted from the start of the first index, whatever the offset. Setters ignore a section or index that
// doesn't exist; queries answer -1, 0 or a null value.
class DORVEL_API Gq_Header : public QWidget {
    Q_OBJECT
    Q_PROPERTY(Qt::Orientation orientation READ orientation WRITE setOrientation)
    Q_PROPERTY(bool tracking READ tracking WRITE setTracking)
    Q_PROPERTY(int count READ count)
    Q_PROPERTY(int offset READ offset WRITE setOffset)
    Q_PROPERTY(bool moving READ isMovingEnabled WRITE setMovingEnabled)
    Q_PROPERTY(bool stretching READ isStretchEnabled WRITE setStretchEnabled)

public:
    explicit Gq_Header(QWidget* parent = nullptr, const char* name = nullptr);
    // Makes `sections` sections of 88 pixels, which show their numbers, counted from 1.
    explicit Gq_Header(int sections, QWidget* parent = nullptr, const char* name = nullptr);
    ~Gq_Header() override;

    // Appends a section and answers its index. With a negative size it is as large as its label needs.
    int addLabel(const QString& label, int size = -1);
    int addLabel(const QIcon& icon, const QString& label, int size = -1);
    // The later sections are then numbered one lower.
    void removeLabel(int section);
    // A null text removes the label. A negative size leaves the size as it is.
    virtual void setLabel(int section, const QIcon& icon, const QString& label, int size = -1);
    virtual void setLabel(int section, const QString& label, int size = -1);
    QString label(int section) const;
    QIcon iconSet(int section) const;

    virtual void setOrientation(Qt::Orientation orientation);
    Qt::Orientation orientation() const;
    // With tracking sizeChange is emitted all through a drag, without it once at its end.
    virtual void setTracking(bool enable);
    bool tracking() const;
    // Section -1 stands for all sections; the setters then also speak for those added later.
    virtual void setClickEnabled(bool enable, int section = -1);
    bool isClickEnabled(int section = -1) const;
    virtual void setResizeEnabled(bool enable, int section = -1);
    bool isResizeEnabled(int section = -1) const;
    virtual void setMovingEnabled(bool enable);
    bool isMovingEnabled() const;
    // One section, or all of them (-1), take up what the header has left, but keep at least 20 pixels.
    virtual void setStretchEnabled(bool enable, int section);
    void setStretchEnabled(bool enable) { setStretchEnabled(enable, -1); }
    bool isStretchEnabled() const;
    bool isStretchEnabled(int section) const;

    // Emits no signal, unlike a resize by the user.
    void resizeSection(int section, int size);
    int sectionSize(int section) const;
    int sectionPos(int section) const;
    int sectionAt(int position) const;
    // The section's rectangle in the widget's coordinates.
    QRect sectionRect(int section) const;
    int count() const;
    // The length of all sections.
    int headerWidth() const;
    int offset() const;
    QSize sizeHint() const override;
    // Makes the stretchable sections fill the header again.
    void adjustHeaderSize();

    // These four name a section by the index at which it stands.
    virtual void setCellSize(int index, int size);
    int cellSize(int index) const;
    int cellPos(int index) const;
    int cellAt(int position) const;

    int mapToSection(int index) const;
    int mapToIndex(int section) const;
    int mapToLogical(int index) const { return mapToSection(index); }
    int mapToActual(int section) const { return mapToIndex(section); }
    // Puts the section in front of what stands at `toIndex` now; `count()` is the end. Emits nothing.
    void moveSection(int section, int toIndex);
    virtual void moveCell(int index, int toIndex);

    // Section -1 shows none. A click never changes it.
    void setSortIndicator(int section, bool ascending = true);
    void setSortIndicator(int section, Qt::SortOrder order);
    int sortIndicatorSection() const;
    Qt::SortOrder sortIndicatorOrder() const;

public slots:
    // Scrolls the sections. While all of them fit into the header, the offset stays 0.
    virtual void setOffset(int position);

signals:
    void clicked(int section);
    void pressed(int section);
    void released(int section);
    void sizeChange(int section, int oldSize, int newSize);
    // `toIndex` is counted as in moveSection.
    void indexChange(int section, int fromIndex, int toIndex);
    void sectionClicked(int index);
    void moved(int fromIndex, int toIndex);
    void sectionHandleDoubleClicked(int section);

protected:
    virtual void paintSection(QPainter* painter, int index, const QRect& rect);
    virtual void paintSectionLabel(QPainter* painter, int index, const QRect& rect);

    // Arrows move the focus mark, with Control they resize its section and with Alt move it; Space clicks.
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    friend class gui::HeaderSections;
    friend class Gq_ListViewPrivate;

    static constexpr int kAllSections = -1;
    static constexpr int kNoStretch = -2;

    bool exists(int section) const { return section >= 0 && section < count(); }
    int length() const;
    int sectionSizeHint(int section) const;
    void reset(int sections);
    void createSections(Qt::Orientation orientation);
    void sectionsChanged();
    void userResized(int section, int oldSize);
    void stretch(int lengthChange);
    void stretchToFill(int section);
    void resizeAndTell(int section, int size);
    void stepFocus(int step, Qt::KeyboardModifiers modifiers);

    gui::HeaderSections* sections_ = nullptr;
    bool tracking_ = false;
    bool clickableByDefault_ = true;
    bool resizableByDefault_ = true;
    int stretching_ = kNoStretch;
    int sortSection_ = -1;
    Qt::SortOrder sortOrder_ = Qt::AscendingOrder;
    int focusIndex_ = 0;
    int pressedByKey_ = -1;
};
