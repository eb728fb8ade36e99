#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "tests/host/HostBench.h"

// A test on a bench of its own, during which nothing may be printed, and after which the host must have all
// its handles back and no clean-up left.
class HostTest : public testing::Test {
protected:
    using Registers = board::DesignRegisters;
    static constexpr const char* kResource = HostBench::kResource;

    void SetUp() override {
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
    }
    void TearDown() override {
        takeBenchDown();
        EXPECT_EQ(testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr(), "");
    }

    // In place of the one before.
    void setUpBench(const HostBench::Options& options = {}) {
        takeBenchDown();
        bench.emplace(options);
    }

    std::optional<HostBench> bench;

private:
    void takeBenchDown() {
        if (!bench) return;
        EXPECT_EQ(bench->host.liveHandles(), 0u);
        EXPECT_EQ(bench->host.registeredCleanUps(), 0u);
        bench.reset();
    }
};
