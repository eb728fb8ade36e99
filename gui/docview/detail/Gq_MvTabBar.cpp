#include "gui/docview/detail/Gq_MvTabBar.h"

#include <QContextMenuEvent>
#include <QMenu>

#include "gui/appfw/basics/Gq_String.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/detail/Commands.h"

Gq_MvTabBar::Gq_MvTabBar(QWidget* parent) : Gq_ShrinkingTabBar(parent) {
    setFocusPolicy(Qt::NoFocus);
    hide();
}

void Gq_MvTabBar::initialize() {
    defineCmdHandler(kCloseCommand, SLOT(onTabClose()));
    defineCmdUpdater(kCloseCommand, SLOT(onUpdateMdiTabClose(Gq_MvCmdWidget*)));
}

// A tab's data is the address of its frame as a QObject: of a dying frame nothing else is left to compare.
int Gq_MvTabBar::findFrameTab(const QObject* frame) const {
    for (int index = 0; index < count(); ++index)
        if (tabData(index).value<void*>() == frame) return index;
    return -1;
}

Gq_MvMdiViewFrame* Gq_MvTabBar::frameAt(int index) const {
    return qobject_cast<Gq_MvMdiViewFrame*>(static_cast<QObject*>(tabData(index).value<void*>()));
}

void Gq_MvTabBar::addFrameTab(Gq_MvMdiViewFrame* frame, bool select) {
    if (!frame || findFrameTab(frame) >= 0) return;
    using Frame = Gq_MvMdiViewFrame;
    constexpr auto kOnce = Qt::UniqueConnection;
    connect(frame, &Frame::captionChanged, this, &Gq_MvTabBar::onMdiViewFrameCaptionChanged, kOnce);
    connect(frame, &Frame::toolTipChanged, this, &Gq_MvTabBar::onMdiViewFrameToolTipChanged, kOnce);
    connect(frame, &Frame::destroyed, this, &Gq_MvTabBar::onMdiViewFrameDestroyed, kOnce);
    connect(frame, &Frame::hideFrame, this, &Gq_MvTabBar::onHideFloatFrame, kOnce);
    connect(frame, &Frame::showFrame, this, &Gq_MvTabBar::onShowFloatFrame, kOnce);

    // Qt makes a first tab current before it has its frame.
    QSignalBlocker silence(this);
    const int index = addTab(frame->testAttribute(Qt::WA_SetWindowIcon) ? frame->windowIcon() : QIcon(), {});
    setTabData(index, QVariant::fromValue<void*>(static_cast<QObject*>(frame)));
    silence.unblock();
    label(index);
    if (select) setCurrentIndex(index);
    show();
}

void Gq_MvTabBar::label(int index) {
    const Gq_MvMdiViewFrame* const frame = frameAt(index);
    if (!frame) return;
    setTabText(index, gui::withoutMnemonic(frame->getTabBarCaption()));
    // A caption may hold a file's name; only a tip that the program has written may be markup.
    const QString tip = frame->toolTip();
    if (!tip.isEmpty()) setTabToolTip(index, tip == frame->caption() ? gui::shownAsText(tip) : tip);
}

void Gq_MvTabBar::onMdiViewFrameCaptionChanged() { label(findFrameTab(sender())); }

void Gq_MvTabBar::onMdiViewFrameToolTipChanged(const QString& newToolTip) {
    setTabToolTip(findFrameTab(sender()), newToolTip);
}

void Gq_MvTabBar::onMdiViewFrameActivated(QWidget* frame) {
    if (const int index = findFrameTab(frame); frame && index >= 0) setCurrentIndex(index);
}

// Which window is active next is for the workspace to say.
void Gq_MvTabBar::onMdiViewFrameDestroyed(QObject* frame) {
    const QSignalBlocker silence(this);
    removeTab(findFrameTab(frame));
    if (count() == 0) hide();
}

void Gq_MvTabBar::onTabClose() {
    if (contextFrame_) contextFrame_->close();
}

void Gq_MvTabBar::contextMenuEvent(QContextMenuEvent* event) {
    contextFrame_ = frameAt(tabAt(event->pos()));
    event->setAccepted(contextFrame_ != nullptr);
    if (!contextFrame_) return;

    const QPointer<QMenu> menu = new QMenu(this);
    menu->setObjectName("gq-mdi-tab-popup");
    contextFrame_->onTabBarContextMenu(menu);
    menu->exec(event->globalPos());
    if (!menu) return;  // it has gone with the bar
    delete menu;
    contextFrame_ = nullptr;
}

void Gq_MvTabBar::mouseDoubleClickEvent(QMouseEvent* event) {
    Gq_MvMainFrame* const mainFrame = Gq_MvMainFrame::getInstance();
    event->setAccepted(tabAt(event->pos()) >= 0 && mainFrame &&
                       gui::isHandled(*mainFrame, viewShowRelatedTabsName()));
    if (event->isAccepted()) mainFrame->postDoCmdRequest(viewShowRelatedTabsName());
}
