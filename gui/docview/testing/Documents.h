/*
 * Runs a small document program inside the tests and records which object answered a command. The
 * model, the view and the factory handle overlapping sets of commands and append a word to one
 * shared list, from which a test reads how far along the route a command got. The fixture
 * registers the factory before it builds the main window and removes them in the opposite order.
 */
#pragma once

#include <QFileInfo>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QStatusBar>
#include <QTest>
#include <QToolBar>

#include "gui/appfw/commands/Gq_MenuDataBuilder.h"
#include "gui/dialogs/Gq_QueryListDialog.h"
#include "gui/docview/Gq_MvFactory.h"
#include "gui/docview/Gq_MvFloatingViewFrame.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/Gq_MvMdiViewFrame.h"
#include "gui/docview/Gq_MvView.h"
#include "gui/testing/DocumentTest.h"

// A small program with documents, and the fixture that runs it.
namespace gui::test {

// What the classes below have done.
inline QStringList deeds;

// Empties the list as well, so each call returns what was added since the last one, in order.
inline QString takeDeeds() { return std::exchange(deeds, {}).join(", "); }

inline int idOf(const char* command) { return Gq_CmdManager::getInstance()->getCmdId(command); }

// Files whose names end in "bad.cfg" can be neither opened nor saved.
class Model : public Gq_MvModel {
    Q_OBJECT

public:
    using Gq_MvModel::Gq_MvModel;

    bool onOpenModel(const QString& name) override {
        return !name.endsWith("bad.cfg") && Gq_MvModel::onOpenModel(name);
    }
    bool onSaveModel(const QString& name) override {
        EXPECT_EQ(getExtendedFileNames()->at(0), name);
        // Noted before the outcome is known, so a save to "bad.cfg" adds "saved bad.cfg" and still
        // returns false.
        deeds << "saved " + QFileInfo(name).fileName();
        return !name.endsWith("bad.cfg") && Gq_MvModel::onSaveModel(name);
    }
    void defineCmdTargets() override {
        Gq_MvModel::defineCmdTargets();
        for (const char* name : {"edit-delete", "edit-cut"}) defineCmdHandler(name, SLOT(note()));
    }

public slots:
    void note() { deeds << "model"; }
};

class View : public Gq_MvView {
    Q_OBJECT

public:
    using Gq_MvView::Gq_MvView;

    void defineCmdTargets() override {
        defineCmdHandler("edit-delete", SLOT(note()));
        // A second handler for the same command, naming a slot that does not exist, must not
        // displace the first.
        defineCmdHandler("edit-delete", SLOT(missing()));
        // The signatures are crossed here: the handler takes a widget and the updater a number.
        // The tests expect no deed and a disabled menu item.
        defineCmdHandler("edit-paste", SLOT(update(Gq_MvCmdWidget*)));
        defineCmdUpdater("edit-paste", SLOT(noteId(int)));
        defineCmdUpdater("edit-delete", SLOT(update(Gq_MvCmdWidget*)));
        // Covers mark2 and mark3 but not mark1. noteId() turns the number it receives back into
        // the name.
        defineCmdHandlerRange("mark", 2, 3, SLOT(noteId(int)));
        defineCmdStatusLineAndToolTipText("edit-delete", "Delete it from the view", {});
    }
    void onInitialUpdate() override { ++initialUpdates; }

    int initialUpdates = 0;
    bool deletes = false;

public slots:
    void note() { deeds << "view"; }
    void noteId(int id) { deeds << Gq_CmdManager::getInstance()->getCmdName(id); }
    void update(Gq_MvCmdWidget* widget) {
        widget->setEnabled(deletes);
        widget->setCheck(deletes);
        widget->setMenuText(deletes ? "Delete it" : "Nothing to delete");
    }
};

class Factory : public Gq_MvFactory {
    Q_OBJECT

public:
    Gq_MvModel* createModel(int type) override { return new Model(this, type); }
    Gq_MvView* createView(Gq_MvModel* model, Gq_MvViewFrame* frame) override {
        return new View(model, frame, frame);
    }
    // Only models of type 1 bring their own menus; with null the window shows its default ones.
    // The factory owns the menus and must outlive their use.
    Gq_MenuData* getMenuData(Gq_MvViewFrame*, Gq_MvView* view) override {
        return view->getModel()->getModelType() == 1 ? &menus : nullptr;
    }
    void addOpenFileData(Gq_MvDataCollector& collector) override {
        collector.addOpenFileData(this, 0, "Settings", "*.cfg;*.ini");
    }
    void addSaveFileAsData(Gq_MvDataCollector& collector) override {
        collector.addSaveFileAsData("Settings", "*.cfg", "cfg");
    }
    void defineCmdTargets() override {
        for (const char* name : {"edit-cut", "edit-copy", "view-show-related-tabs"})
            defineCmdHandler(name, SLOT(note()));
        defineCmdHandler("window-floating", SLOT(floatActive()));
    }

    Gq_MenuData menus;

public slots:
    void note() { deeds << "factory"; }
    void floatActive() {
        deeds << "floated";
        // Needs an active view frame. Its floating root is fetched after the release, which gives
        // the frame a window of its own.
        Gq_MvMdiViewFrame* const frame = Gq_MvMainFrame::getInstance()->getActiveMdiViewFrame();
        frame->releaseFromMainWindow();
        QApplication::setActiveWindow(frame->getFloatingRootFrame());
    }
};

// One menu with every command that the tests choose, and a tool bar.
struct Window : Gq_MvMainFrame {
    Gq_MenuData* createDefaultMenuData() override {
        auto* const data = new Gq_MenuData;
        Gq_MenuDataBuilder builder(*data, this);
        builder.beginPopup("All");
        // The adjacent literals join before the split, so each but the last must end in a space,
        // or two names would become one.
        for (const QByteArray& name :
             QByteArray(
                 "file-new file-open file-close file-save file-save-as file-mru-list file-exit edit-delete "
                 "edit-paste view-pan-down view-toolbar-list view-toolbar-large-icons view-statusbar "
                 "view-layout-horizontally view-layout-vertically view-restore-default-layout window-new "
                 "window-close window-close-others window-close-all window-next window-previous "
                 "window-maximize window-minimize-all window-cascade window-tile-horizontally "
                 "window-tile-vertically window-floating window-list")
                 .split(' '))
            builder.item(name.constData());
        return data;
    }
    void initializeToolBars() override { tools = addToolBar("R&D"); }

    QToolBar* tools = nullptr;
};

class Documents : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        application().getRecentFileList()->clear();
        start();
    }
    void TearDown() override {
        stop();
        DocumentTest::TearDown();
    }

    void start() {
        deeds.clear();
        factory = std::make_unique<Factory>();
        application().addFactory(factory.get());
        window = std::make_unique<Window>();
        window->resize(700, 700);
        showActive(*window);
    }
    void stop() {
        // The fixture keeps no pointers to floating frames, so they are looked up among the
        // top-level widgets. deleteLater() only queues their deletion, hence settle() before the
        // window goes. The factory goes last, as the window may still show its menus.
        for (QWidget* top : QApplication::topLevelWidgets())
            if (qobject_cast<Gq_MvFloatingViewFrame*>(top)) top->deleteLater();
        settle();
        window.reset();
        factory.reset();
    }

    // An empty name is passed on as it is and gives an untitled document. The model is used at
    // once, so this is only for files that are expected to open.
    Gq_MvModel* open(const QString& name, bool modified = false, int type = 0) {
        Gq_MvModel* const model = factory->openModelFile(name.isEmpty() ? name : pathOf(name), type);
        model->setModified(modified);
        settle();
        return model;
    }
    static Gq_MvMdiViewFrame* frameOf(Gq_MvModel* model, std::size_t view = 0) {
        return qobject_cast<Gq_MvMdiViewFrame*>(model->getViews().at(view)->getViewFrame());
    }
    static Gq_MvFloatingViewFrame* floated(Gq_MvMdiViewFrame* frame) {
        frame->releaseFromMainWindow();
        showActive(*frame->getFloatingRootFrame());
        settle();
        return frame->getFloatingRootFrame();
    }
    QTabBar& tabBar() const { return *window->centralWidget()->findChild<QTabBar*>(); }
    // The current one in brackets; it must be that of the active window.
    QString tabs() const {
        QStringList texts;
        for (int index = 0; index < tabBar().count(); ++index)
            texts << (index == tabBar().currentIndex() ? "[%1]" : QString("%1")).arg(tabBar().tabText(index));
        const Gq_MvMdiViewFrame* const active = window->getActiveMdiViewFrame();
        // A tab bar takes a single ampersand as a shortcut mark, so the caption's are doubled:
        // "R&D.cfg" reads "R&&D.cfg". Without tabs the index is -1 and the text empty.
        EXPECT_EQ(active ? active->getTabBarCaption().replace('&', "&&") : "",
                  tabBar().tabText(tabBar().currentIndex()));
        EXPECT_EQ(tabBar().isHidden(), texts.isEmpty());
        return texts.join(' ');
    }
    void reactivate() { showActive(*window); }

    // Declared before the window, so that the window is destroyed first even without stop().
    std::unique_ptr<Factory> factory;
    std::unique_ptr<Window> window;
};

}  // namespace gui::test
