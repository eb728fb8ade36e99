/*
 * Turns register accesses into 45-bit words on a user scan chain and builds run control on top of
 * them. Every access goes through transact, which sends one request and polls for its
 * acknowledgement. Stop, start, reset and the state need the control addresses to be set first.
 * Failures leave as exceptions with a code, and only a time-out is sometimes taken for a device
 * without a design.
 */
#include "hostaccess/scanio/session/Design.h"

#include <algorithm>
#include <array>

#include "hostaccess/common/Patience.h"
#include "hostaccess/common/Status.h"

namespace hostaccess {
namespace {

constexpr std::uint32_t kWordBits = 45;
constexpr unsigned kOperationShift = 32, kAddressShift = 34;
constexpr std::uint32_t kRegisterBytes = 4;
// This is 4 << 11, or 0x2000. The last register is 0x7FF, at 0x1FFC.
constexpr std::uint32_t kAddressLimit = kRegisterBytes << (kWordBits - kAddressShift);
constexpr unsigned kAcknowledgeMask = 3, kErrorAcknowledge = 3;

constexpr std::chrono::milliseconds kTimeToAcknowledge{500};
constexpr std::chrono::milliseconds kTimeToReset{25};

// Bits of the control register, and of the reset register.
constexpr std::uint32_t kDone = 0x01, kRun = 0x02, kStop = 0x04, kDefinedBits = 0x77;
constexpr std::uint32_t kResetting = 0x01;

// The first row that applies counts.
constexpr struct {
    std::uint32_t bits;
    std::int32_t code;
} kControlErrors[] = {
    {~kDefinedBits, HVSCANIO_ENGINE_FAILED},
    {1 << 4, HVSCANIO_DESIGN_ERROR_4},
    {1 << 5, HVSCANIO_DESIGN_ERROR_5},
    {1 << 6, HVSCANIO_DESIGN_ERROR_6},
};

// False when the steps time out, as they do in a device without a design.
template <class Steps>
bool isAnswered(Steps steps) {
    try {
        steps();
        return true;
    } catch (const Failure& failure) {
        if (failure.code != HVSCANIO_TIMED_OUT) throw;
        return false;
    }
}

}  // namespace

// A value of 0x22 is running, not done and has the error of bit 5. A register that reads as all
// ones has undefined bits set, so the first row wins over the three design errors.
DesignState stateOf(std::uint32_t controlValue) {
    DesignState state{.isRunning = (controlValue & kRun) != 0, .isDone = (controlValue & kDone) != 0};
    for (const auto& [bits, code] : kControlErrors) {
        if (state.error == 0 && (controlValue & bits)) state.error = code;
    }
    return state;
}

std::uint32_t Design::transact(Operation operation, std::uint32_t address, std::uint32_t data) {
    require(address < kAddressLimit, HVSCANIO_BAD_ARGUMENT);
    const auto code = static_cast<std::uint64_t>(operation);
    chain_.send(data | code << kOperationShift | std::uint64_t{address / kRegisterBytes} << kAddressShift,
                kWordBits);

    const Patience patience(kTimeToAcknowledge);
    // Once the time is over, one more poll follows, so a reply that came while this thread was
    // held up still counts.
    for (bool isLastPoll = false;; isLastPoll = patience.isOver()) {
        const std::uint64_t reply = chain_.receive(kWordBits);
        const std::uint64_t acknowledge = reply >> kOperationShift & kAcknowledgeMask;
        if (acknowledge == code) return static_cast<std::uint32_t>(reply);
        require(!isLastPoll, HVSCANIO_TIMED_OUT);
        require(acknowledge != kErrorAcknowledge, HVSCANIO_ACCESS_REFUSED);
    }
}

std::uint32_t Design::read(std::uint32_t address) { return transact(Operation::Read, address, 0); }

void Design::write(std::uint32_t address, std::uint32_t value) { transact(Operation::Write, address, value); }

void Design::readBlock(std::uint32_t address, std::span<std::uint32_t> values) {
    require(!values.empty(), HVSCANIO_BAD_ARGUMENT);
    // Each word is a full transaction with its own time limit. If one fails, the words before it
    // are already stored.
    for (std::uint32_t& value : values) value = read(address);
}

void Design::writeBlock(std::uint32_t address, std::span<const std::uint32_t> values) {
    require(!values.empty(), HVSCANIO_BAD_ARGUMENT);
    for (const std::uint32_t value : values) write(address, value);
}

// The design gives its words in turn. All are read, so that the next caller gets them from the first on.
bool Design::hasSignature(std::uint32_t address, Signature signature) {
    std::array<std::uint32_t, Signature::extent> found;
    // The words are compared only if all of them arrived. Failures other than a time-out go on to
    // the caller.
    return isAnswered([&] { readBlock(address, found); }) && std::ranges::equal(found, signature);
}

const ControlAddresses& Design::addresses() const {
    require(addresses_.has_value(), HVSCANIO_NOT_POSSIBLE);
    return *addresses_;
}

void Design::stop() {
    const std::uint32_t control = addresses().control;
    inAnyCase([&] { write(control, kStop); }, [&] { write(control, 0); });
}

void Design::start() {
    const std::uint32_t control = addresses().control;
    read(control);  // a design that can't be read is left as it is
    stop();
    write(control, kRun);
    require(comesTrueWithin(kTimeToStart, [&] { return (read(control) & kRun) != 0; }), HVSCANIO_TIMED_OUT);
}

void Design::reset() {
    const std::uint32_t address = addresses().reset;
    stop();
    write(address, kResetting);
    // The design clears the bit itself when the reset is over, so nothing is written back here.
    require(comesTrueWithin(kTimeToReset, [&] { return (read(address) & kResetting) == 0; }),
            HVSCANIO_TIMED_OUT);
}

DesignState Design::state() { return stateOf(read(addresses().control)); }

void Design::download(std::span<const std::uint8_t> data) {
    // Checked first, so that a call without data doesn't stop the running design.
    require(!data.empty(), HVSCANIO_NOT_POSSIBLE);
    // A device without a design can't answer, and that must not prevent its first download.
    // Missing control addresses are no time-out and still end the call here.
    isAnswered([this] { stop(); });
    chain_.configure(data);
}

}  // namespace hostaccess
