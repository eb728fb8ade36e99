#include "engine/fpga/detail/Pel_StreamSummary.h"

#include "engine/fpga/detail/FamilyTable.h"
#include "engine/fpga/stream/Pel_BitStreamPacket.h"

namespace PelRT {
namespace {

constexpr std::uint32_t kFirstAlgorithm = 1;

bool hasIdcodeRegister12(std::uint32_t algorithmId) {
    return algorithmId == 5 || algorithmId == 6 || algorithmId == 8;
}

// Streams for the first of these families also configure the second, whose devices differ in the family code.
constexpr std::uint32_t kPlainFamily = 17;
constexpr std::uint32_t kFamilyWithMemory = 19;

bool streamIdcodeFitsDevice(std::uint32_t session, std::uint32_t streamIdcode, std::uint32_t deviceIdcode) {
    if (idcodesMatch(streamIdcode, deviceIdcode)) return true;
    return ((streamIdcode ^ deviceIdcode) & 0x1FFFFF) == 0 &&
           familyOf(session, streamIdcode).type == kPlainFamily &&
           familyOf(session, deviceIdcode).type == kFamilyWithMemory;
}

// How many packets of frames a stream for a device of this family code consists of.
struct FrameWrites {
    std::uint32_t familyCode, least, most;
};
constexpr FrameWrites kFrameWrites[] = {{3, 4, 4}, {5, 6, 12}, {6, 14, 52}};

}  // namespace

Pel_StreamSummary::Pel_StreamSummary(std::span<const std::uint8_t> stream, std::uint32_t algorithmId) {
    if (has16BitPackets(algorithmId))
        scan16BitPackets(stream, algorithmId);
    else
        scan32BitPackets(stream, algorithmId);
}

void Pel_StreamSummary::scan32BitPackets(std::span<const std::uint8_t> stream, std::uint32_t algorithmId) {
    enum { kFrameData = 2, kControl = 5, kLegacyOutput = 8, kMultiFrame = 10, kFrameLength = 11 };
    const std::int32_t idcodeRegister = hasIdcodeRegister12(algorithmId) ? 12 : 14;
    std::uint32_t control = 0;
    const auto packet = Pel_BitStreamPacket::create(stream, algorithmId);
    for (; !packet->isEnd(); packet->next()) {
        const std::int32_t address = packet->getRegister();
        if (packet->getType() == Pel_BitStreamPacket::Sync) ++syncWords_;
        if (address == kFrameData) ++frameDataWrites_;
        if (address == kControl) control = packet->getFirstDataWord();
        if (address == kLegacyOutput) ++legacyOutputWrites_;
        if (address == kMultiFrame) ++multiFrameWrites_;
        if (address == kFrameLength) frameLength_ = packet->getFirstDataWord();
        if (address == idcodeRegister) streamIdcode_ = packet->getFirstDataWord();
    }
    const std::uint32_t securityLevel = control >> (algorithmId == kFirstAlgorithm ? 7 : 4) & 3;
    readbackAllowed_ = securityLevel == 0;
    writeAllowed_ = securityLevel < 2;
}

void Pel_StreamSummary::scan16BitPackets(std::span<const std::uint8_t> stream, std::uint32_t algorithmId) {
    enum { kControl = 6, kIdcode = 14 };
    std::uint32_t control = 0;
    const auto packet = Pel_BitStreamPacket::create(stream, algorithmId);
    for (; !packet->isEnd(); packet->next()) {
        const std::int32_t address = packet->getRegister();
        if (address == kControl) control = packet->getFirstDataWord();
        if (address == kIdcode && streamIdcode_ == 0) {
            streamIdcode_ = packet->getDataWord(0) << 16 | packet->getDataWord(1);
        }
    }
    const std::uint32_t securityLevel = control >> 4 & 3;
    readbackAllowed_ = securityLevel == 0;
    writeAllowed_ = securityLevel < 3;
}

bool Pel_StreamSummary::fitsDevice(std::uint32_t session, std::uint32_t deviceIdcode) const {
    return streamIdcode_ != 0 ? streamIdcodeFitsDevice(session, streamIdcode_, deviceIdcode)
                              : hasGeometryOf(session, deviceIdcode);
}

// Only streams for the first algorithm name no device.
bool Pel_StreamSummary::hasGeometryOf(std::uint32_t session, std::uint32_t deviceIdcode) const {
    if (familyTableLookup(familyOf(session, deviceIdcode)) != kFirstAlgorithm) return false;
    // 18 bits for each row of the array and for two more, in words.
    if (frameLength_ != ((idcodeArraySize(deviceIdcode) + 2) * 18 + 31) / 32) return false;
    if (syncWords_ != 1 || legacyOutputWrites_ > 0) return false;
    for (const FrameWrites& row : kFrameWrites) {
        if (row.familyCode == idcodeFamilyCode(deviceIdcode)) {
            return frameDataWrites_ >= row.least && frameDataWrites_ <= row.most;
        }
    }
    return false;
}

}  // namespace PelRT
