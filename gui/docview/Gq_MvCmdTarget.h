#pragma once

#include <QHash>
#include <QString>

#include "gui/docview/Gq_MvCmdWidget.h"

// A question about a command, on its way along the command targets.
struct Gq_MvCmdRequest {
    enum Type : int {
        NoCmdRequest,
        DoCmdRequest,  // the only one that needs no cmdWidget
        UpdateCmdWidgetRequest,
        HasCmdHandlerRequest,
        CmdStatusLineAndToolTipTextRequest,
        CmdHelpFileNameAndTopicRequest,
    };

    Gq_MvCmdRequest() = default;
    Gq_MvCmdRequest(int id, Type kind, Gq_MvCmdWidget* widget) : cmdId(id), type(kind), cmdWidget(widget) {}
    void initialize(int id, Type kind, Gq_MvCmdWidget* widget) { *this = {id, kind, widget}; }

    int cmdId = 0;
    Type type = NoCmdRequest;
    Gq_MvCmdWidget* cmdWidget = nullptr;
};

// Binds named commands to the slots of a QObject that it is a further base of:
//
//     void MyView::defineCmdTargets() {
//         defineCmdHandler(editCopyName(), SLOT(onCopy()));
//         defineCmdUpdater(editCopyName(), SLOT(onUpdateCopy(Gq_MvCmdWidget*)));
//     }
//
// A request from the main window goes to the active view, its model, that model's factory, the view's frame,
// the application, and then to the main window's own slots. The first that answers ends it.
class DORVEL_API Gq_MvCmdTarget {
public:
    Gq_MvCmdTarget(const Gq_MvCmdTarget&) = delete;
    Gq_MvCmdTarget& operator=(const Gq_MvCmdTarget&) = delete;

    // True when it was answered. This one answers from the target's own bindings; overrides pass the rest on.
    virtual bool onCmdRequest(Gq_MvCmdRequest* request);
    // Runs the command later, from the event loop, if the object lives by then and has the slot
    // onPostedDoCmdRequest(int).
    virtual void postDoCmdRequest(const char* cmdName);
    // Runs the command at once, if this target or one that it asks handles it.
    virtual void sendDoCmdRequest(const char* cmdName);

    // These answer the index of a slot among the methods of the object, and -1 where there is none.
    int getSlotId(const char* slotSignature);
    int getCmdHandlerSlotId(int cmdId) const { return handlers_.value(cmdId, -1); }
    int getCmdUpdaterSlotId(int cmdId) const { return updaters_.value(cmdId, -1); }
    bool hasCmdHandler(int cmdId) const { return handlers_.contains(cmdId); }
    bool hasCmdUpdater(int cmdId) const { return updaters_.contains(cmdId); }

    // The texts, shortcut and picture of a standard command; false, and all empty, for another name.
    static bool commonCmdProperties(const char* cmdName, QString& menuText, QString& statusLineText,
                                    QString& toolTipText, QString& accel, bool& loadIcon, QString& iconName);

    // The names of the standard commands.
    static const char* fileNewName() { return "file-new"; }
    static const char* fileOpenName() { return "file-open"; }
    static const char* fileCloseName() { return "file-close"; }
    static const char* fileSaveName() { return "file-save"; }
    static const char* fileSaveAsName() { return "file-save-as"; }
    static const char* fileSaveAllName() { return "file-save-all"; }
    static const char* filePrintName() { return "file-print"; }
    static const char* filePrintPreviewName() { return "file-print-preview"; }
    static const char* filePrintSetupName() { return "file-print-setup"; }
    static const char* fileMRUName() { return "file-mru-list"; }
    static const char* fileRecentFilesName() { return "file-mru-file"; }
    static const char* fileExitName() { return "file-exit"; }

    static const char* editUndoName() { return "edit-undo"; }
    static const char* editRedoName() { return "edit-redo"; }
    static const char* editCutName() { return "edit-cut"; }
    static const char* editCopyName() { return "edit-copy"; }
    static const char* editPasteName() { return "edit-paste"; }
    static const char* editDeleteName() { return "edit-delete"; }
    static const char* editSelectAllName() { return "edit-select-all"; }
    static const char* editUnselectAllName() { return "edit-unselect-all"; }
    static const char* editFindName() { return "edit-find"; }
    static const char* editFindNextName() { return "edit-find-next"; }
    static const char* editObjectPropertiesName() { return "edit-object-properties"; }
    static const char* editPreferencesName() { return "edit-preferences"; }

    static const char* viewToolBarName() { return "view-toolbar"; }
    static const char* viewToolBarListName() { return "view-toolbar-list"; }
    static const char* viewToolBarLargeIconsName() { return "view-toolbar-large-icons"; }
    static const char* viewStatusBarName() { return "view-statusbar"; }
    static const char* viewShowRelatedTabsName() { return "view-show-related-tabs"; }
    static const char* viewRefreshName() { return "view-refresh"; }
    static const char* viewZoomFullName() { return "view-zoom-full"; }
    static const char* viewZoomOutName() { return "view-zoom-out"; }
    static const char* viewZoomInName() { return "view-zoom-in"; }
    static const char* viewZoomToBoxName() { return "view-zoom-to-box"; }
    static const char* viewZoomToSelectedName() { return "view-zoom-to-selected"; }
    static const char* viewPanLeftName() { return "view-pan-left"; }
    static const char* viewPanRightName() { return "view-pan-right"; }
    static const char* viewPanUpName() { return "view-pan-up"; }
    static const char* viewPanDownName() { return "view-pan-down"; }
    static const char* viewPanToLeftSideName() { return "view-pan-to-left-side"; }
    static const char* viewPanToRightSideName() { return "view-pan-to-right-side"; }
    static const char* viewPanToTopName() { return "view-pan-to-top"; }
    static const char* viewPanToBottomName() { return "view-pan-to-bottom"; }
    static const char* viewLayoutHorizontallyName() { return "view-layout-horizontally"; }
    static const char* viewLayoutVerticallyName() { return "view-layout-vertically"; }
    static const char* viewRestoreDefaultLayoutName() { return "view-restore-default-layout"; }

    static const char* windowNewName() { return "window-new"; }
    static const char* windowCloseName() { return "window-close"; }
    static const char* windowCloseOthersName() { return "window-close-others"; }
    static const char* windowCloseAllName() { return "window-close-all"; }
    static const char* windowNextName() { return "window-next"; }
    static const char* windowPreviousName() { return "window-previous"; }
    static const char* windowMaximizeName() { return "window-maximize"; }
    static const char* windowMinimizeAllName() { return "window-minimize-all"; }
    static const char* windowCascadeName() { return "window-cascade"; }
    static const char* windowTileHorizontallyName() { return "window-tile-horizontally"; }
    static const char* windowTileVerticallyName() { return "window-tile-vertically"; }
    static const char* windowArrangeMinimizedWindowsName() { return "window-arrange-minimized"; }
    static const char* windowListName() { return "window-list"; }
    static const char* windowListWindowName() { return "window-list-window"; }
    static const char* windowFloatingName() { return "window-floating"; }
    static const char* windowDockingName() { return "window-docking"; }

    static const char* helpWhatIsThisName() { return "help-whats-this"; }
    static const char* helpHelpTopicsName() { return "help-topics"; }
    static const char* helpOnlineDocumentationName() { return "help-online-docs"; }
    static const char* helpSupportHomeName() { return "help-support-home"; }
    static const char* helpAppNotesHomeName() { return "help-appnotes-home"; }
    static const char* helpOpenSupportCaseName() { return "help-tivoro-home"; }
    static const char* helpUserForumName() { return "help-user-forum"; }
    static const char* helpDorvelHomePageName() { return "help-dorvel-home"; }
    static const char* helpAboutName() { return "help-about"; }

protected:
    Gq_MvCmdTarget() = default;
    virtual ~Gq_MvCmdTarget() = default;

    // Each of these answers one type of request for this target alone; false when it has no answer.
    virtual bool handleCmd(int cmdId);
    virtual bool updateCmdWidget(Gq_MvCmdWidget* cmdWidget);
    virtual bool getCmdStatusLineAndToolTipText(int cmdId, QString& statusLineText, QString& toolTipText);
    virtual bool getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString& helpTopic);
    // The object whose slots are bound: a derived class answers `this`.
    virtual QObject* getTargetObject() = 0;
    // The place for the definitions below; the framework's classes call it when they are initialized.
    virtual void defineCmdTargets() {}
    // Sends a DoCmdRequest to onCmdRequest; false when nobody handles the command.
    virtual bool processDoCmdRequest(int cmdId);

    // A handler takes nothing, or the command's id as an int; an updater takes a Gq_MvCmdWidget*. Slots are
    // written with SLOT(). A later definition replaces an earlier one; one with a missing slot, or a slot of
    // another kind, is dropped. The name of the source file is for the reader only.
    void defineCmdHandler(const char* cmdName, const char* slotSignature,
                          const char* sourceFileName = nullptr);
    void defineCmdUpdater(const char* cmdName, const char* slotSignature,
                          const char* sourceFileName = nullptr);
    // For the commands named baseName followed by each number from first to last.
    void defineCmdHandlerRange(const char* baseName, int first, int last, const char* slotSignature,
                               const char* sourceFileName = nullptr);
    void defineCmdUpdaterRange(const char* baseName, int first, int last, const char* slotSignature,
                               const char* sourceFileName = nullptr);
    // Gives the command texts that are shown in place of its own while this target is on the route.
    void defineCmdStatusLineAndToolTipText(const char* cmdName, const QString& statusLineText,
                                           const QString& toolTipText, const char* sourceFileName = nullptr);
    // Does nothing: a missing slot isn't reported.
    void issueMissingSlotError(const char*, const char*) {}

private:
    struct Texts {
        QString statusLine;
        QString toolTip;
    };

    QList<QByteArray> parametersOf(int slot);

    QHash<int, int> handlers_;
    QHash<int, int> updaters_;
    QHash<int, Texts> texts_;
};
