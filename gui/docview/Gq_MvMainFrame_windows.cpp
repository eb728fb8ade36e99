// The commands of the Window menu.
#include <QListWidget>
#include <QMdiSubWindow>
#include <QStyle>
#include <algorithm>

#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/detail/Closing.h"
#include "gui/dialogs/Gq_QueryListDialog.h"
#include "gui/docview/Gq_MvFactory.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/Gq_MvView.h"
#include "gui/docview/detail/Commands.h"
#include "gui/docview/detail/Gq_MvTabBar.h"
#include "gui/docview/detail/Gq_MvWorkspace.h"

namespace {

constexpr gui::CommandRange kListedWindows{"window-list-window", 9};
constexpr char kMoreWindowsCommand[] = "window-more-windows";

class Gq_SelectWindowsDlg : public Gq_QueryListDialog {
public:
    explicit Gq_SelectWindowsDlg(QWidget* parent) : Gq_QueryListDialog(ListBox, parent) {
        const Gq_Application* const application = Gq_Application::getInstance();
        setHelpFileNameAndTopic(application ? application->getHelpFileName() : QString(),
                                "gq-select-window-dlg");
        setSaveAndRestorePlacementFlag(true);
        setCaption(Gq_MvMainFrame::tr("Select Window"));
        setTopLabelText(Gq_MvMainFrame::tr("&Select Window"));
        connect(getListBox(), &QListWidget::itemDoubleClicked, this, &QDialog::accept);
    }

protected:
    QString getWidgetPlacementKey() const override { return "Settings/SelectWinDlgPlacement"; }
};

// Neither minimized nor left empty by floating.
bool takesRoom(const Gq_MvViewFrame* frame) {
    return frame->centralWidget() && !frame->parentWidget()->isMinimized();
}

}  // namespace

void Gq_MvMainFrame::defineWindowCmdTargets() {
    const gui::CommandBinding bindings[] = {
        {windowNewName(), SLOT(onWindowNewCmd()), SLOT(onUpdateWindowNewCmd(Gq_MvCmdWidget*))},
        {windowCloseName(), SLOT(onWindowCloseCmd()), SLOT(onUpdateWindowCloseCmd(Gq_MvCmdWidget*))},
        {windowCloseOthersName(), SLOT(onWindowCloseOthersCmd()),
         SLOT(onUpdateWindowCloseOthersCmd(Gq_MvCmdWidget*))},
        {windowCloseAllName(), SLOT(onWindowCloseAllCmd()), SLOT(onUpdateWindowCloseAllCmd(Gq_MvCmdWidget*))},
        {windowNextName(), SLOT(onWindowNextCmd()), SLOT(onUpdateWindowNextCmd(Gq_MvCmdWidget*))},
        {windowPreviousName(), SLOT(onWindowPreviousCmd()), SLOT(onUpdateWindowPreviousCmd(Gq_MvCmdWidget*))},
        {windowMaximizeName(), SLOT(onWindowMaximizeCmd()), SLOT(onUpdateWindowMaximizeCmd(Gq_MvCmdWidget*))},
        {windowMinimizeAllName(), SLOT(onWindowMinimizeAllCmd()),
         SLOT(onUpdateWindowMinimizeAllCmd(Gq_MvCmdWidget*))},
        {windowCascadeName(), SLOT(onWindowCascadeCmd()), SLOT(onUpdateWindowCascadeCmd(Gq_MvCmdWidget*))},
        {windowTileHorizontallyName(), SLOT(onWindowTileHorizontallyCmd()),
         SLOT(onUpdateWindowTileHorizontallyCmd(Gq_MvCmdWidget*))},
        {windowTileVerticallyName(), SLOT(onWindowTileVerticallyCmd()),
         SLOT(onUpdateWindowTileVerticallyCmd(Gq_MvCmdWidget*))},
    };
    for (const auto& [name, handler, updater] : bindings) {
        defineCmdHandler(name, handler);
        defineCmdUpdater(name, updater);
    }
    defineCmdUpdater(windowListName(), SLOT(onUpdateWindowList(Gq_MvCmdWidget*)));
    defineCmdHandlerRange(kListedWindows.baseName, 1, kListedWindows.count, SLOT(onWindowNameSelected(int)));
    defineCmdHandler(kMoreWindowsCommand, SLOT(onWindowMoreWindows()));
}

Gq_MvModel* Gq_MvMainFrame::modelOfActiveWindow() const {
    const Gq_MvMdiViewFrame* const frame = getActiveMdiViewFrame();
    if (!frame) return nullptr;
    return frame->getActiveModel() ? frame->getActiveModel() : frame->getFirstModel();
}

void Gq_MvMainFrame::onWindowNewCmd() {
    if (Gq_MvModel* const model = modelOfActiveWindow(); model && model->getFactory())
        model->getFactory()->createViewsAndFrames(model);
}

void Gq_MvMainFrame::onUpdateWindowNewCmd(Gq_MvCmdWidget* cmdWidget) {
    const Gq_MvModel* const model = modelOfActiveWindow();
    cmdWidget->setEnabled(getMdiViewFrameCount() > 0 && model && model->getFactory());
}

void Gq_MvMainFrame::onWindowCloseCmd() {
    if (const QWidget* active = workspace_->activeWindow()) active->parentWidget()->close();
}

void Gq_MvMainFrame::onUpdateWindowCloseCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 0);
}

void Gq_MvMainFrame::onWindowCloseOthersCmd() {
    workspace_->activate(tabBar_->contextFrame());
    doCloseOthersActions();
}

void Gq_MvMainFrame::onUpdateWindowCloseOthersCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 1);
}

void Gq_MvMainFrame::onWindowCloseAllCmd() { doCloseAllWindowsActions(); }

void Gq_MvMainFrame::onUpdateWindowCloseAllCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 0);
}

void Gq_MvMainFrame::doCloseAllWindowsActions() {
    Gq_MvDataCollector collector(Gq_MvDataCollector::WantModifiedFileData);
    getModifiedFileData(collector);
    if (settleModifiedFiles(collector)) doCloseAllWindowsPrimitive();
}

void Gq_MvMainFrame::doCloseOthersActions() {
    Gq_MvDataCollector collector(Gq_MvDataCollector::WantModifiedFileData);
    collectModifiedFiles(collector, workspace_->activeWindow());
    if (settleModifiedFiles(collector)) doCloseOthersWindowsPrimitive();
}

void Gq_MvMainFrame::getModifiedFileData(Gq_MvDataCollector& collector) {
    collectModifiedFiles(collector, nullptr);
}

// A document that has a view in the kept window, or in a floating one, stays open.
void Gq_MvMainFrame::collectModifiedFiles(Gq_MvDataCollector& collector, const QWidget* kept) const {
    QHash<Gq_MvModel*, int> closingViews;
    for (const QMdiSubWindow* window : workspace_->openWindows()) {
        const auto* frame = qobject_cast<Gq_MvMdiViewFrame*>(window->widget());
        if (!frame || frame == kept) continue;
        for (const Gq_MvView* view : frame->getViews()) {
            Gq_MvModel* const model = view->getModel();
            if (model && model->isModified() && ++closingViews[model] == model->getViewCount())
                collector.addModifiedFileData(model, model->getNonEmptyFileName());
        }
    }
}

bool Gq_MvMainFrame::settleModifiedFiles(Gq_MvDataCollector& collector) {
    const gui::Closing closing(gui::Closing::kDocuments);
    const Gq_MvModifiedFileChoice choice = collector.getModifiedFileDataCount() > 0
                                               ? getUsersModifiedFileChoice(collector)
                                               : Gq_MvModifiedFileChoice();
    return choice.continueWithOperation() && doModifiedFileChoicePrimitive(choice);
}

Gq_MvModifiedFileChoice Gq_MvMainFrame::getUsersModifiedFileChoice(Gq_MvDataCollector& collector) {
    return Gq_MvModifiedFileChoice::getUsersChoice(collector, this);
}

void Gq_MvMainFrame::doCloseAllWindowsPrimitive() { closeWindows(nullptr, false); }

void Gq_MvMainFrame::doCloseOthersWindowsPrimitive() { closeWindows(workspace_->activeWindow(), false); }

bool Gq_MvMainFrame::closeWindows(const QWidget* kept, bool alsoEmptyFrames) {
    const QList<QMdiSubWindow*> windows = workspace_->openWindows();
    for (const QPointer<QMdiSubWindow>& window :
         QList<QPointer<QMdiSubWindow>>(windows.begin(), windows.end())) {
        if (!window || window->widget() == kept) continue;
        const auto* frame = qobject_cast<QMainWindow*>(window->widget());
        if ((alsoEmptyFrames || (frame && frame->centralWidget())) && !window->close()) return false;
    }
    return true;
}

void Gq_MvMainFrame::onWindowNextCmd() {
    workspace_->activateNextSubWindow();
    showWindowOfTab(activeTab());
}

void Gq_MvMainFrame::onUpdateWindowNextCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 1);
}

void Gq_MvMainFrame::onWindowPreviousCmd() {
    workspace_->activatePreviousSubWindow();
    showWindowOfTab(activeTab());
}

void Gq_MvMainFrame::onUpdateWindowPreviousCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 1);
}

void Gq_MvMainFrame::onWindowMaximizeCmd() {
    Gq_MvMdiViewFrame* const frame = getActiveMdiViewFrame();
    if (!frame) return;
    frame->getSubWindow()->showMaximized();
    workspace_->activate(frame);
}

void Gq_MvMainFrame::onUpdateWindowMaximizeCmd(Gq_MvCmdWidget* cmdWidget) {
    const Gq_MvMdiViewFrame* const frame = getActiveMdiViewFrame();
    cmdWidget->setEnabled(getMdiViewFrameCount() > 0 && frame && frame->centralWidget() &&
                          !frame->getSubWindow()->isMaximized());
}

void Gq_MvMainFrame::onWindowMinimizeAllCmd() {
    if (const QWidget* active = workspace_->activeWindow()) active->parentWidget()->showNormal();
    for (const Gq_MvViewFrame* frame : getMdiViewFrames())
        if (takesRoom(frame)) frame->parentWidget()->showMinimized();
}

void Gq_MvMainFrame::onUpdateWindowMinimizeAllCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 0 && std::ranges::any_of(getMdiViewFrames(), takesRoom));
}

void Gq_MvMainFrame::onWindowCascadeCmd() { workspace_->cascadeSubWindows(); }

void Gq_MvMainFrame::onUpdateWindowCascadeCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 1);
}

void Gq_MvMainFrame::onWindowTileVerticallyCmd() { workspace_->tileSubWindows(); }

void Gq_MvMainFrame::onUpdateWindowTileVerticallyCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 1);
}

void Gq_MvMainFrame::onWindowTileHorizontallyCmd() {
    const std::vector<Gq_MvViewFrame*> frames = getMdiViewFrames();
    if (frames.size() <= 1) return onWindowMaximizeCmd();
    QList<QWidget*> windows;
    for (const Gq_MvViewFrame* frame : frames)
        if (takesRoom(frame)) windows.prepend(frame->parentWidget());
    for (QWidget* window : windows)
        if (window->isMaximized()) window->showNormal();

    // Windows that need more than their share push the others down, and then there is a scroll bar.
    const QSize room = workspace_->maximumViewportSize();
    const int share = room.height() / static_cast<int>(frames.size());
    const auto heightOf = [&](const QWidget* window) {
        return std::max(window->minimumSizeHint().height(), share);
    };
    const bool scrolls =
        std::ranges::any_of(windows, [&](const QWidget* window) { return heightOf(window) > share; });
    const int width = room.width() - (scrolls ? style()->pixelMetric(QStyle::PM_ScrollBarExtent) : 0);
    int top = 0;
    for (QWidget* window : windows) {
        window->setGeometry(0, top, width, heightOf(window));
        top += heightOf(window);
    }
}

void Gq_MvMainFrame::onUpdateWindowTileHorizontallyCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(getMdiViewFrameCount() > 1);
}

int Gq_MvMainFrame::activeTab() const {
    return std::max(tabBar_->findFrameTab(workspace_->activeWindow()), 0);
}

void Gq_MvMainFrame::onUpdateWindowList(Gq_MvCmdWidget* cmdWidget) {
    for (int index = 0; index < std::min(tabBar_->count(), kListedWindows.count); ++index) {
        const QString text = gui::numberedItem(index, tabBar_->frameAt(index)->caption());
        cmdWidget->getMenuManipulatorRef().addReplacement(cmdWidget->getCmdId(), kListedWindows.idOf(index),
                                                          text, {}, {}, nullptr, index == activeTab());
    }
    if (tabBar_->count() > kListedWindows.count)
        cmdWidget->addMenuItemReplacement(gui::commandId(kMoreWindowsCommand), tr("&Windows..."));
}

void Gq_MvMainFrame::onWindowNameSelected(int id) { showWindowOfTab(kListedWindows.indexOf(id)); }

void Gq_MvMainFrame::showWindowOfTab(int index) {
    Gq_MvMdiViewFrame* const frame = tabBar_->frameAt(index);
    if (!frame || !frame->getSubWindow()) return;
    frame->getSubWindow()->isMinimized() ? frame->getSubWindow()->showNormal() : frame->show();
    workspace_->activate(frame);
}

void Gq_MvMainFrame::onWindowMoreWindows() {
    const gui::DialogHolder dialog(new Gq_SelectWindowsDlg(this));
    for (int index = 0; index < tabBar_->count(); ++index)
        dialog->addItem(tabBar_->frameAt(index)->caption());
    dialog->setSelected(activeTab());
    if (dialog->exec() == QDialog::Accepted && dialog) showWindowOfTab(dialog->getSelectedIndex());
}
