/*
 * Fills the preview's tool bar and keeps the settings of its layout combo box.
 * createToolBarWidgets() asks the dialog about each named widget, makes those it wants in their
 * order from left to right, and connects them to the dialog's slots. Layouts, choice and enabled
 * state are stored in fields whether the box exists or not, and createCombo() applies them when it
 * makes the box.
 */
#include "gui/dialogs/preview/detail/Gq_PrintPreviewButtonArea.h"

#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/images/Gq_IconFactory.h"
#include "gui/dialogs/detail/Forms.h"
#include "gui/dialogs/preview/Gq_PrintPreviewDialog.h"
#include "gui/dialogs/preview/detail/PreviewPictures.h"

using Dialog = Gq_PrintPreviewDialog;

namespace {

constexpr int kGap = 5;

QIcon iconNamed(const char* name) { return Gq_IconFactory::loadIconSet(name); }

// Also in a program that hasn't defined the standard commands.
QIcon iconOfCommand(const char* name) {
    const Gq_CmdManager& commands = *Gq_CmdManager::getInstance();
    const QIcon icon = commands.getIconSet(commands.getCmdId(name));
    // The icon is null when the command manager has none for this command. It is then loaded under
    // the name that buildIconSetNameBase() forms.
    return icon.isNull() ? Gq_IconFactory::loadIconSet(Gq_CmdManager::buildIconSetNameBase(name)) : icon;
}

}  // namespace

Gq_PrintPreviewButtonArea::Gq_PrintPreviewButtonArea(Dialog& dialog, QWidget* parent)
    : QToolBar("toolbar", parent), dialog_(dialog) {
    // Must precede createToolBarWidgets(), since each button copies this size when it is made.
    setIconSize({Gq_IconFactory::kSmallSide, Gq_IconFactory::kSmallSide});
    // Outside a main window, what doesn't fit into a tool bar can't be reached.
    setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Fixed);
}

bool Gq_PrintPreviewButtonArea::wants(const char* name) { return dialog_.okToCreateToolBarWidget(name); }

// The names are a contract: the dialog's getters find the widgets by them, and overrides of
// okToCreateToolBarWidget() compare them. "sep2" and "sep4" are asked for only after the combo box
// and the page label have been made, so refusing one of these drops its separator too.
void Gq_PrintPreviewButtonArea::createToolBarWidgets() {
    createToolButton("printButton", iconNamed("gq-cmd-file-print"), dialog_.getPrintButtonToolTip(),
                     &Dialog::onPrint, tr("&Print"));
    createToolButton("setupButton", iconNamed("gq-properties"), tr("View/Edit Printer Properties"),
                     &Dialog::onSetup, tr("&Setup"));
    createToolButton("pageOrientationButton", gui::pageOrientationIcon(), tr("Page Orientation"),
                     &Dialog::onPageOrientation);
    addSeparatorIfWanted("sep1");
    if (wants("previewLayoutCombo")) createCombo();
    createToolButton("zoomInButton", iconOfCommand("view-zoom-in"), tr("Zoom In - F8"), &Dialog::onZoomIn);
    createToolButton("zoomOutButton", iconOfCommand("view-zoom-out"), tr("Zoom Out - F7"),
                     &Dialog::onZoomOut);
    createToolButton("zoomFullButton", iconOfCommand("view-zoom-full"), tr("Zoom Full - F6"),
                     &Dialog::onZoomFull);
    addSeparatorIfWanted("sep3");
    if (wants("pageMofNLabel")) createPageLabel();
    createToolButton("firstButton", iconNamed("gq-go-to-first"), tr("First Page - Alt+Home"),
                     &Dialog::onFirstPage);
    createToolButton("previousButton", iconNamed("gq-back"), tr("Previous Page - Alt+PageUp"),
                     &Dialog::onPreviousPage);
    createToolButton("nextButton", iconNamed("gq-forward"), tr("Next Page - Alt+PageDn"),
                     &Dialog::onNextPage);
    createToolButton("lastButton", iconNamed("gq-go-to-last"), tr("Last Page - Alt+End"),
                     &Dialog::onLastPage);
    if (wants("sep5")) addGap();
    // The empty label takes all spare width and so pushes Help and Close to the far end.
    if (wants("spacerWidget")) {
        auto* const spacer = gui::named<QLabel>("spacerWidget", this);
        spacer->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
        addWidget(spacer);
    }
    createToolButton("helpButton", {}, tr("Help"), &Dialog::help, tr("Help"));
    createToolButton("closeButton", {}, tr("Close"), &Dialog::reject, tr("Close"));
    // The answer is ignored. The call tells an override that everything else is in place, so that
    // it can append widgets of its own.
    wants("end");
}

void Gq_PrintPreviewButtonArea::createToolButton(const char* name, const QIcon& icon, const QString& toolTip,
                                                 Slot slot, const QString& label) {
    if (!wants(name)) return;
    auto* const button = gui::named<QToolButton>(name, this);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);
    button->setIcon(icon);
    button->setIconSize(iconSize());
    button->setToolTip(toolTip);
    button->setText(label.isEmpty() ? toolTip : label);  // shown when the picture is missing
    // Must follow setText(), which sets a shortcut from the "&" in the text. With "&Print" the
    // button would claim Alt+P as well as the dialog, and Qt activates neither of two equal
    // shortcuts in a window.
    button->setShortcut({});                             // the dialog has these keys
    // Buttons without a label keep the style that shows just the icon. Print has both and shows
    // text beside its icon, while Help has no icon and shows text alone.
    if (!label.isEmpty())
        button->setToolButtonStyle(icon.isNull() ? Qt::ToolButtonTextOnly : Qt::ToolButtonTextBesideIcon);
    connect(button, &QToolButton::clicked, &dialog_, slot);
    addWidget(button);
}

void Gq_PrintPreviewButtonArea::createCombo() {
    combo_ = new PreviewLayoutCombo(this);
    // The entries have to be there before one can be chosen. From the moment combo_ is set, the
    // setters below change the box directly.
    for (const PreviewLayout& layout : std::as_const(layouts_)) combo_->addPreviewLayout(layout);
    combo_->choose(chosenLayout_);
    combo_->setToolTip(Dialog::tr("Number of Preview Pages Displayed"));
    // QComboBox emits activated() for a choice by the user and not when code sets the entry, so
    // choose() doesn't by itself show another layout.
    connect(combo_, &QComboBox::activated, &dialog_, &Dialog::onPreviewLayoutChange);
    addWidget(combo_);
    addSeparatorIfWanted("sep2");
    combo_->setEnabled(isComboEnabled_);
}

void Gq_PrintPreviewButtonArea::createPageLabel() {
    // The text is a placeholder until updateToolBarWidgets() finds the label by its name and fills
    // in the numbers.
    auto* const label = gui::named<QLabel>("pageMofNLabel", tr("Page 1 of 1"), this);
    label->setToolTip(Dialog::tr("Preview Pages Currently Displayed"));
    addWidget(label);
    addSeparatorIfWanted("sep4");
}

void Gq_PrintPreviewButtonArea::addGap() {
    // A tool bar takes widgets and actions but no plain spacing, hence an empty label of fixed
    // width.
    auto* const gap = new QLabel(this);
    gap->setFixedWidth(kGap);
    addWidget(gap);
}

void Gq_PrintPreviewButtonArea::addSeparatorIfWanted(const char* name) {
    if (!wants(name)) return;
    addGap();
    addSeparator();
    addGap();
}

void Gq_PrintPreviewButtonArea::addPreviewLayout(const PreviewLayout& layout) {
    if (combo_) combo_->addPreviewLayout(layout);
    layouts_ << layout;
}

void Gq_PrintPreviewButtonArea::removeAllPreviewLayouts() {
    // Both have to be emptied. Before the box exists, clearing the list is what keeps the four
    // default layouts out of it.
    if (combo_) combo_->clear();
    layouts_.clear();
}

void Gq_PrintPreviewButtonArea::chooseLayout(const PreviewLayout& layout) {
    if (combo_) combo_->choose(layout);
    chosenLayout_ = layout;
}

void Gq_PrintPreviewButtonArea::setComboEnabled(bool enabled) {
    if (combo_) combo_->setEnabled(enabled);
    isComboEnabled_ = enabled;
}
