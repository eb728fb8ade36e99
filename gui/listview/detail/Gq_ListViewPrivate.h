#pragma once

#include <QPointer>
#include <QStyleOptionViewItem>
#include <QTimer>
#include <optional>
#include <vector>

#include "gui/listview/Gq_ListView.h"
#include "gui/listview/detail/KeyboardSearch.h"
#include "gui/listview/detail/RowLayout.h"
#include "gui/listview/detail/TreeShape.h"

namespace gui {

// Points to an item as a QPointer does to an object: it turns null when the view is cleared, and follows
// when another item takes over the row. All that outlives a signal or a hook holds its items so.
class ItemHandle {
public:
    ItemHandle(Gq_ListViewItem* item = nullptr);
    operator Gq_ListViewItem*() const { return shared_ ? *shared_ : nullptr; }
    Gq_ListViewItem* operator->() const { return *shared_; }

private:
    std::shared_ptr<Gq_ListViewItem*> shared_;
};

// Heights of rows are even, so that the dots of the branch lines run on from row to row.
constexpr int madeEven(int height) { return height + (height & 1); }

}  // namespace gui

// What a Gq_ListView and its items share. Each group of functions has a source file of its own.
class Gq_ListViewPrivate {
public:
    using Item = Gq_ListViewItem;
    using ItemHandle = gui::ItemHandle;

    static constexpr int kUnsorted = 16383;

    struct SortKey {
        int column = kUnsorted;
        bool ascending = true;
        bool operator==(const SortKey&) const = default;
    };

    // Made before a signal or a hook, it tells afterwards whether the view or its items have gone; if so,
    // the caller returns without touching anything.
    class Watch {
    public:
        explicit Watch(const Gq_ListViewPrivate& tree) : root_(tree.root_.get()) {}
        bool itemsGone() const { return !root_; }

    private:
        ItemHandle root_;
    };

    explicit Gq_ListViewPrivate(Gq_ListView& view);
    ~Gq_ListViewPrivate();

    // ListViewItems.cpp: the table of rows, who owns them, and their order.
    static std::shared_ptr<Item*> handleOf(Item* item);
    Item* root() const { return root_.get(); }
    // Null for what is no row; the root for TreeShape::kRoot.
    Item* item(int row) const;
    int rowCount() const { return shape.rowCount(); }
    // The row of an item in this view's tree; negative for the root, a stray and all others.
    int rowOf(const Item* item) const;
    // Whether the keyboard can get to the row: it is visible, enabled and has a height.
    bool isReachable(int row) const;
    // The first such item after `row` in the direction of `step`.
    Item* nearestReachable(int row, int step) const;
    void bind(Gq_IAbstractTreeModel* newModel);
    void deleteItems();
    // Takes the item into the row, in place of the one there; without such a row it is only owned.
    void adopt(Item* item, int row);
    void release(Item* item);
    void enforceSortOrder() const;
    void sortModel(SortKey key);

    // ListViewGeometry.cpp
    const gui::RowLayout& layout();
    void invalidateLayout();
    void reconfigureItems();
    void updateGeometries();
    void widthChanged(const Item* item, int column);
    int widthOfColumn(int column);
    int indentation(const Item* item) const;
    int contentsLeft(const Item* item) const;
    Item* itemAtY(int contentsY);
    // In contents coordinates; invalid for an item that isn't shown.
    QRect rowRect(const Item* item);
    QRect focusCell(const Item* item);

    // ListViewPainting.cpp
    void paint(QPainter& painter, QPoint origin, const QRect& area);
    void paintBranches(const Item* parent, QPainter& painter, const QPalette& colors, QSize strip,
                       int firstChildTop);

    // ListViewSelection.cpp
    // These change the model without a signal, and tell whether there was anything to change.
    bool selectQuietly(Item* item, bool select);
    bool selectOnly(const Item* item);
    bool selectRange(const Item* from, const Item* to, bool deselectOthers);
    std::vector<ItemHandle> itemsBetween(const Item* from, const Item* to);
    void announceSelection();

    // ListViewKeyboard.cpp
    void keyPress(QKeyEvent& event);

    // ListViewMouse.cpp
    void mousePress(const QMouseEvent& event);
    void mouseRelease(const QMouseEvent& event);
    void mouseDoubleClick(const QMouseEvent& event);
    void mouseMove(const QMouseEvent& event);
    void selectUpToPointer();
    void requestContextMenu(const QContextMenuEvent& event);

    // ListViewDrops.cpp
    void dragEnter(QDragEnterEvent& event);
    void dragMove(QDragMoveEvent& event);
    void dragLeave();
    void drop(QDropEvent& event);

    // ListViewRenaming.cpp
    void startRename(Item* item, int column);
    void endRename(Gq_ListView::RenameAction action);
    void endRename() { endRename(renameAction); }
    void closeEditor();
    void placeEditor();
    bool filterEditorEvent(QEvent& event);

    Gq_ListView& view;
    Gq_Header* const header;
    Gq_IAbstractTreeModel* model = nullptr;
    gui::TreeShape shape;
    std::vector<Gq_ListView::WidthMode> widthModes;
    QStyleOptionViewItem options;
    QPixmap sharedPixmap;

    Gq_ListView::SelectionMode selectionMode = Gq_ListView::Single;
    Gq_ListView::ResizeMode resizeMode = Gq_ListView::NoColumn;
    Gq_ListView::RenameAction renameAction = Gq_ListView::Reject;
    int treeStep = 20;
    int itemMargin = 1;
    int fontHeight = 0;
    bool rootIsDecorated = true;
    bool allColumnsShowFocus = false;
    bool showSortIndicator = false;
    bool showToolTips = true;

    SortKey wantedOrder{.column = 0};
    SortKey modelOrder;
    // While the items are made, deleted, laid out or painted their rows must stay as they are.
    bool orderFrozen = false;

    ItemHandle current;
    ItemHandle anchor;
    bool inMenu = false;

    struct Mouse {
        ItemHandle pressed;
        ItemHandle highlighted;
        QPoint pressPosition;  // contents
        QPoint lastPosition;   // viewport
        std::optional<QPoint> activation;
        int renameColumn = 0;
        bool buttonDown = false;
        bool selectOnPress = true;
        bool pressedWasSelected = false;
        bool pressedOnEmptyArea = false;
        bool pressedWithControl = false;
        bool ignoreDoubleClick = false;
        bool mayRename = true;
        bool justGotFocus = false;
    } mouse;

    struct Rename {
        ItemHandle item;
        QPointer<QWidget> editor;
        int column = 0;
        // The model may show a box while it takes the value; the editor's loss of focus then ends nothing.
        bool isCommitting = false;
    } rename;

    QTimer updateTimer;
    QTimer makeVisibleTimer;
    QTimer renameTimer;
    QTimer autoScrollTimer;
    QTimer autoOpenTimer;

private:
    // What a key asks for beside what it has done itself.
    struct KeyOutcome {
        ItemHandle target{};
        bool selectsCurrent = false;
        bool isSingleStep = false;
        bool ignoresModifiers = false;
    };

    void createRoot();
    void resetColumns();
    std::vector<Gq::QModelIndex> readShape(int rows);
    void followSort(const std::vector<Gq::QModelIndex>& indexes);
    std::unique_ptr<Item>& slot(int row) { return row == gui::TreeShape::kRoot ? root_ : rows_[row]; }
    static void handOver(Item& from, Item& to);

    int cellWidth(const Item* item, int column) const;

    QPalette paintingColors() const;
    void paintLine(QPainter& painter, int line, const QRect& area, QPoint origin, const QPalette& colors);
    void paintIndentation(QPainter& painter, int row, const QRect& cell, const QPalette& colors);
    int childrenTop(int row) const;
    bool hasShownSiblingBelow(int row) const;

    KeyOutcome interpretKey(QKeyEvent& event);
    KeyOutcome pressSpace();
    KeyOutcome pressReturn(QKeyEvent& event);
    KeyOutcome openByKey(bool open);
    KeyOutcome pressLeft();
    KeyOutcome pressRight();
    KeyOutcome typeText(QKeyEvent& event);
    Item* pageTarget(int direction);
    QString searchTextOf(int row) const;
    void moveByKey(const KeyOutcome& outcome, Qt::KeyboardModifiers modifiers);
    void selectAfterMove(Item* old, Item* target, Item* oldAnchor, Qt::KeyboardModifiers modifiers);

    int columnUnder(const Item* item, int contentsX) const;
    bool hitsExpander(const Item* item, const QMouseEvent& event) const;
    bool isInIndentation(const Item* item, int contentsX) const;
    void toggleByExpander(ItemHandle item);
    void selectByPress(ItemHandle item, const QMouseEvent& event);
    void extendByPress(Item* item, const Item* oldCurrent, Qt::KeyboardModifiers modifiers);
    void announcePress(ItemHandle item, const QMouseEvent& event);
    void announceClick(ItemHandle item, const QMouseEvent& event);
    bool pressedMayBeDragged() const;
    void pullPressedItem(const QMouseEvent& event);

    void hover(ItemHandle item);
    bool takesDrop(const Item* item, const QDropEvent& event) const;
    void restoreCurrentAfterDrag();

    QRect editorRect();

    std::unique_ptr<Item> root_;
    std::vector<std::unique_ptr<Item>> rows_;
    std::vector<std::unique_ptr<Item>> rowless_;
    gui::RowLayout layout_;
    bool layoutIsStale_ = true;
    gui::KeyboardSearch search_;
    std::optional<ItemHandle> currentBeforeDrag_;  // while something is dragged over the view
};
