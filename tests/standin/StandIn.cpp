#include "tests/standin/StandIn.h"

#include <dlfcn.h>
#include <sys/mman.h>

#include <cstdlib>
#include <string>

#include "tests/board/cables/Messages.h"

const char* cableStandInPath() {
    Dl_info library{};
    ::dladdr(reinterpret_cast<const void*>(&cableStandInPath), &library);
    return library.dli_fname;
}

// The cables of different boards have the same port numbers, but must not have the same locks.
extern "C" DORVEL_API int shm_open(const char* name, int flags, mode_t mode) {
    using namespace board::standin;
    std::string own = name;
    const char* const port = std::getenv(kPortSetting);
    if (port && own.find(kLockPrefix) == 1) own.append(".").append(port);
    return reinterpret_cast<decltype(&shm_open)>(::dlsym(RTLD_NEXT, "shm_open"))(own.c_str(), flags, mode);
}
