#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/process/Fork.h"

namespace platform {

// The registers of a PC's parallel port (IEEE 1284). Any number of programs may have a port open, unless one
// asks to be alone.
class ParallelPort {
public:
    enum class Register { Data, Status, Control, EcpFifo, EcpControl };

    ParallelPort() = default;
    // Opens a port through the kernel's driver, /dev/parport and the number. Users may be allowed to do that,
    // but the driver keeps the ECP registers to itself. With `alone` set no other program may have the port
    // open at the same time.
    static ParallelPort throughDriver(int number, bool alone);
    // Opens a port past the driver, which takes the superuser's rights. `base` is the address of its first
    // register, `ecp` that of its ECP registers, if it has any, and `allPorts` the file through which the
    // system lets programs reach addresses.
    static ParallelPort atAddresses(std::uint16_t base, std::optional<std::uint16_t> ecp, bool alone,
                                    const std::string& allPorts = "/dev/port");

    bool isOpen() const { return static_cast<bool>(file_); }
    bool hasEcpRegisters() const { return ecp_.has_value(); }
    // The file through which the port is reached.
    const std::string& device() const { return device_; }
    // The system's error number that tells why the port isn't open, EBUSY when another program has it; later
    // that of the first failure in the last turn, or 0.
    int error() const { return error_; }

    // Registers are used while a Turn exists. Another program's turn waits for it to end; a turn within a
    // turn counts as one with it.
    class Turn {
    public:
        explicit Turn(ParallelPort& port);
        ~Turn();
        Turn(const Turn&) = delete;
        Turn& operator=(const Turn&) = delete;

        // Whether all reads and writes of this turn have happened so far. After a failure none does.
        bool isGood() const { return port_.error_ == 0; }

    private:
        ParallelPort& port_;
    };

    // The answer is 255 on failure, as where there is no port.
    std::uint8_t read(Register which);
    void write(Register which, std::uint8_t value);

private:
    void open(const std::string& device, std::uint16_t first, bool alone);
    bool reaches(Register which);
    std::uint32_t addressOf(Register which) const;
    void check(bool succeeded);

    UnsharedDescriptor file_;
    std::string device_;
    std::optional<std::uint16_t> base_, ecp_;  // none through the driver
    int turns_ = 0;
    bool isClaimed_ = false;
    int error_ = 0;
};

}  // namespace platform
