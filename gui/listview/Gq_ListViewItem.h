#pragma once

#include <QPixmap>
#include <QString>
#include <memory>

#include "gui/listview/Gq_IAbstractTreeModel.h"

class Gq_ListView;
class Gq_ListViewPrivate;
class QDropEvent;
class QFontMetrics;
class QMimeData;
class QPainter;
class QPalette;

// One row of a Gq_ListView. Shape, texts and selection are the model's; the item keeps what only the view
// knows: height, open, visible, enabled, drag and drop.
//
// The view makes an item for every row of its model and owns all items, also those made by hand. To get a
// subclass into the view, construct it with the index of a row: it takes over that row's children and
// state, and the row's former item is deleted. An item that is deleted gives way to a plain one. An item
// without an index is never shown, and all its queries answer empty.
class DORVEL_API Gq_ListViewItem {
public:
    static constexpr int RTTI = 1;

    Gq_ListViewItem(Gq_ListView* parent, const Gq::QModelIndex& index);
    Gq_ListViewItem(Gq_ListViewItem* parent, const Gq::QModelIndex& index);
    // These make an item without an index. `after` is ignored, since the order is the model's; the labels go
    // to setText.
    explicit Gq_ListViewItem(Gq_ListView* parent, Gq_ListViewItem* after = nullptr);
    explicit Gq_ListViewItem(Gq_ListViewItem* parent, Gq_ListViewItem* after = nullptr);
    Gq_ListViewItem(Gq_ListView* parent, const QString& label1, const QString& label2 = {},
                    const QString& label3 = {}, const QString& label4 = {}, const QString& label5 = {},
                    const QString& label6 = {}, const QString& label7 = {}, const QString& label8 = {});
    Gq_ListViewItem(Gq_ListViewItem* parent, const QString& label1, const QString& label2 = {},
                    const QString& label3 = {}, const QString& label4 = {}, const QString& label5 = {},
                    const QString& label6 = {}, const QString& label7 = {}, const QString& label8 = {});
    Gq_ListViewItem(Gq_ListView* parent, Gq_ListViewItem* after, const QString& label1,
                    const QString& label2 = {}, const QString& label3 = {}, const QString& label4 = {},
                    const QString& label5 = {}, const QString& label6 = {}, const QString& label7 = {},
                    const QString& label8 = {});
    Gq_ListViewItem(Gq_ListViewItem* parent, Gq_ListViewItem* after, const QString& label1,
                    const QString& label2 = {}, const QString& label3 = {}, const QString& label4 = {},
                    const QString& label5 = {}, const QString& label6 = {}, const QString& label7 = {},
                    const QString& label8 = {});
    Gq_ListViewItem(const Gq_ListViewItem&) = delete;
    Gq_ListViewItem& operator=(const Gq_ListViewItem&) = delete;
    virtual ~Gq_ListViewItem();

    virtual int rtti() const { return RTTI; }

    virtual void setListView(Gq_ListView* view) { listView_ = view; }
    Gq_ListView* listView() const { return listView_; }
    virtual void setModel(Gq_IAbstractTreeModel* model) { model_ = model; }
    Gq_IAbstractTreeModel* model() const { return model_; }
    // Takes the place of the item of that row. Nothing happens without a model.
    virtual void setIndex(Gq::QModelIndex index);
    // Its row changes when the model is sorted.
    Gq::QModelIndex index() const { return index_; }

    // The view's invisible root for a top-level item; null for that root.
    Gq_ListViewItem* parent() const;
    // Carries out a sort that is due before it answers.
    Gq_ListViewItem* firstChild() const;
    Gq_ListViewItem* nextSibling() const;
    int childCount() const;
    // 0 at the top level.
    int depth() const;
    // The nearest row that is visible, enabled and has a height; also one inside a closed item.
    Gq_ListViewItem* itemAbove() const;
    Gq_ListViewItem* itemBelow() const;

    // The shape of the tree is the model's: these end a rename and ask for a new layout, or do nothing.
    virtual void insertItem(Gq_ListViewItem* newChild);
    virtual void takeItem(Gq_ListViewItem*) {}
    virtual void removeItem(Gq_ListViewItem* item) { takeItem(item); }
    void moveItem(Gq_ListViewItem* after);

    virtual QString text(int column);
    // Writes the text into the model's edit role.
    virtual void setText(int column, const QString& text);
    // Writes what the open rename editor holds into the model.
    virtual void setText(int column);
    // Null unless the decoration is a QPixmap. The next call of any item in the view overwrites it.
    virtual const QPixmap* pixmap(int column) const;
    virtual void setPixmap(int column, const QPixmap& pixmap);

    virtual QString key(int column, bool ascending);
    // -1, 0 or 1, by the model's `equal` and `lessThan`; the direction plays no part.
    virtual int compare(Gq_ListViewItem* other, int column, bool ascending) const;
    // Every sort orders the whole model. This one is left out when the model has been sorted so already.
    virtual void sortChildItems(int column, bool ascending);
    // Sorts again as the view wants it.
    virtual void sort();
    // Carries out a sort that is due.
    void enforceSortOrderBackToRoot();

    // A disabled item stays as it is. A change emits the view's expanded or collapsed.
    virtual void setOpen(bool open);
    bool isOpen() const { return state_.open; }
    // Has no effect: an item is expandable when it has children.
    virtual void setExpandable(bool) {}
    bool isExpandable() const { return childCount() > 0; }
    // Shows or hides the item and all its descendants. Below an invisible parent nothing can be made visible.
    void setVisible(bool visible);
    bool isVisible() const { return state_.visible; }
    virtual void setEnabled(bool enabled);
    bool isEnabled() const { return state_.enabled; }

    // Changes the model only; Gq_ListView::setSelected also repaints and emits.
    virtual void setSelected(bool select);
    bool isSelected() const;
    virtual void setSelectable(bool enable);
    bool isSelectable() const;

    virtual void setRenameEnabled(int column, bool enable);
    bool renameEnabled(int column) const;
    // Makes the item current and opens the delegate's editor over the cell.
    virtual void startRename(int column);

    virtual void setDragEnabled(bool allow) { state_.dragEnabled = allow; }
    bool dragEnabled() const { return state_.dragEnabled; }
    virtual void setDropEnabled(bool allow) { state_.dropEnabled = allow; }
    bool dropEnabled() const { return state_.dropEnabled; }
    virtual bool acceptDrop(const QMimeData*) const { return false; }

    // Works out the height; called before it is first needed and after the view's font has changed.
    virtual void setup();
    // 0 while invisible.
    int height() const;
    // The height of the item together with all descendants that are shown below it.
    int totalHeight() const;
    virtual void invalidateHeight();
    virtual void setMultiLinesEnabled(bool enable);
    bool multiLinesEnabled() const { return state_.multiLines; }
    // The width that the cell needs, without indentation.
    virtual int width(const QFontMetrics& metrics, const Gq_ListView* view, int column) const;
    // Lets the column, or all (-1), grow if its width mode is Maximum.
    void widthChanged(int column = -1) const;
    // The item's top in contents coordinates; that of the nearest shown ancestor for an item that isn't
    // shown.
    int itemPos() const;

    void repaint() const;
    // The painter's origin is the cell's corner.
    virtual void paintCell(QPainter* painter, const QPalette& colors, int column, int width, int align);
    // Draws the lines to the item's children into the strip (0, 0, w, h). `y` is the top of the first child,
    // 0 or less.
    virtual void paintBranches(QPainter* painter, const QPalette& colors, int w, int y, int h);
    // Called for the current item of a view that has the focus; draws nothing.
    virtual void paintFocus(QPainter*, const QPalette&, const QRect&) {}

    // Makes the view ignore the next double click.
    void ignoreDoubleClick();

protected:
    virtual void enforceSortOrder();
    virtual void setHeight(int height);

    // Called when the user presses the mouse on the item, or Space while it is current.
    virtual void activate() {}
    // To be called by `activate`, to learn what has activated the item. False stands for Space. For the mouse
    // the answer is true, and `position` is counted from the corner of the item's contents in column 0.
    bool activatedPos(QPoint& position) const;

    // Called for a drop that acceptDrop() has accepted.
    virtual void dropped(QDropEvent*) {}
    virtual void dragEntered() {}
    virtual void dragLeft() {}

    // These end a rename: the first writes the new text, the second drops it.
    virtual void okRename(int column);
    virtual void cancelRename(int column);

private:
    friend class Gq_ListViewPrivate;
    friend class Gq_ListViewItemIterator;

    // What passes to the item that takes this one's row.
    struct State {
        bool visible = true;
        bool enabled = true;
        bool open = false;
        bool multiLines = false;
        bool dragEnabled = false;
        bool dropEnabled = false;
    };
    static constexpr int kNoRow = -2;

    Gq_ListViewItem() = default;
    void bind(Gq_ListView* view, Gq_ListViewItem* parent, const Gq::QModelIndex& index);
    void setLabels(std::initializer_list<QString> labels);
    // Null unless the item is the root or a row of its list view.
    Gq_ListViewPrivate* tree() const;
    bool hasNode() const { return model_ && index_.isValid(); }
    Gq::QModelIndex cell(int column) const;
    QString displayText(int column) const;
    void textChanged(int column, const QString& oldText, const QString& newText);

    Gq_IAbstractTreeModel* model_ = nullptr;
    Gq_ListView* listView_ = nullptr;
    Gq::QModelIndex index_;
    Gq_ListViewPrivate* owner_ = nullptr;
    std::shared_ptr<Gq_ListViewItem*> handle_;  // see gui::ItemHandle
    int row_ = kNoRow;                          // in the owner's table
    int ownHeight_ = 0;
    bool configured_ = false;
    State state_;
};
