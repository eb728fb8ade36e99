/*
 * Writes small filter files, loads each into a fresh Port_MsgFilterImp and checks what it decides,
 * in most cases about one warning, number 12 of "Pel". Tables of XML elements drive the first
 * three tests: the operation for an issued message with its arguments, the yes or no for a
 * finished text, and the files that load nothing, with the warning expected on stderr. The last
 * test loads a document that refers to a file and an address outside itself.
 */
#include "components/msgdispatch/filter/Port_MsgFilterImp.h"

#include <gtest/gtest.h>

#include "foundation/portability/text/UT_STR.h"
#include "tests/support/TestFolder.h"

namespace {

using Port::MsgType;
using Values = std::initializer_list<Port::FormatArgument>;

// A filter for the task "tessel" from these elements.
Port_MsgFilterImp filterOf(const std::string& elements, const std::string& name = "test.filter") {
    // The result is built before `folder` is destroyed, so the file still exists while the
    // constructor reads it.
    const platform::TestFolder folder;
    return {"tessel", folder.write(name, "<filters>\n" + elements + "</filters>")};
}

// What it does with the warning 12 of "Pel", "File %s has %d lines.".
FilterOp operationFor(const Port_MsgFilterImp& filter, Values values) {
    // `msgtxt` is looked for in the catalogue text with the values put in, here "File a.bit has 7
    // lines.", while <arg> patterns see the printed arguments "a.bit" and "7".
    const Port_Message message(12, "%s %d", L"File !%1! has !%2! lines.");
    return filter.getFilterOp("Pel", &message, MsgType::Warning, Port::printArguments("%s %d", values),
                              values);
}

// The start tag is left open, so that a case can add attributes behind the blank; it must then end
// the tag itself, with "/>" or with ">" and a closing </filter>.
constexpr char kMessage[] = "<filter task='tessel' file='Pel' type='warning' num='12' ";

TEST(MessageFilter, PicksMessagesByTypeNumberTextAndArguments) {
    const auto withArgument = [](const char* attributes, const char* pattern) {
        return kMessage + std::string("><arg ") + attributes + '>' + pattern + "</arg></filter>";
    };
    const std::string message = kMessage;
    // Some expectations are easy to miss. `num='012'` doesn't fit message 12, and only a
    // lower-case "true" disables. Wildcards and expressions must cover the whole argument, so
    // "bit" doesn't fit "a.bit", and a backslash makes the star literal. An expression that can't
    // be compiled, or an index of 0 or 3 with two arguments, fits nothing. An empty <arg/> sets no
    // condition but still makes the element a filter by arguments: otherwise its highlight would
    // win in the first of the last three cases. In the third, b.bit fails and the last element is
    // tried before the a.bit in the middle.
    const struct {
        std::string elements;
        FilterOp operation;  // for the arguments "a.bit" and 7
    } cases[] = {
        {"<type_filter task='tessel' type='warning'/>", FilterOp::Filter},
        {"<type_filter task='tessel' type='error'/>", FilterOp::None},
        {"<type_filter task='tessel' type='warning' filter_op='none'/>", FilterOp::None},
        {"<type_filter task='tessel' type='warning' filter_op='highlight'/>"
         "<type_filter task='tessel' type='warning'/>" +
             message + "/>",
         FilterOp::Highlight},

        {message + "/>", FilterOp::Filter},
        {message + "filter_op='highlight' disabled='TRUE'/>", FilterOp::Highlight},
        {"<filter task='tessel' file='Pel' type='warning' num='012'/>", FilterOp::None},
        {"<filter task='tessel' file='Gq' type='warning' num='12'/>", FilterOp::None},
        {"<filter task='other' file='Pel' type='warning' num='12'/>", FilterOp::None},
        {message + "disabled='true'/>", FilterOp::None},

        {message + "msgtxt='a.bit has'><arg/></filter>", FilterOp::Filter},
        {message + "msgtxt='A.bit'/>", FilterOp::None},

        {withArgument("index='1'", "a.bit"), FilterOp::Filter},
        {withArgument("index='1'", "a.b"), FilterOp::None},
        {withArgument("index='2' match_type='exact'", "7"), FilterOp::Filter},
        {withArgument("index='1' match_type='wildcard'", "*.b?t"), FilterOp::Filter},
        {withArgument("index='1' match_type='wildcard'", "a\\*"), FilterOp::None},
        {withArgument("index='1' match_type='regex'", "a.*|b"), FilterOp::Filter},
        {withArgument("index='1' match_type='regex'", "bit"), FilterOp::None},
        {withArgument("index='1' match_type='regex'", "("), FilterOp::None},
        {withArgument("index='0'", "a.bit"), FilterOp::None},
        {withArgument("index='3'", "a.bit"), FilterOp::None},
        {withArgument("", ""), FilterOp::Filter},
        {message + "><arg index='1'>a.bit</arg><arg index='2'>8</arg></filter>", FilterOp::None},

        // Of several the first one of the file and then the last one, but one for the message as such goes
        // before those with conditions.
        {withArgument("index='1'", "a.bit") + message + "filter_op='highlight'><arg/></filter>",
         FilterOp::Filter},
        {withArgument("index='1'", "a.bit") + message + "filter_op='highlight'/>", FilterOp::Highlight},
        {withArgument("index='1'", "b.bit") + withArgument("index='1'", "a.bit") + message +
             "filter_op='highlight'><arg/></filter>",
         FilterOp::Highlight},
    };
    for (const auto& [elements, operation] : cases) {
        EXPECT_EQ(operationFor(filterOf(elements), {"a.bit", 7}), operation) << elements;
    }
}

TEST(MessageFilter, TakesFinishedTextsByTypeNumberAndText) {
    const std::string message = kMessage;
    // The operation plays no part here: an element that fits is enough, so even filter_op='none'
    // gives true, where getFilterOp would answer None. `msgtxt` may fit a part of the text, in the
    // same case, and a filter with an <arg> fails because a finished text has no arguments to
    // compare.
    const struct {
        std::string elements;
        bool isFiltered;
    } cases[] = {
        {"<type_filter task='tessel' type='warning' filter_op='highlight'/>", true},
        {message + "filter_op='none'/>", true},
        {message + "msgtxt='lines'/>", true},
        {message + "msgtxt='Lines'/>", false},
        {message + "><arg index='1'>a</arg></filter>", false},
    };
    for (const auto& [elements, isFiltered] : cases) {
        EXPECT_EQ(filterOf(elements).isFiltered("Pel", 12, MsgType::Warning, L"7 lines"), isFiltered)
            << elements;
    }
}

TEST(MessageFilter, RefusesFilesThatItCannotUse) {
    const std::string good = kMessage + std::string("/>\n");
    const struct {
        std::string elements, name, warning;
    } cases[] = {
        {"", "a.filter", ""},
        {"<filter task='other' file='Pel' type='warning' num='12'/>", "a.filter", ""},
        {good + "<unclosed>", "a.filter",
         "filter file \"*/a.filter:3\" is corrupt, therefore messages will not"},
        {good + "<filter", "a.xml", "data file <*/a.xml:3> is corrupt"},
        {good + "<filter task='tessel' file='Pel' type='error'/>", "a.filter",
         "filter file \"*/a.filter:3\" is corrupt, therefore, messages will not"},
        {good + kMessage + "><arg>\na</arg></filter>", "a.filter", "filter file \"*/a.filter:4\" is corrupt"},
    };
    for (const auto& [elements, name, warning] : cases) {
        testing::internal::CaptureStderr();
        EXPECT_FALSE(filterOf(elements, name).isLoaded()) << elements;
        const std::string told = testing::internal::GetCapturedStderr();
        // An empty `warning` demands that nothing at all is printed; otherwise the stars let any
        // folder name and any further text surround the expected words.
        EXPECT_TRUE(warning.empty() ? told.empty()
                                    : UT_STR::Match(told.c_str(), ("*" + warning + "*").c_str()))
            << told;
    }
}

TEST(MessageFilter, ReadsNothingThatAFileRefersTo) {
    const platform::TestFolder folder;
    // The entity stands for a file that holds just "a.bit", the very argument that operationFor
    // passes. Were it read, the second document would work like the first.
    const std::string begin = "<!DOCTYPE filters SYSTEM 'http://localhost:1/x' [<!ENTITY secret SYSTEM '" +
                              folder.write("secret", "a.bit") + "'>]>\n<filters>" + kMessage +
                              "><arg index='1'>";
    const auto load = [&](const char* pattern) {
        return Port_MsgFilterImp("tessel",
                                 folder.write("a.filter", begin + pattern + "</arg></filter></filters>"));
    };
    // The literal pattern shows that the declarations alone do no harm, so the refusal below is
    // due to the reference.
    EXPECT_EQ(operationFor(load("a.bit"), {"a.bit", 7}), FilterOp::Filter);
    EXPECT_FALSE(load("&secret;").isLoaded());
}

}  // namespace
