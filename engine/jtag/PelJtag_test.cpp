/*
 * Tests the exported C functions from outside, with sessions whose targets come from a recorder
 * plug-in. The fixture cable_ notes the calls that reach the plug-in and lets a test prescribe
 * statuses, options and answers, while messages collects what sessions are told. A typical test
 * creates a session, opens the recorder, makes calls, and then compares the status, the recorded
 * call and the messages. Because both lists grow during a test, they are cleared before a step
 * whose exact output matters. Some tests use threads or hooks to catch a call in the middle of its
 * work.
 */
#include "engine/api/PelJtag.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <thread>

#include "engine/jtag/PelJtagTargetLock.h"
#include "engine/jtag/Sessions.h"
#include "engine/util/Pel_Exception.h"
#include "foundation/portability/Release.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "tests/support/SampleBsdl.h"
#include "tests/support/recorder/EngineTest.h"

namespace {

using ::testing::AllOf;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

// A line holds an identification code, the length of the instruction register, two more numbers
// and a name. An X fits either digit, so the first line covers 0x5C001093 as well as kKnownCode.
constexpr char kDevices[] =
    "XXXX1100000000000001000010010011 6 3 1 known\n"
    "00011011101011011100000011011111 8 3 1 other\n";
// The first device with its four X written as 0, which is the number 0x0C001093.
constexpr char kKnownCode[] = "00001100000000000001000010010011";

class PelJtag : public EngineTest {
protected:
    // Creating a session loads this list, so it has to exist before a test body creates its first
    // one.
    PelJtag() { writeDevices(kDevices); }
};

TEST_F(PelJtag, TellsItsVersion) {
    std::uint32_t version = 0;
    char text[130] = {};
    // A buffer of 127 characters is refused, but the version number is delivered all the same. The
    // call further down shows that 128 are enough and that the number may be left out.
    EXPECT_EQ(PelJtag_session_getAPIVersion(&version, text, 127), PELJTAG_FAILURE);
    std::string digits = DORVEL_RELEASE;
    std::erase(digits, '.');
    EXPECT_EQ(version, std::stoul(digits + "00", nullptr, 16)) << "12.1 is 0x12100";
    EXPECT_EQ(PelJtag_session_getAPIVersion(nullptr, text, 128), 0u);
    EXPECT_THAT(text, testing::StartsWith("Version " DORVEL_RELEASE " "));
}

TEST_F(PelJtag, GivesEverySessionAHandleOfItsOwn) {
    const std::uint32_t first = createSession();
    // Only bits 16 to 23 may be set: they number the session. The low 16 bits stay 0 and leave
    // room for the target number that other tests add with "| 1".
    EXPECT_EQ(first & 0xFF00FFFF, 0u);
    std::uint32_t last = first;
    // 300 rounds are more than the 255 numbers there are, so numbers have to be used again. A new
    // handle must still differ from the one just destroyed, so that a stale handle does not at
    // once mean a new session.
    for (int i = 0; i < 300; ++i) {
        std::uint32_t handle = 0;
        ASSERT_EQ(PelJtag_session_create(nullptr, 0, nullptr, &handle), 0u);
        ASSERT_NE(handle, 0u);
        ASSERT_NE(handle, first);
        ASSERT_NE(handle, last);
        ASSERT_EQ(PelJtag_session_destroy(handle), 0u);
        last = handle;
    }
    // These 254 sessions and the first one make 255, which is every value of eight bits except 0.
    // The next attempt gets handle 0, and its message carries handle 0 because there is no session
    // to name.
    for (int i = 1; i < 255; ++i) ASSERT_NE(createSession(), 0u);
    EXPECT_THAT(messages, IsEmpty());
    EXPECT_EQ(createSession(), 0u) << "no number is left";
    EXPECT_THAT(messages, ElementsAre(SessionMessage{0, PEL_MSG_ERROR,
                                                     "All 255 sessions are in use.  Destroy one of them "
                                                     "first.\n"}));
}

TEST_F(PelJtag, SaysWhyThereIsNoSession) {
    writeDevices("nonsense");
    EXPECT_EQ(createSession(), 0u);
    // An ASSERT, because the next lines index the vector and would read past its end if no message
    // had come.
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0].handle, 0u);
    EXPECT_THAT(messages[0].text, HasSubstr("Problem loading the idcode.lst file."));

    // The good list is put back so that the next failure can come only from the plug-in directory.
    writeDevices(kDevices);
    setenv("DOR_PEL_PLUGIN_PATH", "/nowhere", 1);
    EXPECT_EQ(createSession(), 0u);
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_EQ(messages[1].text, "Could not open the directory: /nowhere/plugins\n");

    EXPECT_EQ(PelJtag_session_create(&EngineTest::record, 0, nullptr, nullptr), PELJTAG_INVALID_ARGUMENT);
    // Starts as 1 to show that a refused call resets the handle to 0. One argument is announced
    // here, but argv is null.
    std::uint32_t handle = 1;
    EXPECT_EQ(PelJtag_session_create(&EngineTest::record, 1, nullptr, &handle), PELJTAG_INVALID_ARGUMENT);
    EXPECT_EQ(handle, 0u);
    EXPECT_EQ(messages.back().text, "Invalid argument provided.  The argv argument cannot be NULL.\n");
}

TEST_F(PelJtag, TellsListenersOfSessions) {
    struct : PelRT::SessionMessageListener {
        void sessionCreated(std::uint32_t handle) override {
            events.push_back("created " + std::to_string(handle));
        }
        void sessionDestroyed(std::uint32_t handle) override {
            events.push_back("destroyed " + std::to_string(handle));
        }
        std::vector<std::string> events;
    } listener;
    EXPECT_EQ(PelRT::addSessionMessageListener(&listener), 0u);
    // Adding a listener twice is an error, and so is removing it twice.
    EXPECT_EQ(PelRT::addSessionMessageListener(&listener), PELJTAG_FAILURE);
    const std::uint32_t handle = createSession();
    // The handle names target 5 here, yet the session is destroyed, and the listener hears the
    // plain session handle.
    PelJtag_session_destroy(handle | 5);
    // The listener is a local object, so it has to be removed before it goes out of scope. The
    // session created afterwards leaves no event.
    EXPECT_EQ(PelRT::removeSessionMessageListener(&listener), 0u);
    EXPECT_EQ(PelRT::removeSessionMessageListener(&listener), PELJTAG_FAILURE);
    createSession();
    EXPECT_THAT(listener.events,
                ElementsAre("created " + std::to_string(handle), "destroyed " + std::to_string(handle)));
}

TEST_F(PelJtag, PrintsMessagesOfSessionsWithoutAFunction) {
    std::uint32_t handle = 0;
    PelJtag_session_create(nullptr, 0, nullptr, &handle);
    testing::internal::CaptureStdout();
    // Seven types are sent and six lines are expected, so one of them prints nothing. Four lines
    // have a prefix and two are bare. The "%s" has to come out as it went in, which shows that the
    // message is not used as a format.
    for (const std::uint32_t type : {0x100, 0x200, 0x300, 0x400, 0x500, 0x8000, 7}) {
        PelJtag_session_sendMessage(handle, type, "100%s\n");
    }
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Error:100%s\nWarning:100%s\nStatus:100%s\nInfo:100%s\n100%s\n100%s\n");
    PelJtag_session_destroy(handle);
}

TEST_F(PelJtag, EndsMessagesThatCauseEachOther) {
    // Static, because a lambda that captures nothing is needed to serve as a plain function
    // pointer. It is set to 0 again for repeated runs in one process.
    static int heard;
    heard = 0;
    const auto ask = [](std::uint32_t session, std::uint32_t, const char*) {
        ++heard;
        // Each message makes four calls that fail, and each failure could bring another message.
        // Without a limit this would never end. The test wants more than 4 messages, so that the
        // function learns of its own failures, and fewer than 100.
        for (int i = 0; i < 4; ++i) PelJtag_target_flush(session);  // without a target
    };
    std::uint32_t session = 0;
    ASSERT_EQ(PelJtag_session_create(ask, 0, nullptr, &session), 0u);
    PelJtag_target_flush(session);
    EXPECT_GT(heard, 4) << "The function hears why its own calls fail.";
    EXPECT_LT(heard, 100);
    PelJtag_session_destroy(session);
}

TEST_F(PelJtag, BringsHostMessagesToSessions) {
    const std::uint32_t first = createSession();
    // This session is to hear nothing from the host: the value 0 silences it just the same. The
    // empty value given to the next session does not, so only the first and the last session
    // appear below.
    createSession({"SUPPRESS_port_msgman=0"});
    const std::uint32_t last = createSession({"suppress_port_msgman="});
    PORT_MESSAGE("Pel").issueStatus("The first message may bring others about its catalogue.");
    messages.clear();
    // The host's text arrives formatted, with the severity and the origin in front, once for each
    // listening session and in the order of their creation.
    PORT_MESSAGE("Pel").issueWarning("Speed %u of %s.\n", 5, "cable");
    const std::string text = "WARNING:Pel - Speed 5 of cable.\n";
    EXPECT_THAT(messages, ElementsAre(SessionMessage{first, PEL_MSG_WARNING, text},
                                      SessionMessage{last, PEL_MSG_WARNING, text}));

    PelJtag_session_destroy(last);
    messages.clear();
    // Long enough to show that a message is not cut to some fixed buffer on its way.
    const std::string longText(5000, 'x');
    PORT_MESSAGE("Pel").issueStatus("%s", longText.c_str());
    PORT_MESSAGE("Pel").issueInfo("info");
    PORT_MESSAGE("Pel").issueError("error");
    PORT_MESSAGE("Pel").issueInternal("internal");
    std::vector<std::uint32_t> types;
    for (const SessionMessage& message : messages) types.push_back(message.type);
    // Sessions get fewer kinds than the host has: status and info both arrive as info, error and
    // internal error both as error.
    EXPECT_THAT(types, ElementsAre(PEL_MSG_INFO, PEL_MSG_INFO, PEL_MSG_ERROR, PEL_MSG_ERROR));
    EXPECT_EQ(messages.front().text, longText);

    // With no listening session left, an error must vanish quietly and not turn up on the standard
    // error output. A fatal message still has to get out. EXPECT_EXIT runs it in a child process,
    // since it ends the process with the given code.
    PelJtag_session_destroy(first);
    messages.clear();
    testing::internal::CaptureStderr();
    PORT_MESSAGE("Pel").issueError("nobody hears this");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    EXPECT_THAT(messages, IsEmpty());
    EXPECT_EXIT(PORT_MESSAGE("Pel").issueUserFatal(7, "last words"), testing::ExitedWithCode(7),
                "last words");
}

// Every function answers unknown handles, sessions without a target and null arguments.
TEST_F(PelJtag, RefusesWhatItCannotWorkWith) {
    // One session stays without a target and the other opens the recorder, so that a null argument
    // can be told apart from a missing target.
    const std::uint32_t session = createSession();
    const std::uint32_t opened = createSession();
    ASSERT_EQ(openTarget(opened), 0u);

    // These are valid places for results. The lambdas share them by reference, and their contents
    // do not matter here.
    std::uint32_t n = 1;
    char text[64] = "";
    std::uint8_t bits[8] = {};
    PelJtagTargetInfo info;
    using Function = std::function<std::uint32_t(std::uint32_t)>;
    struct Case {
        const char* missing;  // name of the null argument
        Function call;
    };
    // Each entry leaves out the argument it names. Where others are null too, as in the
    // sendCommand() entry, the named one is the one that must be reported.
    const Case nulls[] = {
        {"msg", [&](auto h) { return PelJtag_session_sendMessage(h, 0x100, nullptr); }},
        {"path", [&](auto h) { return PelJtag_session_setPluginSearchPath(h, nullptr); }},
        {"path", [&](auto h) { return PelJtag_session_getPluginSearchPath(h, nullptr, 9); }},
        {"count", [&](auto h) { return PelJtag_session_getTargetCount(h, nullptr); }},
        {"xmlBufSize", [&](auto h) { return PelJtag_session_getTargetXMLSizeByIndex(h, 0, nullptr); }},
        {"targetName", [&](auto h) { return PelJtag_target_open(h, nullptr, nullptr, 0, nullptr, nullptr); }},
        {"argv", [&](auto h) { return PelJtag_target_open(h, "recorder", nullptr, 1, nullptr, nullptr); }},
        {"isConnected", [&](auto h) { return PelJtag_target_isConnected(h, nullptr); }},
        {"status", [&](auto h) { return PelJtag_target_getLockStatus(h, nullptr); }},
        {"info", [&](auto h) { return PelJtag_target_getInfo(h, nullptr); }},
        {"command",
         [&](auto h) {
             return PelJtag_target_sendCommand(h, nullptr, nullptr, 0, nullptr, nullptr, nullptr);
         }},
        {"key", [&](auto h) { return PelJtag_target_setOption(h, nullptr, "v"); }},
        {"value", [&](auto h) { return PelJtag_target_setOption(h, "k", nullptr); }},
        {"key", [&](auto h) { return PelJtag_target_getOption(h, nullptr, text, &n); }},
        {"value", [&](auto h) { return PelJtag_target_getOption(h, "k", nullptr, &n); }},
        {"valuesize", [&](auto h) { return PelJtag_target_getOption(h, "k", text, nullptr); }},
        {"value", [&](auto h) { return PelJtag_target_getPin(h, 0, nullptr); }},
        {"count", [&](auto h) { return PelJtag_tap_getDeviceCount(h, nullptr); }},
        {"cmd_bypass", [&](auto h) { return PelJtag_tap_getBypassCmd(h, 0, nullptr, 9); }},
        {"cmd_bypass", [&](auto h) { return PelJtag_tap_setBypassCmd(h, 0, nullptr); }},
        {"irlen", [&](auto h) { return PelJtag_tap_getIRLength(h, 0, nullptr); }},
        {"idcode", [&](auto h) { return PelJtag_tap_getDeviceIdcode(h, 0, nullptr, 9); }},
        {"idcode", [&](auto h) { return PelJtag_tap_setDeviceIdcode(h, 0, nullptr); }},
        {"isFile", [&](auto h) { return PelJtag_file_isFileOutput(h, nullptr); }},
        {"text", [&](auto h) { return PelJtag_file_writeComment(h, nullptr); }},
        {"text", [&](auto h) { return PelJtag_file_writeHeader(h, nullptr); }},
        {"buf", [&](auto h) { return PelJtag_db_addDeviceData(h, "f", nullptr, 9); }},
        {"filename", [&](auto h) { return PelJtag_db_addDeviceData(h, nullptr, text, 0); }},
        {"idcode", [&](auto h) { return PelJtag_db_lookupDevice(h, nullptr, text, 9, &n, text, 9); }},
        {"idcode", [&](auto h) { return PelJtag_db_getDeviceNameForIdcode(h, nullptr, text, 9); }},
        {"idcode", [&](auto h) { return PelJtag_db_getIRLengthForIdcode(h, nullptr, &n); }},
        {"idcode", [&](auto h) { return PelJtag_db_getBypassForIdcode(h, nullptr, text, 9); }},
        {"buf",
         [&](auto h) {
             return PelJtag_db_parseBSDL(h, "f", nullptr, 9, nullptr, 0, nullptr, nullptr, 0, nullptr, 0);
         }},
        {"filename",
         [&](auto h) {
             return PelJtag_db_parseBSDLFile(h, nullptr, nullptr, 0, nullptr, nullptr, 0, nullptr, 0);
         }},
    };
    for (const auto& [missing, call] : nulls) {
        messages.clear();
        EXPECT_EQ(call(opened), PELJTAG_INVALID_ARGUMENT) << missing;
        EXPECT_THAT(messages, ElementsAre(SessionMessage{opened, PEL_MSG_ERROR,
                                                         std::string("Invalid argument provided.  The ") +
                                                             missing + " argument cannot be NULL.\n"}));
        // No session has this number, so the handle is refused before the argument is looked at.
        // Nobody can be told either, which is why the count of messages stays at 1.
        EXPECT_EQ(call(0xAB0000), PELJTAG_INVALID_HANDLE) << missing;
        EXPECT_EQ(messages.size(), 1u) << missing;
    }
    // The shift functions read the buffers that their mode needs.
    for (const auto function : {PelJtag_tap_shiftChainDR, PelJtag_tap_shiftChainIR}) {
        messages.clear();
        // Nine bits, so that the call does not turn into a mere navigation. The masks are given,
        // and only the buffer that the mode needs is missing.
        EXPECT_EQ(function(opened, PELJTAG_SHIFT_WRITE, 1, nullptr, 9, nullptr, bits, bits, bits),
                  PELJTAG_INVALID_ARGUMENT);
        EXPECT_EQ(function(opened, PELJTAG_SHIFT_READ, 1, nullptr, 9, bits, nullptr, bits, bits),
                  PELJTAG_INVALID_ARGUMENT);
        EXPECT_THAT(messages,
                    ElementsAre(testing::Field(&SessionMessage::text, HasSubstr("The tdiBuf argument")),
                                testing::Field(&SessionMessage::text, HasSubstr("The tdoBuf argument"))));
    }

    // The arguments are acceptable in themselves, so that the missing target is what stops each
    // call.
    const Function needTarget[] = {
        [&](auto h) { return PelJtag_target_close(h); },
        [&](auto h) { return PelJtag_target_isConnected(h, &n); },
        [&](auto h) { return PelJtag_target_lock(h, 0, &n); },
        [&](auto h) { return PelJtag_target_unlock(h); },
        [&](auto h) { return PelJtag_target_getLockStatus(h, &n); },
        [&](auto h) { return PelJtag_target_getInfo(h, &info); },
        [&](auto h) { return PelJtag_target_sendCommand(h, "c", nullptr, 0, nullptr, nullptr, nullptr); },
        [&](auto h) { return PelJtag_target_setOption(h, "k", "v"); },
        [&](auto h) { return PelJtag_target_getOption(h, "k", text, &n); },
        [&](auto h) { return PelJtag_target_flush(h); },
        [&](auto h) { return PelJtag_target_setPin(h, 0, 0); },
        [&](auto h) { return PelJtag_target_getPin(h, 0, &n); },
        [&](auto h) { return PelJtag_target_pulsePin(h, 0, 0); },
        [&](auto h) { return PelJtag_target_waitTime(h, 0); },
        [&](auto h) { return PelJtag_target_setWaitTimeAndRetries(h, 0, 0); },
        [&](auto h) { return PelJtag_tap_autodetectChain(h, 0); },
        [&](auto h) { return PelJtag_tap_interrogateChain(h, 0); },
        [&](auto h) { return PelJtag_tap_getDeviceCount(h, &n); },
        [&](auto h) { return PelJtag_tap_setDeviceCount(h, 0); },
        [&](auto h) { return PelJtag_tap_getBypassCmd(h, 0, text, 9); },
        [&](auto h) { return PelJtag_tap_setBypassCmd(h, 0, "1"); },
        [&](auto h) { return PelJtag_tap_getIRLength(h, 0, &n); },
        [&](auto h) { return PelJtag_tap_setIRLength(h, 0, 0); },
        [&](auto h) { return PelJtag_tap_getDeviceIdcode(h, 0, text, 9); },
        [&](auto h) { return PelJtag_tap_setDeviceIdcode(h, 0, "1"); },
        [&](auto h) { return PelJtag_tap_navigate(h, 0, 0, 0); },
        [&](auto h) { return PelJtag_tap_shiftChainIR(h, 3, 1, nullptr, 9, bits, bits, nullptr, nullptr); },
        [&](auto h) {
            return PelJtag_tap_shiftDeviceIR(h, 0, 3, 1, nullptr, 9, bits, bits, nullptr, nullptr);
        },
        [&](auto h) { return PelJtag_tap_shiftChainDR(h, 3, 1, nullptr, 9, bits, bits, nullptr, nullptr); },
        [&](auto h) {
            // The bit count is 0 on purpose: even a shift that would only navigate has to notice
            // the missing target, and must report it once.
            return PelJtag_tap_shiftDeviceDR(h, 0, 3, 1, nullptr, 0, bits, bits, nullptr, nullptr);
        },
        [&](auto h) { return PelJtag_file_isFileOutput(h, &n); },
        [&](auto h) { return PelJtag_file_writeComment(h, ""); },
        [&](auto h) { return PelJtag_file_writeHeader(h, ""); },
        [&](auto h) { return PelJtag_file_scanEndState(h, 0, 0); },
        [&](auto h) { return PelJtag_file_startOperation(h, 0); },
    };
    for (std::size_t i = 0; i < std::size(needTarget); ++i) {
        messages.clear();
        EXPECT_EQ(needTarget[i](session), PELJTAG_TARGET_NOT_OPEN) << i;
        // Target 1 does not exist even though target 0 of this session is open. The message goes
        // to the plain session handle, without the target number. The third call uses handle 0,
        // which has no session, and adds no message.
        EXPECT_EQ(needTarget[i](opened | 1), PELJTAG_TARGET_NOT_OPEN) << i;
        EXPECT_EQ(needTarget[i](0), PELJTAG_INVALID_HANDLE) << i;
        constexpr char kText[] = "This function requires that a target is opened first.\n";
        EXPECT_THAT(messages, ElementsAre(SessionMessage{session, PEL_MSG_ERROR, kText},
                                          SessionMessage{opened, PEL_MSG_ERROR, kText}));
    }
    // Destroying an unknown session answers with a plain failure and not with the invalid handle
    // status that the calls above give.
    EXPECT_EQ(PelJtag_session_destroy(0), PELJTAG_FAILURE);
}

TEST_F(PelJtag, ListsTargetTypes) {
    const std::uint32_t session = createSession();
    std::uint32_t count = 0;
    ASSERT_EQ(PelJtag_session_getTargetCount(session, &count), 0u);
    ASSERT_EQ(count, 1u);
    std::uint32_t size = 0;
    ASSERT_EQ(PelJtag_session_getTargetXMLSizeByIndex(session, 0, &size), 0u);
    // The size reported counts the terminator. The string is made exactly that long, and its last
    // character must therefore be the null after the final newline.
    std::string xml(size, 'x');
    // Shorter than "recorder" on purpose: the name is cut to four characters and terminated.
    char target[5];
    char plugin[20];
    ASSERT_EQ(PelJtag_session_getTargetByIndex(session, 0, xml.data(), size, target, 5, plugin, 20), 0u);
    // The length 3 is given explicitly because the literal contains a null, at which a plain
    // conversion would stop.
    EXPECT_THAT(xml, AllOf(HasSubstr("<targetname>recorder</targetname>"),
                           testing::EndsWith(std::string(">\n\0", 3))));
    EXPECT_STREQ(target, "reco");
    EXPECT_STREQ(plugin, "recorder");

    // Past the last type, asking for the size succeeds with 0, while asking for the entry fails
    // and names the index. A caller can thus use the size to find the end of the list.
    EXPECT_EQ(PelJtag_session_getTargetXMLSizeByIndex(session, 1, &size), 0u);
    EXPECT_EQ(size, 0u);
    EXPECT_EQ(PelJtag_session_getTargetByIndex(session, 1, nullptr, 0, target, 5, plugin, 20),
              PELJTAG_FAILURE);
    EXPECT_THAT(messages.back().text, HasSubstr("index 1"));
}

TEST_F(PelJtag, KeepsTheSearchPath) {
    const std::uint32_t session = createSession();
    char path[5] = "old";
    // One character is enough for the empty path, as it holds just the terminator.
    EXPECT_EQ(PelJtag_session_getPluginSearchPath(session, path, 1), 0u);
    EXPECT_STREQ(path, "");
    EXPECT_EQ(PelJtag_session_setPluginSearchPath(session, "/a/b"), 0u);
    // "/a/b" needs five characters. With four the call fails, empties the buffer instead of
    // cutting the path, and sends no message.
    EXPECT_EQ(PelJtag_session_getPluginSearchPath(session, path, 4), PELJTAG_FAILURE);
    EXPECT_STREQ(path, "");
    EXPECT_THAT(messages, IsEmpty());
    EXPECT_EQ(PelJtag_session_getPluginSearchPath(session, path, 5), 0u);
    EXPECT_STREQ(path, "/a/b");
}

TEST_F(PelJtag, OpensAndClosesATarget) {
    const std::uint32_t session = createSession();
    ASSERT_EQ(openTarget(session), 0u);
    PelJtagTargetInfo info;
    ASSERT_EQ(PelJtag_target_getInfo(session, &info), 0u);
    EXPECT_STREQ(info.target_name, "recorder");

    // Forgets the calls made while opening, so that the list at the end holds only what follows.
    cable_.calls.clear();
    EXPECT_EQ(openTarget(session), PELJTAG_FAILURE);
    EXPECT_THAT(messages.back().text, HasSubstr("There is already a target opened for this session."));
    EXPECT_EQ(PelJtag_target_cleanLocks(session), PELJTAG_FAILURE);
    EXPECT_EQ(messages.back().text, "The locks cannot be cleaned while a target is Open.\n");
    // This lock is left in place, so that destroying the session has to release it.
    EXPECT_EQ(PelJtag_target_lock(session, 5, nullptr), 0u) << "the first target is still there";
    cable_.statuses["closeTarget"] = PELJTAG_FAILURE;
    PelJtag_session_destroy(session);
    // The lock is released before the target is closed. The exact list also shows that the second
    // open and the refused cleaning left no call in the recorder. The failure to close reaches the
    // session as a message even while it is being destroyed.
    EXPECT_THAT(cable_.calls, ElementsAre("lockTarget(5)", "unlockTarget()", "closeTarget()"));
    EXPECT_EQ(messages.back(), (SessionMessage{session, PEL_MSG_ERROR, "The recorder does not close.\n"}));
}

TEST_F(PelJtag, SaysWhyATargetDoesNotOpen) {
    const std::uint32_t session = createSession();
    const auto open = [&](const char* type) {
        return PelJtag_target_open(session, type, nullptr, 0, nullptr, nullptr);
    };
    EXPECT_EQ(open(""), PELJTAG_FAILURE);
    EXPECT_EQ(messages.back().text, "No valid targetName provided!\n");
    EXPECT_EQ(open("none"), PELJTAG_FAILURE);
    EXPECT_EQ(messages.back().text,
              "Could not open plug-in of the type: none. Please check to make sure the correct "
              "plug-in for this type is installed.\n");
    // Makes the recorder claim another version, so that it is found but turned down as
    // incompatible.
    setenv("RECORDER_VERSION", "0x120101", 1);
    EXPECT_EQ(open("recorder"), PELJTAG_FAILURE);
    EXPECT_EQ(messages.back().text,
              "Could not open plug-in of the type: recorder. This plug-in is not compatible with "
              "version " DORVEL_RELEASE
              ".  Please "
              "update the plugins directory with a plug-in compatible with this version.\n");
    // With the version check skipped, the same plug-in loads and the failure comes from its own
    // openTarget(). Its status must reach the caller unchanged.
    setenv("DOR_PEL_SKIP_PELPLUGIN_VERSION_CHECK", "1", 1);
    cable_.statuses["openTarget"] = 0x80000011;
    EXPECT_EQ(openTarget(session), 0x80000011u);
    EXPECT_EQ(messages.back(), (SessionMessage{session, PEL_MSG_ERROR, "The recorder does not open.\n"}));
    unsetenv("DOR_PEL_SKIP_PELPLUGIN_VERSION_CHECK");
    unsetenv("RECORDER_VERSION");

    // None of the failed attempts may leave a target behind in the session.
    EXPECT_EQ(PelJtag_target_close(session), PELJTAG_TARGET_NOT_OPEN);
    EXPECT_EQ(PelJtag_target_open(session | 1, "recorder", nullptr, 0, nullptr, nullptr),
              PELJTAG_INVALID_HANDLE);
}

TEST_F(PelJtag, ClosesTargetsWhoseFirmwareMustNotBeUpdated) {
    const std::uint32_t session = createSession();
    // Sets the flag bit that PelJtag_target_open() tests for newer firmware.
    cable_.targetFlags = 1;
    // The open reports success although the target is closed again at once. Only the next call
    // shows that there is none. With the value "no" the same flag does no harm, and the target
    // stays.
    ASSERT_EQ(openTarget(session, {"avoid_firmware_update=TRUE"}), 0u);
    EXPECT_EQ(cable_.calls.back(), "closeTarget()");
    EXPECT_EQ(PelJtag_target_flush(session), PELJTAG_TARGET_NOT_OPEN);
    ASSERT_EQ(openTarget(session, {"avoid_firmware_update=no"}), 0u);
    EXPECT_EQ(PelJtag_target_flush(session), 0u);
}

TEST_F(PelJtag, HandsCallsToThePlugin) {
    const std::uint32_t s = createSession();
    ASSERT_EQ(openTarget(s), 0u);
    // Pairs a call with the text that the recorder must note for it. "1X1" arrives as 5 because an
    // X counts as 0, the state 99 passes unchecked, and "50%s" must not be treated as a format.
    const std::pair<std::function<std::uint32_t()>, const char*> cases[] = {
        {[&] { return PelJtag_target_flush(s); }, "flush()"},
        {[&] { return PelJtag_target_setPin(s, PELJTAG_TMS, 1); }, "setPin(2, 1)"},
        {[&] { return PelJtag_target_pulsePin(s, PELJTAG_TCK, 9); }, "pulsePin(3, 9)"},
        {[&] { return PelJtag_target_waitTime(s, 7); }, "waitTime(7)"},
        {[&] { return PelJtag_target_setWaitTimeAndRetries(s, 7, 8); }, "setWaitTimeAndRetries(7, 8)"},
        {[&] { return PelJtag_target_setOption(s, "k", "v"); }, "setOption(k, v)"},
        {[&] { return PelJtag_tap_interrogateChain(s, 2); }, "scanJTAGChain()"},
        {[&] { return PelJtag_tap_setDeviceCount(s, 3); }, "setDeviceCount(3)"},
        {[&] { return PelJtag_tap_setIRLength(s, 1, 65535); }, "setIRLength(1, 65535)"},
        {[&] { return PelJtag_tap_setDeviceIdcode(s, 1, "1X1"); }, "setDeviceID(1, 5)"},
        {[&] { return PelJtag_tap_navigate(s, 99, 2, 3); }, "navigateTAP(99, 2, 3)"},
        {[&] { return PelJtag_file_writeComment(s, "50%s"); }, "writeComment(50%s)"},
        {[&] { return PelJtag_file_writeHeader(s, "head"); }, "writeHeader(head)"},
        {[&] { return PelJtag_file_scanEndState(s, 1, -1); }, "scanEndState(1, -1)"},
        {[&] { return PelJtag_file_startOperation(s, 4); }, "startOperation(4)"},
    };
    for (const auto& [call, recorded] : cases) {
        EXPECT_EQ(call(), 0u) << recorded;
        EXPECT_EQ(cable_.calls.back(), recorded);
    }
    // A status chosen by the plug-in comes back as it is and is not replaced by a general failure.
    cable_.statuses["flush"] = 0x80000007;
    EXPECT_EQ(PelJtag_target_flush(s), 0x80000007u);

    std::uint32_t value = 0;
    EXPECT_EQ(PelJtag_target_getPin(s, PELJTAG_TDO, &value), 0u);
    EXPECT_EQ(value, 101u);
    EXPECT_EQ(PelJtag_file_isFileOutput(s, &value), 0u);
    EXPECT_EQ(value, 0u);
    EXPECT_EQ(PelJtag_target_isConnected(s, &value), 0u);
    EXPECT_EQ(value, 1u);
    EXPECT_EQ(PelJtag_tap_setBypassCmd(s, 0, "11"), PELJTAG_FAILURE);
    // 65535 was accepted above, so this is the first length beyond the limit. The message has to
    // name the refused value.
    EXPECT_EQ(PelJtag_tap_setIRLength(s, 1, 65536), PELJTAG_FAILURE);
    EXPECT_THAT(messages.back().text, HasSubstr("65536"));
    EXPECT_EQ(PelJtag_tap_setDeviceIdcode(s, 1, "0x1093"), PELJTAG_FAILURE);
    EXPECT_THAT(messages.back().text, HasSubstr("0x1093"));
}

TEST_F(PelJtag, TellsOnceWhyThePluginRefuses) {
    const std::uint32_t session = createSession();
    ASSERT_EQ(openTarget(session), 0u);
    const auto send = [&](const char* command, const std::string& text) {
        messages.clear();
        return PelJtag_target_sendCommand(session, command, text.data(),
                                          static_cast<std::uint32_t>(text.size()), nullptr, nullptr, nullptr);
    };
    // What the plug-in logs during a successful command is not passed on as an error.
    EXPECT_EQ(send("log", "old"), 0u);
    EXPECT_THAT(messages, IsEmpty());
    cable_.statuses["sendCommand"] = 0x80000007;
    // This command is refused without any explanation from the plug-in, so the session gets a
    // general message with the function and the status.
    EXPECT_EQ(send("bare", ""), 0x80000007);
    const SessionMessage refusal{session, PEL_MSG_ERROR,
                                 "The target refuses \"sendCommand\" with the status 0x80000007.\n"};
    EXPECT_THAT(messages, ElementsAre(refusal));
    // Now the plug-in explains itself, and its text replaces the general message. The exact list
    // also proves that "old", logged by the earlier successful command, does not come up again.
    EXPECT_EQ(send("log", "hot"), 0x80000007);
    EXPECT_THAT(messages, ElementsAre(SessionMessage{session, PEL_MSG_ERROR, "hot (3)\n"}));

    // Detecting the chain goes through several layers, but a failure in the plug-in must still
    // bring one message and not one for each layer.
    cable_.statuses["scanJTAGChain"] = PELJTAG_FAILURE;
    messages.clear();
    EXPECT_EQ(PelJtag_tap_autodetectChain(session, 0), PELJTAG_FAILURE);
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(PelJtag, ExchangesOptionsAndCommands) {
    const std::uint32_t session = createSession();
    ASSERT_EQ(openTarget(session), 0u);
    cable_.options["speed"] = "6000000";
    // Filled with x to show which bytes a call leaves alone.
    char value[8] = "xxxxxxx";
    std::uint32_t size = 5;
    EXPECT_EQ(PelJtag_target_getOption(session, "speed", value, &size), 0u);
    // Of the five bytes allowed, four hold digits and one the terminator. The bytes from index 5
    // on are untouched, and size gives the full length of 7, so a second call with 8 gets the
    // whole value.
    EXPECT_STREQ(value, "6000");
    EXPECT_STREQ(value + 5, "xx");
    EXPECT_EQ(size, 7u);
    size = 8;
    EXPECT_EQ(PelJtag_target_getOption(session, "speed", value, &size), 0u);
    EXPECT_STREQ(value, "6000000");
    EXPECT_EQ(size, 7u);

    size = 3;
    // The answer "hello" is cut to the capacity of 3. The string is built from value and size
    // because size, and not a terminator, tells where the answer ends.
    EXPECT_EQ(PelJtag_target_sendCommand(session, "say", "hello", 5, value, &size, nullptr), 0u);
    EXPECT_EQ(std::string(value, size), "hel");
    // Without an output buffer the length must become 0, although size still holds 3 from the call
    // before.
    EXPECT_EQ(PelJtag_target_sendCommand(session, "bare", "hello", 5, nullptr, &size, nullptr), 0u);
    EXPECT_EQ(size, 0u);
    // A null input with a length of 9 has to reach the plug-in as empty, which the empty text
    // after "bare, " shows.
    EXPECT_EQ(PelJtag_target_sendCommand(session, "bare", nullptr, 9, value, nullptr, nullptr), 0u);
    EXPECT_EQ(cable_.calls.back(), "sendCommand(bare, )");
    EXPECT_EQ(messages.back(), (SessionMessage{session, PEL_MSG_STATUS, "hello"}));
}

TEST_F(PelJtag, ShiftsBits) {
    const std::uint32_t s = createSession();
    ASSERT_EQ(openTarget(s), 0u);
    // Bits are sent from the first byte on, so twelve bits of these two bytes are the number
    // 0x0FFE and are recorded as "0ffe".
    const std::uint8_t tdi[] = {0xFE, 0x0F};
    const std::uint8_t zeros[] = {0, 0};
    std::uint8_t tdo[] = {0, 0};
    enum { kRead = PELJTAG_SHIFT_READ, kWrite = PELJTAG_SHIFT_WRITE, kBoth = PELJTAG_SHIFT_READWRITE };
    // In read mode the recorder does not see the pattern it was given but a constant level: 0xFE,
    // 0x0F arrives as ffff, while zeros and a null buffer arrive as 0000. The last case has no
    // bits, so it navigates to the exit state 6 without needing buffers.
    const std::pair<std::function<std::uint32_t()>, const char*> cases[] = {
        {[&] { return PelJtag_tap_shiftChainIR(s, kBoth, 1, nullptr, 12, tdi, tdo, nullptr, nullptr); },
         "shiftChainIR(0, 12 bits, tdi 0ffe, exit 1)"},
        {[&] { return PelJtag_tap_shiftDeviceIR(s, 1, kBoth, 6, nullptr, 12, tdi, tdo, nullptr, nullptr); },
         "shiftDeviceIR(1, 12 bits, tdi 0ffe, exit 6)"},
        {[&] { return PelJtag_tap_shiftChainDR(s, kWrite, 1, nullptr, 8, tdi, nullptr, nullptr, nullptr); },
         "writeChainDR(0, 8 bits, tdi fe, exit 1)"},
        {[&] { return PelJtag_tap_shiftDeviceDR(s, 1, kRead, 1, nullptr, 9, tdi, tdo, nullptr, nullptr); },
         "readDeviceDR(1, 9 bits, tdi ffff, exit 1)"},
        {[&] { return PelJtag_tap_shiftDeviceDR(s, 1, kRead, 1, nullptr, 9, zeros, tdo, nullptr, nullptr); },
         "readDeviceDR(1, 9 bits, tdi 0000, exit 1)"},
        {[&] {
             return PelJtag_tap_shiftDeviceDR(s, 1, kRead, 1, nullptr, 9, nullptr, tdo, nullptr, nullptr);
         },
         "readDeviceDR(1, 9 bits, tdi 0000, exit 1)"},
        {[&] {
             return PelJtag_tap_shiftChainDR(s, kBoth, 6, nullptr, 0, nullptr, nullptr, nullptr, nullptr);
         },
         "navigateTAP(6, 0, 0)"},
    };
    for (const auto& [call, recorded] : cases) {
        EXPECT_EQ(call(), 0u) << recorded;
        EXPECT_EQ(cable_.calls.back(), recorded);
    }
    // Mode 0 neither reads nor writes. It passes the buffer checks and has to be refused further
    // on, with a message that names the mode.
    EXPECT_EQ(PelJtag_tap_shiftChainDR(s, 0, 1, nullptr, 8, tdi, tdo, nullptr, nullptr), PELJTAG_FAILURE);
    EXPECT_THAT(messages.back().text, HasSubstr("shift mode 0"));
}

// A window's lamp, while a worker reads.
TEST_F(PelJtag, TellsOtherThreadsTheLastAnswerWhileACallIsAtWork) {
    const std::uint32_t session = createSession();
    ASSERT_EQ(openTarget(session), 0u);
    const auto isConnected = [&] {
        // Starts as 9, which is no possible answer, so that a call which writes nothing is
        // noticed.
        std::uint32_t value = 9;
        EXPECT_EQ(PelJtag_target_isConnected(session, &value), 0u);
        return value;
    };
    std::uint32_t seen = 9;
    // While the shift is at work, a second thread asks and is waited for. If the question had to
    // wait for the shift to end, both would wait for each other and the test would hang.
    cable_.onShift = [&](const RecordedShift&) { std::thread([&] { seen = isConnected(); }).join(); };
    const auto seenDuringAShift = [&] {
        std::uint8_t bits = 0;
        EXPECT_EQ(PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE, 1, nullptr, 8, &bits, &bits,
                                           nullptr, nullptr),
                  0u);
        return seen;
    };
    EXPECT_EQ(seenDuringAShift(), 1u) << "it could be opened";
    // From here on the cable would answer no. The question during the next shift still gets 1, the
    // last known answer, since the cable is not asked then. The direct question afterwards gets 0
    // and renews what is remembered.
    cable_.onQuestion = [] { return false; };
    EXPECT_EQ(seenDuringAShift(), 1u);
    EXPECT_EQ(isConnected(), 0u);
    // Removes the prepared answer, so the 0 seen during the last shift can only be the remembered
    // one.
    cable_.onQuestion = nullptr;
    EXPECT_EQ(seenDuringAShift(), 0u);
    // Four questions were put in all, and only the one outside a shift reached the cable.
    EXPECT_EQ(std::ranges::count(cable_.calls, "isConnected()"), 1);
}

// As a cable server far away answers it.
TEST_F(PelJtag, LetsASlowQuestionEndBeforeACallBegins) {
    const std::uint32_t session = createSession();
    ASSERT_EQ(openTarget(session), 0u);
    std::promise<void> isAsked;
    std::atomic<bool> isAnswered = false;
    cable_.onQuestion = [&] {
        // Tells the main thread that the question is at the cable. A promise can be fulfilled only
        // once, so the cable must not be asked a second time in this test.
        isAsked.set_value();
        // Long enough for a call that does not wait to overtake the answer and so be found out.
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        // The assignment also yields the value, so this both marks the question as answered and
        // answers it with yes.
        return isAnswered = true;
    };
    // Declared after the promise and the flag, so that it is joined before they are destroyed. The
    // hook running in this thread uses both.
    const std::jthread lamp([&] {
        std::uint32_t isConnected = 0;
        EXPECT_EQ(PelJtag_target_isConnected(session, &isConnected), 0u);
        EXPECT_EQ(isConnected, 1u);
    });
    isAsked.get_future().wait();
    // Has to wait until the question has been answered. The flag checked next would otherwise
    // still be false.
    EXPECT_EQ(PelJtag_tap_navigate(session, 0, 0, 0), 0u);
    EXPECT_TRUE(isAnswered);
}

TEST_F(PelJtag, KnowsTheDevicesOfTheChain) {
    const std::uint32_t session = createSession();
    ASSERT_EQ(openTarget(session), 0u);
    // The first code fits the "known" entry of the device list and the second fits none, so the
    // cable is told the lengths 6 and 0.
    cable_.idcodes = {0x5C001093, 0x12345678};
    ASSERT_EQ(PelJtag_tap_autodetectChain(session, 0), 0u);
    std::uint32_t count = 0;
    ASSERT_EQ(PelJtag_tap_getDeviceCount(session, &count), 0u);
    EXPECT_EQ(count, 2u);
    EXPECT_THAT(cable_.irLengths, ElementsAre(6, 0));

    char text[34];
    // 33 characters hold the 32 digits and the terminator.
    EXPECT_EQ(PelJtag_tap_getDeviceIdcode(session, 0, text, 33), 0u);
    EXPECT_STREQ(text, "01011100000000000001000010010011");
    // The x in the fifth place must survive, which shows that nothing is written beyond the four
    // characters allowed. With room for nine, the six ones are terminated.
    std::fill_n(text, sizeof text, 'x');
    EXPECT_EQ(PelJtag_tap_getBypassCmd(session, 0, text, 4), 0u);
    EXPECT_EQ(std::string(text, 5), "1111x") << "a full field has no terminator";
    EXPECT_EQ(PelJtag_tap_getBypassCmd(session, 0, text, 9), 0u);
    EXPECT_STREQ(text, "111111");

    cable_.statuses["scanJTAGChain"] = PELJTAG_FAILURE;
    EXPECT_EQ(PelJtag_tap_autodetectChain(session, 0), PELJTAG_FAILURE);
}

TEST_F(PelJtag, LooksDevicesUp) {
    const std::uint32_t session = createSession();
    char name[5];
    char bypass[9];
    std::uint32_t irLength = 0;
    // The name field has room for four characters and the terminator, so "known" is cut to "know".
    ASSERT_EQ(PelJtag_db_lookupDevice(session, kKnownCode, name, 5, &irLength, bypass, 9), 0u);
    EXPECT_STREQ(name, "know");
    EXPECT_EQ(irLength, 6u);
    EXPECT_STREQ(bypass, "111111");
    // Here a short field is cut and still terminated, unlike the one of
    // PelJtag_tap_getBypassCmd(), which may be filled completely.
    ASSERT_EQ(PelJtag_db_getBypassForIdcode(session, kKnownCode, bypass, 4), 0u);
    EXPECT_STREQ(bypass, "111");

    // A code that is not listed, is empty or is no code at all counts as unknown and not as an
    // error. The results must be emptied, since they still hold the values of the device found
    // before.
    for (const char* unknown : {"11111111111111111111111111111111", "", "device"}) {
        EXPECT_EQ(PelJtag_db_lookupDevice(session, unknown, name, 5, &irLength, bypass, 9), 0u);
        EXPECT_STREQ(name, "");
        EXPECT_EQ(irLength, 0u);
        EXPECT_STREQ(bypass, "");
    }

    // This entry gives the code digit by digit, and the session then finds it instead of the
    // installed one with its X. The other session goes on seeing the length 6.
    const std::string mine = std::string(kKnownCode) + " 7 1 2 mine\n";
    ASSERT_EQ(PelJtag_db_addDeviceData(session, "mine", mine.data(), static_cast<std::uint32_t>(mine.size())),
              0u);
    ASSERT_EQ(PelJtag_db_getDeviceNameForIdcode(session, kKnownCode, name, 5), 0u);
    EXPECT_STREQ(name, "mine");
    const std::uint32_t other = createSession();
    ASSERT_EQ(PelJtag_db_getIRLengthForIdcode(other, kKnownCode, &irLength), 0u);
    EXPECT_EQ(irLength, 6u) << "only the session that was given it knows the entry";

    EXPECT_EQ(PelJtag_db_addDeviceData(session, "mine", "?", 1), PELJTAG_FAILURE);
    EXPECT_THAT(messages.back().text,
                HasSubstr("Input error in file: mine line:0 - invalid character in idcode."));

    std::string text;
    std::uint32_t family = 9;
    bool isMine = false;
    // The code is given as a number this time. The family 1 is the number after the length in the
    // added line, where the installed entry has 3, and isMine is set for this added entry.
    EXPECT_EQ(PelRT::idcodeLookup(session, 0x0C001093u, text, nullptr, &family, nullptr, text, &isMine), 0u);
    EXPECT_EQ(family, 1u);
    EXPECT_TRUE(isMine);
    // Without a valid session even a known code cannot be looked up.
    EXPECT_EQ(PelRT::idcodeLookup(0, kKnownCode, text, nullptr, &family, nullptr, text, nullptr),
              PELJTAG_FAILURE);
}

TEST_F(PelJtag, AddsTheKeyedListToTheInstalledOne) {
    // Written before the session is created, because that is when the lists are read. Entries are
    // separated by colons and their fields by commas. The first one competes with an installed
    // entry and the second is new.
    folder_.write("idcode.acd", "::\nIDCODELIST = " + std::string(kKnownCode) + ",9,1,2,keyed:\n" +
                                    std::string(32, '1') + ",8,1,2,ones;;\n");
    const std::uint32_t session = createSession();
    char name[9];
    EXPECT_EQ(PelJtag_db_getDeviceNameForIdcode(session, kKnownCode, name, 9), 0u);
    // Both lists fit this code, and the entry without any X wins over the one with four.
    EXPECT_STREQ(name, "keyed") << "is the more precise entry";
    EXPECT_EQ(PelJtag_db_getDeviceNameForIdcode(session, std::string(32, '1').c_str(), name, 9), 0u);
    EXPECT_STREQ(name, "ones");
}

TEST_F(PelJtag, ReadsDeviceDescriptions) {
    const std::uint32_t session = createSession();
    // Moves the user's folder into the test's own, where the last check of this test looks for
    // leftovers.
    setenv("USERPROFILE", folder_.path().c_str(), 1);
    const std::string bsdl = kSampleBsdl;
    const auto size = static_cast<std::uint32_t>(bsdl.size());
    const std::string file = folder_.write("a/sample.bsd", bsdl);
    char name[20];
    char idcode[33];
    char bypass[4];
    std::uint32_t irLength = 0;
    const auto fromText = [&](const char* fileName, const char* text, std::uint32_t length) {
        return PelJtag_db_parseBSDL(session, fileName, text, length, name, sizeof name, &irLength, idcode,
                                    sizeof idcode, bypass, sizeof bypass);
    };
    const auto fromFile = [&](const std::string& path) {
        return PelJtag_db_parseBSDLFile(session, path.c_str(), name, sizeof name, &irLength, idcode,
                                        sizeof idcode, bypass, sizeof bypass);
    };
    const std::function<std::uint32_t()> good[] = {
        [&] { return fromText("../../made up.bsd", bsdl.data(), size); },
        [&] { return fromFile(" " + file + " "); },
    };
    for (const auto& read : good) {
        irLength = 0;
        EXPECT_EQ(read(), 0u);
        EXPECT_STREQ(name, "AB12_DIP");
        EXPECT_EQ(irLength, 4u);
        EXPECT_STREQ(idcode, "XXXX0001001000110100000010101011");
        // The sample lists 1111 and 0111 for BYPASS. The result is the second one, cut to the
        // three characters that fit.
        EXPECT_STREQ(bypass, "011");
    }
    // "OTHER" is one letter shorter than the "BYPASS" it replaces, hence the size - 1 below.
    // Without the instruction the bypass code consists of ones.
    std::string withoutBypass = bsdl;
    withoutBypass.replace(withoutBypass.find("BYPASS (1111, 0111)"), 6, "OTHER");
    EXPECT_EQ(fromText("x", withoutBypass.data(), size - 1), 0u);
    EXPECT_STREQ(bypass, "111") << "what every device understands";
    EXPECT_THAT(messages, testing::Each(testing::Field(&SessionMessage::type, PEL_MSG_INFO)));

    const std::function<std::uint32_t()> bad[] = {
        [&] { return fromText("x", "entity", 6); },         [&] { return fromText("x", "", 0); },
        [&] { return fromFile("4tlx25_nonsense.bsd"); },  // although the part has an installed description
        [&] { return fromFile("4tlx25-old/missing.bsd"); }, [&] { return fromFile("/nowhere.bsd"); },
        [&] { return fromFile(folder_.path()); },
    };
    for (const auto& read : bad) {
        messages.clear();
        // Starts as 9 to show that a failed reading also resets the results, and does not leave
        // those of the last good one.
        irLength = 9;
        EXPECT_EQ(read(), PELJTAG_FAILURE);
        EXPECT_STREQ(name, "");
        EXPECT_EQ(irLength, 0u);
        EXPECT_THAT(messages, testing::Not(IsEmpty()));
    }
    EXPECT_TRUE(std::filesystem::is_empty(folder_ / ".pel")) << "no temporary file stays behind";
}

TEST_F(PelJtag, LocksATarget) {
    const std::uint32_t session = createSession();
    std::uint32_t status = 9;
    EXPECT_EQ(PelJtag_target_getLockStatus(session, &status), PELJTAG_TARGET_NOT_OPEN);
    EXPECT_EQ(status, std::uint32_t{PELJTAG_NOTARGET});
    // Without a target the lock object cannot be built and throws, whereas a refused lock further
    // down does not.
    EXPECT_THROW(PelRT::PelJtagTargetLock(session, 0), PelRT::Pel_AbortException);

    ASSERT_EQ(openTarget(session), 0u);
    cable_.calls.clear();
    {
        // Nested locks of one session reach the cable once: the inner one with its wait of 4 is
        // not seen, and the unlocking happens when the outer one ends.
        const PelRT::PelJtagTargetLock outer(session, 3);
        const PelRT::PelJtagTargetLock inner(session, 4);
    }
    EXPECT_THAT(cable_.calls, ElementsAre("lockTarget(3)", "unlockTarget()"));

    cable_.statuses["lockTarget"] = 0x80000008;
    { const PelRT::PelJtagTargetLock refused(session, 5); }
    // The last call is still the lock, so a lock object that was refused does not unlock anything
    // at its end.
    EXPECT_EQ(cable_.calls.back(), "lockTarget(5)");
    EXPECT_EQ(PelJtag_target_lock(session, 5, &status), 0x80000008u);
    EXPECT_EQ(status, std::uint32_t{PELJTAG_UNLOCKED});

    // Replaces all prescribed statuses, so locking works again and only unlocking fails.
    cable_.statuses = {{"unlockTarget", PELJTAG_FAILURE}};
    EXPECT_EQ(PelJtag_target_lock(session, 0, &status), 0u);
    EXPECT_EQ(status, std::uint32_t{PELJTAG_LOCKED_ME});
    // A direct second lock fails while the session holds the first one, unlike the nested lock
    // objects above.
    EXPECT_EQ(PelJtag_target_lock(session, 0, nullptr), PELJTAG_FAILURE);
    EXPECT_EQ(PelJtag_target_unlock(session), PELJTAG_FAILURE);
    EXPECT_EQ(PelJtag_target_getLockStatus(session, &status), 0u);
    EXPECT_EQ(status, std::uint32_t{PELJTAG_UNLOCKED}) << "the cable is free, whatever it has lost";
    // After the failed unlocking the session counts as unlocked, so it must be able to lock again.
    EXPECT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
}

}  // namespace
