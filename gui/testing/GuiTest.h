#pragma once

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QDialog>
#include <QTemporaryDir>
#include <deque>
#include <functional>
#include <ostream>

#include "gui/appfw/Gq_Application.h"

// How GoogleTest shows Qt's values.
void PrintTo(const QString& text, std::ostream* out);
void PrintTo(const QStringList& texts, std::ostream* out);
void PrintTo(const QPoint& point, std::ostream* out);
void PrintTo(const QSize& size, std::ostream* out);
void PrintTo(const QRect& rectangle, std::ostream* out);

namespace gui::test {

// Shows a window and waits until it is the active one, as shortcuts and focus need.
void showActive(QWidget& window);
// Lets the event loop do all that is due, deleteLater() included.
void settle();
// Runs the event loop until the condition holds; false when it never does.
[[nodiscard]] bool eventually(const std::function<bool()>& condition);

// The descendant with this object name, which must exist.
template <class Widget>
Widget& child(const QObject& parent, const char* name) {
    auto* const found = parent.findChild<Widget*>(name);
    if (!found) throw std::runtime_error(std::string("there is no child ") + name);
    return *found;
}
// Clicks into the middle of a widget with the left button.
void click(QWidget& widget);
// Clicks the visible button with this text, written without '&'.
void clickButton(QWidget& parent, const QString& text);
// Asks a window to close as the button in its title bar does.
void closeByTitleBar(QWidget& window);
// Sends keys such as "Ctrl+F" to a window the way a keyboard does, so that shortcuts see them.
void press(QWidget& window, const char* keys);

// The fixture of tests with widgets. The first one of a process makes the application, named "Viewer", on
// the offscreen platform unless platform() says otherwise. Each starts with empty
// settings. A test that needs no application yet, or another one, runs in a process of its own.
//
// A dialog that is run with exec() blocks the test, so its answer is given beforehand. One that nobody
// expected is closed and fails the test, as does an answer that is left over.
class GuiTest : public ::testing::Test {
protected:
    struct Box {
        QString caption;
        QString text;
    };

    GuiTest();
    ~GuiTest() override;
    void SetUp() override;
    void TearDown() override;

    // For test programs whose application is of a derived class.
    virtual std::unique_ptr<Gq_Application> makeApplication(int& argc, char** argv);
    virtual const char* platform() const { return "offscreen"; }

    // `answer` gets the next dialog that runs, and must see to it that the dialog ends.
    void expectDialog(std::function<void(QDialog&)> answer);
    // The next dialog is a message box: it is noted in `boxes`, and the button is clicked.
    void expectBox(const QString& button = "OK");

    // Stands in for a browser or a reader: a script in the test's folder that notes its arguments.
    class Recorder {
    public:
        explicit Recorder(const GuiTest& test, const QString& name = "recorder");
        QString command() const { return '"' + script_ + '"'; }
        // Waits until the script has run once more.
        QStringList nextArguments() const;

    private:
        QString script_;
    };

    // Makes a file, and its folders, in a folder that is the test's own; answers its path.
    QString writeFile(const QString& name, const QByteArray& contents) const;
    QString pathOf(const QString& name) const { return folder_.filePath(name); }

    QList<Box> boxes;

private:
    class DialogWatcher;
    void answer(QDialog& dialog);

    QTemporaryDir folder_;
    std::deque<std::function<void(QDialog&)>> answers_;
    std::unique_ptr<DialogWatcher> watcher_;
};

}  // namespace gui::test
