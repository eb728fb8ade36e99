/*
 * Builds finished texts by putting values in the place of markers. expanded() does the replacing
 * for both entry points: messageText() gives it arguments only, while subClassText() also fills in
 * number, header and the message's own text for a form such as XML. What has been put in isn't
 * searched for markers again in the same call.
 */
#include "components/msgdispatch/catalogue/MessageText.h"

#include <cstring>

#include "components/msgdispatch/catalogue/MessageMarkers.h"
#include "components/msgdispatch/log/XmlText.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

using Texts = std::vector<std::wstring>;

// Keeps the order of printArguments(), which is what !%1! and !%2! count by.
Texts argumentTexts(const char* format, Port::MsgArguments arguments) {
    Texts texts;
    for (const auto& argument : Port::printArguments(format, arguments)) {
        texts.push_back(Port::toWide(argument.text));
    }
    return texts;
}

std::wstring valueOf(const MessageMarker& marker, const MarkerValues& values) {
    switch (marker.kind) {
        case MessageMarker::Argument:
            // With two arguments !%2! reads index 1, while !%0! and !%3! give the fixed words.
            return marker.isArgumentOf(values.arguments.size()) ? values.arguments[marker.argument - 1]
                                                                : L"Invalid message argument";
        case MessageMarker::Percent:
            return L"%";
        case MessageMarker::Number:
            return values.number.value_or(std::wstring(marker.written));
        case MessageMarker::Header:
            return values.header.value_or(std::wstring(marker.written));
        case MessageMarker::Text:
            return values.text.value_or(std::wstring(marker.written));
        case MessageMarker::EscapedText:
            return values.escapedText.value_or(std::wstring(marker.written));
        case MessageMarker::Unknown:
            break;
    }
    return std::wstring(marker.written);
}

// Takes a text in double quotes, which `rest` begins with. A backslash gives \n, \r and \t their meaning
// and keeps any other character.
std::wstring takeQuoted(std::wstring_view& rest) {
    std::wstring text;
    // Index 0 is the opening quote.
    std::size_t next = 1;
    for (; next < rest.size() && rest[next] != L'"'; ++next) {
        const bool isEscape = rest[next] == L'\\' && next + 1 < rest.size();
        // The increment steps over the backslash, so an escaped quote is kept and doesn't end the
        // text.
        const wchar_t c = isEscape ? rest[++next] : rest[next];
        text += !isEscape ? c : c == L'n' ? L'\n' : c == L'r' ? L'\r' : c == L't' ? L'\t' : c;
    }
    // Goes behind the closing quote, or to the end when there is none: for "open without its
    // second quote next is 5, and the smaller of 6 and 5 empties the rest.
    rest.remove_prefix(std::min(next + 1, rest.size()));
    return text;
}

// Takes a list of arguments, ("first",,"third")=, which `rest` begins with. A ',' is the message's own
// argument in that place.
Texts takeArguments(std::wstring_view& rest, const MarkerValues& values) {
    Texts taken;
    rest.remove_prefix(1);
    // A comma doesn't separate entries, it makes one. (,"[!%T!]") gives the message's first
    // argument and then the expanded text as the second.
    while (rest.starts_with(L',') || rest.starts_with(L'"')) {
        if (rest.front() == L'"') {
            taken.push_back(expanded(takeQuoted(rest), values));
            continue;
        }
        rest.remove_prefix(1);
        // The size of the list is the place to fill: a comma after one entry takes the message's
        // second argument, or an empty text if there is none.
        const bool exists = taken.size() < values.arguments.size();
        taken.push_back(exists ? values.arguments[taken.size()] : std::wstring());
    }
    if (!rest.empty()) rest.remove_prefix(1);
    if (rest.starts_with(L'=')) rest.remove_prefix(1);
    return taken;
}

}  // namespace

std::wstring expanded(std::wstring_view text, const MarkerValues& values) {
    std::wstring result;
    MessageMarkers markers(text);
    while (markers.next()) {
        result += markers.text();
        result += valueOf(markers.marker(), values);
    }
    return result += markers.text();
}

std::wstring messageText(const char* format, const Port_Message* message, Port::MsgArguments arguments) {
    if (!message) return Port::toWide(Port::vformatted(format, arguments));
    const std::wstring_view text = message->getMsgText();
    // A text without markers needs no arguments, so they aren't formatted.
    if (text.find(L"!%") == text.npos) return std::wstring(text);
    return expanded(text, {argumentTexts(format, arguments), {}, {}, {}, {}});
}

std::optional<std::wstring> subClassText(const char* subClass, Port::MsgType type,
                                         const Port_Message& message, Port::MsgArguments arguments) {
    const wchar_t* const line = message.getMsgSubClass(subClass);
    if (!line) return {};
    // The line begins with the name itself; in "XML=..." the form starts at index 3.
    std::wstring_view form = line + std::strlen(subClass);

    MarkerValues values;
    values.arguments = argumentTexts(message.getMsgAlias(), arguments);
    // Escaped once, before anything is expanded. The words of the message are escaped separately
    // below, so the arguments in them aren't escaped twice.
    for (std::wstring& argument : values.arguments) argument = xmlEscaped(argument);
    values.number = std::to_wstring(message.getMsgNum());
    values.header = Port::namesOf(type).header;
    if (form.starts_with(L'(')) {
        // The list is built from the old arguments and replaces them only when it is complete.
        values.arguments = takeArguments(form, values);
    } else if (form.starts_with(L'=')) {
        form.remove_prefix(1);
    } else {
        return {};
    }

    // Both texts are expanded before either is stored in the values, so a !%M! or !%Q! in the
    // message's own text stays as written instead of putting the text into itself.
    std::wstring text = expanded(message.getMsgText(), values);
    std::wstring escapedText = expanded(xmlEscaped(message.getMsgText()), values);
    values.text = std::move(text);
    values.escapedText = std::move(escapedText);
    return expanded(form, values);
}
