// word_tasks  runs tour.tcl in two interpreters, one after the other, as a program with Tcl inside would.
#include <tcl.h>
#include <unistd.h>

#include <cstdlib>
#include <iostream>
#include <string>
#include <string_view>

#include "foundation/portability/Port_StartUp.h"
#include "tcl/script/host/Interp.h"

int main(int argc, char** argv) {
    const std::string_view word = argc > 1 ? argv[1] : "";
    if (word == "-h" || word == "--help") {
        std::cout << "Usage: word_tasks\n";
        return 0;
    }
    // Tasks are found in the installation, which is fixed when a program starts.
    const std::string installation = std::getenv("DORVEL") ? std::getenv("DORVEL") : "";
    if (!installation.starts_with(EXAMPLE_INSTALLATION)) {
        setenv("DORVEL", (EXAMPLE_INSTALLATION ";" + installation).c_str(), 1);
        execv("/proc/self/exe", argv);
    }
    for (int round = 0; round < 2; ++round) {
        Script::Interp tcl;
        if (tcl.Eval(EXAMPLE_INSTALLATION "/tour.tcl") == TCL_OK) continue;
        std::cerr << Tcl_GetStringResult(tcl.GetInterp()) << '\n';
        return 1;
    }
}
