#pragma once

#include <QPainter>
#include <QPrinter>
#include <QTimer>

#include "gui/dialogs/Gq_Dialog.h"

class Gq_PrintPreviewButtonArea;
class Gq_PrintPreviewPage;
class Gq_PrintPreviewPageArea;
class QComboBox;
class QLabel;
class QToolBar;
class QToolButton;

// Shows pages as a printer would print them. It asks for each with printPage() when that comes into view, so
// the length of the document costs nothing. It prints nothing itself: it is accepted when the user has
// confirmed the printer's dialog, and the caller then prints.
class DORVEL_API Gq_PrintPreviewDialog : public Gq_Dialog {
    Q_OBJECT

public:
    // The printer stays the caller's, and must outlive the dialog.
    Gq_PrintPreviewDialog(QPrinter* printer, int printablePageCount, QWidget* parent = nullptr,
                          const char* name = nullptr);

    // The widgets of the tool bar are null until the dialog is first shown, and where okToCreateToolBarWidget
    // has said no.
    QToolBar* getButtonArea() const;
    QToolButton* getPrintButton() const { return button("printButton"); }
    QToolButton* getSetupButton() const { return button("setupButton"); }
    QToolButton* getPageOrientationButton() const { return button("pageOrientationButton"); }
    QComboBox* getPreviewLayoutCombo() const;
    QToolButton* getZoomInButton() const { return button("zoomInButton"); }
    QToolButton* getZoomOutButton() const { return button("zoomOutButton"); }
    QToolButton* getZoomFullButton() const { return button("zoomFullButton"); }
    QLabel* getPageMofNLabel() const;
    QToolButton* getFirstPageButton() const { return button("firstButton"); }
    QToolButton* getPreviousPageButton() const { return button("previousButton"); }
    QToolButton* getNextPageButton() const { return button("nextButton"); }
    QToolButton* getLastPageButton() const { return button("lastButton"); }
    QToolButton* getHelpButton() const { return button("helpButton"); }
    QToolButton* getCloseButton() const { return button("closeButton"); }

    QPrinter* getPrinter() const { return printer_; }
    // At least 1.
    int getPrintablePageCount() const;
    void setPrintablePageCount(int count);
    // Counted from 0.
    int getFirstVisiblePageIndex() const;
    void setFirstVisiblePageIndex(int index);
    // How many pages are shown at once.
    int getPreviewPageCount() const;

    // The pixels in which a page is rendered: its size on the screen times the multiplier. That lies between
    // 0.1 and 4; it is 2 at first, and for a value that isn't positive.
    QSize getPageSize() const;
    double getPageSizeMultiplier() const { return multiplier_; }
    void setPageSizeMultiplier(double multiplier);

    // Whether the dialog takes the place and size of its parent's window, as it does at first.
    bool coverParentPlacementFlag() const { return coversParent_; }
    void setCoverParentPlacementFlag(bool cover) { coversParent_ = cover; }

    virtual void getPreviewLayout(int& rows, int& columns) const;
    // Once the combo box exists this only chooses its entry, which onPreviewLayoutChange() then shows.
    virtual void setPreviewLayout(int rows, int columns);
    // These change what the layout combo box offers.
    virtual void removeAllPreviewLayouts();
    virtual void addPreviewLayout(int rows, int columns, const QString& name);
    virtual void addPreviewLayout(int rows, int columns);
    virtual void setPreviewLayoutComboEnabled(bool enabled);

    virtual QString getPrintButtonToolTip();
    // The text "Page 1 of 5" or "Pages 1-2 of 5" in the tool bar. `firstIndex` is counted from 0.
    virtual QString getPageMofNString(int firstIndex, int count, int total);
    // Asked with the name of each widget of the tool bar before it is made, with "sep1" to "sep5" for the
    // separators, and at last with "end".
    virtual bool okToCreateToolBarWidget(const char* name);
    // Enables the buttons that have something to do at the moment, and brings the page numbers up to date.
    virtual void updateToolBarWidgets();

    // While updates are off no page is rendered. Hides QWidget's, which isn't virtual.
    void setUpdatesEnabled(bool enable);

public slots:
    virtual void onPrint();
    virtual void onSetup();
    virtual void onPageOrientation();
    virtual void onPreviewLayoutChange();
    // Previous and Next turn by one page, however many are shown.
    virtual void onFirstPage();
    virtual void onPreviousPage();
    virtual void onNextPage();
    virtual void onLastPage();
    virtual void onZoomIn();
    virtual void onZoomOut();
    // Full shows all pages of the layout at once, Detailed a page in the size of getPageSize().
    virtual void onZoomFull();
    virtual void onZoomDetailed();
    // These scroll the view: to an edge, by a screenful (Large) or by a little (Small).
    virtual void onPanTop();
    virtual void onPanBottom();
    virtual void onPanTopLeft();
    virtual void onPanBottomLeft();
    virtual void onPanLeftEdge();
    virtual void onPanRightEdge();
    virtual void onPanUpLarge();
    virtual void onPanDownLarge();
    virtual void onPanLeftLarge();
    virtual void onPanRightLarge();
    virtual void onPanUpSmall();
    virtual void onPanDownSmall();
    virtual void onPanLeftSmall();
    virtual void onPanRightSmall();
    virtual void onRefresh();
    // To be called when the printer's page has changed.
    void updatePageAttributes();

signals:
    // For derived classes: the dialog itself doesn't emit it.
    void pageIndexChanged();
    // Emitted when a page is to be shown, counted from 0. Paint it as on the printer, in the printer's
    // coordinates. Don't keep the painter, and don't run the event loop: the page is being painted.
    void printPage(int pageIndex, QPainter* painter, QPrinter* printer, Gq_PrintPreviewDialog* dialog);

protected:
    friend class Gq_PrintPreviewPageArea;
    void drawPage(Gq_PrintPreviewPage* page);
    virtual void createToolBarWidgets();

    void polish() override;
    bool restoreWidgetState() override;
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private slots:
    void updatePrintAreaTransform();

private:
    QToolButton* button(const char* name) const;
    void bindKeys();
    bool askForPrinter(QWidget* parent);
    void warnOfMemory();

    QPrinter* printer_;
    Gq_PrintPreviewButtonArea* buttonArea_;
    Gq_PrintPreviewPageArea* pageArea_;
    QTimer afterResize_;
    double multiplier_;
    bool coversParent_ = true;
};
