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
    // The type with its width, such as "RAMB16_S8".
    const char* GetLogicalType() const;
    const char* GetInstanceName() const;

    // The site of a block RAM that the map fixes with LOC, such as "RAMB16_X0Y3"; null for all others, PLACED
    // ones too.
    const char* GetLocation() const;
    // Marks the block RAM as PLACED at this site, for annotated maps and bitstreams. kLocationIsFixed, and
    // nothing changes, for one that has a LOC.
    Results SetLocation(const char* location);

    // The number of INIT strings; 0 when the address space had no data at the time this object was made.
    std::uint32_t GetInitStringCount() const;
    // Gives the next INIT string: "INIT_00" and so on, then "INITP_00" and so on, each with 64 hexadecimal
    // digits as its value. Behind the last one the answer is kNoMoreBrams, and both are null.
    Results GetNextInitString(const char*& name, const char*& value);
    void ResetNextInitString();

    // The first answers the name of the INIT file or, where the map names none, that of the INPUT file, the
    // second always that of the INPUT file. Null when there is none.
    const char* GetMEMInitFileName() const;
    const char* GetMEMInputFileName() const;
    // Names the INPUT file, with a warning when that replaces another name. A null or empty name changes
    // nothing.
    Results SetMEMInputFileName(const char* fileName);

private:
    std::shared_ptr<BwUtil_Bram_impl> impl_;
};
