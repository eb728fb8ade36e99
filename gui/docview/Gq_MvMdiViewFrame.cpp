#include "gui/docview/Gq_MvMdiViewFrame.h"

#include <QMdiSubWindow>

#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/docview/Gq_MvFloatingViewFrame.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/detail/Commands.h"
#include "gui/docview/detail/Gq_MvTabBar.h"
#include "gui/docview/detail/Gq_MvWorkspace.h"

namespace {

Gq_MvWorkspace* workspaceOf(const QMdiSubWindow* window) {
    return window ? qobject_cast<Gq_MvWorkspace*>(window->mdiArea()) : nullptr;
}

}  // namespace

Gq_MvMdiViewFrame::Gq_MvMdiViewFrame(QWidget* parent, const char* name, Qt::WindowFlags flags)
    : Gq_MvViewFrame(parent, name, flags) {
    if (auto* const workspace = qobject_cast<Gq_MvWorkspace*>(parent))
        workspace->adopt(this);
    else if (auto* const area = qobject_cast<QMdiArea*>(parent))
        connect(this, &QObject::destroyed, area->addSubWindow(this), &QObject::deleteLater);
}

Gq_MvMainFrame* Gq_MvMdiViewFrame::getMainFrame() const {
    for (QWidget* above = parentWidget(); above; above = above->parentWidget())
        if (auto* const mainFrame = qobject_cast<Gq_MvMainFrame*>(above)) return mainFrame;
    return nullptr;
}

QMdiSubWindow* Gq_MvMdiViewFrame::getSubWindow() const {
    return qobject_cast<QMdiSubWindow*>(parentWidget());
}

Gq_MvFloatingViewFrame* Gq_MvMdiViewFrame::getFloatingRootFrame() {
    if (!floatingFrame_ || floatingFrame_->isClosed())
        floatingFrame_ = new Gq_MvFloatingViewFrame(this, "FloatWindow");
    return floatingFrame_;
}

bool Gq_MvMdiViewFrame::isFloating() const { return floatingFrame_ && floatingFrame_->centralWidget(); }

QString Gq_MvMdiViewFrame::getTabBarCaption() const {
    return tabBarCaption_.isEmpty() ? caption() : tabBarCaption_;
}

QString Gq_MvMdiViewFrame::toolTip() const {
    if (!toolTip_.isEmpty()) return toolTip_;
    return caption() == getTabBarCaption() ? QString() : caption();
}

void Gq_MvMdiViewFrame::setToolTip(const QString& toolTip) {
    toolTip_ = toolTip;
    emit toolTipChanged(toolTip);
}

void Gq_MvMdiViewFrame::setActiveWindow() {
    if (Gq_MvWorkspace* const workspace = workspaceOf(getSubWindow())) workspace->activate(this);
    activateWindow();
}

void Gq_MvMdiViewFrame::releaseFromMainWindow() {
    if (isClosed()) return;
    preFloatWindow();
    Gq_MvFloatingViewFrame* const floating = getFloatingRootFrame();
    if (centralWidget() && floating) {
        if (QMdiSubWindow* const window = getSubWindow(); window && window->isMinimized())
            window->showNormal();
        if (!floating->testAttribute(Qt::WA_Resized) && isVisible()) {
            floating->resize(size());
            floating->move(mapToGlobal(QPoint()));
        }
        isHidden() ? withdraw() : hide();
        moveContentsTo(*floating);
        floating->show();
        floating->activateWindow();
        floating->setFocus();
    }
    postFloatWindow();
}

void Gq_MvMdiViewFrame::onTabBarContextMenu(QMenu* menu) {
    Gq_MvMainFrame* const mainFrame = Gq_MvMainFrame::getInstance();
    const auto isOffered = [&](const char* command) {
        return mainFrame && mainFrame->getActiveMdiViewFrame() == this && gui::isHandled(*mainFrame, command);
    };
    const auto append = [&](const char* command, bool withImage) {
        Gq_CmdManager::getInstance()->insertCmd(menu, command, {}, {}, withImage);
    };
    if (isOffered(viewShowRelatedTabsName())) append(viewShowRelatedTabsName(), false);
    append(Gq_MvTabBar::kCloseCommand, false);
    append(windowCloseOthersName(), false);
    if (isOffered(windowFloatingName())) append(windowFloatingName(), true);
}

// Show and hide events won't do: they also come when the main window is maximized or restored.
bool Gq_MvMdiViewFrame::event(QEvent* event) {
    const QPointer<Gq_MvMdiViewFrame> alive = this;
    const bool handled = Gq_MvViewFrame::event(event);
    if (!alive) return handled;
    const QMdiSubWindow* const window = getSubWindow();
    if (event->type() == QEvent::ShowToParent && !isClosed()) emit showFrame(this);
    if (event->type() == QEvent::HideToParent && !(window && window->isMinimized())) withdraw();
    return handled;
}

void Gq_MvMdiViewFrame::closeEnded(bool closed) {
    Gq_MvViewFrame::closeEnded(closed);
    // A minimized frame is hidden already, so closing it hides nothing.
    if (closed && getSubWindow() && getSubWindow()->isMinimized()) withdraw();
}

void Gq_MvMdiViewFrame::withdraw() {
    if (Gq_MvWorkspace* const workspace = workspaceOf(getSubWindow())) workspace->withdraw(getSubWindow());
    emit hideFrame(this);
}
