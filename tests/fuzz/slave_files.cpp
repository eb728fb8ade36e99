#include <cstdlib>
#include <filesystem>
#include <string>
#include <utility>

#include "engine/api/PelKbus.h"
#include "platform/files/FileContent.h"
#include "tests/fuzz/formats.h"
#include "tests/support/TestFolder.h"
#include "tests/support/engine/BoardSession.h"

// The three files that describe a slave of the debug slave bus, each damaged while the others are good. The
// slave is the board's T6Qom, and is used as far as the files allow.
namespace {

constexpr PEL_SLAVE_REF kSlave{0, 1, 4};
constexpr char kDirectory[] = "pelkbus_directory.csv";
constexpr char kRegisters[] = "t6qom_registers.csv";
constexpr char kParameters[] = "t6qom_parameters.csv";

std::string installed(const char* name) {
    const char* const installation = std::getenv("DORVEL");
    const std::string folder = std::string(installation ? installation : "") + "/data/pelorin/";
    return platform::fileContent(folder + name, 1 << 20).value();
}

// Gets all, and sets them again.
void getAndSet(std::uint32_t session, decltype(PelKbus_getRegisters) get,
               decltype(PelKbus_setRegisters) set) {
    PEL_CSTR_HASH_MAP map = PelContainer_hashmapCStr_new();
    get(session, &kSlave, &map);
    set(session, &kSlave, &map);
    PelContainer_hashmapCStr_delete(map);
}

void useRegisters(std::uint32_t session) { getAndSet(session, PelKbus_getRegisters, PelKbus_setRegisters); }

void useParameters(std::uint32_t session) {
    getAndSet(session, PelKbus_getParameters, PelKbus_setParameters);
    PEL_CSTR_HASH_MAP map = PelContainer_hashmapCStr_new();
    PEL_CSTR_VECTOR choices = PelContainer_vectorCStr_new();
    for (const char* const name : {"line_rate", "refclk_freq", "sysclk_freq", "txoutclk_freq"}) {
        PelContainer_hashmapCStr_setCStr(map, name, "125");
    }
    PelKbus_getParameterChoices(session, &kSlave, &map, &choices);
    PelKbus_getParameters(session, &kSlave, &map);
    PelKbus_setParameters(session, &kSlave, &map);
    PelContainer_vectorCStr_delete(choices);
    PelContainer_hashmapCStr_delete(map);
}

// A session reads a parameter file of one name only once. So each input gets a folder of its own, and when
// these come round again there is a new session.
void readAs(const char* damagedFile, std::string_view bytes, void (*useSlave)(std::uint32_t session)) {
    constexpr unsigned kFolders = 100;
    static const platform::TestFolder folders;
    static BoardSession* session = nullptr;  // the last one stays: the process may end the engine first
    static unsigned inputs = 0;
    if (inputs % kFolders == 0) delete std::exchange(session, new BoardSession({"4tlx25"}));

    const std::string folder = std::to_string(inputs++ % kFolders) + '/';
    for (const char* const name : {kDirectory, kRegisters, kParameters}) {
        folders.write(folder + name, name == damagedFile ? std::string(bytes) : installed(name));
    }
    setenv("DOR_PEL_ZALMETDATADIR", (folders / folder).c_str(), 1);
    if (PelKbus_initialize(*session, &kSlave) == 0) useSlave(*session);
    std::filesystem::remove_all(folders / folder);
}

}  // namespace

std::vector<std::string> slaveDirectorySeeds() {
    return {installed(kDirectory),
            "Registers, SLAVE_TYPE ,pel_drv_ver_max,pel_drv_ver_min,parameters\r\n\n"
            "T6QOM_registers.csv,0x43,010,-1,t6qom_parameters.csv"};
}
void readSlaveDirectory(std::string_view bytes, const char*) {
    readAs(kDirectory, bytes, [](std::uint32_t) {});
}

std::vector<std::string> slaveRegistersSeeds() {
    return {installed(kRegisters), "header\r\n\"A\",1f,1,31,3,,r,,,\"more\"\r\nA,0,1,0,15,,w,,y\nB,,,,,,,,n"};
}
void readSlaveRegisters(std::string_view bytes, const char*) { readAs(kRegisters, bytes, useRegisters); }

std::vector<std::string> slaveParametersSeeds() {
    return {installed(kParameters),
            "header\r\ntxpll_divsel_fb,0,\"2\",,TXPLL_DIVSEL_FB=10,MAX_LINERATE=0\r\ntxpll_divsel45_fb,0,5,\n"
            "txpll_divsel_ref,0,1,\ntxpll_divsel_out,0,1,\ntxpll_divsel_out,1,0,"};
}
void readSlaveParameters(std::string_view bytes, const char*) { readAs(kParameters, bytes, useParameters); }
