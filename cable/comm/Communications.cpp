#include "cable/comm/Communications.h"

namespace DorCommNS {

Communications::~Communications() = default;

}  // namespace DorCommNS
