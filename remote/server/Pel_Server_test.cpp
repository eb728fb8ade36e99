/*
 * Sends requests to a Pel_Server and compares all that comes back, written out as text, so that
 * the messages, their order and the reply are checked together. A line such as "reply 0: 2" holds
 * the status and then the values given back; a failure has a status such as 80000000 and no
 * values. What reaches the cable is read from cable_.calls, where an empty list shows that a
 * refusal came in time. Tests that need other settings call start() with them before they open a
 * session.
 */
#include "remote/server/Pel_Server.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>

#include "remote/protocol/RemoteFunction.h"
#include "tests/support/remote/ServerTest.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

class DebugServer : public ServerTest {
protected:
    struct Case {
        const char* what;
        std::string answers;
        std::string expected;
    };
    // The calls have all run, in the order written, when the list arrives here, so a case may rely
    // on those above it, but a failed comparison doesn't stop the later calls.
    static void expect(std::initializer_list<Case> cases) {
        for (const Case& test : cases) EXPECT_EQ(test.answers, test.expected) << test.what;
    }
    static std::string refused(const std::string& why) {
        // The dot before the closing quote is the zero that ends the text. A message with a full
        // stop of its own therefore shows two dots.
        return "message 256: '" + why + ".'\nreply 80000000:\n";
    }
    // Arguments that can't be read give two messages: the reason as an error, then the command's
    // name as information.
    static std::string unreadable(const std::string& why, const std::string& function) {
        return "message 256: '" + why + ".'\nmessage 1024: 'Current server command: " + function +
               ".'\nreply 80000000:\n";
    }
};

constexpr std::uint32_t kReadWrite = PELJTAG_SHIFT_READWRITE;
constexpr std::uint32_t kIdle = PELJTAG_RUN_TEST_IDLE;

TEST_F(DebugServer, RunsCallsAndReportsWhatTheyGive) {
    openTarget();
    // Buffers come back at the size asked for, not cut at the end of the text: 3 bytes for the
    // empty option give three dots. In the shift, 9 bits take 2 bytes, so "ab" replaces the first
    // two of "1234" and "34" comes back as it was sent. The last case compares the answers of two
    // commands with each other.
    expect({
        {"number", ask("PelJtag_target_lock", 5u), "reply 0: 2\n"},
        {"nothing", ask("PelJtag_tap_autodetectChain", 0u), "reply 0:\n"},
        {"text, whole buffer", ask("PelJtag_tap_getIRLength", 0u), "reply 0: 0\n"},
        {"text in", ask("PelJtag_target_setOption", "speed", ""), "reply 0:\n"},
        {"in and out", ask("PelJtag_target_getOption", "speed", 3u), "reply 0: '...' 0\n"},
        {"small size", ask("PelJtag_session_getPluginSearchPath", std::uint8_t{2}), "reply 0: '..'\n"},
        {"message", ask("PelJtag_session_sendMessage", 512u, "ah"), "message 512: 'ah.'\nreply 0:\n"},
        {"message that would be a reply", ask("PelJtag_session_sendMessage", 255u, "ah"),
         "message 32768: 'ah.'\nreply 0:\n"},
        {"bits, also those behind the last one",
         ask("PelJtag_tap_shiftChainDR", kReadWrite, kIdle, 0u, 9u, Bytes{"ab"}, Bytes{"1234"}, Bytes{},
             Bytes{}),
         "reply 0: 'ab34'\n"},
        {"no bits wanted",
         ask("PelJtag_tap_shiftChainDR", 2u, kIdle, 0u, 9u, Bytes{"ab"}, Bytes{}, Bytes{}, Bytes{}),
         "reply 0: ''\n"},
        {"two names", ask("PelFpga_getSystemMonitorCount", "0"), ask("PelFpga_isSysMonSupported", "0")},
    });
    EXPECT_EQ(cable_.options.count("speed"), 1u);
    const std::string info = ask("PelJtag_target_getInfo");
    // Eleven texts of 1024 bytes, each with two quotes and a space around it, add 11 * 1027
    // characters to the 11 of the line without them.
    EXPECT_EQ(info.size(), std::string("reply 0: 0\n").size() + 11 * (1024 + 3));
}

TEST_F(DebugServer, RefusesWhatItCannotReadWithOneReply) {
    openTarget();
    const std::string missing = "Pel Server: Reading non-existent argument.";
    const std::string wrongType = "Pel Server: bad command argument type.";
    const std::string damaged = "Pel Server: damaged command argument.";
    // Has no session of its own, so it can try the one that belongs to the first client.
    ClientRecord other = clientOnPort("2");
    // The last case is a raw packet of 24 bytes, as its first number 0x18 says. It announces a
    // name of 255 bytes, of which only 8 follow. Just the beginning of its answer is compared, to
    // show that an error message comes back.
    expect({
        {"unknown", ask("PelJtag_Target_lock", 5u),
         refused("Pel Server - unknown api command: PelJtag_Target_lock.")},
        {"missing", ask("PelJtag_target_setPin", 1u), unreadable(missing, "PelJtag_target_setPin")},
        {"missing text", ask("PelJtag_target_open", "x", 0u, 2u, "a=b"),
         unreadable(missing, "PelJtag_target_open")},
        {"other type", ask("PelJtag_session_getPluginSearchPath", 9u),
         unreadable(wrongType, "PelJtag_session_getPluginSearchPath")},
        {"no end of the text", ask("PelJtag_file_writeComment", Bytes{"abc"}),
         unreadable(damaged, "PelJtag_file_writeComment")},
        {"no end of the digits", ask("PelKbus_write", 0u, 1u, 0u, 0u, 1u, Bytes{"ABCD"}),
         unreadable(damaged, "PelKbus_write")},
        {"half a slave", ask("PelKbus_initialize", 0u, 1u), unreadable(missing, "PelKbus_initialize")},
        {"another client's session", ask(other, session, "PelJtag_target_close"), "reply 80000002:\n"},
        {"no session", ask(client, 0, "PelJtag_target_close"), "reply 80000002:\n"},
        {"the engine's own refusal", ask("PelJtag_session_getAPIVersion", 127u), "reply 80000000:\n"},
        {"cut name",
         send(client, std::string("\x18\0\0\0\x65\0\0\0\0\0\0\0\xff\0\0\0PelJtag_", 24)).substr(0, 12),
         "message 256:"},
    });
    // A refused call must leave the cable untouched, not merely report a failure.
    EXPECT_THAT(cable_.calls, ElementsAre());
}

TEST_F(DebugServer, HoldsArraysAgainstTheLengthThatTheEngineGets) {
    openTarget();
    const std::string shift = "PelJtag_tap_shift... input buffer too small compared to 'bitCount' argument.";
    const std::string configReg = "PelFpga_getConfigReg() buffer too small, for shift bit count.";
    const std::string instructionReg = "PelFpga_getInstructionReg() buffer too small, for shift bit count.";
    const std::string sequence =
        "PelFpga_runSysMonCommandSequence() array sizes do not match commandCount argument.";
    // Takes a bit count and arrays that needn't agree with it. 9 bits need 2 bytes, so any array
    // of 1 byte is too short; an empty mask counts as none and isn't measured.
    const auto shiftBits = [&](std::uint32_t bits, const char* tdi, const char* tdo, const char* mask) {
        return ask("PelJtag_tap_shiftDeviceDR", 0u, kReadWrite, kIdle, 0u, bits, Bytes{tdi}, Bytes{tdo},
                   Bytes{}, Bytes{mask});
    };
    ClientRecord stranger = clientOnPort("2");
    // Several counts are chosen to overflow 32 bits. 0xFFFFFFF9 + 7 is 0 there, so rounding up to
    // bytes in 32 bits would find every array long enough, and 0x40000000 times 4 or 8 is 0 as
    // well. The two buffers of 300'000'000 bytes would each fit into a reply, but their sum of
    // 600'000'000 is above the limit. The stranger has no session and so gets the lower limit of
    // 65536 bytes.
    expect({
        {"9 bits from 1 byte", shiftBits(9, "a", "12", ""), refused(shift)},
        {"9 bits into 1 byte", shiftBits(9, "ab", "1", ""), refused(shift)},
        {"mask of 1 byte", shiftBits(9, "ab", "12", "1"), refused(shift)},
        {"a count whose bytes wrap to 0", shiftBits(0xFFFFFFF9, "ab", "12", ""), refused(shift)},
        {"9 bits into 1 byte", ask("PelFpga_getConfigReg", 0u, 1u, 9u, 0u), refused(configReg)},
        {"1 bit into none", ask("PelFpga_getInstructionReg", 0u, 0u, 1u, 0u), refused(instructionReg)},
        {"3 modes for 2 accesses",
         ask("PelFpga_runSysMonCommandSequence", 0u, Words{1, 2}, Words{0, 0}, Words{0, 0, 0}, 2u),
         refused(sequence)},
        {"more than a reply holds",
         ask("PelJtag_session_getTargetByIndex", 0u, 300'000'000u, 300'000'000u, 0u),
         refused("The call asks for a reply of more than 499999000 bytes.")},
        {"words whose digits wrap to 0", ask("PelKbus_read", 0u, 1u, 0u, 0u, 0x40000000u),
         refused("The call asks for a reply of more than 499999000 bytes.")},
        {"much for a stranger", ask(stranger, 0, "PelJtag_session_getAPIVersion", 499'000'000u),
         refused("The call asks for a reply of more than 65536 bytes.")},
    });
    EXPECT_THAT(cable_.calls, ElementsAre());
}

TEST_F(DebugServer, KeepsEachClientToItsOwnSessions) {
    openTarget();
    ClientRecord other = clientOnPort("2");
    // Without isMultiClient one client at a time holds the server, and the refusal names the one
    // that does.
    EXPECT_EQ(createSession(other),
              refused("Server is currently used by client: 127.0.0.1:1\nCannot open new session"));

    ASSERT_EQ(ask("PelJtag_target_lock", 5u), "reply 0: 2\n");
    // Drops the lock call, so that the list shows what clientClosed() does.
    cable_.calls.clear();
    server->clientClosed(client);
    EXPECT_THAT(cable_.calls, testing::IsSupersetOf({"unlockTarget()", "closeTarget()"}));
    // Asks the engine directly, past the server, to show that the session is gone there too.
    EXPECT_EQ(PelJtag_session_getTargetCount(session, &session), PELJTAG_INVALID_HANDLE);

    // The client that holds the server may open more than one session.
    for (int i = 0; i < 2; ++i) EXPECT_THAT(createSession(other), StartsWith("reply 0:"));
    ClientRecord third = clientOnPort("3");
    // With two sessions the third client is refused twice: ending the first of them doesn't free
    // the server yet. Each destroy must also shorten other.sessions, or the loop wouldn't end.
    while (!other.sessions.empty()) {
        EXPECT_THAT(createSession(third), HasSubstr("used by client: 127.0.0.1:2"));
        EXPECT_EQ(ask(other, other.sessions[0], "PelJtag_session_destroy"), "reply 0:\n");
    }
    EXPECT_THAT(createSession(third), StartsWith("reply 0:")) << "the second has left";
    server->clientClosed(third);
}

TEST_F(DebugServer, TellsAClientOnlyWhatItsOwnCallsCause) {
    ServerSettings settings;
    settings.isMultiClient = true;
    start(settings);
    openTarget();
    ClientRecord others[] = {clientOnPort("2"), clientOnPort("3")};
    // Three clients now have a session each, and the engine's libraries repeat their messages for
    // each session, so an unfiltered answer would hold the text three times.
    for (ClientRecord& other : others) createSession(other);
    const std::string answers = ask("PelJtag_db_parseBSDL", "x", Bytes{"entity"}, 9u, 9u, 9u);
    // Equal positions mean that the text comes at most once, but they are equal also when it is
    // missing, which the next check rules out.
    EXPECT_EQ(answers.find("Reading"), answers.rfind("Reading"));
    EXPECT_THAT(answers, HasSubstr("Reading"));
    for (ClientRecord& other : others) server->clientClosed(other);
}

TEST_F(DebugServer, AdmitsWhoKnowsThePasswordAndTheVersion) {
    ServerSettings settings;
    settings.password = "Open-Sesame";
    settings.isMultiClient = true;
    start(settings);
    // Each guest comes from another machine and leaves at once, so no case depends on a session or
    // a wrong guess of the one before.
    const auto create = [&](std::vector<const char*> arguments) {
        ClientRecord guest = clientOnPort("9");
        guest.isThisMachine = false;
        const std::string answers = createSession(guest, std::move(arguments));
        server->clientClosed(guest);
        return answers;
    };
    const std::string wrong = refused("Server password is incorrect. Cannot open new session");
    // "Open" would pass a comparison that stops at the end of the guess, and the doubled password
    // one that stops at the end of the real one. The key in front of the equals sign is matched
    // without regard to case, the password itself with it.
    expect({
        {"none", create({}), wrong},
        {"other case", create({"PASSWORD=open-sesame"}), wrong},
        {"beginning", create({"PASSWORD=Open"}), wrong},
        {"more", create({"PASSWORD=Open-SesameOpen-Sesame"}), wrong},
        {"key in other case", create({"password=Open-Sesame"}).substr(0, 8), "reply 0:"},
        {"own data", create({"PASSWORD=Open-Sesame", "DataDir=/"}).substr(0, 12), "message 512:"},
    });

    const auto createWith = [&](const char* version) {
        return ask(client, 0, "PelJtag_session_create", 2u, "PASSWORD=Open-Sesame", version);
    };
    // Read as decimal numbers, 12.10 and 12.1 would be equal, so the second case shows that
    // versions aren't compared that way. A client that names no version is taken for 7.x.
    expect({
        {"no version", createWith("a=b"),
         refused("Client version 7.x is not supported, by server version12.1. Cannot open new session.")},
        {"later version", createWith("PELRT_SERVER_VERSION=12.10"),
         refused(
             "Client version '12.10' is not supported by Server version '12.1'. Cannot open new session")},
        {"old client", ask(client, 0, "Pel_createSession"),
         "message 8: 'Your client program needs to connect to different server. Client versions 7.1 and 8.1 "
         "are "
         "not supported, by server version 12.1.'\nreply 80000000:\n"},
    });
}

TEST_F(DebugServer, DismissesStrangersAndThoseWhoGuess) {
    ClientRecord stranger = clientOnPort("7");
    stranger.isThisMachine = false;
    // The default settings have neither a password nor isOpen, so a client from elsewhere is
    // turned away, and the refusal names the option that would let it in.
    EXPECT_THAT(createSession(stranger), HasSubstr("-password"));
    EXPECT_TRUE(stranger.isDismissed);

    ServerSettings settings;
    settings.isOpen = true;
    start(settings);
    // The record is used again with the next server, so the mark of the first one must go.
    stranger.isDismissed = false;
    EXPECT_THAT(createSession(stranger), StartsWith("reply 0:"));
    server->clientClosed(stranger);

    settings.password = "secret";
    start(settings);
    // Four wrong guesses are borne and the fifth dismisses the client, even one on this machine.
    for (int i = 0; i < 4; ++i) createSession(client, {"PASSWORD=?"});
    EXPECT_FALSE(client.isDismissed);
    createSession(client, {"PASSWORD=?"});
    EXPECT_TRUE(client.isDismissed);
}

TEST_F(DebugServer, EndsWithASessionWhenToldTo) {
    ServerSettings settings;
    settings.exitsOnSessionEnd = true;
    start(settings);
    // Session 0 can't be destroyed and the call fails, but without a password the attempt alone
    // ends the server.
    EXPECT_EQ(ask(client, 0, "PelJtag_session_destroy"), "reply 80000000:\n");
    EXPECT_TRUE(isExiting);

    isExiting = false;
    settings.password = "secret";
    start(settings);
    ask(client, 0, "PelJtag_session_destroy");
    EXPECT_FALSE(isExiting) << "who doesn't know the password ends nothing";
    // Once admitted with the password, the same client can end the server by destroying its
    // session.
    createSession(client, {"PASSWORD=secret"});
    ask(client, client.sessions.at(0), "PelJtag_session_destroy");
    EXPECT_TRUE(isExiting);
}

TEST_F(DebugServer, GuardsEveryCallUnlessItIsAnException) {
    ServerSettings settings;
    // With no time allowed for a short call, mayGoOn() looks at the connection the first time it
    // is asked.
    settings.shortCall = std::chrono::seconds(0);
    start(settings);
    openTarget();
    // The commands that work without a session. Whoever adds another must list it here, or the
    // loop below fails.
    constexpr std::string_view kForEverybody[] = {
        "PelJtag_session_getAPIVersion", "PelJtag_session_create",    "PelJtag_session_destroy",
        "PelFpga_isConfigSupported",     "PelFpga_isSysMonSupported", "PelFpga_getUserChainCount",
        "PelCore_isCoresSupported",
    };
    // Doesn't fit the commands that get past the session check, so they fail while reading instead
    // of doing something, and with a status other than 80000002.
    const Bytes unreadable{"x", remote::PEL_ARG_DOUBLE};
    for (const remote::RemoteFunction& function : remote::kRemoteFunctions) {
        const bool isRefused = ask(client, 0, function.name.data(), unreadable) == "reply 80000002:\n";
        // Exactly one of the two must hold: the command is refused for want of a session, or it is
        // in the list.
        EXPECT_NE(isRefused, std::ranges::count(kForEverybody, function.name) > 0) << function.name;
    }
    EXPECT_EQ(ask("PelJtag_target_setPin", 0u, 1u), "reply 0:\n");
    // From here on the client counts as gone. The second setPin is given up before it reaches the
    // cable, so only the first is recorded.
    isGone = true;
    EXPECT_EQ(ask("PelJtag_target_setPin", 0u, 0u),
              "message 256: 'The operation was given up before its end.\n.'\nreply 80000000:\n");
    EXPECT_THAT(cable_.calls, ElementsAre("setPin(0, 1)"));
}

TEST_F(DebugServer, HasTheEngineDoOnlyWhatAClientMayAskFor) {
    openTarget();
    // Times are in microseconds for waits: 60'000'000 is exactly a minute and passes, one more is
    // refused. A lock that would wait for ever isn't refused but shortened, and the cable sees
    // 60000.
    expect({
        {"address in the server", ask("PelJtag_target_sendCommand", "get_comm_proxy_ptr", Bytes{}, 8u, 0u),
         refused("The command get_comm_proxy_ptr works only in the process of the cable.\n")},
        {"more than a minute", ask("PelJtag_target_waitTime", 60'000'001u),
         refused("The server waits at most a minute in one call; ask for several shorter waits.\n")},
        {"the same on a path", ask("PelJtag_tap_navigate", kIdle, 0u, 60'000'001u),
         refused("The server waits at most a minute in one call; ask for several shorter waits.\n")},
        {"a minute", ask("PelJtag_target_waitTime", 60'000'000u), "reply 0:\n"},
        {"for ever", ask("PelJtag_target_lock", 0xFFFFFFFFu), "reply 0: 2\n"},
    });
    EXPECT_THAT(cable_.calls, ElementsAre("waitTime(60000000)", "lockTarget(60000)"));
}

TEST_F(DebugServer, WritesFilesIntoOneFolderOnly) {
    // Keeps the result independent of the environment in which the tests run.
    unsetenv("DOR_PEL_PLUGIN_PATH");
    ServerSettings settings;
    settings.outputFolder = folder_.path();
    start(settings);
    // The session is made by hand instead of with openTarget(), because each case opens the target
    // with an option of its own.
    createSession(client);
    session = client.sessions.at(0);
    const auto open = [&](const char* option) {
        return ask("PelJtag_target_open", "dorvel_svffile", 0u, 1u, option);
    };
    // The name leads out of the folder, and the refusal names the variable that sets another one.
    EXPECT_THAT(open("fname=../out.svf"), HasSubstr("DOR_PEL_SERVER_FOLDER"));
    EXPECT_THAT(open("file=NULL"), HasSubstr("the log of the null cable"));
    EXPECT_THAT(open("FName=out.svf"), StartsWith("reply 0:"));
    // A relative name must end up in the output folder, not in the working directory of the test.
    EXPECT_TRUE(std::filesystem::exists(folder_ / "out.svf"));
    server->clientClosed(client);
}

}  // namespace
