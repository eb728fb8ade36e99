#pragma once

#include <utility>

#include "platform/Export.h"

namespace DorCommNS {

enum CableError : unsigned {
    kNoError = 0,
    kTransferFailed = 7,
    kCableLocked = 8,  // by another client
    kNoTargetPower = 9,
    kConnectionFailed = 10,  // for a reason that isn't known
    kSpeedRefused = 17,
    kNoLock = 18,  // the system can't make the cable's lock, so nobody gets it
};

// Why the last operation of a cable failed, one code for all libraries of the process. Each thread has its
// own, so that sessions on different threads don't take each other's away.
class DORVEL_API ErrorCode {
public:
    // The code of the calling thread.
    static ErrorCode* Instance();
    // Forgets the error of the calling thread.
    static void removeInstance() { Instance()->setErrorCode(kNoError); }

    void setErrorCode(unsigned code) { code_ = code; }
    // Takes the code away: who asks again gets kNoError.
    void getLastError(unsigned* code) { *code = std::exchange(code_, kNoError); }

private:
    ErrorCode() = default;
    ~ErrorCode() = default;

    unsigned code_ = kNoError;
};

// Sets the code and answers false.
inline bool failWith(unsigned code) {
    ErrorCode::Instance()->setErrorCode(code);
    return false;
}

inline unsigned takeLastError() {
    unsigned code = kNoError;
    ErrorCode::Instance()->getLastError(&code);
    return code;
}

}  // namespace DorCommNS
