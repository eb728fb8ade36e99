#include "gui/docview/Gq_MvFloatingViewFrame.h"

#include <QCloseEvent>
#include <QStatusBar>
#include <QToolBar>

#include "gui/appfw/commands/Gq_MenuDataBuilder.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/Gq_MvMdiViewFrame.h"
#include "gui/docview/detail/CommandBars.h"

Gq_MvFloatingViewFrame::Gq_MvFloatingViewFrame(Gq_MvMdiViewFrame* mdiFrame, const char* name)
    : Gq_MvViewFrame(nullptr, name, Qt::Window),
      origin_(mdiFrame),
      bars_(std::make_unique<gui::CommandBars>(*this)) {
    if (mdiFrame) setWindowIcon(mdiFrame->windowIcon());
    if (const Gq_MainFrame* mainFrame = Gq_MainFrame::getInstance()) {
        setIconSize(mainFrame->iconSize());
        connect(mainFrame, &QMainWindow::iconSizeChanged, this, &QMainWindow::setIconSize);
    }
}

Gq_MvFloatingViewFrame::~Gq_MvFloatingViewFrame() = default;

void Gq_MvFloatingViewFrame::initialize() {
    initializeMenuBar();
    initializeToolBars();
    initializeStatusBar();
    defineCmdTargets();
}

Gq_MenuData* Gq_MvFloatingViewFrame::getMenuData() {
    auto* const data = new Gq_MenuData(false, this);
    Gq_MenuDataBuilder(*data, this).begin().beginPopup(tr("&File")).item(fileCloseName()).endPopup().end();
    return data;
}

void Gq_MvFloatingViewFrame::initializeMenuBar() { bars_->setMenus(getMenuData()); }

void Gq_MvFloatingViewFrame::initializeToolBars() { addToolBar(tr("Tools")); }

void Gq_MvFloatingViewFrame::initializeStatusBar() { statusBar(); }

void Gq_MvFloatingViewFrame::onPopupMenuAboutToShow(QMenu* popupMenu) { bars_->updatePopup(popupMenu); }

void Gq_MvFloatingViewFrame::onCmdStatusLineAndToolTipTextRequested(int cmdId) { bars_->answerTexts(cmdId); }

void Gq_MvFloatingViewFrame::onCmdHelpFileNameAndTopicRequested(int cmdId) { bars_->answerHelp(cmdId); }

void Gq_MvFloatingViewFrame::onShowStatusLineHelp(const QString& statusLineHelp) {
    bars_->showStatus(statusLineHelp);
}

void Gq_MvFloatingViewFrame::onClearStatusLineHelp() { bars_->showStatus({}); }

void Gq_MvFloatingViewFrame::onCmdActivated(int cmdId) {
    if (!bars_->answersFor(cmdId)) return;
    processDoCmdRequest(cmdId);
    Gq_MvMainFrame::requestCmdWidgetUpdate();
}

void Gq_MvFloatingViewFrame::onViewStatusBarCmd() {
    const bool wasShown = bars_->isStatusBarShown();
    statusBar()->setVisible(!wasShown);
}

void Gq_MvFloatingViewFrame::onUpdateViewStatusBarCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setCheck(bars_->isStatusBarShown());
}

void Gq_MvFloatingViewFrame::updateCmdWidgets() { bars_->updateToolBars(); }

void Gq_MvFloatingViewFrame::moveToMainWindow() {
    if (!centralWidget() || isClosed() || !origin_ || origin_->isClosed()) return;
    Gq_MvMdiViewFrame& origin = *std::exchange(origin_, nullptr);
    // Floating again, even before this frame has closed, takes a new one.
    origin.floatingFrame_ = nullptr;
    moveContentsTo(origin);
    origin.show();
    origin.setActiveWindow();
    origin.setFocus();
    // Later, since one of its own buttons may have called this.
    QTimer::singleShot(0, this, &QWidget::close);
}

void Gq_MvFloatingViewFrame::closeEnded(bool closed) {
    Gq_MvViewFrame::closeEnded(closed);
    if (closed && origin_ && origin_->isFloating()) origin_->close();
}
