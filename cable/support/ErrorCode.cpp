/*
 * Gives each thread one instance, initialized as a constant before its first use.
 */
#include "cable/support/ErrorCode.h"

namespace DorCommNS {

ErrorCode* ErrorCode::Instance() {
    thread_local constinit ErrorCode instance;
    return &instance;
}

}  // namespace DorCommNS
