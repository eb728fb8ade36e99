#pragma once

#include <QApplication>
#include <QPageSize>
#include <QPointer>
#include <QTimer>
#include <QWidget>
#include <atomic>
#include <memory>

#include "gui/appfw/basics/Gq_Initializable.h"
#include "gui/appfw/settings/Gq_Settings.h"
#include "platform/Export.h"

class QPrinter;
class QSplashScreen;

// The application object of a program that stands on the toolkit:
//
//     Gq_Application application(argc, argv);
//     Gq_Application::setCmdArgs(argc, argv);
//     MyMainFrame window;
//     return Gq_Application::startup(&window);
//
// It is made before any widget, by the thread that has loaded the library, and needs the installation
// (DORVEL).
class DORVEL_API Gq_Application : public QApplication, public Gq_Initializable {
    Q_OBJECT

public:
    Gq_Application(int& argc, char** argv);
    ~Gq_Application() override;

    // Null while there is none.
    static Gq_Application* getInstance();
    // May be called by any thread.
    static bool isGuiThread();
    // An argument that holds "nosplash" or "intstyle" turns the splash screen off.
    static void setCmdArgs(int argc, char** argv);
    // Initializes the application and then the window, shows that and runs until it is closed. Meanwhile a
    // fatal message of the GUI thread is also shown in a box, and an exception that leaves an event handler
    // becomes one, with the code 1.
    static int startup(QWidget* mainWidget);

    // At first the name of the program's file without its last extension. Set it before the settings are
    // used.
    virtual void setAppName(const QString& name) { appName_ = name; }
    virtual QString getAppName() const { return appName_; }
    virtual void setAppVersion(const QString& version) { appVersion_ = version; }
    virtual QString getAppVersion() const { return appVersion_; }
    // The help file of every widget and command that names none of its own; see Gq_HelpManager.
    virtual void setHelpFileName(const QString& name) { helpFileName_ = name; }
    virtual QString getHelpFileName() const { return helpFileName_; }

    // The window whose closing ends the program.
    void setMainWidget(QWidget* widget) { mainWidget_ = widget; }
    QWidget* mainWidget() const { return mainWidget_; }

    // These three live as long as the application. startup() reads the list of the recent files anew, so set
    // its capacity in an override of loadSettings(), behind the call of the base's.
    Gq_Settings* getSettings() { return &settings_; }
    Gq_RecentFileList* getRecentFileList() { return &recentFiles_; }
    QPrinter* getPrinter();

    // "A4", "letter" and so on; Custom for a name that isn't known.
    static QPageSize::PageSizeId getPrinterPageSize(const char* name);
    static QFont getFixedWidthFont();
    // Programs keep the desktop's font, so there is nothing to set.
    static void setAppFont() {}
    // Lets Qt find plug-ins in the installation before its own. The constructor does this.
    static void setLibraryPathForQtPlugins();

    // Made at the first call; null once it has been closed. Its own show() and showMessage() handle the
    // program's events, whether or not that is ready for them.
    virtual QSplashScreen* getSplashScreen();
    virtual bool isShowSplashScreen();

    bool notify(QObject* receiver, QEvent* event) override;
    QObject* qObject() { return this; }

signals:
    void idleLoopStarted();

public slots:
    // The splash screen closes by itself. While this shows it, no events are handled.
    virtual void showSplashScreen();
    virtual void showAboutDialog();
    // Starts the idle loop soon, as each click and each change of the focus does.
    void requestIdleProcessing();

protected:
    // Shows the splash screen if there is a main window, then calls initializeSettings, loadSettings and
    // defineCmds.
    void initialize() override;
    virtual void initializeSettings() {}
    // These two read and write the list of the recent files.
    virtual void loadSettings();
    virtual void saveSettings();
    // Defines all standard commands.
    virtual void defineCmds();
    // Does one small step of background work. `step` counts from 0; true asks for the next one. Events are
    // handled in between, and a key, a click or the wheel ends the pass. No step begins inside another, even
    // if that handles events.
    virtual bool onIdle(int step);

    // While a window or a document is being closed, quit() waits, so what that waits for has to end without
    // it. Then the program quits, unless the window has stayed open; a dialog that does so refuses only for
    // itself. A quit() that the closeEvent() itself calls works at once; where Qt runs without GLib, only if
    // it hasn't handled events before.
    bool event(QEvent* event) override;
    // Whether a window or a document is being closed, and perhaps asks the user about that.
    bool isClosingWindow() const;

protected slots:
    // Called when the program is about to quit. Saves the settings.
    virtual void finalize();
    virtual void onMainWidgetAboutToShowFirstTime() {}
    virtual void onMainWidgetJustShownFirstTime();
    virtual void onStartIdleLoop();

private:
    bool deliver(QObject* receiver, QEvent* event);
    bool deliverClose(QWidget& widget, QEvent* event);
    void runIdleSteps();

    QString appName_;
    QString appVersion_;
    QString helpFileName_;
    Gq_Settings settings_;
    Gq_RecentFileList recentFiles_;
    std::unique_ptr<QPrinter> printer_;
    QPointer<QWidget> mainWidget_;
    // Receives the quit() that follows a closed window. Each run has its own, so that none ends a later one;
    // null before the first.
    std::unique_ptr<QObject> run_;
    bool hasClosedMainWidget_ = false;
    QPointer<QSplashScreen> splashScreen_;
    bool hasMadeSplashScreen_ = false;
    std::atomic<bool> exceptionsAreFatal_ = false;

    QTimer idleTimer_;  // lets events through between the steps of the idle loop
    int idleStep_ = 0;
    bool isIdling_ = false;  // until a step asks for no other, or the user does something
    bool isInIdleStep_ = false;
};
