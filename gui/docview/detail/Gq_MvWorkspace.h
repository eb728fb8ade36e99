#pragma once

#include <QMdiArea>
#include <QPointer>

class Gq_MvMdiViewFrame;
class Gq_MvTabBar;

// The main window's area for document windows, with a picture and a link on its ground. Each frame sits in
// a QMdiSubWindow, which this class shows, hides and deletes in step with it.
class Gq_MvWorkspace : public QMdiArea {
    Q_OBJECT

public:
    explicit Gq_MvWorkspace(QWidget* parent);
    ~Gq_MvWorkspace() override;

    void setTabBar(Gq_MvTabBar* bar);
    // For a frame under construction; it gets its tab, and windowAdded is emitted, from the event loop.
    void adopt(Gq_MvMdiViewFrame* frame);
    // Hides the sub-window of a frame that has been hidden, and activates the one that was used before.
    void withdraw(QMdiSubWindow* window);

    // Also while another window or program is active; null when none is shown.
    QWidget* activeWindow() const;
    void activate(Gq_MvMdiViewFrame* frame);
    // Without those that have been closed.
    QList<QMdiSubWindow*> openWindows(WindowOrder order = CreationOrder) const;

public slots:
    void onTabBarSelectionChanged(int index);

signals:
    void windowAdded(QWidget* child);
    // Null when no window is left to be active.
    void windowActivated(QWidget* child);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    void present(Gq_MvMdiViewFrame* frame);
    void announceActiveWindow();
    bool isOnLink(const QPoint& point) const;

    QPointer<Gq_MvTabBar> tabBar_;
    const QWidget* announced_ = nullptr;  // only compared
    const QString linkUrl_;
    const QImage tile_;
    const QImage splash_;
    QRect linkRect_;
};
