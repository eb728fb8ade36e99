#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "components/msgdispatch/MessageFacts.h"
#include "foundation/portability/messages/Port_Message.h"
#include "foundation/portability/messages/Port_Msg.h"
#include "foundation/portability/text/Port_Regexp.h"

// What a filter does with a message.
enum class FilterOp {
    None = 0,
    Filter = 1,     // it isn't shown
    Highlight = 2,  // it is shown, and marked in the log
};

// The filters of one file for one task, which is usually the program that runs:
//
//     <filters>
//         <type_filter task="tessel" type="info"/>
//         <filter task="tessel" file="Pel" type="warning" num="42"/>
//         <filter task="tessel" file="Pel" type="error" num="7" msgtxt="USB"/>
//         <filter task="tessel" file="Pel" type="error" num="8" filter_op="highlight">
//             <arg index="1" match_type="wildcard">*.bit</arg>
//             <arg index="2" match_type="regex">\d+</arg>
//         </filter>
//     </filters>
//
// hides all info messages, a warning, and an error if its text holds "USB", and highlights an error if its
// arguments are so. `file` names the message's catalogue and `num` its number there. An element with
// disabled="true" doesn't count. Where several fit a message, the first of these kinds decides that has one:
// type, message, arguments, text.
class Port_MsgFilterImp {
public:
    // Warns the user of a file that can't be used.
    Port_MsgFilterImp(const std::string& task, const std::string& file);

    // The file was good and holds something for the task.
    bool isLoaded() const { return loaded_; }

    // For a message as it is issued; `message` is its entry in the catalogue `application`, null when it has
    // none. Without `values`, which `arguments` were printed from, no filter by text applies.
    FilterOp getFilterOp(const char* application, const Port_Message* message, Port::MsgType type,
                         const MessageArguments& arguments, std::optional<Port::MsgArguments> values) const;
    // For a finished text. A filter that highlights counts, too, and one by arguments never applies.
    bool isFiltered(const char* application, int number, Port::MsgType type, const wchar_t* text) const;

private:
    class Reader;

    struct ArgumentPattern {
        int index;  // counted from 1
        std::string text;
        enum { Exact, Wildcard, Regex } type;
        std::optional<Port_Regexp> expression;

        bool fits(const MessageArguments& arguments) const;
    };
    struct ArgumentFilter {
        FilterOp operation;
        std::vector<ArgumentPattern> patterns;
    };
    struct TextFilter {
        FilterOp operation;
        std::wstring text;
    };
    void load(const std::string& task, const std::string& file);

    bool loaded_ = false;
    std::unordered_map<std::string, FilterOp> types_;
    // By application, type and number.
    std::unordered_map<std::string, FilterOp> messages_;
    std::unordered_map<std::string, std::vector<ArgumentFilter>> byArguments_;
    std::unordered_map<std::string, std::vector<TextFilter>> byText_;
};
