/*
 * Answers register requests that a host shifts through a 45-bit word. A scan captures the waiting
 * reply, shifts it out while the next request comes in, and carries that request out on update.
 * Some reads change the state too: they take from the queue, move on in the signature or count
 * towards the end of a run.
 */
#include "tests/board/design/DesignRegisters.h"

#include <utility>

namespace board {
namespace {

constexpr unsigned kLength = 45;
constexpr std::uint64_t kWrite = 1, kRead = 2, kError = 3;
constexpr std::uint32_t kDone = 1, kRunning = 2, kStopping = 4;

}  // namespace

void DesignRegisters::load(const Signature& signature) {
    state_ = State();
    state_.signature = signature;
    if (autoRuns_ && !faults_.neverRuns) state_.control = kRunning;
}

void DesignRegisters::capture() { word_ = std::exchange(state_.isBusy, false) ? 0 : state_.reply; }

std::uint64_t DesignRegisters::shift(std::uint64_t in, unsigned clocks) {
    // The lowest bit leaves first. The input follows behind the 45 bits of the word, so with 50
    // clocks the last five bits out are the first five that came in.
    const std::uint64_t out = (word_ | in << kLength) & lowBits(clocks);
    // With 32 clocks the upper 13 bits move down and the input fills bits 13 to 44. From 45 clocks
    // on nothing of the old word is left, and the first form would shift by a negative count.
    word_ = clocks < kLength ? word_ >> clocks | in << (kLength - clocks) : in >> (clocks - kLength);
    word_ &= lowBits(kLength);
    return out;
}

void DesignRegisters::update() {
    const std::uint64_t operation = word_ >> 32 & 3;
    if (operation == 0 || faults_.acknowledgesNothing) return;
    const auto address = static_cast<std::uint32_t>(word_ >> 34) * 4;
    std::optional<std::uint32_t> answer;
    if (operation == kRead) answer = read(address);
    if (operation == kWrite && write(address, static_cast<std::uint32_t>(word_))) answer = 0;
    // This asks whether there is an answer, not whether it is nonzero, so a register that holds 0
    // is acknowledged. Operation 3 got no answer above and ends as an error.
    state_.reply = answer ? operation << 32 | *answer : kError << 32;
    state_.isBusy = true;
}

std::uint32_t* DesignRegisters::plainRegister(std::uint32_t address) {
    Data& data = state_.data;
    if (address < kMemory + sizeof data.memory) return &data.memory[(address - kMemory) / 4];
    if (address == kRunLength) return &data.runLength;
    return address == kComplaints ? &data.complaints : nullptr;
}

std::optional<std::uint32_t> DesignRegisters::read(std::uint32_t address) {
    std::deque<std::uint32_t>& queue = state_.data.queue;
    if (const std::uint32_t* const word = plainRegister(address)) return *word;
    if (address == kSignature) return state_.signature[state_.signatureReads++ % state_.signature.size()];
    if (address == kControl) return readControl();
    if (address == kReset)
        return std::exchange(state_.isResetting, state_.isResetting && faults_.neverEndsReset);
    if (address != kQueue || queue.empty()) return {};
    const std::uint32_t first = queue.front();
    queue.pop_front();
    return first;
}

bool DesignRegisters::write(std::uint32_t address, std::uint32_t value) {
    if (address == kControl) return writeControl(value);
    if (std::uint32_t* const word = plainRegister(address)) {
        *word = value;
    } else if (address == kQueue) {
        state_.data.queue.push_back(value);
    } else if (address == kReset && value == 1) {
        say_("design reset");
        // The control word and the place in the signature lie outside Data, so a reset neither
        // stops a running design nor starts the signature over.
        state_.data = Data();
        state_.isResetting = true;
    } else {
        return false;
    }
    return true;
}

std::uint32_t DesignRegisters::readControl() {
    const std::uint32_t runLength = state_.data.runLength;
    // With a run length of 3, two reads after the start show 2 and the third shows 3, running and
    // done.
    if ((state_.control & kRunning) && runLength > 0 && ++state_.readsSinceStart >= runLength) {
        state_.control |= kDone;
    }
    return state_.control | state_.data.complaints;
}

bool DesignRegisters::writeControl(std::uint32_t value) {
    if (value == kStopping) {
        say_("design stopped");
        // Assigned, not added: a stop drops the running and done bits, while a write of 0 takes
        // away only the stop bit.
        state_.control = kStopping;
    } else if (value == 0) {
        state_.control &= ~kStopping;
    } else if (value != kRunning) {
        return false;
    } else if (!faults_.neverRuns) {
        say_("design started");
        state_.control |= kRunning;
        state_.readsSinceStart = 0;
    }
    return true;
}

}  // namespace board
