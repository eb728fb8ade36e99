#include "cable/support/host/CPortResources.h"

#include <gmock/gmock.h>

#include "cable/support/host/DriverSetup.h"
#include "tests/support/TestFolder.h"

namespace DorCommNS {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

CPortResources portsOfSampleHost() {
    const platform::TestFolder root;
    root.write("proc/sys/dev/parport/parport0/base-addr", "888\t1912\n");
    root.write("proc/sys/dev/parport/parport1/base-addr", "632\t0\n");
    root.write("sys/class/tty/ttyS9/type", "4\n");
    return CPortResources(root.path());
}

TEST(CPortResources, KnowsTheAddressesOfAPortByItsName) {
    CPortResources ports = portsOfSampleHost();
    const PortResource* const first = ports.getPortResource("lpt1");
    ASSERT_NE(first, nullptr);
    EXPECT_STREQ(first->getPortDisplayName(), "Parallel port parport0 (LPT1)");
    EXPECT_THAT((std::vector{first->getBaseStartAddress(), first->getBaseEndAddress(),
                             first->getEcpStartAddress(), first->getEcpEndAddress()}),
                ElementsAre(0x378, 0x37F, 0x778, 0x77F));
    EXPECT_EQ(ports.getPortResource("LPT2")->getEcpStartAddress(), -1);
    EXPECT_EQ(ports.getPortResource("LPT9"), nullptr);
}

TEST(CPortResources, ListsThePortsOfAKind) {
    const CPortResources ports = portsOfSampleHost();
    const std::pair<const char*, std::string> kCases[] = {
        {"lpt", "LPT1 LPT2 "}, {"COM", "COM10 "}, {"USB2", "usb1 usb2 usb3 usb4 "}, {"LP", ""}};
    for (const auto& [kind, expected] : kCases) {
        std::list<PortResource*> list;
        EXPECT_EQ(ports.getPortResources(kind, list), !expected.empty());
        std::string names;
        for (const PortResource* port : list) names += port->getPortName() + std::string(" ");
        EXPECT_EQ(names, expected);
        CPortResources::deletePortResources(list);
        EXPECT_TRUE(list.empty());
    }
}

TEST(ProgrammingCable, IsKnownByItsNameOrItsVendor) {
    const platform::TestFolder root;
    root.write("sys/bus/usb/devices/1-2/idVendor", "12ab\n");
    for (const auto& [ids, isPresent] :
         {std::pair("0001:0002,12AB:0003", true), std::pair("0001:12ab", false)}) {
        ::setenv("DOR_TAMBOR_ENV_USB2_IDS", ids, 1);
        EXPECT_EQ(isProgCableClassPresent(root.path().c_str()), isPresent);
    }
    ::unsetenv("DOR_TAMBOR_ENV_USB2_IDS");
    root.write("sys/bus/usb/devices/1-2/product", "dorvel vantor usb\n");
    EXPECT_TRUE(isProgCableClassPresent(root.path().c_str()));
}

TEST(Reboot, AsksNoFurtherAfterCancel) {
    static std::vector<std::string> questions;
    setRebootQuestion([](const char* text, const char*) {
        questions.emplace_back(text);
        return false;
    });
    Reboot();
    setRebootQuestion(nullptr);
    EXPECT_THAT(questions, ElementsAre(HasSubstr("needs to be restarted")));
}

}  // namespace
}  // namespace DorCommNS
