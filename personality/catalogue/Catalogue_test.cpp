#include "personality/catalogue/Catalogue.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

const std::string kBegin =
    "instructions few BYPASS=3F  # a comment\n"
    "family tornel4 FT4 1.2 Tornel-4\n"
    "chips 11.0 10 few\n"
    "dq4tlx25 25 1312x5916 fg320,fg484 10,11\n";

Catalogue read(const std::string& table) {
    std::istringstream in(table);
    return Catalogue::read(in, "321");
}

TEST(Catalogue, TakesWhatIsEqualFromTheLineAbove) {
    const Catalogue::Chips chips =
        read(kBegin + "dk4tlx25 = = fg320 =\ndq4tlx40 40 = = 12\n").families.at(0).chips.at(0);
    ASSERT_EQ(chips.devices.size(), 3u);
    const Catalogue::Device& other = chips.devices[1];
    EXPECT_FALSE(other.isNewChip);
    EXPECT_EQ(chips.idcodeOf(other, "_"), "XXXX_0001011_000011001_001100100001");
    EXPECT_EQ(other.shortName(), "k4tlx25");
    EXPECT_EQ(other.frames, 5916u);
    EXPECT_EQ(other.speeds, (std::vector<std::string>{"10", "11"}));
    EXPECT_TRUE(chips.devices[2].isNewChip);
    EXPECT_EQ(chips.devices[2].packages, std::vector<std::string>{"fg320"});
}

TEST(Catalogue, SaysWhichLineIsWrong) {
    const struct {
        const char* line;
        const char* problem;
    } cases[] = {
        {"dq4tlx40 40 1312x9296 fg320", "a device needs a name, a chip, frames, packages and speed grades"},
        {"dq4tlx40 512 1312x9296 fg320 10", "'512' is no number up to 511"},
        {"dq4tlx40 4O 1312x9296 fg320 10", "'4O' is no number up to 511"},
        {"dq4tlx40 40 1312 fg320 10", "'1312' should be two numbers"},
        {"4tlx40 40 1312x9296 fg320 10", "'4tlx40' should begin with a 'd' and have a number"},
        {"dq4tlx40 40 1312x9296 fg320,,fg484 10", "'' should be small letters and digits"},
        {"dq4tlx25 40 1312x9296 fg320 10", "there is a 'dq4tlx25' already"},
        {"dq4tlx40 25 1312x9296 fg320 10", "chip 25 of this family is another device"},
        {"chips 128.0 10 few", "'128' is no number up to 127"},
        {"chips 11.1 0 few", "an instruction register has two bits at least"},
        {"chips 11.1 10 many", "there are no instructions 'many'"},
        {"instructions more few USER1=40", "'40' is no number up to 63"},
        {"family ../base FT5 1.0 Base", "'../base' should be small letters and digits"},
        {"family tornel5 FT5", "a family needs a module, a kind of bitstream, a voltage and a name"},
    };
    for (const auto& [line, problem] : cases) {
        try {
            read(kBegin + line);
            ADD_FAILURE() << line;
        } catch (const std::runtime_error& error) {
            EXPECT_EQ(error.what(), std::string("line 5: ") + problem);
        }
    }
    EXPECT_THROW(read("dq4tlx25 25 1312x5916 fg320 10"), std::runtime_error) << "without chips above it";
    EXPECT_THROW(read(kBegin + "chips 15.0 10 few\ndq4tsx25 = = = ="), std::runtime_error);
}

}  // namespace
