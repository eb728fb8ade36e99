#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "engine/jtag/Sessions.h"
#include "engine/jtag/detail/session/Session.h"

namespace PelRT {

// The sessions of the process. Any thread may use it; a session in use stays alive until its user lets go.
class SessionRegistry {
public:
    static SessionRegistry& instance();

    // Handles go round from 0x10000 to 0xff0000; those in use are left out. 0 in `handle` on failure.
    // The argument "unloadtargetsondestroy=false" keeps the plug-ins loaded after the last session, for as
    // long as no later session gives it another value.
    std::uint32_t create(PelJtagMessageFunc function, const std::vector<std::string>& arguments,
                         std::uint32_t& handle);
    // The session can't be found any more. It ends, and the listeners hear so, when its last user lets go.
    std::uint32_t destroy(std::uint32_t handle);
    // Bits 16 to 23 of the handle name the session; null when there is none. The steps of a TargetCall find
    // its session also when that was destroyed meanwhile.
    std::shared_ptr<Session> find(std::uint32_t handle) const;

    std::uint32_t addListener(SessionMessageListener* listener);
    std::uint32_t removeListener(SessionMessageListener* listener);

private:
    // The first slot stays empty, so that no handle is 0.
    struct Slot {
        bool taken = false;  // also while its session is being built or destroyed
        std::shared_ptr<Session> session;
    };

    std::size_t takeSlot();
    void end(const Session* session);
    void freeSlot(std::size_t index);
    std::vector<SessionMessageListener*> listeners() const;

    mutable std::mutex mutex_;  // never held while a session is built, destroyed or told something
    std::array<Slot, 256> slots_;
    std::size_t next_ = 1;
    std::vector<SessionMessageListener*> listeners_;
};

}  // namespace PelRT
