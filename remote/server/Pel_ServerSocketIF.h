#pragma once

#include <cstdint>
#include <span>

// What the server needs of its transport.
class Pel_ServerSocketIF {
public:
    using Parts = std::span<const std::span<const std::uint8_t>>;

    // Sends a packet, given in parts, to the client whose request is being served. The parts can go once the
    // call is over. A client that is gone gets nothing.
    virtual void send(Parts packet) = 0;
    // Whether that client has closed its connection meanwhile.
    virtual bool isClientGone() const { return false; }
    // Ends the program after the request.
    virtual void requestExit() = 0;

protected:
    ~Pel_ServerSocketIF() = default;
};
