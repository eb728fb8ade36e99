#include "tests/board/cables/UsbPlug.h"

#include "platform/ByteReader.h"

namespace board {
namespace {

using standin::Call;
using standin::Outcome;

constexpr unsigned kOutEndpoint = 0x02, kInEndpoint = 0x86;
constexpr std::uint8_t kVendorOut = 0x40, kVendorIn = 0xC0;
constexpr std::uint8_t kCableRequest = 0xB0, kMemoryRequest = 0xA0;
constexpr unsigned kProcessorControl = 0xE600, kInternalMemory = 0x2000;

}  // namespace

Outcome UsbPlug::open(Handle& handle) {
    handle.plugging = plugging_;
    return firmware_.options.forbidsAccess ? Outcome::NoPermission : Outcome::Done;
}

// A client may be killed between a command and its data.
void UsbPlug::close(const Handle& handle) {
    if (claimer_ == &handle) claimer_ = nullptr;
    if (lastCaller_ == &handle) firmware_.forget();
}

Outcome UsbPlug::serve(const Handle& handle, const standin::Request& request,
                       std::span<const std::uint8_t> data, Bytes& reply) {
    if (handle.plugging != plugging_) return Outcome::Gone;
    if (request.call == Call::Claim) {
        if (claimer_ && claimer_ != &handle) return Outcome::Busy;
        claimer_ = &handle;
        return Outcome::Done;
    }
    if (request.call != Call::Control && claimer_ != &handle) {
        complain_("the interface is used without being claimed");
        return Outcome::NotClaimed;
    }
    if (request.call == Call::Release) {
        claimer_ = nullptr;
    } else if (request.call == Call::ResetInterface) {
        firmware_.forget();
    } else {
        lastCaller_ = &handle;
        return transfer(request, data, reply);
    }
    return Outcome::Done;
}

Outcome UsbPlug::transfer(const standin::Request& request, std::span<const std::uint8_t> data, Bytes& reply) {
    if (isDue(firmware_.options.unplugsAfter)) {
        ++plugging_;
        claimer_ = nullptr;
        firmware_.restart();
        return Outcome::Gone;
    }
    if (isDue(firmware_.options.timesOutAfter)) return Outcome::TimedOut;
    if (request.call == Call::Control && isDue(firmware_.options.stallsAfter)) return Outcome::Stalled;
    if (request.call == Call::Control) return control(data, reply);
    if (request.argument == kInEndpoint) return read(request.wanted, reply);
    if (request.argument != kOutEndpoint) return stall(text("there is no endpoint %02X", request.argument));
    ++firmware_.counts.writes;
    firmware_.receive(data);
    return Outcome::Done;
}

Outcome UsbPlug::control(std::span<const std::uint8_t> data, Bytes& reply) {
    ++firmware_.counts.requests;
    platform::ByteReader in(data);
    const std::uint8_t type = in.u8(), request = in.u8();
    const CableCommand command = [&] {
        const std::uint8_t code = in.u8(), third = in.u8(), first = in.u8(), second = in.u8();
        return CableCommand{code, first, second, third};
    }();
    const std::size_t length = in.u16();

    if (request == kMemoryRequest && type == kVendorOut) {
        const unsigned address = command.third << 8 | command.code;
        const auto bytes = in.bytes(length);
        if (address == kProcessorControl && bytes.size() == 1) {
            firmware_.holdProcessor(bytes[0] == 1);
        } else if (address + bytes.size() <= kInternalMemory) {
            firmware_.writeMemory(address, bytes);
        } else {
            return stall(text("the memory at %04X can't be written", address));
        }
        return Outcome::Done;
    }
    const std::size_t answer = UsbFirmware::answerLength(command.code);
    if (request != kCableRequest || type != (answer != 0 ? kVendorIn : kVendorOut) || length != answer) {
        return stall(text("request %02X %02X %02X of %zu bytes", type, request, command.code, length));
    }
    reply = firmware_.request(command);
    return Outcome::Done;
}

Outcome UsbPlug::read(std::size_t wanted, Bytes& reply) {
    ++firmware_.counts.reads;
    if (firmware_.output.size() != wanted) {
        complain_(text("a read of %zu bytes, where %zu wait", wanted, firmware_.output.size()));
        return firmware_.output.size() > wanted ? Outcome::Overflow : Outcome::TimedOut;
    }
    reply.swap(firmware_.output);
    if (isDue(firmware_.options.readsShortAfter)) reply.pop_back();
    return Outcome::Done;
}

Outcome UsbPlug::stall(const std::string& reason) {
    complain_(reason);
    return Outcome::Stalled;
}

}  // namespace board
