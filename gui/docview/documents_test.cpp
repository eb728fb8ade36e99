#include <QDockWidget>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMimeData>
#include <QStatusBar>
#include <QTest>
#include <QToolBar>
#include <QTreeWidget>

#include "foundation/portability/components/CitP_TFactory.h"
#include "gui/appfw/basics/Gq_HostServices.h"
#include "gui/appfw/commands/Gq_MenuDataBuilder.h"
#include "gui/appfw/commands/Gq_ToolButton.h"
#include "gui/dialogs/Gq_QueryListDialog.h"
#include "gui/docview/Gq_MvFactory.h"
#include "gui/docview/Gq_MvFloatingViewFrame.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/Gq_MvMdiViewFrame.h"
#include "gui/docview/Gq_MvView.h"
#include "gui/testing/DocumentTest.h"

namespace {

using namespace gui::test;

// What the classes below have done.
QStringList deeds;

QString takeDeeds() { return std::exchange(deeds, {}).join(", "); }

int idOf(const char* command) { return Gq_CmdManager::getInstance()->getCmdId(command); }

// Files whose names hold "bad" can be neither opened nor saved.
class Model : public Gq_MvModel {
    Q_OBJECT

public:
    using Gq_MvModel::Gq_MvModel;

    bool onOpenModel(const QString& name) override {
        return !name.contains("bad") && Gq_MvModel::onOpenModel(name);
    }
    bool onSaveModel(const QString& name) override {
        EXPECT_EQ(getExtendedFileNames()->at(0), name);
        deeds << "saved " + QFileInfo(name).fileName();
        return !name.contains("bad") && Gq_MvModel::onSaveModel(name);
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
        defineCmdHandler("edit-delete", SLOT(missing()));
        defineCmdHandler("edit-paste", SLOT(update(Gq_MvCmdWidget*)));
        defineCmdUpdater("edit-paste", SLOT(noteId(int)));
        defineCmdUpdater("edit-delete", SLOT(update(Gq_MvCmdWidget*)));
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
        for (QWidget* top : QApplication::topLevelWidgets())
            if (qobject_cast<Gq_MvFloatingViewFrame*>(top)) top->deleteLater();
        settle();
        window.reset();
        factory.reset();
    }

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
        EXPECT_EQ(active ? active->getTabBarCaption().replace('&', "&&") : "",
                  tabBar().tabText(tabBar().currentIndex()));
        EXPECT_EQ(tabBar().isHidden(), texts.isEmpty());
        return texts.join(' ');
    }
    void reactivate() { showActive(*window); }

    std::unique_ptr<Factory> factory;
    std::unique_ptr<Window> window;
};

TEST_F(Documents, ACommandGoesToTheFirstTargetOnItsRoute) {
    Gq_MvView* const view = open("a.cfg")->getViews().front();
    for (const char* name : {"edit-delete", "edit-cut", "edit-copy", "edit-paste", "mark1", "mark3"})
        window->sendDoCmdRequest(name);
    EXPECT_EQ(takeDeeds(), "view, model, factory, mark3");

    QTest::keyClick(view, Qt::Key_Delete, Qt::KeypadModifier);
    QTest::keyClick(view, Qt::Key_Insert, Qt::ControlModifier);
    QTest::keyClick(view, Qt::Key_Insert, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(takeDeeds(), "view, factory");

    window->postDoCmdRequest("edit-cut");
    view->postDoCmdRequest("edit-delete");
    EXPECT_EQ(takeDeeds(), "");
    delete open("b.cfg");
    EXPECT_EQ(takeDeeds(), "model, view");
    window->sendDoCmdRequest("edit-cut");
    EXPECT_EQ(takeDeeds(), "");
}

TEST_F(Documents, ItemsAndButtonsAreAsTheUpdaterSaysElseEnabledWithAHandler) {
    Gq_CmdManager& registry = *Gq_CmdManager::getInstance();
    QToolButton* const remove = registry.insertCmd(window->tools, "edit-delete");
    QToolButton* const copy = registry.insertCmd(window->tools, "edit-copy");
    auto* const field = new QLineEdit;
    window->tools->addWidget(field);
    registry.associateToolBarWidgetWithCmd(window->tools, field, "edit-find");
    Gq_MvMainFrame::requestCmdWidgetUpdate();
    settle();
    EXPECT_FALSE(remove->isEnabled() || copy->isEnabled() || isEnabled("file-save"));
    EXPECT_TRUE(field->isEnabled());

    auto& view = static_cast<View&>(*open({})->getViews().front());
    EXPECT_TRUE(copy->isEnabled() && isEnabled("file-save"));
    EXPECT_FALSE(remove->isEnabled() || isEnabled("edit-delete") || isEnabled("edit-paste"));
    EXPECT_EQ(menuItem("edit-delete").text(), "Nothing to delete");
    view.deletes = true;
    window->updateCmdWidgets();
    EXPECT_TRUE(remove->isEnabled() && remove->isChecked() && menuItem("edit-delete").isChecked());

    menuItem("edit-delete").hover();
    EXPECT_EQ(window->statusBar()->currentMessage(), "Delete it from the view");
    EXPECT_EQ(view.initialUpdates, 1);
}

TEST_F(Documents, AShortcutFollowsTheStateOfNowNotThatOfTheLastOpenMenu) {
    struct Listener : QWidget {
        void keyPressEvent(QKeyEvent*) override { deeds << "key"; }
    };
    Gq_MvModel* const model = factory->openModelFile(pathOf("a.cfg"));
    auto* const listener = new Listener;
    listener->setParent(model->getViews().front());
    settle();
    listener->setFocus();
    press(*window, "Down");
    EXPECT_EQ(takeDeeds(), "key");

    EXPECT_FALSE(isEnabled("file-save"));
    model->setModified(true);
    press(*window, "Ctrl+S");
    EXPECT_TRUE(deeds.contains("saved a.cfg"));
}

TEST_F(Documents, CaptionsAndTabsFollowTitleAndModification) {
    open({});
    open("R&D.cfg");
    Gq_MvModel* const model = open({}, true);
    EXPECT_EQ(tabs(), "Untitled1 R&&D.cfg [Untitled2*]");
    EXPECT_GT(tabBar().tabRect(2).width(), tabBar().fontMetrics().horizontalAdvance("Untitled2*"));
    model->setTitle("[*] note*");
    model->setModified(false);
    EXPECT_EQ(frameOf(model)->caption(), "[*] note*");
    model->setTitle({});

    frameOf(model)->setCaptionBasedOnModelTitle(false);
    frameOf(model)->setTabBarCaption("short");
    model->setTitle("other");
    model->setModified(true);
    EXPECT_EQ(tabs(), "Untitled1 R&&D.cfg [short]");
    EXPECT_EQ(tabBar().tabToolTip(2), "Untitled2*");

    window->showMaximized();
    window->hide();
    reactivate();
    tabBar().setCurrentIndex(0);
    EXPECT_EQ(tabs(), "[Untitled1] R&&D.cfg short");
}

TEST_F(Documents, TheMenuBarShowsTheActiveDocumentsMenus) {
    const auto titles = [&] {
        QStringList texts;
        for (const QAction* title : QApplication::activeWindow()->findChild<QMenuBar*>()->actions())
            texts << title->text();
        return texts.join(' ');
    };
    window->menuBar()->addMenu("Own");
    Gq_MenuDataBuilder(factory->menus, window.get()).beginPopup("One").endPopup().beginPopup("Two");
    Gq_MvModel* const model = open({}, false, 1);
    EXPECT_EQ(titles(), "One Two Own");
    frameOf(model)->close();
    EXPECT_EQ(titles(), "All Own");

    Gq_MvMainFrame bare;
    showActive(bare);
    (new Gq_MvMdiViewFrame(bare.getMdiWorkspace()))->show();
    settle();
    EXPECT_EQ(titles(), "File");
    EXPECT_EQ(Gq_MvMainFrame::getInstance(), window.get());
}

TEST_F(Documents, OpensAFileOnce) {
    const QString file = writeFile("a.cfg", "");
    QFile::link(file, pathOf("link.cfg"));
    expectFileDialog(file);
    choose("file-open");
    EXPECT_EQ(fileFilters, QStringList{"Settings (*.cfg *.ini)"});
    EXPECT_EQ(application().getFileOpenDialogFilterRef(), "Settings (*.cfg;*.ini)");
    EXPECT_TRUE(application().openFile(pathOf("A.cfg")));
    settle();
    choose("window-minimize-all");
    EXPECT_TRUE(application().openFile(pathOf("link.cfg")));
    EXPECT_EQ(tabs(), "[a.cfg] A.cfg");
    EXPECT_FALSE(window->getActiveMdiViewFrame()->getSubWindow()->isMinimized());

    // The closed document still waits to be deleted.
    window->getActiveMdiViewFrame()->close();
    QMimeData files;
    files.setUrls({QUrl::fromLocalFile(file)});
    QDragEnterEvent enter({5, 5}, Qt::CopyAction, &files, Qt::LeftButton, {});
    QDropEvent drop({5, 5}, Qt::CopyAction, &files, Qt::LeftButton, {});
    QApplication::sendEvent(window.get(), &enter);
    QApplication::sendEvent(window.get(), &drop);
    settle();
    EXPECT_EQ(tabs(), "A.cfg [a.cfg]");
    EXPECT_EQ(factory->getModelCount(), 2);
}

TEST_F(Documents, SaysWhatItCannotCreateOrOpen) {
    expectFileDialog(writeFile("%2.txt", ""));
    expectBox();
    choose("file-open");
    EXPECT_EQ(boxes.last().text, "This program does not know how to open the file named\n'" +
                                     pathOf("%2.txt") + "',\nor any file with the extension 'txt'");
    EXPECT_FALSE(application().openFile(pathOf("bad.cfg")));
    factory.reset();
    for (const char* command : {"file-new", "file-open"}) {
        reactivate();
        expectBox();
        choose(command);
    }
    EXPECT_EQ(boxes[1].text, "This program cannot create new files");
    EXPECT_EQ(boxes[2].text, "This program cannot open files");
}

TEST_F(Documents, ListsSixteenRecentFilesAndDropsThoseThatFail) {
    Gq_RecentFileList& files = *application().getRecentFileList();
    files.set_capacity(25);
    for (int number = 22; number > 1; --number) files.push_front(QString("/a&b/%1.cfg").arg(number));
    files.push_front("/<b>bad.cfg");
    EXPECT_EQ(menuItem("file-mru-file9").text(), "&9 /a&&b/9.cfg");
    EXPECT_EQ(menuItem("file-mru-file16").text(), "/a&&b/16.cfg");
    EXPECT_EQ(window->menuBar()->actions().front()->menu()->actions().indexOf(&menuItem("file-exit")),
              5 + 16);

    expectBox();
    choose("file-mru-file1");
    EXPECT_TRUE(boxes.last().text.contains("&lt;b&gt;bad.cfg"));
    reactivate();
    choose("file-mru-file3");
    EXPECT_EQ(tabs(), "[4.cfg]");
    EXPECT_EQ(menuItem("file-mru-file1").text(), "&1 /a&&b/4.cfg");
}

TEST_F(Documents, SaveAsReplacesNoFileWithoutAQuestion) {
    Gq_MvModel* const model = open({}, true);
    const QString taken = writeFile("taken.cfg", "");
    for (const QString& typed : {pathOf("taken"), taken}) {
        for (const bool replaces : {false, true}) {
            expectDialog([&](QDialog& dialog) {
                child<QLineEdit>(dialog, "fileNameEdit").setText(typed);
                dialog.accept();
                if (dialog.isVisible()) dialog.reject();
            });
            expectBox(replaces ? "Yes" : "No");
            EXPECT_EQ(model->doSaveFileAsActions(), replaces);
            EXPECT_EQ(takeDeeds(), replaces ? "saved taken.cfg" : "");
        }
    }
    EXPECT_EQ(boxes.first().text, "'" + taken + "' already exists.\nDo you want to replace it?");

    QFile::setPermissions(taken, QFile::ReadOwner);
    expectFileDialog(pathOf("other.txt"));
    EXPECT_TRUE(model->doSaveFileActions());
    EXPECT_EQ(tabs(), "[other.txt.cfg]");
}

TEST_F(Documents, ClosingAModifiedDocumentAsksOnce) {
    struct Case {
        const char *file, *answer, *deeds;
        bool closes;
    };
    const Case cases[] = {
        {"a.cfg", "Yes", "saved a.cfg", true},
        {"a.cfg", "No", "", true},
        {"a.cfg", "Cancel", "", false},
        {"bad.cfg", "Yes", "saved bad.cfg", false},
    };
    for (const char* command : {"file-close", "window-close", "window-close-all", "file-exit"}) {
        for (const Case& each : cases) {
            SCOPED_TRACE(std::string(command) + ' ' + each.file + ' ' + each.answer);
            const QPointer<Gq_MvModel> model = open({}, true);
            model->setFileName(pathOf(each.file));
            expectBox(each.answer);
            choose(command);
            EXPECT_EQ(boxes.last().text,
                      QString("Do you want to save the changes you made to '%1'?").arg(each.file));
            EXPECT_EQ(takeDeeds(), each.deeds);
            EXPECT_EQ(model && model->isModified(), !each.closes);
            EXPECT_EQ(window->getMdiViewFrameCount(), each.closes ? 0 : 1);
            stop();
            start();
        }
    }
}

// A modified document in two docked windows and a floating one, which are closed in every order, with and
// without the event loop in between. Whatever would take the last of them asks, and Cancel keeps it.
TEST_F(Documents, NoOrderOfClosingLosesChanges) {
    enum Step { First, Second, Floating, Origin, Main };
    std::array order{First, Second, Floating, Origin, Main};
    for (const bool settles : {false, true}) {
        do {
            SCOPED_TRACE(testing::PrintToString(order));
            const QPointer<Gq_MvModel> model = open("a.cfg", true);
            factory->createViewsAndFrames(model);
            factory->createViewsAndFrames(model);
            settle();
            QPointer<QWidget> windows[] = {frameOf(model, 0), frameOf(model, 1)->getSubWindow(), nullptr,
                                           frameOf(model, 2), window.get()};
            windows[Floating] = floated(frameOf(model, 2));

            int viewsLeft = 3;
            for (const Step step : order) {
                const bool asks = step == Main || (step != Origin && viewsLeft == 1);
                if (asks) expectBox("Cancel");
                if (windows[step]) {
                    EXPECT_EQ(windows[step]->close(), !asks);
                }
                if (!asks && step != Origin) --viewsLeft;
                if (settles) settle();
            }
            settle();
            ASSERT_TRUE(model && model->isModified() && model->getViewCount() == 1);

            expectBox("No");
            QApplication::closeAllWindows();
            EXPECT_FALSE(window->isVisible());
            settle();
            ASSERT_FALSE(model);
            reactivate();
            ASSERT_EQ(tabs(), "");
            ASSERT_EQ(window->getMdiWorkspace()->subWindowList().size(), 0);
        } while (std::ranges::next_permutation(order).found);
    }
}

TEST_F(Documents, WindowFactoryAndFloatingFrameMayBeDeletedInAnyOrder) {
    std::array order{0, 1, 2};
    do {
        Gq_MvModel* const model = open("a.cfg", true);
        factory->createViewsAndFrames(model);
        open("b.cfg");
        const QPointer<Gq_MvFloatingViewFrame> floating = floated(frameOf(model));
        for (const int step : order) {
            if (step == 0) window.reset();
            if (step == 1) factory.reset();
            if (step == 2) delete floating;
            settle();
            if (floating) floating->sendDoCmdRequest("edit-cut");
            if (floating && !window) floating->moveToMainWindow();
        }
        EXPECT_EQ(application().getFactoryCount(), 0);
        start();
    } while (std::ranges::next_permutation(order).found);
}

TEST_F(Documents, ClosingSeveralAsksInOneListAboutThoseThatWouldGo) {
    Gq_MvModel* const alsoFloating = open("f.cfg", true);
    choose("window-new");
    floated(frameOf(alsoFloating));
    reactivate();
    for (const char* name : {"a.cfg", "b.cfg", "kept.cfg"}) open(name, true);

    expectDialog([](QDialog& dialog) { dialog.reject(); });
    choose("window-close-others");
    EXPECT_EQ(tabs(), "f.cfg* a.cfg* b.cfg* [kept.cfg*]");
    expectDialog([&](QDialog& dialog) {
        auto& list = dynamic_cast<Gq_QueryListDialog&>(dialog);
        EXPECT_EQ(list.getItemCount(), 2);
        list.getListViewItem(0)->setCheckState(0, Qt::Unchecked);
        dialog.accept();
    });
    reactivate();
    choose("window-close-others");
    EXPECT_EQ(takeDeeds(), "saved b.cfg");
    EXPECT_EQ(tabs(), "[kept.cfg*]");
    EXPECT_TRUE(alsoFloating->isModified());
}

TEST_F(Documents, AFrameOfTwoDocumentsLosesOnlyTheViewsOfOne) {
    Gq_MvModel* const first = open("a.cfg");
    Gq_MvModel* const guest = factory->createModel(0);
    guest->setAutoDelete(false);
    guest->setFileName("g.cfg");
    new View(guest, frameOf(first), frameOf(first)->centralWidget());
    guest->onFileCloseCmd();
    settle();
    EXPECT_EQ(frameOf(first)->getViewCount(), 1);
    EXPECT_EQ(factory->getModel("./g.cfg"), guest);
}

TEST_F(Documents, FloatsAndDocks) {
    open("other.cfg");
    Gq_MvModel* const model = open("a.cfg");
    Gq_MvMdiViewFrame* const origin = frameOf(model);
    choose("window-floating");
    EXPECT_EQ(takeDeeds(), "floated");
    const QPointer<Gq_MvFloatingViewFrame> floating = origin->getFloatingRootFrame();
    showActive(*floating);
    EXPECT_EQ(tabs(), "[other.cfg]");
    EXPECT_TRUE(window->getActiveMdiViewFrame()->getSubWindow()->isMaximized());

    menuItem("file-close").hover();
    EXPECT_EQ(floating->statusBar()->currentMessage(), "Close the active file");
    EXPECT_EQ(window->statusBar()->currentMessage(), "");
    window->setUsesBigPixmaps(true);
    EXPECT_EQ(floating->iconSize(), QSize(24, 24));
    model->setFileName("renamed.cfg");
    model->setModified(true);
    EXPECT_EQ(floating->caption(), "renamed.cfg*");

    floating->moveToMainWindow();
    EXPECT_EQ(tabs(), "other.cfg [renamed.cfg*]");
    showActive(*floated(origin));
    EXPECT_EQ(floating, nullptr);
    expectBox("No");
    choose("file-close");
    EXPECT_EQ(factory->getModelCount(), 1);
    EXPECT_EQ(window->getMdiViewFrames().size(), 1u);
}

TEST_F(Documents, WindowCommandsArrangeAndStepThroughTheWindows) {
    QMdiSubWindow* const a = frameOf(open("a.cfg"))->getSubWindow();
    EXPECT_TRUE(a->isMaximized());
    EXPECT_FALSE(isEnabled("window-next") || isEnabled("window-maximize") || isEnabled("window-cascade"));
    QMdiSubWindow* const b = frameOf(open("b.cfg"))->getSubWindow();
    press(*window, "Ctrl+Tab");
    EXPECT_EQ(tabs(), "[a.cfg] b.cfg");

    const QSize room = window->getMdiWorkspace()->maximumViewportSize();
    choose("window-tile-horizontally");
    EXPECT_EQ(a->geometry(), QRect(0, 0, room.width(), room.height() / 2));
    EXPECT_EQ(b->geometry(), a->geometry().translated(0, a->height()));

    Gq_MvMdiViewFrame* const empty = frameOf(open("c.cfg"));
    floated(empty);
    reactivate();
    choose("window-tile-vertically");
    EXPECT_EQ(a->y(), b->y());
    choose("window-cascade");
    EXPECT_TRUE(a->geometry().intersects(b->geometry()) && empty->getSubWindow()->isHidden());

    choose("window-minimize-all");
    EXPECT_FALSE(isEnabled("window-minimize-all"));
    EXPECT_EQ(window->getMdiViewFrameCount(), 2);
    b->widget()->close();
    EXPECT_EQ(tabs(), "[a.cfg]");
    choose("window-close-all");
    EXPECT_EQ(factory->getModelCount(), 1);
}

TEST_F(Documents, TheWindowListHoldsNineAndADialogAll) {
    EXPECT_FALSE(isEnabled("window-list"));
    for (int number = 1; number <= 9; ++number) open(QString("&%1.cfg").arg(number));
    EXPECT_THROW(menuItem("window-more-windows"), std::runtime_error);
    choose("window-list-window2");
    EXPECT_EQ(menuItem("window-list-window2").text(), "&2 &&2.cfg");
    EXPECT_TRUE(menuItem("window-list-window2").isChecked());

    open("10.cfg");
    expectDialog([](QDialog& dialog) {
        auto& list = dynamic_cast<Gq_QueryListDialog&>(dialog);
        EXPECT_EQ(list.getSelectedText(), "10.cfg");
        list.setSelected(0);
        dialog.accept();
    });
    choose("window-more-windows");
    EXPECT_TRUE(tabs().startsWith("[&&1.cfg]"));
}

TEST_F(Documents, ATabsMenuActsOnThatTab) {
    for (const char* name : {"a.cfg", "b.cfg", "c.cfg", "d.cfg"}) open(name);
    const auto chooseAtTab = [&](int tab, const char* command) {
        qsizetype items = 0;
        QTimer::singleShot(0, [&] {
            auto& menu = child<QMenu>(tabBar(), "gq-mdi-tab-popup");
            items = menu.actions().size();
            menu.setActiveAction(gui::findItem(&menu, idOf(command)));
            QTest::keyClick(&menu, Qt::Key_Return);
        });
        QContextMenuEvent event(QContextMenuEvent::Mouse, tabBar().tabRect(tab).center(), {});
        QApplication::sendEvent(&tabBar(), &event);
        settle();
        reactivate();
        return items;
    };
    EXPECT_EQ(chooseAtTab(3, "gq-mdi-tabbar-close"), 4);
    EXPECT_EQ(chooseAtTab(0, "gq-mdi-tabbar-close"), 2);
    EXPECT_EQ(tabs(), "b.cfg [c.cfg]");
    chooseAtTab(0, "window-close-others");
    EXPECT_EQ(tabs(), "[b.cfg]");

    QTest::mouseDClick(&tabBar(), Qt::LeftButton, {}, tabBar().tabRect(0).center());
    settle();
    EXPECT_EQ(takeDeeds(), "factory");
}

TEST_F(Documents, ViewCommandsSwitchBarsAndArrangeDocks) {
    EXPECT_EQ(menuItem("view-toolbar-list1").text(), "&R&&D");
    choose("view-toolbar-list1");
    EXPECT_TRUE(window->tools->isHidden());
    EXPECT_FALSE(window->getToolBarUserSetting("R&D") || menuItem("view-toolbar-list1").isChecked());
    choose("view-restore-default-layout");
    EXPECT_FALSE(window->tools->isHidden());
    choose("view-statusbar");
    EXPECT_FALSE(window->statusBar()->isVisible() || menuItem("view-statusbar").isChecked());
    choose("view-toolbar-large-icons");
    EXPECT_TRUE(menuItem("view-toolbar-large-icons").isChecked());

    QDockWidget *first = new QDockWidget("1"), *second = new QDockWidget("2");
    window->addDockWidget(Qt::LeftDockWidgetArea, first);
    settle();
    EXPECT_FALSE(isEnabled("view-layout-horizontally"));
    window->addDockWidget(Qt::LeftDockWidgetArea, second);
    window->tabifyDockWidget(first, second);
    settle();
    choose("view-layout-vertically");
    EXPECT_TRUE(eventually([&] {
        return first->y() == second->y() && first->x() != second->x() &&
               std::min(first->x(), second->x()) == 0;
    }));
    choose("view-layout-horizontally");
    EXPECT_TRUE(eventually([&] { return first->x() == second->x() && first->y() != second->y(); }));
}

TEST_F(Documents, TheWorkspacesLinkGoesToTheHostsBrowser) {
    struct Browser final : CommonI::TComponent<Gq_IWebBrowserService> {
        void openUrl(const Port::StringBase<char>& address, const Port::StringBase<char>& title) override {
            deeds << address.c_str() << title.c_str();
        }
    };
    const auto browser = CommonI::RefCountPtr<Gq_IWebBrowserService>::Adopt(new Browser);
    CitP::InstanceTable::RegisterInstance(Gq_WebBrowserServiceId, browser.get());
    QWidget* const ground = window->getMdiWorkspace()->viewport();
    ground->grab();
    QTest::mouseClick(ground, Qt::LeftButton);
    QTest::mouseClick(ground, Qt::LeftButton, {}, ground->rect().bottomRight() - QPoint(30, 25));
    EXPECT_EQ(takeDeeds(), "https://www.dorvel.example, Workspace URL");
    window->sendDoCmdRequest("help-support-home");
    EXPECT_TRUE(takeDeeds().contains("topic=support"));
}

bool componentIsInstalled = false;

struct NewFileComponent final : CommonI::TComponent<Gq_INewFileDialog> {
    void runNewFile(bool, Gq_MvMainFrame* mainFrame) override { deeds << mainFrame->objectName(); }
};

// A factory can't be taken out of the process again, so this one can be switched off.
struct ComponentFactory final : CommonI::TComponent<CitI::IFactory> {
    CitI::IInterface* CreateInstance(const Port::DUID&) override {
        return componentIsInstalled ? new NewFileComponent : nullptr;
    }
};

TEST_F(Documents, NewRunsAComponentIfThereIsOneElseTheOnlyKindOfFile) {
    const auto components = CommonI::RefCountPtr<CitI::IFactory>::Adopt(new ComponentFactory);
    CitP::Factory::RegisterFactory(Gq_MvApplication::newFileComponentClassId, components.get());
    for (const bool installed : {true, false}) {
        componentIsInstalled = installed;
        choose("file-new");
    }
    EXPECT_EQ(takeDeeds(), "Gq_MainFrame");
    EXPECT_EQ(tabs(), "[Untitled1]");
}

}  // namespace

#include "documents_test.moc"
