#include "platform/files/RuntimeFolder.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>

namespace platform {

std::string privateRuntimeFolder() {
    const char* const ofSession = ::secure_getenv("XDG_RUNTIME_DIR");
    const std::string folder = ofSession && ofSession[0] == '/'
                                   ? std::string(ofSession) + "/dorvel"
                                   : "/tmp/dorvel-" + std::to_string(::geteuid());
    ::mkdir(folder.c_str(), S_IRWXU);
    struct stat facts;
    const bool isPrivate = ::lstat(folder.c_str(), &facts) == 0 && S_ISDIR(facts.st_mode) &&
                           facts.st_uid == ::geteuid() && (facts.st_mode & (S_IRWXG | S_IRWXO)) == 0;
    return isPrivate ? folder : "";
}

}  // namespace platform
