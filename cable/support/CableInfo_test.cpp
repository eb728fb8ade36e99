#include "cable/support/CableInfo.h"

#include <gmock/gmock.h>

#include <sstream>

#include "tests/support/TestMessages.h"

namespace DorCommNS {
namespace {

using testing::HasSubstr;

TEST(CableInfo, NamesItsPortAsUsersDo) {
    const struct {
        const char* port;
        int number;
        unsigned flags;
        int type;
        const char* shown;
    } kCases[] = {
        {"USB2", 0, 0, 7, "USB21"},      {"usb2", 15, 4, 8, "USB216"},   {"usb2", 0, 12, 9, "USB21"},
        {"USB", 1, 0, 1, "USB2"},        {"LPT", 1, 0, 3, "LPT2"},       {"LPT", -1, 0, 3, "LPT"},
        {"COM", 2, 0, 2, "COM3"},        {"null", 0, 0, 4, "NULL"},      {"a.svf", -1, 0, 5, "SVF"},
        {"a.dsvf", -1, 0, 5, "SVF"},     {"a.STAPL", -1, 0, 6, "STAPL"}, {"a.txt", 0, 0, 0, "NULL"},
        {"/a.svf/tty", 0, 0, 0, "NULL"}, {nullptr, 0, 0, 0, "NULL"},     {"svf", 0, 0, 0, "NULL"},
    };
    CableInfo info;
    for (const auto& [port, number, flags, type, shown] : kCases) {
        info.setPortName(port);
        info.setPortNumber(number);
        info.setFlags(flags);
        EXPECT_EQ(info.getCableType(), type) << orEmpty(port);
        EXPECT_STREQ(info.getDisplayPortName(), shown);
    }
}

TEST(CableInfo, TakesPortNamesApart) {
    const struct {
        const char *name, *generic;
        int number;
    } kCases[] = {
        {"com3", "COM", 2},       {"USB212", "USB2", 11},  {"USB1", "USB", 0},
        {"/dev/ttyS1", "COM", 0}, {"/dev/ttyb", "COM", 1}, {"/dev/parport2", "LPT", 2},
        {"LPT1", "LPT", 0},       {"SVF", "SVF", -1},      {"STAPL file", "STAPL", -1},
    };
    const Port::TestMessages messages;
    for (const auto& [name, generic, number] : kCases) {
        EXPECT_STREQ(CableInfo::getPortGenericName(name), generic);
        EXPECT_EQ(CableInfo::getPortNumber(name), number) << name;
    }
    EXPECT_EQ(messages.text(), "");
    EXPECT_EQ(CableInfo::getPortGenericName("%s"), nullptr);
    EXPECT_THAT(messages.text(), HasSubstr("Invalid Display Port Name %s.\n"));
}

TEST(CableInfo, KnowsSpeedsByBothTheirTexts) {
    const Port::TestMessages messages;
    EXPECT_EQ(CableInfo::getSpeedNumber("1.25 mhz"), 1'250'000);
    EXPECT_EQ(CableInfo::getSpeedNumber("1250000"), 1'250'000);
    EXPECT_STREQ(CableInfo::getDisplaySpeedString(750'000), "750 KHz");
    EXPECT_EQ(CableInfo::getSpeedNumber("7 MHz"), -1);
    EXPECT_EQ(CableInfo::getSpeedString(7), nullptr);
    EXPECT_THAT(messages.text(),
                AllOf(HasSubstr("Invalid input speed string 7 MHz."), HasSubstr("Invalid speed 7.")));
}

TEST(CableInfo, GoesThroughAStreamWithBlanksAndEmptyTexts) {
    CableInfo sent;
    sent.setPortSpeed(6'000'000);
    sent.setCableName("Vantor USB II");
    sent.setCableName(sent.getCableName());
    std::stringstream stream;
    sent.writeStream(stream);
    EXPECT_EQ(stream.str(), "0\n\n-1\n6000000\n13\nVantor USB II\n");

    CableInfo received = sent;
    EXPECT_EQ(received.getESN(), nullptr);
    received.setCableName("other");
    received.readStream(stream);
    EXPECT_TRUE(stream.good());
    EXPECT_STREQ(received.getCableNameWithoutSpace(), "VantorUSBII");

    for (const char* const damaged : {"-1\n\n", "2000000000\nx\n", "5\nabc\n", "1\nab\n"}) {
        std::istringstream in(damaged);
        NetString().readStream(in);
        EXPECT_TRUE(in.fail()) << damaged;
    }
}

TEST(CableInfo, DumpsWhatItHas) {
    CableInfo info;
    info.setCableName("Vantor USB");
    const Port::TestMessages messages;
    info.dump();
    EXPECT_THAT(messages.text(), AllOf(HasSubstr("Cable Name w/o space: VantorUSB\nDisplay Port Speed: 0\n"),
                                       Not(HasSubstr("Port Name"))));
}

}  // namespace
}  // namespace DorCommNS
