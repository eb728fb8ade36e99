#include "engine/api/PelJtag.h"
#include "tcl/bindings/jtag/detail/Subcommands.h"

namespace bindings {
namespace {

constexpr Command kCommands[] = {
    {"::pelorin::peljtag_file is_file_output handle", call<PelJtag_file_isFileOutput, Session, NumberOut>},
    {"::pelorin::peljtag_file write_comment handle text", call<PelJtag_file_writeComment, Session, Text>},
    {"::pelorin::peljtag_file write_header handle text", call<PelJtag_file_writeHeader, Session, Text>},
    {"::pelorin::peljtag_file scan_end_state handle mode state",
     call<PelJtag_file_scanEndState, Session, Number, Number>},
    {"::pelorin::peljtag_file start_operation handle retry",
     call<PelJtag_file_startOperation, Session, Number>},
};

}  // namespace

std::span<const Procedure> fileSubcommands() { return kSubcommandsOf<kCommands>; }

}  // namespace bindings
