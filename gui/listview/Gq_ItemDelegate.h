#pragma once

#include "gui/listview/Gq_IAbstractItemDelegate.h"

// The standard delegate: a decoration beside a text, in the font and colours that the model gives the
// cell, edited in a frameless line edit. A decoration is a QPixmap, a QIcon, a QColor (shown as a swatch)
// or a bool (shown as a check box).
class DORVEL_API Gq_ItemDelegate : public Gq_IAbstractItemDelegate {
    Q_OBJECT

public:
    Gq_ItemDelegate() = default;
    ~Gq_ItemDelegate() override = default;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const Gq_IAbstractTreeModel* model,
               const Gq::QModelIndex& index) const override;
    QSize sizeHint(const QFontMetrics& fontMetrics, const QStyleOptionViewItem& option,
                   const Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) const override;

    // Null unless the option has QStyle::State_HasFocus.
    QWidget* editor(QWidget* parent, const QStyleOptionViewItem& option, const Gq_IAbstractTreeModel* model,
                    const Gq::QModelIndex& index) override;
    void releaseEditor(QWidget* editor) override;
    // These two use the edit role, and leave alone what is no QLineEdit.
    void setEditorData(QWidget* editor, const Gq_IAbstractTreeModel* model,
                       const Gq::QModelIndex& index) const override;
    void setModelData(QWidget* editor, Gq_IAbstractTreeModel* model,
                      const Gq::QModelIndex& index) const override;
    void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                              const Gq_IAbstractTreeModel* model,
                              const Gq::QModelIndex& index) const override;
    bool editorEvent(QEvent* event, Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) override;

    // Acts once the delegate is installed as the event filter of a line edit: Return and Enter emit
    // commitData and doneEditing, Escape only the second.
    bool eventFilter(QObject* watched, QEvent* event) override;

protected:
    QString ellipsisText(const QFontMetrics& fontMetrics, int width, int align,
                         const QString& org) const override;

    virtual void drawDisplay(QPainter* painter, const QStyleOptionViewItem& option, const QRect& rect,
                             const QString& text) const;
    virtual void drawDecoration(QPainter* painter, const QStyleOptionViewItem& option, const QRect& rect,
                                const QPixmap& pixmap) const;
    virtual void drawFocus(QPainter* painter, const QStyleOptionViewItem& option, const QRect& rect) const;
    // Tints all of the image but its background, which is the colour that its corners agree on.
    virtual void alphaBlend(QImage& image, QColor& color) const;
    // An empty `decorationSize` in the option asks for an icon's small picture, any other for the large.
    virtual QPixmap decoration(const QStyleOptionViewItem& option, const QVariant& value) const;

    // Takes the sizes of decoration and text and answers their places: within the option's rectangle, or
    // with `hint` in as much room as they want.
    void doLayout(const QStyleOptionViewItem& option, QRect* pixmapRect, QRect* textRect, bool hint) const;
    // Moves `rect` within `boundary`.
    void doAlignment(const QRect& boundary, int alignment, QRect* rect) const;
};
