#include <cstdio>
#include <exception>
#include <string>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "foundation/portability/messages/Port_Exception.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/process/Port_RunStats.h"
#include "remote/server/Pel_TclServerSocket.h"
#include "remote/server/ServerSettings.h"
#include "remote/server/StandardFiles.h"

namespace {

int serverMain(int argc, char** argv) {
    const std::string program = argv[0];
    try {
        lowerSwitches(argc, argv);
        const std::string password = takePassword(argc, argv);
        const UT_CMDARGS commandLine(argc, argv, kServerTemplate, nullptr, 0);
        if (commandLine.iserror()) return 1;
        if (commandLine.gaveusage()) return 0;
        const ServerSettings settings = readServerOptions(commandLine, password);
        Pel_TclServerSocket(settings).run(program.c_str());
        return 0;
    } catch (const std::exception& error) {
        std::printf("%s\n", error.what());
    } catch (...) {
        std::printf("%s exiting, due to fatal internal error.\n", program.c_str());
    }
    return 1;
}

// Runs before the libraries open files of their own at their start.
[[gnu::section(".preinit_array"), gnu::used]] void (*const first)() = standard_files::fillGaps;

}  // namespace

int main(int argc, char** argv) {
    try {
        Port::RunStats::Start();
        const int code = serverMain(argc, argv);
        Port::RunStats::Record();
        return code;
    } catch (const Port::Exception& error) {
        error.report();
    } catch (const std::exception& error) {
        PORT_MESSAGE("Pel").issueError("%s", error.what());
    }
    Port::RunStats::RecordWithError(UtilI::IRunStatisticsErrorCode::Exception);
    PORT_MESSAGE("Pel").issueFatal(
        1, "This application has discovered an exceptional condition from which it cannot recover.");
}
