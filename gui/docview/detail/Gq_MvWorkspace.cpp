#include "gui/docview/detail/Gq_MvWorkspace.h"

#include <QMdiSubWindow>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QTimer>

#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/appfw/help/detail/WebAddresses.h"
#include "gui/appfw/images/Gq_ImageManager.h"
#include "gui/dialogs/detail/Pictures.h"
#include "gui/docview/detail/Gq_MvTabBar.h"

namespace {

constexpr int kLinkPointSize = 12;
constexpr int kLinkMargin = 20;
// New windows step down from the corner by so much, so many times.
constexpr int kWindowStep = 24;
constexpr int kWindowSteps = 6;

}  // namespace

Gq_MvWorkspace::Gq_MvWorkspace(QWidget* parent)
    : QMdiArea(parent),
      linkUrl_(tr(gui::web::kHomePage)),
      tile_(Gq_ImageManager::loadDorvelImage("gq-tilebackground")),
      splash_(Gq_ImageManager::loadDorvelImage("gq-splash")) {
    setObjectName("Gq_MvWorkspace");
    viewport()->setMouseTracking(true);
    connect(this, &QMdiArea::subWindowActivated, this, &Gq_MvWorkspace::announceActiveWindow);
}

// The windows go after this, and Qt tells of each that becomes active meanwhile.
Gq_MvWorkspace::~Gq_MvWorkspace() { disconnect(this, &QMdiArea::subWindowActivated, this, nullptr); }

void Gq_MvWorkspace::setTabBar(Gq_MvTabBar* bar) {
    tabBar_ = bar;
    connect(bar, &QTabBar::currentChanged, this, &Gq_MvWorkspace::onTabBarSelectionChanged);
    connect(this, &Gq_MvWorkspace::windowActivated, bar, &Gq_MvTabBar::onMdiViewFrameActivated);
}

void Gq_MvWorkspace::adopt(Gq_MvMdiViewFrame* frame) {
    QMdiSubWindow* const window = addSubWindow(frame);
    window->hide();
    // They would cancel out with the shortcut of "window-close".
    for (QAction* action : window->systemMenu()->actions()) action->setShortcuts({});
    connect(frame, &QObject::destroyed, window, &QObject::deleteLater);
    if (tabBar_) connect(frame, &Gq_MvMdiViewFrame::showFrame, tabBar_, &Gq_MvTabBar::onShowFloatFrame);
    QTimer::singleShot(0, frame, [this, frame] { present(frame); });
}

void Gq_MvWorkspace::present(Gq_MvMdiViewFrame* frame) {
    QMdiSubWindow* const window = frame->getSubWindow();
    if (!window || frame->isClosed()) return;
    // Only now has the frame its contents, and with them a size that it wants.
    if (window->isHidden()) {
        const int step = kWindowStep * static_cast<int>((openWindows().indexOf(window)) % kWindowSteps);
        const QSize room = viewport()->size() - QSize(step, step);
        window->setGeometry(
            {QPoint(step, step), window->sizeHint().boundedTo(room).expandedTo(window->minimumSizeHint())});
    }
    if (frame->isFloating()) return;
    if (tabBar_) tabBar_->addFrameTab(frame, true);
    emit windowAdded(frame);
    activate(frame);
}

void Gq_MvWorkspace::withdraw(QMdiSubWindow* window) {
    // First the next, while Qt can still see whether this one is maximized.
    if (window == currentSubWindow()) {
        QList<QMdiSubWindow*> others = openWindows(ActivationHistoryOrder);
        others.removeIf([&](const QMdiSubWindow* other) { return other == window || other->isHidden(); });
        setActiveSubWindow(others.value(others.size() - 1));
    }
    window->hide();
    announceActiveWindow();
}

QWidget* Gq_MvWorkspace::activeWindow() const {
    const QMdiSubWindow* const window = currentSubWindow();
    return window && !window->isHidden() ? window->widget() : nullptr;
}

void Gq_MvWorkspace::announceActiveWindow() {
    QWidget* const active = activeWindow();
    if (std::exchange(announced_, active) != active) emit windowActivated(active);
}

void Gq_MvWorkspace::activate(Gq_MvMdiViewFrame* frame) {
    QMdiSubWindow* const window = frame ? frame->getSubWindow() : nullptr;
    if (!window || window->isHidden()) return;
    setActiveSubWindow(window);
    // While it is minimized, the window itself has the focus.
    if (!frame->isAncestorOf(this->window()->focusWidget())) static_cast<QWidget*>(frame)->setFocus();
    announceActiveWindow();
}

QList<QMdiSubWindow*> Gq_MvWorkspace::openWindows(WindowOrder order) const {
    QList<QMdiSubWindow*> windows = subWindowList(order);
    windows.removeIf([](const QMdiSubWindow* window) {
        const auto* frame = qobject_cast<Gq_MvViewFrame*>(window->widget());
        return !window->widget() || (frame && frame->isClosed());
    });
    return windows;
}

void Gq_MvWorkspace::onTabBarSelectionChanged(int index) {
    if (tabBar_ && tabBar_->frameAt(index) != activeWindow()) activate(tabBar_->frameAt(index));
}

void Gq_MvWorkspace::paintEvent(QPaintEvent* event) {
    const QRect ground = viewport()->rect();
    QPainter painter(viewport());
    painter.fillRect(event->rect(), palette().window());
    // The tile is light, and so goes only with a link for light grounds.
    if (!tile_.isNull() && !gui::isDark(palette())) painter.fillRect(event->rect(), QBrush(tile_));
    painter.drawImage((ground.width() - splash_.width()) / 2, (ground.height() - splash_.height()) / 2,
                      splash_);

    QFont linkFont = font();
    linkFont.setUnderline(true);
    linkFont.setPointSize(kLinkPointSize);
    painter.setFont(linkFont);
    const QSize size(painter.fontMetrics().horizontalAdvance(linkUrl_), painter.fontMetrics().height());
    linkRect_ = QRect(
        QPoint(ground.width() - size.width() - kLinkMargin, ground.height() - size.height() - kLinkMargin),
        size);
    painter.setPen(palette().link().color());
    painter.drawText(linkRect_.x(), ground.height() - kLinkMargin, linkUrl_);
}

// The ground stays where it is while the windows scroll.
void Gq_MvWorkspace::scrollContentsBy(int dx, int dy) {
    QMdiArea::scrollContentsBy(dx, dy);
    viewport()->update();
}

// What a window over the link passes over comes here too.
bool Gq_MvWorkspace::isOnLink(const QPoint& point) const {
    return linkRect_.contains(point) && !viewport()->childAt(point);
}

void Gq_MvWorkspace::mouseMoveEvent(QMouseEvent* event) {
    QMdiArea::mouseMoveEvent(event);
    viewport()->setCursor(isOnLink(event->pos()) ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void Gq_MvWorkspace::mouseReleaseEvent(QMouseEvent* event) {
    QMdiArea::mouseReleaseEvent(event);
    if (!isOnLink(event->pos())) return;
    if (const auto browser = gui::hostService<Gq_IWebBrowserService>())
        browser->openUrl(Gq_String::convert(linkUrl_), "Workspace URL");
    else
        Gq_HelpManager::getInstance()->runWebBrowser(linkUrl_.toUtf8());
}
