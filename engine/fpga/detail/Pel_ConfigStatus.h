#pragma once

#include <cstdint>

#include "engine/fpga/detail/FpgaDevice.h"

namespace PelRT {

// The status register of an FPGA's configuration logic. What fails throws Pel_AbortException after the
// session has been told why.
class Pel_ConfigStatus {
public:
    // Fails for devices whose register can't be read.
    Pel_ConfigStatus(const FpgaDevice& device, std::uint32_t algorithmId);

    // Reads the register; fails when what came can't be a status. The rest answers from the last reading.
    void read();

    bool isDone() const;
    bool hasCrcError() const { return (status_ & 1) != 0; }
    // The whole register, bit 0 first; fails when it has more bytes than `bitCount` needs.
    void copyTo(std::uint8_t* destination, std::uint32_t bitCount) const;
    // The names of its bits, bit 0 first, separated by commas; a blank for a bit without a name.
    const char* getFieldNames() const;

private:
    struct Layout;
    static const Layout kLayouts[];

    AnsweringDevice device_;
    const Layout* layout_ = nullptr;
    std::uint32_t status_ = 0;
};

}  // namespace PelRT
