#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "hostaccess/common/CleanUps.h"
#include "hostaccess/common/Resource.h"
#include "hostaccess/common/Shared.h"
#include "hostaccess/common/Status.h"

namespace hostaccess {
namespace {

TEST(StatusRecord, KeepsTheFirstErrorOrElseTheFirstWarning) {
    constexpr struct {
        std::int32_t held, offered, kept;
    } kCases[] = {{0, -1, -1},  {0, 1, 1},   {1, -1, -1}, {1, 2, 1},
                  {-1, -2, -1}, {-1, 1, -1}, {1, 0, 1},   {0, 0, 0}};
    for (const auto& [held, offered, kept] : kCases) {
        HvScanioStatus status = {sizeof status, held, "earlier", "place", -1, {7, 8}};
        record(status, offered);
        const bool isTaken = kept != held;
        EXPECT_EQ(status.code, kept) << held << ' ' << offered;
        EXPECT_STREQ(status.component, isTaken ? "HvScanio" : "earlier");
        EXPECT_THAT(status.source, testing::EndsWith(isTaken ? "_test.cpp" : "place"));
        EXPECT_EQ(status.line > 0, isTaken);
        EXPECT_EQ(status.extension[0], isTaken ? 0u : 7u);
        EXPECT_EQ(status.extension[1], 8u);
    }
}

TEST(StatusRecord, GetsOnlyItsCodeWhenItIsShort) {
    HvScanioStatus status;
    std::memset(&status, 'x', sizeof status);
    status.size = sizeof status - 1;
    status.code = 0;
    record(status, -5);
    EXPECT_EQ(status.code, -5);
    EXPECT_EQ(std::count(reinterpret_cast<char*>(&status), reinterpret_cast<char*>(&status + 1), 'x'), 156);
}

TEST(Resource, IsThreeNumbersOf32Bits) {
    EXPECT_EQ(parseResource("4c2e321:10:3C2"), (Resource{0x4C2E321, 10, 0x3C2}));
    EXPECT_EQ(parseResource(" 0xffffffff:1:3c2 and more"), (Resource{0xFFFFFFFF, 1, 0x3C2}));
    for (const char* text :
         {"", "4c2e321", "4c2e321:1", "4c2e321:1:", "4c2e321:x:3c2", "4c2e321;1;3c2", "104c2e321:1:3c2",
          "1:4294967296:1", "1:1:1000003c2", static_cast<const char*>(nullptr)}) {
        EXPECT_EQ(codeOf([&] { parseResource(text); }), -310607) << (text ? text : "null");
    }
}

TEST(SharedValueDeathTest, IsClearedAtTheEndUnlessACallIsUnderWay) {
    struct Telling {
        void clear() { std::fputs("cleared", stderr); }
    };
    const auto end = [](bool isInCall) {
        static Shared<Telling> shared;
        ::alarm(30);
        if (isInCall) shared.use([](Telling&) { std::exit(0); });
        std::exit(0);
    };
    EXPECT_EXIT(end(false), testing::ExitedWithCode(0), "cleared");
    EXPECT_EXIT(end(true), testing::ExitedWithCode(0), testing::Not(testing::HasSubstr("cleared")));
}

// This program is no host.
TEST(HostFunctions, ThatAreMissingFailTheCall) {
    CleanUps cleanUps([](std::uint32_t) { return 0; });
    EXPECT_EQ(codeOf([&] { cleanUps.add(1); }), -310611);
}

}  // namespace
}  // namespace hostaccess
