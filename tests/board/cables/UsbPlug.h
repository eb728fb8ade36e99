#pragma once

#include <cstdint>
#include <span>

#include "tests/board/cables/Messages.h"
#include "tests/board/cables/UsbFirmware.h"

namespace board {

// A USB cable as Linux shows it: several clients can have it open, and one of them its interface.
class UsbPlug {
public:
    // A client's hold on it.
    struct Handle {
        unsigned plugging = 0;  // which one it was opened in
    };

    UsbPlug(UsbFirmware& firmware, Say complain) : firmware_(firmware), complain_(std::move(complain)) {}

    const CableOptions& options() const { return firmware_.options; }

    standin::Outcome open(Handle& handle);
    void close(const Handle& handle);
    // Any call on an open device. `reply` is empty before.
    standin::Outcome serve(const Handle& handle, const standin::Request& request,
                           std::span<const std::uint8_t> data, Bytes& reply);

private:
    standin::Outcome transfer(const standin::Request& request, std::span<const std::uint8_t> data,
                              Bytes& reply);
    standin::Outcome control(std::span<const std::uint8_t> data, Bytes& reply);
    standin::Outcome read(std::size_t wanted, Bytes& reply);
    standin::Outcome stall(const std::string& reason);

    UsbFirmware& firmware_;
    Say complain_;
    unsigned plugging_ = 0;
    const Handle* claimer_ = nullptr;
    const Handle* lastCaller_ = nullptr;
};

}  // namespace board
