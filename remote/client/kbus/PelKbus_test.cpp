#include "engine/api/PelKbus.h"

#include "tests/support/remote/ClientTest.h"

namespace {

using PelKbus = ClientTest;

const PEL_SLAVE_REF kSlave = {1, 2, 3};
const std::uint32_t kWords[] = {7, 8};

TEST_F(PelKbus, AsksTheServer) {
    expectCalls({
        CALL(PelKbus_getSlaveCount, " 1 2", (6u), 1, 2, &out.number[0]),
        CALL(PelKbus_getSlaveHandles, " 1 2 3", (std::vector{0u, 1u, 2u}), 1, 2, out.words, 3),
        CALL(PelKbus_getBusErrorStatus, " 1 2 2", (std::vector{5u, 1u}), 1, 2, out.words, 2),
        CALL(PelKbus_broadcastSingleWrite, " 1 2 4 5 1", (3u), 1, 2, 4, 5, &out.number[0]),
        CALL(PelKbus_singleSlaveRead, " 1 2 3 4 1", (9u, 5u), &kSlave, 4, &out.number[0], &out.number[1]),
        CALL(PelKbus_singleSlaveRead, " 1 2 3 4 0", (9u, 0u), &kSlave, 4, &out.number[0], nullptr),
        CALL(PelKbus_singleSlaveWrite, " 1 2 3 4 5 1", (5u), &kSlave, 4, 5, &out.number[0]),
        CALL(PelKbus_singleSlaveReadModifyWrite, " 1 2 3 4 5 6 1", (5u), &kSlave, 4, 5, 6, &out.number[0]),
        CALL(PelKbus_singleSlaveWriteAndInspect, " 1 2 3 4 5 1", (9u, 5u), &kSlave, 4, 5, &out.number[0],
             &out.number[1]),
        CALL(PelKbus_burstSlaveRead, " 1 2 3 4 0 2 1", (std::vector{7u, 8u}, 5u), &kSlave, 4, 0, out.words, 2,
             &out.number[0]),
        CALL(PelKbus_burstSlaveWrite, " 1 2 3 4 0 [7,8] 1", (5u), &kSlave, 4, 0, kWords, 2, &out.number[0]),
        CALL(PelKbus_read, " 1 2 3 4 2 9", (std::string("ABCD1234", 9)), &kSlave, 4, 2, out.text[0]),
        CALL(PelKbus_write, " 1 2 3 4 1 'ABCD.'", (), &kSlave, 4, 1, "ABCD"),
        // The text is sent as it is, for the engine to refuse.
        CALL(PelKbus_write, " 1 2 3 4 1073741824 'AB.'", (), &kSlave, 4, 0x40000000, "AB"),
    });
}

TEST_F(PelKbus, SendsAMapForAListOfChoices) {
    server.answerWith([](FakeServer::Exchange& exchange) {
        exchange.reply(0, {Bytes{{"On\0Off\0", 7}, remote::PEL_ARG_VECTOR}});
    });
    PEL_CSTR_HASH_MAP map = PelContainer_hashmapCStr_new();
    PEL_CSTR_VECTOR choices = PelContainer_vectorCStr_new();
    PelContainer_hashmapCStr_setCStr(map, "mode", "");
    PelContainer_vectorCStr_appendCStr(choices, "left over");
    EXPECT_EQ(PelKbus_getParameterChoices(session, &kSlave, &map, &choices), 0);
    EXPECT_EQ(PelContainer_vectorCStr_size(choices), 2u);
    EXPECT_STREQ(PelContainer_vectorCStr_getCStr(choices, 1), "Off");

    constexpr auto kInvalid = static_cast<std::int32_t>(PELJTAG_INVALID_ARGUMENT);
    EXPECT_EQ(PelKbus_getParameterChoices(session, &kSlave, &map, nullptr), kInvalid);
    EXPECT_EQ(PelKbus_getParameterChoices(session, nullptr, &map, &choices), kInvalid);
    EXPECT_EQ(PelKbus_read(session, &kSlave, 0, 1, nullptr), kInvalid);
    EXPECT_THAT(server.requests(), testing::ElementsAre("PelKbus_getParameterChoices 65536 1 2 3 'mode..'"));
    PelContainer_vectorCStr_delete(choices);
    PelContainer_hashmapCStr_delete(map);
}

}  // namespace
