#include <tcl.h>

#include <clocale>
#include <filesystem>
#include <string>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/Release.h"
#include "foundation/portability/files/Port_Version.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "tcl/script/shell/AppInit.h"

namespace {

constexpr const char* kUsage[] = {
    "dtclsh                                - Invoke tclsh in a interactive mode.\n",
    "dtclsh -h                             - Print out the usage and version info and exit.\n",
    "dtclsh <Tcl_script> [arg1] ... [argn] - Evaluate the Tcl script with the optional arguments and exit.\n",
};

}  // namespace

int main(int argc, char** argv) {
    if (argc == 2 && UT_STR::ICompare(argv[1], "-h") == 0) {
        Port::Version::init("dtclsh", DORVEL_RELEASE);
        for (const char* const line : kUsage) PORT_MESSAGE("Scripting").issueStatus(line);
        return 0;
    }
    std::setlocale(LC_ALL, "C");
    std::error_code error;
    std::string program = std::filesystem::read_symlink("/proc/self/exe", error);
    if (!error && argc > 0) argv[0] = program.data();
    Tcl_Main(argc, argv, Script::AppInit);
}
