/*
 * Chooses the reader for a data file by its extension alone, without looking at the content. ELF
 * files go through the table reader, and text files through the memory reader with base 16 or 2.
 */
#include "tools/memmerge/engine/data/Bw_DataFile.h"

#include <algorithm>

#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/data/ElfFile.h"
#include "tools/memmerge/engine/data/MemFile.h"
#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {
namespace {

struct Extension {
    std::string_view text;
    DataFormat format;
};
// A name without an extension counts as ELF. Each extension belongs to one format, so the order
// doesn't matter.
constexpr Extension kExtensions[] = {
    {"", DataFormat::Elf},        {"elf", DataFormat::Elf},     {"drf", DataFormat::Elf},
    {"mem", DataFormat::HexText}, {"coe", DataFormat::HexText}, {"mif", DataFormat::BinaryText},
};

}  // namespace

DataFormat formatOfDataFile(const std::string& name) {
    const std::string extension = fileSpecType(name).extension;
    const auto* const found = std::ranges::find_if(
        kExtensions, [&](const Extension& e) { return platform::equalWithoutCase(e.text, extension); });
    // fail must not return, since found is used right after it.
    if (found == std::end(kExtensions)) fail(Result::UnknownFormat, Message::UnknownExtension, name);
    return found->format;
}

Bw_DataFile readDataFile(const std::string& name, const std::string& startText) {
    // Comes first, so an unknown extension is refused before the file is opened.
    const DataFormat format = formatOfDataFile(name);
    if (format == DataFormat::Elf) return dataOf(readElf32Tables(openInputFile(name, "+elf"), 0));
    return readMemFile(openTextFile(name, "+mem"), format == DataFormat::HexText ? 16 : 2, startText);
}

}  // namespace memmerge
