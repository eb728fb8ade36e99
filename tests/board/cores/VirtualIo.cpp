/*
 * Plays a virtual I/O core whose outputs feed its own inputs. A write command only stores enables
 * and values, apply drives the enabled ones onto the inputs, and a read returns the levels with
 * the edges gathered since the activity was last cleared. The stored writes outlive an apply, so a
 * second apply repeats them, trains included.
 */
#include "tests/board/cores/VirtualIo.h"

namespace board {
namespace {

enum Command : unsigned { kWrite = 1, kApply = 2, kRead = 3, kClearActivity = 4 };

// The status word says how wide the ports are, behind the core's type and versions.
Bits status() {
    Bits bits = bitsOfBytes({0x01, 0x01, 0x09, 0xA1, 0x02});
    append(bits, 12, 4);  // version of the generator
    append(bits, 1, 8);
    append(bits, 0, 8);
    append(bits, VirtualIo::kAsyncInputs, 16);
    append(bits, VirtualIo::kSyncInputs, 16);
    append(bits, VirtualIo::kAsyncOutputs, 16);
    append(bits, VirtualIo::kSyncOutputs, 16);
    return bits;
}

}  // namespace

// The edges add up: a level that goes up and down again leaves both flags set, while driving the
// present level sets neither.
void VirtualIo::Input::drive(bool to) {
    rose |= to && !level;
    fell |= !to && level;
    level = to;
}

Bits VirtualIo::answer(unsigned command) {
    switch (command) {
        case kStatusCommand:
            return status();
        case kRead:
            return inputs();
        default:
            return {};
    }
}

void VirtualIo::take(unsigned command, const Bits& data) {
    switch (command) {
        case kWrite:
            return prepare(data);
        case kApply:
            return apply();
        case kClearActivity:
            return clearActivity();
        default:
            return;
    }
}

// The last input first. A design's own clock sees only the synchronous ones change.
Bits VirtualIo::inputs() const {
    Bits bits;
    for (unsigned i = kSyncInputs; i-- > 0;) {
        // Six bits for a synchronous input against four for an asynchronous one, so a reply has 3
        // * 6 + 5 * 4 = 38 bits.
        for (const bool bit :
             {false, sync_[i].fell, sync_[i].rose, sync_[i].fell, sync_[i].rose, sync_[i].level}) {
            bits.push_back(bit);
        }
    }
    for (unsigned i = kAsyncInputs; i-- > 0;) {
        for (const bool bit : {false, async_[i].fell, async_[i].rose, async_[i].level}) bits.push_back(bit);
    }
    return bits;
}

// Enables, trains and values stand behind each other, each from the last output to the first.
void VirtualIo::prepare(const Bits& data) {
    // Takes 46 bits: 2 synchronous enables, 6 asynchronous enables, 2 trains of 16 steps, 6
    // asynchronous values. Step 15 of synchronous output 1 is thus bit 8, and the value of
    // asynchronous output 0 is bit 45, the last one.
    std::size_t position = 0;
    const auto next = [&] { return number(data, position++, 1) != 0; };
    for (unsigned i = kSyncOutputs; i-- > 0;) syncWrites_[i].isEnabled = next();
    for (unsigned i = kAsyncOutputs; i-- > 0;) asyncWrites_[i].isEnabled = next();
    for (unsigned i = kSyncOutputs; i-- > 0;) {
        for (unsigned step = kTrainSteps; step-- > 0;) syncWrites_[i].value[step] = next();
    }
    for (unsigned i = kAsyncOutputs; i-- > 0;) asyncWrites_[i].value = next();
}

void VirtualIo::apply() {
    std::string changes;
    for (unsigned i = 0; i < kAsyncOutputs; ++i) {
        if (!asyncWrites_[i].isEnabled) continue;
        async_[i].drive(asyncWrites_[i].value);
        changes += text(" async_out[%u]=%d", i, asyncWrites_[i].value);
    }
    for (unsigned i = 0; i < kSyncOutputs; ++i) {
        if (!syncWrites_[i].isEnabled) continue;
        changes += text(" sync_out[%u]=", i);
        // Step 0 plays first, so the input ends at the level of step 15, and a pulse in between
        // still shows in the edge flags.
        for (const bool step : syncWrites_[i].value) {
            sync_[i].drive(step);
            changes += step ? '1' : '0';
        }
    }
    say_("virtual I/O:" + (changes.empty() ? " no output changes" : changes));
}

void VirtualIo::clearActivity() {
    for (Input& input : async_) input.rose = input.fell = false;
    for (Input& input : sync_) input.rose = input.fell = false;
}

}  // namespace board
