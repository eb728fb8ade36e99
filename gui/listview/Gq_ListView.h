#pragma once

#include <QAbstractScrollArea>
#include <memory>

#include "gui/listview/Gq_Header.h"
#include "gui/listview/Gq_ListViewItem.h"

class QDrag;

// Shows a Gq_IAbstractTreeModel as a tree with columns, which the user opens, sorts, selects, searches by
// typing, renames in place and drags from and onto.
//
// *Contents* coordinates count from the corner of the first row; the scroll bars' values, in pixels, are the
// viewport's place in them. Points in signals are global. Columns are the header's sections; setters ignore
// one that doesn't exist. A slot may clear, rebind or delete the view.
class DORVEL_API Gq_ListView : public QAbstractScrollArea {
    Q_OBJECT
    Q_PROPERTY(int columns READ columns)
    Q_PROPERTY(bool multiSelection READ isMultiSelection WRITE setMultiSelection DESIGNABLE false)
    Q_PROPERTY(SelectionMode selectionMode READ selectionMode WRITE setSelectionMode)
    Q_PROPERTY(int childCount READ childCount)
    Q_PROPERTY(bool allColumnsShowFocus READ allColumnsShowFocus WRITE setAllColumnsShowFocus)
    Q_PROPERTY(bool showSortIndicator READ showSortIndicator WRITE setShowSortIndicator)
    Q_PROPERTY(int itemMargin READ itemMargin WRITE setItemMargin)
    Q_PROPERTY(bool rootIsDecorated READ rootIsDecorated WRITE setRootIsDecorated)
    Q_PROPERTY(bool showToolTips READ showToolTips WRITE setShowToolTips)
    Q_PROPERTY(ResizeMode resizeMode READ resizeMode WRITE setResizeMode)
    Q_PROPERTY(int treeStepSize READ treeStepSize WRITE setTreeStepSize)
    Q_PROPERTY(RenameAction defaultRenameAction READ defaultRenameAction WRITE setDefaultRenameAction)

public:
    // In Multi every click toggles; Extended needs Shift or Control to select more than one item.
    enum SelectionMode { Single, Multi, Extended, NoSelection };
    Q_ENUM(SelectionMode)
    // Which columns stretch to the view's width.
    enum ResizeMode { NoColumn, AllColumns, LastColumn };
    Q_ENUM(ResizeMode)
    enum RenameAction { Accept, Reject };
    Q_ENUM(RenameAction)
    // A Maximum column grows with its widest cell.
    enum WidthMode { Manual, Maximum };
    enum ComparisonFlag { CaseSensitive = 1, BeginsWith = 2, EndsWith = 4, Contains = 8, ExactMatch = 16 };

    explicit Gq_ListView(QWidget* parent = nullptr, const char* name = nullptr, Qt::WindowFlags flags = {});
    // Asks the model nothing, so that may be gone already.
    ~Gq_ListView() override;

    // Makes the items and columns anew; null unbinds. The model stays the caller's and must live while it
    // is bound. Binding the bound model does nothing: to show a changed shape, bind null first.
    // The model is sorted by column 0 unless setSorting says otherwise before the rows are first needed.
    virtual void setModel(Gq_IAbstractTreeModel* model);
    Gq_IAbstractTreeModel* model() const;

    // Answers the new column. A negative width makes it a Maximum column.
    virtual int addColumn(const QIcon& icon, const QString& label, int width = -1);
    virtual int addColumn(const QString& label, int width = -1);
    // The later labels move up; the model's columns don't. Without a column left the view is cleared.
    virtual void removeColumn(int column);
    int columns() const;
    virtual void setColumnText(int column, const QIcon& icon, const QString& label);
    virtual void setColumnText(int column, const QString& label);
    QString columnText(int column) const;
    virtual void setColumnWidth(int column, int width);
    int columnWidth(int column) const;
    void hideColumn(int column);
    virtual void setColumnWidthMode(int column, WidthMode mode);
    WidthMode columnWidthMode(int column) const;
    // Only repaints: a column is aligned as the model says of its cell in row 0.
    virtual void setColumnAlignment(int column, int align);
    int columnAlignment(int column) const;
    virtual void setResizeMode(ResizeMode mode);
    ResizeMode resizeMode() const;
    Gq_Header* header() const;

    // These call the functions of the same names of the invisible root item. They don't change the tree,
    // which is the model's.
    virtual void insertItem(Gq_ListViewItem* item);
    virtual void takeItem(Gq_ListViewItem* item);
    virtual void removeItem(Gq_ListViewItem* item);

    Gq_ListViewItem* firstChild() const;
    // The item of the last row, whether that is shown or not.
    Gq_ListViewItem* lastItem() const;
    // The number of top-level items.
    int childCount() const;
    // Looks at all rows from the current one, wrapping once. Of the ComparisonFlags an exact match wins,
    // then one at the beginning, at the end, anywhere.
    Gq_ListViewItem* findItem(const QString& text, int column, int flags = ExactMatch | CaseSensitive) const;

    // These two use viewport coordinates. The rectangle is invalid for an item that is out of sight.
    Gq_ListViewItem* itemAt(const QPoint& position) const;
    QRect itemRect(const Gq_ListViewItem* item) const;
    // The top of the item in contents coordinates.
    int itemPos(const Gq_ListViewItem* item) const;
    virtual void setOpen(Gq_ListViewItem* item, bool open);
    bool isOpen(const Gq_ListViewItem* item) const;
    // Opens the item's ancestors and scrolls to it.
    void ensureItemVisible(const Gq_ListViewItem* item);
    void repaintItem(const Gq_ListViewItem* item) const;

    virtual void setTreeStepSize(int pixels);
    int treeStepSize() const;
    virtual void setItemMargin(int pixels);
    int itemMargin() const;
    // Whether top-level items have branches and can be opened with one click.
    virtual void setRootIsDecorated(bool decorated);
    bool rootIsDecorated() const;
    virtual void setAllColumnsShowFocus(bool all);
    bool allColumnsShowFocus() const;
    // Kept for the program; the view itself shows no tips.
    virtual void setShowToolTips(bool show);
    bool showToolTips() const;

    void setSelectionMode(SelectionMode mode);
    SelectionMode selectionMode() const;
    virtual void setMultiSelection(bool multi);
    bool isMultiSelection() const;
    virtual void clearSelection();
    // In Single mode the item also becomes current.
    virtual void setSelected(Gq_ListViewItem* item, bool select);
    bool isSelected(const Gq_ListViewItem* item) const;
    // Null in every mode but Single.
    Gq_ListViewItem* selectedItem() const;
    // Ignores null and disabled items. In Single mode the selection follows.
    virtual void setCurrentItem(Gq_ListViewItem* item);
    Gq_ListViewItem* currentItem() const;
    // Where a range that is selected with Shift begins.
    void setSelectionAnchor(Gq_ListViewItem* item);

    // Column -1 stops all sorting, also by the header; sortColumn() then answers 16383.
    virtual void setSorting(int column, bool ascending = true);
    // Sorts again, after the model's values have changed.
    virtual void sort();
    void setSortColumn(int column);
    int sortColumn() const;
    void setSortOrder(Qt::SortOrder order);
    Qt::SortOrder sortOrder() const;
    virtual void setShowSortIndicator(bool show);
    bool showSortIndicator() const;

    // How a rename ends that the user leaves without Return or Escape.
    virtual void setDefaultRenameAction(RenameAction action);
    RenameAction defaultRenameAction() const;
    bool isRenaming() const;

    QSize sizeHint() const override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    bool eventFilter(QObject* watched, QEvent* event) override;

public slots:
    // Deletes all items and deselects them in the model, which stays bound. Emits nothing.
    virtual void clear();
    virtual void invertSelection();
    virtual void selectAll(bool select);
    // Lays out and repaints from the event loop.
    void triggerUpdate();
    virtual void setContentsPos(int x, int y);
    // Makes the column as wide as its label and all its cells need.
    void adjustColumn(int column);

signals:
    void selectionChanged();
    // Emitted in Single mode only.
    void selectionChanged(Gq_ListViewItem* item);
    void currentChanged(Gq_ListViewItem* item);
    // Beside the items, the mouse's signals carry null and column -1.
    void clicked(Gq_ListViewItem* item);
    void clicked(Gq_ListViewItem* item, const QPoint& point, int column);
    void pressed(Gq_ListViewItem* item);
    void pressed(Gq_ListViewItem* item, const QPoint& point, int column);
    void doubleClicked(Gq_ListViewItem* item);
    void doubleClicked(Gq_ListViewItem* item, const QPoint& point, int column);
    void returnPressed(Gq_ListViewItem* item);
    void spacePressed(Gq_ListViewItem* item);
    void rightButtonClicked(Gq_ListViewItem* item, const QPoint& point, int column);
    void rightButtonPressed(Gq_ListViewItem* item, const QPoint& point, int column);
    void mouseButtonPressed(int button, Gq_ListViewItem* item, const QPoint& point, int column);
    void mouseButtonClicked(int button, Gq_ListViewItem* item, const QPoint& point, int column);
    // While nothing is connected to it, the event goes to the parent widget.
    void contextMenuRequested(Gq_ListViewItem* item, const QPoint& point, int column);
    // The mouse pointer has come to an item, or to a place beside all items.
    void onItem(Gq_ListViewItem* item);
    void onViewport();
    void expanded(Gq_ListViewItem* item);
    void collapsed(Gq_ListViewItem* item);
    // Emitted for a drop that no item took, if setAcceptDrops(true) has been called.
    void dropped(QDropEvent* event);
    void itemRenamed(Gq_ListViewItem* item, int column, const QString& text);
    void itemRenamed(Gq_ListViewItem* item, int column);

protected slots:
    void updateContents();
    // Carries a selection by mouse on to where the pointer was last seen.
    void doAutoScroll();

protected:
    // What to drag when the user pulls at a selected item that has dragEnabled; none by default.
    virtual QDrag* dragObject();
    virtual void startDrag();

    // Paints the part (cx, cy, cw, ch) of the contents; the painter's origin is their point (ox, oy).
    virtual void drawContentsOffset(QPainter* painter, int ox, int oy, int cx, int cy, int cw, int ch);
    // Paints the ground of cells and branches, and all beside them; `rect` is in the painter's coordinates.
    virtual void paintEmptyArea(QPainter* painter, const QRect& rect);

    // These get their positions in contents coordinates.
    virtual void contentsMousePressEvent(QMouseEvent* event);
    virtual void contentsMouseReleaseEvent(QMouseEvent* event);
    virtual void contentsMouseDoubleClickEvent(QMouseEvent* event);
    virtual void contentsMouseMoveEvent(QMouseEvent* event);
    virtual void contentsDragEnterEvent(QDragEnterEvent* event);
    virtual void contentsDragMoveEvent(QDragMoveEvent* event);
    virtual void contentsDragLeaveEvent(QDragLeaveEvent* event);
    virtual void contentsDropEvent(QDropEvent* event);
    virtual void contentsContextMenuEvent(QContextMenuEvent* event);

    virtual void viewportResizeEvent(QResizeEvent* event);
    virtual void styleChange();
    virtual void windowActivationChange(bool wasActive);

    bool event(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    friend class Gq_ListViewItem;
    friend class Gq_ListViewPrivate;

    const std::unique_ptr<Gq_ListViewPrivate> d_;
};
