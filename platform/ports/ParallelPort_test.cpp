#include "platform/ports/ParallelPort.h"

#include <gtest/gtest.h>

#include "tests/support/TestFolder.h"

namespace platform {
namespace {

using Register = ParallelPort::Register;

// A file stands for the machine's addresses.
TEST(ParallelPort, HasItsRegistersAtTheirAddresses) {
    const TestFolder folder;
    ParallelPort port = ParallelPort::atAddresses(2, 6, false, folder.write("ports", "...S......"));
    const ParallelPort::Turn turn(port);
    port.write(Register::Data, 'D');
    port.write(Register::Control, 'C');
    port.write(Register::EcpFifo, 'F');
    port.write(Register::EcpControl, 'E');
    EXPECT_EQ(port.read(Register::Status), 'S');
    EXPECT_TRUE(turn.isGood());
    EXPECT_EQ(folder.read("ports"), "..DSC.F.E.");
}

TEST(ParallelPort, FailsTheTurnThatAsksForRegistersItLacks) {
    const TestFolder folder;
    ParallelPort port = ParallelPort::atAddresses(2, std::nullopt, false, folder.write("ports", "....."));
    {
        const ParallelPort::Turn turn(port);
        port.write(Register::EcpControl, 'E');
        port.write(Register::Data, 'D');
        EXPECT_FALSE(turn.isGood());
    }
    EXPECT_EQ(folder.read("ports"), ".....");
    EXPECT_TRUE(ParallelPort::Turn(port).isGood());
}

TEST(ParallelPort, IsSharedUnlessOneAsksToBeAlone) {
    const TestFolder folder;
    const std::string ports = folder.write("ports", "");
    const auto open = [&](std::uint16_t base, bool alone) {
        return ParallelPort::atAddresses(base, {}, alone, ports);
    };
    const ParallelPort shared = open(0x378, false), alone = open(0x278, true);
    EXPECT_TRUE(alone.isOpen());
    EXPECT_TRUE(open(0x378, false).isOpen());
    EXPECT_EQ(open(0x378, true).error(), EBUSY);
    EXPECT_EQ(open(0x278, false).error(), EBUSY);
}

}  // namespace
}  // namespace platform
