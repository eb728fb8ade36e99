// What stands around the wizard's pages: the panel at the left and the headings.
#include "gui/dialogs/wizard/Gq_Wizard.h"
#include "gui/dialogs/wizard/detail/Gq_WizardUi.h"
#include "gui/dialogs/wizard/detail/WizardChain.h"
#include "gui/dialogs/wizard/detail/WizardSideParts.h"

namespace {

QPixmap graphicOf(const Gq_WizardPage* page) {
    return page ? QPixmap::fromImage(page->pageGraphicImage()) : QPixmap();
}

// Qt remembers the sizes of widgets, and brings them up to date only while the window is shown.
void forgetSizes(const QWidget& form) {
    for (QWidget* widget : form.findChildren<QWidget*>()) widget->updateGeometry();
    for (QLayout* layout : form.findChildren<QLayout*>()) layout->invalidate();
}

// What it needs at this width, also where its texts wrap.
int neededHeight(const QWidget* widget, int width) {
    if (!widget) return 0;
    const int unwrapped = widget->minimumSizeHint().expandedTo(widget->minimumSize()).height();
    return widget->hasHeightForWidth() ? std::max(unwrapped, widget->heightForWidth(width)) : unwrapped;
}

}  // namespace

void Gq_Wizard::addSideParts(Gq_WizardPage& page) {
    if (page.isListed()) leftPanel_->pageList->addEntry(page.pageTitle());
    if (const QPixmap graphic = graphicOf(chain_->find(chain_->firstName())); !graphic.isNull()) {
        leftPanel_->graphic->setPixmap(graphic);
        showPageGraphic();
    }
    headings_[&page] = new Gq_WizardPageHeadingEntry(page.pageTitle(), page.pageDescription(), form_);
    form_->PageHeadings->addWidget(headings_[&page]);
    // The page that was the last one until now gets its picture here.
    for (const Gq_WizardPage* each : chain_->pages())
        headings_[each]->graphic->setPixmap(chain_->isFirstOrLast(each) ? QPixmap() : graphicOf(each));
}

void Gq_Wizard::updateSideParts(Gq_WizardPage& page) {
    const QPixmap graphic = graphicOf(&page);
    if (!graphic.isNull()) leftPanel_->graphic->setPixmap(graphic);
    form_->PageHeadings->hide();  // for a moment beside the panel, it would widen the wizard
    showPageGraphic(!graphic.isNull());
    showPageHeading();
    form_->PageHeadings->setCurrentWidget(headings_[&page]);

    // A page that isn't listed counts as a part of the listed one before it.
    const QList<Gq_WizardPage*> before = chain_->walk(&page, gui::WizardChain::Back);
    const auto listed = std::ranges::find_if(before, &Gq_WizardPage::isListed);
    leftPanel_->pageList->setCurrent((listed == before.end() ? before.last() : *listed)->pageTitle());
}

// The panel goes when it has nothing to show, and comes back only when it is asked for.
void Gq_Wizard::showLeftPanel(bool show) {
    if (show || leftPanel_->showsNothing()) form_->LeftLayout->setHidden(leftPanel_->showsNothing());
}

void Gq_Wizard::showPageList(bool show) {
    leftPanel_->pageList->setVisible(show);
    showLeftPanel(show);
    if (show) adjustMinimumSizes();
}

void Gq_Wizard::showCopyright(bool show) {
    leftPanel_->showCopyright(show);
    showLeftPanel(show);
    if (show) adjustMinimumSizes();
}

void Gq_Wizard::setCopyrightLink(QString link) { leftPanel_->setCopyrightLink(link); }

void Gq_Wizard::showPageGraphic(bool show) {
    const bool atLeft = show && (style_ != LayoutHeadings || chain_->isFirstOrLast(currentPage()));
    leftPanel_->graphic->setVisible(atLeft);
    showLeftPanel(atLeft);
}

void Gq_Wizard::showPageHeading(bool show) {
    form_->PageHeadings->setVisible(show && style_ == LayoutHeadings &&
                                    !chain_->isFirstOrLast(currentPage()));
}

void Gq_Wizard::setLayoutStyle(LayoutStyle style) {
    style_ = style == LayoutPageList || style == LayoutHeadings ? style : LayoutPlain;
    if (style_ != LayoutPlain) {
        showCopyright(style_ == LayoutPageList);
        showPageList(style_ == LayoutPageList);
        showPageGraphic();
    }
    adjustMinimumSizes();
}

// Reserves so much that the wizard keeps its size from page to page.
void Gq_Wizard::adjustMinimumSizes() {
    showPageHeading();
    forgetSizes(*form_);
    QSize pageSize(0, 0);
    QSize headingSize(0, 0);
    for (const Gq_WizardPage* page : chain_->pages()) {
        if (const QWidget* widget = page->pageWidget())
            pageSize = pageSize.expandedTo(widget->minimumSizeHint()).expandedTo(widget->minimumSize());
        if (style_ == LayoutHeadings)
            headingSize = headingSize.expandedTo(headings_[page]->minimumSizeHint());
        if (style_ != LayoutPlain &&
            page->pageGraphicImage().height() > leftPanel_->graphic->pixmap().height())
            leftPanel_->graphic->setPixmap(graphicOf(page));
    }

    QSize panelSize = leftPanel_->minimumSizeHint().expandedTo({0, 0});
    // With headings the picture is hidden on the inner pages, but needs its room on the outer ones.
    if (style_ == LayoutHeadings)
        panelSize = panelSize.expandedTo(leftPanel_->graphic->pixmap().deviceIndependentSize().toSize());
    headingSize.setWidth(std::max(headingSize.width(), panelSize.width() + pageSize.width()));
    for (const Gq_WizardPage* page : chain_->pages()) {
        pageSize.setHeight(std::max(pageSize.height(), neededHeight(page->pageWidget(), pageSize.width())));
        if (style_ == LayoutHeadings)
            headingSize.setHeight(
                std::max(headingSize.height(), neededHeight(headings_[page], headingSize.width())));
    }
    panelSize.setHeight(std::max(panelSize.height(), headingSize.height() + pageSize.height()));
    pageSize.setHeight(panelSize.height() - headingSize.height());
    leftPanel_->setMinimumSize(panelSize);
    form_->PageWidgets->setMinimumSize(pageSize);
    form_->PageHeadings->setMinimumSize(headingSize);
}

void Gq_Wizard::resizeToMinimum() {
    forgetSizes(*form_);
    QSize size = form_->minimumSizeHint().expandedTo(minimumSize());
    size.setHeight(std::max(size.height(), form_->heightForWidth(size.width())));  // of texts that wrap
    resize(size);
}
