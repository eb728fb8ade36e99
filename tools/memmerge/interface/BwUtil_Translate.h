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

    // Data that no address space holds is passed over. The mapping keeps what was placed, also after a
    // failure. The callback isn't called; `result` may be null.
    BwUtil_Translate(BwUtil_BMMMapping* mapping, BwUtil_Parameter_Set* parameters,
                     BwUtil_Message_Callback callback, Results* result);
    ~BwUtil_Translate();
    BwUtil_Translate(const BwUtil_Translate&) = default;
    BwUtil_Translate& operator=(const BwUtil_Translate&) = default;

    // One for each address map; the spaces outside maps count as one.
    std::uint32_t GetEmbeddedProcessorCount() const;
    void ResetNextEmbeddedProcessor();
    // The mask chooses which of its memories the processor shows. It belongs to this object and lives until
    // the next one is given. kNoMoreProcessors behind the last.
    Results GetNextEmbeddedProcessor(std::uint32_t typeMask, BwUtil_EmbeddedProcessor*& processor);

    // The block RAMs of all address spaces, as in BwUtil_BramSpace. kNoMoreBrams behind the last.
    std::uint32_t CountBrams() const;
    Results GetNextBram(BwUtil_Bram*& bram);
    void ResetNextBram();

    // Writes the contents of the located block RAMs into configuration data for the set's part, and makes its
    // checks right again. After a failure the image is as it was. The callback, if any, hears each percent.
    Results TranslateBITImage(std::uint8_t* image, std::uint32_t length, BwUtil_Parameter_Set* parameters,
                              BwUtil_Message_Callback progress);

private:
    std::shared_ptr<BwUtil_Translate_impl> impl_;
};
