#pragma once

#include <cstdint>

#include "tests/board/DataRegister.h"
#include "tests/board/DeviceType.h"
#include "tests/board/Journal.h"

namespace board {

// One device of the chain, from its TDI to its TDO. The board tells it what the test access port does.
class Device {
public:
    Device(const DeviceType& type, Say say);
    Device(const Device&) = delete;
    Device& operator=(const Device&) = delete;

    const DeviceType& type() const { return type_; }

    // Test-Logic-Reset: selects the identification register, or BYPASS in a device without one.
    void reset();

    void captureInstruction();
    std::uint64_t shiftInstruction(std::uint64_t in, unsigned clocks) { return instruction_.shift(in, clocks); }
    void updateInstruction();

    void captureData() { selected_->capture(); }
    std::uint64_t shiftData(std::uint64_t in, unsigned clocks) { return selected_->shift(in, clocks); }
    void updateData() { selected_->update(); }

private:
    DeviceType type_;
    Say say_;
    ShortRegister instruction_;
    ShortRegister bypass_{1};
    ShortRegister idcode_;
    ShortRegister usercode_;
    DataRegister* selected_ = &bypass_;
};

}  // namespace board
