#pragma once

#include <QImage>
#include <QPointer>
#include <QWidget>

#include "platform/Export.h"

class Gq_Wizard;

// One page of a Gq_Wizard: a widget, the texts and the picture around it, and the names of the pages that
// Back and Next lead to. Derive from it to check the user's input.
//
// The wizard takes over page and widget when the page is added. Its list and its heading keep the title,
// description and picture of that moment; all else is read whenever the page is shown.
class DORVEL_API Gq_WizardPage : public QObject {
    Q_OBJECT

public:
    // A page's wish for one of the optional buttons; DisplayDefault is what the wizard was told.
    enum DisplayState : int { DisplayOn, DisplayOff, DisplayDefault };
    enum PagePosition : int { PageEnd, PageBegin };
    // Links that end the chain. So does an empty one, unless the wizard fills it in.
    static constexpr char kBeginTag[] = "_GQ_WIZARD_PAGE_BEGIN_TAG_";
    static constexpr char kEndTag[] = "_GQ_WIZARD_PAGE_END_TAG_";

    // The name is also the title. The picture, if any, is copied.
    Gq_WizardPage(QWidget* parent, QString name, QWidget* widget, QString nextName = {},
                  QString backName = {}, const QPixmap* graphic = nullptr, bool hidden = false,
                  bool listed = true);
    Gq_WizardPage(QWidget* parent, QWidget* widget, QString name, QString nextName = {},
                  QString backName = {}, const QImage* graphic = nullptr, bool hidden = false,
                  bool listed = true);
    explicit Gq_WizardPage(QWidget* parent = nullptr) : QObject(parent) {}

    QString pageName() const { return name_; }
    QString pageTitle() const { return title_; }
    QString pageDescription() const { return description_; }
    QString pageNextName() const { return nextName_; }
    QString pageBackName() const { return backName_; }
    QWidget* pageWidget() const { return widget_; }
    // A hidden page is passed over, though its handlers run. A listed one stands in the wizard's list of
    // pages.
    bool isHidden() const { return hidden_; }
    bool isListed() const { return listed_; }
    // Answers a new pixmap, which the caller deletes.
    QPixmap* pageGraphic() const { return new QPixmap(QPixmap::fromImage(graphic_)); }
    const QImage& pageGraphicImage() const { return graphic_; }

    // The title follows, unless it has been set to something else.
    void setPageName(QString name);
    void setPageTitle(QString title) { title_ = title; }
    void setPageDescription(QString description) { description_ = description; }
    void setPageWidget(QWidget* widget) { widget_ = widget; }
    void setPageGraphic(const QPixmap* graphic) { graphic_ = graphic ? graphic->toImage() : QImage(); }
    void setPageGraphic(const QImage& graphic) { graphic_ = graphic; }
    void setPageNextName(QString name) { nextName_ = name; }
    void setPageBackName(QString name) { backName_ = name; }
    // With PageEnd the first function makes the page the end of the chain, with PageBegin the second makes it
    // the beginning. Each ignores the other value.
    void setPageNextName(PagePosition position);
    void setPageBackName(PagePosition position);

    DisplayState advancedEnableState() const { return advancedEnableState_; }
    DisplayState advancedShowState() const { return advancedShowState_; }
    DisplayState moreInfoEnableState() const { return moreInfoEnableState_; }
    DisplayState moreInfoShowState() const { return moreInfoShowState_; }
    void enableAdvanced(DisplayState state) { advancedEnableState_ = state; }
    void showAdvanced(DisplayState state) { advancedShowState_ = state; }
    void enableMoreInfo(DisplayState state) { moreInfoEnableState_ = state; }
    void showMoreInfo(DisplayState state) { moreInfoShowState_ = state; }

    // Null while the page's parent is no wizard.
    Gq_Wizard* wizard() const;
    void reParent(Gq_Wizard* wizard);

    // The widget that gets the focus when the page is shown.
    virtual QWidget* firstControl() { return nullptr; }
    // For the page's own use: the wizard calls none of these three.
    virtual void dataToWidgets() {}
    virtual void widgetsToData() {}
    void updateData(bool fromWidgets) { fromWidgets ? widgetsToData() : dataToWidgets(); }

    QObject* qObject() { return this; }

public slots:
    // Called each time the page is shown or passed over.
    virtual void onActive() {}
    // These are called when the user presses the button. False keeps the wizard on this page; Escape and the
    // close button of the title bar reject it without a call.
    virtual bool onCancel() { return true; }
    virtual bool onBack() { return true; }
    virtual bool onNext() { return true; }
    virtual bool onFinish() { return true; }
    virtual void onMoreInfo() {}
    virtual void onAdvanced() {}
    // Called once, before the wizard shows its first page.
    virtual void init() {}
    void hidePage(bool status = true) { hidden_ = status; }
    void listPage(bool status = true) { listed_ = status; }

private:
    QString name_;
    QString title_;
    QString description_;
    QPointer<QWidget> widget_;
    QImage graphic_;
    QString nextName_;
    QString backName_;
    bool hidden_ = false;
    bool listed_ = true;
    DisplayState advancedEnableState_ = DisplayDefault;
    DisplayState advancedShowState_ = DisplayDefault;
    DisplayState moreInfoEnableState_ = DisplayDefault;
    DisplayState moreInfoShowState_ = DisplayDefault;
};
