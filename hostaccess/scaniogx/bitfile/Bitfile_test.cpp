#include "hostaccess/scaniogx/bitfile/Bitfile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/evp.h>

#include "hostaccess/common/Status.h"
#include "hostaccess/scaniogx/bitfile/Base64.h"
#include "tests/board/design/HostBitfile.h"

namespace hostaccess {
namespace {

using testing::ElementsAre;

// The full sample, with the first `from` replaced.
struct Edit {
    std::string from, to;

    std::string applied(std::string text = board::fullHostBitfile()) const {
        return text.replace(text.find(from), from.size(), to);
    }
};

std::int32_t codeOfReading(std::string_view text) {
    return codeOf([&] { readBitfile(text); });
}

constexpr char kDeclaration[] = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>)";
constexpr char kBase[] = "<BaseAddressOnDevice>4</BaseAddressOnDevice>";

TEST(HostBitfile, GivesTheValuesForTheDownload) {
    const Bitfile bitfile = readBitfile(board::fullHostBitfile());
    EXPECT_THAT(bitfile.bitstream, ElementsAre(1, 2, 3, 4));
    EXPECT_THAT(bitfile.signature, ElementsAre(0xA, 0xB, 0x12345678, 0xFFFFFFFF));
    EXPECT_EQ(bitfile.version, 2u);
    EXPECT_TRUE(bitfile.autoRuns);
    EXPECT_THAT((std::array{bitfile.signatureAddress, bitfile.controlAddress, bitfile.resetAddress}),
                ElementsAre(0x1FF4, 0x1FF8, 0x1FFC));

    const auto edited = [](const Edit& edit) { return readBitfile(edit.applied()); };
    EXPECT_EQ(edited({">2</Bits", ">\n +12th</Bits"}).version, 12u);
    EXPECT_EQ(edited({"FFFFFFFF<", "FFFFFFFF00000005<"}).signature, bitfile.signature);
    EXPECT_EQ(edited({">Count<", ">ViControl<"}).controlAddress, 20u);
    EXPECT_EQ(edited({kBase, ""}).controlAddress, 0x9FF4u);
    EXPECT_EQ(edited({kBase, "<BaseAddressOnDevice>none</BaseAddressOnDevice>"}).controlAddress, 0x9FF4u);
    EXPECT_EQ(readBitfile(Edit{"Bench", "HvScan-110"}.applied(Edit{kBase, ""}.applied())).controlAddress,
              0x1FF4u);
    for (const char* word : {">TRUE<", ">1<"}) EXPECT_TRUE(edited({">true<", word}).autoRuns);
    for (const char* word : {">False<", ">0<"}) EXPECT_FALSE(edited({">true<", word}).autoRuns);
}

TEST(HostBitfile, MayBeWrittenInManyWays) {
    const Edit kEdits[] = {
        {kDeclaration, ""},
        {kDeclaration, "<?xml version = '1.10'\n?>"},
        {kDeclaration, "<?xml version='1.1' encoding='utf-8'?>"},
        {"<BitstreamEncoding>base64</BitstreamEncoding>", ""},
        {"<SignatureGuids/>", "any ]] text > \xFF<SignatureGuids\t/>"},
        {"<TimeStamp/>", "<TimeStamp >&a.b;&#49;&#x4a;&#99999999999;</TimeStamp\n>"},
        {"<BuildSpecVersion/><BuildSpecDescription>a &amp; b</BuildSpecDescription></Documentation>",
         "<BuildSpecVersion></BuildSpecVersion><BuildSpecDescription/></Documentation>"},
        {"<RegisterList>", "<RegisterList><Register/>"},
        {"<TypedefRelativePath/>", ""},
        {"<Channel name=\"c\">", "<Channel>"},
        {"<Channel name=\"c\">", "<Channel name='a\"' name = \"]]>\" >"},
        {"<HvVesk><Version/>", "<HvVesk>"},
        {"<!-- so -->", "<!-- <a> & ]]> --><a:b _c='1' d-e='2'><a:b/></a:b>"},
        {"</Bitfile>", "</Bitfile><rest & more"},
    };
    for (const Edit& edit : kEdits) EXPECT_EQ(codeOfReading(edit.applied()), 0) << edit.to;
}

TEST(HostBitfile, IsRefusedWhenItLeavesTheGrammarOrLacksAValue) {
    const Edit kEdits[] = {
        {"<?xml", " <?xml"},
        {"<?xml", "\xEF\xBB\xBF<?xml"},
        {"\"1.0\"", "\"2.0\""},
        {"\"1.0\"", "\"1.\""},
        {"\"1.0\"", "\"1.0'"},
        {"UTF-8", "ISO-8859-1"},
        {"\"yes\"", "\"no\""},
        {"<Bitfile>", "<!-- first --><Bitfile>"},
        {"<Bitfile>", "<Bitfile xmlns='x'>"},
        {"<Bitfile>", "<Bitfile name='x'>"},
        {"<Bitfile>", "<Bitfile/>"},
        {"<SignatureGuids/><SignatureNames/>", "<SignatureNames/><SignatureGuids/>"},
        {"<SignatureGuids/>", "<SignatureGuids/><SignatureGuids/>"},
        {"<SignatureGuids/>", "&amp;<SignatureGuids/>"},
        {"<SignatureGuids/>", "<!-- between --><SignatureGuids/>"},
        {"<SignatureGuids/>", "]]><SignatureGuids/>"},
        {"<ID>7</ID>", ""},
        {"<ID>7</ID>", "<ID>7</I>"},
        {"<ID>7</ID>", "<ID>7</IDs>"},
        {"<ID>7</ID>", "<id>7</id>"},
        {"<ID>7</ID>", "<ID><![CDATA[7]]></ID>"},
        {"<ID>7</ID>", "<ID><a/></ID>"},
        {"<ID>7</ID>", "<ID>& 7</ID>"},
        {"<ID>7</ID>", "<ID>&#;</ID>"},
        {"<ID>7</ID>", "<ID>&#-7;</ID>"},
        {"<ID>7</ID>", "<ID>&#7a;</ID>"},
        {"<ID>7</ID>", "<ID>&#X7;</ID>"},
        {"<Channel name=\"c\">", "<Channel names='c'>"},
        {"<Channel name=\"c\">", "<Channel name='<'>"},
        {"<Channel name=\"c\">", "<Channel name='&'>"},
        {"<Channel name=\"c\">", "<Channel name='a'name='b'>"},
        {"</RegisterList>", "<Other/></RegisterList>"},
        {"<ResourceManager/>", "<Version/>"},
        {"<!-- so -->", "<?instruction?>"},
        {"<!-- so -->", "<a></b>"},
        {">base64<", ">base<"},
        {"<BitstreamEncoding>base64</BitstreamEncoding>", "<BitstreamEncoding/>"},
        {">true<", ">tru<"},
        {">true<", "><"},
        {"FFFFFFFF<", "FFFFFFF<"},
        {"FFFFFFFF<", "<"},
        {"FFFFFFFF<", "FFFFFFFF0000000G<"},
        {">2</Bits", ">v12</Bits"},
        {">2</Bits", ">4294967298</Bits"},
        {">ViControl<", ">vicontrol<"},
        {"<Offset>8184</Offset>", "<Offset/>"},
    };
    for (const Edit& edit : kEdits) EXPECT_EQ(codeOfReading(edit.applied()), -61070) << edit.to;
}

TEST(HostBitfile, IsRefusedWhereverItIsCut) {
    const std::string text = board::fullHostBitfile();
    for (std::size_t length = 0; length < text.size(); ++length) {
        const std::vector<char> cut(text.data(), text.data() + length);  // with nothing behind it to read
        ASSERT_EQ(codeOfReading({cut.data(), cut.size()}), -61070) << length;
    }
}

TEST(HostBitfile, NestsAThousandLevelsDeepAndNoMore) {
    for (const auto& [depth, code] : {std::pair(1000, 0), {1001, -61070}, {1'000'000, -61070}}) {
        std::string starts, ends;
        for (int level = 0; level < depth; ++level) starts += "<a>", ends += "</a>";
        EXPECT_EQ(codeOfReading(Edit{"<ClientData>", "<ClientData>" + starts + ends}.applied()), code)
            << depth;
    }
}

TEST(Base64, DecodesWhatOpenSslEncodesWhateverComesBetween) {
    std::vector<std::uint8_t> bytes;
    for (int length = 0; length < 300; bytes.push_back(static_cast<std::uint8_t>(length++ * 167))) {
        std::string text(2 * bytes.size() + 5, '\0');
        text.resize(EVP_EncodeBlock(reinterpret_cast<std::uint8_t*>(text.data()), bytes.data(), length));
        ASSERT_EQ(decodeBase64(text), bytes);
        ASSERT_EQ(decodeBase64(text.insert(text.size() / 3, "&#13;\n =\xFF&amp;&#x141;")), bytes);
    }
    EXPECT_THAT(decodeBase64("&#65;Q&#x49;DB"), ElementsAre(1, 2, 3));
}

}  // namespace
}  // namespace hostaccess
