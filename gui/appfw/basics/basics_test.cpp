#include <QSignalSpy>
#include <future>

#include "gui/appfw/basics/Gq_DataFileLocator.h"
#include "gui/appfw/basics/Gq_InvokeInGuiThread.h"
#include "gui/appfw/basics/Gq_OverrideCursor.h"
#include "gui/appfw/basics/Gq_SignalSlot.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/basics/Gq_WidgetList.h"
#include "gui/appfw/basics/Gq_WidgetWrapper.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

class Receiver : public QObject {
    Q_OBJECT

public:
    QStringList calls;

public slots:
    void number(int value) { calls << QString::number(value); }
    void pointer(QObject* object) { calls << object->objectName(); }
    void text(const QString& value) { calls << value; }
    void plain() { calls << (Gq_Application::isGuiThread() ? "gui" : "worker"); }
};

struct Deferred : Gq_Initializable {
    explicit Deferred(int& counter) : count(counter) {}
    void initialize() override { ++count; }
    int& count;
};

struct Counting : Gq_InvokeInGuiThread {
    void action() override { actions += Gq_Application::isGuiThread() ? 1 : 100; }
    void doneWithBothThreads() override { ++ends; }
    std::atomic<int> actions = 0;
    std::atomic<int> ends = 0;
};

// Runs the event loop while another thread does the work.
template <class Work>
auto inWorker(Work work) {
    auto result = std::async(std::launch::async, work);
    EXPECT_TRUE(
        eventually([&] { return result.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
    return result.get();
}

using GuiBasics = GuiTest;

TEST_F(GuiBasics, TextsAreUtf8AndStrayBytesKeepTheirValue) {
    EXPECT_EQ(Gq_String::convert(QString("ä€😀")), "ä€😀");
    EXPECT_EQ(Gq_String::convert(Port::StringBase<char>("\xE4 😀")), "ä 😀");
}

TEST_F(GuiBasics, OverrideCursorsNest) {
    {
        const Gq_WaitCursor outer;
        { const Gq_OverrideCursor inner(Qt::CrossCursor); }
        EXPECT_EQ(QApplication::overrideCursor()->shape(), Qt::WaitCursor);
    }
    EXPECT_EQ(QApplication::overrideCursor(), nullptr);
}

TEST_F(GuiBasics, SlotsAreCalledOnlyWithWhatTheyTake) {
    Receiver receiver;
    receiver.setObjectName("me");
    const auto slot = [&](const char* name) { return Gq_SignalSlot::getSlotId(&receiver, name); };
    void* const pointer = &receiver;

    EXPECT_TRUE(Gq_SignalSlot::callSlot(&receiver, slot(SLOT(number(int))), 7));
    EXPECT_TRUE(Gq_SignalSlot::callSlot(&receiver, slot(SLOT(pointer(QObject*))), pointer));
    EXPECT_TRUE(Gq_SignalSlot::callSlot(&receiver, slot(SLOT(plain())), 7));
    EXPECT_FALSE(Gq_SignalSlot::callSlot(&receiver, slot(SLOT(pointer(QObject*))), 7));
    EXPECT_FALSE(Gq_SignalSlot::callSlot(&receiver, slot(SLOT(number(int))), pointer));
    EXPECT_FALSE(Gq_SignalSlot::callSlot(&receiver, slot(SLOT(text(const QString&))), 7));
    EXPECT_FALSE(Gq_SignalSlot::callSlot(&receiver, 1000, 7));
    EXPECT_EQ(receiver.calls, (QStringList{"7", "me", "gui"}));

    EXPECT_GE(slot(SLOT(deleteLater())), 0);
    EXPECT_GE(Gq_SignalSlot::getSignalId(&receiver, SIGNAL(destroyed(QObject*))), 0);
    for (const char* missing : {"number(int)", "", static_cast<const char*>(nullptr)})
        EXPECT_EQ(slot(missing), -1);
}

TEST_F(GuiBasics, QueuedCallsRunLaterInOrderAndNotForTheDead) {
    Receiver receiver;
    auto dying = std::make_unique<Receiver>();
    for (const int value : {1, 2, 3}) {
        Gq_Notifier::appendSlotCall(dying.get(), SLOT(number(int)), -value);
        Gq_Notifier::appendSlotCall(&receiver, SLOT(number(int)), value);
    }
    Gq_Notifier::appendSlotCall(&receiver, SLOT(missing(int)), 4);
    dying.reset();
    dying = std::make_unique<Receiver>();  // most likely at the same address
    EXPECT_TRUE(receiver.calls.isEmpty());

    settle();
    EXPECT_EQ(receiver.calls, (QStringList{"1", "2", "3"}));
    EXPECT_TRUE(dying->calls.isEmpty());
}

TEST_F(GuiBasics, DeferredInitializationRunsOnceAndOnlyForTheLiving) {
    int early = 0, late = 0, never = 0;
    Deferred asked(early), waiting(late);
    { const Deferred gone(never); }
    asked.ensureInitializedNow();
    asked.ensureInitializedNow();
    EXPECT_EQ(std::tuple(early, late, never), std::tuple(1, 0, 0));
    settle();
    EXPECT_EQ(std::tuple(early, late, never), std::tuple(1, 1, 0));
}

TEST_F(GuiBasics, InvokerEndsOnceUnlessTheCallerWaitsWithoutLimit) {
    const std::pair<void (*)(Counting&), int> cases[] = {
        {[](Counting& invoker) { invoker.invokeAndWaitToComplete(); }, 0},
        {[](Counting& invoker) { invoker.invokeAndReturn(); }, 1},
        {[](Counting& invoker) { EXPECT_TRUE(invoker.invoke(100'000)); }, 1},
    };
    for (const auto& [invoke, ends] : cases) {
        Counting here, there;
        invoke(here);
        EXPECT_EQ(here.actions, 1);
        inWorker([&, invoke = invoke] { invoke(there); });
        settle();
        EXPECT_EQ(there.actions, 1);
        EXPECT_EQ(here.ends, ends);
        EXPECT_EQ(there.ends, ends);
    }
}

TEST_F(GuiBasics, InvokerThatTimedOutStillRunsAndThenEnds) {
    Counting invoker;
    EXPECT_FALSE(std::async(std::launch::async, [&] { return invoker.invoke(1); }).get());
    EXPECT_EQ(invoker.ends, 0);
    settle();
    EXPECT_EQ(invoker.actions, 1);
    EXPECT_EQ(invoker.ends, 1);
}

TEST_F(GuiBasics, SlotsAreInvokedInTheGuiThreadWhileTheirTargetLives) {
    Receiver receiver;
    for (const std::uint32_t time : {0u, 100'000u, Gq_InvokeInGuiThread::kNoTimeLimit})
        EXPECT_TRUE(inWorker(
            [&] { return Gq_InvokeInGuiThread::invokeInGuiThread(&receiver, SLOT(plain()), time); }));
    EXPECT_EQ(receiver.calls, (QStringList{"gui", "gui", "gui"}));

    auto dying = std::make_unique<Receiver>();
    std::thread([&] { Gq_InvokeInGuiThread::invokeInGuiThread(dying.get(), SLOT(plain()), 0); }).join();
    dying.reset();
    settle();
}

TEST(GuiBasicsDeathTest, NothingRunsWithoutAnApplication) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto countWhatRuns = [] {
        int initialized = 0;
        Deferred(initialized).ensureInitializedNow();
        const Gq_WaitCursor cursor;
        Counting invoker;
        const bool invoked = invoker.invoke(10);
        return initialized + invoked + invoker.actions + (invoker.ends != 1);
    };
    EXPECT_EXIT(std::exit(countWhatRuns()), testing::ExitedWithCode(0), "");
}

TEST_F(GuiBasics, LocatorPrefersAddedFoldersToTheInstallation) {
    using Locator = Gq_DataFileLocator;
    EXPECT_EQ(Locator::findFile("fileset.txt"), qgetenv("DORVEL").toStdString() + "/fileset.txt");
    for (const char* name :
         {"fileset.txt", "data/helpmap/tools.map", "data/helpmap/old.x", "doc/usenglish/a.pdf",
          "data/images/both.bmp", "data/images/both.xpm", "data/images/logo.xpm"})
        writeFile(QString("extra/") + name, "");
    Locator::getInstance()->appendDirectory(
        Gq_String::convert(" " + pathOf("extra").replace('/', '\\') + "\t"));

    const auto found = [&](const Locator::String& path) {
        return Gq_String::convert(path).remove(pathOf("extra/"));
    };
    EXPECT_EQ(found(Locator::findFile("fileset.txt")), "fileset.txt");
    EXPECT_EQ(found(Locator::findHelpMapFile("tools")), "data/helpmap/tools.map");
    EXPECT_EQ(found(Locator::findHelpMapFile("old.x")), "data/helpmap/old.x");
    EXPECT_EQ(found(Locator::findDocFile("a.pdf")), "doc/usenglish/a.pdf");
    EXPECT_EQ(found(Locator::findImageFile("both")), "data/images/both.bmp");
    EXPECT_EQ(found(Locator::findImageFile("logo")), "data/images/logo.xpm");
    EXPECT_EQ(found(Locator::findDataFile("missing")), "");
}

TEST_F(GuiBasics, WidgetListAnnouncesEveryEntryAndDropsTheDead) {
    QWidget stays;
    auto* const twice = new QWidget;
    Gq_WidgetList list;
    QList<std::size_t> sizesAtRemoval;
    QObject::connect(&list, &Gq_WidgetList::widgetRemoved, [&] { sizesAtRemoval << list.size(); });
    const QSignalSpy added(&list, &Gq_WidgetList::widgetAdded);

    for (QWidget* widget : {twice, twice, twice, static_cast<QWidget*>(nullptr)}) list.push_back(widget);
    list.push_front(&stays);
    EXPECT_EQ(added.size(), 4);
    EXPECT_EQ(*list.begin(), &stays);
    const Gq_WidgetList copy(list);

    list.remove(twice);
    delete twice;
    EXPECT_EQ(copy.size(), 1u);
    list.push_back(&stays);
    list.clear();
    EXPECT_EQ(sizesAtRemoval, (QList<std::size_t>{3, 1, 1, 0, 0}));
}

TEST_F(GuiBasics, WrapperForgetsADestroyedWidgetAndDeletesAnOwnedOne) {
    const QPointer wrapper = new Gq_WidgetWrapper(new QWidget, false, true);
    const QSignalSpy destroyed(wrapper.data(), &Gq_WidgetWrapper::widgetDestroyed);
    delete wrapper->getWidget();
    EXPECT_EQ(wrapper->getWidget(), nullptr);
    settle();
    EXPECT_EQ(destroyed.size(), 1);
    EXPECT_FALSE(wrapper);

    const QPointer first = new QWidget, second = new QWidget;
    {
        Gq_WidgetWrapper owner(first, true);
        owner.setWidget(first);
        EXPECT_TRUE(first);
        owner.setWidget(second);
        EXPECT_FALSE(first);
    }
    EXPECT_FALSE(second);
}

}  // namespace

#include "basics_test.moc"
