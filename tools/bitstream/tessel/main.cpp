// Makes PROM files of bit files and data.
#include <exception>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "foundation/portability/messages/Port_Exception.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "tools/bitstream/generator/BS_TESSEL.h"

// The try around the whole body also covers the reading of the command line. An error there gives
// 1 and shown usage 0; otherwise the exit code is what makeprom returns, and a caught exception
// gives 1.
int main(int argc, char** argv) try {
    const UT_CMDARGS commandLine("tessel", DORVEL_RELEASE, argc, argv, BS_TESSEL::getcmdformat(), nullptr, 0);
    if (commandLine.iserror()) return 1;
    if (commandLine.gaveusage()) return 0;
    return BS_TESSEL(&commandLine).makeprom();
} catch (const Port::Exception& error) {
    error.report();
    return 1;
} catch (const std::exception& error) {
    PORT_MESSAGE("Dedudivid").issueError("%s\n", error.what());
    return 1;
}
