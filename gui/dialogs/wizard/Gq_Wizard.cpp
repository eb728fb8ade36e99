/*
 * Leads the user through a chain of pages, one at a time in a stack of widgets. The buttons ask
 * the current page's handler for permission, and switchToPage then follows the links, passing
 * through hidden pages until a visible one is reached. Which page is current isn't stored but
 * derived from the widget on top of the stack. Handlers may change page, end the wizard or delete
 * a page, so pages are held in QPointers and tested again after such calls.
 */
#include "gui/dialogs/wizard/Gq_Wizard.h"

#include "gui/appfw/basics/Gq_String.h"
#include "gui/dialogs/Gq_Dialog.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/dialogs/wizard/detail/Gq_WizardUi.h"
#include "gui/dialogs/wizard/detail/WizardChain.h"
#include "gui/dialogs/wizard/detail/WizardSideParts.h"

using Chain = gui::WizardChain;

namespace {

Qt::WindowFlags usualFlags(bool modal) {
    return modal ? gui::kDialogFlags : gui::kDialogFlags | Qt::WindowMinimizeButtonHint;
}

}  // namespace

// Flags that are given replace the usual ones altogether. Only a null caption or name gets the
// default; an empty one is kept. leftPanel_ is built from form_, which therefore has to be
// declared before it.
Gq_Wizard::Gq_Wizard(QString caption, QWidget* parent, QString name, bool modal, Qt::WindowFlags flags)
    : QDialog(parent, flags ? flags : usualFlags(modal)),
      form_(new Gq_WizardUi(this)),
      leftPanel_(new Gq_WizardLayoutStyle(form_)),
      chain_(std::make_unique<Chain>()),
      caption_(caption.isNull() ? "Wizard" : caption) {
    setObjectName(name.isNull() ? "Gq_Wizard" : name);
    setModal(modal);
    gui::layoutNamed<QVBoxLayout>("layout", 0, 0, this)->addWidget(form_);
    form_->LeftLayout->addWidget(leftPanel_);
    leftPanel_->pageList->setTitle(caption_);
    showLeftPanel(false);
    updateOptionalButtons();
    showFinish();

    connect(form_->nextButton, &QPushButton::clicked, this, &Gq_Wizard::onWizardNext);
    connect(form_->backButton, &QPushButton::clicked, this, &Gq_Wizard::onWizardBack);
    connect(form_->finishButton, &QPushButton::clicked, this, &Gq_Wizard::onWizardFinish);
    connect(form_->cancelButton, &QPushButton::clicked, this, &Gq_Wizard::onWizardCancel);
    connect(form_->moreInfoButton, &QPushButton::clicked, this, &Gq_Wizard::onWizardMoreInfo);
    connect(form_->advancedButton, &QPushButton::clicked, this, &Gq_Wizard::onWizardAdvanced);
}

// Defined here because unique_ptr needs the complete WizardChain to delete it.
Gq_Wizard::~Gq_Wizard() = default;

// Refuses a null page and a name already in the chain, since pages are linked and looked up by
// name.
bool Gq_Wizard::addPage(Gq_WizardPage* page) {
    if (!page || chain_->find(page->pageName())) return false;
    page->reParent(this);
    if (!page->pageWidget()) page->setPageWidget(new QWidget(this));
    chain_->add(page);
    addSideParts(*page);
    form_->PageWidgets->addWidget(page->pageWidget());
    // Until a page has been entered, the stack shows the first of the chain, whichever was added
    // first.
    const Gq_WizardPage* first = chain_->find(chain_->firstName());
    if (first && !hasShownPage_) form_->PageWidgets->setCurrentWidget(first->pageWidget());
    adjustMinimumSizes();
    resizeToMinimum();
    return true;
}

int Gq_Wizard::pageCount() const { return static_cast<int>(chain_->pages().size()); }

// Null if the widget on top belongs to no page. A page may have no widget yet, and the test of
// `shown` keeps that from matching an empty stack.
Gq_WizardPage* Gq_Wizard::currentPage() const {
    const QWidget* shown = form_->PageWidgets->currentWidget();
    for (Gq_WizardPage* page : chain_->pages()) {
        if (shown && page->pageWidget() == shown) return page;
    }
    return nullptr;
}

void Gq_Wizard::showPage(QString name) { switchToPage(name, true); }

// Enters a page and, as long as that is hidden, goes on as if the user had pressed Next or Back.
// From A, with B hidden, it activates B, calls its onNext and then enters C. It stops when a
// handler refuses, and `passed` ends a circle of hidden pages.
void Gq_Wizard::switchToPage(const QString& name, bool forward) {
    const Chain::Direction direction = forward ? Chain::Forward : Chain::Back;
    QList<const Gq_WizardPage*> passed;
    for (QString next = name; enterPage(next);) {
        const QPointer page = currentPage();
        if (!page || !page->isHidden() || passed.contains(page)) return;
        passed << page;
        if (Chain::endsAt(*page, direction)) {
            // A hidden page at the end finishes the wizard through the button, so its onFinish is
            // still asked. The click comes a moment later, after this method has returned.
            if (forward) form_->finishButton->animateClick();
            return;
        }
        if (!forward) enableNext();
        if (!currentPageAllows(forward ? &Gq_WizardPage::onNext : &Gq_WizardPage::onBack) || !page) return;
        next = Chain::linkOf(*page, direction);
    }
}

// False when the wizard is not on that page afterwards.
bool Gq_Wizard::enterPage(const QString& name) {
    const QPointer page = chain_->find(name);
    if (!page) {
        const gui::DialogHolder box(
            new Gq_MessageBox("Error", gui::shownAsText(QString("Could not find page name %1\n").arg(name)),
                              QMessageBox::Critical, QMessageBox::Ok, 0, 0, this));
        box->exec();
        return false;
    }
    // The buttons are set before onActive, so the page can still change them there.
    switchButton(*form_->backButton, &QWidget::setEnabled, chain_->hasVisibleNeighbour(page, Chain::Back));
    showNext(chain_->hasVisibleNeighbour(page, Chain::Forward));
    if (!page->pageWidget()) page->setPageWidget(new QWidget(this));
    if (form_->PageWidgets->indexOf(page->pageWidget()) < 0)
        form_->PageWidgets->addWidget(page->pageWidget());
    form_->PageWidgets->setCurrentWidget(page->pageWidget());
    hasShownPage_ = true;
    // Reads the page's wishes through currentPage(), so the new widget must already be on top of
    // the stack.
    updateOptionalButtons();
    page->onActive();
    // The page may have gone on to another one, or have ended the wizard.
    if (!page || page->pageWidget() != form_->PageWidgets->currentWidget()) return false;

    updateSideParts(*page);
    if (QWidget* control = page->firstControl()) control->setFocus();
    // Sets the same caption again to bring the new page's title into the window title.
    setCaption(caption_);
    return true;
}

// A page deleted by its own handler counts as a refusal. Callers rely on this when they go on
// using a pointer they took before.
bool Gq_Wizard::currentPageAllows(bool (Gq_WizardPage::*handler)()) {
    const QPointer page = currentPage();
    return page && (page->*handler)() && page;
}

void Gq_Wizard::onWizardNext() {
    // The link is read only after onNext, which may therefore still decide where to go.
    const Gq_WizardPage* page = currentPage();
    if (currentPageAllows(&Gq_WizardPage::onNext)) switchToPage(page->pageNextName(), true);
}

void Gq_Wizard::onWizardBack() {
    const Gq_WizardPage* page = currentPage();
    // The page being left may have disabled Next. This comes before onBack, so the handler can
    // still change it.
    if (page) enableNext();
    if (currentPageAllows(&Gq_WizardPage::onBack)) switchToPage(page->pageBackName(), false);
}

void Gq_Wizard::onWizardCancel() {
    // With no page there is nobody to ask, so Cancel closes the wizard. Finish does nothing in
    // that case.
    if (!currentPage() || currentPageAllows(&Gq_WizardPage::onCancel)) reject();
}

void Gq_Wizard::onWizardFinish() {
    if (currentPageAllows(&Gq_WizardPage::onFinish)) accept();
}

void Gq_Wizard::onWizardMoreInfo() {
    if (Gq_WizardPage* page = currentPage()) page->onMoreInfo();
}

void Gq_Wizard::onWizardAdvanced() {
    if (Gq_WizardPage* page = currentPage()) page->onAdvanced();
}

void Gq_Wizard::enablePage(QString name, bool enable) {
    if (Gq_WizardPage* page = chain_->find(name)) page->hidePage(!enable);
}

// Covers both ends, and just `from` when `to` is null. If the walk from `from` doesn't meet `to`,
// it changes every page up to its end.
void Gq_Wizard::enablePages(bool enable, QString from, QString to) {
    const Gq_WizardPage* last = chain_->find(to.isNull() ? from : to);
    if (from.isNull() || !last) return;
    for (Gq_WizardPage* page : chain_->walk(chain_->find(from), Chain::Forward)) {
        page->hidePage(!enable);
        if (page == last) break;
    }
}

void Gq_Wizard::enablePages(bool enable, Gq_WizardPage* from, Gq_WizardPage* to) {
    if (from) enablePages(enable, from->pageName(), to ? to->pageName() : QString());
}

void Gq_Wizard::showFinish(bool state) {
    QPushButton* const coming = state ? form_->finishButton : form_->nextButton;
    QPushButton* const going = state ? form_->nextButton : form_->finishButton;
    // Must be read before hide(), which takes the focus away.
    const bool hadFocus = going->hasFocus();
    going->hide();
    coming->show();
    if (hadFocus) coming->setFocus();  // not Cancel, which would then answer Enter
    going->setDefault(false);
    coming->setDefault(true);
}

void Gq_Wizard::enableNext(bool state) { switchButton(*form_->nextButton, &QWidget::setEnabled, state); }

// Qt would hand the focus of a button that goes to the next one, which may be Cancel, and that would answer
// Enter.
void Gq_Wizard::switchButton(QWidget& button, void (QWidget::*set)(bool), bool state) {
    // focusWidget() also names the button while the window is inactive, when hasFocus() would be
    // false.
    if (!state && focusWidget() == &button) setFocus();
    (button.*set)(state);
}

// The page's wish goes before the wizard's own setting, which applies for DisplayDefault or
// without a page. With showsAdvanced_ false, a page that answers DisplayOn still gets its button.
// Any other state leaves the button as it is.
void Gq_Wizard::updateOptionalButtons() {
    using Page = Gq_WizardPage;
    const struct {
        QWidget* button;
        void (QWidget::*set)(bool);
        Page::DisplayState (Page::*wish)() const;
        bool usually;
    } properties[] = {
        {form_->advancedButton, &QWidget::setEnabled, &Page::advancedEnableState, enablesAdvanced_},
        {form_->advancedButton, &QWidget::setVisible, &Page::advancedShowState, showsAdvanced_},
        {form_->moreInfoButton, &QWidget::setEnabled, &Page::moreInfoEnableState, enablesMoreInfo_},
        {form_->moreInfoButton, &QWidget::setVisible, &Page::moreInfoShowState, showsMoreInfo_},
    };
    const Page* page = currentPage();
    for (const auto& [button, set, wish, usually] : properties) {
        const Page::DisplayState state = page ? (page->*wish)() : Page::DisplayDefault;
        if (state == Page::DisplayDefault) switchButton(*button, set, usually);
        if (state == Page::DisplayOn || state == Page::DisplayOff)
            switchButton(*button, set, state == Page::DisplayOn);
    }
}

// The setting is kept, not just applied, because each page change works out the buttons again.
void Gq_Wizard::showAdvanced(bool show) {
    showsAdvanced_ = show;
    updateOptionalButtons();
}

void Gq_Wizard::showMoreInfo(bool show) {
    showsMoreInfo_ = show;
    updateOptionalButtons();
}

void Gq_Wizard::enableAdvanced(bool state) {
    enablesAdvanced_ = state;
    updateOptionalButtons();
}

void Gq_Wizard::enableMoreInfo(bool state) {
    enablesMoreInfo_ = state;
    updateOptionalButtons();
}

void Gq_Wizard::setCaption(QString caption) {
    caption_ = caption;
    leftPanel_->pageList->setTitle(caption_);
    // Both values go into one arg() call, so a "%2" inside the caption isn't taken for the place
    // of the title.
    setWindowTitle(QString("%1 - %2").arg(caption_, currentPage() ? currentPage()->pageTitle() : QString()));
}

// In batch mode all pages are hidden, so the first show runs through the chain in switchToPage and
// ends with Finish, unless a handler refuses on the way.
int Gq_Wizard::exec() {
    if (batchMode_) {
        for (Gq_WizardPage* page : chain_->pages()) page->hidePage();
        form_->hide();
    }
    return QDialog::exec();
}

void Gq_Wizard::showEvent(QShowEvent* event) {
    // A wizard shown again stays on its page, and its pages aren't initialised twice.
    if (!hasShownPage_) restoreWidgetState();
    QDialog::showEvent(event);
}

bool Gq_Wizard::restoreWidgetState() {
    // All pages are initialised before the first is entered, as entering it may already lead on
    // through hidden ones.
    for (Gq_WizardPage* page : chain_->pages()) page->init();
    if (pageCount() > 0) switchToPage(chain_->firstName(), true);
    return true;
}
