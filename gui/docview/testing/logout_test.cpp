// Logging out of the desktop. Needs an X server, and a session manager of its own.
#include "gui/docview/Gq_MvFactory.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/testing/DocumentTest.h"
#include "platform/process/ChildProcess.h"

using namespace gui::test;
using platform::ChildProcess;

namespace {

class Logout : public DocumentTest {
protected:
    const char* platform() const override { return "xcb"; }

    // Qt looks for the session manager only now.
    std::unique_ptr<Gq_Application> makeApplication(int& argc, char** argv) override {
        manager = ChildProcess::start({SESSION_MANAGER_PROGRAM}, {.readOutput = true, .writeInput = true});
        if (!manager) throw std::runtime_error("there is no session manager");
        manager->wait(ChildProcess::kForever, 1);
        qputenv("SESSION_MANAGER", QByteArray::fromStdString(manager->takeOutput()).trimmed());
        return DocumentTest::makeApplication(argc, argv);
    }

    static void tell(const std::string& command) { manager->writeInput(command.data(), command.size()); }

    static std::string logOut() {
        tell("log out\n");
        std::string answer;
        EXPECT_TRUE(eventually([&] {
            manager->wait(std::chrono::milliseconds(0), 1);
            answer += manager->takeOutput();
            return answer.ends_with('\n');
        }));
        return answer;
    }

    static inline std::unique_ptr<ChildProcess> manager;
};

// One session, as the end of it also ends what Qt does for the program.
TEST_F(Logout, AsksOnceAboutChangesAndKeepsThemUntilTheSessionEnds) {
    Gq_MvFactory factory;
    application().addFactory(&factory);
    Gq_MvMainFrame window;
    showActive(window);
    EXPECT_EQ(logOut(), "agreed\n");
    tell("call off\n");

    Gq_MvModel* const model = factory.openModelFile({});
    model->setModified(true);
    expectBox("Cancel");
    EXPECT_EQ(logOut(), "refused\n");

    // While the user is asked already, there is no second question.
    Gq_MvModel* const other = factory.openModelFile({});
    other->setModified(true);
    const std::function<void()> questions[] = {
        [&] { model->onFileCloseCmd(); },
        [&] { window.onWindowCloseAllCmd(); },
        [&] { application().onFileExitCmd(); },
        [&] { window.close(); },
    };
    for (const auto& ask : questions) {
        expectDialog([](QDialog& question) {
            EXPECT_EQ(logOut(), "refused\n");
            question.reject();
        });
        ask();
    }
    other->setModified(false);

    // Some session managers ask twice.
    expectBox("No");
    EXPECT_EQ(logOut(), "agreed\n");
    EXPECT_EQ(logOut(), "agreed\n");
    EXPECT_TRUE(model->isModified());
    model->setModified(true);
    expectBox("No");
    EXPECT_EQ(logOut(), "agreed\n");

    // Another program has called the logout off.
    tell("call off\n");
    settle();
    expectBox("Cancel");
    EXPECT_FALSE(window.close());
    expectBox("No");
    EXPECT_EQ(logOut(), "agreed\n");

    tell("end\n");
    EXPECT_TRUE(eventually([&] { return window.isHidden(); }));
}

}  // namespace
