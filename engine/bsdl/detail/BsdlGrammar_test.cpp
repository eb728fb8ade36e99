/*
 * Checks the grammar by changing one place of a sample text and comparing the outcome as a string.
 * A case goes through sampleWith(), which makes the changed text, to errorOf(), which has parsed()
 * read it and turns a BsdlSyntaxError into a message, or gives "none" when nothing was thrown. One
 * table holds changes that must pass, the other changes with the message they must cause. The last
 * test stands apart and covers the limit of AttributeValue.
 */
#include "engine/bsdl/detail/BsdlGrammar.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/bsdl/detail/AttributeValue.h"
#include "foundation/portstd/Letters.h"
#include "tests/support/SampleBsdl.h"

namespace {

// The grammar expects upper case, so the text is folded first; this is why a message says BOTH
// where its case writes "both". A syntax error passes through to the caller.
std::unique_ptr<BsdlStorage> parsed(std::string text) {
    std::ranges::transform(text, text.begin(), Port::upper<char>);
    auto model = std::make_unique<BsdlStorage>();
    parseBsdl(text, *model);
    return model;
}

// The sample with one place changed.
std::string sampleWith(const std::string& from, const std::string& to) {
    std::string text = kSampleBsdl;
    // Only the first occurrence is replaced. If the sample lacks `from`, the check fails here and
    // replace() then throws std::out_of_range for the position npos.
    EXPECT_NE(text.find(from), text.npos) << from;
    return text.replace(text.find(from), from.size(), to);
}

// "line: what was found, not what was expected in string", without quotes.
std::string errorOf(const std::string& text) {
    try {
        parsed(text);
        return "none";
    } catch (const BsdlSyntaxError& error) {
        std::string said = std::to_string(error.line) + ": " + error.found + ", not " + error.expected;
        if (!error.string.empty()) said += " in " + error.string;
        std::erase(said, '"');
        return said;
    }
}

TEST(BsdlGrammar, TakesWhatTheStandardAllows) {
    // The frequencies differ in their tokens: for BsdlScanner "10.0E6" is an ExponentReal, "1E7"
    // is Hexadecimal, since a single digit without a signed exponent may be that, and "10" is
    // Bits. All three have to pass as a number.
    const struct {
        const char* from;
        const char* to;
    } cases[] = {
        {" := \"DIP16\"", ""},
        {"CLOCK : 6,", "CLOCK : 6,  -- the system's"},
        {"use AB12_CELLS.all;", ""},
        {"use STD_1149_1_2001.all", "use STD_1149_1_2013.all"},
        {"(10.0e6, BOTH)", "(1e7, LOW)"},
        {"signal is (10.0e6", "signal is (10"},
        {"(00, 1X)", "(00)"},
        {"Observing HIGHZ", "Observing Boundary"},
        {"(1.0e-3, TCK 1000)", "(1.0e-3)"},
        {"Repeat 2", "Repeat"},
        {"Initialize (ISC_ENABLE 6:15 wait TCK 1)", ""},
        {"ISC_Disable_Key 4-0", "ISC_Disable_Key *"},
        {"16:$data?! * 00FF :CRC:OST", "16:"},
        {"attribute NOTE : BSDL_EXTENSION;", "attribute DESIGN_WARNING of X : entity is \"First.\";"},
        {"constant AB_1 : CELL_INFO;", "attribute NOTE : BSDL_EXTENSION;"},
        {"entity AB12_DIP", "package CELLS is use STD_1149_1_2001.all; end CELLS; entity AB12_DIP"},
        // Since 2013.
        {"linkage bit", "POWER_POS bit"},
        {"input, X)", "input, X, OPEN1)"},
        {"ISC_DATA[16]", "ISC_DATA[*]"},
        {"BOUNDARY_LENGTH of AB12_DIP : entity is 5", "ASSEMBLED_BOUNDARY_LENGTH of A : entity is (5, 9)"},
        {"constant AB_1 : CELL_INFO;", "attribute REGISTER_FIELDS of AB12_CELLS : package is \"?\";"},
    };
    for (const auto& [from, to] : cases) EXPECT_EQ(errorOf(sampleWith(from, to)), "none") << to;
}

TEST(BsdlGrammar, SaysWhatIsWrongAndWhere) {
    // Limits are tried from just above, such as 1000001 for 1000000. In a string "the end" is the
    // end of the attribute's value, and the message shows only the quoted piece with the error.
    const struct {
        const char* from;
        const char* to;
        const char* error;
    } cases[] = {
        {"entity AB12_DIP is\n", "entity\r\nAB12_DIP\r\n", "4: GENERIC, not IS"},
        {"STD_1149_1_2001.all", "STD_1149_1_2002.all", "12: STD_1149_1_2002, not a name"},
        {"signal is true", "signal is false", "22: FALSE, not TRUE"},
        {"is 4;", "is $4;", "29: an illegal character, not a number"},
        {"(2 downto 0)", "(1000001 downto 0)", "8: 1000001, not a number up to 1000000"},
        {"entity is 5", "entity is 99999999999", "45: 99999999999, not a number up to 2147483647"},
        {"attribute NOTE", "attribute INSTRUCTION_CAPTURE",
         "56: INSTRUCTION_CAPTURE, not END or an extension"},
        {"attribute ISC_STATUS", "attribute X", "67: X, not ISC_STATUS"},
        // Within strings.
        {"(Q(0), Q(1)))", "(Q(0), Q(1))", "20: the end, not ) in DIFFERENTIAL_VOLTAGE ((Q(0), Q(1))"},
        {"FACE)", "FACE);", "63: ;, not the end in EFPGA_1_IDCODE (001001), EFPGA_1_SAMPLE (FACE);"},
        {"bidir", "both", "49: BOTH, not the function of a cell in 2 (BC_2, D(0), BOTH, X, 3, 1, Z),"},
        {"EFPGA_1 (0", "EFPGA_9999999999 (0",
         "61: EFPGA_9999999999, not a TAP's number in EFPGA_9999999999 (0X01)"},
        {"_ENABLE 6:15 wait TCK 1", "_ENABLE", "73: ), not a number in   INITIALIZE (ISC_ENABLE),"},
    };
    for (const auto& [from, to, error] : cases) EXPECT_EQ(errorOf(sampleWith(from, to)), error) << to;
    const std::string text = kSampleBsdl;
    EXPECT_EQ(errorOf(text.substr(0, text.find("end AB12_DIP"))), "87: the end, not END or an extension");
    EXPECT_EQ(errorOf(""), "1: the end, not ENTITY");
}

// No more are read, which a message says.
TEST(AttributeValue, EndsAfterTwentyThousandStrings) {
    AttributeValue value;
    for (int i = 0; i < 20481; ++i) value.add("AB");
    // One string more than the limit is added: of 20481 pieces with two characters the last is
    // dropped, which leaves 40960 characters.
    EXPECT_EQ(value.text().size(), 2 * 20480);
}

}  // namespace
