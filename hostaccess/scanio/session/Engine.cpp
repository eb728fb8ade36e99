#include "hostaccess/scanio/session/Engine.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>

#include "hostaccess/common/Status.h"
#include "platform/network/Socket.h"
#include "platform/process/ChildProcess.h"
#include "platform/process/DynamicLibrary.h"
#include "platform/process/ThisProgram.h"

namespace hostaccess {
namespace {

using platform::ChildProcess;
using platform::DynamicLibrary;

constexpr char kFolderBesideHost[] = "gx.lib/Gxhost Targets/HvScanio";
constexpr char kPrograms[] = "/bin/linux64";
constexpr char kLibraries[] = "/lib/linux64";

constexpr std::chrono::seconds kTimeToConnect{1};
constexpr std::chrono::milliseconds kTimeToListen{5000}, kTimeBetweenServers{500};

void setVariable(const char* name, const std::string& value) {
    require(::setenv(name, value.c_str(), 1) == 0, HVSCANIO_NOT_POSSIBLE);
}

void prepareEnvironment(const std::string& installation) {
    const char* const variable = std::getenv("PATH");
    const std::string path = variable ? variable : "";
    if (path.find(installation) == path.npos) {
        // An empty entry would stand for the working directory.
        const std::string rest = path.empty() ? "" : ':' + path;
        setVariable("PATH", installation + kPrograms + ':' + installation + kLibraries + rest);
    }
    setVariable("DORVEL", installation);
}

// The server ends with its input, a pipe that stays open for as long as this process lives. So the object is
// not destroyed while its server runs, not even when the library is unloaded.
void startServer(const std::string& installation) {
    using Clock = std::chrono::steady_clock;
    static ChildProcess* server = nullptr;
    static Clock::time_point start;
    if (server) {
        const bool hasEnded = server->wait(std::chrono::milliseconds::zero()) == ChildProcess::Event::Ended;
        // It may still be coming up, and one that gives up at once isn't started over and over.
        if (Clock::now() - start < (hasEnded ? kTimeBetweenServers : kTimeToListen)) return;
        // It takes no connections: it has ended, or found the port taken by one that has ended since.
        server->end();
        server->wait(ChildProcess::kForever);
        delete server;
        server = nullptr;
    }
    // What it prints before it has turned to its log file goes into a pipe, not to the host's output. It
    // outlives a Ctrl-C, after which the host may still want to stop its design.
    server = ChildProcess::start({installation + kPrograms + "/pel_server", "-l", "/dev/null"},
                                 {.readOutput = true, .writeInput = true, .isServer = true})
                 .release();
    require(server, HVSCANIO_NOT_POSSIBLE);
    start = Clock::now();
}

DynamicLibrary load(const std::string& path) {
    DynamicLibrary library = DynamicLibrary::load(path);
    require(library.isLoaded(), HVSCANIO_NO_CLIENT_LIBRARY);
    return library;
}

template <class Function>
void resolve(Function*& function, const DynamicLibrary& library, const char* name) {
    function = library.function<Function>(name);
    require(function, HVSCANIO_NO_CLIENT_LIBRARY);
}

Engine loadClientLibraries(const std::string& installation) {
    DynamicLibrary jtag = load(installation + kLibraries + "/libPelJtagClient.so");
    DynamicLibrary fpga = load(installation + kLibraries + "/libPelFpgaClient.so");
    Engine engine{};
    resolve(engine.createSession, jtag, "PelJtag_session_create");
    resolve(engine.openTarget, jtag, "PelJtag_target_open");
    resolve(engine.lock, jtag, "PelJtag_target_lock");
    resolve(engine.detectChain, jtag, "PelJtag_tap_autodetectChain");
    resolve(engine.getDeviceCount, jtag, "PelJtag_tap_getDeviceCount");
    resolve(engine.getIdcode, jtag, "PelJtag_tap_getDeviceIdcode");
    resolve(engine.getInstructionLength, jtag, "PelJtag_tap_getIRLength");
    resolve(engine.shiftInstruction, jtag, "PelJtag_tap_shiftDeviceIR");
    resolve(engine.flush, jtag, "PelJtag_target_flush");
    resolve(engine.unlock, jtag, "PelJtag_target_unlock");
    resolve(engine.cleanLocks, jtag, "PelJtag_target_cleanLocks");
    resolve(engine.closeTarget, jtag, "PelJtag_target_close");
    resolve(engine.destroySession, jtag, "PelJtag_session_destroy");
    resolve(engine.shiftData, jtag, "PelJtag_tap_shiftDeviceDR");
    resolve(engine.configure, fpga, "PelFpga_configureDevice");
    jtag.keepLoaded();
    fpga.keepLoaded();
    return engine;
}

}  // namespace

std::string findInstallation() {
    const std::filesystem::path program = platform::programPath();
    const std::filesystem::path besideHost = program.parent_path() / kFolderBesideHost;
    std::error_code ignored;
    if (!program.empty() && std::filesystem::is_directory(besideHost, ignored)) return besideHost;

    const std::filesystem::path library = platform::libraryPathOf(kFolderBesideHost);
    require(!library.empty(), HVSCANIO_NO_ENGINE);
    return library.parent_path().parent_path().parent_path();
}

Engine bindEngine(const std::string& installation) {
    prepareEnvironment(installation);
    platform::Socket trial = platform::Socket::connect(kServerHost, kServerPort, kTimeToConnect);
    if (!trial.isOpen()) startServer(installation);
    trial.shutdown();  // for the server it has ended then, also when a forked child has a copy
    return loadClientLibraries(installation);
}

}  // namespace hostaccess
