/*
 * Tests control files mostly by their effect: each is written to a folder, images are laid out
 * with it, and the resulting text or the error messages are compared. laidOut() does this for most
 * tests and answers whichever of the two applies. The rest use the default layout or call the
 * template directly.
 */
#include "tools/bitstream/prom/Bs_UserTemplate.h"

#include "tools/bitstream/prom/BS_PROMFILE.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using testing::HasSubstr;

class UserFormat : public InFolder {
protected:
    std::string laidOut(const std::string& control,
                        const std::vector<Load>& loads = {{0, fromHex("123456")}}) {
        const auto images = imagesOf(BS_PROM_USER, loads);
        BS_USERFILE file("out", &images,
                         folder.write("t.pft", "shift_out_first = \"MSB\"\n" + control).c_str());
        file.fill = 0xFF;
        return file.writeall() ? said() : folder.read("out");
    }
};

TEST_F(UserFormat, LaysTheBytesOutAsTheControlFileSays) {
    // With lsb the bits of each byte are reversed, so 12 becomes 48. Three bytes don't fill words
    // of 2 or 4, so FF completes them: in order 1,0 the bytes 56 FF give ff56, and in order 3 2 1
    // 0 the word is FF563412, decimal 4283839506. The %s in a prefix comes out as it stands.
    const std::pair<const char*, const char*> cases[] = {
        {"  ; nothing\n\n", "123456\n"},
        {"Shift_Out_First=\"lsb\"", "482c6a\n"},
        {"bytes_per_word = 2\nbyte_order = 1,0\nitem_separator = \" \"", "3412 ff56\n"},
        {"bytes_per_word = 0x4\nbyte_order = 3 2 , 1 0\nformat = \"Decimal\"", "4283839506\n"},
        {"format = \"oct\"\nitems_per_line = 1\nendline = \",\"", "22,\n64,\n126,\n"},
        {"items_per_line = 2\nbeginline = \"[\"\nendline = \"]\"\nendline_last = \"\"\nitem_prefix = \"%s\" "
         "rest\n"
         "item_suffix = \"h\"",
         "[%s12h%s34h]\n[%s56h\n"},
        {"items_per_line = 0\nbegindata =\n \"a\\tb\\q\\\"\r\n  c\\\\\"\nenddata = \"\nend\"",
         "a\tb\\q\"\n  c\\\n123456\n\nend\n"},
    };
    for (const auto& [control, text] : cases) EXPECT_EQ(laidOut(control), text);
}

TEST_F(UserFormat, PutsImagesAtTheirAddresses) {
    // The image with false runs downwards from its address: 01 at 5 and 02 at 4. The gaps at 0, 2
    // and 3 hold the fill byte.
    EXPECT_EQ(laidOut("", {{5, "\x01\x02", false}, {1, "\x03"}}), "ff03ffff0201\n");
}

TEST_F(UserFormat, IsByDefaultSixteenBytesALineAndFilledOnRequest) {
    const auto images = imagesOf(BS_PROM_USER, {{0, "\x80"}});
    BS_USERFILE file("out", &images, nullptr);
    file.padtoend = true;
    file.fill = 2;
    file.promsize = 18;
    ASSERT_FALSE(file.writeall());
    EXPECT_EQ(folder.read("out"), "01 02 02 02 02 02 02 02 02 02 02 02 02 02 02 02\n02 02\n");
    // The sum is that of the bytes as written: 0x80 counts as 01, and 17 fill bytes of 2 add 34.
    EXPECT_EQ(file.getchecksum(), 35u);
}

TEST_F(UserFormat, RefusesAWrongControlFileWithItsLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"= 3", "Line 2 - unknown syntax"},
        {"endline \"x\"", "Line 2 - unknown syntax"},
        {"Colour = 3", "Line 2 - illegal parameter <colour>"},
        {"endline = x", "Line 2 - expected \" to begin endline value"},
        {"endline =", "Line 3 - no endline value"},
        {"enddata = \"a\nb\\\"", "Line 4 - expected \" to end enddata value"},
        {"shift_out_first = lsb", "Line 2 - Invalid value for shift_out_first"},
        {"format = \"bin\"", "Line 2 - invalid format spec"},
        {"bytes_per_word = 3", "Line 2 - bytes_per_word must be 1, 2 or 4"},
        {"items_per_line = many", "Line 2 - Invalid value for items_per_line"},
        {"bytes_per_word = 2", "Line 0 - bytes_per_word greater than"},
        {"byte_order = 0, 5\nbytes_per_word = 2", "Line 2 - byte_order must be between 0 and 1"},
    };
    for (const auto& [control, message] : cases)
        EXPECT_THAT(laidOut(control),
                    testing::AllOf(HasSubstr(message), HasSubstr("Unable to parse control file")));
    // A refused control file leaves no output.
    EXPECT_EQ(folder.read("out"), "");
    EXPECT_EQ(Bs_UserTemplate().parse_template("none"), 1);
}

TEST_F(UserFormat, ConvertsEscapesInPlace) {
    // The first text ends at its bare quote, and the rest is cut off. The second has only an
    // escaped quote, so it runs to its zero.
    char closed[] = "a\\n\\\"b\"rest", open[] = "a\\\"";
    EXPECT_EQ(Bs_UserTemplate::convert_special(closed), '"');
    EXPECT_STREQ(closed, "a\n\"b");
    EXPECT_EQ(Bs_UserTemplate::convert_special(open), '\0');
}

}  // namespace
