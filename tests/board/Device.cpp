#include "tests/board/Device.h"

#include <utility>

#include "tests/board/Instruction.h"

namespace board {
namespace {

constexpr std::uint32_t kUsercode = 0x5EED0001;

}  // namespace

Device::Device(const DeviceType& type, Say say)
    : type_(type),
      say_(std::move(say)),
      instruction_(type.instructionLength),
      idcode_(32, type.idcode),
      usercode_(32, kUsercode) {
    reset();
}

void Device::reset() {
    selected_ = &bypass_;
    if (type_.idcode != 0) selected_ = &idcode_;
}

void Device::captureInstruction() {
    instruction_.present(0b01);
    instruction_.capture();
}

void Device::updateInstruction() {
    switch (decode(instruction_.value(), type_)) {
        case Instruction::Idcode: selected_ = &idcode_; break;
        case Instruction::Usercode: selected_ = &usercode_; break;
        default: selected_ = &bypass_; break;
    }
}

}  // namespace board
