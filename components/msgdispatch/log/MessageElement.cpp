/*
 * Builds the <msg> elements of the log. An issued message gets its content from the catalogue text
 * or, without an entry, from its format, and both ways wrap each argument in an <arg>; a finished
 * text is only escaped. `element` then puts the start tag, with the facts of the record, around
 * that content and turns the whole into UTF-8. It doesn't escape the content, so whoever builds
 * that must have done so.
 */
#include "components/msgdispatch/log/MessageElement.h"

#include "components/msgdispatch/catalogue/MessageMarkers.h"
#include "components/msgdispatch/catalogue/MessageText.h"
#include "components/msgdispatch/log/XmlText.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portstd/FormatSpec.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

// The blank at the end separates the next attribute, and is why a tag ends in " >".
std::wstring attribute(const wchar_t* name, std::string_view value) {
    return std::wstring(name) + L"=\"" + xmlAttribute(Port::toWide(value)) + L"\" ";
}

// Revisions may be keywords of a version control, "$Revision: 1.5 $".
std::string_view plainRevision(std::string_view revision) {
    // "$Revision: 1.5 $" has 16 characters, less 11 and 2 leaves "1.5". The check of the size
    // matters for "$Revision: $": its 12 characters have both the beginning and the end, which
    // share a blank, and 12 - 11 - 2 would wrap around.
    constexpr std::string_view kBegin = "$Revision: ", kEnd = " $";
    const bool isKeyword = revision.size() >= kBegin.size() + kEnd.size() && revision.starts_with(kBegin) &&
                           revision.ends_with(kEnd);
    return isKeyword ? revision.substr(kBegin.size(), revision.size() - kBegin.size() - kEnd.size())
                     : revision;
}

// The end of the start tag, with the place in the source if it belongs to the message.
std::wstring source(const MessageRecord& record) {
    const auto& [application, file, line, revision] = record.origin;
    // With this variable set, the place goes into the content, behind the ">", and for messages of
    // any type; the attributes below are then left out.
    if (Port_Env::GetEnv("DOR_PORTABILITY_MSGMAN_MACRO_SRC")) {
        if (!*file) return L">";
        return L">\"" + xmlEscaped(Port::toWide(file)) + L"\" Line " + std::to_wstring(line) + L": ";
    }
    const bool pointsIntoSource = record.type == Port::MsgType::Internal ||
                                  record.type == Port::MsgType::Fatal ||
                                  record.type == Port::MsgType::Exception;
    if (!pointsIntoSource) return L">";
    return attribute(L"srcfile", file) + attribute(L"srcline", std::to_string(line)) +
           attribute(L"srcrcs", plainRevision(revision)) + L">";
}

std::string element(const MessageRecord& record, const std::wstring& content) {
    // In the order of DeltaState, whose value is the index.
    static constexpr const char* kDeltas[] = {"new", "old", "unknown"};
    std::wstring tag = L"<msg " + attribute(L"type", typeName(record.type)) +
                       attribute(L"file", record.origin.application) +
                       attribute(L"num", std::to_string(record.number));
    if (record.filter == FilterOp::Filter) tag += L"filtered=\"1\" ";
    if (record.filter == FilterOp::Highlight) tag += L"highlighted=\"1\" ";
    if (record.delta) tag += attribute(L"delta", kDeltas[static_cast<int>(*record.delta)]);
    return Port::toUtf8(tag + source(record) + content + L"</msg>\n");
}

std::wstring argumentElement(const MessageArguments& arguments, std::size_t number) {
    // `number` counts from 1 and must not exceed the size; both callers check that first.
    const Port::PrintedArgument& argument = arguments[number - 1];
    return L"<arg fmt=\"" + xmlAttribute(Port::toWide(argument.spec)) + L"\" index=\"" +
           std::to_wstring(number) + L"\">" + xmlEscaped(Port::toWide(argument.text)) + L"</arg>";
}

std::wstring translatedContent(const wchar_t* text, const MessageArguments& arguments) {
    std::wstring content;
    MessageMarkers markers(text);
    // After each step text() is what precedes the marker, and after the last one it is the rest,
    // which the return adds. The translation may name arguments in any order, so `index` keeps the
    // number from the marker.
    while (markers.next()) {
        const MessageMarker& marker = markers.marker();
        content += xmlEscaped(markers.text());
        // What names no argument of the message is expanded without any: "!%%!" becomes "%", and
        // "!%3!" with two arguments a note that it is invalid.
        content += marker.isArgumentOf(arguments.size()) ? argumentElement(arguments, marker.argument)
                                                         : xmlEscaped(expanded(marker.written, {}));
    }
    return content += xmlEscaped(markers.text());
}

std::wstring formatContent(const char* format, const MessageArguments& arguments) {
    std::wstring content;
    // Arguments are taken in the order of the conversions. A width given by "*" has no number of
    // its own, as it is already part of the printed spec: "%-*d" with 3 and 5 is one argument,
    // "%-3d".
    std::size_t number = 0;
    Port::FormatScanner<char> scanner(format);
    while (scanner.next()) {
        content += xmlEscaped(Port::toWide(scanner.text()));
        const char letter = scanner.spec().letter;
        // Unlike in a translation, "%%" stays as it is written.
        if (letter == '%') {
            content += xmlEscaped(Port::toWide(scanner.written()));
        } else if (letter != 'n' && number < arguments.size()) {
            content += argumentElement(arguments, ++number);
        }
    }
    return content += xmlEscaped(Port::toWide(scanner.text()));
}

}  // namespace

std::string messageElement(const MessageRecord& record, const char* format, const Port_Message* message,
                           const MessageArguments& arguments) {
    return element(record, message ? translatedContent(message->getMsgText(), arguments)
                                   : formatContent(format, arguments));
}

std::string textElement(const MessageRecord& record, const wchar_t* text) {
    return element(record, xmlEscaped(text));
}
