/*
 * Checks the log file as it stands on disk after each step: opening, appending, closing, a forked
 * child, a write that is cut short. The later tests read such files back through Port_DeltaMsg,
 * where a message that isn't new is one that was found in the log. The fixture's append and isNew
 * describe the same message, so only the text decides whether it is found.
 */
#include "components/msgdispatch/log/XmlMessageLog.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "components/msgdispatch/filter/Port_DeltaMsg.h"
#include "components/msgdispatch/log/MessageElement.h"
#include "tests/support/TestFolder.h"

namespace {

using Port::MsgType;

const Port_Message kMessage(1, "%s", L"!%1!");

// Application, type, entry and format must agree with what the fixture appends, or nothing would
// ever be found.
bool isNew(const Port_DeltaMsg& log, const char* text) {
    const std::initializer_list<Port::FormatArgument> arguments{text};
    return log.isNew("Pel", &kMessage, MsgType::Info, Port::printArguments("%s", arguments));
}

class MessageLog : public testing::Test {
protected:
    void append(const std::string& text) {
        const std::initializer_list<Port::FormatArgument> arguments{text};
        // The element ends in a line break and the log adds another, hence the empty line behind
        // each message in the expected contents.
        log.append(messageElement({MsgType::Info, {"Pel"}, 1}, "%s", &kMessage,
                                  Port::printArguments("%s", arguments)));
    }
    std::string content() const { return folder.read("log"); }

    // The order matters: `path` is made from `folder`, and `log`, declared last, is closed before
    // the folder goes.
    platform::TestFolder folder;
    const std::string path = folder / "log";
    XmlMessageLog log;
};

TEST_F(MessageLog, IsAWholeDocumentAfterEachMessage) {
    // These bytes are more than the header and the closing tag take, so a file that wasn't emptied
    // would show the rest of them behind "</messages>".
    folder.write("log", std::string(1000, 'x'));
    ASSERT_TRUE(log.open(path.c_str()));
    // The refused attempt must also leave the file alone, which the next line confirms.
    EXPECT_FALSE(XmlMessageLog().open(path.c_str())) << "it is in use";
    EXPECT_TRUE(content().ends_with("-->\n<messages>\n</messages>\n"));
    append("first");
    append("second");
    EXPECT_TRUE(
        content().ends_with("first</arg></msg>\n\n<msg type=\"info\" file=\"Pel\" num=\"1\" >"
                            "<arg fmt=\"%s\" index=\"1\">second</arg></msg>\n\n</messages>\n"));
    log.close();
    append("too late");
    // Closing adds one more line break behind the end tag, and the message that came too late is
    // dropped.
    EXPECT_TRUE(content().ends_with("second</arg></msg>\n\n</messages>\n\n"));
    EXPECT_FALSE(log.open(folder.path().c_str()));
}

TEST_F(MessageLog, BelongsToTheProcessThatOpenedIt) {
    ASSERT_TRUE(log.open(path.c_str()));
    append("first");
    const std::string before = content();
    // The statement runs in a forked child, where neither append nor close may write, not even the
    // line break of a normal close. The parent must keep its hold on the file after the child has
    // closed its copy.
    EXPECT_EXIT((append("of a child"), log.close(), std::_Exit(0)), testing::ExitedWithCode(0), "");
    EXPECT_EQ(content(), before);
    EXPECT_FALSE(XmlMessageLog().open(path.c_str())) << "it is still in use";
}

TEST_F(MessageLog, LosesOnlyWhatTheDiskHasNoRoomFor) {
    ASSERT_TRUE(log.open(path.c_str()));
    append("first");
    const std::string before = content();
    rlimit usual;
    ::getrlimit(RLIMIT_FSIZE, &usual);
    // The message is written from 12 bytes before the end, over the closing tag, so 62 bytes have
    // room while it needs 95 with the new closing tag. Only the soft limit changes, as it has to
    // be raised again.
    const rlimit tight{before.size() + 50, usual.rlim_max};
    // By default this signal ends a process that exceeds the limit; ignored, the write merely
    // falls short.
    std::signal(SIGXFSZ, SIG_IGN);
    ::setrlimit(RLIMIT_FSIZE, &tight);
    append("too long");
    const std::string after = content();
    ::setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_EQ(after, before);
    // The failed message didn't move the place for the next one, so this follows "first" directly.
    append("second");
    EXPECT_TRUE(
        content().ends_with("first</arg></msg>\n\n<msg type=\"info\" file=\"Pel\" num=\"1\" >"
                            "<arg fmt=\"%s\" index=\"1\">second</arg></msg>\n\n</messages>\n"));
}

TEST_F(MessageLog, OfAKilledProcessIsReadUpToTheLastWholeMessage) {
    ASSERT_TRUE(log.open(path.c_str()));
    const std::string empty = content();
    append("first");
    const std::string one = content();
    append("second");
    const std::string two = content();
    log.close();

    // As far as the system got with the bytes of a message, what was there before stands behind them.
    const auto interrupted = [](const std::string& before, const std::string& after, std::size_t written) {
        // With 3 bytes of the new message written, "<ms" stands before what is left of the old
        // closing tag: "<msessages>".
        return after.substr(0, written) + (written < before.size() ? before.substr(written) : "");
    };
    testing::internal::CaptureStderr();
    // The closing tag with its line break has 12 bytes, so the loop starts where nothing of the
    // second message is there yet and ends with the complete file.
    for (std::size_t written = one.size() - 12; written <= two.size(); ++written) {
        folder.write("log", interrupted(one, two, written));
        const Port_DeltaMsg previous(path.c_str());
        ASSERT_FALSE(isNew(previous, "first")) << content();
        // "second" is known from the moment that the 6 bytes of its "</msg>" are complete, even if
        // the closing tag is still missing. The search starts at one.size() to pass over the end
        // of the first message.
        ASSERT_EQ(isNew(previous, "second"), two.find("</msg>", one.size()) + 6 > written) << content();
    }
    // Here no whole message may exist yet, so the text has to be cut behind "<messages>" instead.
    for (std::size_t written = empty.size() - 12; written <= one.size(); ++written) {
        folder.write("log", interrupted(empty, one, written));
        const Port_DeltaMsg previous(path.c_str());
        ASSERT_EQ(isNew(previous, "first"), one.find("</msg>") + 6 > written) << content();
    }
    folder.write("log", "");
    const Port_DeltaMsg none(path.c_str());
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "")
        << "it is nothing that the user could do anything about";
}

TEST_F(MessageLog, IsReadAsFarAsItIsXml) {
    ASSERT_TRUE(log.open(path.c_str()));
    append("first");
    const std::string good = content();
    const struct {
        std::string name, damaged, by;
        bool isRead;
        const char* warning;
    } cases[] = {
        {"a.dmsg", "</messages>", "<<</messages>", true,
         "a.dmsg:10\" is corrupt, therefore all message will"},
        {"a.dmsg", "num=\"1\"", "", false, "a.dmsg:8\" is corrupt, therefore all messages will"},
        {"a.dmsg", "UTF-8", "none", false, "a.dmsg:1\" is corrupt, therefore all message will"},
        {"a.dmsg", "<messages>", "<other>&unknown;", false, "a.dmsg:7\" is corrupt"},
    };
    for (const auto& [name, damaged, by, isRead, warning] : cases) {
        std::string text = good;
        testing::internal::CaptureStderr();
        // The damaged copy has a name of its own, so the open log isn't touched.
        const Port_DeltaMsg previous(
            folder.write(name, text.replace(text.find(damaged), damaged.size(), by)).c_str());
        EXPECT_NE(testing::internal::GetCapturedStderr().find(warning), std::string::npos) << by;
        EXPECT_EQ(isNew(previous, "first"), !isRead) << by;
    }
}

}  // namespace
