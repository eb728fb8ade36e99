#include "platform/ports/HostPorts.h"

#include <gmock/gmock.h>

#include "tests/support/TestFolder.h"

namespace platform {
namespace {

using ::testing::ElementsAre;
using ::testing::FieldsAre;

TEST(HostPorts, AreWhatTheKernelLists) {
    const TestFolder root;
    root.write("proc/sys/dev/parport/parport0/base-addr", "888\t1912\n");
    root.write("proc/sys/dev/parport/parport2/base-addr", "632\t0\n");
    root.write("sys/class/tty/ttyS0/type", "0\n");
    root.write("sys/class/tty/ttyS9/type", "4\n");
    root.write("sys/class/tty/ttyS9/port", "0x3F8\n");
    root.write("sys/bus/usb/devices/1-2/idVendor", "12ab\n");
    root.write("sys/bus/usb/devices/1-2/product", "Some Mouse\n");
    root.write("sys/bus/usb/devices/1-2:1.0/bInterfaceClass", "03\n");

    EXPECT_THAT(parallelPortsOfHost(root.path()), ElementsAre(FieldsAre(0, "parport0", 0x378, 0x778),
                                                              FieldsAre(2, "parport2", 0x278, std::nullopt)));
    EXPECT_THAT(serialPortsOfHost(root.path()), ElementsAre(FieldsAre(9, "ttyS9", 0x3F8, std::nullopt)));
    EXPECT_THAT(usbDevicesOfHost(root.path()), ElementsAre(FieldsAre("12ab", "Some Mouse")));
}

}  // namespace
}  // namespace platform
