#include "engine/core/Pel_CoreList.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "engine/api/PelJtag.h"
#include "tests/support/recorder/EngineTest.h"

namespace {

using namespace PelRT;
using ::testing::ElementsAre;

std::atomic<int> alive;

struct Core : Pel_Core {
    explicit Core(const PEL_CORE_REF& ref) : Pel_Core(ref, {}, nullptr, 0) { ++alive; }
    ~Core() override { --alive; }
    bool initFromStatusWord(std::uint32_t) override { return true; }
};
struct Slave : Core {
    using Core::Core;
    bool isPelKbusSlave() const override { return true; }
};

template <class Kind>
Pel_Core* add(std::uint32_t session, const PEL_CORE_REF& ref) {
    auto core = std::make_unique<Kind>(ref);
    Pel_Core* const added = core.get();
    Pel_CoreList::addCore(session, std::move(core));
    return added;
}

using CoreList = EngineTest;

constexpr PEL_CORE_REF kCore{2, 1, 5};

TEST_F(CoreList, KeepsTheCoresOfEachSessionUntilItEnds) {
    const std::uint32_t first = createSession(), second = createSession();
    Pel_Core* const ofFirst = add<Core>(first, kCore);
    Pel_Core* const ofSecond = add<Core>(second, kCore);
    add<Core>(second, {2, 1, 6});
    EXPECT_EQ(Pel_CoreList::getCore(first, kCore), ofFirst);
    EXPECT_EQ(Pel_CoreList::getCore(second, kCore), ofSecond);
    // Another handle of the same session.
    EXPECT_EQ(PelJtag_session_destroy(second | 1), PELJTAG_SUCCESS);
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(Pel_CoreList::getCore(first, kCore), ofFirst);
    EXPECT_EQ(Pel_CoreList::getCore(second, kCore), nullptr);
    Pel_CoreList::removeCore(first, kCore);
    EXPECT_EQ(Pel_CoreList::getCore(first, kCore), nullptr);
    Pel_CoreList::removeCore(first, kCore);
    add<Core>(first, kCore);
    add<Core>(first, kCore);
    EXPECT_EQ(alive, 1) << "one takes the place of the other";
    EXPECT_EQ(PelJtag_session_destroy(first), PELJTAG_SUCCESS);
    EXPECT_EQ(alive, 0);
}

TEST_F(CoreList, KeepsSlavesApartFromCores) {
    const std::uint32_t session = createSession();
    Pel_Core* const core = add<Core>(session, kCore);
    Pel_Core* const last = add<Slave>(session, {2, 1, 0xFFFFFFFF});
    Pel_Core* const slave = add<Slave>(session, kCore);
    add<Slave>(session, {2, 2, 0});
    add<Slave>(session, {3, 1, 0});
    EXPECT_EQ(Pel_CoreList::getCore(session, kCore), core);
    EXPECT_EQ(Pel_CoreList::getSlave(session, {2, 1, 5}), slave);
    EXPECT_THAT(Pel_CoreList::getSlaves(session, 2, 1), ElementsAre(slave, last));
    Pel_CoreList::removeSlave(session, {2, 1, 5});
    EXPECT_EQ(Pel_CoreList::getCore(session, kCore), core);
    EXPECT_THAT(Pel_CoreList::getSlaves(session, 2, 1), ElementsAre(last));
    EXPECT_EQ(PelJtag_session_destroy(session), PELJTAG_SUCCESS);
    EXPECT_EQ(alive, 0);
}

TEST_F(CoreList, ServesSessionsOnManyThreads) {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([] {
            for (int round = 0; round < 50; ++round) {
                std::uint32_t session = 0;
                ASSERT_EQ(PelJtag_session_create(nullptr, 0, nullptr, &session), PELJTAG_SUCCESS);
                Pel_Core* const core = add<Core>(session, kCore);
                add<Slave>(session, kCore);
                EXPECT_EQ(Pel_CoreList::getCore(session, kCore), core);
                EXPECT_EQ(Pel_CoreList::getSlaves(session, 2, 1).size(), 1u);
                Pel_CoreList::removeCore(session, kCore);
                EXPECT_EQ(PelJtag_session_destroy(session), PELJTAG_SUCCESS);
            }
        });
    }
    threads.clear();
    EXPECT_EQ(alive, 0);
}

}  // namespace
