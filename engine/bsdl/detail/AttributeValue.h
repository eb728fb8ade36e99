#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// The value of an attribute: quoted strings that are read as one text.
class AttributeValue {
public:
    // Longer values are cut after this many strings, with a message.
    static constexpr std::size_t kMostStrings = 20480;

    void clear();
    // A comment within a string ends with it.
    void add(std::string_view string);

    const std::string& text() const { return text_; }
    // The string, as it was added, that holds this place of the text; the last one for the text's end.
    std::string_view stringAt(const char* place) const;

private:
    struct Piece {
        std::size_t end;  // in the text
        std::string_view string;
    };

    std::string text_;
    std::vector<Piece> pieces_;
    bool isCut_ = false;
};
