#include "engine/core/Pel_Core.h"

namespace PelRT {

Pel_Core::Pel_Core(const PEL_CORE_REF& ref, const PEL_CORE_INFO& info, const unsigned char* statusBytes,
                   std::uint32_t statusBitCount)
    : statusBytes_(statusBytes, (std::size_t{statusBitCount} + 7) / 8, 0, 0), info_(info), ref_(ref) {}

Pel_Core::~Pel_Core() = default;

bool Pel_Core::isPelKbusSlave() const { return false; }

}  // namespace PelRT
