#pragma once

#include <vector>

#include "gui/dialogs/Gq_Dialog.h"
#include "gui/dialogs/propsheet/Gq_PropItem.h"

class Gq_PropSheetUi;

// The dialog for preferences and properties: pages, each described by a Gq_PropItem and shown one at a time,
// with OK, Cancel, Apply and Help. From the second item on, a tree of their names stands beside them.
class DORVEL_API Gq_PropSheet : public Gq_Dialog {
    Q_OBJECT

public:
    // ItemExpandedAll also opens all that is below the item.
    enum ItemState : int { ItemCollapsed, ItemExpanded, ItemExpandedAll };

    // With `extendedSelection` the user can select several items at once. With `allPages`, OK and Apply go to
    // every page that has been shown, else only to the current one. A sheet that is given a `name` remembers
    // under it which items were selected at OK, and which top ones were open; that holds over addItem's
    // wishes.
    explicit Gq_PropSheet(const QString& caption, QWidget* parent = nullptr, bool extendedSelection = false,
                          bool allPages = false, Gq_Settings* settings = nullptr, const char* name = nullptr,
                          bool modal = true, Qt::WindowFlags flags = {});
    explicit Gq_PropSheet(QWidget* parent = nullptr, bool extendedSelection = false, bool allPages = false,
                          Gq_Settings* settings = nullptr, const char* name = nullptr, bool modal = true,
                          Qt::WindowFlags flags = {});
    ~Gq_PropSheet() override;

    // The sheet takes the item over and answers it. An item whose parent isn't in this sheet is not shown and
    // stays the caller's; one that is in a sheet already is ignored. `select` and `state` take effect at the
    // first show.
    Gq_PropItem* addItem(Gq_PropItem* parent, Gq_PropItem* item, bool select = false,
                         ItemState state = ItemCollapsed);
    Gq_PropItem* addItem(Gq_PropItem* item, bool select = false, ItemState state = ItemCollapsed);
    std::vector<Gq_PropItem*> getRootItems() const;
    // The selected items, in the order of the tree.
    std::vector<Gq_PropItem*> getSelectedItems() const;
    // Selects the item and so shows its page. Without `exclusive`, and in a sheet with extended selection,
    // the other items stay selected.
    void selectPropItem(Gq_PropItem* item, bool exclusive = true);
    Gq_PropItem* getCurrentPropItem() const { return current_; }
    // Answers a blank widget while no item is shown.
    QWidget* getCurrentPropPage() const;
    QTreeWidget* getTreeView() const;
    QPushButton* getApplyButton() const;
    // The item to show for an extended selection: the first of them, or of the tree when there are none.
    virtual Gq_PropItem* getPropItem(const std::vector<Gq_PropItem*>& items) const;

    // The window shows it with the page's title.
    void setCaption(const QString& caption) override;
    virtual void changeCancelToClose();

    // For pages that are asked to validate or apply: whether the user pressed OK, not Apply.
    virtual bool wantsToClose() const { return wantsToClose_; }
    // For pages that are asked to validate or apply: keeps the sheet open although the user pressed OK.
    virtual void dontClose() { staysOpen_ = true; }
    // A page that is asked to validate refuses by setting the reason here, which the user is then shown.
    void setPropPageValidationError(const QString& text) { validationError_ = text; }
    QString getPropPageValidationError() const { return validationError_; }

    // The current page comes first, then the others in the order of the tree. Validating ends at the first
    // that refuses, and then answers false.
    virtual bool validatePropPageChanges();
    virtual bool validatePropItemPageChanges(Gq_PropItem* item) { return item->validatePropPageChanges(); }
    virtual void applyPropPageChanges();
    virtual void applyPropItemPageChanges(Gq_PropItem* item) { item->applyPropPageChanges(); }

    static QString getStandardPreferencesText() { return tr("Preferences"); }
    static QString getStandardPropertiesText() { return tr("Properties"); }
    static QString getStandardObjectPropertiesText() { return tr("Object Properties"); }
    static QString getStandardErrorText() { return tr("Error"); }

    void accept() override;
    void help() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

public slots:
    // What the Apply button does: validates and applies the pages, and leaves the sheet open.
    virtual void apply();

protected:
    void showPropItem(Gq_PropItem* item);
    void polish() override;
    QString getWidgetPlacementKey() const override;

protected slots:
    virtual void itemSelectionChanged();
    virtual void onItemNameChanged(Gq_PropItem* item);
    virtual void onItemTitleChanged(Gq_PropItem* item);
    virtual void onItemSubTitleChanged(Gq_PropItem* item);

private:
    using Items = QList<QPointer<Gq_PropItem>>;

    // Null for an item that isn't in this sheet.
    QTreeWidgetItem* entryOf(const Gq_PropItem* item) const;
    Items itemsInTreeOrder() const;
    Items itemsToAsk() const;
    void select(QTreeWidgetItem* entry, bool exclusive);
    void raisePage(Gq_PropItem& item, QWidget* page);
    void growToFit(const QWidget* page);
    void chainTabOrderInto(const QWidget& page);
    void readTreeState();
    void writeTreeState() const;

    Gq_PropSheetUi* form_;
    QString caption_;
    QString pageTitle_;
    QString validationError_;
    QPointer<Gq_PropItem> current_;
    bool allPages_;
    bool tellsOfSwitches_ = true;
    bool isSwitching_ = false;
    bool wantsToClose_ = false;
    bool staysOpen_ = false;

    // What the first show does to the tree.
    Items toSelect_;
    QList<std::pair<QPointer<Gq_PropItem>, ItemState>> toExpand_;

    QString treeStateKey_;
    QStringList savedExpanded_;
    QStringList savedCollapsed_;
    QStringList savedSelected_;
};
