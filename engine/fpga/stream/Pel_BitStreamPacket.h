#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <span>
#include <string>

namespace PelRT {

// The families whose packets consist of 16-bit words; all others have 32-bit ones. Algorithm ids are those of
// the family table.
constexpr bool has16BitPackets(std::uint32_t algorithmId) { return algorithmId == 4 || algorithmId == 7; }

// Walks through the packets of a configuration stream, which is given as it is shifted into a device: the
// bits of every byte in reversed order.
//
//     const auto packet = Pel_BitStreamPacket::create(stream, algorithmId);
//     for (; !packet->isEnd(); packet->next()) …
//
// The stream must outlive the walk. Words that make no sense are packets of one word; what a packet claims to
// hold beyond the end of the stream reads as 0.
class Pel_BitStreamPacket {
public:
    enum Kind { Unknown = 0, Noop = 1, Type1 = 2, Type2 = 4, Dummy = 8, Sync = 16 };

    static std::unique_ptr<Pel_BitStreamPacket> create(std::span<const std::uint8_t> stream,
                                                       std::uint32_t algorithmId);
    virtual ~Pel_BitStreamPacket() = default;

    bool isEnd() const { return position_ >= stream_.size(); }
    void next();

    // Byte offset of the packet in the stream.
    std::uint64_t getPosition() const { return position_; }
    Kind getType() const { return kind_; }
    // -1 for packets that go to no register.
    std::int32_t getRegister() const { return register_; }
    std::uint32_t getDataWord(std::uint32_t index) const;
    std::uint32_t getFirstDataWord() const { return getDataWord(0); }

    // The data of a long packet of configuration frames, as they stand in a configuration file; nothing for
    // other packets.
    void writeFrameData(std::ostream& out) const;
    // Offset, bits and meaning of the packet's headers and first data, a line for each word.
    virtual std::string dumpPacket() const = 0;

    // The frame data of a whole stream.
    static void extractFrameData(std::span<const std::uint8_t> stream, std::uint32_t algorithmId,
                                 std::ostream& out);
    // The text of all its packets.
    static void dumpStream(std::span<const std::uint8_t> stream, std::uint32_t algorithmId,
                           std::ostream& out);

protected:
    struct Format {
        unsigned wordBytes;
        std::int32_t frameDataRegister;
        const char* const* registerNames;  // kNamedRegisters of them, null where there is none
    };
    static constexpr std::int32_t kNamedRegisters = 15;

    Pel_BitStreamPacket(std::span<const std::uint8_t> stream, const Format& format)
        : stream_(stream), format_(format) {}

    virtual void decode() = 0;

    // 0 unless the whole word lies in the stream.
    std::uint32_t word(std::uint64_t position) const;
    const char* getRegisterName() const;
    // "012,345: 30008001  00110000000000001000000000000001"
    std::string dumpWord(std::uint64_t position) const;

    void setPlain(Kind kind, unsigned words);
    void setData(Kind kind, std::uint32_t address, unsigned headerWords, std::uint32_t count);

    std::uint64_t position_ = 0;
    std::uint32_t count_ = 0;  // data words

private:
    std::uint64_t dataPosition() const { return position_ + std::uint64_t{headerWords_} * format_.wordBytes; }

    std::span<const std::uint8_t> stream_;
    const Format& format_;
    Kind kind_ = Unknown;
    std::int32_t register_ = -1;
    unsigned headerWords_ = 0;
};

}  // namespace PelRT
