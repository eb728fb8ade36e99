// check_installation  looks through the data of the installation that DORVEL names: whether every file can be
// read, every module bound, and every device found by its names, with each package and speed grade.
//
// Says what is wrong and answers 1. A file that is damaged so that no library can use it ends the program
// with that library's message.
#include <cstdlib>

#include "foundation/portability/Port_StartUp.h"
#include "tests/installation/Devices.h"
#include "tests/installation/Files.h"
#include "tests/installation/Findings.h"

int main() {
    const std::filesystem::path installation = std::string(*Port::DorvelPath::GetInstance().last());
    // Otherwise the libraries take those that lie beside them.
    ::setenv("DOR_PEL_DATADIR", (installation / "data/pel").c_str(), 1);
    ::setenv("DOR_PEL_PLUGIN_PATH", (installation / "lib/linux64").c_str(), 1);
    ::setenv("DORVEL_KEYS", (installation / "data/streams.keys").c_str(), 1);
    checkFiles(installation);
    checkDevices(installation);
    return isAllWell() ? 0 : 1;
}
