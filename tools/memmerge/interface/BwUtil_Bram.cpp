#include "tools/memmerge/interface/BwUtil_Bram.h"

#include "tools/memmerge/engine/bmm/Phrases.h"
#include "tools/memmerge/engine/output/InitStrings.h"
#include "tools/memmerge/interface/detail/State.h"

using namespace memmerge;
using Results = BwUtil_Bram::Results;

const char* BwUtil_Bram::GetMappingFileName() const { return impl_->mapping->bmmFileName.c_str(); }

const char* BwUtil_Bram::GetLogicalType() const {
    return (impl_->logicalType = formatLogicalType(impl_->lane)).c_str();
}

const char* BwUtil_Bram::GetInstanceName() const { return impl_->lane.name.c_str(); }

const char* BwUtil_Bram::GetLocation() const {
    if (impl_->lane.locKind != Constraint::Loc) return nullptr;
    return (impl_->location = formatLocation(impl_->lane)).c_str();
}

Results BwUtil_Bram::SetLocation(const char* location) {
    constexpr std::string_view kSitePrefix = "RAMB";
    if (!location) return BwUtil_BramMapping::kBadDefinition;
    std::string_view text = location;
    if (!text.starts_with(kSitePrefix)) return BwUtil_BramMapping::kNoMoreBrams;
    text.remove_prefix(std::min(text.size(), text.find_first_not_of("0123456789_", kSitePrefix.size())));

    BitLaneType& lane = impl_->lane;
    if (lane.locKind == Constraint::Loc) {
        listError(Message::LocationIsFixed, lane.name, lane.location.column, lane.location.row, text.data());
        return BwUtil_BramMapping::kLocationIsFixed;
    }
    const std::optional<Location> parsed = readLocation(text).location;
    if (!parsed) return BwUtil_BramMapping::kBadDefinition;
    lane.location = *parsed;
    lane.locKind = Constraint::Placed;
    return BwUtil_BramMapping::kSuccess;
}

std::uint32_t BwUtil_Bram::GetInitStringCount() const {
    return static_cast<std::uint32_t>(impl_->stringCount);
}

Results BwUtil_Bram::GetNextInitString(const char*& name, const char*& value) {
    name = value = nullptr;
    if (impl_->nextString == impl_->stringCount) return BwUtil_BramMapping::kNoMoreBrams;
    return publicResultOf([&] {
        warnOfLosses(*impl_->mapping);
        const InitString init = initString(impl_->lane, impl_->nextString++);
        name = (impl_->stringName = init.name()).c_str();
        value = (impl_->stringValue = init.digits).c_str();
    });
}

void BwUtil_Bram::ResetNextInitString() { impl_->nextString = 0; }

const char* BwUtil_Bram::GetMEMInitFileName() const {
    return impl_->lane.initFile.empty() ? GetMEMInputFileName() : impl_->lane.initFile.c_str();
}

const char* BwUtil_Bram::GetMEMInputFileName() const { return nullIfEmpty(impl_->lane.inputFile); }

Results BwUtil_Bram::SetMEMInputFileName(const char* fileName) {
    return publicResultOf([&] {
        BitLaneType& lane = impl_->lane;
        if (!fileName || !*fileName || lane.inputFile == fileName) return;
        if (!lane.inputFile.empty())
            listWarning(Message::InitFileReplaced, lane.name, lane.inputFile, fileName);
        lane.inputFile = fileName;
    });
}
