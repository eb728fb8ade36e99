#include "tests/board/cores/DebugHub.h"

#include <utility>

namespace board {
namespace {

constexpr unsigned kCommandWordBits = 17;
constexpr std::uint32_t kStartByte = 0xA9;
constexpr std::size_t kStartBits = 8;
constexpr std::size_t kAnswerDelay = 11;  // clocks from the first bit of the start byte
constexpr unsigned kHubItself = 15;
constexpr std::size_t kMostBits = std::size_t{1} << 27;

}  // namespace

DebugHub::DebugHub(std::vector<std::unique_ptr<DebugCore>> cores, bool isUnreadable, const Say& say)
    : cores_(std::move(cores)), isUnreadable_(isUnreadable), say_(say) {}

void DebugHub::capture() {
    commandWord_ = 0;
    received_.clear();
    answer_.clear();
}

std::uint64_t DebugHub::shift(std::uint64_t in, unsigned clocks) {
    std::uint64_t out = 0;
    for (unsigned i = 0; i < clocks; ++i) out |= std::uint64_t{clock(in >> i & 1)} << i;
    return out;
}

bool DebugHub::clock(bool in) {
    commandWord_ = commandWord_ >> 1 | std::uint32_t{in} << (kCommandWordBits - 1);
    if (phase_ != Phase::Frame || (received_.empty() && !in) || received_.size() == kMostBits) return false;
    if (received_.empty()) answer_ = answer();
    const bool out = nextBit();
    received_.push_back(in);
    return out;
}

bool DebugHub::nextBit() const {
    const std::size_t clocks = received_.size();
    return clocks >= kAnswerDelay && clocks - kAnswerDelay < answer_.size() && answer_[clocks - kAnswerDelay];
}

Bits DebugHub::answer() {
    if (core_ < cores_.size()) return cores_[core_]->answer(command_);
    if (core_ != kHubItself || command_ != DebugCore::kStatusCommand) return {};
    // Version 10, with the number of cores in the top four bits.
    const auto count = static_cast<std::uint8_t>(cores_.size() << 4);
    const std::uint8_t maker = isUnreadable_ ? 0xFF : 0x12;
    return bitsOfBytes({0x01, maker, 0x00, 0xA0, 0x00, 0x00, 0x00, count});
}

void DebugHub::update() {
    if (phase_ == Phase::Command) {
        command_ = (commandWord_ >> 8 & 0xF) | (commandWord_ >> 6 & 3) << 4;
        core_ = commandWord_ >> 12 & 0xF;
        phase_ = Phase::Frame;
    } else if (phase_ == Phase::Frame) {
        phase_ = Phase::Done;
        if (number(received_, 0, kStartBits) != kStartByte) {
            say_("debug hub: ignores a frame without its start byte");
        } else if (core_ < cores_.size()) {
            ++coreCommands_;
            cores_[core_]->take(command_, Bits(received_.begin() + kStartBits, received_.end()));
        }
    }
}

}  // namespace board
