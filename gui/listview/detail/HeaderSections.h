#pragma once

#include <QAbstractTableModel>
#include <QHeaderView>
#include <QIcon>
#include <vector>

class Gq_Header;

namespace gui {

struct HeaderSection {
    QString label;  // null: the section shows its number
    QIcon icon;
    bool clickable = true;
    bool resizable = true;
};

// The sections of a Gq_Header in the form in which a QHeaderView reads them.
class HeaderLabels : public QAbstractTableModel {
public:
    HeaderLabels(Qt::Orientation orientation, QObject* parent);

    int count() const { return static_cast<int>(sections_.size()); }
    HeaderSection& operator[](int section) { return sections_[section]; }
    const std::vector<HeaderSection>& all() const { return sections_; }
    void append(const HeaderSection& section);
    void remove(int section);
    void announceChange(int section) { emit headerDataChanged(orientation_, section, section); }

    int rowCount(const QModelIndex& parent) const override;
    int columnCount(const QModelIndex& parent) const override;
    QVariant data(const QModelIndex&, int) const override { return {}; }
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    const Qt::Orientation orientation_;
    std::vector<HeaderSection> sections_;
};

// Fills a Gq_Header. Qt keeps sizes and order and follows the mouse; this class tells what the user did
// in the terms of the Gq_Header's signals, and has it paint.
class HeaderSections : public QHeaderView {
public:
    HeaderSections(Qt::Orientation orientation, Gq_Header& header);

    HeaderLabels& labels() const { return *labels_; }
    QStyleOptionHeaderV2 optionFor(int section, const QRect& rect) const;

protected:
    void paintSection(QPainter* painter, const QRect& rect, int section) const override;
    void initStyleOptionForIndex(QStyleOptionHeader* option, int section) const override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    // What has happened since the button went down. Sections that took no part are -1.
    struct Gesture {
        int pressed = -1;
        int resized = -1;
        int sizeAtPress = 0;
        int movedFrom = -1;
        int movedTo = -1;
    };

    bool isClickable(int section) const;
    void announceRelease(const Gesture& gesture, const QPoint& position);

    Gq_Header& header_;
    HeaderLabels* const labels_;
    Gesture gesture_;
};

}  // namespace gui
