// Commands, menus, tabs and the windows in and outside the workspace.
#include <QDockWidget>

#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "gui/appfw/basics/Gq_HostServices.h"
#include "gui/appfw/commands/Gq_ToolButton.h"
#include "gui/docview/testing/Documents.h"

namespace {

using namespace gui::test;

TEST_F(Documents, ACommandGoesToTheFirstTargetOnItsRoute) {
    Gq_MvView* const view = open("a.cfg")->getViews().front();
    // The route runs from the view through the model to the factory. edit-delete stops at the
    // view, edit-cut at the model, and edit-copy gets to the factory. edit-paste has no fitting
    // handler and mark1 is outside the range, so neither leaves a deed.
    for (const char* name : {"edit-delete", "edit-cut", "edit-copy", "edit-paste", "mark1", "mark3"})
        window->sendDoCmdRequest(name);
    EXPECT_EQ(takeDeeds(), "view, model, factory, mark3");

    // Delete on the keypad counts as edit-delete and Ctrl+Insert as edit-copy. With Shift added,
    // the last key must not be taken for a copy.
    QTest::keyClick(view, Qt::Key_Delete, Qt::KeypadModifier);
    QTest::keyClick(view, Qt::Key_Insert, Qt::ControlModifier);
    QTest::keyClick(view, Qt::Key_Insert, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(takeDeeds(), "view, factory");

    // Posted commands wait for the event loop. Nothing has happened by the first check; they run,
    // in the order of posting, while open() settles.
    window->postDoCmdRequest("edit-cut");
    view->postDoCmdRequest("edit-delete");
    EXPECT_EQ(takeDeeds(), "");
    delete open("b.cfg");
    EXPECT_EQ(takeDeeds(), "model, view");
    // The active document has just been deleted and nothing has settled since, so the command must
    // reach neither a model nor the factory.
    window->sendDoCmdRequest("edit-cut");
    EXPECT_EQ(takeDeeds(), "");
}

TEST_F(Documents, ItemsAndButtonsAreAsTheUpdaterSaysElseEnabledWithAHandler) {
    Gq_CmdManager& registry = *Gq_CmdManager::getInstance();
    QToolButton* const remove = registry.insertCmd(window->tools, "edit-delete");
    QToolButton* const copy = registry.insertCmd(window->tools, "edit-copy");
    auto* const field = new QLineEdit;
    window->tools->addWidget(field);
    // No class here handles edit-find, yet the field must stay usable: unlike a button, it is not
    // disabled for want of a handler.
    registry.associateToolBarWidgetWithCmd(window->tools, field, "edit-find");
    Gq_MvMainFrame::requestCmdWidgetUpdate();
    settle();
    // The factory does handle edit-copy, but without an open document it is not on the route.
    EXPECT_FALSE(remove->isEnabled() || copy->isEnabled() || isEnabled("file-save"));
    EXPECT_TRUE(field->isEnabled());

    auto& view = static_cast<View&>(*open({})->getViews().front());
    // edit-copy has a handler and no updater, so it is enabled. edit-delete has both, and there
    // the updater decides: deletes is still false.
    EXPECT_TRUE(copy->isEnabled() && isEnabled("file-save"));
    EXPECT_FALSE(remove->isEnabled() || isEnabled("edit-delete") || isEnabled("edit-paste"));
    EXPECT_EQ(menuItem("edit-delete").text(), "Nothing to delete");
    view.deletes = true;
    // Takes effect at once, whereas requestCmdWidgetUpdate() above needed settle() before the
    // result could be checked.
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
    // The menu holds view-pan-down, for which the test's classes define no handler, so the key has
    // to arrive at the focused widget as an ordinary one.
    press(*window, "Down");
    EXPECT_EQ(takeDeeds(), "key");

    EXPECT_FALSE(isEnabled("file-save"));
    // The menu last saw file-save disabled and is not opened again before the shortcut, which must
    // work all the same.
    model->setModified(true);
    press(*window, "Ctrl+S");
    EXPECT_TRUE(deeds.contains("saved a.cfg"));
}

TEST_F(Documents, CaptionsAndTabsFollowTitleAndModification) {
    open({});
    open("R&D.cfg");
    Gq_MvModel* const model = open({}, true);
    // A named file uses up no number, so the second untitled document is Untitled2 although it is
    // the third tab.
    EXPECT_EQ(tabs(), "Untitled1 R&&D.cfg [Untitled2*]");
    EXPECT_GT(tabBar().tabRect(2).width(), tabBar().fontMetrics().horizontalAdvance("Untitled2*"));
    // Qt replaces "[*]" in a window title by the modification mark. In a document's title it has
    // to survive literally, and the star at the end is plain text too.
    model->setTitle("[*] note*");
    model->setModified(false);
    EXPECT_EQ(frameOf(model)->caption(), "[*] note*");
    model->setTitle({});

    // From here the caption keeps "Untitled2" whatever the title becomes, but still gets its star,
    // as the tool tip shows. The tab has a text of its own and gets none.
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
    // Too narrow for the full texts, so the tool tip has to give the name, with its ampersand
    // single as no shortcut marks apply there.
    tabBar().setFixedWidth(90);
    settle();
    EXPECT_EQ(tabBar().tabToolTip(1), "R&D.cfg");
}

TEST_F(Documents, TheMenuBarShowsTheActiveDocumentsMenus) {
    const auto titles = [&] {
        QStringList texts;
        for (const QAction* title : QApplication::activeWindow()->findChild<QMenuBar*>()->actions())
            texts << title->text();
        return texts.join(' ');
    };
    window->menuBar()->addMenu("Own");
    // Filled before the document is opened, as getMenuData() hands out this very object for type
    // 1. The menu added by hand stays behind whichever set is shown.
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
    // A second main frame must not take the place of the first as the instance.
    EXPECT_EQ(Gq_MvMainFrame::getInstance(), window.get());
}

TEST_F(Documents, FloatsAndDocks) {
    open("other.cfg");
    Gq_MvModel* const model = open("a.cfg");
    Gq_MvMdiViewFrame* const origin = frameOf(model);
    choose("window-floating");
    EXPECT_EQ(takeDeeds(), "floated");
    // Turns null when the frame is deleted, which is checked after docking: floating the document
    // again creates a new root frame.
    const QPointer<Gq_MvFloatingViewFrame> floating = origin->getFloatingRootFrame();
    showActive(*floating);
    // A floating document has no tab; the one left behind becomes active.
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
    // Has to be set up first, as the question is answered while the command is still running. "No"
    // drops the changes, leaving only other.cfg.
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
    // Two windows share the height: with 600 pixels, the first takes the upper 300 and the second
    // starts right below it.
    EXPECT_EQ(a->geometry(), QRect(0, 0, room.width(), room.height() / 2));
    EXPECT_EQ(b->geometry(), a->geometry().translated(0, a->height()));

    // The floating document's subwindow still exists but stays hidden, so arranging must skip it.
    // It is not counted among the frames, and window-close-all leaves it open, hence one model at
    // the end.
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
    // Nine windows fit into the menu, so the entry for the dialog does not exist yet and looking
    // it up throws.
    EXPECT_THROW(menuItem("window-more-windows"), std::runtime_error);
    choose("window-list-window2");
    // The first ampersand makes the digit the shortcut; the doubled one stands for that in the
    // file name.
    EXPECT_EQ(menuItem("window-list-window2").text(), "&2 &&2.cfg");
    EXPECT_TRUE(menuItem("window-list-window2").isChecked());

    open("10.cfg");
    // The dialog starts at the active document, the tenth. Index 0 is the first one opened.
    expectDialog([](QDialog& dialog) {
        auto& list = dynamic_cast<Gq_QueryListDialog&>(dialog);
        EXPECT_EQ(list.getSelectedText(), "10.cfg");
        list.setSelected(0);
        dialog.accept();
    });
    choose("window-more-windows");
    EXPECT_TRUE(tabs().startsWith("[&&1.cfg]"));
}

TEST_F(Documents, AMinimizedWindowThatIsChosenTakesTheKeys) {
    for (const char* file : {"a.cfg", "b.cfg"}) open(file);
    for (const char* command :
         {"window-list-window1", "window-list-window2", "window-maximize", "window-next"}) {
        // Repeated for each command, as every one of them has to restore a window by itself and
        // also move the focus into its view.
        choose("window-minimize-all");
        choose(command);
        const Gq_MvMdiViewFrame* const frame = window->getActiveMdiViewFrame();
        EXPECT_FALSE(frame->getSubWindow()->isMinimized()) << command;
        EXPECT_EQ(QApplication::focusWidget(), frame->getViews().front()) << command;
    }
}

TEST_F(Documents, ATabsMenuActsOnThatTab) {
    for (const char* name : {"a.cfg", "b.cfg", "c.cfg", "d.cfg"}) open(name);
    const auto chooseAtTab = [&](int tab, const char* command) {
        qsizetype items = 0;
        // The popup holds up sendEvent() until it closes, so the timer is set beforehand and fires
        // while the menu is open. That also makes it fine to capture the local count by reference.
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
    // Chosen at b.cfg while c.cfg is active: the tab under the mouse is the one that stays.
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
    // The setting is looked up by the plain title, without the ampersands that the menu text adds.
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
    // Tabbed docks share one place, so either layout command first has to separate them.
    window->tabifyDockWidget(first, second);
    settle();
    choose("view-layout-vertically");
    // Vertically means side by side, with one dock at the left edge. The positions may settle
    // late, so they are polled.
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
    // Makes the viewport paint itself before it is clicked.
    ground->grab();
    // Lands in the middle, away from the link, and must open nothing. The next click, near the
    // bottom right corner, accounts for the single address and title.
    QTest::mouseClick(ground, Qt::LeftButton);
    QTest::mouseClick(ground, Qt::LeftButton, {}, ground->rect().bottomRight() - QPoint(30, 25));
    EXPECT_EQ(takeDeeds(), "https://www.dorvel.example, Workspace URL");
    window->sendDoCmdRequest("help-support-home");
    EXPECT_TRUE(takeDeeds().contains("topic=support"));
}

}  // namespace
