/*
 * Reads a data file once, in the constructor, and answers every later question from the parsed
 * result. Program sections and named sections are two lists with the same type of entry, so
 * sectionAt does the index check for both. Copies of the object share one impl_, which works
 * because nothing changes it after construction.
 */
#include "tools/memmerge/datautil/BwUtil_Data_Utils.h"

#include <algorithm>

#include "foundation/portability/Port_StartUp.h"
#include "tools/memmerge/engine/data/Bw_DataFile.h"
#include "tools/memmerge/engine/messages/Messages.h"

using memmerge::DataSectionInfo;

struct BwUtil_Data_Utils_impl {
    memmerge::Bw_DataFile file;
};

namespace {

const DataSectionInfo& sectionAt(const std::vector<DataSectionInfo>& sections, std::uint32_t index) {
    // Answers for an index past the end. It is static because a reference to it is returned.
    static const DataSectionInfo none;
    return index < sections.size() ? sections[index] : none;
}

}  // namespace

BwUtil_Data_Utils::BwUtil_Data_Utils(const char* fileName, DataDumpType,
                                     BwUtil_BramMapping::BwUtil_Results* result)
    : impl_(std::make_shared<BwUtil_Data_Utils_impl>()) {
    // The assignment happens only after readDataFile has returned, so if that throws, the file
    // stays as it was default-made. A null name is read as an empty one.
    const memmerge::Result outcome =
        memmerge::resultOf([&] { impl_->file = memmerge::readDataFile(fileName ? fileName : ""); });
    // The cast carries the number over as it is, so the two enums must agree in their values.
    if (result) *result = static_cast<BwUtil_BramMapping::BwUtil_Results>(outcome);
}

BwUtil_Data_Utils::~BwUtil_Data_Utils() = default;

const char* BwUtil_Data_Utils::GetDataFileName() const { return impl_->file.fileName.c_str(); }

const char* BwUtil_Data_Utils::GetDataFileExtension() const {
    // For "a.elf" the dot is at 1 and the answer starts at 2, "elf". Without a dot, npos + 1 wraps
    // to 0 and the whole name is the answer. The pointer leads into the stored name.
    return GetDataFileName() + (impl_->file.fileName.rfind('.') + 1);
}

BwUtil_Data_Utils::BootAddressStyle BwUtil_Data_Utils::GetDataFileStatupAddressStyle() const {
    return impl_->file.startupAddress ? kEntryAddress : kNoBootAddress;
}

std::uint32_t BwUtil_Data_Utils::GetDataFileStatupAddressValue() const {
    // An entry address of 0 looks the same as none; only the style tells them apart.
    return impl_->file.startupAddress.value_or(0);
}

void BwUtil_Data_Utils::GetProgramSectionAddressRange(std::uint32_t& lowest, std::uint32_t& highest) const {
    // The limits start crosswise, so that the first section sets them both.
    lowest = UINT32_MAX;
    highest = 0;
    for (const DataSectionInfo& section : impl_->file.programSections) {
        lowest = std::min(lowest, section.loadAddress);
        // The last address is inclusive: 0x10 bytes at 0x1000 end at 0x100F. A section up to the
        // top of the address space works too, as 0xFFFFFFF0 + 0x10 wraps to 0 and the 1 taken off
        // gives 0xFFFFFFFF.
        highest = std::max(highest, section.loadAddress + section.byteCount - 1);
    }
}

std::uint32_t BwUtil_Data_Utils::GetProgramSectionCount() const {
    return static_cast<std::uint32_t>(impl_->file.programSections.size());
}

std::uint32_t BwUtil_Data_Utils::GetProgramSectionLoadAddress(std::uint32_t index) const {
    return sectionAt(impl_->file.programSections, index).loadAddress;
}

std::uint32_t BwUtil_Data_Utils::GetProgramSectionVirtualAddress(std::uint32_t index) const {
    return sectionAt(impl_->file.programSections, index).virtualAddress;
}

const std::uint8_t* BwUtil_Data_Utils::GetProgramSectionBufferAddress(std::uint32_t index) const {
    return sectionAt(impl_->file.programSections, index).bytes;
}

std::uint32_t BwUtil_Data_Utils::GetProgramSectionbufferByteSize(std::uint32_t index) const {
    return sectionAt(impl_->file.programSections, index).byteCount;
}

std::uint32_t BwUtil_Data_Utils::GetSectionCount() const {
    return static_cast<std::uint32_t>(impl_->file.sections.size());
}

std::uint32_t BwUtil_Data_Utils::GetSectionLoadAddress(std::uint32_t index) const {
    return sectionAt(impl_->file.sections, index).loadAddress;
}

std::uint32_t BwUtil_Data_Utils::GetSectionVirtualAddress(std::uint32_t index) const {
    return sectionAt(impl_->file.sections, index).virtualAddress;
}

const std::uint8_t* BwUtil_Data_Utils::GetSectionBufferAddress(std::uint32_t index) const {
    return sectionAt(impl_->file.sections, index).bytes;
}

std::uint32_t BwUtil_Data_Utils::GetSectionbufferByteSize(std::uint32_t index) const {
    return sectionAt(impl_->file.sections, index).byteCount;
}

const char* BwUtil_Data_Utils::GetSectionName(std::uint32_t index) const {
    // The entry that sectionAt gives for a bad index would lead to a text that isn't null, so the
    // index is checked here. Null thus means no such section, while a section without a name gives
    // an empty text.
    return index < GetSectionCount() ? impl_->file.sections[index].name.c_str() : nullptr;
}
