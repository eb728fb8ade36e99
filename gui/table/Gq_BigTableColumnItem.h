#pragma once

#include <QColor>
#include <QPoint>
#include <QRect>
#include <QStringList>
#include <optional>

#include "platform/Export.h"

class Gq_BigTable;
class QComboBox;
class QPainter;
class QPalette;
class QWidget;

// Paints, measures and edits all cells of one column of a Gq_BigTable, through the table's hooks. It must be
// made for the table that it is given to.
class DORVEL_API Gq_BigTableColumnItem {
public:
    explicit Gq_BigTableColumnItem(Gq_BigTable* table) : table_(table) {}
    Gq_BigTableColumnItem(const Gq_BigTableColumnItem&) = delete;
    Gq_BigTableColumnItem& operator=(const Gq_BigTableColumnItem&) = delete;
    virtual ~Gq_BigTableColumnItem() = default;

    Gq_BigTable* getTable() const { return table_; }

    // Where, in contents coordinates, the click was that opens the next editor; (-1, -1) for none.
    QPoint getSingleClickActivationPoint() const { return activationPoint_; }
    void setSingleClickActivationPoint(const QPoint& point) { activationPoint_ = point; }

    // A valid colour fills the cells that are read-only by their row, column or isCellReadOnly.
    virtual void setReadOnlyBackgroundColor(const QColor& color) { readOnlyColor_ = color; }
    QColor getReadOnlyBackgroundColor() const { return readOnlyColor_; }

    // How QPainter::drawText places the text: at first to the left, and centred vertically.
    virtual void setDrawTextFlags(int flags) { textFlags_ = flags; }
    int getDrawTextFlags() const { return textFlags_; }
    virtual int getDrawTextFlagsForRow(int) const { return textFlags_; }

    // The painter's origin is the corner of the cell, which is `cr` in contents coordinates.
    virtual void paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected,
                           const QPalette& cg) = 0;
    // The table takes the editor over; null refuses the edit.
    virtual QWidget* createEditor(int row, int col, bool initFromCell) const = 0;
    // Writes what the editor holds into the cell.
    virtual void setContentFromWidget(int row, int col, QWidget* editor) = 0;
    virtual QSize sizeHint(int row, int col) const = 0;

protected:
    // Answers `cg`, with the read-only colour as its base where that applies.
    QPalette colorsOfCell(int row, int col, const QPalette& cg) const;
    // The activation point, from the cell's corner, if there is one; then there is none any more.
    std::optional<QPoint> takeActivationPoint(int row, int col) const;

private:
    Gq_BigTable* const table_;
    QColor readOnlyColor_;
    mutable QPoint activationPoint_{-1, -1};
    int textFlags_ = Qt::AlignLeft | Qt::AlignVCenter;
};

// A text behind an optional pixmap, edited in a line edit. Every column has one until it gets another item.
class DORVEL_API Gq_BigTableTextPixmapColumnItem : public Gq_BigTableColumnItem {
public:
    using Gq_BigTableColumnItem::Gq_BigTableColumnItem;

    // What it asks Gq_BigTable::getAuxiliaryData for: a QPixmap, and a QColor to put behind that.
    static QString getPixmapAuxName();
    static QString getPixmapBackgroundColorAuxName();

    void paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected,
                   const QPalette& cg) override;
    QWidget* createEditor(int row, int col, bool initFromCell) const override;
    void setContentFromWidget(int row, int col, QWidget* editor) override;
    QSize sizeHint(int row, int col) const override;
};

// A check box in front of the cell's text. A single click that opens the editor on the box toggles it; the
// state is written when the edit ends.
class DORVEL_API Gq_BigTableCheckColumnItem : public Gq_BigTableColumnItem {
public:
    using Gq_BigTableColumnItem::Gq_BigTableColumnItem;

    // The auxiliary data that it reads and writes: a bool.
    static QString getCheckValueAuxName();

    void paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected,
                   const QPalette& cg) override;
    QWidget* createEditor(int row, int col, bool initFromCell) const override;
    void setContentFromWidget(int row, int col, QWidget* editor) override;
    QSize sizeHint(int row, int col) const override;
};

// A text that is chosen in a combo box. One that isn't editable opens at its first value when the cell's
// text is none of them.
class DORVEL_API Gq_BigTableComboColumnItem : public Gq_BigTableColumnItem {
public:
    // With `isNonCurrentComboBoxDisplay` every cell looks like a combo box, and a single click opens its
    // list.
    Gq_BigTableComboColumnItem(Gq_BigTable* table, const QStringList& values, bool isEditable = false,
                               bool isNonCurrentComboBoxDisplay = false);

    // Auxiliary data that gives one cell other values than the column's: a QStringList.
    static QString getComboBoxValuesAuxName();

    bool isComboBoxEditable() const { return editable_; }
    bool isNonCurrentComboBoxDisplay() const { return looksLikeComboBox_; }

    void paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected,
                   const QPalette& cg) override;
    QWidget* createEditor(int row, int col, bool initFromCell) const override;
    void setContentFromWidget(int row, int col, QWidget* editor) override;
    // Answers the same size for all rows.
    QSize sizeHint(int row, int col) const override;
    // The last step of createEditor; it has the list opened when a click asks for that.
    virtual void prepareComboBox(int row, int col, QComboBox* comboBox) const;

private:
    const QStringList values_;
    const bool editable_;
    const bool looksLikeComboBox_;
};
