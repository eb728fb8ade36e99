/*
 * Drives the dispatcher from outside through its interface and checks what its managers show, what
 * its counts say and what ends up in the log or at the listener. A test environment writes small
 * catalogues and puts them in front of the installation before the first test. Each test of the
 * fixture has a dispatcher of its own, whose console is replaced by a Listener that keeps the
 * lines. That dispatcher isn't installed as the process's one, so warnings about catalogues or
 * libraries go to stderr and are captured there.
 */
#include "components/msgdispatch/UtilC_CMessageDispatcher.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <thread>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portstd/Port_WideText.h"
#include "tests/support/TestFolder.h"

namespace {

using Port::MsgType;
using testing::ElementsAre;
using testing::HasSubstr;
using Values = std::initializer_list<Port::FormatArgument>;

const Port::MsgOrigin kOrigin{"Test", "Source.cpp", 7, "12.1"};

// Adds catalogues to the installation, and libraries when a test asks for them.
class Installation : public testing::Environment {
public:
    void SetUp() override {
        // An entry is a number, the format, its translation and a line of two semicolons; a line
        // such as XML= adds a form for a subclass. The translation swaps the arguments, so that
        // tests notice when their order or index is lost.
        folder_.write("msg/usenglish/Test.msg",
                      "1\n%s: %d errors\n!%2! Fehler in !%1!\nXML=<n>!%N!</n>\n;;\n"
                      "2\nlate\nzu sp\xC3\xA4t\n;;\n");
        // Without a format of its own: it adds only the translation for number 1.
        folder_.write("msg/japanese/Test.msg", "1\n\n!%1!: \xE8\xAA\xA4\xE3\x82\x8A !%2!\n;;\n");
        folder_.write("msg/usenglish/Broken.msg", "1\none\neins\n;;\n2\ntwo\n");
        setenv("DORVEL", (folder_.path() + ';' + getenv("DORVEL")).c_str(), 1);
        // In these tests only retrieveLocalizedMsgStr follows it; the other messages keep the
        // words from usenglish.
        setenv("LANGUAGE", "japanese", 1);
    }

    void addLibrary(const std::string& name) {
        std::filesystem::copy(OUTSIDE_COMPONENTS, folder_.write("lib/linux64/" + name, ""),
                              std::filesystem::copy_options::overwrite_existing);
    }

private:
    platform::TestFolder folder_;
};
// gtest owns and deletes the environment; the pointer is kept for addLibrary.
auto* const installation = new Installation;
[[maybe_unused]] const auto* const registered = testing::AddGlobalTestEnvironment(installation);

// Keeps the lines that the console would show.
class Listener : public Port_MsgManDefault {
public:
    Listener() : Port_MsgManDefault(nullptr) {}
    void msgWrite(MsgType, const wchar_t* text) override { lines.push_back(Port::toUtf8(text)); }
    std::vector<std::string> lines;
};

// A dispatcher of its own for each test.
class MessageDispatcher : public testing::Test {
protected:
    MessageDispatcher() { restart(); }

    // As another run of the program has it.
    void restart() {
        // Closes the log, so that the next dispatcher can read it as the previous run's.
        if (dispatcher) dispatcher->shutDown();
        dispatcher = CommonI::RefCountPtr<UtilI::IMessageDispatcher>::Adopt(new UtilC::CMessageDispatcher);
        dispatcher->removeMsgMan(dispatcher->getDefaultMsgMan());
        dispatcher->addMsgMan(&listener);
        listener.lines.clear();
    }
    std::string translated(const char* format, Values values) {
        const std::unique_ptr<wchar_t[]> text(dispatcher->translateMsgVa("Test", format, values));
        return Port::toUtf8(text.get());
    }

    platform::TestFolder folder;
    // Declared before dispatcher, so that it is still there when the dispatcher goes.
    Listener listener;
    CommonI::RefCountPtr<UtilI::IMessageDispatcher> dispatcher;
};

TEST_F(MessageDispatcher, SpeaksInTheWordsOfTheCatalogue) {
    // Entry 1 turns the arguments round: a.v and 3 become "3 Fehler in a.v".
    dispatcher->issueErrorMsg(kOrigin, "%s: %d errors", Values{"a.v", 3});
    dispatcher->issueErrorMsgByNum(kOrigin, 2, {});
    // Neither this format nor number 99 is in the catalogue; both are shown without a number and
    // counted all the same.
    dispatcher->issueErrorMsg(kOrigin, "unknown %d", Values{3});
    dispatcher->issueErrorMsgByNum(kOrigin, 99, {});
    EXPECT_THAT(listener.lines,
                ElementsAre("ERROR:Test:1 - 3 Fehler in a.v", "ERROR:Test:2 - zu sp\xC3\xA4t",
                            "ERROR:Test - unknown 3", "ERROR:Test - No message alias available"));
    EXPECT_EQ(dispatcher->getErrCount(true), 4);

    int number = 0;
    EXPECT_EQ(
        Port::toUtf8(std::unique_ptr<wchar_t[]>(dispatcher->translateMsg(&number, "Test", "late")).get()),
        "zu sp\xC3\xA4t");
    EXPECT_EQ(number, 2);
    // The form for XML consists of the message number, so the arguments don't appear.
    const std::unique_ptr<wchar_t[]> form(
        dispatcher->translateMsgSubClass("XML", MsgType::Error, "Test", "%s: %d errors", "a.v", 3));
    EXPECT_STREQ(form.get(), L"<n>1</n>");

    Port::StringBase<char> text = "old";
    std::vector<const char*> arguments{"a.v", "3"};
    dispatcher->retrieveLocalizedMsgStr("Test", text, 1, arguments);
    EXPECT_EQ(text, "a.v: \xE8\xAA\xA4\xE3\x82\x8A 3") << "in the user's language";
    dispatcher->retrieveLocalizedMsgStr("Test", text, 99, arguments);
    EXPECT_EQ(text, "");
}

TEST_F(MessageDispatcher, WarnsOnceOfACatalogueThatItCannotRead) {
    const struct {
        const char* application;
        bool exists;
        const char* warning;
    } cases[] = {
        {"Absent", false, "WARNING:UtilitiesC - Message file \"usenglish/Absent.msg\" wasn't found.\n"},
        {"../usenglish/Test", false,
         "WARNING:UtilitiesC - Message file \"usenglish/../usenglish/Test.msg\" wasn't found.\n"},
        {"Broken", true, "WARNING:UtilitiesC - Error reading message file \"usenglish/Broken.msg:6\".\n"},
    };
    // The second case names a catalogue that is there by way of the parent folder, and is refused
    // as absent.
    for (const auto& [application, exists, warning] : cases) {
        testing::internal::CaptureStderr();
        EXPECT_EQ(dispatcher->loadMsgs(application), exists);
        // Within the same capture, so that a second warning would show up.
        EXPECT_TRUE(dispatcher->loadMsgs(application)) << "it was looked for already";
        // Entry 2 of Broken is incomplete and not kept, while entry 1 before the error is.
        EXPECT_EQ(dispatcher->lookupMsg(application, "two"), nullptr);
        EXPECT_EQ(dispatcher->lookupMsg(application, "one") != nullptr, exists);
        EXPECT_EQ(testing::internal::GetCapturedStderr(), warning);
    }
}

TEST_F(MessageDispatcher, ShowsAMessageThatDoesNotFitItsArgumentsAndNothingElse) {
    testing::internal::CaptureStderr();
    // With one value for two places, the %s stays as it is in the text.
    for (int i = 0; i < 2; ++i) dispatcher->issueStatusMsg(kOrigin, "%d%% of %s", Values{100});
    EXPECT_THAT(listener.lines, ElementsAre("100% of %s", "100% of %s"));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST_F(MessageDispatcher, CountsByTypeAndLetsOnlyFatalMessagesThroughWhenDisabled) {
    const auto issueAll = [&] {
        dispatcher->issueStatusMsg(kOrigin, "status", {});
        dispatcher->issueErrorMsg(kOrigin, "error", {});
        dispatcher->issueWarningMsg(kOrigin, "warning", {});
        dispatcher->issueInfoMsg(kOrigin, "info", {});
        dispatcher->issueInternalMsg(kOrigin, "internal", {});
        dispatcher->issueDebugMsg(kOrigin, "debug", {});
        dispatcher->issueFatalMsg(kOrigin, 1, "fatal", {});
        dispatcher->issueUserFatalMsg(kOrigin, 1, "user fatal", {});
    };
    const auto counts = [&] {
        auto& d = *dispatcher;
        return std::vector{d.getStatCount(),     d.getErrCount(true),  d.getWarnCount(false),
                           d.getInfoCount(true), d.getIntCount(),      d.getDbgCount(),
                           d.getFatalCount(),    d.getUserFatalCount()};
    };
    issueAll();
    EXPECT_THAT(counts(), ElementsAre(1, 1, 1, 1, 1, 1, 1, 1));
    dispatcher->disable();
    issueAll();
    // Just the fatal ones rise to 2; dropped messages aren't counted.
    EXPECT_THAT(counts(), ElementsAre(1, 1, 1, 1, 1, 1, 2, 2));
    EXPECT_EQ(listener.lines.size(), 10u);
    dispatcher->resetErrCount();
    EXPECT_EQ(dispatcher->getErrCount(false), 0);
}

TEST_F(MessageDispatcher, HidesAndHighlightsWhatAFilterSays) {
    // The filter for number 1 applies only when the first argument is "hidden"; those for number 2
    // highlight errors but hide warnings. The filter for internal messages must have no effect, as
    // this type can't be hidden.
    const std::string file = folder.write("a.filter", R"(<filters>
        <type_filter task="app" type="info"/>
        <type_filter task="app" type="internal"/>
        <filter task="app" file="Test" type="error" num="1"><arg index="1">hidden</arg></filter>
        <filter task="app" file="Test" type="error" num="2" filter_op="highlight"/>
        <filter task="app" file="Test" type="warning" num="2"/>
        </filters>)");
    ASSERT_TRUE(dispatcher->turnOnXmlMsg((folder / "log").c_str()));
    EXPECT_FALSE(dispatcher->turnOnFiltering((folder / "absent").c_str(), "app"));
    EXPECT_FALSE(dispatcher->turnOnFiltering(folder.path().c_str(), "app"));
    ASSERT_TRUE(dispatcher->turnOnFiltering(file.c_str(), "app"));
    EXPECT_FALSE(dispatcher->turnOnFiltering(file.c_str(), "app")) << "there is a filter";

    dispatcher->issueInfoMsg(kOrigin, "info", {});
    dispatcher->issueInternalMsg(kOrigin, "internal", {});
    dispatcher->issueErrorMsg(kOrigin, "%s: %d errors", Values{"hidden", 3});
    dispatcher->issueErrorMsg(kOrigin, "%s: %d errors", Values{"shown", 3});
    dispatcher->issueErrorMsg(kOrigin, "late", {});
    dispatcher->issueWarningMsgByNum(kOrigin, 2, {});
    // Of six messages the info, the error with "hidden" and the warning are left out.
    EXPECT_THAT(listener.lines,
                ElementsAre(HasSubstr("internal"), HasSubstr("shown"), HasSubstr("ERROR:Test:2")));
    EXPECT_EQ(dispatcher->getErrCount(true), 3);
    EXPECT_EQ(dispatcher->getErrCount(false), 2);

    // What was hidden is in the log all the same, marked as filtered.
    const std::string log = folder.read("log");
    EXPECT_THAT(log, HasSubstr("<msg type=\"info\" file=\"Test\" num=\"0\" filtered=\"1\" "));
    // The log keeps the order of the translation, so argument 2 comes first.
    EXPECT_THAT(
        log,
        HasSubstr("num=\"1\" filtered=\"1\" delta=\"unknown\" ><arg fmt=\"%d\" index=\"2\">3</arg> Fehler"));
    EXPECT_THAT(log, HasSubstr("<msg type=\"error\" file=\"Test\" num=\"2\" highlighted=\"1\" "));

    dispatcher->turnOffFiltering();
    dispatcher->issueInfoMsg(kOrigin, "shown again", {});
    EXPECT_THAT(listener.lines.back(), HasSubstr("shown again"));
}

TEST_F(MessageDispatcher, MarksWhatThePreviousRunDidNotSay) {
    const std::string log = folder / "run.dmsg";
    // Holds characters that can't stand in XML as they are. The message must still count as old
    // after its way through the log.
    const std::string odd = "a\r\n\t\xE4\x01\xEF\xBF\xBF<";
    const auto deltas = [&](const Values& values) {
        restart();
        EXPECT_TRUE(dispatcher->turnOnXmlMsg(log.c_str(), true));
        EXPECT_FALSE(dispatcher->turnOnXmlMsg((folder / "other").c_str(), true)) << "there is a log";
        dispatcher->issueErrorMsg(kOrigin, "%s: %d errors", values);
        dispatcher->issueWarningMsg(kOrigin, "late", {});
        dispatcher->issueWarningMsg(kOrigin, "not in the catalogue", {});
        const std::string text = folder.read("run.dmsg");
        std::string found;
        for (auto next = text.find("delta="); next != text.npos; next = text.find("delta=", next + 1)) {
            // Seven characters on, past delta= and the quote, stands the first letter: n for new,
            // o for old.
            found += text[next + 7];
        }
        return found;
    };
    EXPECT_EQ(deltas({odd, 3}), "nnn");
    // The repeated messages are old, but one that isn't in the catalogue counts as new in every
    // run.
    EXPECT_EQ(deltas({odd, 3}), "oon");
    // One other argument is enough to make the error new; the warning stays old.
    EXPECT_EQ(deltas({odd, 4}), "non");
    EXPECT_EQ(deltas({"a", 4}), "non");
}

TEST_F(MessageDispatcher, ShowsFinishedTexts) {
    dispatcher->printMsg(MsgType::Error, L"plain", kOrigin);
    dispatcher->printMsg(MsgType::Error, L"numbered", 2, kOrigin);
    dispatcher->printMsg(MsgType::Error, L"not in the catalogue", 99, kOrigin);
    dispatcher->printMsg(MsgType::Error, L"suppressed", 2, kOrigin, true, true);
    dispatcher->printMsg(MsgType::Error, L"not counted", 2, kOrigin, false, false);
    EXPECT_THAT(listener.lines,
                ElementsAre("ERROR:Test - plain", "ERROR:Test:2 - numbered", "ERROR:Test:2 - not counted"));
    // Plain, numbered and suppressed; of these, suppressed isn't in the shown count below. The one
    // that wasn't counted is in neither.
    EXPECT_EQ(dispatcher->getErrCount(true), 3);
    EXPECT_EQ(dispatcher->getErrCount(false), 2);
}

TEST_F(MessageDispatcher, LogsTheArgumentsOfTextsThatItHasTranslated) {
    ASSERT_TRUE(dispatcher->turnOnXmlMsg((folder / "log").c_str()));
    // This translation is what lets the log mark the arguments of the text printed next.
    const std::string text = translated("%s: %d errors", {"a.v", 3});
    dispatcher->printMsg(MsgType::Error, Port::toWide(text).c_str(), 1, kOrigin);
    // Has an entry but no remembered translation, so with a log open it isn't shown or logged.
    dispatcher->printMsg(MsgType::Error, L"never translated", 1, kOrigin);
    // Number 0 needs neither; the text is logged as a whole, with the angle bracket escaped.
    dispatcher->printMsg(MsgType::Error, L"a<b", 0, kOrigin);
    EXPECT_THAT(listener.lines, ElementsAre("ERROR:Test:1 - 3 Fehler in a.v", "ERROR:Test - a<b"));
    const std::string log = folder.read("log");
    EXPECT_THAT(log, HasSubstr("delta=\"unknown\" ><arg fmt=\"%d\" index=\"2\">3</arg> Fehler in "
                               "<arg fmt=\"%s\" index=\"1\">a.v</arg></msg>"));
    EXPECT_THAT(log, HasSubstr("<msg type=\"error\" file=\"Test\" num=\"0\" >a&lt;b</msg>"));
}

// Every byte, and every kind of character that XML has no room for, wherever a message can have one.
TEST_F(MessageDispatcher, LogsAnythingInTheFormOfItsSchema) {
    // Starts at 1, because a 0 would end the C strings below.
    std::string bytes;
    for (int byte = 1; byte < 256; ++byte) bytes += static_cast<char>(byte);
    std::string format = bytes;
    // Put before the % that bytes already holds, so the last inserted % and that one form %%.
    format.insert(format.find('%'), "%s%c%z%");
    // Among them are halves of surrogate pairs, values that are no characters, and values beyond
    // 0x10FFFF, the end of Unicode.
    const std::wstring wide{0x7F, 0xD800, 0xDFFF, 0xFFFE, 0xFFFF, 0x1FFFF, 0x10FFFF, 0x110000, -1};
    const Port::MsgOrigin odd{bytes.c_str(), bytes.c_str(), -1, bytes.c_str()};
    ASSERT_TRUE(dispatcher->turnOnXmlMsg((folder / "log").c_str()));
    testing::internal::CaptureStderr();  // there is no such catalogue
    for (const auto* const origin : {&kOrigin, &odd}) {
        dispatcher->issueErrorMsg(*origin, format.c_str(), Values{bytes, 1, wide});
        dispatcher->issueInternalMsg(*origin, "%s: %d errors", Values{bytes, 3});
        dispatcher->printMsg(MsgType::Exception, wide.c_str(), 0, *origin);
        dispatcher->printMsg(MsgType::Exception, Port::toWide(bytes).c_str(), 0, *origin);
    }
    testing::internal::GetCapturedStderr();
    // Closes the log; xmllint reads the document afterwards as a whole.
    dispatcher->shutDown();
    EXPECT_THAT(folder.read("log"), HasSubstr("&gt;?@ABC"));
    const std::string schema = "\"$DORVEL_SOURCE/data/data/xml/Portability/xmlmsg.xsd\"";
    // xmllint returns 0 only for a document that fits the schema; DORVEL_SOURCE must be set for
    // it.
    EXPECT_EQ(std::system(("xmllint --noout --schema " + schema + ' ' + folder / "log").c_str()), 0);
}

TEST_F(MessageDispatcher, BringsTheMessagesOfManyThreadsWholeAndOnce) {
    constexpr int kThreads = 8, kMessages = 500;
    ASSERT_TRUE(dispatcher->turnOnXmlMsg((folder / "log").c_str()));
    std::vector<std::thread> threads;
    for (int thread = 0; thread < kThreads; ++thread) {
        threads.emplace_back([&, thread] {
            // Four threads share each application, so that they also meet at its catalogue.
            const std::string application = "Thread" + std::to_string(thread % 2);
            for (int i = 0; i < kMessages; ++i) {
                dispatcher->issueWarningMsg({application.c_str()}, "%d.%d", Values{thread, i});
                translated("%s: %d errors", {"a.v", i});
            }
        });
    }
    for (auto& thread : threads) thread.join();

    // 8 times 500 lines; that none came twice is checked below for a sample.
    ASSERT_EQ(listener.lines.size(), std::size_t{kThreads * kMessages});
    EXPECT_EQ(dispatcher->getWarnCount(false), kThreads * kMessages);
    const std::string log = folder.read("log");
    for (int thread = 0; thread < kThreads; ++thread) {
        // A sample of six for each thread: 0, 99 and so on to 495.
        for (int i = 0; i < kMessages; i += 99) {
            const auto number = std::to_string(thread) + '.' + std::to_string(i);
            const auto line = "WARNING:Thread" + std::to_string(thread % 2) + " - " + number;
            EXPECT_EQ(std::ranges::count(listener.lines, line), 1) << line;
            EXPECT_THAT(log, HasSubstr('>' + std::to_string(thread) + "</arg>.<arg fmt=\"%d\" index=\"2\">" +
                                       std::to_string(i) + "</arg></msg>\n\n<"));
        }
    }
}

TEST_F(MessageDispatcher, LetsManagersComeAndGo) {
    // Issues a message and leaves when it gets its first one.
    class Guest : public Listener {
    public:
        explicit Guest(UtilI::IMessageDispatcher& host) : host_(host) {}
        void msgWrite(MsgType, const wchar_t*) override {
            // Leaves first; otherwise its own message would come back to it without end.
            host_.removeMsgMan(this);
            host_.issueStatusMsg(kOrigin, "from the guest", {});
        }

    private:
        UtilI::IMessageDispatcher& host_;
    } guest(*dispatcher);
    dispatcher->removeMsgMan(&listener);
    dispatcher->addMsgMan(&guest);
    dispatcher->addMsgMan(&listener);
    dispatcher->addMsgMan(&listener);
    dispatcher->issueStatusMsg(kOrigin, "to all", {});
    // The guest's message is issued while "to all" is still on its way, so both places of the
    // listener get it first.
    EXPECT_THAT(listener.lines, ElementsAre("from the guest", "from the guest", "to all", "to all"));
    EXPECT_FALSE(dispatcher->removeMsgMan(&guest));
    EXPECT_TRUE(dispatcher->removeMsgMan(&listener));
    EXPECT_TRUE(dispatcher->containsMsgMan(&listener));
}

TEST_F(MessageDispatcher, GivesAMessageOnceToEachManagerThatWasThereAndStays) {
    struct Restless : Listener {
        void msgWrite(MsgType type, const wchar_t* text) override {
            Listener::msgWrite(type, text);
            // The limit lets the test fail instead of running forever if a manager that comes
            // again were served again.
            if (lines.size() < 10) move();
        }
        std::function<void()> move = [] {};
    } one, two;
    const auto comeAgain = [this](Port_MsgMan& manager) {
        dispatcher->removeMsgMan(&manager);
        dispatcher->addMsgMan(&manager);
    };
    dispatcher->addMsgMan(&one);
    dispatcher->addMsgMan(&two);
    one.move = [&] { comeAgain(one); };
    two.move = [&] { comeAgain(two); };
    // The listener has place 1, one 2 and two 3. They come again as 4 and 5, above the limit of 3
    // taken at the start, so each gets the message once.
    dispatcher->issueStatusMsg(kOrigin, "first", {});
    for (const Listener* manager : {&listener, static_cast<Listener*>(&one), static_cast<Listener*>(&two)})
        EXPECT_THAT(manager->lines, ElementsAre("first"));

    // Moves the listener behind the two, to place 6, so it comes after the manager that shortens
    // the list.
    comeAgain(listener);
    one.move = [] {};
    two.move = [&] {
        dispatcher->removeMsgMan(&one);
        dispatcher->removeMsgMan(&two);
    };
    dispatcher->issueStatusMsg(kOrigin, "second", {});
    // A walk by position would have skipped the listener once the two before it were gone.
    EXPECT_THAT(listener.lines, ElementsAre("first", "second"));
}

TEST_F(MessageDispatcher, UsesComponentsThatAnInstallationMayHaveBesides) {
    dispatcher->setDIPCMessagesPort(5000);
    dispatcher->setDIPCMessagesHost((folder / "sent").c_str());
    dispatcher->turnOnDIPCMessages(true);
    // There is no sender library yet, so the message is shown but goes nowhere else.
    dispatcher->issueErrorMsg(kOrigin, "dropped", {});
    testing::internal::CaptureStderr();
    EXPECT_FALSE(dispatcher->controlMessageProcessing("do it"));
    EXPECT_EQ(
        testing::internal::GetCapturedStderr(),
        "WARNING:UtilitiesC - Runtime library \"libSharedServices\" either doesn't exist or is corrupt.\n");

    installation->addLibrary("libDipcSender.so");
    dispatcher->issueStatusMsg(kOrigin, "not forwarded", {});
    dispatcher->issueErrorMsg(kOrigin, "late", {});
    // Comes too late for the connection that exists, as the sent file has just port 5000.
    dispatcher->setDIPCMessagesPort(6000);
    dispatcher->printMsg(MsgType::Info, L"\xE4", 0, kOrigin);
    dispatcher->turnOnDIPCMessages(false);
    dispatcher->issueErrorMsg(kOrigin, "not forwarded", {});
    EXPECT_EQ(listener.lines.size(), 5u);
    EXPECT_EQ(folder.read("sent"),
              "port 5000\n"
              "<msg type=\"error\" file=\"Test\" num=\"2\" delta=\"unknown\" >zu sp\xC3\xA4t</msg>\n"
              "<msg type=\"info\" file=\"Test\" num=\"0\" >\xC3\xA4</msg>\n");

    installation->addLibrary("libSharedServices.so");
    EXPECT_TRUE(dispatcher->controlMessageProcessing("do it"));
    EXPECT_FALSE(dispatcher->controlMessageProcessing("do something else"));
}

}  // namespace
