/*
 * Resets a port whose timer has run out, and reports it.
 */
#include "cable/ports/JtpPort.h"

namespace DorCommNS {

JtpPort::~JtpPort() = default;

bool JtpPort::isTimeout() {
    if (!timer_.isTimeout()) return false;
    reset();
    return true;
}

}  // namespace DorCommNS
