/*
 * Joins a tool bar and a page area into one preview, and turns keys and buttons into calls on the
 * page area, which holds the page count, the first visible page, the layout and the zoom. The
 * printer's paper and the multiplier give the size of a page's picture in updatePageAttributes(),
 * and drawPage() fills such a picture by emitting printPage() with a scaled painter. The
 * constructor builds both areas but no tool bar widgets. These come in polish(), so code that can
 * run earlier must expect null from their getters. onPrint() and onSetup() let the user change the
 * caller's QPrinter itself.
 */
#include "gui/dialogs/preview/Gq_PrintPreviewDialog.h"

#include <QPrintDialog>
#include <QScreen>
#include <QScrollBar>
#include <QShortcut>

#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/dialogs/detail/Forms.h"
#include "gui/dialogs/preview/detail/Gq_PrintPreviewButtonArea.h"
#include "gui/dialogs/preview/detail/Gq_PrintPreviewPage.h"
#include "gui/dialogs/preview/detail/Gq_PrintPreviewPageArea.h"
#include "gui/dialogs/preview/detail/PreviewPictures.h"

namespace {

using Dialog = Gq_PrintPreviewDialog;

constexpr double kUsualMultiplier = 2;
constexpr double kSmallestMultiplier = 0.1;
constexpr double kLargestMultiplier = 4;
constexpr double kMillimetresAnInch = 25.4;
constexpr QSize kSizeWithoutParent(700, 560);

// Two keys can share a slot, as Home and Ctrl+Up do. The on... slots are virtual and are called
// through member pointers, so a key reaches the override of a derived class.
constexpr struct {
    const char* keys;  // a translation can move them
    void (Dialog::*slot)();
} kKeys[] = {
    {"F5", &Dialog::onRefresh},
    {"F6", &Dialog::onZoomFull},
    {"F7", &Dialog::onZoomOut},
    {"F8", &Dialog::onZoomIn},
    {"F12", &Dialog::onZoomDetailed},
    {"Home", &Dialog::onPanTop},
    {"Ctrl+Up", &Dialog::onPanTop},
    {"End", &Dialog::onPanBottom},
    {"Ctrl+Down", &Dialog::onPanBottom},
    {"Ctrl+Home", &Dialog::onPanTopLeft},
    {"Ctrl+End", &Dialog::onPanBottomLeft},
    {"Ctrl+Left", &Dialog::onPanLeftEdge},
    {"Ctrl+Right", &Dialog::onPanRightEdge},
    {"PgUp", &Dialog::onPanUpLarge},
    {"PgDown", &Dialog::onPanDownLarge},
    {"Shift+PgUp", &Dialog::onPanLeftLarge},
    {"Shift+PgDown", &Dialog::onPanRightLarge},
    {"Left", &Dialog::onPanLeftSmall},
    {"Right", &Dialog::onPanRightSmall},
    {"Up", &Dialog::onPanUpSmall},
    {"Down", &Dialog::onPanDownSmall},
    {"Alt+Home", &Dialog::onFirstPage},
    {"Alt+End", &Dialog::onLastPage},
    {"Alt+PgDown", &Dialog::onNextPage},
    {"Alt+PgUp", &Dialog::onPreviousPage},
    {"Alt+P", &Dialog::onPrint},
    {"Alt+S", &Dialog::onSetup},
    {"Alt+H", &Dialog::help},
};

void panAcross(const QAbstractScrollArea* area, QScrollBar::SliderAction action) {
    area->horizontalScrollBar()->triggerAction(action);
}

void panDown(const QAbstractScrollArea* area, QScrollBar::SliderAction action) {
    area->verticalScrollBar()->triggerAction(action);
}

}  // namespace

Gq_PrintPreviewDialog::Gq_PrintPreviewDialog(QPrinter* printer, int printablePageCount, QWidget* parent,
                                             const char* name)
    : Gq_Dialog(parent, nullptr, name ? name : "Gq_PrintPreviewDialog", true,
                gui::kDialogFlags | Qt::WindowMaximizeButtonHint),
      printer_(printer),
      multiplier_(kUsualMultiplier) {
    auto* const form = new gui::Form("imp", this, kSizeWithoutParent);
    buttonArea_ = new Gq_PrintPreviewButtonArea(*this, form);
    pageArea_ = new Gq_PrintPreviewPageArea(*this, form);
    gui::addWidgets(gui::layoutNamed<QVBoxLayout>("layout", 0, 0, form), {buttonArea_, pageArea_});
    createLayout()->addWidget(form);
    pageArea_->setFocus();

    bindKeys();
    // No interval is set, so the timer fires once the events already waiting are handled. Each
    // start() in resizeEvent() sets it back, and being single shot it then stays quiet until the
    // next resize.
    afterResize_.setSingleShot(true);
    connect(&afterResize_, &QTimer::timeout, this, &Dialog::updatePrintAreaTransform);
    updatePageAttributes();
    // This also calls updateToolBarWidgets(), at a time when no button or label exists. Being in a
    // constructor, the call reaches this class's version and not an override.
    setPrintablePageCount(printablePageCount);
    setSaveAndRestorePlacementFlag(false);
    setWindowTitle(tr("Print Preview"));
    setHelpTopic("print-preview-dialog");
}

void Gq_PrintPreviewDialog::bindKeys() {
    // Each shortcut is a child of the dialog, which deletes it. It works wherever the focus is in
    // the window.
    for (const auto& [keys, slot] : kKeys)
        connect(new QShortcut(tr(keys), this), &QShortcut::activated, this, slot);
}

QToolBar* Gq_PrintPreviewDialog::getButtonArea() const { return buttonArea_; }

QToolButton* Gq_PrintPreviewDialog::button(const char* name) const { return buttonArea_->widget(name); }

QComboBox* Gq_PrintPreviewDialog::getPreviewLayoutCombo() const { return buttonArea_->combo(); }

QLabel* Gq_PrintPreviewDialog::getPageMofNLabel() const {
    return buttonArea_->widget<QLabel>("pageMofNLabel");
}

int Gq_PrintPreviewDialog::getPrintablePageCount() const { return pageArea_->printablePageCount(); }

void Gq_PrintPreviewDialog::setPrintablePageCount(int count) {
    pageArea_->setPrintablePageCount(count);
    updateToolBarWidgets();
}

int Gq_PrintPreviewDialog::getFirstVisiblePageIndex() const { return pageArea_->firstVisiblePageIndex(); }

void Gq_PrintPreviewDialog::setFirstVisiblePageIndex(int index) {
    pageArea_->setFirstVisiblePageIndex(index);
}

int Gq_PrintPreviewDialog::getPreviewPageCount() const { return pageArea_->getPreviewPageCount(); }

QSize Gq_PrintPreviewDialog::getPageSize() const { return pageArea_->pageSize(); }

void Gq_PrintPreviewDialog::setPageSizeMultiplier(double multiplier) {
    // Values outside the range are moved to its nearer end: 10 becomes 4 and 0.05 becomes 0.1.
    // Zero, a negative number and NaN all fail the comparison and give 2.
    multiplier_ =
        multiplier > 0 ? std::clamp(multiplier, kSmallestMultiplier, kLargestMultiplier) : kUsualMultiplier;
    updatePageAttributes();
}

void Gq_PrintPreviewDialog::updatePageAttributes() {
    // Converts paper to pixels at the screen's resolution, cutting off the fraction. With 210 x
    // 297 mm, 96 dots an inch and multiplier 2, the width is 210 * 2 * 96 / 25.4 = 1587 and the
    // height 2245. The lower bound of 1 keeps the picture from being empty when the printer
    // reports no size.
    const auto pixels = [this](int millimetres, int dotsAnInch) {
        return std::max(1, static_cast<int>(millimetres * multiplier_ * dotsAnInch / kMillimetresAnInch));
    };
    pageArea_->setPageSize(
        {pixels(printer_->widthMM(), logicalDpiX()), pixels(printer_->heightMM(), logicalDpiY())});
}

void Gq_PrintPreviewDialog::getPreviewLayout(int& rows, int& columns) const {
    rows = pageArea_->rows();
    columns = pageArea_->columns();
}

void Gq_PrintPreviewDialog::setPreviewLayout(int rows, int columns) {
    buttonArea_->chooseLayout({rows, columns});
    // Without a combo box there is no entry from which onPreviewLayoutChange() could later take
    // the layout, so it goes to the page area at once. The button area has remembered it too, for
    // the box that may still be made.
    if (!buttonArea_->combo()) pageArea_->setLayout(rows, columns);
}

void Gq_PrintPreviewDialog::removeAllPreviewLayouts() { buttonArea_->removeAllPreviewLayouts(); }

void Gq_PrintPreviewDialog::addPreviewLayout(int rows, int columns, const QString& name) {
    buttonArea_->addPreviewLayout({rows, columns, name});
}

void Gq_PrintPreviewDialog::addPreviewLayout(int rows, int columns) {
    buttonArea_->addPreviewLayout({rows, columns});
}

void Gq_PrintPreviewDialog::setPreviewLayoutComboEnabled(bool enabled) {
    buttonArea_->setComboEnabled(enabled);
}

QString Gq_PrintPreviewDialog::getPrintButtonToolTip() {
    return gui::shownAsText(tr("Print the Document on %1").arg(printer_->printerName()));
}

QString Gq_PrintPreviewDialog::getPageMofNString(int firstIndex, int count, int total) {
    // The first index is counted from 0 and the text from 1, so the last page shown is firstIndex
    // + count. Index 2 with 2 pages of 5 gives "Pages 3-4 of 5".
    if (count == 1) return tr("Page %1 of %2").arg(firstIndex + 1).arg(total);
    return tr("Pages %1-%2 of %3").arg(firstIndex + 1).arg(firstIndex + count).arg(total);
}

bool Gq_PrintPreviewDialog::okToCreateToolBarWidget(const char*) { return true; }

void Gq_PrintPreviewDialog::createToolBarWidgets() {
    buttonArea_->createToolBarWidgets();
    giveF1To(getHelpButton());
}

void Gq_PrintPreviewDialog::updateToolBarWidgets() {
    const int first = getFirstVisiblePageIndex();
    // Zoom step 0 is the lowest, and lastFirstIndex() is the furthest that the view can be turned.
    // Once first has reached it, Next and Last are disabled.
    const std::pair<QWidget*, bool> abilities[] = {
        {getZoomInButton(), pageArea_->zoomStep() < pageArea_->topZoomStep()},
        {getZoomOutButton(), pageArea_->zoomStep() > 0},
        {getFirstPageButton(), first > 0},
        {getPreviousPageButton(), first > 0},
        {getNextPageButton(), first < pageArea_->lastFirstIndex()},
        {getLastPageButton(), first < pageArea_->lastFirstIndex()},
    };
    for (const auto& [widget, enabled] : abilities) {
        // A widget is null before polish() and when okToCreateToolBarWidget() has refused it. The
        // same holds for the print button and the label below.
        if (widget) widget->setEnabled(enabled);
    }
    if (QWidget* print = getPrintButton()) print->setToolTip(getPrintButtonToolTip());
    if (QLabel* label = getPageMofNLabel())
        label->setText(getPageMofNString(first, getPreviewPageCount(), getPrintablePageCount()));
    pageArea_->viewport()->setCursor(gui::zoomCursor(pageArea_->clickZoomsIn()));
}

void Gq_PrintPreviewDialog::setUpdatesEnabled(bool enable) {
    if (enable == updatesEnabled()) return;
    // The page area is switched while updates are off, in both directions: here they go off before
    // it is suspended, and when enabling they come on only after it has been resumed.
    if (!enable) QWidget::setUpdatesEnabled(false);
    pageArea_->setSuspended(!enable);
    QWidget::setUpdatesEnabled(enable);
    // An update that was due when they were disabled is never painted, and keeps all later ones waiting.
    if (enable) repaint();
}

void Gq_PrintPreviewDialog::drawPage(Gq_PrintPreviewPage* page) {
    // A null image means that the page got no memory for its picture, or would have passed the
    // limit for all pages. There is nothing to paint on then, so printPage() isn't emitted.
    QImage& image = page->image();
    if (image.isNull()) {
        // No box can be opened while a widget is painted.
        if (pageArea_->takeMemoryWarning()) QTimer::singleShot(0, this, &Dialog::warnOfMemory);
        return;
    }
    image.fill(Qt::white);
    // With first visible page 2, slot 1 shows page 3, both counted from 0. A slot past the end of
    // the document stays a white sheet. The checks of width and height also protect the divisions
    // below.
    const int index = getFirstVisiblePageIndex() + page->slot();
    if (index >= getPrintablePageCount() || printer_->width() <= 0 || printer_->height() <= 0) return;

    // Sizes of fonts are turned into dots by the device's resolution, which must be the printer's.
    const auto dotsAMetre = [](int dotsAnInch) { return qRound(dotsAnInch * 1000 / kMillimetresAnInch); };
    // QImage wants dots per metre: 600 an inch become 600 * 1000 / 25.4, rounded to 23622.
    image.setDotsPerMeterX(dotsAMetre(printer_->logicalDpiX()));
    image.setDotsPerMeterY(dotsAMetre(printer_->logicalDpiY()));
    // The receiver may change the preview, and so discard the page's own image.
    QImage canvas = std::move(image);
    const int first = getFirstVisiblePageIndex();
    QPainter painter(&canvas);
    // Lets the receiver paint in the printer's coordinates. If the printer is 4761 dots wide and
    // the canvas 1587, everything is drawn at a third of its size. Both axes are scaled on their
    // own, so the page fills the canvas exactly.
    painter.scale(1.0 * canvas.width() / printer_->width(), 1.0 * canvas.height() / printer_->height());
    emit printPage(index, &painter, printer_, this);
    // The painter has to let go of the canvas before it is moved.
    painter.end();
    // If the receiver has turned the preview to another page, this slot no longer stands for
    // `index`, and the finished picture is dropped instead of being shown in the wrong place.
    if (first == getFirstVisiblePageIndex()) page->image() = std::move(canvas);
}

void Gq_PrintPreviewDialog::warnOfMemory() {
    Gq_MessageBox::warning(
        tr("There is not enough memory to correctly display all the pages you have requested in this Print "
           "Preview Dialog.\n"
           "Please reduce the number of pages to be shown concurrently by this dialog by selecting a smaller "
           "value in "
           "dialog's combo box.\n"
           "This does not affect printing to the printer."));
}

void Gq_PrintPreviewDialog::polish() {
    // Done here and not in the constructor, because createToolBarWidgets() and
    // okToCreateToolBarWidget() are virtual: during construction the versions of a derived class
    // wouldn't be called.
    Gq_Dialog::polish();
    createToolBarWidgets();
}

void Gq_PrintPreviewDialog::showEvent(QShowEvent* event) {
    // A spontaneous event comes from the window system, for instance when a minimized window
    // returns, and needs no new setup. When the program shows the dialog, the page size is worked
    // out afresh, since the printer may have been changed meanwhile. A layout is set only if there
    // are no preview pages yet, and the page area is released last, unless updates are off.
    if (!event->spontaneous()) {
        updatePageAttributes();
        if (getPreviewPageCount() == 0) onPreviewLayoutChange();
        pageArea_->setSuspended(!updatesEnabled());
    }
    Gq_Dialog::showEvent(event);
}

// A burst of resizes costs one update.
void Gq_PrintPreviewDialog::resizeEvent(QResizeEvent* event) {
    Gq_Dialog::resizeEvent(event);
    if (isVisible()) afterResize_.start();
}

void Gq_PrintPreviewDialog::updatePrintAreaTransform() { pageArea_->updateTransform(); }

bool Gq_PrintPreviewDialog::restoreWidgetState() {
    // While the flag is set, a stored placement is ignored. The window to cover is the one that
    // holds the parent, or else the application's main widget, or null if there is neither.
    if (!coversParent_) return Gq_Dialog::restoreWidgetState();
    const Gq_Application* application = Gq_Application::getInstance();
    QWidget* const covered = parentWidget() ? parentWidget()->window()
                             : application  ? application->mainWidget()
                                            : nullptr;
    Gq_WidgetPlacement(covered).applyTo(this, true);
    return true;
}

bool Gq_PrintPreviewDialog::askForPrinter(QWidget* parent) {
    // exec() runs an event loop in which this dialog can be deleted. The pointer then turns null,
    // and the result is false even if the user has accepted, so after true the members can be
    // used.
    const QPointer alive = this;
    const gui::DialogHolder dialog(new QPrintDialog(printer_, parent));
    return dialog->exec() == Accepted && alive;
}

void Gq_PrintPreviewDialog::onPrint() {
    // False from askForPrinter() can mean that the user cancelled or that this dialog is gone, so
    // a pointer of its own is needed to tell whether done() may be called.
    const QPointer alive = this;
    hide();
    // The parent is passed because this dialog has just been hidden. onSetup() passes the dialog
    // itself, which stays visible.
    const bool prints = askForPrinter(parentWidget());
    if (alive) done(prints ? Accepted : Rejected);
}

void Gq_PrintPreviewDialog::onSetup() {
    // False also covers a deleted dialog, so nothing may be touched before this return. After
    // true, the paper may have another size and the tool tip may need another printer's name.
    if (!askForPrinter(this)) return;
    updatePageAttributes();
    updateToolBarWidgets();
}

void Gq_PrintPreviewDialog::onPageOrientation() {
    // Turning the paper exchanges its width and height in the printer, so the page size has to be
    // read again.
    const bool isUpright = printer_->pageLayout().orientation() == QPageLayout::Portrait;
    printer_->setPageOrientation(isUpright ? QPageLayout::Landscape : QPageLayout::Portrait);
    updatePageAttributes();
}

void Gq_PrintPreviewDialog::onPreviewLayoutChange() {
    const PreviewLayoutCombo* combo = buttonArea_->combo();
    // Reached when the user picks an entry, and from showEvent() when no pages exist. If the combo
    // box was refused, the layout that the page area already has is applied.
    const PreviewLayout layout =
        combo ? combo->getCurrentPreviewLayout() : PreviewLayout{pageArea_->rows(), pageArea_->columns()};
    pageArea_->setLayout(layout.rows, layout.columns);
}

void Gq_PrintPreviewDialog::onFirstPage() { setFirstVisiblePageIndex(0); }

// Unlike the button, the key Alt+PgUp stays active on the first page, so -1 can be passed on from
// here.
void Gq_PrintPreviewDialog::onPreviousPage() { setFirstVisiblePageIndex(getFirstVisiblePageIndex() - 1); }

void Gq_PrintPreviewDialog::onNextPage() { setFirstVisiblePageIndex(getFirstVisiblePageIndex() + 1); }

void Gq_PrintPreviewDialog::onLastPage() { setFirstVisiblePageIndex(pageArea_->lastFirstIndex()); }

void Gq_PrintPreviewDialog::onZoomIn() { pageArea_->zoomIn(); }

void Gq_PrintPreviewDialog::onZoomOut() { pageArea_->zoomOut(); }

void Gq_PrintPreviewDialog::onZoomFull() { pageArea_->setZoomStep(gui::PreviewGeometry::kWholeLayout); }

void Gq_PrintPreviewDialog::onZoomDetailed() { pageArea_->setZoomStep(gui::PreviewGeometry::kDetailed); }

void Gq_PrintPreviewDialog::onPanTop() { panDown(pageArea_, QScrollBar::SliderToMinimum); }

void Gq_PrintPreviewDialog::onPanBottom() { panDown(pageArea_, QScrollBar::SliderToMaximum); }

// Moves both scroll bars, while onPanTop() keeps the horizontal position. The scroll bars keep
// every such action within their range, so panning at an edge does nothing.
void Gq_PrintPreviewDialog::onPanTopLeft() {
    panAcross(pageArea_, QScrollBar::SliderToMinimum);
    panDown(pageArea_, QScrollBar::SliderToMinimum);
}

void Gq_PrintPreviewDialog::onPanBottomLeft() {
    panAcross(pageArea_, QScrollBar::SliderToMinimum);
    panDown(pageArea_, QScrollBar::SliderToMaximum);
}

void Gq_PrintPreviewDialog::onPanLeftEdge() { panAcross(pageArea_, QScrollBar::SliderToMinimum); }

void Gq_PrintPreviewDialog::onPanRightEdge() { panAcross(pageArea_, QScrollBar::SliderToMaximum); }

// The Large slots move by the scroll bar's page step and the Small ones by its single step.
void Gq_PrintPreviewDialog::onPanUpLarge() { panDown(pageArea_, QScrollBar::SliderPageStepSub); }

void Gq_PrintPreviewDialog::onPanDownLarge() { panDown(pageArea_, QScrollBar::SliderPageStepAdd); }

void Gq_PrintPreviewDialog::onPanLeftLarge() { panAcross(pageArea_, QScrollBar::SliderPageStepSub); }

void Gq_PrintPreviewDialog::onPanRightLarge() { panAcross(pageArea_, QScrollBar::SliderPageStepAdd); }

void Gq_PrintPreviewDialog::onPanUpSmall() { panDown(pageArea_, QScrollBar::SliderSingleStepSub); }

void Gq_PrintPreviewDialog::onPanDownSmall() { panDown(pageArea_, QScrollBar::SliderSingleStepAdd); }

void Gq_PrintPreviewDialog::onPanLeftSmall() { panAcross(pageArea_, QScrollBar::SliderSingleStepSub); }

void Gq_PrintPreviewDialog::onPanRightSmall() { panAcross(pageArea_, QScrollBar::SliderSingleStepAdd); }

void Gq_PrintPreviewDialog::onRefresh() { pageArea_->viewport()->update(); }
