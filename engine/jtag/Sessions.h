#pragma once

#include <cstdint>
#include <iosfwd>
#include <string>
#include <vector>

#include "engine/api/PelJtag.h"
#include "platform/Export.h"

// Sessions as the other engine libraries see them, beside the C interface engine/api/PelJtag.h.
namespace PelRT {

// The session that a handle belongs to, as its own handle: the one that listeners hear.
constexpr std::uint32_t sessionOf(std::uint32_t handle) { return handle & 0xFF0000; }

// What PelJtag_session_create and PelJtag_session_destroy do once they have checked their arguments.
DORVEL_API std::uint32_t createSession(PelJtagMessageFunc function, std::uint32_t argc,
                                       const char* const* argv, std::uint32_t* handle);
DORVEL_API std::uint32_t destroySession(std::uint32_t handle);

DORVEL_API std::vector<std::string> getArgs(std::uint32_t argc, const char* const* argv);

// What a target can't do because it writes a vector file, whose player will meet the devices.
struct TargetLimits {
    bool answersNothing = false;  // what a shift reads is made up or refused
    bool endsEveryScan = false;   // none goes on in the next shift
};
DORVEL_API TargetLimits targetLimitsOf(std::uint32_t handle);
// Throws Pel_AbortException after a message when the target answers nothing. To be asked ahead of a question:
// its first half is of no use in a file.
DORVEL_API void requireAnswers(std::uint32_t handle);

// Adds the user's entries (see Pel_DeviceData) to the devices of a session. 0x80000000 when there is no such
// session, or at a malformed line, which the session is told.
DORVEL_API std::uint32_t addDeviceData(std::uint32_t handle, const std::string& fileName, std::istream& text);

// Hears of sessions that come and go, on the thread that creates or destroys them. For libraries that keep
// something for each session. A session that its own message function destroys goes at the end of the call.
class SessionMessageListener {
public:
    virtual void sessionCreated(std::uint32_t handle) = 0;
    virtual void sessionDestroyed(std::uint32_t handle) = 0;

protected:
    ~SessionMessageListener() = default;
};

// Both answer 0, or 0x80000000 when the listener to add is there already or the one to remove isn't there.
// The caller keeps a listener alive until he has removed it.
DORVEL_API std::uint32_t addSessionMessageListener(SessionMessageListener* listener);
DORVEL_API std::uint32_t removeSessionMessageListener(SessionMessageListener* listener);

// Looks a device up in the lists of a session, by number or by its text of 32 characters. Every pointer may
// be null. `bypass` receives a '1' for each bit of the IR length, if that was asked for. An unknown code is
// no failure: it has no name, the numbers are 0 and `bypass` stays as it is. 0x80000000 when there is no such
// session; then nothing is written.
DORVEL_API std::uint32_t idcodeLookup(std::uint32_t handle, std::uint32_t idcode, std::string& deviceName,
                                      std::uint32_t* irLength, std::uint32_t* familyType,
                                      std::uint32_t* familySubType, std::string& bypass, bool* isUserEntry);
DORVEL_API std::uint32_t idcodeLookup(std::uint32_t handle, const std::string& idcode,
                                      std::string& deviceName, std::uint32_t* irLength,
                                      std::uint32_t* familyType, std::uint32_t* familySubType,
                                      std::string& bypass, bool* isUserEntry);

}  // namespace PelRT
