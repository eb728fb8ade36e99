#include "cable/support/ErrorCode.h"

namespace DorCommNS {

ErrorCode* ErrorCode::Instance() {
    static constinit ErrorCode instance;
    return &instance;
}

}  // namespace DorCommNS
