#include "tests/board/Device.h"

#include <utility>

#include "tests/board/Instruction.h"

namespace board {
namespace {

constexpr std::uint32_t kUsercode = 0x5EED0001;

}  // namespace

Device::Device(const DeviceType& type, const Faults& faults, Say say)
    : type_(type),
      faults_(faults),
      say_(std::move(say)),
      instruction_(type.instructionLength),
      idcode_(32, type.idcode),
      usercode_(32, kUsercode) {
    if (const Generation* const generation = findGeneration(type.algorithm)) {
        configuration_.emplace(type_, *generation, faults_, say_);
    }
    reset();
}

void Device::reset() {
    selected_ = registerFor(type_.idcode != 0 ? Instruction::Idcode : Instruction::Bypass);
    if (configuration_) configuration_->loadInstruction(Instruction::Idcode);
}

void Device::captureInstruction() {
    instruction_.present(configuration_ ? configuration_->captureInstruction() : 0b01);
    instruction_.capture();
}

void Device::updateInstruction() {
    const Instruction instruction = decode(instruction_.value(), type_);
    selected_ = registerFor(instruction);
    if (configuration_) configuration_->loadInstruction(instruction);
}

DataRegister* Device::registerFor(Instruction instruction) {
    switch (instruction) {
        case Instruction::Idcode:
            return &idcode_;
        case Instruction::Usercode:
            return &usercode_;
        case Instruction::ConfigurationIn:
            return &configuration_->input();
        case Instruction::ConfigurationOut:
            return &configuration_->output();
        default:
            return &bypass_;
    }
}

std::uint64_t Device::shiftData(std::uint64_t in, unsigned clocks) {
    if (configuration_) configuration_->shifting(clocks);
    return selected_->shift(in, clocks);
}

void Device::shiftDataWords(std::span<std::uint64_t> words) {
    if (configuration_) configuration_->shifting(64);
    selected_->shiftWords(words);
}

void Device::idle(unsigned clocks) {
    if (configuration_) configuration_->idle(clocks);
}

}  // namespace board
