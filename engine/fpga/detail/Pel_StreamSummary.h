#pragma once

#include <cstdint>
#include <span>

namespace PelRT {

// What a configuration stream tells about the device that it was made for. The stream is given as it is
// shifted, the bits of every byte in reversed order.
class Pel_StreamSummary {
public:
    // `algorithmId` is that of the device to be configured.
    Pel_StreamSummary(std::span<const std::uint8_t> stream, std::uint32_t algorithmId);

    // Whether the stream was made for a device with this identification code: by the code in the stream, or
    // by the size of its frames where the family has none. The session knows the families.
    bool fitsDevice(std::uint32_t session, std::uint32_t deviceIdcode) const;
    bool isCompressed() const { return streamIdcode_ == 0 && multiFrameWrites_ > 0; }
    // What a device that is configured with the stream allows afterwards.
    bool readbackAllowed() const { return readbackAllowed_; }
    bool writeAllowed() const { return writeAllowed_; }

private:
    void scan32BitPackets(std::span<const std::uint8_t> stream, std::uint32_t algorithmId);
    void scan16BitPackets(std::span<const std::uint8_t> stream, std::uint32_t algorithmId);
    bool hasGeometryOf(std::uint32_t session, std::uint32_t deviceIdcode) const;

    std::uint64_t frameDataWrites_ = 0;
    std::uint64_t multiFrameWrites_ = 0;
    std::uint64_t legacyOutputWrites_ = 0;
    std::uint64_t syncWords_ = 0;
    std::uint32_t frameLength_ = 0;
    std::uint32_t streamIdcode_ = 0;  // 0: the stream names none
    bool readbackAllowed_ = false;
    bool writeAllowed_ = false;
};

}  // namespace PelRT
