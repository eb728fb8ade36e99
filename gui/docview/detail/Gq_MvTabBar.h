#pragma once

#include <QPointer>

#include "gui/appfw/basics/Gq_Initializable.h"
#include "gui/dialogs/widgets/Gq_ShrinkingTabBar.h"
#include "gui/docview/Gq_MvMdiViewFrame.h"

// The tabs below the workspace: one for each frame that is shown or minimized. Without tabs it is hidden.
class Gq_MvTabBar : public Gq_ShrinkingTabBar, public Gq_Initializable, public Gq_MvCmdTarget {
    Q_OBJECT

public:
    static constexpr char kCloseCommand[] = "gq-mdi-tabbar-close";

    explicit Gq_MvTabBar(QWidget* parent);

    // The index, or -1.
    int findFrameTab(const QObject* frame) const;
    // Null for an index without a tab.
    Gq_MvMdiViewFrame* frameAt(int index) const;
    // A frame that has a tab keeps it as it is.
    void addFrameTab(Gq_MvMdiViewFrame* frame, bool select);
    // The frame whose tab's context menu is open.
    Gq_MvMdiViewFrame* contextFrame() const { return contextFrame_; }

public slots:
    void onMdiViewFrameCaptionChanged();
    void onMdiViewFrameToolTipChanged(const QString& newToolTip);
    void onMdiViewFrameActivated(QWidget* frame);
    void onMdiViewFrameDestroyed(QObject* frame);
    void onShowFloatFrame(Gq_MvMdiViewFrame* frame) { addFrameTab(frame, true); }
    void onHideFloatFrame(Gq_MvMdiViewFrame* frame) { onMdiViewFrameDestroyed(frame); }
    void onTabClose();
    void onUpdateMdiTabClose(Gq_MvCmdWidget* cmdWidget) { cmdWidget->setEnabled(true); }

protected:
    void initialize() override;
    QObject* getTargetObject() override { return this; }
    void contextMenuEvent(QContextMenuEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void label(int index);

    QPointer<Gq_MvMdiViewFrame> contextFrame_;
};
