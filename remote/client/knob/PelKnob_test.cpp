#include "engine/api/PelKnob.h"

#include "tests/support/remote/ClientTest.h"

namespace {

using PelKnob = ClientTest;

const PEL_CORE_REF kCore = {1, 2, 3};

std::uint8_t* bytes(char* text) { return reinterpret_cast<std::uint8_t*>(text); }
const std::uint8_t* bytes(const char* text) { return reinterpret_cast<const std::uint8_t*>(text); }

const char* const kNames[] = {"led", "lamp"};
const std::uint32_t kIndexes[] = {4, 2};

TEST_F(PelKnob, AsksTheServer) {
    expectCalls({
        CALL(PelKnob_isKnobCore, " 1 2 3", (1u), &kCore, &out.number[0]),
        CALL(PelKnob_initCore, " 1 2 3", (), &kCore),
        CALL(PelKnob_terminateCore, " 1 2 3", (), &kCore),
        CALL(PelKnob_setPortBits, " 1 2 3 'ab' 'cd' 12 '0123456789abcdef0123456789ABCDEF' 'ef' 9", (), &kCore,
             bytes("abc"), bytes("cde"), 12, bytes("0123456789abcdef0123456789ABCDEF"), bytes("ef"), 9),
        CALL(PelKnob_setPortBits, " 1 2 3 '' '' 12 '' '' 9", (), &kCore, nullptr, nullptr, 12, nullptr,
             nullptr, 9),
        CALL(PelKnob_getPortBits, " 1 2 3 2 2 2 12 1 1 1 1 1 3", ("aa", "bb", "cc", "d", "e", "f", "g", "h"),
             &kCore, bytes(out.text[0]), bytes(out.text[1]), bytes(out.text[2]), 12, bytes(out.text[3]),
             bytes(out.text[4]), bytes(out.text[5]), bytes(out.text[6]), bytes(out.text[7]), 3),
        CALL(PelKnob_defineSignal, " 1 2 3 'led.' 2 7", (), &kCore, "led", 2, 7),
        CALL(PelKnob_defineBus, " 1 2 3 'bus.' 2 [4,2]", (), &kCore, "bus", 2, kIndexes, 2),
        CALL(PelKnob_undefineName, " 1 2 3 'bus.' 2", (), &kCore, "bus", 2),
        CALL(PelKnob_getSignalSizes, " 1 2 3 2 'led.' 'lamp.' 2 1", (std::vector{1u, 8u}), &kCore, kNames,
             out.words, 2, 1),
    });
}

TEST_F(PelKnob, AsksForUpTo92Signals) {
    const std::vector<const char*> names(93, "led");
    std::vector<std::uint32_t> sizes(93);
    EXPECT_EQ(PelKnob_getSignalSizes(session, &kCore, names.data(), sizes.data(), 92, 1), 0);
    EXPECT_NE(PelKnob_getSignalSizes(session, &kCore, names.data(), sizes.data(), 93, 1), 0);
    EXPECT_THAT(messages, testing::ElementsAre("0 256 Pel Client: Bad command args."));
}

// Each function with a map, with one entry in it before the call.
TEST_F(PelKnob, SendsAndRefillsMaps) {
    struct Case {
        const char* request;
        std::int32_t (*run)(std::uint32_t, const PEL_CORE_REF*, PEL_CSTR_HASH_MAP*);
        bool isRefilled;
    };
    const Case cases[] = {
        {"PelKnob_getCoreInfo 65536 1 2 3", PelKnob_getCoreInfo, true},
        {"PelKnob_writeValues 65536 1 2 3 'led.1.'", PelKnob_writeValues, false},
        {"PelKnob_readValues 65536 1 2 3 'led.1.'", PelKnob_readValues, true},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.request);
        server.answerWith([&](FakeServer::Exchange& exchange) {
            exchange.reply(
                0, test.isRefilled ? Values{Bytes{{"lamp\0FF\0", 8}, remote::PEL_ARG_HASH_MAP}} : Values{});
        });
        PEL_CSTR_HASH_MAP map = PelContainer_hashmapCStr_new();
        PelContainer_hashmapCStr_setCStr(map, "led", "1");
        EXPECT_EQ(test.run(session, &kCore, &map), 0);
        EXPECT_THAT(server.requests(), testing::ElementsAre(test.request));
        EXPECT_EQ(PelContainer_hashmapCStr_size(map), 1u);
        EXPECT_STREQ(PelContainer_hashmapCStr_getCStr(map, test.isRefilled ? "lamp" : "led"),
                     test.isRefilled ? "FF" : "1");
        PelContainer_hashmapCStr_delete(map);
    }
    EXPECT_EQ(PelKnob_readValues(session, &kCore, nullptr),
              static_cast<std::int32_t>(PELJTAG_INVALID_ARGUMENT));
    EXPECT_EQ(PelKnob_initCore(session, nullptr), static_cast<std::int32_t>(PELJTAG_INVALID_ARGUMENT));
    EXPECT_EQ(messages.size(), 2u);
}

}  // namespace
