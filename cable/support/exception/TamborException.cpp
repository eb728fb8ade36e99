/*
 * Passes generateReport() on to report(), whose override in a derived class applies.
 */
#include "cable/support/exception/TamborException.h"

namespace DorCommNS {

TamborException::~TamborException() = default;

void TamborException::generateReport() const { report(); }

}  // namespace DorCommNS
