#include "foundation/portability/Release.h"
#include "tests/support/TestDisk.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/testing/MappedBitfile.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using testing::EndsWith;
using testing::HasSubstr;

const std::string kTextHeader =
    "dorvel ascii dedudivid\r\nDesign name: top more\nArchitecture: TORNEL4\nPart: 4tlx25\n"
    "Date:  Mon Jun 28 09:07:05 2010\n";

std::string neoFile(const std::string& architecture, const std::string& part,
                    const std::string& countAndBytes) {
    return "\x19top\0"s + architecture + '\0' + part + "\0date\0"s +
           fromHex("00000002 00000003" + countAndBytes);
}

std::string replaced(std::string text, const std::string& old, const std::string& now) {
    return text.replace(text.find(old), old.size(), now);
}

class BitFileForms : public InFolder {
protected:
    std::unique_ptr<BS_BITFILE> load(const std::string& content) {
        return BS_BITFILE::loadnewbitfile(folder.write("in.bit", content).c_str());
    }
};

TEST_F(BitFileForms, AreToldApartByTheirFirstBytes) {
    const std::pair<std::string, BS_BITFORMAT> cases[] = {
        {"\x19", BS_NEO},
        {kTextHeader, BS_RBT},
        {"Dorvel ASCII Dedudivi", BS_UNKNOWN},
        {fromHex("F00FF00F"), BS_3K},
        {fromHex("0A0FF00F"), BS_UNKNOWN},
        {fromHex("00090F"), BS_4K},
        {fromHex("0009000F"), BS_UNKNOWN},
    };
    for (const auto& [start, form] : cases)
        EXPECT_EQ(BS_BITFILE::isbitfile(folder.write("f", start).c_str()), form) << start;
    EXPECT_EQ(said(), "");
}

TEST_F(BitFileForms, LoadAgainToTheSameBits) {
    const std::string bytes = randomBytes(8000), design = "my top;UserID=" + std::string(300, '7');
    const auto original = load(bitFile(design, "dq4tlx25-10fg676", bytes));
    ASSERT_TRUE(original) << said();
    EXPECT_EQ(original->archName, "tornel4");
    EXPECT_EQ(original->dateText, "Mon Jun 28 09:07:05 2010\n");
    for (const BS_BITFORMAT form : {BS_NEO, BS_RBT, BS_4K, BS_3K}) {
        SCOPED_TRACE(form);
        if (form == BS_3K) original->partName = "4tlx25fg676";
        original->dump("out", form);
        const auto again = BS_BITFILE::loadnewbitfile("out");
        ASSERT_TRUE(again) << said();
        EXPECT_EQ(again->format, form);
        EXPECT_EQ(again->getfamily(), FAMILY_TORNEL4);
        EXPECT_EQ(again->designName, form == BS_3K ? design.substr(0, 13) : design);
        const std::string padding(form == BS_3K ? 31 : 0, '\xFF');
        EXPECT_EQ(bytesOf(again->stream), bytes + padding);
        EXPECT_EQ(again->compare(original.get(), false), 8 * std::ssize(padding));
    }
}

TEST_F(BitFileForms, AreWrittenByteForByte) {
    const auto file = BS_BITFILE::newbitfile("top", "tornel4", "4tlx25", 2, 3);
    file->stream.addvalue(0xA5A, 12);
    file->dateText = "date";
    const auto written = [&](BS_BITFORMAT form) {
        file->dump("out", form);
        return folder.read("out");
    };
    EXPECT_EQ(written(BS_BIN), fromHex("A5AF"));
    EXPECT_EQ(written(BS_NEO), neoFile("tornel4", "4tlx25", "0000000C A5AF"));
    const std::string tagged = written(BS_4K), expected = bitFile("top", "4tlx25", fromHex("A5AF"));
    EXPECT_EQ(tagged.substr(0, 33), expected.substr(0, 33));
    EXPECT_EQ(tagged.substr(55), expected.substr(55));
    const std::string fixed = written(BS_3K);
    EXPECT_EQ(fixed.substr(0, 22), fromHex("F00FF00FF00FF00F00") + "4tlx25" + std::string(7, '\0'));
    EXPECT_EQ(fixed.substr(40), "top" + std::string(74, '\0') + fromHex("01 A5AF") + std::string(29, '\xFF'));
    EXPECT_EQ(written(BS_UNKNOWN), "");
}

TEST_F(BitFileForms, TextHasALineForTheHeaderAndEachFrame) {
    const auto file = BS_BITFILE::newbitfile("top", "tornel4", "4tlx25", 3, 2);
    file->stream = streamOf(fromHex("0000000000 A5 FF"));
    file->typeText = "mask";
    file->dateText = "Mon Jun 28 09:07:05 2010\n";
    file->dump("out", BS_RBT);
    EXPECT_EQ(folder.read("out"),
              "Dorvel ASCII Dedudivid\nCreated by Dedudivid " DORVEL_RELEASE
              "\nDesign name: \ttop\nArchitecture:\ttornel4\nPart:        \t4tlx25\nType:        \tmask\n"
              "Date:        \tMon Jun 28 09:07:05 2010\nBits:        \t56\n" +
                  std::string(40, '0') + "\n101\n001\n0111111111\n");
    EXPECT_EQ(BS_BITFILE::loadnewbitfile("out")->typeText, "mask");
}

TEST_F(BitFileForms, TextOfAFamilyWithItsOwnLineLengthIsMadeFromTheMap) {
    struct Narrow : MappedBitfile {
        Narrow() : MappedBitfile("tornel", 4, 4) {}
        int getlinelen() override { return 8; }
    } file;
    file.configMap->set(1, 2, 1);
    file.dump("out", BS_RBT);
    EXPECT_THAT(folder.read("out"), EndsWith("\t16\n00000000\n01000000\n"));
}

TEST_F(BitFileForms, TextMayHaveAnythingBetweenItsDigits) {
    const auto file = load(kTextHeader + "Bits: 21\n1 2x1\r\n0110100111\n10000001");
    ASSERT_TRUE(file) << said();
    EXPECT_EQ(digitsOf(file->stream), "101011010011110000001");
    EXPECT_EQ(file->designName, "top more");
}

TEST_F(BitFileForms, HeaderIsReadWithoutKnowingThePart) {
    for (const auto& [date, text] : {std::pair{"10/06/28", "Mon Jun 28 09:07:05 2010\n"},
                                     {"69/01/01", "Tue Jan  1 09:07:05 2069\n"},
                                     {"70/01/02", "Fri Jan  2 09:07:05 1970\n"}}) {
        char *part, *dateText;
        std::int64_t bits;
        folder.write("f", bitFile("top", "unheard", "abc", date));
        ASSERT_TRUE(BS_BITFILE::getfileheader("f", &part, &bits, &dateText));
        const std::unique_ptr<char[]> owned[] = {std::unique_ptr<char[]>(part),
                                                 std::unique_ptr<char[]>(dateText)};
        EXPECT_STREQ(part, "unheard");
        EXPECT_STREQ(dateText, text);
        EXPECT_EQ(bits, 24);
        EXPECT_FALSE(BS_BITFILE::getfileheader("none", &part, &bits, &dateText));
        EXPECT_TRUE(!part && !dateText && bits == 0);
        EXPECT_THAT(said(), HasSubstr("Can't find bitfile none"));
    }
}

TEST_F(BitFileForms, DamagedFilesAreRefusedByName) {
    const std::string good = bitFile("top", "4tlx25", "abcd"), text = kTextHeader + "Bits: 2\n01\n";
    const std::pair<std::string, const char*> cases[] = {
        {"", "Empty bitfile"},
        {"hello", "Bad bitfile format"},
        {good.substr(0, 20), "ends within its header"},
        {good.substr(0, good.size() - 1), "ends after 3 of its 4 configuration bytes"},
        {replaced(good, fromHex("00000004"), fromHex("FFFFFFFF")), "ends after 4 of its 4294967295"},
        {bitFile("top", "4tlx25", ""), "Invalid number of bits"},
        {bitFile("top", "../4tlx26", "abcd"), "Invalid part ../4tlx26 in bitfile"},
        {fromHex("F00FF00F"), "ends within its header"},
        {neoFile("tornel4", "4tlx25", "80000000"), "Invalid number of bits"},
        {neoFile("tornel4", "4tlx25", "00000009 FF"), "ends after 1 of its 2"},
        {neoFile("nonesuch", "4tlx25", "00000008 FF"), "Invalid architecture/part"},
        {neoFile("tornel4", "nonesuch", "00000008 FF"), "Invalid architecture/part"},
        {replaced(text, "Design", "Designer"), "Invalid design name"},
        {replaced(text, "Architecture", "Arch"), "Invalid architecture in"},
        {replaced(text, "Part", "Port"), "Invalid part in"},
        {replaced(text, "TORNEL4", "tornel5"), "Invalid architecture/part"},
        {replaced(text, " 2010", ""), "Invalid date"},
        {replaced(text, "Bits: 2", "Bits: two"), "Invalid number of bits"},
        {replaced(text, "Bits: 2", "Bits: 4294967298"), "Incorrect number of bits"},
    };
    for (const auto& [content, message] : cases) {
        EXPECT_FALSE(load(content)) << message;
        EXPECT_THAT(said(), testing::AllOf(HasSubstr(message), HasSubstr("in.bit")));
    }
    EXPECT_EXIT(BS_BITFILE::getnewbitfile("none"), testing::ExitedWithCode(1), "Cannot load bitfile");
}

TEST_F(BitFileForms, AFailedDumpLeavesTheOldFile) {
    const auto file = load(bitFile("top", "4tlx25", randomBytes(8160)));
    const auto fails = [&](const char* name, BS_BITFORMAT form, const char* message) {
        file->dump(name, form);
        EXPECT_EQ(file->format, BS_UNKNOWN) << message;
        EXPECT_THAT(said(), HasSubstr(message));
    };
    folder.write("old", "old");
    fails("old", BS_3K, "holds only 8159");
    fails("no/folder", BS_4K, "Unable to open file no/folder");
    fails("/dev/full", BS_4K, "Unable to write file /dev/full");
    {
        const platform::FullDisk full(8000);
        fails("old", BS_4K, "Unable to write file old");
        fails("new", BS_1532, "Unable to write file new");
    }
    file->designName = "two\nlines";
    fails("old", BS_RBT, "more than one line");
    file->partName = "4tlx25-10fg676";
    file->stream.setnumbits(8, true);
    fails("old", BS_3K, "part is too long");
    EXPECT_EQ(folder.read("old"), "old");
    EXPECT_EQ(folder.size(), 2);
}

TEST_F(BitFileForms, ADumpGoesThroughALinkAndMayTakeTheFilesOwnName) {
    const auto file = load(bitFile("top", "4tlx25", "abcd"));
    std::filesystem::create_symlink("in.bit", "link");
    file->fileName = "link";
    file->dump(file->fileName.c_str(), BS_BIN);
    EXPECT_EQ(folder.read("in.bit"), "abcd");
}

}  // namespace
