#pragma once

#include <QDialog>
#include <QHash>
#include <memory>

#include "gui/dialogs/wizard/Gq_WizardPage.h"

class Gq_WizardLayoutStyle;
class Gq_WizardPageHeadingEntry;
class Gq_WizardUi;
namespace gui {
class WizardChain;
}

// Leads the user through a chain of Gq_WizardPage. Back always follows the page's own link: there is no
// history.
class DORVEL_API Gq_Wizard : public QDialog {
    Q_OBJECT

public:
    enum LayoutStyle : int {
        LayoutPlain,     // what the program turns on
        LayoutPageList,  // picture, list of pages and copyright at the left
        LayoutHeadings,  // the picture at the left of the first and the last page, a heading above the others
    };

    explicit Gq_Wizard(QString caption = {}, QWidget* parent = nullptr, QString name = {}, bool modal = true,
                       Qt::WindowFlags flags = {});
    ~Gq_Wizard() override;

    // Takes the page over, and links it to the one added before where their links are empty. False, and
    // nothing done, when its name is taken.
    bool addPage(Gq_WizardPage* page);
    int pageCount() const;
    // Tells the user when there is no such page.
    void showPage(QString name);
    // A page that isn't enabled is hidden. That takes effect when the user next presses Next or Back.
    void enablePage(QString name, bool enable = true);
    // Enables or hides all pages on the way from `from` to `to` along their Next links; without `to` only
    // `from`.
    void enablePages(bool enable, QString from, QString to = {});
    void enablePages(bool enable, Gq_WizardPage* from, Gq_WizardPage* to = nullptr);

    // The window shows it with the page's title.
    void setCaption(QString caption);
    void setLayoutStyle(LayoutStyle style);
    LayoutStyle layoutStyle() const { return style_; }
    void showPageList(bool show = true);
    void showCopyright(bool show = true);
    void setCopyrightLink(QString link);
    // These two hold until another page is shown. Only LayoutHeadings has headings.
    void showPageHeading(bool show = true);
    void showPageGraphic(bool show = true);
    // Whether the pages have the buttons Advanced and More Info. A page's own display state, unless it is
    // DisplayDefault, goes before this. At first both buttons are hidden and disabled.
    void showAdvanced(bool show = true);
    void showMoreInfo(bool show = true);

    // In batch mode exec() passes over all pages and finishes without the user. Before each further exec()
    // call showPage() with the first page. A page that refuses leaves an empty window for the user to close.
    void setBatchMode(bool batch = true) { batchMode_ = batch; }
    bool batchMode() const { return batchMode_; }

    QObject* qObject() { return this; }

public slots:
    // Shows Finish in the place of Next, or Next in the place of Finish.
    void showFinish(bool state = true);
    void showNext(bool state = true) { showFinish(!state); }
    void enableNext(bool state = true);
    void enableMoreInfo(bool state = true);
    void enableAdvanced(bool state = true);
    int exec() override;

protected:
    void showEvent(QShowEvent* event) override;
    // Called at the first show, unless a page has been shown. Calls init() of all pages and shows the first.
    virtual bool restoreWidgetState();

protected slots:
    void onWizardNext();
    void onWizardBack();
    void onWizardCancel();
    void onWizardFinish();
    void onWizardMoreInfo();
    void onWizardAdvanced();

private:
    // Steps: Gq_Wizard.cpp
    Gq_WizardPage* currentPage() const;
    // Whether the current page's handler lets the step be taken, and has left the wizard alive.
    bool currentPageAllows(bool (Gq_WizardPage::*handler)());
    void switchToPage(const QString& name, bool forward);
    bool enterPage(const QString& name);
    void updateOptionalButtons();
    void switchButton(QWidget& button, void (QWidget::*set)(bool), bool state);

    // What stands around the pages: Gq_Wizard_side_parts.cpp
    void addSideParts(Gq_WizardPage& page);
    void updateSideParts(Gq_WizardPage& page);
    void showLeftPanel(bool show);
    void adjustMinimumSizes();
    void resizeToMinimum();

    Gq_WizardUi* form_;
    Gq_WizardLayoutStyle* leftPanel_;
    std::unique_ptr<gui::WizardChain> chain_;
    QHash<const Gq_WizardPage*, Gq_WizardPageHeadingEntry*> headings_;
    QString caption_;
    LayoutStyle style_ = LayoutPlain;
    bool enablesAdvanced_ = false;
    bool showsAdvanced_ = false;
    bool enablesMoreInfo_ = false;
    bool showsMoreInfo_ = false;
    bool hasShownPage_ = false;
    bool batchMode_ = false;
};
