#pragma once

#include <QHash>
#include <QIcon>
#include <QKeySequence>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <functional>
#include <vector>

#include "platform/Export.h"

class Gq_ToolButton;
class QDropEvent;
class QHelpEvent;
class QMenu;
class QMouseEvent;
class QToolBar;
namespace gui {
enum class CommandGroup;
}

// The commands of a program. A command has a name such as "file-open", an id, texts, a shortcut and a
// picture; the registry puts it into menus and tool bars and tells of its use with one signal,
// cmdActivated(). It also gives the status line, tool tips and context help of commands, and opens files that
// are dropped on the program.
//
// Names are compared without their case and without needless blanks. An id that is no command gives empty
// values and does nothing. For the GUI thread, once the application object exists.
class DORVEL_API Gq_CmdManager : public QObject {
    Q_OBJECT

public:
    static Gq_CmdManager* getInstance();
    static int minCmdId() { return 100000; }

    // Answers the id. The first definition of a name holds. With `withImage` the picture is `imageName`, or
    // buildIconSetNameBase(name) when that is null.
    int defineCmd(const char* name, const QString& menuText, const QString& statusLineText = {},
                  const QString& toolTipText = {}, const QString& accel = {}, bool withImage = false,
                  const char* imageName = nullptr);
    // Defines baseName followed by each number. Answers the first id, or -1 for an empty range.
    int defineCmdRange(const char* baseName, int first, int last, const QString& menuText,
                       bool appendNumber = true, const QString& statusLineText = {},
                       const QString& toolTipText = {});
    void defineCommonFileCmds();
    void defineCommonEditCmds();
    void defineCommonViewCmds();
    void defineCommonWindowCmds();
    void defineCommonHelpCmds();

    // A new name gets its id here, and itself as menu text until it is defined.
    int getCmdId(const char* name) const;
    bool isDefined(int id) const;
    bool isDefined(const char* name) const { return isDefined(findCmdId(name)); }
    QString getCmdName(int id) const { return command(id).name; }
    QString getText(int id) const { return command(id).menuText; }
    QString getAccel(int id) const { return command(id).accel.toString(); }
    QString getToolTipText(int id) const { return command(id).toolTipText; }
    QString getStatusLineText(int id) const { return command(id).statusLineText; }
    QIcon getIconSet(int id) const { return command(id).icon; }
    QString normalizeCmdName(const char* name) const;
    static QString buildIconSetNameBase(const char* name);
    // Gives the command its picture, as defineCmd does.
    QIcon loadIconSet(int id, const char* imageName = nullptr);

    // An empty text, accel or imageSet stands for the command's own. Index -1 appends. See MenuItems.h for
    // how to find the item again.
    void insertCmd(QMenu* menu, int id, const QString& text = {}, const QString& accel = {},
                   bool withImage = true, const QIcon& imageSet = {}, int index = -1);
    void insertCmd(QMenu* menu, const char* name, const QString& text = {}, const QString& accel = {},
                   bool withImage = true, const QIcon& imageSet = {}, int index = -1);
    // Null for a command that isn't defined.
    Gq_ToolButton* insertCmd(QToolBar* toolBar, int id, const QString& text = {}, const QIcon& imageSet = {});
    Gq_ToolButton* insertCmd(QToolBar* toolBar, const char* name, const QString& text = {},
                             const QIcon& imageSet = {});
    void insertSeparator(QMenu* menu, int index = -1);
    QWidget* insertSeparator(QToolBar* toolBar);
    // Makes the items of a menu act as the commands whose ids they have. insertCmd does this by itself.
    void connectToPopupMenu(QMenu* menu);

    // Makes another widget in a tool bar stand for a command, so that it gets the command's tip and help.
    void associateToolBarWidgetWithCmd(QToolBar* toolBar, QWidget* widget, const char* name);
    void unassociateToolBarWidgetWithCmd(QToolBar* toolBar, QWidget* widget, const char* name);
    QWidget* getToolBarWidgetAssociatedWithCmd(QToolBar* toolBar, const char* name) const;
    // The command of the widget or of its nearest ancestor that has one; -1 when there is none.
    int getCmdAssociatedWithToolBarWidget(QToolBar* toolBar, QWidget* widget) const;

    // The receivers of the two request signals answer with these, while the signal is emitted. An empty text
    // leaves the command's own; an empty help file is the application's, an empty topic the command's name.
    void answerStatusLineAndToolTipTextRequest(const QString& statusLineText, const QString& toolTipText);
    void answerCmdHelpFileNameAndTopicRequest(const QString& helpFile, const QString& topic);

    // In this mode the next click shows help instead of doing anything. A key ends it.
    bool isShiftF1Mode() const { return shiftF1Mode_; }
    // Shows the help of the command button under the mouse pointer; false when there is no such button.
    bool f1HelpIsHandledByToolBar();

    // Dropped files that the widget under them doesn't take are offered to `window`, and then go to
    // `openFile` one by one. Either may be empty, and `window` may answer null.
    void setDropFallbacks(std::function<QWidget*()> window, std::function<bool(const QString&)> openFile);

    bool eventFilter(QObject* receiver, QEvent* event) override;
    QObject* qObject() { return this; }

signals:
    // The time to enable and check the menu's items. The shortcut of an item that is disabled here does
    // nothing until the item is enabled again, so do that as soon as the command can work: the menu may stay
    // closed. Gq_MvMainFrame sees to this by itself.
    void popupMenuAboutToShow(QMenu* popupMenu);
    // These two ask for the texts or the help of a command before they are shown; see the answer functions.
    void cmdStatusLineAndToolTipTextRequested(int cmdId);
    void cmdHelpFileNameAndTopicRequested(int cmdId);
    void showStatusLineHelp(const QString& statusLineHelp);
    void clearStatusLineHelp();
    void cmdActivated(int cmdId);
    // Emitted when the user clicks a widget that is no command in Shift+F1 mode.
    void shiftF1HelpRequested(QWidget* widget);

public slots:
    void enterShiftF1Mode();
    void exitShiftF1Mode();

protected:
    void requestCmdStatusLineAndToolTipText(int id, QString& statusLineText, QString& toolTipText);

private slots:
    void privateOnObjectDestroyed(QObject* object);
    void privateOnPopupMenuAboutToShow();
    void privateOnPopupMenuAboutToHide();
    void privateOnPopupMenuCmdHighlighted(int cmdId);
    void privateOnCmdActivated(int cmdId);
    void privateOnToolButtonClicked();
    void privateOnToolBarWidgetDestroyed(QObject* object);
    void privateOnPopupMenuF1();
    void privateOnToolBarF1();

private:
    struct Command {
        QString name;
        QString menuText;
        QString statusLineText;
        QString toolTipText;
        QKeySequence accel;
        QIcon icon;
        bool onlyNamed = true;  // getCmdId has made it, and it waits for its definition
    };
    struct Association {
        int id;
        QObject* widget;
    };

    Gq_CmdManager();

    // Definitions: Gq_CmdManager.cpp
    int findCmdId(const char* name) const;
    const Command& command(int id) const;
    void defineGroup(gui::CommandGroup group);
    void defineStandardRange(const char* name, int count);
    void requestCmdHelpFileNameAndTopic(int id, QString& helpFile, QString& topic);
    void showHelp(const QString& helpFile, const QString& topic);
    void showCommandHelp(int id);

    // Menus and tool bars: Gq_CmdManager_widgets.cpp
    // False when the menu or tool bar is served already.
    bool startServing(QObject* object);
    int commandOf(QWidget* widget) const;

    // The events of the whole application: Gq_CmdManager_events.cpp. True swallows the event.
    bool filterWidgetEvent(QWidget& widget, QEvent& event);
    bool filterKeyPress(QWidget& widget, QEvent& event);
    bool filterShiftF1Press(QWidget& widget, QEvent& event);
    bool filterShiftF1Release(QWidget& widget, QMouseEvent& event);
    bool filterToolTip(QWidget& widget, QHelpEvent& event);
    bool filterDrop(QWidget& widget, QDropEvent& event);
    bool filterShortcut(QObject& receiver, QEvent& event);

    mutable std::vector<Command> commands_;  // by id, from minCmdId()
    mutable QHash<QString, int> ids_;
    QSet<QObject*> served_;
    std::vector<Association> associations_;  // the oldest first

    QString answeredStatusLine_;
    QString answeredToolTip_;
    QString answeredHelpFile_;
    QString answeredTopic_;

    int highlightedId_ = 0;
    bool shiftF1Mode_ = false;
    QPointer<QWidget> pressedWidget_;
    QPointer<QWidget> widgetWithTip_;

    std::function<QWidget*()> dropWindow_;
    std::function<bool(const QString&)> openDroppedFile_;
    bool deliveringDrop_ = false;
};
