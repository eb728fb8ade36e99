#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>

#include "foundation/portability/messages/Port_Message.h"

// The message catalogue of one application in one language. Its file looks like this:
//
//     MSG_BY_NUM                                  may be left out
//     # a comment, also an empty line             between messages
//     42                                          the number
//     File %s has no line %d.\n                   the format that the application issues
//     !%2! ist keine Zeile der Datei !%1!.\n      the text, with the arguments by their numbers
//     XML=<error num="!%N!">!%Q!</error>          forms for other uses, may be left out
//     ;;
//
// \n, \t and \r stand for a line feed, a tab and a carriage return. Where messages share a number or a
// format, the last one counts.
class Port_SsInfo {
public:
    // Adds the messages of a file, or none while DOR_NO_TRANSLATE is set. When something is wrong with the
    // file the answer is false, and the messages before that place are there; `badLine` says where, 0 when
    // the file can't be read.
    bool load(const std::string& path, int& badLine);
    bool read(std::string_view text, int& badLine);

    // Null when there is none.
    const Port_Message* findByNumber(int number) const;
    const Port_Message* findByAlias(std::string_view format) const;

private:
    std::deque<Port_Message> messages_;
    std::unordered_map<int, const Port_Message*> byNumber_;
    std::unordered_map<std::string_view, const Port_Message*> byAlias_;
};
