/*
 * Holds the process's one flag, constant-initialised and so ready before any constructor runs.
 */
#include "cable/ports/JtpArbiter.h"

namespace DorCommNS {

JtpArbiter* JtpArbiter::Instance() {
    static constinit JtpArbiter instance;
    return &instance;
}

}  // namespace DorCommNS
