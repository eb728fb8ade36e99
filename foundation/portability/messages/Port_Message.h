#pragma once

#include <string>

#include "platform/Export.h"

// One message of a catalogue: the number and the translation of a format that an application issues.
class DORVEL_API Port_Message {
public:
    // `alias` is the format as the issuing code writes it.
    Port_Message(int number, const char* alias, const wchar_t* text);

    // Keeps a line that begins with "HTML" or "XML" as the message's form for that use, in place of an
    // earlier one. Ignores every other line.
    void addMsgSubClass(const wchar_t* line);

    int getMsgNum() const { return number_; }
    const char* getMsgAlias() const { return alias_.c_str(); }
    const wchar_t* getMsgText() const { return text_.c_str(); }
    // The whole line kept for "HTML" or "XML"; null when there is none, or for another name.
    const wchar_t* getMsgSubClass(const char* name) const;

private:
    int number_;
    std::string alias_;
    std::wstring text_;
    std::wstring html_;
    std::wstring xml_;
};
