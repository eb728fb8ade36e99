/*
 * Makes the widgets that stand around the pages: the list with its arrow, the left panel with
 * picture and notices, and the heading band. A page change reaches the list through setCurrent(),
 * which tells each entry whether it is ahead and whether it is current; the entry then renews its
 * colours. Both the entries and the trademark labels keep their state in the enabled flag of a
 * label, so code that enables or disables these labels also changes what is shown later.
 */
#include "gui/dialogs/wizard/detail/WizardSideParts.h"

#include "gui/appfw/detail/ReleaseTexts.h"
#include "gui/dialogs/detail/Forms.h"
#include "gui/dialogs/detail/Pictures.h"

namespace {

// Leaves room for the shadow: the arrow reaches 24 by 11, and its copy, moved by one, 25 by 12.
constexpr QSize kArrowSize(26, 12);
constexpr int kTightSpacing = 4;
constexpr int kListGap = 5;
constexpr int kDescriptionIndent = 20;
constexpr int kStripePercent = 115;
constexpr char kTrademarkNotice[] = "<font size=\"2\">Product names are the marks of their owners.</font>";

void paintArrow(QPainter& painter, const QColor& color) {
    const QPolygonF arrow({{4, 3}, {16, 3}, {16, 0}, {24, 5.5}, {16, 11}, {16, 8}, {4, 8}});
    painter.setPen(Qt::NoPen);
    // The black copy is the shadow and has to be drawn first, or it would cover the coloured
    // arrow.
    painter.setBrush(Qt::black);
    painter.drawPolygon(arrow.translated(1, 1));
    painter.setBrush(color);
    painter.drawPolygon(arrow);
    painter.fillRect(QRect(4, 5, 16, 1), color.darker(kStripePercent));
}

}  // namespace

Gq_WizardPageListEntry::Gq_WizardPageListEntry(const QString& title, QWidget* parent)
    : QWidget(parent),
      title_(title),
      arrow_(gui::named<QLabel>("EntryArrow", this)),
      label_(gui::named<QLabel>("EntryLabel", this)) {
    arrow_->setFixedSize(kArrowSize);
    // Without this the title would jump sideways whenever the arrow is shown or hidden.
    QSizePolicy keepsItsRoom = arrow_->sizePolicy();
    keepsItsRoom.setRetainSizeWhenHidden(true);
    arrow_->setSizePolicy(keepsItsRoom);
    label_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    gui::addWidgets(gui::layoutNamed<QHBoxLayout>(("EntryLayout_" + title).toUtf8(), 0, kTightSpacing, this),
                    {arrow_, label_});
    setCurrent(false);
    // Also gives the label its first text and the arrow its pixmap, through takeColors().
    setAhead(true);
}

void Gq_WizardPageListEntry::setAhead(bool ahead) {
    label_->setEnabled(!ahead);
    takeColors();
}

void Gq_WizardPageListEntry::takeColors() {
    arrow_->setPixmap(gui::painted(
        kArrowSize, [this](QPainter& painter) { paintArrow(painter, palette().link().color()); }));
    // isEnabledTo(this) leaves out the state of the entry and its parents, so a disabled window
    // doesn't make passed entries look ahead. Entries ahead get no colour in the markup, because a
    // fixed colour would replace the grey of a disabled label.
    label_->setText(entryText(title_, label_->isEnabledTo(this) && !gui::isDark(palette())));
}

void Gq_WizardPageListEntry::changeEvent(QEvent* event) {
    // The pixmap and the markup hold fixed colours, which don't follow a new palette by
    // themselves.
    if (event->type() == QEvent::PaletteChange) takeColors();
    QWidget::changeEvent(event);
}

QString Gq_WizardPageListEntry::entryText(const QString& text, bool highlighted) {
    return QString(highlighted ? "<font size=\"3\" color=\"#000066\">%1</font>"
                               : "<font size=\"3\">%1</font>")
        .arg(text);
}

Gq_WizardPageListLayout::Gq_WizardPageListLayout(const QString& title, QWidget* parent)
    : QWidget(parent),
      title_(gui::named<QLabel>("ListLayoutTitle", title, this)),
      rows_(gui::layoutNamed<QVBoxLayout>("ListLayout", gui::kFormMargin, kTightSpacing, this)) {
    rows_->addWidget(title_);
    rows_->addSpacing(kListGap);
}

void Gq_WizardPageListLayout::addEntry(const QString& title) {
    entries_ << new Gq_WizardPageListEntry(title, this);
    rows_->addWidget(entries_.last());
}

void Gq_WizardPageListLayout::setCurrent(const QString& title) {
    bool isPast = false;
    for (Gq_WizardPageListEntry* entry : std::as_const(entries_)) {
        // isPast still tells about the entries before this one, so the current entry itself is not
        // ahead. For "B" in the list "A", "B", "C", only "C" is ahead. When no title matches, no
        // entry is ahead and none has an arrow.
        entry->setAhead(isPast);
        entry->setCurrent(entry->title() == title);
        isPast = isPast || entry->title() == title;
    }
}

Gq_WizardLayoutStyle::Gq_WizardLayoutStyle(QWidget* parent)
    : QWidget(parent),
      graphic(gui::named<QLabel>("PageGraphic", this)),
      pageList(new Gq_WizardPageListLayout("Wizard", this)),
      copyright_(gui::named<QLabel>(
          "Copyright", tr("<font size=\"3\">%1</font>").arg(gui::brokenBeforeRights(gui::copyrightNotice())),
          this)),
      trademark_(gui::named<QLabel>("Trademark", tr(kTrademarkNotice), this)),
      trademarkLink_(gui::named<QLabel>("TrademarkLink", tr(kTrademarkNotice), this)),
      notices_(gui::layoutNamed<QVBoxLayout>("LeftSubLayout", 0, kTightSpacing)) {
    graphic->setAlignment(Qt::AlignTop);
    gui::addWidgets(notices_, {copyright_, trademark_, trademarkLink_});
    auto* const all = gui::layoutNamed<QVBoxLayout>("LeftLayout", 0, 0, this);
    all->addWidget(graphic);
    // Holds the picture at the top and pushes the list and the notices to the bottom.
    all->addStretch();
    all->addWidget(pageList);
    all->addLayout(notices_);

    // The order matters: setCopyrightLink() shows the label it chooses, and showCopyright(false)
    // then hides that same label.
    setCopyrightLink({});
    showCopyright(false);
    // Child widgets would otherwise appear together with the panel. After these calls
    // showsNothing() is true.
    graphic->hide();
    pageList->hide();
}

void Gq_WizardLayoutStyle::showCopyright(bool show) {
    const int margin = show ? gui::kFormMargin : 0;
    // A layout keeps its margins even when its widgets are hidden, so they go to 0 to leave no
    // empty strip.
    notices_->setContentsMargins(margin, margin, margin, margin);
    copyright_->setVisible(show);
    (trademark_->isEnabledTo(this) ? trademark_ : trademarkLink_)->setVisible(show);
}

void Gq_WizardLayoutStyle::setCopyrightLink(const QString& text) {
    for (QLabel* label : {trademark_, trademarkLink_}) {
        // Exactly one label is chosen: for an empty text trademark_ compares true with true, and
        // trademarkLink_ false with true. The enabled flag outlasts hiding, so showCopyright() can
        // find the choice again.
        const bool isChosen = (label == trademark_) == text.isEmpty();
        label->setEnabled(isChosen);
        label->setVisible(isChosen);
    }
}

Gq_WizardPageHeadingEntry::Gq_WizardPageHeadingEntry(const QString& title, const QString& description,
                                                     QWidget* parent)
    : QWidget(parent), graphic(gui::named<QLabel>("EntryGraphic", this)) {
    QPalette colors = palette();
    colors.setColor(QPalette::Window, Qt::white);
    // Set together with the white ground, since the text colour of a dark theme could be
    // unreadable on it.
    colors.setColor(QPalette::WindowText, Qt::black);
    setPalette(colors);
    // A child widget doesn't paint its Window colour unless this is set.
    setAutoFillBackground(true);
    setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Fixed);

    auto* const explanation = gui::wrappingLabel("EntryDescription", this);
    explanation->setText(description);
    explanation->setContentsMargins(kDescriptionIndent, 0, 0, 0);
    auto* const texts = gui::layoutNamed<QVBoxLayout>("EntrySubLayout", 0, kTightSpacing);
    gui::addWidgets(texts,
                    {gui::named<QLabel>("EntryLabel", QString("<b>%1</b>").arg(title), this), explanation});
    // Keeps the texts at the top beside a taller picture.
    texts->addStretch();

    auto* const band = gui::layoutNamed<QHBoxLayout>("EntryLayout", gui::kFormMargin, kDescriptionIndent);
    band->addLayout(texts, 1);
    band->addWidget(graphic);

    // The line lies outside the margins of the band, so it runs over the full width.
    auto* const all = gui::layoutNamed<QVBoxLayout>("HeadingLayout", 0, 0, this);
    all->addLayout(band);
    all->addWidget(gui::horizontalLine("HorizontalSeparator", this));
}
