#include "gui/docview/Gq_MvMainFrame.h"

#include <QBoxLayout>
#include <QCloseEvent>
#include <QDockWidget>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QStatusBar>
#include <QToolBar>

#include "gui/appfw/commands/Gq_MenuDataBuilder.h"
#include "gui/appfw/detail/Closing.h"
#include "gui/docview/Gq_MvApplication.h"
#include "gui/docview/detail/CommandBars.h"
#include "gui/docview/detail/Commands.h"
#include "gui/docview/detail/Gq_MvTabBar.h"
#include "gui/docview/detail/Gq_MvWorkspace.h"

namespace {

constexpr gui::CommandRange kToolBars{"view-toolbar-list", 16};
constexpr char kToolBarKey[] = "Gq/ToolBarVisible-";
constexpr Qt::DockWidgetArea kSideAreas[] = {Qt::LeftDockWidgetArea, Qt::RightDockWidgetArea};

Gq_MvMainFrame* theMainFrame = nullptr;

void stack(QWidget* parent, std::initializer_list<QWidget*> children) {
    auto* const layout = new QVBoxLayout(parent);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    for (QWidget* child : children) layout->addWidget(child);
}

// The menu bar, a tool bar, or the title of a dock window.
bool belongsToABar(const QWidget* widget, const QMainWindow& window) {
    for (; widget && widget != &window; widget = widget->parentWidget()) {
        const auto* dock = qobject_cast<QDockWidget*>(widget->parentWidget());
        if (widget == window.centralWidget() || (dock && widget == dock->widget())) return false;
        if (widget->parentWidget() == &window) return !qobject_cast<const QStatusBar*>(widget);
    }
    return false;
}

}  // namespace

Gq_MvMainFrame::Gq_MvMainFrame(bool maximizeFirstMdiWindow, QWidget* parent, const char* name,
                               Qt::WindowFlags flags)
    : Gq_MainFrame(parent, name, flags), maximizesFirstWindow_(maximizeFirstMdiWindow) {
    if (!theMainFrame) theMainFrame = this;
    menuBar()->setObjectName("MenuBar");

    auto* const centre = new QFrame(this);
    auto* const well = new QFrame(centre);
    well->setFrameStyle(static_cast<int>(QFrame::WinPanel) | QFrame::Sunken);
    well->setLineWidth(2);
    workspace_ = new Gq_MvWorkspace(well);
    workspace_->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    workspace_->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    tabBar_ = new Gq_MvTabBar(centre);
    tabBar_->setShape(QTabBar::TriangularNorth);
    workspace_->setTabBar(tabBar_);
    stack(well, {workspace_});
    stack(centre, {well, tabBar_});
    setCentralWidget(centre);

    connect(workspace_, &Gq_MvWorkspace::windowAdded, this, &Gq_MvMainFrame::onMdiWindowAdded);
    connect(workspace_, &Gq_MvWorkspace::windowActivated, this, &Gq_MvMainFrame::onMdiWindowActivated);
    bars_ = std::make_unique<gui::CommandBars>(*this);
}

// The documents' windows go while this is still a main window: a maximized one has buttons in the menu bar.
Gq_MvMainFrame::~Gq_MvMainFrame() {
    if (theMainFrame == this) theMainFrame = nullptr;
    bars_.reset();
    workspace_->disconnect(this);
    delete centralWidget();
    delete defaultMenus_;
}

Gq_MvMainFrame* Gq_MvMainFrame::getInstance() { return theMainFrame; }

void Gq_MvMainFrame::requestCmdWidgetUpdate() {
    if (Gq_MvApplication* const application = Gq_MvApplication::getInstance())
        application->requestIdleProcessing();
}

void Gq_MvMainFrame::initialize() {
    Gq_MainFrame::initialize();
    tabBar_->ensureInitializedNow();
    defineCmdTargets();
    initializeMenuBar();
    initializeToolBars();
    initializeStatusBar();
    setCurrentLayoutAsDefault();
}

void Gq_MvMainFrame::defineCmdTargets() {
    const gui::CommandBinding bindings[] = {
        {viewToolBarLargeIconsName(), SLOT(onViewToolBarLargeIcons()),
         SLOT(onUpdateViewToolBarLargeIcons(Gq_MvCmdWidget*))},
        {viewToolBarListName(), nullptr, SLOT(onUpdateViewToolBarList(Gq_MvCmdWidget*))},
        {viewStatusBarName(), SLOT(onViewStatusBarCmd()), SLOT(onUpdateViewStatusBarCmd(Gq_MvCmdWidget*))},
        {viewRestoreDefaultLayoutName(), SLOT(restoreDefaultLayout())},
        {viewLayoutHorizontallyName(), SLOT(onViewLayoutHorizontallyCmd()),
         SLOT(onUpdateViewLayoutHorizontallyCmd(Gq_MvCmdWidget*))},
        {viewLayoutVerticallyName(), SLOT(onViewLayoutVerticallyCmd()),
         SLOT(onUpdateViewLayoutVerticallyCmd(Gq_MvCmdWidget*))},
    };
    for (const auto& [name, handler, updater] : bindings) {
        if (handler) defineCmdHandler(name, handler);
        if (updater) defineCmdUpdater(name, updater);
    }
    defineCmdHandlerRange(kToolBars.baseName, 1, kToolBars.count, SLOT(onViewToolBarSelected(int)));
    defineWindowCmdTargets();
}

void Gq_MvMainFrame::initializeMenuBar() { onMdiWindowActivated(workspace_->activeWindow()); }

void Gq_MvMainFrame::initializeStatusBar() { statusBar(); }

Gq_MenuData* Gq_MvMainFrame::createDefaultMenuData() { return new Gq_MenuData; }

Gq_MenuData* Gq_MvMainFrame::getDefaultMenuData() {
    if (!defaultMenus_) setDefaultMenuData(createDefaultMenuData());
    return defaultMenus_;
}

void Gq_MvMainFrame::setDefaultMenuData(Gq_MenuData* data) { defaultMenus_ = data; }

void Gq_MvMainFrame::setMenuBarContents(Gq_MenuData* data) {
    if (data && data->getSize() > 0) return bars_->setMenus(data);
    if (!fallbackMenus_) {
        fallbackMenus_ = new Gq_MenuData(false, this);
        Gq_MenuDataBuilder(*fallbackMenus_, this)
            .beginPopup(tr("File"))
            .item(fileExitName(), false)
            .endPopup();
    }
    bars_->setMenus(fallbackMenus_);
}

void Gq_MvMainFrame::onMdiWindowActivated(QWidget* window) {
    auto* const frame = qobject_cast<Gq_MvMdiViewFrame*>(window);
    Gq_MenuData* const ownMenus = frame ? frame->getMenuData() : nullptr;
    setMenuBarContents(ownMenus ? ownMenus : getDefaultMenuData());
    requestCmdWidgetUpdate();
}

void Gq_MvMainFrame::onMdiWindowAdded(QWidget* window) {
    const bool isFirst = workspace_->openWindows().size() == 1;
    window->show();
    if (isFirst && maximizesFirstWindow_) window->parentWidget()->showMaximized();
}

bool Gq_MvMainFrame::shouldMaximizeMdiWindow() const {
    for (const QMdiSubWindow* window : workspace_->openWindows())
        if (qobject_cast<Gq_MvMdiViewFrame*>(window->widget()) &&
            window->widget() != workspace_->activeWindow())
            return window->isMaximized();
    return maximizesFirstWindow_;
}

QMdiArea* Gq_MvMainFrame::getMdiWorkspace() const { return workspace_; }

void Gq_MvMainFrame::addMdiViewFrameToTabBar(Gq_MvMdiViewFrame* frame, bool select) {
    tabBar_->addFrameTab(frame, select);
}

int Gq_MvMainFrame::getMdiViewFrameCount() const { return tabBar_->count(); }

Gq_MvMdiViewFrame* Gq_MvMainFrame::getActiveMdiViewFrame() const {
    return qobject_cast<Gq_MvMdiViewFrame*>(workspace_->activeWindow());
}

std::vector<Gq_MvViewFrame*> Gq_MvMainFrame::getMdiViewFrames() const {
    std::vector<Gq_MvViewFrame*> frames;
    for (const QMdiSubWindow* window : workspace_->openWindows(QMdiArea::StackingOrder))
        if (auto* const frame = qobject_cast<Gq_MvMdiViewFrame*>(window->widget())) frames.push_back(frame);
    return frames;
}

bool Gq_MvMainFrame::onCmdRequest(Gq_MvCmdRequest* request) {
    if (Gq_MvMdiViewFrame* const frame = getActiveMdiViewFrame(); frame && frame->onCmdRequest(request))
        return true;
    if (tabBar_->onCmdRequest(request) || Gq_MvCmdTarget::onCmdRequest(request)) return true;
    return Gq_MvApplication::getInstance() && Gq_MvApplication::getInstance()->onCmdRequest(request);
}

bool Gq_MvMainFrame::getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString&) {
    const Gq_Application* const application = Gq_Application::getInstance();
    if (!hasCmdHandler(cmdId) || !application) return false;
    helpFileName = application->getHelpFileName();
    return true;
}

void Gq_MvMainFrame::onCmdActivated(int cmdId) {
    if (!bars_->answersFor(cmdId)) return;
    processDoCmdRequest(cmdId);
    requestCmdWidgetUpdate();
}

void Gq_MvMainFrame::updateCmdWidgets() { bars_->updateToolBars(); }

void Gq_MvMainFrame::onPopupMenuAboutToShow(QMenu* popupMenu) { bars_->updatePopup(popupMenu); }

void Gq_MvMainFrame::removeMenuReplacements(QMenu* popup) { bars_->undoReplacements(popup); }

void Gq_MvMainFrame::onCmdStatusLineAndToolTipTextRequested(int cmdId) { bars_->answerTexts(cmdId); }

void Gq_MvMainFrame::onCmdHelpFileNameAndTopicRequested(int cmdId) { bars_->answerHelp(cmdId); }

void Gq_MvMainFrame::onShowStatusLineHelp(const QString& statusLineHelp) {
    bars_->showStatus(statusLineHelp);
}

void Gq_MvMainFrame::onClearStatusLineHelp() { bars_->showStatus({}); }

bool Gq_MvMainFrame::getToolBarUserSetting(const QString& label) {
    return !getSettings() || getSettings()->readBoolEntry(kToolBarKey + label, true);
}

void Gq_MvMainFrame::setToolBarUserSetting(const QString& label, bool visible) {
    if (getSettings()) getSettings()->writeEntry(kToolBarKey + label, visible);
}

void Gq_MvMainFrame::saveToolBarVisibility() {
    for (const QToolBar* bar : findChildren<QToolBar*>())
        setToolBarUserSetting(bar->windowTitle(), !bar->isHidden());
}

void Gq_MvMainFrame::onUpdateViewToolBarList(Gq_MvCmdWidget* cmdWidget) {
    const QList<QToolBar*> bars = findChildren<QToolBar*>();
    for (int index = 0; index < bars.size() && index < kToolBars.count; ++index) {
        const QString text = '&' + gui::withoutMnemonic(bars[index]->windowTitle());
        cmdWidget->getMenuManipulatorRef().addReplacement(cmdWidget->getCmdId(), kToolBars.idOf(index), text,
                                                          {}, {}, nullptr, !bars[index]->isHidden());
    }
}

void Gq_MvMainFrame::onViewToolBarSelected(int id) {
    QToolBar* const bar = findChildren<QToolBar*>().value(kToolBars.indexOf(id));
    if (!bar) return;
    bar->setVisible(bar->isHidden());
    setToolBarUserSetting(bar->windowTitle(), !bar->isHidden());
}

void Gq_MvMainFrame::onUpdateViewToolBarLargeIcons(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setCheck(usesBigPixmaps());
}

void Gq_MvMainFrame::onViewToolBarLargeIcons() { setUsesBigPixmaps(!usesBigPixmaps()); }

void Gq_MvMainFrame::onUpdateViewStatusBarCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setCheck(bars_->isStatusBarShown());
}

void Gq_MvMainFrame::onViewStatusBarCmd() {
    const bool wasShown = bars_->isStatusBarShown();
    statusBar()->setVisible(!wasShown);
}

// In the order in which they stand.
QList<QDockWidget*> Gq_MvMainFrame::docksIn(Qt::DockWidgetArea area) const {
    QList<QDockWidget*> docks = findChildren<QDockWidget*>(Qt::FindDirectChildrenOnly);
    docks.removeIf([&](QDockWidget* dock) {
        return dock->isHidden() || dock->isFloating() || dockWidgetArea(dock) != area;
    });
    std::ranges::stable_sort(docks, {},
                             [](const QDockWidget* dock) { return std::pair(dock->x(), dock->y()); });
    return docks;
}

void Gq_MvMainFrame::arrangeDocks(Qt::Orientation orientation) {
    for (const Qt::DockWidgetArea area : kSideAreas) {
        const QList<QDockWidget*> docks = docksIn(area);
        if (docks.size() < 2) continue;
        QList<int> widths;
        // Added anew, since Qt would make tabs of docks that are split within a group of tabs.
        for (QDockWidget* dock : docks) {
            widths << dock->width();
            addDockWidget(area, dock);
        }
        for (qsizetype index = 1; index < docks.size(); ++index)
            splitDockWidget(docks[index - 1], docks[index], orientation);
        resizeDocks(docks, widths, Qt::Horizontal);
    }
}

void Gq_MvMainFrame::onViewLayoutHorizontallyCmd() { arrangeDocks(Qt::Vertical); }

void Gq_MvMainFrame::onViewLayoutVerticallyCmd() { arrangeDocks(Qt::Horizontal); }

void Gq_MvMainFrame::onUpdateViewLayoutHorizontallyCmd(Gq_MvCmdWidget* cmdWidget) {
    onUpdateViewLayoutVerticallyCmd(cmdWidget);
}

void Gq_MvMainFrame::onUpdateViewLayoutVerticallyCmd(Gq_MvCmdWidget* cmdWidget) {
    cmdWidget->setEnabled(std::ranges::any_of(
        kSideAreas, [this](Qt::DockWidgetArea area) { return docksIn(area).size() > 1; }));
}

bool Gq_MvMainFrame::showDockMenu(const QPoint& position) {
    const QPointer<QMenu> menu = createPopupMenu();
    const bool hasEntries = menu && !menu->isEmpty();
    if (hasEntries) menu->exec(position);
    if (hasEntries && menu) saveToolBarVisibility();
    delete menu;
    return hasEntries;
}

void Gq_MvMainFrame::contextMenuEvent(QContextMenuEvent* event) {
    event->setAccepted(belongsToABar(childAt(event->pos()), *this) && showDockMenu(event->globalPos()));
}

// The active view is on the route only while this window is active.
void Gq_MvMainFrame::changeEvent(QEvent* event) {
    Gq_MainFrame::changeEvent(event);
    if (event->type() == QEvent::ActivationChange) requestCmdWidgetUpdate();
}

void Gq_MvMainFrame::closeEvent(QCloseEvent* event) {
    if (gui::Closing::isOfDocuments()) {
        QCoreApplication::quit();  // which waits until they are saved
        return event->ignore();
    }
    setClosingFlag(true);
    const QPointer<Gq_MvMainFrame> alive = this;
    Gq_MvApplication* const application = Gq_MvApplication::getInstance();
    if ((application && !application->doExitApplicationActions(false)) || !alive ||
        !closeWindows(nullptr, true))
        return event->ignore();
    saveToolBarVisibility();
    Gq_MainFrame::closeEvent(event);
}

void Gq_MvMainFrame::closeEnded(bool closed) {
    setClosingFlag(closed);
    Gq_MainFrame::closeEnded(closed);
}
