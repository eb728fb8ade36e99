// The dialogs that have pages: property sheet, wizard and print preview.
#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

#include "examples/widget_gallery/DialogSamples.h"
#include "examples/widget_gallery/Gallery.h"
#include "gui/appfw/images/Gq_ImageManager.h"
#include "gui/dialogs/preview/Gq_PrintPreviewDialog.h"
#include "gui/dialogs/propsheet/Gq_PropSheet.h"
#include "gui/dialogs/propsheet/Gq_PropSheetEvent.h"
#include "gui/dialogs/widgets/Gq_ColorPicker.h"
#include "gui/dialogs/wizard/Gq_Wizard.h"

namespace {

// The preview and the printing loop share this number, so both have the same pages.
constexpr int kPreviewPages = 6;

class GeneralPage : public QWidget {
public:
    explicit GeneralPage(QWidget* parent) : QWidget(parent) {
        auto* const rows = new QFormLayout(this);
        rows->addRow(new QCheckBox("Look for the chain at the &start"));
        rows->addRow(new QCheckBox("&Read back after configuring"));
    }
};

class ColorPage : public QWidget {
public:
    explicit ColorPage(QWidget* parent) : QWidget(parent) {
        auto* const rows = new QFormLayout(this);
        rows->addRow("&Signals:", new Gq_ColorPicker(this));
        rows->addRow("&Trigger:", new Gq_ColorPicker(this, nullptr, true, true));
    }
};

// Takes part in the sheet's validation: the sheet sends an event, and the page objects by setting
// an error text on it.
class ServerPage : public QWidget {
public:
    explicit ServerPage(QWidget* parent) : QWidget(parent) {
        auto* const rows = new QFormLayout(this);
        rows->addRow("&Machine:", new QLineEdit("localhost"));
        rows->addRow("&Port:", port_);
    }

protected:
    void customEvent(QEvent* event) override {
        const auto* told = dynamic_cast<Gq_PropSheetEvent*>(event);
        // One comparison covers the whole range, because toUShort() gives 0 for whatever it cannot
        // convert: "many", "-1" and "70000" fail just as "0" does. The cast yields null for events
        // of other kinds, which are passed over.
        if (told && told->getPseType() == Gq_PropSheetEvent::PseValidate && port_->text().toUShort() == 0)
            told->getPropSheet()->setPropPageValidationError("The port must be a number from 1 to 65535.");
    }

private:
    // Made before the constructor's body runs, so it can be added there; the page's layout then
    // makes it a child of the page.
    QLineEdit* port_ = new QLineEdit("50001");
};

// Lets the sheet make the page itself when it calls createPropPage. Page needs a constructor that
// takes the parent widget.
template <class Page>
class ItemFor : public Gq_PropItem {
public:
    ItemFor(const QString& name, const QString& subTitle) : Gq_PropItem(name, name, subTitle) {
        // The item's name is also its help topic, so renaming an item needs the same change in the
        // help map.
        setHelpFileNameAndTopic(Gq_Application::getInstance()->getHelpFileName(), name);
    }
    QWidget* createPropPage(QWidget* parent) override { return new Page(parent); }
};

// A piece of the splash screen, with one of its chips.
QImage wizardPicture(bool isLarge) {
    const QImage splash = Gq_ImageManager::loadDorvelImage("gq-splash-screen");
    if (!isLarge) return splash.copy(210, 20, 60, 60);
    // The piece is 270 wide and 102 high; the quarter turn makes it 102 wide and 270 high, to
    // stand beside a page.
    return splash.copy(195, 1, 270, 102).transformed(QTransform().rotate(90));
}

// Returns a page without a parent, which the caller has to hand on. The stretch at the end keeps
// the text and field at the top when the page is taller than they are.
QWidget* wizardText(const QString& text, QWidget* field = nullptr) {
    auto* const page = new QWidget;
    auto* const column = new QVBoxLayout(page);
    auto* const label = new QLabel(text);
    label->setWordWrap(true);
    column->addWidget(label);
    if (field) column->addWidget(field);
    column->addStretch();
    page->setMinimumSize(380, 160);
    return page;
}

QString runWizard(GalleryWindow& window, Gq_Wizard::LayoutStyle style) {
    Gq_Wizard wizard("New Project", &window);
    wizard.setLayoutStyle(style);
    // Ends up inside the second page, so its text has to be read while the wizard still exists.
    auto* const name = new QLineEdit("counter");
    const struct {
        const char* title;
        const char* description;
        QWidget* widget;
    } pages[] = {
        {"Welcome", "",
         wizardText("<h3>Welcome</h3>This wizard only pretends to make a project. Press Next.")},
        {"Name", "The project's files will be named after it.",
         wizardText("What shall the project be called?", name)},
        {"Options", "They can be changed later.",
         wizardText("One more question.", new QCheckBox("&Open it at once"))},
        {"Summary", "", wizardText("<h3>That is all</h3>Press Finish, and the status line tells the name.")},
    };
    for (const auto& [title, description, widget] : pages) {
        auto* const page = new Gq_WizardPage(&wizard, title, widget);
        page->setPageDescription(description);
        // Only Name and Options have a description. In the style with headings they get the small
        // picture, while Welcome and Summary get the large one.
        const bool hasHeading = style == Gq_Wizard::LayoutHeadings && *description;
        if (style == Gq_Wizard::LayoutHeadings) page->setPageGraphic(wizardPicture(!hasHeading));
        // Turns the large picture back by a quarter, so here it lies flat again, 270 by 102. The
        // plain style sets no picture.
        if (style == Gq_Wizard::LayoutPageList)
            page->setPageGraphic(wizardPicture(true).transformed(QTransform().rotate(-90)));
        wizard.addPage(page);
    }
    return wizard.exec() == QDialog::Accepted ? "Project " + name->text() : "Cancelled";
}

// Serves both the preview and the printer, so the two show the same. The index counts from 0, the
// number on the page from 1.
void paintPage(int index, QPainter* painter, QPrinter* printer) {
    const QRect page(0, 0, printer->width(), printer->height());
    // Dots per inch, so the frame lies half an inch inside the page at any resolution.
    const int inch = printer->resolution();
    painter->drawRect(page.adjusted(inch / 2, inch / 2, -inch / 2, -inch / 2));
    painter->setFont(QFont(painter->font().family(), 200));
    painter->drawText(page, Qt::AlignCenter, QString::number(index + 1));
    painter->setFont(QFont(painter->font().family(), 12));
    painter->drawText(inch, inch, "Twelve points. Click to zoom in, and again to zoom out.");
}

}  // namespace

QString runPropertySheet(GalleryWindow& window) {
    Gq_PropSheet sheet(Gq_PropSheet::getStandardPreferencesText(), &window, false, true, nullptr,
                       "Preferences");
    Gq_PropItem* const general = new ItemFor<GeneralPage>("General", "What the program does by itself.");
    sheet.addItem(general, true, Gq_PropSheet::ItemExpanded);
    // The first argument is the parent: Colours goes below General, which has to be in the sheet
    // already.
    sheet.addItem(general, new ItemFor<ColorPage>("Colours", "How waveforms are drawn."));
    sheet.addItem(new ItemFor<ServerPage>("Server", "Enter a port that is no number, and press OK."));
    return sheet.exec() == QDialog::Accepted ? "All pages have agreed" : "Cancelled";
}

QString runPlainWizard(GalleryWindow& window) { return runWizard(window, Gq_Wizard::LayoutPlain); }

QString runWizardWithList(GalleryWindow& window) { return runWizard(window, Gq_Wizard::LayoutPageList); }

QString runWizardWithHeadings(GalleryWindow& window) { return runWizard(window, Gq_Wizard::LayoutHeadings); }

QString runPrintPreview(GalleryWindow& window) {
    QPrinter* const printer = Gq_Application::getInstance()->getPrinter();
    Gq_PrintPreviewDialog preview(printer, kPreviewPages, &window);
    QObject::connect(&preview, &Gq_PrintPreviewDialog::printPage, paintPage);
    preview.setPreviewLayout(1, 2);
    if (preview.exec() != QDialog::Accepted) return "Not printed";

    QPainter painter;
    if (!painter.begin(printer)) return "The printer does not work";
    for (int index = 0; index < kPreviewPages; ++index) {
        // The printer begins with a page of its own. A call before the first one would put out an
        // empty sheet, so six pages take five calls.
        if (index > 0) printer->newPage();
        paintPage(index, &painter, printer);
    }
    // Ending the painter finishes the print job, and its result decides the message.
    return painter.end() ? "Printed" : "Printing has failed";
}
