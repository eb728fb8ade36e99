#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "tools/memmerge/interface/BwUtil_Bram.h"
#include "tools/memmerge/interface/BwUtil_BramMapping.h"

struct BwUtil_BramSpace_impl;

// Some address spaces of a mapping, and the block RAMs in them. The mappings make it.
class DORVEL_API BwUtil_BramSpace {
public:
    explicit BwUtil_BramSpace(std::shared_ptr<BwUtil_BramSpace_impl> impl) : impl_(std::move(impl)) {}

    std::uint32_t CountSpaceBrams() const;
    // Answers the block RAMs one after the other, space by space and bus block by bus block; null behind the
    // last. The block RAM belongs to this object and lives until the next call of this function or the next
    // one.
    BwUtil_Bram* GetNextBram();
    void ResetNextBram();

    // Places a data file into these spaces. The text is what follows "-bd" on a command line, such as
    // "app.elf tag cpu boot", so a name with blanks needs quotes.
    BwUtil_BramMapping::BwUtil_Results TranslateDataFile(const char* text);

    BwUtil_BramSpace_impl* impl_reference() const { return impl_.get(); }

private:
    std::shared_ptr<BwUtil_BramSpace_impl> impl_;
};
