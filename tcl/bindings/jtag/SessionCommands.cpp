#include <string_view>

#include "engine/api/PelJtag.h"
#include "tcl/bindings/jtag/detail/ArgumentVector.h"
#include "tcl/bindings/jtag/detail/Subcommands.h"
#include "tcl/bindings/jtag/runtime/Callbacks.h"
#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"

namespace bindings {
namespace {

using SessionOut = Output<newSession>;
using VersionOut = TextOut<128>;
using NameOut = TextOut<1024>;

// A buffer of the size that the word says, and that size.
struct DescriptorOut : Parameter {
    static constexpr int kWords = 1;
    std::string buffer;

    void read(Invocation& call) { buffer.resize(call.count(call.next(), kMostBytes)); }
    auto values() { return std::tuple(buffer.data(), static_cast<std::uint32_t>(buffer.size())); }
    void give(Invocation& call) { call.addResult(newTextIn(buffer.data(), buffer.size())); }
};

struct Caller : Parameter {
    Tcl_Interp* interp = nullptr;

    void read(Invocation& call) { interp = call.interpreter(); }
    auto values() const { return std::tuple(interp); }
};

std::uint32_t createSession(Tcl_Interp* interp, const char* router, std::uint32_t argc,
                            const char* const* argv, std::uint32_t* handle) {
    const PelJtagMessageFunc function =
        std::string_view(router) == "0" ? default_messageRouter : messageRouter;
    const std::uint32_t status = PelJtag_session_create(function, argc, argv, handle);
    if (PELJTAG_FAILED(status)) return status;
    setMessageCommand(*handle, router, interp);
    return status;
}

std::uint32_t destroySession(std::uint32_t handle) {
    const std::uint32_t status = PelJtag_session_destroy(handle);
    if (PELJTAG_FAILED(status)) return status;
    forgetMessageCommand(handle);
    return status;
}

constexpr Command kCommands[] = {
    {"::pelorin::peljtag_session get_api_version ",
     call<PelJtag_session_getAPIVersion, NumberOut, VersionOut>},
    {"::pelorin::peljtag_session send_message handle msgType msg",
     call<PelJtag_session_sendMessage, Session, Number, Text>},
    {"::pelorin::peljtag_session create messageRouterFn args...",
     call<createSession, Caller, Text, ArgumentVector, SessionOut>},
    {"::pelorin::peljtag_session destroy handle", call<destroySession, Session>},
    {"::pelorin::peljtag_session get_target_count handle",
     call<PelJtag_session_getTargetCount, Session, NumberOut>},
    {"::pelorin::peljtag_session get_target_xml_size_by_index handle targetIdx",
     call<PelJtag_session_getTargetXMLSizeByIndex, Session, Number, NumberOut>},
    {"::pelorin::peljtag_session get_target_by_index handle targetIdx xmlBufLen",
     call<PelJtag_session_getTargetByIndex, Session, Number, DescriptorOut, NameOut, NameOut>},
};

}  // namespace

std::span<const Procedure> sessionSubcommands() { return kSubcommandsOf<kCommands>; }

}  // namespace bindings
