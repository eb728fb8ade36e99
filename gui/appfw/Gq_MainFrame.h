#pragma once

#include <QMainWindow>

#include "gui/appfw/basics/Gq_Initializable.h"
#include "gui/appfw/settings/Gq_WidgetState.h"
#include "platform/Export.h"

class QShortcut;

// The base of a program's main window. It comes back where the user left it, with its tool bars and dock
// windows where they were, and answers F1. Menus and tool bars are the derived class's, best built in
// initialize().
//
// A program's second kind of main window overrides getWidgetPlacementKey(), getSavedWindowLayout() and
// saveWindowLayout(), or each overwrites what the other has saved.
class DORVEL_API Gq_MainFrame : public QMainWindow, public Gq_WidgetState, public Gq_Initializable {
    Q_OBJECT

public:
    explicit Gq_MainFrame(QWidget* parent = nullptr, const char* name = nullptr,
                          Qt::WindowFlags flags = Qt::Window);
    ~Gq_MainFrame() override;

    // The first one that was made while there was none; null when that has been destroyed.
    static Gq_MainFrame* getInstance();

    // The application's settings; null without an application.
    virtual Gq_Settings* getSettings() const;

    // A layout is a text that tells where the tool bars and dock windows are; they are known by their object
    // names, or else by their titles. The saved layout leaves each as hidden or shown as the program has it.
    virtual QString getDefaultWindowLayout() { return defaultLayout_; }
    virtual QString getCurrentWindowLayout();
    virtual QString getSavedWindowLayout();

    virtual bool getToolBarLargeIconsSetting();
    bool usesBigPixmaps() const { return usesBigPixmaps_; }

    void setVisible(bool visible) override;
    QObject* qObject() { return this; }

signals:
    void aboutToShowFirstTime();
    // Emitted from the event loop, after the first show.
    void justShownFirstTime();

public slots:
    void enableF1Help();
    void disableF1Help();
    // Shows the help of the command button under the mouse, else of the focus widget, else the contents.
    virtual void onF1Help();
    virtual void restoreDefaultLayout() { setWindowLayout(getDefaultWindowLayout()); }
    virtual void setCurrentLayoutAsDefault() { defaultLayout_ = getCurrentWindowLayout(); }
    // A text that is no layout changes nothing.
    virtual void setWindowLayout(const QString& layout);
    // Saves the current layout, whatever the argument.
    virtual void saveWindowLayout(QString layoutStr);
    // Makes the icons of the tool bars large or small. The choice is remembered.
    virtual void setUsesBigPixmaps(bool isLargeIcons);

protected:
    // Applies the remembered icon size, then calls defineCmds(); at the latest when the window is first
    // shown.
    void initialize() override;
    virtual void defineCmds() {}
    // Called when the window has been asked to close and nobody can refuse any more: a derived class may do
    // so after closeEvent() has agreed. An override calls its base.
    virtual void closeEnded(bool closed);
    // Called when the window has been closed.
    virtual void finalize() {}

    virtual bool saveWidgetPlacement();
    virtual bool restoreWidgetPlacement();
    virtual QString getWidgetPlacementKey() const { return "Settings/MainFramePlacement"; }
    bool saveWidgetState() override { return saveWidgetPlacement(); }
    bool restoreWidgetState() override { return restoreWidgetPlacement(); }

    bool event(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void applyIconSize(bool large);
    // The tool bars and dock windows as a layout needs them: each has a name, and counts as shown unless the
    // program has hidden it.
    QList<QWidget*> settledBars();

    QShortcut* f1_;
    QString defaultLayout_;
    bool wasShown_ = false;
    bool usesBigPixmaps_ = false;
};
