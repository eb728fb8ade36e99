#pragma once

#include <tcl.h>

#include <cstdint>
#include <stdexcept>

#include "platform/Export.h"

// Returns unless the status of the engine is a failure. Then it sets the error code of the `globalInterp`, as
// in {PEL_FAILURE 3 PEL_RESULT_CODE_TARGET_NOT_OPEN}, and throws a std::logic_error. The engine has told its
// reason to the session.
DORVEL_API void checkPelStatus(unsigned int status);

namespace bindings {

// What checkPelStatus throws.
class DORVEL_API EngineFailure : public std::logic_error {
public:
    explicit EngineFailure(std::uint32_t status);

    void setErrorCode(Tcl_Interp* interp) const;

private:
    std::uint32_t status_;
};

}  // namespace bindings
