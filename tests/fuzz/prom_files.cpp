#include "tests/fuzz/formats.h"
#include "tests/support/TestFolder.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"

namespace {

// Where what was read is written again.
std::string outputFile() {
    static const platform::TestFolder folder;
    return folder / "out";
}

}  // namespace

std::vector<std::string> bitFileSeeds() {
    const platform::TestFolder folder;
    const auto file =
        BS_BITFILE::newbitfile("top;Encrypt=yes;numkeys=2;Key0=AB", "tornel4", "4tlx25fg676", 16, 2);
    file->typeText = "mask";
    file->stream.addvalue(0xFFFFFFFFAA995566, 64);
    std::vector<std::string> seeds;
    for (const BS_BITFORMAT form : {BS_NEO, BS_RBT, BS_3K, BS_4K}) {
        file->dump((folder / "seed").c_str(), form);
        seeds.push_back(folder.read("seed"));
    }
    return seeds;
}

void readBitFile(std::string_view, const char* path) {
    char *part, *date;
    std::int64_t bits;
    BS_BITFILE::getfileheader(path, &part, &bits, &date);
    delete[] part;
    delete[] date;
    const auto file = BS_BITFILE::loadnewbitfile(path);
    if (!file) return;
    file->printinfo();
    for (const BS_BITFORMAT form : {BS_NEO, BS_RBT, BS_3K, BS_4K, BS_1532})
        file->dump(outputFile().c_str(), form);
}

std::vector<std::string> promFileSeeds() {
    return {":020000040000FA\n:04001000AA559966EE\r\n:0400000500000000F7\n:00000001FF\n",
            "S1070010AA559966EA\n\nS20500FFFF629A\nS804000000FB\n", "/00100405AA5599663C\n/00000000\n",
            "aa559966\r\n012\n"};
}

void readPromFile(std::string_view, const char* path) {
    if (const auto file = make_promfile(path)) file->read();
}

std::vector<std::string> promTemplateSeeds() {
    return {
        "; all\nbegindata = \"a\\n\\\"\nb\"\nenddata =\n\"z\"\nitem_prefix = \"0x\"\nendline = \",\"\n"
        "items_per_line = 2\nformat = \"oct\"\nshift_out_first = \"msb\"\n",
        "bytes_per_word = 4\nbyte_order = 3, 2 0x1, 0\n"};
}

void readPromTemplate(std::string_view, const char* path) {
    DARRAY_BS_PROMPTR images;
    BS_PROM& image = *images.emplace_back(BS_PROM::create(BS_PROM_USER, true, 3));
    image.data.addvalue(0xFFFFFFFFAA995566, 64);
    image.settleend();
    BS_USERFILE(outputFile().c_str(), &images, path).writeall();
}
