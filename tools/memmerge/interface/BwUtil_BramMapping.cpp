#include "tools/memmerge/interface/BwUtil_BramMapping.h"

#include "tools/memmerge/engine/bmm/BmmParser.h"
#include "tools/memmerge/engine/bmm/BmmWriter.h"
#include "tools/memmerge/engine/options/OptionParser.h"
#include "tools/memmerge/interface/detail/State.h"

using namespace memmerge;
using Results = BwUtil_BramMapping::BwUtil_Results;

struct BwUtil_BramMapping_impl : SpaceCursor {
    std::unique_ptr<BwUtil_BramSpace> space;
};

BwUtil_BramMapping::BwUtil_BramMapping() : impl_(std::make_shared<BwUtil_BramMapping_impl>()) {
    setMessageFilter(kUsualMessages);
}

BwUtil_BramMapping::~BwUtil_BramMapping() = default;

Results BwUtil_BramMapping::OpenBramMapping(const char* partName, const char* bmmFileName) {
    return publicResultOf([&] {
        // The file's name may be a text of the old mapping.
        const SharedMapping old = std::exchange(impl_->mapping, nullptr);
        impl_->next = 0;
        if (!lookupDeviceTable(required(partName))) throw Failure{Result::UnknownDevice};
        CmdOptionsType options;
        setPartName(options, partName);
        addBmmFile(options, unquoted(bmmFileName));
        if (options.bmmFiles.empty()) fail(Result::BadOption, Message::MissingBmmFile);
        impl_->mapping = buildBmmMapping(options);
    });
}

std::uint32_t BwUtil_BramMapping::CountMappingSpaces() const {
    return impl_->mapping ? static_cast<std::uint32_t>(impl_->mapping->spaceCount()) : 0;
}

Results BwUtil_BramMapping::GetAddressSpace(std::int32_t count, const char* const* names,
                                            BwUtil_BramSpace*& space) {
    const std::unique_ptr<BwUtil_BramSpace> old = std::move(impl_->space);
    const Results result = publicResultOf([&] { impl_->space = impl_->select(kAllTypes, count, names); });
    space = impl_->space.get();
    return result;
}

Results BwUtil_BramMapping::ResetNextAddressSpace(std::uint32_t index) {
    return publicResultOf([&] { impl_->moveTo(index); });
}

Results BwUtil_BramMapping::CloseBramMapping(unsigned char writeAnnotatedFile) {
    if (!writeAnnotatedFile || !impl_->mapping) return kSuccess;
    return publicResultOf([&] { writeAnnotatedBmm(impl_->mapping->bmmFileName, *impl_->mapping, "_bd"); });
}
