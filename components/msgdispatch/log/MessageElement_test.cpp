/*
 * Compares whole elements, byte for byte, so the order of the attributes and the blank before ">"
 * count too. The first test builds issued messages, from a format and from a catalogue text; the
 * second takes finished texts and varies the record and the environment variable that moves the
 * place in the source.
 */
#include "components/msgdispatch/log/MessageElement.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using Port::MsgType;
using Values = std::initializer_list<Port::FormatArgument>;

// The file name needs escaping, and the revision is a keyword that has to shrink to "1.5".
const Port::MsgOrigin kOrigin{"Pel", "Cable<1>.cpp", 7, "$Revision: 1.5 $"};

std::string issued(const char* format, const Port_Message* message, Values values) {
    return messageElement({MsgType::Error, kOrigin, 0}, format, message,
                          Port::printArguments(format, values));
}

TEST(MessageElement, HoldsTheTextWithItsArgumentsMarked) {
    const std::string begin = "<msg type=\"error\" file=\"Pel\" num=\"0\" >", end = "</msg>\n";
    // The 3 ends up in the spec as the width, and 5 is padded to it. The byte E4 is read as
    // Latin-1 and becomes two bytes of UTF-8, while the control character, which XML 1.0 can't
    // hold, becomes U+FFFD.
    EXPECT_EQ(issued("%-*d%% <b>%n %s", nullptr, {3, 5, "\xE4&\x01"}),
              begin +
                  "<arg fmt=\"%-3d\" index=\"1\">5  </arg>%% &lt;b&gt; "
                  "<arg fmt=\"%s\" index=\"2\">\xC3\xA4&amp;\xEF\xBF\xBD</arg>" +
                  end);
    // The lone "%" at the end counts as a conversion, though no value is left for it.
    EXPECT_EQ(
        issued("%d<b%", nullptr, {5}),
        begin + "<arg fmt=\"%d\" index=\"1\">5</arg>&lt;b<arg fmt=\"%\" index=\"2\">UNKNOWN</arg>" + end);
    // The carriage return must be written as a reference, since an XML parser would otherwise turn
    // "\r\n" into "\n".
    const Port_Message message(42, "", L"\"!%2!\" !%1! 5!%%! !%3! \x20AC\x1F600");
    EXPECT_EQ(
        issued("%d %z", &message, {5, L"a\r\n"}),
        begin +
            "&quot;<arg fmt=\"%z\" index=\"2\">a&#13;\n</arg>&quot; <arg fmt=\"%d\" index=\"1\">5</arg> 5% "
            "Invalid message argument \xE2\x82\xAC\xF0\x9F\x98\x80" +
            end);
}

TEST(MessageElement, NamesWhatIsKnownOfTheMessage) {
    // Only the internal message gets the source attributes: a user_fatal one has the same origin,
    // but its type doesn't point into the source. In an attribute the line break is a reference,
    // as a parser would make it a blank.
    const struct {
        MessageRecord record;
        std::string element;
    } cases[] = {
        {{MsgType::Info, {"A \"b\"\n"}, 7, FilterOp::Filter, DeltaState::Old},
         "<msg type=\"info\" file=\"A &quot;b&quot;&#10;\" num=\"7\" filtered=\"1\" delta=\"old\" "
         ">a&lt;b</msg>\n"},
        {{MsgType::UserFatal, kOrigin, 7, FilterOp::Highlight, DeltaState::Unknown},
         "<msg type=\"user_fatal\" file=\"Pel\" num=\"7\" highlighted=\"1\" delta=\"unknown\" "
         ">a&lt;b</msg>\n"},
        {{MsgType::Internal, kOrigin, 0, FilterOp::None, DeltaState::New},
         "<msg type=\"internal\" file=\"Pel\" num=\"0\" delta=\"new\" srcfile=\"Cable&lt;1&gt;.cpp\" "
         "srcline=\"7\" "
         "srcrcs=\"1.5\" >a&lt;b</msg>\n"},
    };
    for (const auto& [record, element] : cases) EXPECT_EQ(textElement(record, L"a<b"), element);

    setenv("DOR_PORTABILITY_MSGMAN_MACRO_SRC", "1", 1);
    EXPECT_EQ(textElement(cases[1].record, L"x"),
              "<msg type=\"user_fatal\" file=\"Pel\" num=\"7\" highlighted=\"1\" delta=\"unknown\" >"
              "\"Cable&lt;1&gt;.cpp\" Line 7: x</msg>\n");
    // Without a file there is no place to show, and the attributes don't come back even for an
    // internal message.
    EXPECT_EQ(textElement({MsgType::Internal, {"Pel"}, 7}, L"x"),
              "<msg type=\"internal\" file=\"Pel\" num=\"7\" >x</msg>\n");
    // The variable belongs to the process and would change the elements of later tests.
    unsetenv("DOR_PORTABILITY_MSGMAN_MACRO_SRC");
}

}  // namespace
