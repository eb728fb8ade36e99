#include <algorithm>
#include <stdexcept>
#include <string>

#include "engine/api/PelJtag.h"
#include "tcl/bindings/jtag/detail/Subcommands.h"

namespace bindings {
namespace {

using PelRT::Pel_ByteBuffer;

// The bit count and the vectors of a shift. The result is what TDO gave.
struct ShiftVectors : Parameter {
    std::uint32_t bitCount = 0;
    Pel_ByteBuffer tdi, tdo, tdiMask, tdoMask;  // a mask that nobody gives has a null pointer

    struct Option {
        std::string_view word;
        Pel_ByteBuffer ShiftVectors::*vector;
    };
    static constexpr Option kOptions[] = {
        {"-hextdimask", &ShiftVectors::tdiMask},
        {"-hextdomask", &ShiftVectors::tdoMask},
        {"-hextdobuf", &ShiftVectors::tdo},
    };
    static constexpr int kWords = 2;
    static constexpr int kOptionalWords = 2 * std::size(kOptions);

    void read(Invocation& call) {
        bitCount = call.count(call.next(), kMostBits);
        tdi = call.bits(call.next(), bitCount);
        tdo.init(bytesFor(bitCount), 0, 0);
        while (call.hasNext()) readOption(call);
    }
    void readOption(Invocation& call) {
        const std::string_view word = call.getCStrArg(call.next());
        const auto option = std::ranges::find(kOptions, word, &Option::word);
        if (option == std::end(kOptions)) return;
        if (!call.hasNext()) throw std::logic_error(std::string(word) + " requires argument");
        this->*option->vector = call.bits(call.next(), bitCount);
    }
    auto values() { return std::tuple(bitCount, tdi.uPtr(), tdo.uPtr(), tdiMask.uPtr(), tdoMask.uPtr()); }
    void give(Invocation& call) {
        tdi = {};  // its memory serves the result, which spares a long shift the faults of fresh pages
        call.addResult(newBits(tdo, bitCount));
    }
};

#define VECTORS \
    "bitCount hextdibuf (optional: -hextdimask hextdimask -hextdomask hextdomask -hextdobuf hextdobuf)"

constexpr Command kCommands[] = {
    {"::pelorin::peljtag_tap autodetect_chain handle algorithm",
     call<PelJtag_tap_autodetectChain, Session, Number>},
    {"::pelorin::peljtag_tap interrogate handle algorithm",
     call<PelJtag_tap_interrogateChain, Session, Number>, "interrogate_chain"},
    {"::pelorin::peljtag_tap get_device_count handle", call<PelJtag_tap_getDeviceCount, Session, NumberOut>},
    {"::pelorin::peljtag_tap set_device_count handle count",
     call<PelJtag_tap_setDeviceCount, Session, Number>},
    {"::pelorin::peljtag_tap get_bypass_cmd handle deviceIndex",
     call<PelJtag_tap_getBypassCmd, Session, Number, BypassOut>},
    {"::pelorin::peljtag_tap set_bypass_cmd handle deviceIndex cmd_bypass",
     call<PelJtag_tap_setBypassCmd, Session, Number, Text>},
    {"::pelorin::peljtag_tap get_irlength handle deviceIndex",
     call<PelJtag_tap_getIRLength, Session, Number, NumberOut>},
    {"::pelorin::peljtag_tap set_irlength handle deviceIndex irlen",
     call<PelJtag_tap_setIRLength, Session, Number, Number>},
    {"::pelorin::peljtag_tap get_device_idcode handle deviceIndex",
     call<PelJtag_tap_getDeviceIdcode, Session, Number, IdcodeOut>},
    {"::pelorin::peljtag_tap set_device_idcode handle deviceIndex idcode",
     call<PelJtag_tap_setDeviceIdcode, Session, Number, Text>},
    {"::pelorin::peljtag_tap navigate handle newState clockRepeat microSeconds",
     call<PelJtag_tap_navigate, Session, Number, Number, Number>},
    {"::pelorin::peljtag_tap shift_chain_ir handle shiftMode exitState progressFunc " VECTORS,
     call<PelJtag_tap_shiftChainIR, Session, Number, Number, Progress, ShiftVectors>},
    {"::pelorin::peljtag_tap shift_device_ir handle deviceIndex shiftMode exitState progressFunc " VECTORS,
     call<PelJtag_tap_shiftDeviceIR, Session, Number, Number, Number, Progress, ShiftVectors>},
    {"::pelorin::peljtag_tap shift_chain_dr handle shiftMode exitState progressFunc " VECTORS,
     call<PelJtag_tap_shiftChainDR, Session, Number, Number, Progress, ShiftVectors>},
    {"::pelorin::peljtag_tap shift_device_dr handle deviceIndex shiftMode exitState progressFunc " VECTORS,
     call<PelJtag_tap_shiftDeviceDR, Session, Number, Number, Number, Progress, ShiftVectors>},
};

}  // namespace

std::span<const Procedure> tapSubcommands() { return kSubcommandsOf<kCommands>; }

}  // namespace bindings
