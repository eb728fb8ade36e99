/*
 * Runs the readers of Tcl words and the writers back to Tcl against a real interpreter. A test
 * hands read() a word and a reading and gets text in either case, the value or the message of the
 * std::logic_error, so one table can hold both. The array tests pass map_ and look at texts_, the
 * container behind it.
 */
#include "tcl/bindings/jtag/runtime/Pel_TclArgs.h"

#include <gmock/gmock.h>

#include "engine/container/StringContainers.h"
#include "tcl/bindings/jtag/runtime/Values.h"
#include "tcl/bindings/jtag/testing/Interpreter.h"

using PelRT::Pel_TclArgs;
using testing::Pair;
using testing::UnorderedElementsAre;

namespace {

constexpr char kRefused[] = "Usage: tool word";

class TclArgs : public testing::Test {
protected:
    using Reading = std::function<std::string(const Pel_TclArgs& arguments)>;

    // What a reader makes of one word, or its error.
    std::string read(const char* text, const Reading& reading) try {
        // A new value has no reference and `words` holds a bare pointer, so this reference keeps
        // the word alive during the reading, and drops it even when the reading throws.
        const bindings::HeldValue word = bindings::hold(bindings::newText(text));
        Tcl_Obj* const words[] = {word.get()};
        return reading(Pel_TclArgs(tcl_, 1, words, "tool word", 1, 1));
    } catch (const std::logic_error& error) {
        return error.what();
    }

    std::string readArray(const char* name) {
        return read(name, [this](const Pel_TclArgs& arguments) {
            arguments.getTclArrayArg(0, &map_);
            return Tcl_GetStringResult(tcl_);
        });
    }

    Interpreter tcl_;
    PelCstrHashMap texts_;
    PEL_CSTR_HASH_MAP map_{&texts_};
};

// The index is a template argument so that a case can ask for a word that isn't there. A double
// gets six decimals from std::to_string, hence "1.200000" for "1.2.3".
template <auto kReader, int kIndex = 0>
std::string number(const Pel_TclArgs& arguments) {
    return std::to_string((arguments.*kReader)(kIndex));
}

TEST_F(TclArgs, ReadsNumbers) {
    constexpr auto kUnsigned = number<&Pel_TclArgs::getUIntArg>, kSigned = number<&Pel_TclArgs::getIntArg>,
                   kReal = number<&Pel_TclArgs::getDoubleArg>, kWide = number<&Pel_TclArgs::getULongLongArg>,
                   kHex = number<&Pel_TclArgs::getHexUIntArg>,
                   kSession = number<&Pel_TclArgs::getSessionHandleArg>;
    // 4294967296 is 2^32, one more than fits; 18446744073709551616 is 2^64 and wraps to 0. The
    // last eight digits of 100000010 are 00000010, which is 16. In "--2" the number ends at the
    // second '-', before any digit, hence 0.
    const struct {
        Reading reading;
        const char *word, *expected;
    } cases[] = {
        {kUnsigned, "", "0"},
        {kUnsigned, "010", "10"},
        {kUnsigned, "4294967295", "4294967295"},
        {kUnsigned, "4294967296", kRefused},
        {kUnsigned, "-1", kRefused},
        {kUnsigned, "+1", kRefused},
        {kUnsigned, " 1", kRefused},
        {kUnsigned, "12a", kRefused},
        {kSigned, "-12", "-12"},
        {kSigned, "1-2", "1"},
        {kSigned, "--2", "0"},
        {kSigned, "1.5", kRefused},
        {kReal, "1.2.3", "1.200000"},
        {kReal, ".5", "0.500000"},
        {kReal, "-1.5", kRefused},
        {kWide, "18446744073709551615", "18446744073709551615"},
        {kWide, "18446744073709551616", "0"},
        {kHex, "0x", "0"},
        {kHex, "0XfF", "255"},
        {kHex, "100000010", "16"},
        {kHex, "0xg", kRefused},
        {kSession, "PelHandle65536", "65536"},
        {kSession, "PelHandle", "0"},
        {kSession, "PelHandle4295032832", "0"},  // 2^32 + 65536
        {kSession, "pelhandle65536", kRefused},
        {number<&Pel_TclArgs::getUIntArg, 1>, "1", kRefused},
        {number<&Pel_TclArgs::getUIntArg, -1>, "1", kRefused},
    };
    for (const auto& [reading, word, expected] : cases) EXPECT_EQ(read(word, reading), expected) << word;
}

TEST_F(TclArgs, FitsBitVectors) {
    // 12 bits take two bytes and so four digits: "A" becomes FFFA, "5" becomes 0005, and "12345"
    // loses its 1. For 8 bits only the last two characters of "0xAB" count; for 32 bits the 'x'
    // falls among the digits and is refused.
    const struct {
        const char* word;
        int bitCount;
        const char* expected;
    } cases[] = {
        {"A", 12, "FFFA"}, {"5", 12, "0005"},     {"8", 8, "F8"},      {"7", 8, "07"},
        {"", 9, "0000"},   {"12345", 12, "2345"}, {"0xAB", 8, "AB"},   {"0xAB", 32, kRefused},
        {"any", 0, ""},    {"g", 8, kRefused},    {"1", -1, kRefused},
    };
    for (const auto& vector : cases) {
        // The named return type has the digits copied into a string before the unique_ptr deletes
        // the buffer at the end of the statement.
        const auto digits = [&](const Pel_TclArgs& arguments) -> std::string {
            return std::unique_ptr<PelRT::Pel_ByteBuffer>(arguments.getHexBuffer(0, vector.bitCount))->ptr();
        };
        EXPECT_EQ(read(vector.word, digits), vector.expected) << vector.word;
    }
}

TEST_F(TclArgs, CountsTheElementsOfLists) {
    const auto second = [](const Pel_TclArgs& arguments) {
        return Tcl_GetString(arguments.getTclListArg(0, 2)[1]);
    };
    EXPECT_EQ(read("a {b c}", second), "b c");
    EXPECT_EQ(read("a b c", second), kRefused);
    const auto length = [](const Pel_TclArgs& arguments) {
        // Starts at -1 so that the 0 expected below can only come from the reader.
        int count = -1;
        arguments.getTclListArg(0, &count, 0, 2);
        return std::to_string(count);
    };
    EXPECT_EQ(read("a {b", length), "0");
}

TEST_F(TclArgs, ReadsArraysWithoutRunningTheirNames) {
    texts_.change() = {{"kept", "1"}, {"a", "old"}};
    // The braces keep the command inside the name from running here, so `ran` would exist only if
    // a reader evaluated the name.
    tcl_("array set {my [set ran 1]} {a new {b c} {}}");
    EXPECT_EQ(readArray("none; set ran 1"), "");
    EXPECT_EQ(readArray("my [set ran 1]"), "");
    EXPECT_THAT(texts_.texts(), UnorderedElementsAre(Pair("kept", "1"), Pair("a", "new"), Pair("b c", "")));
    EXPECT_EQ(tcl_("info exists ran"), "0");

    // A procedure in place of Tcl's own command gives what no real array does: three elements, so
    // that the last key lacks a value, and later an error.
    tcl_("proc array args {list a b c}");
    EXPECT_EQ(readArray("odd"), "Usage: A Tcl Array is required with atleast one value.");
    tcl_("proc array args {error no}");
    EXPECT_EQ(readArray("failing"), kRefused);
}

TEST_F(TclArgs, WritesArraysAndWideNumbers) {
    texts_.change() = {{"a)", "[1]"}};
    tcl_("set values(old) 1");
    Tcl_HashMap2TclArray(tcl_, "values", &map_, false);
    EXPECT_EQ(tcl_("lsort -stride 2 [array get values]"), "a) {[1]} old 1");
    Tcl_HashMap2TclArray(tcl_, "values", nullptr, true);
    EXPECT_EQ(tcl_("info exists values"), "0");

    EXPECT_STREQ(Tcl_GetString(bindings::hold(Tcl_NewULongLongObj(~0ULL)).get()), "18446744073709551615");
}

TEST_F(TclArgs, SpellsEveryCharacterAsOthersDo) {
    constexpr char kSmile[] = "\xF0\x9F\x98\x80";
    // The doubled backslashes leave the escapes to Tcl, which builds the character in its own
    // form. Name, key and value of the array element are all that character.
    tcl_("set smile [encoding convertfrom utf-8 \\xF0\\x9F\\x98\\x80]; set ${smile}($smile) $smile");
    Tcl_Obj* const words[] = {Tcl_GetVar2Ex(tcl_, "smile", nullptr, 0)};
    const Pel_TclArgs arguments(tcl_, 1, words, "tool word", 1, 1);
    EXPECT_STREQ(arguments.getCStrArg(0), kSmile);
    arguments.getTclArrayArg(0, &map_);
    EXPECT_THAT(texts_.texts(), UnorderedElementsAre(Pair(kSmile, kSmile)));
    Tcl_HashMap2TclArray(tcl_, arguments.getCStrArg(0), &map_, true);
    EXPECT_EQ(tcl_("expr {[set ${smile}($smile)] eq $smile}"), "1");
}

}  // namespace
