/*
 * Checks the parser from outside, by the fields it fills and by the exact messages it throws.
 * describe() serves to compare whole device lists as text.
 */
#include "tests/board/CommandLine.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <stdexcept>

namespace board {
namespace {

TEST(BoardCommandLine, TakesOptionsInAnyOrder) {
    const CommandLine line =
        parse({"--device=t600", "--fault=tdo-low", "--port=0", "--device=plain", "--moves"});
    EXPECT_EQ(describe(line.devices), "2 devices (t600, plain)");
    EXPECT_EQ(line.port, 0);
    // tdo-low stores the level false, which is a fault that was chosen and not an unset field.
    EXPECT_EQ(line.cable.faults.stuckTdo, false);
    EXPECT_TRUE(line.tellsSteps && line.tellsMoves);
    EXPECT_EQ(describe(parse({}).devices), "1 device (4tlx25)");
    EXPECT_TRUE(parse({"-h"}).wantsHelp && parse({"--help"}).wantsHelp);
}

TEST(BoardCommandLine, NamesEveryDeviceOfALongChain) {
    // The names alone take 100 * 4 + 99 * 2 = 598 characters, so a short fixed buffer would lose
    // the end that is checked here.
    EXPECT_THAT(describe(std::vector(100, *findDeviceType("t600"))), testing::EndsWith(", t600, t600)"));
}

TEST(BoardCommandLine, SaysWhichWordIsWrong) {
    // Each word fails alone, and the message must match in full. 16777216 is the vector limit, 16
    // << 20.
    constexpr const char* kCases[][2] = {
        {"--device=t601", "there is no device \"t601\"; --help lists them"},
        {"--fault=all", "there is no fault \"all\"; --help lists them"},
        {"--port", "--port needs a value: --port=N"},
        {"--port=65536", "--port takes a number up to 65535, not \"65536\""},
        {"--vector=1k", "--vector takes a number up to 16777216, not \"1k\""},
        {"--steps=1", "--steps takes no value"},
        {"--cable=wet", "there is no cable \"wet\"; --help lists them"},
        {"--cable=usb,packets=x", "there is no cable option \"packets=x\"; --help lists them"},
        {"--", "-- needs a program behind it"},
        {"t600", "unknown option \"t600\"; --help lists them"},
    };
    for (const auto& [word, message] : kCases) {
        EXPECT_THAT([&] { parse({word}); }, testing::ThrowsMessage<std::runtime_error>(message));
    }
}

}  // namespace
}  // namespace board
