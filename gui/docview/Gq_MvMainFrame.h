#pragma once

#include <QPointer>
#include <memory>
#include <vector>

#include "gui/appfw/Gq_MainFrame.h"
#include "gui/docview/Gq_MvCmdTarget.h"
#include "gui/docview/Gq_MvModifiedFileChoice.h"

class Gq_MenuData;
class Gq_MvMdiViewFrame;
class Gq_MvTabBar;
class Gq_MvViewFrame;
class Gq_MvWorkspace;
class QDockWidget;
class QMdiArea;
namespace gui {
class CommandBars;
}

// The main window of a program with documents: a workspace for their windows, and a tab for each below it.
// A program derives from it and overrides createDefaultMenuData and initializeToolBars.
//
// It sends commands along their route (see Gq_MvCmdTarget) and handles those of the View and Window menus
// itself. Menu items are brought up to date when their menu opens or their shortcut is pressed, tool buttons
// in the idle loop. Closing it asks about all modified documents, also the floating ones.
class DORVEL_API Gq_MvMainFrame : public Gq_MainFrame, public Gq_MvCmdTarget {
    Q_OBJECT

public:
    explicit Gq_MvMainFrame(bool maximizeFirstMdiWindow = true, QWidget* parent = nullptr,
                            const char* name = nullptr, Qt::WindowFlags flags = Qt::Window);
    ~Gq_MvMainFrame() override;

    // The first one that was made while there was none; null when that has been destroyed.
    static Gq_MvMainFrame* getInstance();
    // Has the tool buttons brought up to date soon, after a change that no click or command has caused.
    static void requestCmdWidgetUpdate();

    // The parent for a Gq_MvMdiViewFrame.
    QMdiArea* getMdiWorkspace() const;
    void addMdiViewFrameToTabBar(Gq_MvMdiViewFrame* frame, bool select);
    // The number of tabs. A frame whose contents float has none.
    int getMdiViewFrameCount() const;
    // The documents' frames from the bottom of the pile to its top, including those whose contents float.
    std::vector<Gq_MvViewFrame*> getMdiViewFrames() const;
    // Null when no frame is active in the workspace.
    Gq_MvMdiViewFrame* getActiveMdiViewFrame() const;

    void setShouldMaximizeFirstMdiWindowFlag(bool maximize) { maximizesFirstWindow_ = maximize; }
    bool shouldMaximizeFirstMdiWindow() const { return maximizesFirstWindow_; }
    // True from when the window is asked to close, unless that is refused.
    bool isClosing() const { return closing_; }
    void setClosingFlag(bool closing) { closing_ = closing; }

    // Puts the items back that stand for lists, such as that of the recent files.
    void removeMenuReplacements(QMenu* popup);
    // Whether the user last had the tool bar with this title shown; for initializeToolBars.
    virtual bool getToolBarUserSetting(const QString& label);

    bool onCmdRequest(Gq_MvCmdRequest* request) override;

public slots:
    virtual void setToolBarUserSetting(const QString& label, bool visible);
    virtual void saveToolBarVisibility();
    // Brings the tool buttons up to date at once.
    virtual void updateCmdWidgets();

    // Puts the tool bars into the menu, at most 16.
    virtual void onUpdateViewToolBarList(Gq_MvCmdWidget* cmdWidget);
    virtual void onViewToolBarSelected(int id);
    virtual void onUpdateViewToolBarLargeIcons(Gq_MvCmdWidget* cmdWidget);
    virtual void onViewToolBarLargeIcons();
    virtual void onViewStatusBarCmd();
    virtual void onUpdateViewStatusBarCmd(Gq_MvCmdWidget* cmdWidget);
    // Arrange the dock windows at the left and at the right: "horizontally" stacks them, "vertically" puts
    // them side by side.
    virtual void onViewLayoutHorizontallyCmd();
    virtual void onUpdateViewLayoutHorizontallyCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onViewLayoutVerticallyCmd();
    virtual void onUpdateViewLayoutVerticallyCmd(Gq_MvCmdWidget* cmdWidget);

    virtual void onWindowNewCmd();
    virtual void onUpdateWindowNewCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowCloseCmd();
    virtual void onUpdateWindowCloseCmd(Gq_MvCmdWidget* cmdWidget);
    // From a tab's context menu it keeps that tab's window.
    virtual void onWindowCloseOthersCmd();
    virtual void onUpdateWindowCloseOthersCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowCloseAllCmd();
    virtual void onUpdateWindowCloseAllCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowNextCmd();
    virtual void onUpdateWindowNextCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowPreviousCmd();
    virtual void onUpdateWindowPreviousCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowMaximizeCmd();
    virtual void onUpdateWindowMaximizeCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowMinimizeAllCmd();
    virtual void onUpdateWindowMinimizeAllCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowCascadeCmd();
    virtual void onUpdateWindowCascadeCmd(Gq_MvCmdWidget* cmdWidget);
    // Puts the windows one below the other, the topmost first.
    virtual void onWindowTileHorizontallyCmd();
    virtual void onUpdateWindowTileHorizontallyCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowTileVerticallyCmd();
    virtual void onUpdateWindowTileVerticallyCmd(Gq_MvCmdWidget* cmdWidget);
    // Puts nine windows into the menu, and then an item that opens a dialog with all.
    virtual void onUpdateWindowList(Gq_MvCmdWidget* cmdWidget);
    virtual void onWindowNameSelected(int id);
    virtual void onWindowMoreWindows();

protected slots:
    // Shows the menu of the tool bars and dock windows at a global position. False when there are none.
    virtual bool showDockMenu(const QPoint& position);
    virtual void onMdiWindowAdded(QWidget* window);
    virtual void onMdiWindowActivated(QWidget* window);

    // These answer the signals of Gq_CmdManager. They act only while this window, or a child window of it, is
    // the active one.
    virtual void onPopupMenuAboutToShow(QMenu* popupMenu);
    virtual void onCmdStatusLineAndToolTipTextRequested(int cmdId);
    virtual void onCmdHelpFileNameAndTopicRequested(int cmdId);
    virtual void onShowStatusLineHelp(const QString& statusLineHelp);
    virtual void onClearStatusLineHelp();
    virtual void onCmdActivated(int cmdId);
    virtual void onPostedDoCmdRequest(int cmdId) { processDoCmdRequest(cmdId); }

protected:
    // These are called in this order, from the event loop or at the first show. The layout that they leave is
    // the default one.
    virtual void initializeMenuBar();
    virtual void initializeToolBars() {}
    virtual void initializeStatusBar();

    // The menus while the active document has none of its own. The window deletes them.
    virtual Gq_MenuData* createDefaultMenuData();
    virtual Gq_MenuData* getDefaultMenuData();
    virtual void setDefaultMenuData(Gq_MenuData* data);
    // Puts these menus into the menu bar. Menus that the program has put into the bar by other means stay.
    // Without any entry there is a File menu with Exit.
    virtual void setMenuBarContents(Gq_MenuData* data);
    // Whether the other windows are maximized: for programs that show a further window themselves.
    virtual bool shouldMaximizeMdiWindow() const;

    // Closing several windows asks once about the modified documents that would go with them.
    virtual void doCloseAllWindowsActions();
    virtual void doCloseOthersActions();
    virtual void getModifiedFileData(Gq_MvDataCollector& collector);
    virtual Gq_MvModifiedFileChoice getUsersModifiedFileChoice(Gq_MvDataCollector& collector);
    virtual bool doModifiedFileChoicePrimitive(const Gq_MvModifiedFileChoice& choice) {
        return choice.carryOut();
    }
    // These stop at the first window that refuses.
    virtual void doCloseAllWindowsPrimitive();
    virtual void doCloseOthersWindowsPrimitive();

    void initialize() override;
    void defineCmdTargets() override;
    QObject* getTargetObject() override { return this; }
    bool getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString& helpTopic) override;
    void changeEvent(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void closeEnded(bool closed) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    friend class gui::CommandBars;

    void defineWindowCmdTargets();
    QList<QDockWidget*> docksIn(Qt::DockWidgetArea area) const;
    void arrangeDocks(Qt::Orientation orientation);
    Gq_MvModel* modelOfActiveWindow() const;
    int activeTab() const;
    void showWindowOfTab(int index);
    void collectModifiedFiles(Gq_MvDataCollector& collector, const QWidget* kept) const;
    bool settleModifiedFiles(Gq_MvDataCollector& collector);
    bool closeWindows(const QWidget* kept, bool alsoEmptyFrames);

    Gq_MvWorkspace* workspace_ = nullptr;
    Gq_MvTabBar* tabBar_ = nullptr;
    std::unique_ptr<gui::CommandBars> bars_;
    QPointer<Gq_MenuData> defaultMenus_;
    Gq_MenuData* fallbackMenus_ = nullptr;
    bool maximizesFirstWindow_;
    bool closing_ = false;
};
