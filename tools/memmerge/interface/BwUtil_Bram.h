#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "tools/memmerge/interface/BwUtil_BramMapping.h"

struct BwUtil_Bram_impl;

// One block RAM of a mapping, which is one bit lane; BwUtil_BramSpace makes it. A text stays valid until the
// same function is called again or what it tells is changed.
class DORVEL_API BwUtil_Bram {
public:
    using Results = BwUtil_BramMapping::BwUtil_Results;

    explicit BwUtil_Bram(std::shared_ptr<BwUtil_Bram_impl> impl) : impl_(std::move(impl)) {}

    const char* GetMappingFileName() const;
    // Type and width: "RAMB16_S8".
    const char* GetLogicalType() const;
    const char* GetInstanceName() const;

    // "RAMB16_X0Y3" for a block RAM that the map fixes with LOC; null for all others, PLACED ones too.
    const char* GetLocation() const;
    // Makes it PLACED there, for annotated maps and bitstreams. Refused for one that has a LOC.
    Results SetLocation(const char* location);

    // 0 when its address space had no data at the time this object was made.
    std::uint32_t GetInitStringCount() const;
    // "INIT_00" and so on, then "INITP_00" and so on, each with 64 hexadecimal digits. Both are null behind
    // the last.
    Results GetNextInitString(const char*& name, const char*& value);
    void ResetNextInitString();

    // The INIT file, else the INPUT file, else null.
    const char* GetMEMInitFileName() const;
    const char* GetMEMInputFileName() const;
    // Warns when it replaces another name. Null or nothing changes nothing.
    Results SetMEMInputFileName(const char* fileName);

private:
    std::shared_ptr<BwUtil_Bram_impl> impl_;
};
