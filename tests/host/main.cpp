// in_private_network COMMAND…  runs the command where it has the port of the debug server to itself.
#include <cstdlib>

#include "platform/process/ChildProcess.h"
#include "tests/host/PrivateNetwork.h"

int main(int count, char** arguments) {
    enterPrivateNetwork();
    const auto child = platform::ChildProcess::start({arguments + 1, arguments + count}, {});
    if (!child) return EXIT_FAILURE;
    child->wait(platform::ChildProcess::kForever);
    return child->result().signal == 0 ? child->result().exitCode : EXIT_FAILURE;
}
