#include "engine/core/Pel_Signal.h"

#include <gtest/gtest.h>

namespace {

using namespace PelRT;

TEST(Signals, FindTheirTextsInLowerCaseOnly) {
    Pel_Signal signal(Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_OUTPUT, 0, 3, "led");
    signal.setProperty("Format", "x");
    signal.setProperty("FORMAT", "y");
    const Pel_Signal copy = signal;
    EXPECT_EQ(copy.getProperty("format"), "y");
    EXPECT_EQ(copy.getProperty("Format"), "null");
}

}  // namespace
