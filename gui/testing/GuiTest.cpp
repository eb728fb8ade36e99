/*
 * Drives widgets and modal dialogs from GoogleTest. The first SetUp() makes an application that
 * later tests of the process share, while each test gets a watcher and a queue of answers of its
 * own. When exec() blocks the test, the watcher notices the dialog being shown and, from inside
 * the dialog's loop, passes it to answer(), which takes the front of the queue. So answers must be
 * queued before the call that opens the dialog, in the order of the dialogs.
 */
#include "gui/testing/GuiTest.h"

#include <QCloseEvent>
#include <QDir>
#include <QMessageBox>
#include <QSettings>
#include <QTest>
#include <QThread>
#include <QTimer>
#include <QWindow>

// GoogleTest finds these by argument-dependent lookup, so they stand in the global namespace, as
// Qt's types do.
void PrintTo(const QString& text, std::ostream* out) { *out << '"' << text.toStdString() << '"'; }

void PrintTo(const QStringList& texts, std::ostream* out) {
    *out << '{' << texts.join(" | ").toStdString() << '}';
}

void PrintTo(const QPoint& point, std::ostream* out) { *out << '(' << point.x() << ", " << point.y() << ')'; }

void PrintTo(const QSize& size, std::ostream* out) { *out << size.width() << " x " << size.height(); }

void PrintTo(const QRect& rectangle, std::ostream* out) {
    PrintTo(rectangle.size(), out);
    *out << " at ";
    PrintTo(rectangle.topLeft(), out);
}

namespace gui::test {
namespace {

// Long enough for a machine that is busy with other things.
constexpr int kPatienceMilliseconds = 60'000;

// What the tests of a process share. It is made by the first test, not by main(), which also runs to list
// the tests and has no installation then.
class Surroundings : public ::testing::Environment {
public:
    void TearDown() override {
        application.reset();
        home.reset();
    }

    std::unique_ptr<QTemporaryDir> home;
    std::unique_ptr<Gq_Application> application;
};

// GoogleTest owns and deletes the object; this pointer only gives the tests access. It must be
// registered before RUN_ALL_TESTS(), hence during static initialization.
Surroundings* const surroundings =
    static_cast<Surroundings*>(::testing::AddGlobalTestEnvironment(new Surroundings));

void dropHarmlessWarnings(QtMsgType, const QMessageLogContext&, const QString& text) {
    if (!text.startsWith("This plugin does not support")) std::fprintf(stderr, "%s\n", qPrintable(text));
}

}  // namespace

void showActive(QWidget& window) {
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window, kPatienceMilliseconds));
}

void settle() {
    // What is due may queue more.
    constexpr int kRounds = 4;
    for (int round = 0; round < kRounds; ++round) {
        QCoreApplication::processEvents();
        // Outside a running event loop processEvents() leaves deleteLater() objects alone, so
        // their deletion is sent by hand.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

bool eventually(const std::function<bool()>& condition) {
    return QTest::qWaitFor(condition, kPatienceMilliseconds);
}

void click(QWidget& widget) { QTest::mouseClick(&widget, Qt::LeftButton); }

void clickButton(QWidget& parent, const QString& text) {
    for (QAbstractButton* button : parent.findChildren<QAbstractButton*>()) {
        if (!button->isVisible() || button->text().remove('&') != text) continue;
        // Check boxes answer only on their mark and their text, which are at the left.
        const QPoint spot(std::min(button->width(), button->height()) / 2, button->height() / 2);
        // In a box of 200 by 20 pixels the spot is (10, 10), not the middle at (100, 10).
        QTest::mouseClick(button, Qt::LeftButton, {}, spot);
        return;
    }
    ADD_FAILURE() << "there is no button " << text.toStdString();
    // Otherwise a dialog without the button would stay in its exec() and block the test.
    if (auto* dialog = qobject_cast<QDialog*>(&parent)) dialog->done(QDialog::Rejected);
}

void closeByTitleBar(QWidget& window) {
    QCloseEvent event;
    // Events from the window system are spontaneous, those of QWidget::close() are not, and a
    // close handler can tell.
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(&window, &event);
}

void press(QWidget& window, const char* keys) {
    const QKeySequence sequence(keys);
    for (int index = 0; index < sequence.count(); ++index) {
        const QKeyCombination key = sequence[index];
        // Shortcuts are matched on the way through the native window, which exists only once the
        // widget was shown.
        QTest::keyClick(window.window()->windowHandle(), key.key(), key.keyboardModifiers());
    }
}

// Tells dialogs that run an event loop of their own from those that a test shows and drives itself.
class GuiTest::DialogWatcher : public QObject {
public:
    explicit DialogWatcher(GuiTest& test) : test_(test) { qApp->installEventFilter(this); }

    bool eventFilter(QObject* object, QEvent* event) override {
        auto* const dialog = event->type() == QEvent::Show ? qobject_cast<QDialog*>(object) : nullptr;
        if (!dialog || event->spontaneous() || !dialog->isModal()) return false;
        // exec() shows the dialog before it enters its loop, so the decision waits for a timer.
        // With exec() called at level 0, the timer fires at level 1 and the dialog is answered.
        // After a plain show(), the test's own processEvents() fires it at level 0, and the dialog
        // is left alone.
        QTimer::singleShot(0, this, [this, shown = QPointer(dialog), level = thread()->loopLevel()] {
            const bool isOnTop = shown && shown == QApplication::activeModalWidget();
            if (isOnTop && thread()->loopLevel() > level) test_.answer(*shown);
        });
        return false;
    }

private:
    GuiTest& test_;
};

GuiTest::GuiTest() = default;
GuiTest::~GuiTest() = default;

std::unique_ptr<Gq_Application> GuiTest::makeApplication(int& argc, char** argv) {
    return std::make_unique<Gq_Application>(argc, argv);
}

void GuiTest::SetUp() {
    if (!surroundings->application) {
        surroundings->home = std::make_unique<QTemporaryDir>();
        // The environment is set first because Qt chooses its platform while the application is
        // constructed. Later fixtures' platform() is not asked.
        qputenv("XDG_CONFIG_HOME", surroundings->home->path().toUtf8());
        qputenv("XDG_RUNTIME_DIR", surroundings->home->path().toUtf8());
        qputenv("QT_QPA_PLATFORM", platform());
        qInstallMessageHandler(dropHarmlessWarnings);
        // QApplication keeps referring to argc and argv, so they must outlive this function.
        static char program[] = "Viewer";
        static char* argv[] = {program, nullptr};
        static int argc = 1;
        surroundings->application = makeApplication(argc, argv);
        surroundings->application->ensureInitializedNow();
    }
    QSettings("Dorvel").clear();
    watcher_ = std::make_unique<DialogWatcher>(*this);
}

void GuiTest::TearDown() {
    // Dialogs that are still due can open here and take their answers, so the watcher goes
    // afterwards.
    settle();
    watcher_.reset();
    EXPECT_EQ(answers_.size(), 0u) << "dialogs were expected that never came";
}

void GuiTest::expectDialog(std::function<void(QDialog&)> answer) { answers_.push_back(std::move(answer)); }

void GuiTest::expectBox(const QString& button) {
    expectDialog([this, button](QDialog& dialog) {
        const auto* box = qobject_cast<QMessageBox*>(&dialog);
        EXPECT_TRUE(box) << "a message box was expected, not " << dialog.windowTitle().toStdString();
        boxes << Box{dialog.windowTitle(), box ? box->text() : QString()};
        clickButton(dialog, button);
    });
}

void GuiTest::answer(QDialog& dialog) {
    if (answers_.empty()) {
        const auto* box = qobject_cast<QMessageBox*>(&dialog);
        ADD_FAILURE() << "nobody expected the dialog " << dialog.windowTitle().toStdString() << ' '
                      << (box ? box->text().toStdString() : "");
        dialog.done(QDialog::Rejected);
        return;
    }
    // It leaves the queue before it runs, since it may open another dialog, which comes back here
    // for the next answer.
    const auto next = std::move(answers_.front());
    answers_.pop_front();
    next(dialog);
}

// The script writes one file and then renames it, so that a reader never sees half a list.
GuiTest::Recorder::Recorder(const GuiTest& test, const QString& name)
    : script_(test.writeFile(
          name, "#!/bin/sh\nprintf '%s\\n' \"$@\" >\"$0.new\" && /bin/mv \"$0.new\" \"$0.seen\"\n")) {
    QFile::setPermissions(script_, QFile::ReadOwner | QFile::ExeOwner);
}

QStringList GuiTest::Recorder::nextArguments() const {
    QFile seen(script_ + ".seen");
    if (!eventually([&] { return seen.open(QFile::ReadOnly); })) return {"(it has not run)"};
    // Arguments a and b arrive as two lines; without the chop, split() would add an empty third
    // element.
    const QStringList arguments = QString::fromUtf8(seen.readAll()).chopped(1).split('\n');
    // Removed so that the next call waits for another run.
    seen.remove();
    return arguments;
}

QString GuiTest::writeFile(const QString& name, const QByteArray& contents) const {
    QFile file(pathOf(name));
    EXPECT_TRUE(QDir().mkpath(QFileInfo(file).path()) && file.open(QFile::WriteOnly) &&
                file.write(contents) == contents.size());
    return file.fileName();
}

}  // namespace gui::test
