/*
 * Tests the filters from the text of a filter file to the dumped translation. filterOf() writes
 * the text into the test's folder and reads it as a filter, translated() sends one property of
 * top_ through that filter and gives the result as text, and messagesOf() collects what is
 * reported meanwhile. The filters are of the wrapper's class, so a property meets its special
 * cases before the rules. The filters of a test share status_, which the constructor sets anew.
 */
#include <sys/stat.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "personality/PM_SPEC.h"
#include "personality/testing/TestFamily.h"
#include "tests/support/TestMessages.h"
#include "tools/netlist/database/objects/ReservedProperties.h"
#include "tools/netlist/database/testing/NetlistTest.h"
#include "tools/netlist/utilities/filters/Rnl_PropFiltWrapper.h"

namespace {

using testing::HasSubstr;
using Text = RN_PROPERTY::Text;
using Value = RN_PROPERTY::Value;

class Filter : public NetlistTest {
protected:
    Rnl_PropFiltWrapper filterOf(const std::string& text,
                                 Rnl_PropFilter::Direction direction = Rnl_PropFilter::EXTERNAL_TO_RNL) {
        // The braces construct the filter right in the caller's variable, which is needed because
        // filters can't be copied. The file has been read when this returns, so the next call may
        // use the same name.
        return {folder_.write("filter", text).c_str(), &status_, nullptr, direction};
    }

    // The translation as it is dumped, behind "!" if it replaces.
    std::string translated(Rnl_PropFiltWrapper& filter, const char* name, const Value& value) {
        RN_PROPERTY* made = nullptr;
        const bool replaces = filter.map_prop(top_, RN_PROPERTY::make(name, value).get(), made);
        const std::unique_ptr<RN_PROPERTY> result(made);
        // The dump ends with a line break, which pop_back() removes; the "\n" for a missing
        // translation gives it something to remove. So "" means no translation, and "!" means
        // none, but with the answer that it replaces.
        std::string text = result ? written([&](Port::Stream& out) { result->dump(out, 0); }) : "\n";
        text.pop_back();
        return (replaces ? "!" : "") + text;
    }

    // What the action makes the user see, on one line.
    static std::string messagesOf(auto action) {
        const Port::TestMessages messages;
        action();
        std::string text;
        std::istringstream words(messages.text());
        // Words are joined by single blanks, so an expected text matches even where the message
        // has a line break. Without messages the text is empty.
        for (std::string word; words >> word;) text += word + ' ';
        return text;
    }

    // It starts as a fault, so PROPFILT_OK shows that the constructor has set it.
    Rnl_PropFiltStatus status_ = PROPFILT_MISSING;
};

// Runs one small filter file per case and checks translation, status and messages together.
TEST_F(Filter, TranslatesNamesTypesAndValues) {
    // Some results need a second look. A 4.5 given to an INTEGER rule finds no rule, as there is
    // one for integers and a twin for strings, but none for floats. With SCALE = 1.5 and 1 = 3,
    // the 1 becomes 3, then 4.5, and is cut to 4. Of two rules for X, the one with an exclusive
    // list is tried first though it stands second: "1" gives Z = 2, while "3" isn't in the list
    // and falls through to Y.
    const struct {
        const char* rules;
        Value given;
        const char* result;
        const char* message = "";
    } cases[] = {
        {"// nothing", 1, ""},
        {"x INTEGER Y INTEGER TRUE\r\n", 4, "!\"Y\" = 4"},
        {"X INTEGER Y INTEGER TRUE", Text{"4"}, "!\"Y\" = 4"},
        {"X INTEGER Y INTEGER TRUE", 4.5, ""},
        {"X INTEGER Y INTEGER FALSE", Text{"4.5"}, "\"Y\" = 0",
         "Unexpected value of '4.5' found for parameter 'X'"},
        {"X FLOAT Y STRING FALSE", 0.5, "\"Y\" = \"0.500000\""},
        {"X FLOAT Y INTEGER FALSE", -1e30, "\"Y\" = -2147483648"},
        {"X STRING Y FLOAT { scale: 0.001 } FALSE FALSE", Text{"2500"}, "\"Y\" = 2.5"},
        {"X INTEGER Y INTEGER { SCALE = 1.5, 1 = 3 } FALSE FALSE", 1, "\"Y\" = 4"},
        {"X INTEGER Y INTEGER { scale: much } FALSE FALSE", 7, "\"Y\" = 7", "Invalid much scale value."},
        {"X STRING Y STRING { ON = YES } FALSE FALSE", Text{"on"}, "\"Y\" = \"YES\""},
        {"X STRING Y STRING { ON = YES } FALSE FALSE", Text{"OFF"}, "\"Y\" = \"OFF\""},
        {"X STRING Y STRING { ON = YES } TRUE TRUE", Text{"OFF"}, "!"},
        {"X STRING Y STRING { OFF, ON = } FALSE FALSE", Text{"OFF"}, ""},
        {"X STRING Y STRING { FAST = F, = M } TRUE FALSE", Text{"FAST"}, "\"Y\" = \"M\"",
         "ignoring unexpected data value 'FAST' on 'X' property"},
        {"X STRING Y STRING { = M, FAST = F } TRUE FALSE", Text{"FAST"}, "\"Y\" = \"F\"",
         "ignoring unexpected"},
        {"X STRING Y STRING { \"a, {b} //\" = \"c d\" } TRUE FALSE", Text{"a, {b} //"}, "\"Y\" = \"c d\""},
        {"A STRING B STRING { 1 = 2 } TRUE FALSE X STRING Y STRING { } TRUE FALSE", Text{"1"},
         "\"Y\" = \"1\""},
        {"X STRING Y STRING FALSE X STRING Z INTEGER { 1 = 2 } TRUE FALSE", Text{"1"}, "\"Z\" = 2"},
        {"X STRING Y STRING FALSE X STRING Z INTEGER { 1 = 2 } TRUE FALSE", Text{"3"}, "\"Y\" = \"3\""},
        {"X STRING FIRST STRING FALSE X STRING SECOND STRING FALSE", Text{"1"}, "\"FIRST\" = \"1\""},
        {"X NODATA Y STRING { = FAST } FALSE FALSE", {}, "\"Y\" = \"FAST\""},
        {"X INTEGER Y NODATA maybe", 1, "\"Y\"", "Override value maybe interpretted as FALSE."},
        {"X STRING Y TIMING FALSE", Text{"2,7,FALL"}, "\"Y\" = FALL (2, 7)"},
        {"X STRING Y TIMING FALSE", Text{"x"}, "\"Y\" = UNKNOWN (-2147483648, -2147483648)",
         "Unable to convert string property to timing"},
        {"X STRING Y TIMINGSTR FALSE", Text{"2,7,FALL,late,more"}, "\"Y\" = FALL (2, 7), \"late\""},
        {"X TIMING Y STRING FALSE", RN_PROP_TIMING_DATA{5, 5, RN_EDGE_RISE}, "\"Y\" = \"5,RISE\""},
        {"X PARAMETER Y PARAMETER FALSE", RN_PROPERTY::Parameter{"W"}, "\"Y\" = @\"W\""},
        {"X PARAMETER Y PARAMETER FALSE", Text{"W"}, ""},
        {"X INTEGER Y TIMING FALSE", {}, "", "Illegal property translation INTEGER to TIMING on property X."},
        {"X WORD Y NODATA FALSE", {}, "\"Y\"", "Ignoring unrecognized RNL type WORD."},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.rules);
        // The filter is made inside the action, so that messages from reading the file are
        // collected as well as those from translating.
        const std::string messages = messagesOf([&] {
            auto filter = filterOf(test.rules);
            EXPECT_EQ(translated(filter, "X", test.given), test.result);
        });
        // The messages of these cases are no faults of the file, so the status stays good.
        EXPECT_EQ(status_, PROPFILT_OK);
        EXPECT_THAT(messages, HasSubstr(test.message));
        // An empty string is found in any text, so the check above says nothing for a case without
        // a message. This one demands silence there.
        EXPECT_EQ(messages.empty(), !*test.message);
    }
    // In the table a NODATA property gets its text from a list. Here there is nothing to make a
    // number of; the file is read without complaint, and the translation ends the process.
    auto senseless = filterOf("X NODATA Y INTEGER FALSE");
    EXPECT_FATAL(translated(senseless, "X", {}), "Filter file sanity error");
}

TEST_F(Filter, MayComeThroughAPipe) {
    const std::string pipe = folder_ / "pipe";
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
    // Opening a pipe waits for the other end, so the writer needs a thread of its own. Its stream
    // closes at the end of the statement, which gives the reader its end of file.
    const std::jthread writer([&] { std::ofstream(pipe) << "X INTEGER Y INTEGER TRUE"; });
    Rnl_PropFiltWrapper filter(pipe.c_str(), &status_, nullptr, Rnl_PropFilter::EXTERNAL_TO_RNL);
    EXPECT_EQ(status_, PROPFILT_OK);
    EXPECT_EQ(translated(filter, "X", 4), "!\"Y\" = 4");
}

TEST_F(Filter, WorksInItsOwnDirectionBesideAnother) {
    // One rule serves both ways: on import it is found under SPEED as a string, on export under
    // SLEW as an integer.
    const std::string rule = "SPEED STRING SLEW INTEGER { FAST = 1 } TRUE FALSE";
    auto in = filterOf(rule);
    auto out = filterOf(rule, Rnl_PropFilter::RNL_TO_EXTERNAL);
    EXPECT_EQ(translated(in, "speed", Text{"FAST"}), "\"SLEW\" = 1");
    EXPECT_EQ(translated(out, "slew", 1), "\"SPEED\" = \"FAST\"");
    // Export makes no string twin, so a text finds no rule under SLEW.
    EXPECT_EQ(translated(out, "slew", Text{"1"}), "");
    // The scale of 0 in the dump stands for no scale; scaled() leaves numbers alone then.
    EXPECT_EQ(
        written([&](Port::Stream& stream) { out.dump(stream); }),
        "Filtering from RNL to external\n\nDumping the map tree: 1 entries\n\n" + std::string(61, '*') +
            "\nDumping prop array\nExt Prop Name: SPEED. Type STRING\nInt Prop Name: SLEW. Type INTEGER\n"
            "Properties will not replace existing props\nExclusive data translations\n"
            "Scale factor is 0.000000\n   Ext data: Int data\n   FAST: \t1\n\n");
}

TEST_F(Filter, PassesDefinitionsOnToIncludedFilesOfItsModule) {
    TestInstallation::writeFamily("brisca");
    std::string many;
    // With A = X these are 32 definitions, as many as a list can hold; the next test shows that 33
    // are too many.
    for (int number = 0; number < 31; ++number) many += "N" + std::to_string(number) + " = M, ";
    TestInstallation::write("base/brisca/data/first", "#include second { " + many + "A = X }");
    // The file "third" is read twice, which is no circle, since it isn't among its own includers.
    // A is X both times, by the definition passed on from "first", while B is Y the first time and
    // Z the second.
    TestInstallation::write("base/brisca/data/second", "#include third { B = Y }\n#include third { B = Z }");
    TestInstallation::write("base/data/third", "A STRING ONE STRING FALSE B STRING TWO STRING FALSE");
    PM_SPEC module("brisca");
    Rnl_PropFiltWrapper filter("first", &status_, &module, Rnl_PropFilter::EXTERNAL_TO_RNL);
    EXPECT_EQ(status_, PROPFILT_OK);
    EXPECT_EQ(translated(filter, "X", Text{"1"}), "\"ONE\" = \"1\"");
    EXPECT_EQ(translated(filter, "Z", Text{"2"}), "\"TWO\" = \"2\"");
    // The definition has replaced the name A, so no rule is left under it.
    EXPECT_EQ(translated(filter, "A", Text{"1"}), "");
}

TEST_F(Filter, ReportsFaultyFilesAndKeepsTheRulesBeforeTheFault) {
    const std::string good = "X INTEGER Y INTEGER FALSE\n";
    // 33 values, one more than a list can hold.
    std::string values = "0";
    for (int more = 0; more < 32; ++more) values += ", 0";
    // The way from "filter" over "detour" and this link leads back to "filter". The circle is seen
    // because paths are compared after links are resolved.
    std::filesystem::create_symlink("filter", folder_ / "link");
    const std::pair<std::string, const char*> cases[] = {
        {good + "#include other", "Line number 2: Syntax error"},
        {good + "A STRING \"\n\n\" STRING", "Line number 4: Syntax error"},
        {good + "A FLOAT B FLOAT { Scale: 2 } TRUE TRUE", "parse of property filter file"},
        {good + "A STRING B STRING { " + values + " } TRUE TRUE",
         "Line number 2: maximum data count exceeded"},
        {good + std::string(255, 'A') + " STRING B STRING TRUE", "maximum string length exceeded"},
        {good + '"' + std::string(254, 'A') + "\" STRING B STRING TRUE", "load of property filter file"},
        {"#include " + folder_ / "filter" + '\n' + good, "includes itself"},
        {"#include " + folder_.write("detour", "#include " + folder_ / "./link") + '\n' + good,
         "includes itself"},
    };
    for (const auto& test : cases) {
        const std::string messages = messagesOf([&] {
            auto filter = filterOf(test.first);
            // The good rule has to work in spite of the fault, also where it stands behind an
            // include that fails.
            EXPECT_EQ(translated(filter, "X", 1), "\"Y\" = 1");
        });
        EXPECT_THAT(messages, HasSubstr(test.second));
        EXPECT_EQ(status_, PROPFILT_LOAD_ERROR) << test.second;
    }
    // Both texts have exactly the greatest length, 254 for the word and 253 inside the quotes.
    filterOf(std::string(254, 'A') + " STRING \"" + std::string(253, 'B') + "\" STRING TRUE");
    EXPECT_EQ(status_, PROPFILT_OK);
    // Both exist, but are neither a file nor a pipe, so they are refused before anything is read;
    // /dev/zero would never come to an end.
    for (const char* noFile : {"/dev/zero", "/"}) {
        EXPECT_THAT(messagesOf([&] { filterOf("#include " + std::string(noFile)); }),
                    HasSubstr("cannot open input"));
        EXPECT_EQ(status_, PROPFILT_OPEN_ERROR);
    }
}

TEST_F(Filter, ComesToAnEndOfFilesThatAllIncludeEachOther) {
    const std::string names = "abcdefghijklmnop";
    std::string includes;
    for (const char name : names) includes += "#include " + folder_ / std::string(1, name) + '\n';
    // Sixteen files that each include all sixteen, themselves too. Followed in every order without
    // a repetition, they would make more than 16! paths, about 20 trillion.
    for (const char name : names) folder_.write({name}, includes + name + " INTEGER Y INTEGER FALSE");
    const Port::TestMessages messages;
    auto filter = filterOf(includes);
    EXPECT_EQ(status_, PROPFILT_LOAD_ERROR);
    // The queue takes all sixteen files once before it comes to those that they include, so p has
    // been read before the first circle is found.
    EXPECT_EQ(translated(filter, "p", 1), "\"Y\" = 1");
}

TEST_F(Filter, EndsTheProcessAtItsLimits) {
    std::string values = "0";
    // 52 values: 32 fit, and the other 20 bring a complaint each. The twentieth complaint ends the
    // process.
    for (int more = 0; more < 32 + 19; ++more) values += ", 0";
    EXPECT_FATAL(filterOf("A STRING B STRING { " + values + " } TRUE TRUE"), "maximum error limit reached");
    // With its two slashes the comment has 1023 characters, the first length that is refused.
    EXPECT_FATAL(filterOf("//" + std::string(1021, '-')), "Token buffer overflow");
    EXPECT_FATAL(filterOf("#include nowhere"), "Unable to locate property filter file nowhere");
}

TEST_F(Filter, EchoesWhatBeginsNoToken) {
    testing::internal::CaptureStdout();
    // The blank in front keeps "#include" from being a directive, so the "#" is echoed and
    // "include" is a word. The character \xE4, the colon and the quote without a partner are
    // echoed too. What is left is the rule "include STRING Y STRING TRUE".
    auto filter = filterOf(" #include STRING \xE4 Y: STRING \" TRUE");
    // The echo goes through the library's own stream, which has to be flushed before the captured
    // output is fetched.
    Port::File::getCout().flush();
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "#\xE4:\"");
    EXPECT_EQ(translated(filter, "include", Text{"1"}), "!\"Y\" = \"1\"");
}

using FilterWrapper = Filter;

TEST_F(FilterWrapper, KeepsTimingConstraintsFromTheRules) {
    auto filter =
        filterOf("TS5 INTEGER Y INTEGER TRUE TIG INTEGER Y INTEGER TRUE PERIOD INTEGER Y INTEGER TRUE");
    // The rule for TS5 has a string twin that would make Y of this, but the wrapper keeps a string
    // itself. The integer below goes to the rules.
    EXPECT_EQ(translated(filter, "TS5", Text{"1"}), "\"TS5\" = \"1\"");
    EXPECT_EQ(translated(filter, "TS5", 1), "!\"Y\" = 1");
    EXPECT_EQ(translated(filter, "tig", {}), "\"tig\" = \"\"");
    // The rule for TIG would have made Y = 1 of it, so the wrapper doesn't pass TIG on.
    EXPECT_EQ(translated(filter, "TIG", 1), "");

    // From here on the object is a TIMESPEC, written in small letters, and PERIOD keeps its name
    // in spite of its rule.
    top_->create_prop("TYPE", "timespec");
    EXPECT_EQ(translated(filter, "PERIOD", 1), "\"PERIOD\" = 1");
    // It mentions c2p, but as the name of a group, so it isn't obsolete.
    EXPECT_EQ(translated(filter, "ts01", Text{"from c2p to b"}), "\"ts01\" = \"from c2p to b\"");
    const std::string messages = messagesOf([&] {
        EXPECT_EQ(translated(filter, "TS02", Text{"c2p:10"}), "");
        EXPECT_EQ(translated(filter, "TS03", Text{"FROM a TO b auto"}), "");
    });
    EXPECT_THAT(messages, HasSubstr("Timespec \"TS02 = c2p:10\" is an obsolete form"));
    // Both were dropped, but just the point-to-point form is counted.
    EXPECT_EQ(filter.get_obsolete_count(), 1);
}

TEST_F(FilterWrapper, ScramblesReservedProperties) {
    // Without rules, what comes out is the wrapper's own work.
    auto filter = filterOf("");
    // The names and values are given in small letters and scrambled as capitals.
    EXPECT_EQ(translated(filter, "reserved_1", Text{"value_2"}),
              '"' + netlist::scrambled("RESERVED_1") + "\" = \"" + netlist::scrambled("VALUE_2") + '"');
    EXPECT_EQ(translated(filter, "RESERVED_3", Text{"off"}), "");
    EXPECT_FATAL(translated(filter, "RESERVED_2", Text{"VALUE_1"}), "corrupt input netlist");
}

}  // namespace
