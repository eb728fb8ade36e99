#pragma once

#include <QPointer>
#include <memory>

#include "gui/docview/Gq_MvViewFrame.h"

class Gq_MvMdiViewFrame;
namespace gui {
class CommandBars;
}

// The top-level window into which Gq_MvMdiViewFrame::releaseFromMainWindow moves a document. It has a File
// menu, an empty tool bar and a status bar, and runs the commands while it is active. Closing it also closes
// the frame that it came from.
class DORVEL_API Gq_MvFloatingViewFrame : public Gq_MvViewFrame {
    Q_OBJECT

public:
    explicit Gq_MvFloatingViewFrame(Gq_MvMdiViewFrame* mdiFrame, const char* name = nullptr);
    ~Gq_MvFloatingViewFrame() override;

    // These are called once, from the event loop or on ensureInitializedNow().
    virtual void initializeMenuBar();
    virtual void initializeToolBars();
    virtual void initializeStatusBar();
    // New menus at every call; they are the frame's children.
    Gq_MenuData* getMenuData() override;

public slots:
    // These do for this window what those of Gq_MvMainFrame do for the main window.
    virtual void onPopupMenuAboutToShow(QMenu* popupMenu);
    virtual void onCmdStatusLineAndToolTipTextRequested(int cmdId);
    virtual void onCmdHelpFileNameAndTopicRequested(int cmdId);
    virtual void onShowStatusLineHelp(const QString& statusLineHelp);
    virtual void onClearStatusLineHelp();
    virtual void onCmdActivated(int cmdId);
    // Gives the contents back and closes. Does nothing when the frame that they came from has gone.
    virtual void moveToMainWindow();
    // These two serve the command "view-statusbar" in a derived class that binds them to it.
    virtual void onViewStatusBarCmd();
    virtual void onUpdateViewStatusBarCmd(Gq_MvCmdWidget* cmdWidget);
    // Brings the tool buttons up to date.
    virtual void updateCmdWidgets();

protected:
    void initialize() override;
    void closeEnded(bool closed) override;

private:
    QPointer<Gq_MvMdiViewFrame> origin_;
    const std::unique_ptr<gui::CommandBars> bars_;
};
