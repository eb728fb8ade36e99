#pragma once

#include <string_view>

// A place in a catalogue's text where something goes in.
struct MessageMarker {
    enum Kind {
        Unknown,      // the characters "!%" that begin no marker
        Argument,     // !%2!  the second argument of the message
        Percent,      // !%%!  the character itself
        Number,       // !%N!  the message's number in the catalogue
        Header,       // !%T!  what its type is called on the console
        Text,         // !%M!  its text, in its forms for other uses
        EscapedText,  // !%Q!  the same with XML escapes
    };
    Kind kind = Unknown;
    std::size_t argument = 0;  // counted from 1
    std::wstring_view written;

    bool isArgumentOf(std::size_t count) const { return argument > 0 && argument <= count; }
};

// Splits a text at its markers:
//     while (markers.next()) use(markers.text(), markers.marker());
//     use(markers.text());
class MessageMarkers {
public:
    explicit MessageMarkers(std::wstring_view text) : rest_(text) {}

    bool next();                                      // false behind the last marker
    std::wstring_view text() const { return text_; }  // what stands before it
    const MessageMarker& marker() const { return marker_; }

private:
    std::wstring_view rest_, text_;
    MessageMarker marker_;
};
