#include "tools/memmerge/interface/BwUtil_BramSpace.h"

#include "tools/memmerge/engine/options/OptionParser.h"
#include "tools/memmerge/engine/output/InitStrings.h"
#include "tools/memmerge/interface/detail/State.h"

using namespace memmerge;

struct BwUtil_BramSpace_impl {
    SharedMapping mapping;
    Selection spaces;
    std::vector<BitLaneType*> brams = {};
    std::size_t next = 0;
    std::optional<BwUtil_Bram> present = {};
};

namespace memmerge {

std::unique_ptr<BwUtil_BramSpace> makeSpace(SharedMapping mapping, Selection spaces) {
    auto impl =
        std::make_shared<BwUtil_BramSpace_impl>(BwUtil_BramSpace_impl{std::move(mapping), std::move(spaces)});
    for (AddressSpaceDefType* const space : withTypes(impl->spaces, kBlockRams)) {
        const std::vector<BitLaneType*> lanes = space->lanes();
        impl->brams.insert(impl->brams.end(), lanes.begin(), lanes.end());
    }
    return std::make_unique<BwUtil_BramSpace>(std::move(impl));
}

std::unique_ptr<BwUtil_BramSpace> SpaceCursor::select(std::uint32_t typeMask, std::int32_t count,
                                                      const char* const* names) {
    if (!mapping) throw Failure{Result::NoAddressSpace};
    Selection spaces = mapping->spaces();
    if (count > 0 && names) {
        std::vector<std::string> wanted;
        for (const char* const name : std::span(names, count)) wanted.push_back(required(name));
        spaces = selectByNames(*mapping, wanted);
    } else if (count < 0) {
        next = spaces.size();
    } else {
        const std::size_t index = count == 0 ? next : count - 1;
        if (index >= spaces.size()) throw Failure{Result::NoAddressSpace};
        next = count == 0 ? index + 1 : spaces.size();
        spaces = {spaces[index]};
    }
    return makeSpace(mapping, withTypes(std::move(spaces), typeMask == 0 ? kAllMemories : typeMask));
}

void SpaceCursor::moveTo(std::uint32_t number) {
    if (!mapping || number == 0 || number > mapping->spaceCount()) throw Failure{Result::NoAddressSpace};
    next = number - 1;
}

}  // namespace memmerge

std::uint32_t BwUtil_BramSpace::CountSpaceBrams() const {
    return static_cast<std::uint32_t>(impl_->brams.size());
}

BwUtil_Bram* BwUtil_BramSpace::GetNextBram() {
    impl_->present.reset();
    if (impl_->next == impl_->brams.size()) return nullptr;
    BitLaneType& lane = *impl_->brams[impl_->next++];
    const std::size_t strings = lane.content ? countInitStrings(lane) : 0;
    return &impl_->present.emplace(
        std::make_shared<BwUtil_Bram_impl>(BwUtil_Bram_impl{impl_->mapping, lane, strings}));
}

void BwUtil_BramSpace::ResetNextBram() {
    impl_->present.reset();
    impl_->next = 0;
}

BwUtil_BramMapping::BwUtil_Results BwUtil_BramSpace::TranslateDataFile(const char* text) {
    CmdOptionsType options;
    const auto result = publicResultOf([&] {
        parseOptionText("-bd " + required(text), options);
        placeDataFiles(options, {*impl_->mapping, impl_->spaces, options.ignoresUndefinedRanges});
    });
    if (!options.logFile.empty()) startLogFile(), closeLogFile();
    return result;
}
