#include "tools/memmerge/engine/bitstream/BitFile.h"

#include "platform/ByteReader.h"
#include "tools/memmerge/engine/bitstream/Dump.h"
#include "tools/memmerge/engine/bitstream/Rewrite.h"
#include "tools/memmerge/engine/files/FileNames.h"

namespace memmerge {
namespace {

// The first byte of the file.
constexpr char kTaggedForm = 0, kOlderForm = 0x19;
constexpr std::size_t kReservedBytes = 8;

// The count includes a NUL at the end.
std::string readCountedText(platform::ByteReader& in) {
    const std::string_view text = in.text(in.u16BigEndian());
    return std::string(text.substr(0, text.find('\0')));
}

std::string readTaggedText(platform::ByteReader& in) {
    in.u8();
    return readCountedText(in);
}

std::string readZText(platform::ByteReader& in) {
    std::string text;
    while (const std::uint8_t byte = in.u8()) text += static_cast<char>(byte);
    return text;
}

BitHeaderType readTaggedHeader(platform::ByteReader& in) {
    readCountedText(in);
    in.u16();
    BitHeaderType header{readTaggedText(in), readTaggedText(in), readTaggedText(in)};
    header.stamp += ' ' + readTaggedText(in);
    in.u8();
    header.byteCount = in.u32BigEndian();
    return header;
}

BitHeaderType readOlderHeader(platform::ByteReader& in) {
    in.u8();
    const std::string design = readZText(in);
    readZText(in);
    BitHeaderType header{design, readZText(in), readZText(in)};
    in.skip(kReservedBytes);
    header.byteCount = in.u32BigEndian() / 8;
    return header;
}

bool mayHaveHeader(std::span<const std::uint8_t> bytes) {
    return bytes.empty() || bytes.front() == kTaggedForm || bytes.front() == kOlderForm;
}

// Nothing when the header or the data that it counts are cut short.
std::optional<BitHeaderType> readBitHeader(std::span<const std::uint8_t> bytes) {
    platform::ByteReader in(bytes);
    const bool isOlder = !bytes.empty() && bytes.front() == kOlderForm;
    BitHeaderType header = isOlder ? readOlderHeader(in) : readTaggedHeader(in);
    header.size = in.position();
    in.skip(header.byteCount);
    if (in.failed()) return std::nullopt;
    return header;
}

void printBitHeader(TextOutput& output, const std::string& fileName, const BitHeaderType& header) {
    output.write("Dorvel BIT Dedudivid\n");
    output.print("File:        \t%s\n", fileName);
    output.print("Design name: \t%s\n", header.design);
    output.print("Part:        \t%s\n", header.part);
    output.print("Date:        \t%s\n", header.stamp);
    output.print("Bits:        \t%ld\n\n", std::uint64_t{header.byteCount} * 8);
}

}  // namespace

BitFile openBitFile(const std::string& name) {
    InputFile file = openInputFile(name, "+bit");
    if (!mayHaveHeader(file.bytes())) fail(Result::UnknownFormat, Message::CorruptedFile, file.name);
    std::optional<BitHeaderType> header = readBitHeader(file.bytes());
    if (!header) fail(Result::EndOfData, Message::CorruptedFile, file.name);
    const DeviceTableType* const device = lookupDeviceTable(header->part);
    if (!device) fail(Result::UnknownDevice, Message::UnknownBitFileDevice, header->part);
    return {std::move(file), std::move(*header), device};
}

std::span<std::uint8_t> configurationData(std::span<std::uint8_t> image, const DeviceTableType& device) {
    const std::optional<BitHeaderType> header = mayHaveHeader(image) ? readBitHeader(image) : std::nullopt;
    const DeviceTableType* const named = header ? lookupDeviceTable(header->part) : nullptr;
    if (!named) return image;
    if (named != &device) fail(Result::UnknownDevice, Message::UnknownBitFileDevice, header->part);
    return image.subspan(header->size, header->byteCount);
}

void rewriteBitFile(const std::string& inputName, const std::string& outputName,
                    const AddressMappingType& mapping, ProgressFunction progress) {
    BitFile bits = openBitFile(inputName);
    const std::string leftOut = rewriteBitImage(*bits.device, bits.data(), mapping, progress, bits.file.name);
    if (!leftOut.empty()) fail(Result::NotLocated, Message::Verbatim, leftOut);
    const std::string name =
        outputName.empty() ? composeFileName(inputName, "+bit", "_rp") : composeFileName(outputName, "+bit");
    replaceFile(name, bits.file.content, Message::FileNotFound);
}

void dumpBitFile(const std::string& name, TextOutput& output, std::uint32_t flags,
                 const AddressMappingType* mapping) {
    BitFile bits = openBitFile(name);
    if (!(flags & kHeadlessDump)) {
        writeListingBanner(output, "", Port::formatted("\n\n%s BIT file dump.\n", "Memweave"));
        printBitHeader(output, bits.file.name, bits.header);
    }
    dumpBitImage(*bits.device, bits.data(), mapping, flags, output, bits.file.name);
}

}  // namespace memmerge
