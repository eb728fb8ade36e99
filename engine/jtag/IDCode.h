#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/Export.h"

namespace PelRT {

// Identification code of a device as text of '0', '1' and 'X' (any value), most significant bit first;
// 32 characters unless it was made from another text.
class DORVEL_API IDCode {
public:
    IDCode() : IDCode(std::uint32_t{}) {}
    IDCode(std::uint32_t code);
    IDCode(std::string_view text) : text_(text) {}
    IDCode(const char* text) : text_(text) {}

    void setIDCode(const IDCode& code) { *this = code; }
    const std::string& getIDCode() const { return text_; }
    std::size_t length() const { return text_.size(); }
    // The last 32 characters as a number, where 'X' counts as 0.
    std::uint32_t getIDCode32() const;
    // The value of the character at this index, counted from the most significant one; 0 for 'X' and beyond
    // the end.
    std::uint8_t operator[](std::size_t index) const;

    // An 'X' on either side equals anything; the shorter text is continued by '0' on its left.
    bool isEqual(const IDCode& other) const;
    bool operator==(const IDCode& other) const { return isEqual(other); }

private:
    std::string text_;
};

}  // namespace PelRT
