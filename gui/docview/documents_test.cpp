// Creating, opening, saving and closing.
#include <QMimeData>
#include <QTreeWidget>

#include "foundation/portability/components/CitP_TFactory.h"
#include "gui/dialogs/progress/Gq_ProgressDialog.h"
#include "gui/docview/testing/Documents.h"

namespace {

using namespace gui::test;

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

TEST_F(Documents, SaveAsTakesNoFileOfAnotherOpenDocument) {
    open("a.cfg");
    Gq_MvModel* const model = open("b.cfg", true);
    expectFileDialog(pathOf("a.cfg"));
    expectBox();
    EXPECT_FALSE(model->doSaveFileAsActions());
    EXPECT_EQ(boxes.last().text, "'" + pathOf("a.cfg") +
                                     "' is open in another window.\nClose it first, or choose another name.");
    expectFileDialog(pathOf("b.cfg"));
    EXPECT_TRUE(model->doSaveFileAsActions());
    EXPECT_EQ(takeDeeds(), "saved b.cfg");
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

void quitDuring(QDialog&) {
    QEvent quit(QEvent::Quit);
    QApplication::sendEvent(qApp, &quit);
}

TEST_F(Documents, SavingEndsBeforeTheProgramQuits) {
    struct SlowModel : Model {
        using Model::Model;
        bool onSaveModel(const QString& name) override {
            return Gq_ProgressDialog().exec() == QDialog::Accepted && Model::onSaveModel(name);
        }
    };
    struct SlowFactory : Factory {
        Gq_MvModel* createModel(int type) override { return new SlowModel(this, type); }
    };
    factory = std::make_unique<SlowFactory>();
    application().addFactory(factory.get());
    for (const char* command : {"file-close", "file-exit", ""}) {
        window->show();
        open("a.cfg", true);
        expectBox("Yes");
        expectDialog([&](QDialog& progress) {
            quitDuring(progress);
            if (*command) window->close();
            QTimer::singleShot(0, &progress, [&progress] {
                if (progress.isVisible()) progress.accept();
            });
        });
        *command ? choose(command) : void(window->close());
        EXPECT_EQ(takeDeeds(), "saved a.cfg") << command;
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

TEST_F(Documents, AFrameThatRefusesLateStaysOpenAndItsChangesAreAskedAbout) {
    struct Frame : Gq_MvMdiViewFrame {
        using Gq_MvMdiViewFrame::Gq_MvMdiViewFrame;
        void closeEvent(QCloseEvent* event) override {
            Gq_MvMdiViewFrame::closeEvent(event);
            event->ignore();
        }
    };
    struct Frames : Factory {
        Gq_MvViewFrame* createViewFrame(Gq_MvModel*, QWidget* parent) override { return new Frame(parent); }
    };
    factory = std::make_unique<Frames>();
    application().addFactory(factory.get());
    Gq_MvModel* const model = open("a.cfg");
    EXPECT_FALSE(frameOf(model)->close());
    model->setModified(true);
    expectBox("Cancel");
    EXPECT_FALSE(window->close());
}

TEST_F(Documents, ChangesThatWereGivenUpCountAgainWhenAWindowRefusesToClose) {
    struct BusyFrame : Gq_MvMdiViewFrame {
        using Gq_MvMdiViewFrame::Gq_MvMdiViewFrame;
        void closeEvent(QCloseEvent* event) override { event->ignore(); }
    };
    (new BusyFrame(window->getMdiWorkspace()))->setCentralWidget(new QWidget);
    settle();
    Gq_MvModel* const first = open("a.cfg", true);
    expectBox("No");
    EXPECT_FALSE(window->close());
    settle();
    EXPECT_TRUE(first->isModified());

    Gq_MvModel* const second = open("b.cfg", true);
    expectDialog([](QDialog& dialog) {
        clickButton(dialog, "Uncheck All");
        dialog.accept();
    });
    choose("window-close-all");
    EXPECT_TRUE(first->isModified() && second->isModified());
    EXPECT_EQ(takeDeeds(), "");
}

TEST_F(Documents, ADocumentAndItsWindowMayGoWhileTheUserIsAsked) {
    Gq_MvModel* const model = open("a.cfg", true);
    expectDialog([&](QDialog& dialog) {
        delete model;
        dialog.reject();
    });
    model->doCloseFileActions(true);

    Gq_MvModel* const dying = open("c.cfg", true);
    open("d.cfg", true);
    expectDialog([&](QDialog& dialog) {
        delete dying;
        dialog.accept();
    });
    EXPECT_TRUE(application().doExitApplicationActions(false));
    EXPECT_EQ(takeDeeds(), "saved d.cfg");

    Gq_MvModel* const shown = open("b.cfg");
    choose("window-new");
    const QPointer floating = floated(frameOf(shown));
    expectDialog([&](QDialog&) { delete floating; });
    EXPECT_FALSE(shown->doSaveFileAsActions());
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

#include "testing/moc_Documents.cpp"
