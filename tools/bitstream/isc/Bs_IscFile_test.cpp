#include "tools/bitstream/isc/Bs_IscFile.h"

#include "foundation/portstd/Port_Printf.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using testing::HasSubstr;

constexpr std::int64_t kBlock = 0x100000;

// Bit by bit, which the writers don't do.
std::string dataCrcLine(const std::string& bytes) {
    Bs_IscFile isc;
    for (const char digit : digitsOf(streamOf(bytes))) isc.computeDataCrc(digit == '1');
    return Port::formatted("\t\tdata_CRC (%x)\n", isc.DataCrc_result());
}

std::string repeated(const std::string& text, int times) {
    return times == 0 ? "" : text + repeated(text, times - 1);
}

class IscFile : public InFolder {
protected:
    // What stands between header and trailer, of a file whose transmission CRC is right.
    std::string sectionsOf(const std::string& name) {
        const std::string text = folder.read(name);
        const std::size_t first = text.find("\t\t)\n") + 4, trailer = text.rfind(")\n");
        Bs_IscFile check;
        check.dft_crc_buffer(text.substr(0, trailer + 2));
        EXPECT_EQ(text.substr(trailer + 2), Port::formatted("%x\n", check.transmission_crc_result()));
        return text.substr(first, trailer - first);
    }

    std::string promSections(const char* part, const DARRAY_BS_PROMPTR& images, std::int64_t start,
                             std::int64_t end) {
        BS_IEEEFILE file("p.isc", &images, part);
        file.fill = 0xFF;
        EXPECT_FALSE(file.write(start, end));
        return sectionsOf("p.isc");
    }
};

TEST_F(IscFile, ChecksGiveTheirKnownValues) {
    Bs_IscFile isc;
    isc.dft_crc_buffer("1234\r\n56789\n");
    EXPECT_EQ(isc.transmission_crc_result(), 0x906E);
    EXPECT_THAT(dataCrcLine(fromHex("AA55996601")), HasSubstr("(8b3ce6d9)"));
    std::string swapped;
    for (int i = 0; i < 4; ++i) Bs_IscFile::bitSwap("1b7?", i, swapped);
    EXPECT_EQ(swapped, "8DEF");
    EXPECT_EQ(Bs_IscFile::cvt_ctoi('c'), 12);
    EXPECT_EXIT(Bs_IscFile::cvt_ctoi('g'), testing::ExitedWithCode(1), "Invalid Hex char 'g'");
}

TEST_F(IscFile, HoldsAConfigurationInTheItemsOfItsFamily) {
    const std::string bytes = fromHex("8001" + std::string(64, '0') + "C0"), zeros(16, '0');
    const std::tuple<const char*, const char*, std::string> cases[] = {
        {"tornel", "t600",
         "Initialize (\n\t\t03" + std::string(30, '0') + "\n\t\t" + zeros + zeros + "\n\t\t008001"},
        {"tornel2", "2t1000", "Repeat (\n\t\t" + repeated(zeros + ", ", 3) + "\n\t\tFFFFFFFFFF030000"},
        {"tornel6", "6tlx240t",
         "Repeat (\n\t\t00008001, " + repeated("00000000, ", 5) + "\n\t\t00000000, 00000000, FF030000"},
        {"brisca3a", "3b700a",
         "Repeat (\n\t\t8001, " + repeated("0000, ", 11) + "\n\t\t" + repeated("0000, ", 5) + "FF03"},
    };
    for (const auto& [architecture, part, items] : cases) {
        const auto file = BS_BITFILE::newbitfile("top", architecture, part, 1, 1);
        file->stream = streamOf(bytes);
        file->dump("f.isc", BS_1532);
        EXPECT_EQ(sectionsOf("f.isc"),
                  "Data\t\tarray (\n\t\t" + items + ")\n" + dataCrcLine(bytes) + "\t)\n");
    }
    EXPECT_EQ(folder.size(), 1);
    EXPECT_EXIT(BS_BITFILE::newbitfile("top", "dq4000", "none", 1, 1)->dump("f.isc", BS_1532),
                testing::ExitedWithCode(1), "IEEE 1532");
}

TEST_F(IscFile, KeysGoToAFileThatOnlyItsOwnerReads) {
    const auto file =
        BS_BITFILE::newbitfile("top;Encrypt=Yes;numkeys=4;Key0=AB;Keyseq0=first;Keyseq2=M;Keyseq3=l",
                               "tornel2", "dq2t1000-4fg256", 1, 1);
    folder.write("v1.0/top_key.isc", "old");
    file->dump("v1.0/top", BS_1532);
    EXPECT_EQ(file->format, BS_1532);
    EXPECT_EQ(sectionsOf("v1.0/top_key.isc"),
              "Data\t\tkey (\n\t\tInitialize (\n\t\t01AB)\n\t\tRepeat (\n"
              "\t\t0000000000000000, 0200000000000000, \n\t\t0300000000000000)\n\t)\n");
    EXPECT_EQ(std::filesystem::status("v1.0/top_key.isc").permissions(), std::filesystem::perms(0600));
    EXPECT_THAT(folder.read("v1.0/top"),
                testing::ContainsRegex(
                    "^IEEE_1532_Data\n\\(Header\t\t\\(STD_Version STD_1532_2001\n"
                    "\t\tCreation_Date [0-9]{8}\\.[0-9]{4}\n\t\tCreator  \"Release .* Dedudivid .*\"\n"
                    "\t\tEntity dq2t1000_fg256\n\t\t\\)\nData"));
}

TEST_F(IscFile, AnAbsurdNumberOfKeysIsRefused) {
    const auto file = BS_BITFILE::newbitfile("top;Encrypt=Yes;numkeys=2000000000", "tornel2", "2t1000", 1, 1);
    file->dump("top.isc", BS_1532);
    EXPECT_EQ(file->format, BS_UNKNOWN);
    EXPECT_THAT(said(), HasSubstr("top_key.isc is not written"));
}

TEST_F(IscFile, HoldsAPromInChunksByAddress) {
    const auto images = imagesOf(BS_PROM_IEEE, {{0x201, "\x80"}, {0, "\x01\x02"}});
    const std::string content = "\x01\x02" + std::string(0x1FF, '\xFF') + "\x80";
    EXPECT_EQ(promSections("dqf01s", images, 0, 0x202),
              "Data\t\tarray (\n\t\tInitialize (" + std::string(508, 'F') + "4080)\n\t\tRepeat     (" +
                  std::string(512, 'F') + ",\n\t\t\t\t\t01FF)\n" + dataCrcLine(content) + "\t)\n");
    EXPECT_THAT(promSections("dqf02s", images, 0, 0x40000),
                HasSubstr("(" + std::string(1020, 'F') + "4080)"));
}

TEST_F(IscFile, TellsAPromWithBanksWhereItsRevisionsAre) {
    const auto registers = [&](const DARRAY_BS_PROMPTR& images, std::int64_t start, std::int64_t end) {
        const std::string text = promSections("DQF32P", images, start, end);
        return text.substr(0, text.find("Data\t\tarray0 (\n"));
    };
    const auto lines = [](const char* btc, const char* sucr, const char* done) {
        return Port::formatted(
            "Data\t\tBTC (Initialize (%s)),\nData\t\tSUCR (Initialize (%s)),\nData\t\tDONE (Initialize "
            "(%s)),\n",
            btc, sucr, done);
    };
    // The last byte is the first one of block 1.
    const auto images = imagesOf(BS_PROM_IEEE, {{0, std::string(kBlock + 1, 'x')}});
    EXPECT_EQ(registers(images, 0, 2 * kBlock), lines("FFFFFFEC", "FFFF", "CC"));
    EXPECT_THAT(folder.read("p.isc"), HasSubstr("1E)\n\t\t),\nData\t\tarray1 (\n\t\tInitialize (FF"));
    images[0]->revision = 1;
    EXPECT_EQ(registers(images, 0, 2 * kBlock), lines("FFFFF93F", "FFFF", "CC"));
    images[0]->compressed = images[0]->defaultrevision = true;
    EXPECT_EQ(registers(images, kBlock, 2 * kBlock), lines("FFFFF03F", "FFFD", "CE"));
}

}  // namespace
