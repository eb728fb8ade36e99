#pragma once

#include <cstdint>
#include <vector>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Port {

// One IPv4 address, as dotted text and as a number.
class DORVEL_API SocketAddress {
public:
    SocketAddress() : SocketAddress("0.0.0.0") {}
    // A text that is no address gives a message and the address 255.255.255.255; it is kept as it is.
    SocketAddress(const char* text);

    StringBase<char> ToString() const { return text_; }
    operator const char*() const { return text_.c_str(); }
    // The address in network byte order: the first part of the dotted text is the first byte in memory.
    std::uint32_t GetAddress() const { return address_; }

private:
    StringBase<char> text_;
    std::uint32_t address_;
};

// What the name service knew of a host when the object was made.
class DORVEL_API Host {
public:
    enum AddressType { IPv4 };

    Host() : Host("localhost") {}
    Host(const char* name);

    bool IsValid() const { return valid_; }
    StringBase<char> GetName() const { return name_; }
    AddressType GetAddrType() const { return IPv4; }
    // The addresses and other names of the host. An unknown host has none.
    const SocketAddress* AddressBegin() const { return addresses_.data(); }
    const SocketAddress* AddressEnd() const { return addresses_.data() + addresses_.size(); }
    const StringBase<char>* AliasBegin() const { return aliases_.data(); }
    const StringBase<char>* AliasEnd() const { return aliases_.data() + aliases_.size(); }

    // Twelve hexadecimal digits that identify this machine and stay the same; zeros, and a message, when it
    // has none.
    static StringBase<char> GetLocalHostId();

private:
    StringBase<char> name_;
    std::vector<SocketAddress> addresses_;
    std::vector<StringBase<char>> aliases_;
    bool valid_;
};

}  // namespace Port
