#include "engine/jtag/TargetCall.h"

#include <gmock/gmock.h>

#include <functional>
#include <stdexcept>

#include "engine/util/Pel_Exception.h"
#include "tests/support/recorder/EngineTest.h"

namespace {

using PelRT::TargetCall;

class TargetCalls : public EngineTest {};

TEST_F(TargetCalls, TellTheSessionWhatEndedThem) {
    const std::uint32_t session = createSession();
    const struct {
        std::function<void(TargetCall&)> body;
        std::vector<SessionMessage> messages;
    } cases[] = {
        {[](TargetCall& call) { call.require(true, "?"); }, {}},
        {[](TargetCall& call) { call.require(false, "no data"); }, {{session, PEL_MSG_ERROR, "no data"}}},
        {[](TargetCall&) { throw std::runtime_error("too long"); }, {{session, PEL_MSG_ERROR, "too long"}}},
        {[](TargetCall&) { throw PelRT::Pel_AbortException(); },
         {{session, PEL_MSG_DEBUG, "Pel abort command"}}},
        {[](TargetCall&) { throw 1; }, {{session, PEL_MSG_ERROR, "Pel internal error."}}},
    };
    for (const auto& test : cases) {
        messages.clear();
        const std::int32_t status = PelRT::targetCall(session, test.body);
        EXPECT_EQ(static_cast<std::uint32_t>(status), test.messages.empty() ? 0u : PELJTAG_FAILURE);
        EXPECT_EQ(messages, test.messages);
    }
}

}  // namespace
