#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "tools/memmerge/interface/BwUtil_BMMMapping.h"
#include "tools/memmerge/interface/BwUtil_Bram.h"
#include "tools/memmerge/interface/BwUtil_EmbeddedProcessor.h"
#include "tools/memmerge/interface/BwUtil_Parameter_Set.h"

struct BwUtil_Translate_impl;

// Places the data files of a parameter set into a mapping, and shows the outcome by processor, by block RAM
// or in a bitstream.
class DORVEL_API BwUtil_Translate {
public:
    using Results = BwUtil_BramMapping::BwUtil_Results;

    // Places the data files. Segments that lie outside all address spaces are passed over, with a warning
    // where that leaves nothing of a file; kOutOfRoom for one that lies partly in a space. The mapping keeps
    // what was placed, also after a failure. The callback is never called; `result`, which tells the outcome,
    // may be null.
    BwUtil_Translate(BwUtil_BMMMapping* mapping, BwUtil_Parameter_Set* parameters,
                     BwUtil_Message_Callback callback, Results* result);
    ~BwUtil_Translate();
    BwUtil_Translate(const BwUtil_Translate&) = default;
    BwUtil_Translate& operator=(const BwUtil_Translate&) = default;

    // The number of processors: one for each address map, where all spaces outside maps count as one.
    std::uint32_t GetEmbeddedProcessorCount() const;
    void ResetNextEmbeddedProcessor();
    // Gives the next processor, which belongs to this object and lives until the next one is given.
    // `typeMask`, made of BwUtil_Mem_Types, chooses which of its memories it shows. Behind the last one the
    // answer is kNoMoreProcessors.
    Results GetNextEmbeddedProcessor(std::uint32_t typeMask, BwUtil_EmbeddedProcessor*& processor);

    // These go through the block RAMs of all address spaces, as those of BwUtil_BramSpace do. Behind the last
    // one GetNextBram() answers kNoMoreBrams, and `bram` is null.
    std::uint32_t CountBrams() const;
    Results GetNextBram(BwUtil_Bram*& bram);
    void ResetNextBram();

    // Writes the contents of the block RAMs into `image`, and makes its checks right again: the configuration
    // data for the part that the parameters name, alone or as a whole bit file. After a failure, such as
    // kNotLocated for a block RAM that has data and no location, the image is as it was. `progress` is called
    // at each percent; it may be null.
    Results TranslateBITImage(std::uint8_t* image, std::uint32_t length, BwUtil_Parameter_Set* parameters,
                              BwUtil_Message_Callback progress);

private:
    std::shared_ptr<BwUtil_Translate_impl> impl_;
};
