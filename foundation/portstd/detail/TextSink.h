#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <string_view>

namespace Port::detail {

// Where printing writes to: a buffer that takes what fits and counts the rest, or a text that grows.
template <class Char>
class TextSink {
public:
    TextSink(Char* buffer, std::size_t size)
        : buffer_(buffer), room_(size > 0 ? size - 1 : 0), ends_(size > 0) {}
    explicit TextSink(std::basic_string<Char>& text) : text_(&text) {}

    void append(std::basic_string_view<Char> part) {
        if (text_) {
            text_->append(part);
        } else if (length_ < room_) {
            std::copy_n(part.data(), std::min(part.size(), room_ - length_), buffer_ + length_);
        }
        length_ += part.size();
    }
    void fill(Char c, std::size_t count) {
        if (count == 0) return;
        if (text_) {
            text_->append(count, c);
        } else if (length_ < room_) {
            std::fill_n(buffer_ + length_, std::min(count, room_ - length_), c);
        }
        length_ += count;
    }
    // Terminates a buffer and gives the length of all that was written.
    std::size_t finish() {
        if (ends_) buffer_[std::min(length_, room_)] = 0;
        return length_;
    }

private:
    std::basic_string<Char>* text_ = nullptr;
    Char* buffer_ = nullptr;
    std::size_t room_ = 0;
    std::size_t length_ = 0;
    bool ends_ = false;
};

}  // namespace Port::detail
