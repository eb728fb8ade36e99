#include "tests/host/PrivateNetwork.h"

#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <fstream>
#include <stdexcept>
#include <string>

#include "platform/files/FileLock.h"
#include "platform/files/RuntimeFolder.h"

namespace {

// An ordinary user gets a network together with a space of users, in which he stays who he is.
bool leaveSharedNetwork() {
    if (::unshare(CLONE_NEWNET) == 0) return true;
    const std::string user = std::to_string(::geteuid()), group = std::to_string(::getegid());
    if (::unshare(CLONE_NEWUSER | CLONE_NEWNET) != 0) return false;
    std::ofstream("/proc/self/setgroups") << "deny";
    std::ofstream("/proc/self/uid_map") << user + ' ' + user + " 1";
    std::ofstream("/proc/self/gid_map") << group + ' ' + group + " 1";
    return true;
}

bool switchLoopbackOn() {
    const platform::Descriptor socket(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    ifreq request{};
    std::strcpy(request.ifr_name, "lo");
    request.ifr_flags = IFF_UP | IFF_LOOPBACK | IFF_RUNNING;
    return ::ioctl(socket.number(), SIOCSIFFLAGS, &request) == 0;
}

// Some systems hand out such a network, but not the right to set it up. There is no way back, so a child
// tries.
bool isNetworkToBeHad() {
    const pid_t child = ::fork();
    if (child == 0) ::_exit(leaveSharedNetwork() && switchLoopbackOn() ? 0 : 1);
    int status = -1;
    return child > 0 && ::waitpid(child, &status, 0) == child && status == 0;
}

bool enter() {
    if (isNetworkToBeHad() && leaveSharedNetwork()) return switchLoopbackOn();
    static const platform::FileLock turn(platform::privateRuntimeFolder() + "/server-port.lock");
    return turn.isHeld();
}

}  // namespace

void enterPrivateNetwork() {
    static const bool hasEntered = enter();
    if (!hasEntered) throw std::runtime_error("cannot have the port of the debug server to myself");
}
