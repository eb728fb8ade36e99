#pragma once

#include <bitset>
#include <string_view>

namespace Port {

// The bytes at which a reader stops.
class ByteSet {
public:
    explicit ByteSet(std::string_view bytes) {
        for (const char byte : bytes) set_.set(static_cast<unsigned char>(byte));
    }
    bool has(char byte) const { return set_[static_cast<unsigned char>(byte)]; }

private:
    std::bitset<256> set_;
};

}  // namespace Port
