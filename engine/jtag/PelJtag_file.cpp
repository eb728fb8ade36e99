#include "engine/api/PelJtag.h"

#include "engine/jtag/detail/ExportedCall.h"
#include "engine/jtag/detail/TraceText.h"

using namespace PelRT;

std::uint32_t PelJtag_file_isFileOutput(std::uint32_t handle, std::uint32_t* isFile) {
    return exported("PelJtag_file_isFileOutput", handle, [&](ExportedCall& call) {
        call.arguments();
        call.require(isFile, "isFile");
        const std::uint32_t status = call.targetToAsk().isFileOutput(isFile);
        if (!PELJTAG_FAILED(status)) call.returning("isFile=%u", *isFile);
        return status;
    });
}

std::uint32_t PelJtag_file_writeComment(std::uint32_t handle, const char* text) {
    return exported("PelJtag_file_writeComment", handle, [&](ExportedCall& call) {
        call.arguments(", text=%s", textOrNull(text));
        call.require(text, "text");
        return call.target().writeComment(text);
    });
}

std::uint32_t PelJtag_file_writeHeader(std::uint32_t handle, const char* text) {
    return exported("PelJtag_file_writeHeader", handle, [&](ExportedCall& call) {
        call.arguments(", text=%s", textOrNull(text));
        call.require(text, "text");
        return call.target().writeHeader(text);
    });
}

std::uint32_t PelJtag_file_scanEndState(std::uint32_t handle, std::uint32_t mode, std::int32_t state) {
    return exported("PelJtag_file_scanEndState", handle, [&](ExportedCall& call) {
        const bool isState = state >= 0 && state < PELJTAG_STATE_SIZE;
        call.arguments(", mode=%u, state=%s", mode,
                       isState ? tapStateName(static_cast<std::uint32_t>(state)).c_str() : "unknown");
        return call.target().scanEndState(mode, state);
    });
}

std::uint32_t PelJtag_file_startOperation(std::uint32_t handle, std::uint32_t retry) {
    return exported("PelJtag_file_startOperation", handle, [&](ExportedCall& call) {
        call.arguments(", retry=%u", retry);
        return call.target().startOperation(retry);
    });
}
