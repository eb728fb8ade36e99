#include "tools/memmerge/interface/BwUtil_BMMMapping.h"

#include "tools/memmerge/engine/bmm/BmmParser.h"
#include "tools/memmerge/engine/bmm/BmmWriter.h"
#include "tools/memmerge/interface/detail/State.h"

using namespace memmerge;
using Results = BwUtil_BMMMapping::Results;

namespace {

std::vector<std::string> namesIn(const AddressMappingType& mapping) {
    std::vector<std::string> names;
    for (const AddressMapType& map : mapping.maps()) {
        if (map.isNamed() && !map.spaces.empty()) names.push_back(map.name);
        for (const AddressSpaceDefType* const space : map.spaces) names.push_back(space->name);
    }
    return names;
}

}  // namespace

BwUtil_BMMMapping::BwUtil_BMMMapping(BwUtil_Parameter_Set* parameters, BwUtil_Message_Callback,
                                     Results* result)
    : impl_(std::make_shared<BwUtil_BMMMapping_impl>()) {
    const Results outcome = publicResultOf([&] {
        if (!parameters) throw Failure{Result::BadDefinition};
        const CmdOptionsType& options = parameters->impl_->options;
        setMessageFilter(options.messageFilter);
        impl_->mapping = buildBmmMapping(options);
    });
    if (result) *result = outcome;
}

BwUtil_BMMMapping::~BwUtil_BMMMapping() = default;

std::uint32_t BwUtil_BMMMapping::GetAddressSpaceNames(const char* const*& names) {
    if (!impl_->names)
        impl_->names.emplace().assign(impl_->mapping ? namesIn(*impl_->mapping) : std::vector<std::string>());
    return impl_->names->show(names);
}

Results BwUtil_BMMMapping::GetAddressSpace(std::uint32_t typeMask, std::int32_t count,
                                           const char* const* names, BwUtil_BramSpace*& space) {
    const std::unique_ptr<BwUtil_BramSpace> old(std::exchange(space, nullptr));
    return publicResultOf([&] { space = impl_->select(typeMask, count, names).release(); });
}

Results BwUtil_BMMMapping::ResetNextAddressSpace(std::uint32_t index) {
    return publicResultOf([&] { impl_->moveTo(index); });
}

Results BwUtil_BMMMapping::Create_Annotated_BMM_File(const char* suffix) {
    if (!impl_->mapping) return BwUtil_BramMapping::kSuccess;
    return publicResultOf(
        [&] { writeAnnotatedBmm(impl_->mapping->bmmFileName, *impl_->mapping, suffix ? suffix : ""); });
}
