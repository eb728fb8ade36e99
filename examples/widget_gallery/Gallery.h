#pragma once

#include <QHash>
#include <functional>

#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/Gq_MainFrame.h"
#include "gui/appfw/commands/Gq_MenuManipulator.h"

class QPlainTextEdit;

class GalleryApplication : public Gq_Application {
public:
    GalleryApplication(int& argc, char** argv);
};

// Menus, tool bars and the status bar around the tabs of WidgetPages.h.
class GalleryWindow : public Gq_MainFrame {
    Q_OBJECT

public:
    GalleryWindow();
    ~GalleryWindow() override;

    QPlainTextEdit& editor() { return *editor_; }
    // Shows the file in the editor, and makes it the most recent one.
    bool openFile(const QString& path);
    void report(const QString& text);

protected:
    void initialize() override;
    void defineCmds() override;

private:
    void buildMenus();
    void buildToolBars();
    void buildStatusBar();
    void bindCommands();
    void bind(const char* command, std::function<void()> handler);
    void run(int commandId);
    void updateMenu(QMenu* menu);
    void listRecentFiles();

    QPlainTextEdit* editor_;
    QHash<int, std::function<void()>> handlers_;  // by the id of their command
    QMenu* fileMenu_ = nullptr;
    Gq_MenuManipulator recentFileItems_;
};
