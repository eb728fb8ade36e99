#pragma once

#include <QPointer>

#include "gui/docview/Gq_MvViewFrame.h"

class Gq_MvFloatingViewFrame;
class Gq_MvMainFrame;
class QMdiSubWindow;

// A document's window inside the main window, with a tab below the workspace.
class DORVEL_API Gq_MvMdiViewFrame : public Gq_MvViewFrame {
    Q_OBJECT

public:
    // With Gq_MvMainFrame::getMdiWorkspace as its parent it is shown there from the event loop.
    explicit Gq_MvMdiViewFrame(QWidget* parent = nullptr, const char* name = nullptr,
                               Qt::WindowFlags flags = {});

    // Null outside a main window.
    Gq_MvMainFrame* getMainFrame() const;
    // What gives it its title bar in the workspace; null outside one.
    QMdiSubWindow* getSubWindow() const;
    // The window that its contents float in; made when it is first needed.
    virtual Gq_MvFloatingViewFrame* getFloatingRootFrame();
    bool isFloating() const;

    // The tab's text, which is the caption unless one is set. The tab takes it up when the caption changes.
    virtual QString getTabBarCaption() const;
    virtual void setTabBarCaption(QString caption) { tabBarCaption_ = std::move(caption); }
    // The tab's tip, not the widget's. Unless one is set it is the caption, where the tab shows another text.
    virtual QString toolTip() const;
    virtual void setToolTip(const QString& toolTip);

    void setActiveWindow() override;

public slots:
    // Moves the contents into a window of their own. This frame stays, hidden and without a tab, until
    // Gq_MvFloatingViewFrame::moveToMainWindow brings them back.
    virtual void releaseFromMainWindow();
    // releaseFromMainWindow() calls these two at its beginning and at its end.
    virtual void preFloatWindow() {}
    virtual void postFloatWindow() {}
    // Appends the commands of the tab's context menu.
    virtual void onTabBarContextMenu(QMenu* menu);

signals:
    // Emitted when the frame itself is shown, and when it is hidden or closed: not when that happens to the
    // main window, nor when the frame is minimized.
    void showFrame(Gq_MvMdiViewFrame* frame);
    void hideFrame(Gq_MvMdiViewFrame* frame);
    void toolTipChanged(const QString& toolTip);

protected:
    bool event(QEvent* event) override;
    void closeEnded(bool closed) override;

private:
    friend class Gq_MvFloatingViewFrame;

    void withdraw();

    QPointer<Gq_MvFloatingViewFrame> floatingFrame_;
    QString tabBarCaption_;
    QString toolTip_;
};
