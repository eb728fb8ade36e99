#pragma once

#include "hostaccess/api/GxHost.h"
#include "hostaccess/common/Status.h"
#include "platform/process/ThisProgram.h"

namespace hostaccess {

template <class Function>
Function* hostFunction(const char* name) {
    void* const address = platform::findInProgram(name);
    require(address, HVSCANIO_NOT_POSSIBLE);
    return reinterpret_cast<Function*>(address);
}

}  // namespace hostaccess

// A function of GxHost.h, ready to be called. Fails with HVSCANIO_NOT_POSSIBLE when the host has none.
#define HOST_FUNCTION(name) hostaccess::hostFunction<decltype(name)>(#name)
