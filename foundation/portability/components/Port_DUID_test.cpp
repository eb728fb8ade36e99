/*
 * Tests reading, printing and ordering of ids, and the refusal of malformed texts in strict mode.
 */
#include "foundation/portability/components/Port_DUID.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

using Port::DUID;

TEST(PortDUID, IsReadFromItsTextForm) {
    constexpr DUID id("{7ec083a0-f151-4a26-8800-eef74fb3c778}");
    static_assert(id == DUID(0x7EC083A0F1514A26, 0x8800EEF74FB3C778));
    EXPECT_EQ(id.GetText(), "{7EC083A0-F151-4A26-8800-EEF74FB3C778}");
    EXPECT_EQ(DUID(0, 1).GetText(), "{00000000-0000-0000-0000-000000000001}");
}

TEST(PortDUID, OrdersByTheHighWord) {
    EXPECT_LT(DUID(1, 9), DUID(2, 0));
    EXPECT_LT(DUID(1, 8), DUID(1, 9));
}

TEST(PortDUID, GivesAwayMalformedTexts) {
    // Empty, too short, without braces, and one digit too long; in the last, the 33rd digit pushes
    // the first out of the 128 bits.
    for (const char* text : {"", "{7EC083A0}", "7EC083A0-F151-4A26-8800-EEF74FB3C778",
                             "{7EC083A0-F151-4A26-8800-EEF74FB3C7780}"}) {
        EXPECT_NE(DUID(text).GetText(), text);
        DUID::setStrict(true);
        EXPECT_THROW(DUID{text}, std::invalid_argument) << text;
        EXPECT_NO_THROW(DUID{"{7ec083a0-f151-4a26-8800-eef74fb3c778}"});
        // The setting holds for the whole process, so it is taken back for the other tests.
        DUID::setStrict(false);
    }
}

}  // namespace
