#include "tests/board/configuration/Configuration.h"

#include <algorithm>

namespace board {
namespace {

enum Command : std::uint32_t {
    kWriteFrames = 1,
    kReadFrames = 4,
    kStart = 5,
    kResetCheck = 7,
    kDesynchronise = 13,
};

constexpr std::uint32_t kCheckRegister = 0;
constexpr unsigned kCapturesToClear = 2;
constexpr unsigned kClocksToClear = 10000;
constexpr std::chrono::milliseconds kTimeToClear{40};
constexpr unsigned kSequenceClocks = 12;  // that a start or a shutdown takes
constexpr unsigned kFirstAlgorithm = 1;
constexpr std::uint32_t kFirstShutdownOption = 1u << 15;
constexpr unsigned kDisableStarts = 7;  // the algorithm whose early revisions start by ISC_DISABLE
constexpr std::uint32_t kRevision = 0xF0000000;
constexpr std::uint32_t kOtherSize = 1u << 12;
constexpr std::uint32_t kBootErrors = 0x28;  // watchdog and CRC

}  // namespace

Configuration::Configuration(const DeviceType& type, const Generation& generation, const Faults& faults,
                             const Say& say)
    : type_(type),
      generation_(generation),
      faults_(faults),
      say_(say),
      packets_(generation, *this),
      frames_(type.frameWords),
      check_(generation.check),
      output_(frames_, generation.wordBits, generation.algorithm == kFirstAlgorithm ? 1 : 0) {}

void Configuration::Input::capture() {
    owner_.packets_.restart();
    owner_.output_.clear();
    owner_.isBehindFrames_ = false;
}

std::uint64_t Configuration::Input::shift(std::uint64_t in, unsigned clocks) {
    if (owner_.isClear()) owner_.packets_.take(in, clocks);
    return 0;
}

void Configuration::Input::shiftWords(std::span<std::uint64_t> words) {
    if (owner_.isClear()) owner_.packets_.take(words);
    std::ranges::fill(words, 0);
}

std::uint32_t Configuration::captureInstruction() {
    const bool isReady = isClear();
    const std::uint32_t captured = generation_.capture.always | (isReady ? generation_.capture.ready : 0) |
                                   (isConfigured_ ? generation_.capture.configured : 0);
    if (!isReady && clearsByClocks() && --capturesUntilClear_ == 0) finishClearing();
    return captured;
}

void Configuration::loadInstruction(Instruction instruction) {
    instruction_ = instruction;
    sequenceClocks_ = 0;
    if (instruction == Instruction::Program) clear();
}

void Configuration::clear() {
    say_("told to clear its configuration (JPROGRAM)");
    setConfigured(false);
    packets_.desynchronise();
    frames_.clear();
    output_.clear();
    check_.reset();
    command_ = options_ = frameAddress_ = 0;
    isIdentified_ = hasCheckError_ = hasIdentificationError_ = wasAskedToStart_ = isBehindFrames_ = false;
    capturesUntilClear_ = kCapturesToClear;
    clocksUntilClear_ = kClocksToClear;
    clearAt_ = std::chrono::steady_clock::now() + kTimeToClear;
}

bool Configuration::isClear() {
    const bool isDue = capturesUntilClear_ > 0 && faults_.clearsSlowly && !faults_.neverClears;
    if (isDue && std::chrono::steady_clock::now() >= clearAt_) finishClearing();
    return capturesUntilClear_ == 0;
}

void Configuration::finishClearing() {
    capturesUntilClear_ = 0;
    say_("configuration memory is clear, INIT_COMPLETE high");
}

void Configuration::idle(unsigned clocks) {
    if (capturesUntilClear_ > 0 && clearsByClocks()) {
        clocksUntilClear_ -= std::min(clocks, clocksUntilClear_);
        if (clocksUntilClear_ == 0) finishClearing();
    }
    if (generation_.algorithm != kFirstAlgorithm) clockSequence(clocks);
}

void Configuration::shifting(unsigned clocks) {
    if (generation_.algorithm == kFirstAlgorithm) clockSequence(clocks);
}

void Configuration::clockSequence(unsigned clocks) {
    const unsigned before = sequenceClocks_;
    sequenceClocks_ = std::min(before + clocks, kSequenceClocks);
    if (before == kSequenceClocks || sequenceClocks_ < kSequenceClocks) return;
    const bool starts = instruction_ == Instruction::Start ||
                        (instruction_ == Instruction::Disable && generation_.algorithm == kDisableStarts);
    if (instruction_ == Instruction::Shutdown) {
        setConfigured(false);
    } else if (starts && generation_.algorithm == kFirstAlgorithm && options_ & kFirstShutdownOption) {
        if (wasAskedToStart_) setConfigured(false);
        wasAskedToStart_ = false;
    } else if (starts) {
        start();
    }
}

void Configuration::start() {
    if (!wasAskedToStart_) {
        say_("does not start: no configuration has asked for it");
    } else if (hasCheckError_ || hasIdentificationError_) {
        say_("does not start: the configuration had an error");
    } else {
        setConfigured(true);
    }
}

void Configuration::setConfigured(bool configured) {
    if (configured == isConfigured_) return;
    isConfigured_ = configured;
    if (configured) ++starts_;
    say_(configured ? "configured, DONE high" : "not configured any more, DONE low");
}

std::uint32_t Configuration::status() const {
    const Generation::Status& status = generation_.status;
    return status.mode | (capturesUntilClear_ == 0 ? status.ready : 0) |
           (isConfigured_ ? status.configured : status.unconfigured) |
           (hasCheckError_ ? status.checkError : 0) |
           (hasIdentificationError_ ? status.identificationError : 0);
}

void Configuration::synchronised() {
    say_("found a sync word, configuration packets follow");
    check_.reset();
    isIdentified_ = generation_.registers.identification == Generation::kNone;
    isBehindFrames_ = false;
}

void Configuration::beginWrite(std::uint32_t address, std::uint32_t words) {
    address_ = address;
    words_ = words;
    value_ = 0;
    isBehindFrames_ = false;
    if (address == generation_.registers.frameIn) beginFrames(words);
}

void Configuration::write(std::span<const std::uint32_t> words) {
    const Generation::Registers& registers = generation_.registers;
    const bool isWide = generation_.wordBits == 32;
    if (address_ == registers.frameIn) {
        frames_.write(words);
    } else {
        for (const std::uint32_t word : words) value_ = isWide ? word : value_ << 16 | word;
    }
    if (address_ == registers.command && value_ == kResetCheck) {
        check_.reset();
    } else if (address_ != kCheckRegister && address_ != registers.frameOut && address_ != registers.status &&
               address_ != registers.daisyOut) {
        check_.feed(address_, words);
    }
}

void Configuration::endWrite() {
    const Generation::Registers& registers = generation_.registers;
    if (address_ == registers.frameIn) {
        endFrames();
    } else if (address_ == kCheckRegister) {
        compareCheck(value_, expectedCheck());
        if (generation_.checkTakesItself) check_.feed(address_, value_);
    } else if (address_ == registers.command) {
        command(value_);
    } else if (address_ == registers.options) {
        options_ = value_;
    } else if (address_ == registers.identification) {
        identify(value_);
    } else if (address_ == registers.frameLength) {
        frames_.setFrameWords((value_ & 0xFFFF) + 1);
    } else if (address_ == registers.frameAddress) {
        const bool isHigherHalf = generation_.wordBits == 16 && words_ == 1;
        frameAddress_ = isHigherHalf ? value_ << 16 | (frameAddress_ & 0xFFFF) : value_;
    } else if (address_ == registers.frameAddressLow) {
        frameAddress_ = (frameAddress_ & 0xFFFF0000) | (value_ & 0xFFFF);
    }
}

void Configuration::command(std::uint32_t value) {
    command_ = value;
    switch (value) {
        case kStart:
            if (faults_.findsCheckError) hasCheckError_ = true;
            wasAskedToStart_ = true;
            break;
        case kResetCheck:
            if (hasCheckError_) wasAskedToStart_ = false;  // what failed has to come again
            hasCheckError_ = false;
            break;
        case kDesynchronise:
            packets_.desynchronise();
            break;
        default:
            break;
    }
}

void Configuration::identify(std::uint32_t code) {
    const std::uint32_t own = type_.idcode ^ (faults_.expectsOtherIdcode ? kOtherSize : 0);
    isIdentified_ = ((code ^ own) & ~kRevision) == 0;
    hasIdentificationError_ = !isIdentified_;
    if (!isIdentified_)
        say_(text("this configuration is for device 0x%08X, not for 0x%08X: ID_ERROR", code, own));
}

void Configuration::beginFrames(std::uint32_t words) {
    const bool areTaken = command_ == kWriteFrames && isIdentified_;
    storedFrames_ = frames_.beginWrite(frameAddress_, areTaken ? words : 0);
    if (command_ != kWriteFrames) say_("ignores frames: no write command stands before them");
    if (!isIdentified_) {
        hasIdentificationError_ = true;
        say_("ignores frames: no matching identification code stands before them");
    }
}

void Configuration::endFrames() {
    if (storedFrames_ > 0) say_(text("took %u frames from address 0x%X on", storedFrames_, frameAddress_));
    frameAddress_ += storedFrames_;
    isBehindFrames_ = true;
    looseHalf_.reset();
}

std::uint32_t Configuration::expectedCheck() const {
    return options_ & generation_.bypassMask ? generation_.bypassValue : check_.value();
}

void Configuration::compareCheck(std::uint32_t found, std::uint32_t expected) {
    if (found == expected) return;
    hasCheckError_ = true;
    say_(text("the running check is 0x%X where the stream says 0x%X: CRC_ERROR", expected, found));
}

// Behind frame data the check may stand without a header: one word, or two where the sync word takes two.
// Zeros there are mere padding.
bool Configuration::takesLooseWord(std::uint32_t word) {
    if (!isBehindFrames_) return false;
    const std::uint32_t expected =
        expectedCheck() & static_cast<std::uint32_t>(lowBits(generation_.syncBits));
    const bool isPacket = word >> (generation_.wordBits - 5) != 0;
    const bool comesInHalves = generation_.wordBits < generation_.syncBits;
    if (comesInHalves && !looseHalf_) {
        if (isPacket && word != expected >> 16) return false;
        looseHalf_ = word;
        return true;
    }
    const std::uint32_t half = looseHalf_.value_or(0);
    looseHalf_.reset();
    const std::uint32_t found = half << 16 | word;
    if (found != expected && half == 0) {
        if (comesInHalves) return takesLooseWord(word);
        if (isPacket || word == 0) return false;
    }
    compareCheck(found, expected);
    isBehindFrames_ = false;
    if (generation_.looseCheckResets) check_.reset();
    return true;
}

void Configuration::read(std::uint32_t address, std::uint32_t words) {
    const Generation::Registers& registers = generation_.registers;
    if (address == registers.frameOut) {
        if (command_ == kReadFrames) {
            output_.queueFrames(frameAddress_, words);
            say_(text("gives frames from address 0x%X on", frameAddress_));
        }
    } else if (address == registers.status) {
        output_.queue(status(), words);
        say_(text("gives its status register: 0x%08X", status()));
    } else if (address == registers.identification) {
        output_.queue(type_.idcode, words);
    } else if (address == registers.bootHistory) {
        output_.queue(faults_.showsBootErrors ? kBootErrors : 0, words);
    } else {
        output_.queue(0, words);
    }
}

}  // namespace board
