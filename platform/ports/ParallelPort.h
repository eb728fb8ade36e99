#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/files/Descriptor.h"

namespace platform {

// The registers of a PC's parallel port (IEEE 1284). Any number of programs may have a port open, unless one
// asks to be alone.
class ParallelPort {
public:
    enum class Register { Data, Status, Control, EcpFifo, EcpControl };

    ParallelPort() = default;
    // Through the kernel's driver, which users may be allowed, but which keeps the ECP registers to itself.
    static ParallelPort throughDriver(int number, bool alone);
    // Past the driver, which takes the superuser's rights.
    static ParallelPort atAddresses(std::uint16_t base, std::optional<std::uint16_t> ecp, bool alone,
                                    const std::string& allPorts = "/dev/port");

    bool isOpen() const { return static_cast<bool>(file_); }
    bool hasEcpRegisters() const { return ecp_.has_value(); }
    // The file through which the port is reached.
    const std::string& device() const { return device_; }
    // Why it isn't open, EBUSY when another program has it; later the first failure of the last turn.
    int error() const { return error_; }

    // Registers are used in turns. Another program's turn waits for this one to end; turns within a turn
    // count as one with it.
    class Turn {
    public:
        explicit Turn(ParallelPort& port);
        ~Turn();
        Turn(const Turn&) = delete;
        Turn& operator=(const Turn&) = delete;

        // Whether all of its reads and writes have happened so far. After a failure none does.
        bool isGood() const { return port_.error_ == 0; }

    private:
        ParallelPort& port_;
    };

    // All ones on failure, as where there is no port.
    std::uint8_t read(Register which);
    void write(Register which, std::uint8_t value);

private:
    void open(const std::string& device, std::uint16_t first, bool alone);
    bool reaches(Register which);
    std::uint32_t addressOf(Register which) const;
    void check(bool succeeded);

    Descriptor file_;
    std::string device_;
    std::optional<std::uint16_t> base_, ecp_;  // none through the driver
    int turns_ = 0;
    bool isClaimed_ = false;
    int error_ = 0;
};

}  // namespace platform
