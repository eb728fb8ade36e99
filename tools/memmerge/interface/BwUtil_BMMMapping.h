#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "tools/memmerge/interface/BwUtil_BramMapping.h"
#include "tools/memmerge/interface/BwUtil_BramSpace.h"
#include "tools/memmerge/interface/BwUtil_Parameter_Set.h"

struct BwUtil_BMMMapping_impl;

// The memory maps of a parameter set, read and checked. It holds what translations put into them.
class DORVEL_API BwUtil_BMMMapping {
public:
    using Results = BwUtil_BramMapping::BwUtil_Results;

    // Reads the memory maps that the parameters name. The callback is never called and may be null, as may
    // `result`, which tells the outcome. After a failure the object has no address spaces.
    BwUtil_BMMMapping(BwUtil_Parameter_Set* parameters, BwUtil_Message_Callback callback, Results* result);
    ~BwUtil_BMMMapping();
    BwUtil_BMMMapping(const BwUtil_BMMMapping&) = default;
    BwUtil_BMMMapping& operator=(const BwUtil_BMMMapping&) = default;

    // `names` becomes a list of the named maps, each followed by its spaces ("cpu", "cpu.ram"), and of the
    // spaces outside maps; the answer is its length. The list is made at the first call and belongs to this
    // object.
    std::uint32_t GetAddressSpaceNames(const char* const*& names);

    // Selects as BwUtil_BramMapping::GetAddressSpace does, leaving out spaces whose type isn't in the mask;
    // 0 leaves out none. `space` is null or an earlier selection, which is deleted; the new one is the
    // caller's to delete.
    Results GetAddressSpace(std::uint32_t typeMask, std::int32_t count, const char* const* names,
                            BwUtil_BramSpace*& space);
    // Makes the space with this number, counted from 1, the next one.
    Results ResetNextAddressSpace(std::uint32_t index);

    // Writes the maps with their present locations: "name<suffix>.bmm" beside the first BMM file.
    Results Create_Annotated_BMM_File(const char* suffix);

private:
    friend class BwUtil_Translate;

    std::shared_ptr<BwUtil_BMMMapping_impl> impl_;
};
