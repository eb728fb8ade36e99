/*
 * Tests the preview's geometry by itself and then the whole dialog with a PDF printer. The fixture
 * draws each page in a colour that tells its index and records which pages were asked for, so a
 * test can check both what was rendered and what is seen. make() comes first in each dialog test,
 * and takeRendered() lets pending events run before it hands over the record and empties it.
 */
#include <QAbstractScrollArea>
#include <QComboBox>
#include <QScrollBar>
#include <QTest>

#include "gui/dialogs/detail/ComboBoxes.h"
#include "gui/dialogs/preview/Gq_PrintPreviewDialog.h"
#include "gui/dialogs/preview/detail/PreviewGeometry.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;
using Dialog = Gq_PrintPreviewDialog;

namespace {

TEST(PreviewGeometry, FitsPagesToTheArea) {
    // A cell is 1000x2000 and the contents are 3000x4000. Less the border of 10, the area is
    // 1500x1000, so the layout fits at min(0.5, 0.25) and one page at min(1.5, 0.5), while a page
    // fills the width at 1.5.
    const gui::PreviewGeometry geometry{{900, 1900}, 2, 3};
    const QSize area(1510, 1010);
    const double zooms[] = {0.25, 0.5, 1.5, 1};
    for (int step = 0; step < 4; ++step) EXPECT_EQ(geometry.zoomForStep(step, area), zooms[step]);
    EXPECT_EQ(geometry.topZoomStep(area), 2);
    // Here a page fills the width at exactly 1, so the step to the factor 1 doesn't shrink it.
    EXPECT_EQ(geometry.topZoomStep({1010, 1010}), 3);
    EXPECT_EQ(geometry.zoomForStep(0, {5, 5}), 0.01);
    // Slot 4 is in row 1, column 1. Its corner at (1050, 2050) becomes (262.5, 512.5), and the
    // fractions are cut off.
    EXPECT_EQ(geometry.pagePosition(4, 0.25), QPoint(262, 512));
    EXPECT_EQ(geometry.contentsSize(0.25), QSize(750, 1000));
}

// Each page is filled with a red that is its index.
class PrintPreview : public GuiTest {
protected:
    // Preview may be a subclass, for tests that override parts of the dialog.
    template <class Preview = Dialog>
    Dialog& make(int pages, QWidget* parent = nullptr) {
        printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
        printer->setOutputFormat(QPrinter::PdfFormat);
        printer->setPageSize(QPageSize(QPageSize::Letter));
        dialog = std::make_unique<Preview>(printer.get(), pages, parent);
        QObject::connect(dialog.get(), &Dialog::printPage, [this](int index, QPainter* painter) {
            rendered << index;
            painter->fillRect(0, 0, printer->width(), printer->height(), QColor(index % 256, 0, 0));
        });
        return *dialog;
    }
    void TearDown() override {
        // The dialog goes first, while the application and the printer it points to still exist.
        dialog.reset();
        GuiTest::TearDown();
    }

    QList<int> takeRendered() {
        settle();
        // The order in which widgets are painted is not part of the test, so the indexes are
        // sorted.
        std::ranges::sort(rendered);
        return std::exchange(rendered, {});
    }
    QWidget& page(int slot) const {
        return child<QWidget>(*dialog, QByteArray("page ") + QByteArray::number(slot));
    }
    // What the slots show, near the far corner of each.
    QList<int> shown() const {
        // Grabbing paints a page at once, so pages not rendered yet are rendered here.
        QList<int> reds;
        for (int slot = 0; slot < dialog->getPreviewPageCount(); ++slot)
            reds << page(slot)
                        .grab()
                        .toImage()
                        .pixelColor(page(slot).width() * 9 / 10, page(slot).height() * 9 / 10)
                        .red();
        return reds;
    }
    QAbstractScrollArea& area() const { return child<QAbstractScrollArea>(*dialog, "previewArea"); }
    QString label() const { return dialog->getPageMofNLabel()->text(); }

    // Declared before the dialog, so that it is destroyed after it.
    std::unique_ptr<QPrinter> printer;
    std::unique_ptr<Dialog> dialog;
    QList<int> rendered;
};

TEST_F(PrintPreview, RendersOnlyThePagesThatComeIntoView) {
    make(10'000).setPageSizeMultiplier(0.5);
    dialog->setPreviewLayout(2, 2);
    showActive(*dialog);
    EXPECT_EQ(takeRendered(), (QList{0, 1, 2, 3}));
    EXPECT_FALSE(dialog->getPreviousPageButton()->isEnabled());

    click(*dialog->getNextPageButton());
    EXPECT_EQ(takeRendered(), QList{4});
    EXPECT_EQ(label(), "Pages 2-5 of 10000");
    // No events run between these steps, so pages that are not rendered yet move from slot to slot
    // too. The first index goes from 1 to 3 and back to 2.
    dialog->onNextPage();
    dialog->onNextPage();
    dialog->onPreviousPage();
    EXPECT_EQ(shown(), (QList{2, 3, 4, 5}));

    takeRendered();
    press(*dialog, "F8, F7, F5, Alt+End");
    // The last first index is 10000 - 4 = 9996.
    EXPECT_EQ(takeRendered(), (QList{9996, 9997, 9998, 9999}));
    EXPECT_FALSE(dialog->getLastPageButton()->isEnabled());
    // The old first index lies beyond the new last one, so the preview returns to page 0. Slot 3
    // has no page to print and stays white, which reads as a red of 255.
    dialog->setPrintablePageCount(3);
    EXPECT_EQ(label(), "Pages 1-4 of 3");
    EXPECT_EQ(shown(), (QList{0, 1, 2, 255}));
}

TEST_F(PrintPreview, ZoomsByClicksKeysAndTheWheelAndPans) {
    showActive(make(1));
    settle();
    const int whole = page(0).width();
    EXPECT_EQ(area().verticalScrollBar()->maximum(), 0);
    EXPECT_FALSE(dialog->getZoomOutButton()->isEnabled());
    QList<int> widths;
    // With one page the clicks lead from the whole layout to the filling page, then to the factor
    // 1, and back the same way. The step for one page is left out, as it would look like the
    // first.
    for (int clicks = 0; clicks < 4; ++clicks) {
        click(page(0));
        widths << page(0).width();
    }
    // The 10 is the shadow's width at the factor 1.
    const int full = dialog->getPageSize().width() + 10;
    EXPECT_THAT(widths, testing::ElementsAre(testing::Gt(whole), full, widths[0], whole));

    // The second press arrives as a double click and has to count as a click of its own, so two
    // steps are taken.
    QTest::mouseDClick(dialog->windowHandle(), Qt::LeftButton, {},
                       area().mapTo(dialog.get(), area().rect().center()));
    EXPECT_EQ(page(0).width(), full);
    dialog->onZoomFull();

    const auto turnWheel = [&](Qt::KeyboardModifiers keys, int delta) {
        QWheelEvent turn({9, 9}, {9, 9}, {}, {0, delta}, {}, keys, Qt::NoScrollPhase, false);
        QApplication::sendEvent(area().viewport(), &turn);
    };
    turnWheel(Qt::ControlModifier, 120);
    EXPECT_EQ(page(0).width(), widths[0]);
    press(*dialog, "F12, Ctrl+Home");
    settle();
    // At the factor 1 and scrolled to the start, the page's corner is just its margin away from
    // the viewport's.
    EXPECT_EQ(page(0).pos(), QPoint(50, 50));
    const QScrollBar& across = *area().horizontalScrollBar();
    const QScrollBar& down = *area().verticalScrollBar();
    turnWheel(Qt::ShiftModifier, -120);
    EXPECT_EQ(across.value(), across.maximum() / 5);
    press(*dialog, "Ctrl+Right, Down");
    // A single step down is a quarter of a cell, and a cell is the page's height with two margins
    // of 50.
    EXPECT_EQ(page(0).pos(), QPoint(50 - across.maximum(), 50 - (dialog->getPageSize().height() + 100) / 4));
    press(*dialog, "Ctrl+End");
    EXPECT_EQ(QPoint(across.value(), down.value()), QPoint(0, down.maximum()));
    // All the zooming and scrolling above rendered the page only once.
    EXPECT_EQ(takeRendered(), QList{0});
}

TEST_F(PrintPreview, ThePageSizeFollowsMultiplierAndOrientationAndFontsThePrinter) {
    make(0);
    EXPECT_EQ(dialog->getPrintablePageCount(), 1);
    // Values out of range are brought to the nearest limit, 0.1 or 4, while NaN and 0 give 2.
    for (const auto& [asked, stored] : {std::pair(0.05, 0.1), {7, 4}, {std::nan(""), 2}, {0, 2}}) {
        dialog->setPageSizeMultiplier(asked);
        EXPECT_EQ(dialog->getPageSizeMultiplier(), stored);
    }
    const QSize upright = dialog->getPageSize();
    // The multiplier is 2 after the loop. Millimetres become inches by 25.4, and an inch has 96
    // pixels.
    EXPECT_EQ(upright.width(), static_cast<int>(printer->widthMM() * 2 * 96 / 25.4));

    int lineInDots = 0;
    QObject::connect(dialog.get(), &Dialog::printPage, [&](int, QPainter* painter) {
        // 72 points are an inch, so a line should be about as many dots high as the printer's
        // resolution. The wide tolerance allows for differences between fonts.
        painter->setFont(QFont(QApplication::font().family(), 72));
        lineInDots = painter->fontMetrics().height();
    });
    dialog->show();
    takeRendered();
    EXPECT_NEAR(lineInDots, printer->resolution() * 1.2, printer->resolution() * 0.3);
    click(*dialog->getPageOrientationButton());
    EXPECT_EQ(dialog->getPageSize(), upright.transposed());
    EXPECT_EQ(takeRendered(), QList{0});
}

TEST_F(PrintPreview, TheComboBoxOffersLayoutsAndShowsTheChosenOne) {
    make(9).setPageSizeMultiplier(0.3);
    dialog->addPreviewLayout(1, 1, "Grid");
    // The same name again changes the entry from 1x1 to 3x3 and adds no second one.
    dialog->addPreviewLayout(3, 3, "Grid");
    dialog->setPreviewLayout(3, 2);
    dialog->show();
    QComboBox& combo = *dialog->getPreviewLayoutCombo();
    EXPECT_EQ(gui::entriesOf(combo), (QStringList{"One Page", "Two Pages (1x2)", "Two Pages (2x1)",
                                                  "4 Pages (2x2)", "Grid", "6 Pages (3x2)"}));
    dialog->onLastPage();
    // Typing a letter selects the entry that starts with it. The nine pages of the grid then force
    // the first index back to 0.
    QTest::keyClick(&combo, Qt::Key_G);
    EXPECT_EQ(label(), "Pages 1-9 of 9");
    // In a dialog that is shown, this alone leaves the grid as it is; onPreviewLayoutChange()
    // applies the choice.
    dialog->setPreviewLayout(1, 1);
    EXPECT_EQ(dialog->getPreviewPageCount(), 9);
    dialog->onPreviewLayoutChange();
    EXPECT_EQ(label(), "Page 1 of 9");
    EXPECT_FALSE(page(1).isVisible());

    takeRendered();
    dialog->setUpdatesEnabled(false);
    dialog->setFirstVisiblePageIndex(5);
    // Clamped to 8, the last of nine pages. Page 5 was never painted, so it is never rendered.
    dialog->setFirstVisiblePageIndex(99);
    EXPECT_EQ(takeRendered(), QList<int>());
    dialog->setUpdatesEnabled(true);
    EXPECT_EQ(takeRendered(), QList{8});
}

TEST_F(PrintPreview, GoesOnPaintingWhenAnUpdateWasDueAsUpdatesWereDisabled) {
    struct PaintCounter : QObject {
        bool eventFilter(QObject*, QEvent* event) override {
            paints += event->type() == QEvent::Paint;
            // Returning false lets the event go on to the page, which still paints itself.
            return false;
        }
        int paints = 0;
    } counter;
    showActive(make(1));
    settle();
    page(0).installEventFilter(&counter);
    // Leaves an update pending at the moment updates are disabled, which is the case under test.
    dialog->update();
    dialog->setUpdatesEnabled(false);
    settle();
    dialog->setUpdatesEnabled(true);
    // Paints caused by enabling the updates don't count, only those that follow the request below.
    counter.paints = 0;
    page(0).update();
    EXPECT_TRUE(eventually([&] { return counter.paints > 0; }));
}

TEST_F(PrintPreview, CoversItsParentAndDoesWithoutRefusedWidgets) {
    struct Bare : Dialog {
        using Dialog::Dialog;
        // Refuses each tool bar widget but the help button, so the getters of the others return
        // null.
        bool okToCreateToolBarWidget(const char* name) override { return qstrcmp(name, "helpButton") == 0; }
        void help() override { setWindowTitle("helped"); }
    };
    QWidget window;
    window.move(20, 30);
    window.resize(400, 300);
    window.show();
    showActive(make<Bare>(3, &window));
    EXPECT_EQ(QRect(dialog->pos(), dialog->size()), QRect(20, 30, 400, 300));
    EXPECT_FALSE(dialog->getPageMofNLabel() || dialog->getPreviewLayoutCombo() ||
                 dialog->getNextPageButton());
    dialog->enableF1Help();
    // The keys have to work without the buttons that do the same.
    press(*dialog, "Alt+PgDown, F1");
    EXPECT_EQ(dialog->getFirstVisiblePageIndex(), 1);
    EXPECT_TRUE(eventually([&] { return dialog->windowTitle() == "helped"; }));
    // The window is the dialog's parent and would delete it at the end of this scope, and the
    // fixture's pointer would then delete it again.
    dialog.reset();
}

TEST_F(PrintPreview, IsAcceptedOnlyWhenThePrintersDialogIs) {
    make(1).setPageSizeMultiplier(0.3);
    for (const auto result : {QDialog::Accepted, QDialog::Rejected}) {
        // The handlers are set up before exec(), which blocks: the first serves the preview, and
        // its Alt+P opens the printer's dialog for the second.
        expectDialog([](QDialog& preview) {
            showActive(preview);
            press(preview, "Alt+P");
        });
        expectDialog([&](QDialog& printers) { printers.done(result); });
        EXPECT_EQ(dialog->exec(), result);
    }
}

TEST_F(PrintPreview, PagesTooLargeForTheMemoryAreToldOfOnce) {
    make(2).setPreviewLayout(1, 2);
    // Four metres square, which makes an image too large to allocate.
    printer->setPageSize(QPageSize(QSizeF(4000, 4000), QPageSize::Millimeter));
    expectBox();
    dialog->show();
    EXPECT_TRUE(eventually([&] { return !boxes.isEmpty(); }));
    // value(0) gives an empty box if none came, so the check fails without a crash.
    EXPECT_TRUE(boxes.value(0).text.startsWith("There is not enough memory"));
    // A page without an image is not asked for, so printPage is not emitted.
    EXPECT_EQ(takeRendered(), QList<int>());
}

}  // namespace
