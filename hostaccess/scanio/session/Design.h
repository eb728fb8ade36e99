#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "hostaccess/scanio/session/UserChain.h"

namespace hostaccess {

// The byte addresses of the registers through which a design is run.
struct ControlAddresses {
    std::uint32_t reset;
    std::uint32_t control;

    bool operator==(const ControlAddresses&) const = default;
};

// What the control register shows.
struct DesignState {
    bool isRunning = false;
    bool isDone = false;
    std::int32_t error = 0;  // the code for what the design complains of
};
DesignState stateOf(std::uint32_t controlValue);

using Signature = std::span<const std::uint32_t, 4>;

// The design behind a user scan chain. Each scan carries one word of 45 bits:
//
//     bits      in a request                  in a reply
//     0 to 31   the data to write             the data that were read
//     32, 33    1 write, 2 read, 0 nothing    the operation once it is done, 3 for an error
//     34 to 44  the byte address / 4
//
// A request is followed by words of zeros until the reply acknowledges it.
class Design {
public:
    explicit Design(UserChain& chain) : chain_(chain) {}

    std::uint32_t read(std::uint32_t address);
    void write(std::uint32_t address, std::uint32_t value);
    // Word after word from or to the same register; at least one.
    void readBlock(std::uint32_t address, std::span<std::uint32_t> values);
    void writeBlock(std::uint32_t address, std::span<const std::uint32_t> values);

    // False also when no design answers.
    bool hasSignature(std::uint32_t address, Signature signature);

    // The functions below fail with HVSCANIO_NOT_POSSIBLE until these are known.
    void setControlAddresses(ControlAddresses addresses) { addresses_ = addresses; }
    std::optional<ControlAddresses> controlAddresses() const { return addresses_; }

    void stop();
    void start();
    void reset();
    DesignState state();
    void download(std::span<const std::uint8_t> data);

private:
    enum class Operation : std::uint8_t { Write = 1, Read = 2 };

    std::uint32_t transact(Operation operation, std::uint32_t address, std::uint32_t data);
    const ControlAddresses& addresses() const;

    UserChain& chain_;
    std::optional<ControlAddresses> addresses_;
};

}  // namespace hostaccess
