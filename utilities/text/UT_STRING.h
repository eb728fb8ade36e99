#pragma once

#include <algorithm>
#include <string>

// A text that grows at its end.
class UT_STRING {
public:
    // `capacity` is how many characters to have room for at first.
    explicit UT_STRING(int capacity) { text_.reserve(std::max(capacity, 10)); }

    char* data() { return text_.data(); }  // ends with a zero
    const char* c_str() const { return text_.c_str(); }
    int length() const { return static_cast<int>(text_.size()); }

    // The character 0 adds nothing.
    void append(char c) {
        if (c) text_ += c;
    }
    void append(const char* text) { text_ += text; }
    // Makes the text empty and keeps the room.
    void reset() { text_.clear(); }

private:
    std::string text_;
};
