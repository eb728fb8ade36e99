#pragma once

#include <cstdint>

#include "engine/api/PelCore.h"
#include "engine/util/Pel_ByteBuffer.h"
#include "platform/Export.h"

namespace PelRT {

// What a session keeps for a debug core, or for a slave of a debug slave bus, while it works with it. Each
// kind has its own class; Pel_CoreList owns the objects.
class DORVEL_API Pel_Core {
public:
    // Values of PEL_CORE_INFO::core_type.
    static constexpr std::uint32_t CORE_TYPE_KNOB = 9;  // virtual I/O
    static constexpr std::uint32_t CORE_TYPE_ZALMET = 12;
    static constexpr std::uint32_t CORE_TYPE_KBUS = 14;  // master of a debug slave bus
    static constexpr std::uint32_t CORE_TYPE_ZALMETT5QEL = 128;
    static constexpr std::uint32_t CORE_TYPE_ZALMETT5QOM = 131;
    // The value of PEL_CORE_INFO::manufacturer_id.
    static constexpr std::uint32_t DORVEL_MFG_ID = 1;

    virtual ~Pel_Core();
    Pel_Core(const Pel_Core&) = delete;
    Pel_Core& operator=(const Pel_Core&) = delete;

    // Takes what the core has from its status bytes. To be called once, before anything else; false when the
    // bytes make no sense for this kind of core.
    virtual bool initFromStatusWord(std::uint32_t session) = 0;
    // Whether this is a slave of a bus. The reference of a slave holds the fields of a PEL_SLAVE_REF.
    virtual bool isPelKbusSlave() const;

    std::uint32_t getCoreType() const { return info_.core_type; }
    const PEL_CORE_INFO& getCoreInfo() const { return info_; }
    const PEL_CORE_REF& getCoreRef() const { return ref_; }
    std::uint32_t getDeviceIndex() const { return ref_.deviceIndex; }
    std::uint32_t getUserRegNumber() const { return ref_.userRegNumber; }
    std::uint32_t getCoreIndex() const { return ref_.coreIndex; }

protected:
    // Copies the status bytes; there may be none.
    Pel_Core(const PEL_CORE_REF& ref, const PEL_CORE_INFO& info, const unsigned char* statusBytes,
             std::uint32_t statusBitCount);

    Pel_ByteBuffer& statusBytes() { return statusBytes_; }

private:
    Pel_ByteBuffer statusBytes_;
    PEL_CORE_INFO info_;
    PEL_CORE_REF ref_;
};

}  // namespace PelRT
