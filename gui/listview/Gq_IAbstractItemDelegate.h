#pragma once

#include <QObject>
#include <QStyleOptionViewItem>

#include "gui/listview/Gq_IAbstractTreeModel.h"

// Paints and edits the cells of a tree model for a view. Gq_ItemDelegate is the standard one.
class DORVEL_API Gq_IAbstractItemDelegate : public QObject {
    Q_OBJECT

public:
    QObject* qObject() { return this; }

    virtual void paint(QPainter* painter, const QStyleOptionViewItem& option,
                       const Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) const = 0;
    virtual QSize sizeHint(const QFontMetrics& fontMetrics, const QStyleOptionViewItem& option,
                           const Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) const = 0;

    // A new editor, or null. The caller places it and hands it back to `releaseEditor`.
    virtual QWidget* editor(QWidget* parent, const QStyleOptionViewItem& option,
                            const Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) = 0;
    virtual void releaseEditor(QWidget* editor) = 0;
    virtual void setEditorData(QWidget* editor, const Gq_IAbstractTreeModel* model,
                               const Gq::QModelIndex& index) const = 0;
    virtual void setModelData(QWidget* editor, Gq_IAbstractTreeModel* model,
                              const Gq::QModelIndex& index) const = 0;
    virtual void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                                      const Gq_IAbstractTreeModel* model,
                                      const Gq::QModelIndex& index) const = 0;
    // The list view doesn't call this.
    virtual bool editorEvent(QEvent* event, Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) = 0;

signals:
    // For programs that drive an editor themselves; the list view listens to neither.
    void commitData(QWidget* editor);
    void doneEditing(QWidget* editor);

protected:
    Gq_IAbstractItemDelegate();
    ~Gq_IAbstractItemDelegate() override;

    // `org` shortened to `width` pixels by "...", which stands in front when `align` is to the right.
    virtual QString ellipsisText(const QFontMetrics& fontMetrics, int width, int align,
                                 const QString& org) const = 0;
};
