/*
 * Checks the look of console messages, the fate of messages without a dispatcher and the contents
 * of exceptions. The console tests make a message manager of their own and call it directly,
 * capturing its stream or, with Listener, the text before it is written. The death tests go
 * through PORT_MESSAGE with no dispatcher installed and run in a child process, as their
 * statements end it.
 */
#include "foundation/portability/messages/Port_MsgManData.h"

#include <gtest/gtest.h>

#include "foundation/portability/messages/Port_Exception.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManDefault.h"

namespace {

// Keeps the lines that the console would show.
class Listener : public Port_MsgManDefault {
public:
    Listener() : Port_MsgManDefault(nullptr) {}
    // Takes the place of breaking and writing, so `line` has the header but no added line end.
    // Each message overwrites the one before.
    void msgWrite(MsgType, const wchar_t* text) override { line = text; }
    std::wstring line;
};

const Port::MsgOrigin kOrigin{"Pel", "Cable.cpp", 7, "12.1"};
// A named list keeps its array alive as long as itself, so the tests can pass it on again and
// again.
const std::initializer_list<Port::FormatArgument> kNine{9};

TEST(ConsoleLine, NamesWhatItsTypeCallsFor) {
    using Issue = void (Port_MsgMan::*)(const Port::MsgOrigin&, const char*, Port::MsgArguments);
    // The members are virtual, so a call through a pointer to the base's member still ends in
    // Listener's msgWrite.
    const struct {
        Issue issue;
        const wchar_t* line;
    } cases[] = {
        {&Port_MsgMan::msgError, L"ERROR:Pel - port 9"},
        {&Port_MsgMan::msgWarning, L"WARNING:Pel - port 9"},
        {&Port_MsgMan::msgUserFatal, L"ERROR:Pel - port 9"},
        {&Port_MsgMan::msgInfo, L"INFO:Pel - port 9"},
        {&Port_MsgMan::msgStatus, L"port 9"},
        {&Port_MsgMan::msgDebug, L"DEBUG - port 9"},
        {&Port_MsgMan::msgInternal, L"INTERNAL_ERROR:Pel:Cable.cpp:7:12.1 - port 9"},
        {&Port_MsgMan::msgFatal, L"FATAL_ERROR:Pel:Cable.cpp:7:12.1 - port 9"},
    };
    Listener listener;
    for (const auto& message : cases) {
        (listener.*message.issue)(kOrigin, "port %d", kNine);
        EXPECT_EQ(listener.line, message.line);
    }
    // The message number closes the origin part of the header, be that the short form or the long
    // one with the place in the source.
    listener.printMsg(Port::MsgType::Warning, L"text", 42, kOrigin);
    EXPECT_EQ(listener.line, L"WARNING:Pel:42 - text");
    listener.printMsg(Port::MsgType::Exception, L"text", 42, kOrigin);
    EXPECT_EQ(listener.line, L"EXCEPTION:Pel:Cable.cpp:7:12.1:42 - text");
    // Set after the listener has shown messages with headers, so a setting remembered from the
    // first message would fail here.
    setenv("DOR_NO_MESSAGE_HEADER", "1", 1);
    listener.msgError(kOrigin, "port %d", kNine);
    // The environment belongs to the whole process; later tests expect headers again.
    unsetenv("DOR_NO_MESSAGE_HEADER");
    EXPECT_EQ(listener.line, L"port 9");
}

TEST(Console, EndsEveryLineButThoseOfStatusMessages) {
    Port_MsgManDefault console(nullptr);
    testing::internal::CaptureStderr();
    console.msgError(kOrigin, "port %d", kNine);
    // This format brings its own line end, and no second one may follow.
    console.msgError(kOrigin, "port %d\n", kNine);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "ERROR:Pel - port 9\nERROR:Pel - port 9\n");
    testing::internal::CaptureStdout();
    // Two status messages make up one line: "port " and "9" join to "port 9".
    console.msgStatus(kOrigin, "port ", {});
    console.msgStatus(kOrigin, "%d", kNine);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "port 9");
}

TEST(Console, ShowsTextsOfAnyLengthAndAnyBytes) {
    // The "%s" inside the text is data and must come out unchanged. C3 A4 is valid UTF-8 and
    // passes through, while FF never is: it becomes U+00FF, which is written as C3 BF.
    const std::string text = std::string(100000, 'x') + "%s \xC3\xA4 \xFF";
    const std::initializer_list<Port::FormatArgument> arguments{text};
    Port_MsgManDefault console(nullptr);
    testing::internal::CaptureStdout();
    console.msgStatus(kOrigin, "%s", arguments);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), std::string(100000, 'x') + "%s \xC3\xA4 \xC3\xBF")
        << "a byte that is no UTF-8 shows as the character of its value";
}

TEST(Console, BreaksLongMessagesAndLeavesOutDisabledTypes) {
    Port_MsgManDefault console(nullptr);
    // "ERROR:Pel - one" has 15 characters and fits into 16; with " two" it would have 19, so the
    // break comes before "two". The header counts towards the width.
    console.setMaxLineWidth(16);
    console.disableMsg(Port::MsgType::Warning);
    testing::internal::CaptureStderr();
    console.msgWarning(kOrigin, "not shown", {});
    console.msgError(kOrigin, "one two three", {});
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "ERROR:Pel - one\ntwo three\n");
    // A disabled type isn't shown but is still counted.
    EXPECT_EQ(console.getMsgCount(Port::MsgType::Warning), 1);
}

TEST(Console, KeepsCommandsFromTheTerminalWhenClean) {
    Port_MsgManDefault console(nullptr);
    console.setClean(1);
    testing::internal::CaptureStdout();
    // Escape, "[2J" is a terminal's command to clear the screen. Only the escape character becomes
    // a blank; the harmless rest stays, and so does the line end.
    console.msgStatus(kOrigin, "a\x1B[2J\n", {});
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "a [2J\n");
}

TEST(MessageDeathTest, FatalOnesEndTheProcessWithTheirCode) {
    EXPECT_EXIT(PORT_MESSAGE("Pel").issueFatal(92, "no %s", "cable"), testing::ExitedWithCode(92),
                "FATAL_ERROR:Pel:foundation/portability/messages/Port_MsgManData_test.cpp:.* - no cable\n$");
    EXPECT_EXIT(PORT_MESSAGE("Pel").issueUserFatal(19, "no %s", "memory"), testing::ExitedWithCode(19),
                "ERROR:Pel - no memory\n$");
    // exitStatus finds 256 & 0xFF to be 0 and answers 1.
    EXPECT_EXIT(PORT_MESSAGE("Pel").issueFatal(256, "failed"), testing::ExitedWithCode(1), "failed")
        << "the low byte of 256 would be success";
}

TEST(MessageDeathTest, OthersAreDroppedAfterOneNoticeWhileThereIsNoDispatcher) {
    const auto issue = [] {
        PORT_MESSAGE("Pel").issueError("first");
        PORT_MESSAGE("Pel").issueError("second");
        EXPECT_EQ(Port_MsgDispatcher::translateMsg("Pel", "port %d", 9), nullptr);
        EXPECT_TRUE(Port_MsgDispatcher::getAllMsgMans().empty());
        EXPECT_EQ(Port_MsgDispatcher::getExitVal(), -1);
        // Failed expectations in the child don't reach the parent by themselves, so the exit
        // status carries them: 0 if there were none, else 1.
        std::exit(testing::Test::HasFailure());
    };
    // The pattern spans the whole output from ^ to $ and allows a single line, so neither the
    // second message nor the later calls may add another.
    EXPECT_EXIT(issue(), testing::ExitedWithCode(0), "^\\*\\*\\* Messages are not shown[^\n]*\n$");
}

TEST(Exception, CarriesItsTextAndOrigin) {
    // The count runs for the whole process, so only the difference says anything.
    const int before = Port::Exception::getCount();
    try {
        throw Port::NullPointerException(PORT_ORIGIN("Pel"), "no cable\n");
    } catch (const Port::Exception& caught) {
        EXPECT_STREQ(caught.getLocalized(), L"no cable\n");
        EXPECT_STREQ(caught.getOrigin().sourceFile,
                     "foundation/portability/messages/Port_MsgManData_test.cpp");
    }
    EXPECT_EQ(Port::Exception::getCount(), before + 1);
    // PORT_ORIGIN expands to four arguments, which selects the constructor without a text.
    Port::Exception plain(PORT_ORIGIN("Pel"));
    EXPECT_EQ(plain.getLocalized(), nullptr);
    EXPECT_STREQ(plain.setDescription("port %d", 9).getLocalized(), L"port 9");
}

}  // namespace
