/*
 * Plays a server that lends its cable to clients over a socket. serve() takes one request: it
 * reads the opcode, lets answer() read the fields and build the reply through an Exchange, and
 * sends that in one go. Fields left unread would be taken for the next request, so each branch has
 * to read all of its own, even when it refuses. Clocks reach the wires only while a cable is open
 * and the request isn't refused. TDO bits of a write are kept in captured_ until a later read
 * request.
 */
#include "tests/board/cables/ServedCable.h"

#include <deque>
#include <utility>

namespace board {
namespace {

enum Opcode : unsigned {
    kLock = 1,
    kUnlock,
    kOpen,
    kClose,
    kDescribe,
    kSetOption,
    kGetOption,
    kSetSpeed,
    kListSpeeds = 12,
    kIsConnected = 17,
    kRead = 32,
    kWrite,
    kReadPin = 36,
    kSetPin,
    kPulse,
    kMove = 49,
    kWait = 53,
    kWaitInState,
    kClocks,
    kCheck = 112,
};

constexpr unsigned kTdiPin = 11, kTckPin = 12, kTmsPin = 13;
constexpr std::uint32_t kUsualSpeed = 6'000'000;
constexpr std::uint32_t kLongestField = 1 << 24;
constexpr platform::Timeout kPatience = std::chrono::seconds(30);

// The levels of TMS on the shortest way, which has one clock at least.
std::string wayBetween(TapState from, TapState to) {
    // Searches breadth first, so the first way to arrive is a shortest one. From Run-Test/Idle to
    // Shift-DR it finds 100, and from Run-Test/Idle to itself 0, because the empty way doesn't
    // count.
    for (std::deque<std::pair<TapState, std::string>> ways{{from, ""}};; ways.pop_front()) {
        const auto [state, way] = ways.front();
        if (state == to && !way.empty()) return way;
        for (const bool tms : {true, false}) ways.emplace_back(next(state, tms), way + (tms ? '1' : '0'));
    }
}

}  // namespace

// A request as it is read, and its reply as it is written.
class ServedCable::Exchange {
public:
    explicit Exchange(platform::Socket& client) : client_(client) {}

    Bytes bytes(std::uint32_t count) {
        // The limit is checked before memory is taken for a length the client sent. After one
        // failure isWhole stays false, and later reads give nothing without waiting, so callers
        // can check once at the end.
        isWhole &= count <= kLongestField;
        Bytes taken(isWhole ? count : 0);
        isWhole = isWhole && client_.receive(taken.data(), count, kPatience);
        return taken;
    }
    std::uint32_t number(unsigned size = 4) {
        std::uint32_t value = 0, shift = 0;
        // The lowest byte comes first: 80 8D 5B 00 is 6000000. A failed read gives 0.
        for (const std::uint8_t byte : bytes(size))
            value |= std::uint32_t{byte} << std::exchange(shift, shift + 8);
        return value;
    }
    unsigned byte() { return number(1); }
    std::string text(std::uint32_t length) {
        const Bytes letters = bytes(length);
        return {letters.begin(), letters.end()};
    }
    std::string text() { return text(number()); }
    // A byte says whether the bits follow; 9 bits take 2 bytes.
    Bytes optionalBits(std::uint32_t count) { return byte() != 0 ? bytes((count + 7) / 8) : Bytes(); }

    // The argument's type settles the size of the field, one byte or four, so numbers have to be
    // passed as std::uint32_t.
    void put(bool value) { reply.push_back(value); }
    void put(std::uint32_t value) {
        for (int i = 0; i < 4; ++i) reply.push_back(static_cast<std::uint8_t>(value >> 8 * i));
    }
    void putText(const std::string& value) {
        put(static_cast<std::uint32_t>(value.size()));
        reply.insert(reply.end(), value.begin(), value.end());
    }

    bool isWhole = true;
    Bytes reply;

private:
    platform::Socket& client_;
};

bool ServedCable::serve(platform::Socket& client) {
    Exchange exchange(client);
    const unsigned opcode = exchange.byte();
    if (!exchange.isWhole) return false;
    ++requests[opcode];
    // Requests below kRead are not refused. A refused one is still read to its end, but setPin()
    // and mayClock() keep clocks from the wires.
    isRefusing_ = opcode >= kRead && isDue(options.refusesAfter);
    answer(opcode, exchange);
    if (isRefusing_) exchange.reply[0] = 0;
    if (!exchange.isWhole) complain_(text("request %u is cut", opcode));
    if (options.isSilent) return true;
    // Sends half of the reply and then has the connection closed. A silent server returns before
    // this and keeps it open.
    const bool hangsUp = isDue(options.unplugsAfter);
    return client.send(exchange.reply.data(), exchange.reply.size() / (hangsUp ? 2 : 1), kPatience) &&
           !hangsUp;
}

void ServedCable::answer(unsigned opcode, Exchange& exchange) {
    const bool namesMode = opcode == kCheck || opcode == kLock || opcode == kOpen || opcode == kClose ||
                           opcode == kDescribe || opcode == kListSpeeds;
    // The mode byte is taken here for all these requests, so their branches begin with the field
    // behind it.
    if (namesMode && exchange.byte() != 0) complain_("a mode other than boundary scan");
    switch (opcode) {
        case kCheck:
            return exchange.put(true);
        case kLock:
            exchange.bytes(8);
            // The first client gets true and the next false until an unlock. A server that refuses
            // locks leaves isLocked as it is.
            return exchange.put(!options.refusesLock && !std::exchange(isLocked, true));
        case kUnlock:
            return exchange.put(std::exchange(isLocked, false));
        case kOpen:
            return open(exchange);
        case kClose:
            exchange.byte();
            if (clients > 0) --clients;
            return exchange.put(true);
        case kDescribe:
            return describe(exchange);
        case kSetOption:
            return setOption(exchange);
        case kGetOption:
            return exchange.putText(exchange.text() == "electronic_sn" ? "00000012345699" : "");
        case kSetSpeed:
            // The reply is the speed before the change.
            return exchange.put(std::exchange(speed_, exchange.number()));
        case kListSpeeds:
            exchange.number();
            exchange.put(true);
            exchange.put(std::uint32_t{1});
            return exchange.put(kUsualSpeed);
        case kIsConnected:
            exchange.byte();
            return exchange.put(clients > 0 && !options.hasNoVoltage);
        case kRead: {
            const bool isOfTdo = exchange.byte() == 0xE0;
            const std::uint32_t size = (exchange.number() + 7) / 8;
            exchange.put(isOfTdo && size <= captured_.size());
            // The reply has the size that was asked for, up to the limit: after 2 captured bytes,
            // a read of 20 bits gives false, those 2 bytes and a zero.
            captured_.resize(std::min(size, kLongestField));
            exchange.reply.insert(exchange.reply.end(), captured_.begin(), captured_.end());
            return;
        }
        case kWrite:
            return write(exchange);
        case kReadPin:
            exchange.number();
            return exchange.put(wires_.tdo());
        case kSetPin: {
            // Read in a statement of its own, because C++ doesn't fix the order in which arguments
            // are evaluated. kMove does the same.
            const unsigned pin = exchange.number();
            setPin(pin, exchange.number() == 1);
            return exchange.put(true);
        }
        case kPulse:
            if (exchange.number() != kTckPin) complain_("pulses on another pin than TCK");
            // What is left after the pin is the count, just as for kClocks. kWaitInState likewise
            // has one number more than kWait.
            [[fallthrough]];
        case kClocks:
            pulse(exchange.number());
            return exchange.put(true);
        case kMove: {
            const unsigned from = exchange.byte();
            move(from, exchange.byte());
            return exchange.put(true);
        }
        case kWaitInState:
            exchange.number();
            [[fallthrough]];
        case kWait: {
            const std::uint32_t microseconds = exchange.number();
            waitedMicroseconds += microseconds;
            wires_.wait(std::chrono::microseconds(microseconds));
            exchange.byte();
            return exchange.put(!options.completesWrongly);
        }
        default:
            complain_(text("unknown request %u", opcode));
    }
}

void ServedCable::open(Exchange& exchange) {
    portName_ = exchange.text();
    portNumber_ = exchange.number();
    speed_ = exchange.number();
    if (speed_ == UINT32_MAX) speed_ = kUsualSpeed;
    exchange.bytes(5);
    const bool isThere = portName_ == "USB2" && portNumber_ == 0;
    // Only an open that finds the port adds a client, but its name, number and speed are kept in
    // either case.
    clients += isThere;
    exchange.put(isThere);
}

void ServedCable::describe(Exchange& exchange) const {
    exchange.put(clients > 0);
    // Stands where the client expects the length of the port's name.
    if (options.claimsAbsurdLength) exchange.put(std::uint32_t{INT32_MAX});
    exchange.putText(portName_);
    exchange.put(portNumber_);
    exchange.put(speed_);
    exchange.putText("Served Cable");
    exchange.put(std::uint32_t{0});
    for (const char* const text : {"", "on the bench", ""}) exchange.putText(text);
}

// The serial number's form has the mode, 0, where the other has the low byte of its key's length.
void ServedCable::setOption(Exchange& exchange) {
    const unsigned first = exchange.byte();
    // "power" comes as 05 00 00 00 and its letters, so the first byte is part of the length. "esn"
    // comes as 00, then 03 00 00 00 and its letters.
    const std::string key = first == 0 ? exchange.text() : exchange.text(first | exchange.number(3) << 8);
    const std::string value = exchange.text();
    if ((first == 0) != (key == "esn")) complain_("the option " + key + " in the wrong form");
    if (key == "esn") wantedSerialNumber = value;
    if (key == "power") wires_.areOutputsOn = value == "true";
    exchange.put(true);
}

void ServedCable::write(Exchange& exchange) {
    constexpr unsigned kStartDr = 0x00, kStartIr = 0x10, kContinue = 0x20, kExit = 0x30, kWholeDr = 0x40,
                       kWholeIr = 0x50;
    const unsigned mode = exchange.byte();
    const std::uint32_t bits = exchange.number();
    Bytes tdi = exchange.optionalBits(bits);
    exchange.optionalBits(bits);
    const std::uint32_t tdoBits = exchange.number();
    exchange.optionalBits(tdoBits);
    exchange.optionalBits(tdoBits);
    exchange.put(true);
    // By now all fields are read and the reply is made. Empty TDI also covers a write of no bits,
    // for which `bits - 1` below would wrap around.
    if (mode % 16 != 0 || mode > kWholeIr || tdi.empty())
        return complain_(text("a write of mode %02X and %u bits", mode, bits));
    if (!mayClock()) return;

    if (mode != kContinue && mode != kExit) {
        const TapState shiftState =
            mode == kStartDr || mode == kWholeDr ? TapState::ShiftDr : TapState::ShiftIr;
        // Takes it that the TAP is in Run-Test/Idle. Continuing and exiting writes go on in the
        // shift state that an earlier one left.
        move(static_cast<unsigned>(TapState::RunTestIdle), static_cast<unsigned>(shiftState));
    }
    Bytes tms(tdi.size());
    // TMS goes high with the last bit, which leaves the shift state: for 10 bits that is bit 9.
    // Starting and continuing writes stay in it.
    if (mode != kStartDr && mode != kStartIr && mode != kContinue) setBit(tms.data(), bits - 1);
    captured_.assign(tdi.size(), 0);
    wires_.shift(tms.data(), tdi.data(), captured_.data(), bits);
    // Without TDO bits in the request, a later read finds nothing and is answered with false.
    if (tdoBits == 0) captured_.clear();
}

void ServedCable::setPin(unsigned pin, bool level) {
    if (isRefusing_) return;
    // The other data pin keeps its level, but setting TDI or TMS also puts TCK low.
    wires_.drive(pin == kTdiPin ? level : wires_.tdi(), pin == kTmsPin ? level : wires_.tms(),
                 pin == kTckPin && level);
}

void ServedCable::pulse(std::uint32_t count) {
    // Asked before each clock, so a closed cable ends the loop with one complaint, not `count` of
    // them.
    for (std::uint32_t i = 0; i < count && mayClock(); ++i) {
        setPin(kTckPin, true);
        setPin(kTckPin, false);
    }
}

void ServedCable::move(unsigned from, unsigned to) {
    if (from > 15 || to > 15) return complain_(text("a move from %u to %u", from, to));
    for (const char tms : wayBetween(static_cast<TapState>(from), static_cast<TapState>(to))) {
        // TMS is set while TCK is low, and the pulse then keeps that level, so the TAP sees it at
        // the rising edge.
        wires_.drive(false, tms == '1', false);
        pulse(1);
    }
}

bool ServedCable::mayClock() {
    if (clients == 0) complain_("clocks while no cable is open");
    return clients > 0 && !isRefusing_;
}

}  // namespace board
