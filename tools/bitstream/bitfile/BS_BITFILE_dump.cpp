// Writes the forms of bit files.
#include <algorithm>
#include <array>
#include <cstring>

#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portability/text/UT_STR.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/bitfile/detail/Forms.h"
#include "tools/bitstream/detail/DeviceData.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"
#include "tools/bitstream/isc/Bs_IscFile.h"
#include "utilities/text/UT_TIMESTAMP.h"

using namespace bitimage;

namespace {

constexpr std::size_t kLongestTaggedText = UINT16_MAX - 1;
// Keys that a file only claims to have are written, too, so its word must not fill the disk.
constexpr int kMostKeys = 1024;

std::string bigEndian(std::int64_t value, int size) {
    std::string bytes;
    while (size-- > 0) bytes += static_cast<char>(value >> 8 * size);
    return bytes;
}

std::string fixedField(std::string text, std::size_t size) {
    text.resize(size);
    return text;
}

std::string taggedField(char tag, const std::string& text) {
    return tag + bigEndian(std::ssize(text) + 1, 2) + text + '\0';
}

void writeNeo(OutputFile& out, BS_BITFILE& file) {
    std::string header(1, kNeoLead);
    for (const std::string& text : {file.designName, file.archName, file.partName, file.dateText})
        header += text + '\0';
    out.write(header + bigEndian(file.rows, 4) + bigEndian(file.cols, 4) +
              bigEndian(file.getnumstreambits(), 4));
    out.write(file.stream.bytes());
}

void writeFixed(OutputFile& out, BS_BITFILE& file) {
    const std::int64_t now = UT_TIME::Time();
    out.write(kFixedLead);
    out.write(fixedField(file.partName, kFixedNameSize));
    out.write(fixedField(localTime("%y/%m/%d", now), kFixedDateSize));
    out.write(fixedField(localTime("%H:%M:%S", now), kFixedDateSize));
    out.write(fixedField(file.designName, kFixedNameSize));
    out.write(fixedField("", kFixedSpareSize));
    BS_BITSTREAM blocks;
    blocks.addbyte(static_cast<std::uint8_t>(file.stream.getnumbytes() / kFixedBlockSize + 1));
    blocks.addstream(&file.stream);
    blocks.padto(8 * kFixedBlockSize, 1);
    out.write(blocks.bytes());
}

void writeTagged(OutputFile& out, BS_BITFILE& file) {
    const std::int64_t now = UT_TIME::Time();
    out.write(kTaggedLead);
    out.write(taggedField('a', file.designName));
    out.write(taggedField('b', file.partName));
    out.write(taggedField('c', localTime("%Y/%m/%d", now)));
    out.write(taggedField('d', localTime("%H:%M:%S", now)));
    out.write('e' + bigEndian(file.stream.getnumbytes(), 4));
    out.write(file.stream.bytes());
}

// How many bits the lines of the text form have, one line after the other.
class LineLengths {
public:
    explicit LineLengths(BS_BITFILE& file)
        : length_(file.getlinelen()),
          followsFrames_(length_ == file.getrawlinelen()),
          header_(file.getrawheaderlen()),
          frames_(file.cols) {}

    std::int64_t next() {
        const std::int64_t line = line_++;
        const std::int64_t length = !followsFrames_   ? length_
                                    : line == 0       ? header_
                                    : line <= frames_ ? length_
                                                      : 0;
        return length > 0 ? length : kRest;
    }

private:
    static constexpr std::int64_t kRest = INT64_MAX;

    const int length_;
    const bool followsFrames_;  // the header has a line, each frame one, and the rest one
    const int header_;
    const int frames_;
    std::int64_t line_ = 0;
};

constexpr auto kDigitsOfBytes = [] {
    std::array<std::array<char, 8>, 256> digits{};
    for (std::size_t byte = 0; byte < digits.size(); ++byte) {
        for (int bit = 0; bit < 8; ++bit) digits[byte][bit] = byte & 0x80 >> bit ? '1' : '0';
    }
    return digits;
}();

void writeDigits(OutputFile& out, std::span<const std::uint8_t> bytes, LineLengths lengths) {
    std::vector<char> digits(kPieceSize);
    std::int64_t leftInLine = lengths.next();
    while (!bytes.empty()) {
        const auto piece = bytes.first(std::min(bytes.size(), digits.size() / 8));
        bytes = bytes.subspan(piece.size());
        for (std::size_t i = 0; i < piece.size(); ++i)
            std::memcpy(&digits[8 * i], &kDigitsOfBytes[piece[i]], 8);
        for (std::string_view text(digits.data(), 8 * piece.size()); !text.empty();) {
            if (leftInLine == 0) {
                out.write("\n");
                leftInLine = lengths.next();
            }
            const std::string_view part = text.substr(0, leftInLine);
            out.write(part);
            text.remove_prefix(part.size());
            leftInLine -= std::ssize(part);
        }
    }
    out.write("\n");
}

void writeText(OutputFile& out, BS_BITFILE& file) {
    out.write(kTextTitle);
    out.write("\nCreated by Dedudivid " DORVEL_RELEASE "\n");
    out.write("Design name: \t" + file.designName + '\n');
    out.write("Architecture:\t" + file.archName + '\n');
    out.write("Part:        \t" + file.partName + '\n');
    if (!file.typeText.empty()) out.write("Type:        \t" + file.typeText + '\n');
    out.write("Date:        \t" + std::string(trimmed(file.dateText)) + '\n');
    out.write("Bits:        \t" + std::to_string(file.getnumstreambits()) + '\n');
    writeDigits(out, file.stream.bytes(), LineLengths(file));
}

using IscSection = void (Bs_IscFile::*)(Port::Stream*, BS_BITFILE*);

void writeIsc(Port::Stream& out, BS_BITFILE& file, IscSection section) {
    const PM_PIC part = identifyPart(file.partName);
    const UT_TIMESTAMP now;
    Bs_IscFile isc;
    isc.print_1532_header(&out, &now, part.find_external_device(part.get_device()).c_str(),
                          part.get_package());
    (isc.*section)(&out, &file);
    isc.print_trailer(&out);
    isc.print_dft_crc(&out);
}

void writeIscData(OutputFile& out, BS_BITFILE& file) {
    writeIsc(out.stream(), file, &Bs_IscFile::print_prgm_data_fpga);
}

bool writeIscKeys(BS_BITFILE& file) {
    Port::FileName name(file.fileName.c_str());
    name.SetBase(name.GetBase() + "_key");
    name.SetExtension("isc");
    const std::string path = name.GetName().c_str();
    if (const int count = UT_STR::AToI(file.getoption("numkeys")); count > kMostKeys) {
        BS_MESSAGE.issueError("File %s is not written: no device has %d keys.\n", path, count);
        return false;
    }
    OutputFile keys(path, OutputFile::Readers::OwnerOnly);
    if (!keys.isOpen()) {
        BS_MESSAGE.issueError("Unable to write encryption key programming file \"%s\".\n", path);
        return false;
    }
    writeIsc(keys.stream(), file, &Bs_IscFile::print_prgm_key);
    return keys.finish();
}

bool isEncrypted(BS_BITFILE& file) {
    const char* const encrypt = file.getoption("encrypt");
    return encrypt && equalWithoutCase(encrypt, "yes");
}

struct Writer {
    BS_BITFORMAT form;
    void (*write)(OutputFile&, BS_BITFILE&);
    std::int64_t mostBytes;
};
constexpr Writer kWriters[] = {
    {BS_NEO, writeNeo, INT32_MAX / 8},
    {BS_RBT, writeText, INT64_MAX},
    {BS_3K, writeFixed, UINT8_MAX* kFixedBlockSize - 1},
    {BS_4K, writeTagged, UINT32_MAX},
    {BS_1532, writeIscData, INT64_MAX},
    {BS_BIN, [](OutputFile& out, BS_BITFILE& file) { out.write(file.stream.bytes()); }, INT64_MAX},
};

// What keeps this form from holding the names of design and part; null when it can. A part whose name was cut
// would be another one.
const char* obstacleToNames(BS_BITFORMAT form, const BS_BITFILE& file) {
    const auto exceeds = [&](std::size_t longest) {
        return file.partName.size() > longest || (form == BS_4K && file.designName.size() > longest);
    };
    if ((form == BS_4K && exceeds(kLongestTaggedText)) || (form == BS_3K && exceeds(kFixedNameSize)))
        return "The name of the design or part is too long for bitfile %s.\n";
    if (form == BS_RBT && file.designName.find('\n') != std::string::npos)
        return "The name of the design has more than one line, which bitfile %s can't hold.\n";
    return nullptr;
}

// False after an error message.
bool canWrite(const Writer& writer, const BS_BITFILE& file) {
    if (file.stream.getnumbytes() > writer.mostBytes) {
        BS_MESSAGE.issueError("Bitfile %s would have %d configuration bytes, but its form holds only %d.\n",
                              file.fileName, file.stream.getnumbytes(), writer.mostBytes);
        return false;
    }
    if (const char* const obstacle = obstacleToNames(writer.form, file)) {
        BS_MESSAGE.issueError(obstacle, file.fileName);
        return false;
    }
    if (writer.form == BS_3K && file.designName.size() > kFixedNameSize) {
        BS_MESSAGE.issueWarning("Of the design's name, which may hold options, bitfile %s keeps only '%s'.\n",
                                file.fileName, file.designName.substr(0, kFixedNameSize));
    }
    if (writer.form != BS_1532) return true;
    Bs_IscFile::require_writer(file.getfamily());
    if (identifyPart(file.partName).get_device()) return true;
    BS_MESSAGE.issueError("Invalid part %s in bitfile %s.\n", file.partName, file.fileName);
    return false;
}

// A form that nobody knows gives an empty file.
bool writeInItsForm(BS_BITFILE& file) {
    const Writer* const writer = std::ranges::find(kWriters, file.format, &Writer::form);
    if (writer == std::end(kWriters)) {
        writeFile(file.fileName, [](OutputFile&) {});
        return false;
    }
    return canWrite(*writer, file) &&
           writeFile(file.fileName, [&](OutputFile& out) { writer->write(out, file); });
}

}  // namespace

void BS_BITFILE::dump(const char* file, BS_BITFORMAT form) {
    fileName = std::string(file ? file : "");
    format = form;
    if (form != BS_RBT) asciiTarget = false;
    if (configMap) map2stream();
    if (std::ssize(stream.bytes()) < stream.getnumbytes()) stream.setnumbits(stream.getnumbits(), true);
    const bool needsKeys = form == BS_1532 && isEncrypted(*this);
    if (!writeInItsForm(*this) || (needsKeys && !writeIscKeys(*this))) format = BS_UNKNOWN;
}
