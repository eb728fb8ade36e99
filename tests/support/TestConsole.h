#pragma once

#include <gtest/gtest.h>

#include <string>

#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/messages/Port_MsgManInit.h"

// For unit tests: the messages of a program that has started as programs do.
class TestConsole {
public:
    // What it shows on standard output meanwhile.
    static std::string shownBy(auto action) {
        testing::internal::CaptureStdout();
        action();
        return testing::internal::GetCapturedStdout();
    }

private:
    const CitP::FactoryInit factory_;
    const Port_MsgManInit messages_;
};
