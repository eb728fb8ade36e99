#pragma once

#include <optional>
#include <string>

#include "components/msgdispatch/MessageFacts.h"
#include "components/msgdispatch/filter/Port_MsgFilterImp.h"
#include "foundation/portability/messages/Port_Message.h"
#include "foundation/portability/messages/Port_Msg.h"

// Whether the previous run issued the same message.
enum class DeltaState { New, Old, Unknown };

// What the message log, and a listener, learn of a message besides its text.
struct MessageRecord {
    Port::MsgType type;
    Port::MsgOrigin origin;
    int number;  // in its catalogue, 0 when it has none
    FilterOp filter = FilterOp::None;
    std::optional<DeltaState> delta = {};
};

// The XML elements of the log, in UTF-8. An issued message, with its arguments marked in the text:
//     <msg type="error" file="Pel" num="42" delta="new" >No file <arg fmt="%s" index="1">a.txt</arg>.</msg>
// `message` is its entry in the catalogue, null when it has none.
std::string messageElement(const MessageRecord& record, const char* format, const Port_Message* message,
                           const MessageArguments& arguments);
// A finished text.
std::string textElement(const MessageRecord& record, const wchar_t* text);
