// The writer of the format that a user's control file describes.
#include <algorithm>
#include <charconv>

#include "foundation/portability/files/Port_Env.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"
#include "tools/bitstream/prom/Bs_UserTemplate.h"
#include "tools/bitstream/prom/detail/Runs.h"

using namespace bitimage;

namespace {

std::string defaultControlFile() {
    constexpr char kName[] = "default.pft";
    const char* path = Port_Env::GetDataFileName(kName, true);
    if (!path) path = Port_Env::GetDataFileName(kName, false);
    return path ? path : kName;
}

// Only hexadecimal numbers have leading zeros.
void writeWord(OutputFile& out, const Bs_UserTemplate& layout, std::span<const std::uint8_t> word) {
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < word.size(); ++i) value = value << 8 | word[layout.byte_order[i]];
    char digits[sizeof "37777777777"];
    char* const end = std::to_chars(digits, std::end(digits), value, layout.base).ptr;
    const std::ptrdiff_t zeros = layout.base == 16 ? 2 * std::ssize(word) - (end - digits) : 0;
    out.took(std::copy(digits, end, std::fill_n(out.room(sizeof digits), zeros, '0')));
}

void writeItems(OutputFile& out, const Bs_UserTemplate& layout, std::span<const std::uint8_t> bytes) {
    if (!layout.begindata.empty()) out.write(layout.begindata + '\n');
    const std::string nextLine = layout.endline + '\n' + layout.beginline;
    for (std::int64_t item = 0; !bytes.empty(); ++item, bytes = bytes.subspan(layout.bytes_per_word)) {
        const bool lineIsFull = layout.items_per_line > 0 && item % layout.items_per_line == 0;
        out.write(item == 0 ? layout.beginline : lineIsFull ? nextLine : layout.item_separator);
        out.write(layout.item_prefix);
        writeWord(out, layout, bytes.first(layout.bytes_per_word));
        out.write(layout.item_suffix);
    }
    out.write(layout.endline_last + '\n');
    if (!layout.enddata.empty()) out.write(layout.enddata + '\n');
}

}  // namespace

BS_USERFILE::BS_USERFILE(const char* filename, const DARRAY_BS_PROMPTR* proms, const char* controlfile)
    : BS_PROMFILE(filename, proms), controlfile(controlfile ? controlfile : defaultControlFile()) {}

bool BS_USERFILE::write(std::int64_t start, std::int64_t end) {
    Bs_UserTemplate layout;
    if (layout.parse_template(controlfile.c_str()) != 0) {
        BS_MESSAGE.issueError("Unable to parse control file %s.\n", controlfile);
        return true;
    }
    const bool reverses = layout.shift_out_first == Bs_UserTemplate::kLsbFirst;
    if (reverses && !swap)
        BS_MESSAGE.issueWarning("The bits of each byte are reversed, as control file %s says.\n",
                                controlfile);
    swap = reverses;
    std::vector<Run> runs = runsWithin(proms, start, end);
    std::erase_if(runs, [](const Run& run) { return run.bytes.empty(); });
    std::int64_t size = padtoend ? std::max<std::int64_t>(end - start, 0) : 0;
    for (const Run& run : runs) size = std::max(size, run.end());
    const std::int64_t words = (size + layout.bytes_per_word - 1) / layout.bytes_per_word;
    const BS_BITSTREAM content = collect(runs, words * layout.bytes_per_word, fill, swap, checksum);
    return !writeFile(filename, [&](OutputFile& out) { writeItems(out, layout, content.bytes()); });
}
