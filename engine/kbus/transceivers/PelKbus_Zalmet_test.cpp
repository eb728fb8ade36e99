/*
 * Runs the simulated slaves through their clock frequencies, line rates and reference clock
 * sources. A test first initializes a slave, then sets registers by name, asks or sets parameters
 * as text, and compares the answer or the raw words of the slave with numbers worked out by hand.
 * Requests carry their own context: frequencies need sysclk_freq beside them and line rates need a
 * reference clock. The slave addressed last is kept in the fixture, so the order of initialization
 * matters, above all where two neighbours are involved.
 */
#include <clocale>
#include <cstdlib>

#include "engine/kbus/testing/SlaveTest.h"
#include "platform/files/FileContent.h"

// The transceiver test slaves of the simulated board, with the files that are installed for them.
namespace {

using ::testing::ElementsAre;

// Shared steps for the tests. The request helpers look at slave_ to choose names, so begin() or
// initialize() has to come before withClock() and rateOf().
class Transceivers : public SlaveTest {
protected:
    // With the registers as after a reset, but for these.
    void begin(const PEL_SLAVE_REF& slave, const TextMap& changes = {}) {
        // The reset comes before the changes, which it would otherwise undo. It also lets cases in
        // a loop follow each other without inheriting registers from the one before.
        initialize(slave);
        must(PelKbus_resetSlave(session_, &slave));
        setRegisters(changes);
    }

    // The request for a line rate, which brings a reference clock of 125 MHz.
    TextMap withClock(const std::string& lineRate) {
        // B6Qel has a reference clock for each channel, so the last digit of the line rate is
        // carried over: line_rate1 asks with refclk_freq1. The other slaves have a single
        // refclk_freq, even when they have two line rates.
        const bool hasTwoClocks = slave_.slaveIndex == kB6Qel.slaveIndex;
        return {{lineRate, ""},
                {"refclk_freq" + (hasTwoClocks ? lineRate.substr(lineRate.size() - 1) : ""), "125"}};
    }
    // The empty value in the request only asks for the line rate; the answer is the text that
    // stands under the same name.
    std::string rateOf(const std::string& lineRate) { return parameters(withClock(lineRate))[lineRate]; }

    // The lines of an installed file behind its header.
    static std::string installed(const std::string& name) {
        // Needs DORVEL in the environment, as the root of the installation. The result is
        // dereferenced at once, so the named file has to exist there.
        const std::string text =
            *platform::fileContent(std::getenv("DORVEL") + ("/data/pelorin/" + name), 10000);
        // Cuts the header line off. A text without any line break would stay whole, since npos + 1
        // wraps to 0.
        return text.substr(text.find('\n') + 1);
    }
};

// Builds the text of a line rate choice, such as "2500.000 FB=2, REF=1, DIVSEL=1". The megabits
// are passed as text so that a test decides about the decimals or can put in "nan".
std::string rate(const char* megabits, int feedback, int output, int reference = 1) {
    return std::string(megabits) + " FB=" + std::to_string(feedback) + ", REF=" + std::to_string(reference) +
           ", DIVSEL=" + std::to_string(output);
}

// The clocks are listed in the order of their registers: counter i lies in word 8 + 2i and its
// tune value in word 9 + 2i. The n-th name must therefore report the n-th frequency.
TEST_F(Transceivers, TellTheFrequenciesOfTheirClocks) {
    const std::pair<PEL_SLAVE_REF, Texts> cases[] = {
        {kB6Qel,
         {"txoutclk0_freq", "txoutclk1_freq", "rxrecclk0_freq", "rxrecclk1_freq", "txusrclk0_freq",
          "txusrclk1_freq", "txusrclk20_freq", "txusrclk21_freq", "rxusrclk0_freq", "rxusrclk1_freq",
          "rxusrclk20_freq", "rxusrclk21_freq"}},
        {kFirstT5Qom,
         {"txusrclk0_freq", "txusrclk1_freq", "txusrclk20_freq", "txusrclk21_freq", "rxusrclk0_freq",
          "rxusrclk1_freq", "rxusrclk20_freq", "rxusrclk21_freq"}},
        {kT6Qom,
         {"txusrclk_freq", "txusrclk2_freq", "rxusrclk_freq", "rxusrclk2_freq", "txoutclk_freq",
          "rxrecclk_freq"}},
        {kT6Qir,
         {"txuserclkout_freq", "rxuserclkout_freq0", "rxuserclkout_freq1", "rxuserclkout_freq2",
          "rxuserclkout_freq3"}},
    };
    for (const auto& [slave, clocks] : cases) {
        initialize(slave);
        // These are 7998 and 8000. A counter is taken as count + 2 and scaled by 4: 8000 × 4 × 50
        // ÷ 8000 gives the 200 MHz of the first clock.
        EXPECT_THAT(words(8, 2), ElementsAre(0x1F3E, 0x1F40));
        for (std::uint32_t i = 0; i < clocks.size(); ++i) {
            setWords(9 + 2 * i, {1000 * (i + 1)});  // so that no clock gets by with the tune value of another
        }
        // A second loop, because all tune values must differ before the first clock is read. The
        // frequencies of 200, 225, 250 and so on do not depend on the tune values.
        for (std::size_t i = 0; i < clocks.size(); ++i) {
            const TextMap expected{{clocks[i], std::to_string(200 + 25 * i) + ".000000"},
                                   {"sysclk_freq", "50"}};
            EXPECT_EQ(parameters({{clocks[i], ""}, {"sysclk_freq", "50"}}), expected);
        }
    }
}

TEST_F(Transceivers, CalculateFrequenciesFromAnyNumbers) {
    // With the counter in a word that can be written.
    std::string file = installed("t6qir_registers.csv");
    // Seven characters are replaced by seven, which moves just the first counter from word 8 to
    // word 7.
    useFiles(file.replace(file.find("_CNT,8,"), 7, "_CNT,7,"), installed("t6qir_parameters.csv"));
    const auto frequency = [&](const char* systemClock, const char* count, const char* tune) {
        // Count and tune are hexadecimal, as registers are, while the system clock is a decimal
        // text.
        begin(kT6Qir, {{"TXUSERCLKOUT_FREQ_CNT", count}, {"TXUSERCLKOUT_FREQ_TUNE", tune}});
        return parameters({{"txuserclkout_freq", ""}, {"sysclk_freq", systemClock}})["txuserclkout_freq"];
    };
    // 0x1234 is 4660 and 0x4000 is 16384, so (4660 + 2) × 4 × 62.5 ÷ 16384 = 71.136475. The unit
    // behind the number is ignored.
    EXPECT_EQ(frequency("62.5 MHz", "1234", "4000"), "71.136475");
    // A tune value of 0 answers 0 instead of dividing by it.
    EXPECT_EQ(frequency("50", "1234", "0"), "0.000000");
    // A text without a number counts as a clock of 0.
    EXPECT_EQ(frequency("fast", "1234", "1"), "0.000000");
    // (0 + 2) × 4 × 1e300 = 8e300 has 301 digits before the point, then come the point and six
    // decimals. The text must not be cut to a fixed buffer.
    EXPECT_EQ(frequency("1e300", "0", "1").size(), 301u + 7);
}

TEST_F(Transceivers, AnswerOnlyWhatIsAsked) {
    initialize(kT6Qir);
    EXPECT_EQ(parameters(), (TextMap{{"loopback", "None"}}));
    // Neither the system clock by itself nor an attempt to set a measured frequency may cost a
    // command to the board.
    EXPECT_EQ(commandsOf([&] { parameters({{"sysclk_freq", "50"}}); }), 0);
    EXPECT_EQ(commandsOf([&] { setParameters({{"rxuserclkout_freq0", "1"}}); }), 0);

    initialize(kFirstT5Qom);
    EXPECT_EQ(parameters().size(), 8u) << "those of the file";
    const auto linesOf = [&](const TextMap& request) {
        const TextMap values = parameters(request);
        return std::pair(values.contains("line_rate0"), values.contains("line_rate1"));
    };
    // Both channels share refclk_freq. Given alone it brings the rate of line_rate1 only; once
    // line_rate0 is named, that one is answered in its place.
    EXPECT_EQ(linesOf({{"refclk_freq", "125"}}), std::pair(false, true));
    EXPECT_EQ(linesOf({{"refclk_freq", "125"}, {"line_rate0", ""}}), std::pair(true, false));
}

// With a clock of 125 MHz, a multiplier of 5 and feedback 2 the oscillator runs at 5 × 125 × 2 =
// 1250 MHz and the line at 2500 or, with output divider 2, at 1250 Mb/s. A case changes the data
// width, the limit or the oversampling, and the list must come in exactly this order.
TEST_F(Transceivers, OfferTheLineRatesThatTheirPllReaches) {
    const std::string r2500 = rate("2500.000", 2, 1), r1250 = rate("1250.000", 2, 2);
    const std::string r3750 = rate("3750.000", 3, 1), r1875 = rate("1875.000", 3, 2);
    const struct {
        PEL_SLAVE_REF slave;
        const char* name;
        TextMap registers;
        Texts choices;
    } cases[] = {
        {kB6Qel, "line_rate0", {}, {r2500, r1250}},
        {kB6Qel, "line_rate0", {{"MAX_LINERATE", "77359400"}}, {r1250}},
        {kB6Qel, "line_rate0", {{"MAX_LINERATE", "94F3B6C0"}}, {r2500, r1250}},  // 2499 Mb/s
        {kB6Qel, "line_rate1", {{"TX_DATA_WIDTH1", "10"}}, {rate("3000.000", 3, 1), rate("1500.000", 3, 2)}},
        {kFirstT5Qom,
         "line_rate0",
         {{"TX_DATA_WIDTH1", "28"}},
         {r2500, r1250, rate("5000.000", 4, 1), rate("2500.000", 4, 2)}},
        {kFirstT5Qom, "line_rate0", {{"MAX_LINERATE", "b2d05e00"}}, {r2500, r1250, rate("2500.000", 4, 2)}},
        {kFirstT5Qom,
         "line_rate1",
         {{"TX_DATA_WIDTH1", "28"}},
         {rate("4000.000", 4, 1), rate("2000.000", 4, 2), rate("6000.000", 6, 1), rate("3000.000", 6, 2)}},
        {kT6Qom, "line_rate", {}, {r2500, r1250, r3750, r1875}},
        {kT6Qom, "line_rate", {{"MAX_LINERATE", "b2d05e00"}}, {r2500, r1250, r1875}},
        {kT6Qom,
         "line_rate",
         {{"TX_OVERSAMPLE_MODE", "1"}},
         {r2500, r1250, rate("250.000", 2, 2), r3750, r1875, rate("375.000", 3, 2)}},
    };
    // MAX_LINERATE is in bit/s: 77359400 is 2000 Mb/s and takes 2500 away, whereas a limit of 2499
    // still lets it through. A data width of hexadecimal 28, which is 40, brings the multiplier
    // down to 4, so feedback 2 gives 1000 MHz, too slow for T5Qom, and 4 and 6 remain.
    // Oversampling adds a fifth of the rate, but only at output divider 2.
    for (const auto& test : cases) {
        begin(test.slave, test.registers);
        EXPECT_EQ(choices(withClock(test.name)), test.choices) << testing::PrintToString(test.registers);
    }

    begin(kT6Qom);
    // Both ends of the oscillator's range belong to it: 5 × 80 × 3 = 1200 and 5 × 325 × 2 = 3250
    // are offered, each with two output dividers. A clock of 79.9 or 325.1 falls just outside, and
    // nan lies in no range.
    const auto offered = [&](const char* clock) { return choices({{"refclk_freq", clock}}).size(); };
    EXPECT_THAT(
        (std::vector{offered("79.9"), offered("80"), offered("325"), offered("325.1"), offered("nan")}),
        ElementsAre(0, 2, 2, 0, 0));
}

TEST_F(Transceivers, TakeEachLineRateThatTheyOfferAndReadItBack) {
    const std::pair<PEL_SLAVE_REF, const char*> cases[] = {{kB6Qel, "line_rate0"},
                                                           {kB6Qel, "line_rate1"},
                                                           {kFirstT5Qom, "line_rate0"},
                                                           {kSecondT5Qom, "line_rate1"},
                                                           {kT6Qom, "line_rate"}};
    // Every text from the choices is set as it stands and must come back letter for letter, so the
    // offering and the reading side have to agree on multiplier, dividers and format. Data widths
    // stay at their reset values here.
    for (const auto& [slave, name] : cases) {
        begin(slave);
        EXPECT_EQ(rateOf(name), rate("2500.000", 2, 1));
        for (const std::string& choice : choices(withClock(name))) {
            setParameters({{name, choice}, {"sysclk_freq", "50"}});
            EXPECT_EQ(rateOf(name), choice);
        }
    }
}

TEST_F(Transceivers, ReadTheLineRateFromWhateverIsSet) {
    // Register value 3 is read as output divider 0, and the rate is then 0 rather than a quotient
    // by 0.
    begin(kB6Qel, {{"PLL_TXDIVSEL_OUT_0", "3"}});
    EXPECT_EQ(rateOf("line_rate0"), rate("0.000", 2, 0));
    // The channels share the feedback divider but not the multiplier: a width of 40 reads with 5,
    // giving 2 × 5 × 125 × 4 = 5000, and a width of 32 with 4, giving 4000.
    begin(kFirstT5Qom, {{"PLL_DIVSEL_FB", "4"}, {"TX_DATA_WIDTH0", "28"}, {"TX_DATA_WIDTH1", "20"}});
    EXPECT_EQ(rateOf("line_rate0"), rate("5000.000", 4, 1));
    EXPECT_EQ(rateOf("line_rate1"), rate("4000.000", 4, 1));
    // Oversampling divides what is read by five, from 2500 to 500, here with a mode other than 1.
    begin(kT6Qom, {{"TX_OVERSAMPLE_MODE", "A"}});
    EXPECT_EQ(rateOf("line_rate"), rate("500.000", 2, 1));
}

TEST_F(Transceivers, UseAllThreeDividers) {
    std::string file = installed("t6qom_parameters.csv");
    for (const std::string side : {"TX", "RX"}) {
        // The line is put behind the choice 1 of the reference divider, once for each direction,
        // and gives both PLLs a choice 2.
        const std::string first = side + "PLL_DIVSEL_REF=0001\n";
        const std::string name = side == "TX" ? "txpll_divsel_ref" : "rxpll_divsel_ref";
        file.insert(file.find(first) + first.size(), name + ",1,2," + side + "PLL_DIVSEL_REF=0010\n");
    }
    useFiles(installed("t6qom_registers.csv"), file);
    begin(kT6Qom);
    // At 400 MHz a reference divider of 1 makes at least 5 × 400 × 2 = 4000 MHz, beyond 3250.
    // Divided by 2 it fits with feedback 2 and 3.
    EXPECT_THAT(choices({{"refclk_freq", "400"}}),
                ElementsAre(rate("4000.000", 2, 1, 2), rate("2000.000", 2, 2, 2), rate("6000.000", 3, 1, 2),
                            rate("3000.000", 3, 2, 2)));
    // Only the four numbers and their order count: rate, feedback, reference, output. The words
    // between them are free, and the rate of 1 does not choose dividers.
    setParameters({{"line_rate", "1 a 3 b 2 c 1"}, {"sysclk_freq", "50"}});
    // The last three digits are output, reference and feedback divider, for the transmitter in the
    // first word and the receiver in the second.
    EXPECT_THAT(words(4, 2), ElementsAre(0x5123, 0x0123));
    EXPECT_EQ(rateOf("line_rate"), rate("1875.000", 3, 1, 2));
    // The line rate asks for output divider 2 in both directions, yet the receiver ends with the 1
    // that is given by name.
    setParameters({{"line_rate", rate("1", 2, 2)}, {"sysclk_freq", "50"}, {"rxpll_divsel_out", "1"}});
    EXPECT_THAT(words(4, 2), ElementsAre(0x5212, 0x0112)) << "a divider that is named wins";
}

TEST_F(Transceivers, SetTheDividersOfOneChannel) {
    begin(kB6Qel);
    setParameters({{"line_rate1", rate("1", 3, 2)}, {"sysclk_freq", "50"}});
    // Channel 0 in the first word keeps its dividers. In the second, both output dividers become 2
    // and the feedback 3.
    EXPECT_THAT(words(4, 2), ElementsAre(0x1112, 0x2213));
    begin(kFirstT5Qom);
    setParameters({{"line_rate0", rate("1", 4, 2)}, {"sysclk_freq", "50"}, {"refclk_freq", "125"}});
    EXPECT_THAT(words(4, 2), ElementsAre(0x2214, 0x1100));
    // The feedback divider belongs to both channels, so setting line_rate0 moves line_rate1 as
    // well: 2 × 5 × 125 × 4 = 5000, with its own output divider still 1.
    EXPECT_EQ(rateOf("line_rate1"), rate("5000.000", 4, 1));
}

// Tune values follow from the rate in the text, not from the dividers, which are the same in all
// cases. The tunes stand in the order of the clocks, and kOld marks those of the other channel,
// which must stay.
TEST_F(Transceivers, TuneTheirCountersForTheLineRate) {
    constexpr std::uint32_t kOld = 0x1F40, kFull = 0xFFFF;
    const struct {
        PEL_SLAVE_REF slave;
        std::string channel;
        const char *hexWidth, *megabits, *systemClock;
        Words tunes;  // of all its clocks
    } cases[] = {
        {kB6Qel,
         "0",
         "14",
         "2500",
         "25",
         {0x5780, kOld, 0x5780, kOld, 0x5780, kOld, 0xAF00, kOld, 0x5780, kOld, 0xAF00, kOld}},
        {kB6Qel,
         "1",
         "10",
         "2500",
         "25",
         {kOld, 0x461C, kOld, 0x461C, kOld, 0x461C, kOld, 0x8C39, kOld, 0x461C, kOld, 0x8C39}},
        {kB6Qel,
         "0",
         "14",
         "3125",
         "50",
         {0x8C39, kOld, 0x8C39, kOld, 0x8C39, kOld, kFull, kOld, 0x8C39, kOld, kFull, kOld}},
        {kFirstT5Qom, "0", "14", "2500", "25", {0xAF00, kOld, 0xAF00, kOld, 0xAF00, kOld, 0xAF00, kOld}},
        {kFirstT5Qom, "0", "10", "2500", "25", {0x8C00, kOld, 0x8C00, kOld, 0x8C00, kOld, 0x8C00, kOld}},
        {kFirstT5Qom, "1", "28", "2500", "25", {kOld, 0x8C00, kOld, kFull, kOld, 0x8C00, kOld, kFull}},
        {kFirstT5Qom, "0", "0", "2500", "25", {0x8C00, kOld, 0, kOld, 0x8C00, kOld, 0, kOld}},
        {kT6Qom, "", "14", "2500", "25", Words(6, 0xAF00)},
        {kT6Qom, "", "28", "2500", "25", {0xB069, kFull, 0xB069, kFull, kFull, kFull}},
        {kT6Qom, "", "0", "2500", "25", Words(6, 0)},
        {kT6Qom, "", "14", "1e300", "25", Words(6, 0)},
        {kT6Qom, "", "14", "2500", "-25", Words(6, kFull)},
        {kT6Qom, "", "14", "2500", "nan", Words(6, kFull)},
    };
    // A tune is system clock × 224000 ÷ clock: 2500 ÷ 20 bits is 125 MHz, so 25 × 224000 ÷ 125 =
    // 44800 = 0xAF00. Results are cut to whole numbers, and those above 0xFFFF, below 0 or nan end
    // as 0xFFFF. A clock of 0, as from a width of 0, gives 0.
    for (const auto& test : cases) {
        begin(test.slave, {{"TX_DATA_WIDTH" + test.channel, test.hexWidth}});
        setParameters(
            {{"line_rate" + test.channel, rate(test.megabits, 2, 1)}, {"sysclk_freq", test.systemClock}});
        Words tunes;
        for (std::uint32_t clock = 0; clock < test.tunes.size(); ++clock)
            tunes.push_back(words(9 + 2 * clock, 1)[0]);
        EXPECT_EQ(tunes, test.tunes) << "case " << &test - cases;
    }
}

TEST_F(Transceivers, RefuseWhatTheyCannotCalculate) {
    initialize(kB6Qel);
    // Compared again at the end: a refused request must leave all the words as they were, even
    // when only one part of it is wrong.
    const Words before = words(0, 32);
    const auto expectError = [&](MapFunction function, const TextMap& request, const std::string& message) {
        EXPECT_EQ(failure(call(function, request)), error(message));
    };
    expectError(PelKbus_getParameters, {{"txoutclk0_freq", ""}},
                "Cannot calculate clock frequencies, since sysclk_freq has not been passed in to getParam() "
                "function.");
    expectError(PelKbus_getParameters, {{"line_rate1", ""}},
                "Cannot calculate line rate choice, since refclk_freq1 has not been passed in to getParam() "
                "function.");
    expectError(askChoices, {{"line_rate0", ""}},
                "Cannot calculate line rate choices, since refclk_freq0 has not been passed in to "
                "getParamChoices() function.");
    expectError(askChoices, {{"sysclk_freq", ""}},
                "PelKbus_getParameterChoices(): param 'sysclk_freq' is not a choice parameter.");
    expectError(PelKbus_setParameters, {{"line_rate0", rate("2500", 2, 2)}},
                "Cannot calculate new line rate tune values, since sysclk_freq has not been passed in to "
                "setParam() function.");
    expectError(PelKbus_setParameters, {{"line_rate0", rate("2500", 9, 2)}, {"sysclk_freq", "25"}},
                "Setting Parameter 'pll_divsel_fb_0' to value '9' is not a valid choice.");
    // The numbers must have words between them, so "2500 2 1 1" is refused. The rate must be
    // finite and above 0, since tune values are divided by it.
    for (const std::string& text :
         Texts{"", "2500", "2500 2 1 1", rate("0", 2, 1), rate("inf", 2, 1), rate("nan", 2, 1)}) {
        expectError(PelKbus_setParameters, {{"line_rate0", text}, {"sysclk_freq", "25"}},
                    "Unable to set line rate from string '" + text + "'");
    }
    EXPECT_EQ(words(0, 32), before);
}

TEST_F(Transceivers, NeedTheParametersOfTheirDividers) {
    useFiles("");
    // T6Qir has no line rates and thus comes up without any parameters, but then does not even
    // know sysclk_freq.
    initialize(kT6Qir);
    EXPECT_EQ(failure(call(PelKbus_getParameters, {{"sysclk_freq", ""}})),
              error("PelKbus_getParameter() - Unknown parameter name 'sysclk_freq'"));
    // Only the feedback divider is there. B6Qel has channels, so the lack of the next divider
    // already stops its initialization.
    useFiles("", "pll_divsel_fb_0,0,2,\n");
    EXPECT_EQ(failure(PelKbus_initialize(session_, &kB6Qel)),
              error("Internal error: During init linerate choice, cannot find parameter: pll_divsel_ref_0"));
}

TEST_F(Transceivers, AskTheirNeighboursWhereTheReferenceClockComesFrom) {
    const std::string unknown = "Unknown ref clock source";
    const auto source = [&] { return parameters({{"refclk_source", ""}})["refclk_source"]; };
    initialize(kSecondT5Qom);
    EXPECT_EQ(source(), unknown) << "its neighbour is not initialized";

    const struct {
        PEL_SLAVE_REF slave;
        const char *selection, *north, *south;  // the first pair drives north, the second south
        std::string source;
    } cases[] = {
        {kFirstT5Qom, "3", "0", "0", "dual_2:1"},  {kSecondT5Qom, "3", "0", "0", "dual_3:1"},
        {kSecondT5Qom, "1", "1", "0", "dual_2:1"}, {kSecondT5Qom, "1", "0", "1", unknown},
        {kFirstT5Qom, "5", "0", "1", "dual_3:1"},  {kFirstT5Qom, "7", "0", "1", "dual_3:1"},
        {kFirstT5Qom, "7", "1", "0", unknown},     {kFirstT5Qom, "1", "1", "1", unknown},
        {kFirstT5Qom, "0", "1", "1", "GREFCLK"},   {kFirstT5Qom, "B", "1", "1", "GREFCLK"},
    };
    // Both neighbours are prepared before either is asked. Selection 3 is the slave's own clock; 1
    // follows the neighbour that drives north, and 5 and 7 the one that drives south. That works
    // only from the side where such a neighbour exists.
    for (const auto& test : cases) {
        begin(kFirstT5Qom, {{"CLKNORTH_SEL", test.north}});
        begin(kSecondT5Qom, {{"CLKSOUTH_SEL", test.south}});
        // Switches back without begin(), whose reset would lose the clock selection just made for
        // this slave.
        slave_ = test.slave;
        setRegisters({{"REFCLKSEL", test.selection}});
        EXPECT_EQ(source(), test.source) << "case " << &test - cases;
    }
}

// Programs with a window take over the user's locale.
TEST_F(Transceivers, ReadAndPrintPointsWhereOthersHaveCommas) {
    // Lets setlocale() find the locale that is compiled into the test's own folder, so none needs
    // to be installed.
    setenv("LOCPATH", folder_.path().c_str(), 1);
    // The closing quote is part of the name because / binds before +.
    ASSERT_EQ(std::system(("localedef -i de_DE -f ISO-8859-1 '" + folder_ / "de_DE'").c_str()), 0);
    ASSERT_NE(std::setlocale(LC_ALL, "de_DE"), nullptr);
    EXPECT_EQ(std::to_string(2.5), "2,500000") << "the locale is in force";

    begin(kT6Qom);
    EXPECT_EQ(parameters({{"txusrclk_freq", ""}, {"sysclk_freq", "50.125"}})["txusrclk_freq"], "200.500000");
    EXPECT_EQ(choices({{"refclk_freq", "156.25"}}).at(1), rate("1562.500", 2, 2));
    // Read up to the point only, the system clock would be 12 and the tune 34461. With 12.5 and a
    // clock of 78 MHz it is 35897 = 0x8C39.
    setParameters({{"line_rate", rate("1562.500", 2, 2)}, {"sysclk_freq", "12.5"}});
    EXPECT_THAT(words(9, 1), ElementsAre(0x8C39));
    // The locale holds for the whole process and would otherwise put commas into the numbers of
    // later tests.
    std::setlocale(LC_ALL, "C");
}

}  // namespace
