#include "engine/api/PelKnob.h"

#include <gmock/gmock.h>

#include <functional>

#include "tests/support/recorder/EngineTest.h"

namespace {

using PelKnob = EngineTest;
using ::testing::ElementsAre;

TEST_F(PelKnob, LeavesAChainAloneThatSomebodyElseHolds) {
    static constexpr PEL_CORE_REF kCore{0, 1, 1};
    static std::uint32_t word;
    static PELKNOB_CORE_INFO info;
    static PEL_CSTR_HASH_MAP map;
    map = PelContainer_hashmapCStr_new();
    const std::function<std::int32_t(std::uint32_t)> calls[] = {
        [](auto session) { return PelKnob_isKnobCore(session, &kCore, &word); },
        [](auto session) { return PelKnob_initCore(session, &kCore); },
        [](auto session) { return PelKnob_getInfo(session, &kCore, &info); },
        [](auto session) { return PelKnob_getCoreInfo(session, &kCore, &map); },
        [](auto session) { return PelKnob_readValues(session, &kCore, &map); },
    };
    const std::uint32_t session = createSession();
    ASSERT_EQ(openTarget(session), 0u);
    cable_.statuses["lockTarget"] = PELJTAG_FAILURE;
    for (const auto& call : calls) {
        cable_.calls.clear();
        EXPECT_TRUE(PELJTAG_FAILED(static_cast<std::uint32_t>(call(session))));
        EXPECT_THAT(cable_.calls, ElementsAre("lockTarget(60000)"));
    }
    PelContainer_hashmapCStr_delete(map);
}

}  // namespace
