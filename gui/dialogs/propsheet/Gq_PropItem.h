#pragma once

#include <QPointer>
#include <QWidget>
#include <vector>

#include "platform/Export.h"

class Gq_PropSheet;
class QTreeWidget;
class QTreeWidgetItem;

// One page of a Gq_PropSheet: its name in the tree, its title in the caption and the subtitle above it. The
// page's widget is made when it is first shown, by a creator or by a derived class, and is told what happens
// by Gq_PropSheetEvent.
//
// A creator's slot takes (QWidget* parent, Gq_PropItem* item), makes the widget as a child of `parent`, and
// hands it to the item's setCachedPropPage.
class DORVEL_API Gq_PropItem : public QObject {
    Q_OBJECT

public:
    Gq_PropItem(const QString& name, const QString& title, const QString& subTitle, QObject* creator,
                const char* slot, const char* internalName = nullptr);
    explicit Gq_PropItem(const QString& name, const QString& title = {}, const QString& subTitle = {},
                         const char* internalName = nullptr);
    Gq_PropItem(const QString& name, const QString& title, const QString& subTitle, const QString& helpFile,
                const QString& helpTopic, QObject* creator, const char* slot,
                const char* internalName = nullptr);
    // Deletes the page, if that has no parent.
    ~Gq_PropItem() override;

    virtual QString getInternalName() const { return objectName(); }
    virtual QString getName() const { return name_; }
    virtual QString getTitle() const { return title_; }
    virtual QString getSubTitle() const { return subTitle_; }
    virtual void setInternalName(const char* name) { setObjectName(name); }
    virtual void setName(const QString& name);
    virtual void setTitle(const QString& title);
    // On the page that is being shown a new subtitle replaces the old one, but doesn't appear where there was
    // none until the page is shown again.
    virtual void setSubTitle(const QString& subTitle);

    // The topic that Help shows for this page. When one of them is empty, the page gets a
    // Gq_PropSheetHelpEvent in place of that.
    void setHelpFileNameAndTopic(const QString& file, const QString& topic);
    QString getHelpFileName() const { return helpFile_; }
    QString getHelpTopic() const { return helpTopic_; }

    // Sets who makes the page when it is first needed; see above. `slot` is written with SLOT().
    void setPropPageCreator(QObject* creator, const char* slot);
    // Null and an empty text when there is no creator, or it has been destroyed.
    void getPropPageCreator(QObject*& creator, QString& slot) const;
    virtual QWidget* getCachedPropPage() const { return page_; }
    // Makes `page` the page of this item. The earlier one is not deleted.
    virtual void setCachedPropPage(QWidget* page) { page_ = page; }
    // Answers the page, and first has createPropPage make it if there is none. Null when that fails.
    virtual QWidget* getPropPage(QWidget* parent);
    // Has the creator make the page. A derived class without a creator makes and answers it here.
    virtual QWidget* createPropPage(QWidget* parent);

    // Each sends the page the Gq_PropSheetEvent of its name, if the page has been made.
    // validatePropPageChanges answers false when the page refuses, after it has shown the user that page and
    // its error.
    virtual void showPropPageHelp();
    virtual bool validatePropPageChanges();
    virtual void applyPropPageChanges();
    virtual void activatePropPage();
    virtual void reactivatePropPage();
    virtual void deactivatePropPage();

    // Null until the item is added to a sheet.
    Gq_PropSheet* getPropSheet() const;
    Gq_PropItem* getParentItem() const { return parentItem_; }
    std::vector<Gq_PropItem*> getChildItems() const;

    QObject* qObject() { return this; }

signals:
    void nameChanged(Gq_PropItem* item);
    void titleChanged(Gq_PropItem* item);
    void subTitleChanged(Gq_PropItem* item);
    // Emitted when the page is first needed; the creator's slot makes it, as a child of `parent`.
    void createPropPageRequest(QWidget* parent, Gq_PropItem* propItem);

protected:
    friend class Gq_PropSheet;
    // Enters the item in the sheet's list, as the last entry below `parent`, or at the top level when that is
    // null. Answers the new entry, or null when `parent` has none in this list.
    QTreeWidgetItem* connect(QTreeWidget* list, Gq_PropSheet* sheet, Gq_PropItem* parent);

private:
    friend class Gq_PropItemListItem;
    template <class Event>
    void sendToPage();

    QString name_;
    QString title_;
    QString subTitle_;
    QString helpFile_;
    QString helpTopic_;
    QPointer<QObject> creator_;
    QByteArray creatorSlot_;
    QMetaObject::Connection toCreator_;
    QPointer<QWidget> page_;
    QTreeWidgetItem* entry_ = nullptr;
    QPointer<QWidget> sheet_;
    QPointer<Gq_PropItem> parentItem_;
};
