#include "engine/api/PelJtag.h"

#include "tests/support/remote/ClientTest.h"

// The functions of the client library that do nothing but ask the server.
namespace {

using PelJtag = ClientTest;

std::uint32_t ignoreProgress(std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t) { return 1; }

const std::uint8_t kBits[] = "abc";
const char* const kOptions[] = {"host=a", "fname=b"};

TEST_F(PelJtag, AsksForVersionAndTargetTypes) {
    expectCalls({
        {"PelJtag_session_getAPIVersion 0 4",
         {0x12100u, "abcd"},
         [](std::uint32_t, Outputs& out) {
             return PelJtag_session_getAPIVersion(&out.number[0], out.text[0], 4);
         }},
        CALL(PelJtag_session_getTargetCount, "", (3u), &out.number[0]),
        CALL(PelJtag_session_getTargetXMLSizeByIndex, " 2", (99u), 2, &out.number[0]),
        CALL(PelJtag_session_getTargetByIndex, " 2 3 4 5", ("xml", "name", "plug1"), 2, out.text[0], 3,
             out.text[1], 4, out.text[2], 5),
        CALL(PelJtag_session_getTargetByIndex, " 2 0 4 0", ("", "name", ""), 2, nullptr, 3, out.text[1], 4,
             nullptr, 5),
    });
}

TEST_F(PelJtag, DrivesTargets) {
    expectCalls({
        CALL(PelJtag_target_close, "", ()),
        CALL(PelJtag_target_isConnected, "", (1u), &out.number[0]),
        CALL(PelJtag_target_lock, " 1000", (2u), 1000, &out.number[0]),
        CALL(PelJtag_target_lock, " 1000", (), 1000, nullptr),
        CALL(PelJtag_target_unlock, "", ()),
        CALL(PelJtag_target_getLockStatus, "", (3u), &out.number[0]),
        CALL(PelJtag_target_cleanLocks, "", ()),
        CALL(PelJtag_target_sendCommand, " 'go.' 'abc' 5 1", ("hello", 9u), "go", kBits, 3, out.text[0],
             &(out.number[0] = 5), ignoreProgress),
        CALL(PelJtag_target_sendCommand, " 'go.' 'text.' 0 0", (""), "go", "text", 0, nullptr, nullptr,
             nullptr),
        CALL(PelJtag_target_setOption, " 'key.' '.'", (), "key", ""),
        CALL(PelJtag_target_getOption, " 'key.' 4", ("valu", 7u), "key", out.text[0], &(out.number[0] = 4)),
        CALL(PelJtag_target_flush, "", ()),
        CALL(PelJtag_target_setPin, " 2 1", (), 2, 1),
        CALL(PelJtag_target_getPin, " 2", (1u), 2, &out.number[0]),
        CALL(PelJtag_target_pulsePin, " 3 100", (), 3, 100),
        CALL(PelJtag_target_waitTime, " 50", (), 50),
        CALL(PelJtag_target_setWaitTimeAndRetries, " 50 3", (), 50, 3),
    });
}

TEST_F(PelJtag, DrivesTheChain) {
    expectCalls({
        CALL(PelJtag_tap_autodetectChain, " 1", (), 1),
        CALL(PelJtag_tap_interrogateChain, " 2", (), 2),
        CALL(PelJtag_tap_getDeviceCount, "", (3u), &out.number[0]),
        CALL(PelJtag_tap_setDeviceCount, " 3", (), 3),
        CALL(PelJtag_tap_getBypassCmd, " 1 6", ("111111"), 1, out.text[0], 6),
        CALL(PelJtag_tap_setBypassCmd, " 1 '11.'", (), 1, "11"),
        CALL(PelJtag_tap_getIRLength, " 1", (10u), 1, &out.number[0]),
        CALL(PelJtag_tap_setIRLength, " 1 10", (), 1, 10),
        CALL(PelJtag_tap_getDeviceIdcode, " 1 5", ("01010"), 1, out.text[0], 5),
        CALL(PelJtag_tap_setDeviceIdcode, " 1 '01.'", (), 1, "01"),
        CALL(PelJtag_tap_navigate, " 4 5 6", (), 4, 5, 6),
        CALL(PelJtag_tap_shiftChainIR, " 3 1 1 17 'abc' '###' 'bc.' 'c..'", ("tdo"), 3, 1, ignoreProgress, 17,
             kBits, reinterpret_cast<std::uint8_t*>(out.text[0]), kBits + 1,
             reinterpret_cast<const std::uint8_t*>("c\0")),
        CALL(PelJtag_tap_shiftChainDR, " 2 1 0 24 'abc' '' '' ''", (""), 2, 1, nullptr, 24, kBits, nullptr,
             nullptr, nullptr),
        CALL(PelJtag_tap_shiftDeviceIR, " 300 1 4 0 9 '' '##' '' ''", ("ab"), 300, 1, 4, nullptr, 9, nullptr,
             reinterpret_cast<std::uint8_t*>(out.text[0]), nullptr, nullptr),
        CALL(PelJtag_tap_shiftDeviceDR, " 0 2 1 0 0 '' '' '' ''", (""), 0, 2, 1, nullptr, 0, kBits, nullptr,
             nullptr, nullptr),
        CALL(PelJtag_tap_shiftDeviceDR, " 0 3 1 0 9 '##' '##' '' ''", ("ab"), 0, 3, 1, nullptr, 9,
             reinterpret_cast<std::uint8_t*>(out.text[0]), reinterpret_cast<std::uint8_t*>(out.text[0]),
             nullptr, kBits),
    });
}

TEST_F(PelJtag, DrivesVectorFilesAndTheDeviceDatabase) {
    expectCalls({
        CALL(PelJtag_file_isFileOutput, "", (1u), &out.number[0]),
        CALL(PelJtag_file_writeComment, " 'text.'", (), "text"),
        CALL(PelJtag_file_writeHeader, " 'text.'", (), "text"),
        CALL(PelJtag_file_scanEndState, " 1 4294967295", (), 1, -1),
        CALL(PelJtag_file_startOperation, " 3", (), 3),
        CALL(PelJtag_db_addDeviceData, " 'list.' 'ab'", (), "list", "abc", 2),
        CALL(PelJtag_db_lookupDevice, " '01.' 4 2", ("name", 6u, "11"), "01", out.text[0], 4, &out.number[0],
             out.text[1], 2),
        CALL(PelJtag_db_getDeviceNameForIdcode, " '01.' 4", ("name"), "01", out.text[0], 4),
        CALL(PelJtag_db_getIRLengthForIdcode, " '01.'", (6u), "01", &out.number[0]),
        CALL(PelJtag_db_getBypassForIdcode, " '01.' 2", ("11"), "01", out.text[0], 2),
        CALL(PelJtag_db_parseBSDL, " 'a.bsd.' 'entity' 4 3 2", ("name", 6u, "01X", "11"), "a.bsd", "entity",
             6, out.text[0], 4, &out.number[0], out.text[1], 3, out.text[2], 2),
    });
}

}  // namespace
