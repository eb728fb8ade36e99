/*
 * Plays a chain of devices behind one test access port, turning TMS and TDI bits into TDO. Long
 * vectors are cut into words of up to 64 clocks, and each word into runs of clocks that begin in
 * the same state. A run is spent in the devices, narrated and timed, and only then is the next
 * state entered. Whole words that merely move data in Shift-DR take a shorter path through the
 * same devices. state_ carries over between calls, so a vector may stop in the middle of a scan
 * and the next one continues it.
 */
#include "tests/board/Board.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace board {
namespace {

// Keeps the buffer of shiftQuietly at 4096 bytes on the stack, which is 32768 clocks a call. The
// loop in shift calls again for the rest.
constexpr std::size_t kQuietWords = 512;

// How many of the coming clocks find the port in this state; the last of them may leave it.
unsigned clocksIn(TapState state, std::uint64_t tms, unsigned most) {
    // No state stays for both levels of TMS, so at most one test applies. In Shift-DR a tms of
    // 0b1000 gives three zeros that stay and the one that leaves: 4. A tms of 0 gives 64 + 1,
    // which `most` cuts down. A state that never stays, such as Capture-DR, gives 1.
    unsigned staying = 0;
    if (next(state, false) == state) staying = std::countr_zero(tms);
    if (next(state, true) == state) staying = std::countr_one(tms);
    return std::min(staying + 1, most);
}

// A null `say` becomes a function that drops its lines, so the result can always be called. `who`
// is captured by value because the caller's string lasts for one round of its loop.
Say prefixed(const std::string& who, const Say& say) {
    if (!say) return [](std::string_view) {};
    return [who, say](std::string_view line) { say(who + std::string(line)); };
}

void append(std::string& record, std::uint64_t bits, unsigned count) {
    // The earliest clock comes first in the text: 0b0011 over four clocks is appended as "1100".
    for (unsigned i = 0; i < count; ++i) record += bits >> i & 1 ? '1' : '0';
}

}  // namespace

Board::Board(BoardOptions options) : faults_(options.faults), records_(options.records) {
    if (options.moves) narrator_.emplace(options.moves);
    for (std::size_t i = 0; i < options.devices.size(); ++i) {
        const std::string who = text("device %zu: ", i);
        devices_.push_back(std::make_unique<Device>(options.devices[i], faults_, options.hubChain,
                                                    options.registers, prefixed(who, options.steps),
                                                    prefixed(who, options.moves)));
        if (options.areConfigured) devices_.back()->configureFromProm();
    }
}

void Board::shift(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t clocks) {
    // Until the last step `done` is a multiple of 64, so done / 8 is exactly the byte of the next
    // clock. 130 clocks without a quiet stretch go as 64, 64 and 2.
    for (std::uint64_t done = 0; done < clocks;) {
        if (const std::uint64_t quiet =
                shiftQuietly(tms + done / 8, tdi + done / 8, tdo + done / 8, clocks - done)) {
            done += quiet;
            continue;
        }
        const unsigned step = static_cast<unsigned>(std::min<std::uint64_t>(clocks - done, 64));
        // A last step of 2 clocks copies one byte, so nothing beyond the vectors is touched. Bit i
        // of a vector lands in bit i of the word on a little-endian machine.
        const std::size_t bytes = (step + 7) / 8;
        std::uint64_t tmsBits = 0, tdiBits = 0;
        std::memcpy(&tmsBits, tms + done / 8, bytes);
        std::memcpy(&tdiBits, tdi + done / 8, bytes);
        const std::uint64_t tdoBits = shift(tmsBits, tdiBits, step);
        std::memcpy(tdo + done / 8, &tdoBits, bytes);
        done += step;
    }
    if (narrator_) narrator_->pause();
}

// Shifts whole words through the data registers for as long as nothing but data moves, a limited number at
// a time. Answers how many clocks that took.
std::uint64_t Board::shiftQuietly(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo,
                                  std::uint64_t clocks) {
    // The recording is filled by the word-wise shift alone, so a board that records has to go
    // there.
    if (state_ != TapState::ShiftDr || records_) return 0;
    std::uint64_t words[kQuietWords];
    const std::size_t most = std::min<std::uint64_t>(clocks / 64, kQuietWords);
    std::memcpy(words, tms, 8 * most);
    // The buffer holds TMS first, to find the leading words without a set bit. It is then reused
    // for TDI, which the devices turn into TDO in place. The word with the first set bit is left
    // to the caller's slower path.
    const auto quiet =
        std::span(words, std::find_if(words, words + most, [](auto word) { return word != 0; }));
    if (quiet.empty()) return 0;
    std::memcpy(words, tdi, quiet.size_bytes());
    // The devices overwrite the buffer, so the narrator's input is kept beforehand.
    const std::uint64_t in = words[0];
    for (const auto& device : devices_) device->shiftDataWords(quiet);
    pass(64 * quiet.size() * clockPeriod);
    if (faults_.stuckTdo) std::ranges::fill(quiet, *faults_.stuckTdo ? ~std::uint64_t{0} : 0);
    if (narrator_) narrator_->spent(state_, 64 * quiet.size(), in, words[0]);
    std::memcpy(tdo, words, quiet.size_bytes());
    return 64 * quiet.size();
}

std::uint64_t Board::shift(std::uint64_t tms, std::uint64_t tdi, unsigned clocks) {
    std::uint64_t tdo = 0;
    for (unsigned done = 0; done < clocks;) {
        const unsigned step = clocksIn(state_, tms >> done, clocks - done);
        const std::uint64_t in = tdi >> done & lowBits(step);
        std::uint64_t out = spend(step, in);
        // The devices have shifted all the same; the fault replaces only what leaves the chain.
        if (faults_.stuckTdo) out = *faults_.stuckTdo ? lowBits(step) : 0;
        if (narrator_) narrator_->spent(state_, step, in, out);
        tdo |= out << done;
        done += step;
        pass(step * clockPeriod);
        // `done` has already moved on, so this is TMS of the run's last clock, the only one that
        // can change the state. Entering comes last because the narrator and the devices must see
        // the run in the state where it was spent.
        enter(next(state_, tms >> (done - 1) & 1));
    }
    if (records_) {
        append(recording_.tms, tms, clocks);
        append(recording_.tdi, tdi, clocks);
        append(recording_.tdo, tdo, clocks);
    }
    return tdo;
}

void Board::wait(std::chrono::nanoseconds time) {
    pass(time);
    if (records_ && time.count() > 0) recording_.pauses.push_back({recording_.tms.size(), time});
}

void Board::pass(std::chrono::nanoseconds time) {
    for (const auto& device : devices_) device->pass(time);
}

bool Board::tdo() const {
    // This has to be asked first: switchOff sets the level and empties devices_, after which
    // back() would have no element.
    if (faults_.stuckTdo) return *faults_.stuckTdo;
    if (state_ == TapState::ShiftDr) return devices_.back()->nextDataBit();
    return state_ != TapState::ShiftIr || devices_.back()->nextInstructionBit();
}

// TDO is driven in the two Shift states alone and pulled up otherwise.
std::uint64_t Board::spend(unsigned clocks, std::uint64_t tdi) {
    std::uint64_t bits = tdi;
    switch (state_) {
        case TapState::CaptureDr:
            // A Capture state lasts one clock, so the count needs no passing on.
            for (const auto& device : devices_) device->captureData();
            break;
        case TapState::CaptureIr:
            for (const auto& device : devices_) device->captureInstruction();
            break;
        case TapState::ShiftDr:
            // What leaves one device enters the next, so the order of devices_ is the order on the
            // wire, and the last one's output is TDO.
            for (const auto& device : devices_) bits = device->shiftData(bits, clocks);
            return bits;
        case TapState::ShiftIr:
            for (const auto& device : devices_) bits = device->shiftInstruction(bits, clocks);
            return bits;
        case TapState::RunTestIdle:
            for (const auto& device : devices_) device->idle(clocks);
            break;
        default:
            break;
    }
    return lowBits(clocks);
}

void Board::enter(TapState state) {
    state_ = state;
    for (const auto& device : devices_) {
        // Reset and updates act on arrival in their state, while captures wait for the clock spent
        // in theirs.
        if (state == TapState::TestLogicReset) device->reset();
        if (state == TapState::UpdateIr) device->updateInstruction();
        if (state == TapState::UpdateDr) device->updateData();
    }
}

}  // namespace board
