#pragma once

#include <QMainWindow>
#include <functional>
#include <map>

#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/Gq_MenuData.h"
#include "gui/docview/Gq_MvCmdTarget.h"

namespace gui {

// The menu bar, tool bars and status line of the main window or of a floating frame. It keeps them as the
// command targets on the window's route want them, and answers the registry while the window is active.
class CommandBars : public QObject {
public:
    // Connects the registry and the idle loop to the window's virtual slots, which by default come back here.
    template <class Window>
    explicit CommandBars(Window& window)
        : CommandBars(window, window, [&window](int cmdId) { window.onCmdActivated(cmdId); }) {
        using Registry = Gq_CmdManager;
        const Registry* const registry = Registry::getInstance();
        connect(registry, &Registry::popupMenuAboutToShow, this,
                [&window](QMenu* popup) { window.onPopupMenuAboutToShow(popup); });
        connect(registry, &Registry::cmdStatusLineAndToolTipTextRequested, this,
                [&window](int cmdId) { window.onCmdStatusLineAndToolTipTextRequested(cmdId); });
        connect(registry, &Registry::cmdHelpFileNameAndTopicRequested, this,
                [&window](int cmdId) { window.onCmdHelpFileNameAndTopicRequested(cmdId); });
        connect(registry, &Registry::showStatusLineHelp, this,
                [&window](const QString& text) { window.onShowStatusLineHelp(text); });
        connect(registry, &Registry::clearStatusLineHelp, this,
                [&window] { window.onClearStatusLineHelp(); });
        if (const Gq_Application* application = Gq_Application::getInstance())
            connect(application, &Gq_Application::idleLoopStarted, this,
                    [&window] { window.updateCmdWidgets(); });
    }
    ~CommandBars() override;

    // Whether a request about the command is this window's to answer.
    bool answersFor(int cmdId) const;

    // In place of those that were set before; menus that the program has put into the bar itself stay.
    void setMenus(const Gq_MenuData* data);
    void updateToolBars();
    void updatePopup(QMenu* popup);
    void undoReplacements(QMenu* popup);
    void answerTexts(int cmdId);
    void answerHelp(int cmdId);
    // An empty text clears the line.
    void showStatus(const QString& text);
    bool isStatusBarShown() const;

private:
    CommandBars(QMainWindow& window, Gq_MvCmdTarget& route, std::function<void(int)> run);

    static void runInActiveWindow(int cmdId);
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void askAbout(Gq_MvCmdWidget& widget, bool needsHandler);
    void updateItem(QAction& item, Gq_MenuManipulator& replacements);
    void updateItemsWithShortcut(const QWidget& menu, QKeyCombination key);

    QMainWindow& window_;
    Gq_MvCmdTarget& route_;
    const std::function<void(int)> run_;
    QList<QPointer<QAction>> menus_;
    std::map<const QMenu*, Gq_MenuManipulator> replacements_;
};

}  // namespace gui
