#include "platform/ports/SerialPort.h"

#include <gtest/gtest.h>
#include <sys/ioctl.h>

#include <cerrno>
#include <cstdlib>
#include <numeric>
#include <thread>
#include <vector>

namespace platform {
namespace {

using namespace std::chrono_literals;
using Bytes = std::vector<std::uint8_t>;

class SerialPortOnATerminal : public testing::Test {
protected:
    SerialPortOnATerminal() { ::unlockpt(device.number()); }
    std::string path() const { return ::ptsname(device.number()); }

    Descriptor device{::posix_openpt(O_RDWR | O_NOCTTY)};
};

TEST_F(SerialPortOnATerminal, CarriesEveryByteAndMoreThanOneWriteTakes) {
    SerialPort port(path());
    Bytes sent(200'000), echo(256);
    std::iota(sent.begin(), sent.end(), std::uint8_t{0});
    Bytes arrived(sent.size());
    std::thread far([&] {
        for (std::size_t done = 0; done < arrived.size();) {
            const std::int64_t read = readSome(device.number(), &arrived[done], arrived.size() - done);
            if (read <= 0) return;
            done += static_cast<std::size_t>(read);
        }
        for (std::size_t i = 0; i < echo.size(); ++i) writeAll(device.number(), &arrived[i], 1);
    });
    EXPECT_TRUE(port.write(sent, 60s));
    EXPECT_TRUE(port.read(echo, 60s));
    far.join();
    EXPECT_EQ(arrived, sent);
    EXPECT_TRUE(std::equal(echo.begin(), echo.end(), sent.begin()));
}

TEST_F(SerialPortOnATerminal, FailsWhenTheDeviceIsSilentOrGone) {
    SerialPort port(path());
    Bytes two(2);
    writeAll(device.number(), "1", 1);
    EXPECT_FALSE(port.read(two, 20ms));
    EXPECT_EQ(errno, ETIMEDOUT);
    device = Descriptor();
    EXPECT_FALSE(port.read(two, 60s));
    EXPECT_NE(errno, ETIMEDOUT);
}

TEST_F(SerialPortOnATerminal, IsExclusiveOnlyWhileItIsOpen) {
    const Descriptor witness(::open(path().c_str(), O_RDWR | O_NOCTTY));
    const auto isExclusive = [&] {
        int mark = -1;
        ::ioctl(witness.number(), TIOCGEXCL, &mark);
        return mark;
    };
    {
        const SerialPort port(path());
        EXPECT_EQ(isExclusive(), 1);
    }
    EXPECT_EQ(isExclusive(), 0);
    EXPECT_FALSE(SerialPort("/dev/null").isOpen());
}

}  // namespace
}  // namespace platform
