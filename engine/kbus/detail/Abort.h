#pragma once

#include <cstdint>
#include <string>

#include "engine/api/PelJtag.h"
#include "engine/util/Pel_Exception.h"

namespace PelRT {

// Tells the session why, and ends the call.
[[noreturn]] inline void abortCall(std::uint32_t session, const std::string& message,
                                   std::uint32_t type = PEL_MSG_ERROR) {
    PelJtag_session_sendMessage(session, type, message.c_str());
    throw Pel_AbortException();
}

}  // namespace PelRT
