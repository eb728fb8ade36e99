#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/PelJtag.h"

// A session of the engine, or of a debug server, that opens download cables and keeps what it is told.
class CableSession {
public:
    explicit CableSession(const std::vector<const char*>& arguments = {}) {
        PelJtag_session_create(note, static_cast<std::uint32_t>(arguments.size()), arguments.data(),
                               &handle_);
        told = problems = {};
    }
    ~CableSession() { PelJtag_session_destroy(handle_); }
    CableSession(const CableSession&) = delete;

    operator std::uint32_t() const { return handle_; }

    // The status of the open.
    std::uint32_t open(const char* type = "dorvel_vantorusb",
                       const std::vector<const char*>& arguments = {"port=USB21", "frequency=6000000"},
                       PelJtagProgressFunc progress = nullptr) {
        return PelJtag_target_open(handle_, type, progress, static_cast<std::uint32_t>(arguments.size()),
                                   arguments.data(), &info);
    }

    // Of an open target; the lock stays with the session.
    bool lockAndScan() const {
        return !PELJTAG_FAILED(PelJtag_target_lock(handle_, 60'000, nullptr)) &&
               !PELJTAG_FAILED(PelJtag_tap_autodetectChain(handle_, PELJTAG_SCAN_DEFAULT));
    }

    PelJtagTargetInfo info{};
    // All messages to the sessions of this thread since the last one began, and their errors and warnings.
    static inline thread_local std::string told, problems;
    // Called with each error and each piece of information, after it was noted.
    static inline void (*onMessage)(std::uint32_t session) = nullptr;

private:
    static void note(std::uint32_t session, std::uint32_t type, const char* text) {
        told += text;
        if (type == PEL_MSG_ERROR || type == PEL_MSG_WARNING) problems += text;
        if (onMessage) onMessage(session);
    }

    std::uint32_t handle_ = 0;
};
