#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/portability/messages/Port_Message.h"
#include "foundation/portability/messages/Port_Msg.h"

// What the markers of a catalogue's text stand for. One that has nothing to stand for stays in the text.
struct MarkerValues {
    std::vector<std::wstring> arguments;
    std::optional<std::wstring> number, header, text, escapedText;
};
std::wstring expanded(std::wstring_view text, const MarkerValues& values);

// The finished text of a message: in the words of the catalogue, or without `message` in those of its
// format.
std::wstring messageText(const char* format, const Port_Message* message, Port::MsgArguments arguments);

// The form that the catalogue gives it for another use, "HTML" or "XML"; nothing when it has none.
std::optional<std::wstring> subClassText(const char* subClass, Port::MsgType type,
                                         const Port_Message& message, Port::MsgArguments arguments);
