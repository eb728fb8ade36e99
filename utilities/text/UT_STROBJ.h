#pragma once

#include <compare>
#include <cstddef>
#include <memory>

#include "platform/Export.h"

// A text, or none at all, which sorts before the empty text. New objects take their memory from
// ut_stringmem.
class DORVEL_API UT_STROBJ {
public:
    UT_STROBJ() = default;
    explicit UT_STROBJ(const char* text) { intdupstr(text); }
    UT_STROBJ(const UT_STROBJ& other) : UT_STROBJ(other.c_str()) {}
    UT_STROBJ& operator=(const UT_STROBJ& other);

    const char* c_str() const { return text_.get(); }
    int length() const { return length_; }
    // An index outside the text ends the process.
    char& operator[](int index) const;

    // Answers the new text, which is null only when both parts are.
    const char* append(const char* text);
    UT_STROBJ operator+(const UT_STROBJ& other) const;

    bool operator==(const UT_STROBJ& other) const { return compare(other) == 0; }
    std::strong_ordering operator<=>(const UT_STROBJ& other) const { return compare(other) <=> 0; }

    static void* operator new(std::size_t size);
    static void operator delete(void* block, std::size_t size);

private:
    char* intdupstr(const char* text);
    int compare(const UT_STROBJ& other) const;

    std::unique_ptr<char[]> text_;
    int length_ = 0;
};
