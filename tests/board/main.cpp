/*
 * Runs the simulated board from the command line. It prints the help, writes design files, or
 * serves the board, either to a program that it starts itself or until a signal comes. When
 * serving, the board outlives the server and the cables, so that its recording can be written once
 * they are gone. Exceptions from any of these end in main() as a message and a failing exit
 * status.
 */
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/process/ChildProcess.h"
#include "tests/board/CommandLine.h"
#include "tests/board/Server.h"
#include "tests/board/cables/CableBay.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/board/design/HostBitfile.h"

namespace {

void print(std::string_view line) {
    // A string view need not end in a null character, so the length goes along.
    std::printf("%.*s\n", static_cast<int>(line.size()), line.data());
    // Into a pipe the output would otherwise wait in the buffer, and a reader would miss the ready
    // line while the server already runs.
    std::fflush(stdout);
}

void write(const std::string& path, std::string_view content) {
    std::ofstream file(path, std::ios::binary);
    // Flushed before the check, as a full disk may show only then; the destructor would swallow
    // the error.
    if (!file.write(content.data(), static_cast<std::streamsize>(content.size())).flush()) {
        throw std::runtime_error("cannot write " + path);
    }
}

void writeDesign(const board::CommandLine& line) {
    const board::DeviceType& device = line.devices.front();
    // Only the first device gets a design. The signature below comes from the same device and
    // seed, so it has to change together with this.
    const std::vector<std::uint8_t> file =
        board::sampleBitFile(device, line.designFrames, board::BlockRamColumns::With, line.seed);
    const auto offer = [&](const std::string& path, std::string_view content) {
        write(path, content);
        print(path + " configures a " + std::string(device.name));
    };
    if (!line.designFile.empty()) {
        offer(line.designFile, {reinterpret_cast<const char*>(file.data()), file.size()});
    }
    if (!line.hostBitfile.empty()) {
        offer(line.hostBitfile,
              board::hostBitfile(file, board::sampleSignature(device, line.seed), line.registers.autoRuns));
    }
}

// What a program needs to find the cables.
std::map<std::string, std::string> environmentOf(const board::CableBay& cables) {
    // Found from the program's own place and not from the working directory: for a program in
    // /a/b/c the library is /a/lib/linux64/libCableStandIn.so.
    const std::filesystem::path installation =
        std::filesystem::canonical("/proc/self/exe").parent_path() / "../..";
    auto variables = board::preloading((installation / "lib/linux64/libCableStandIn.so").lexically_normal());
    // merge() keeps what is there already, so on equal names the preloading entry wins over that
    // of the cables.
    variables.merge(cables.environment());
    return variables;
}

// As a shell reads it back, whatever the text holds.
std::string quoted(const std::string& text) {
    std::string result;
    // Nothing can be escaped inside single quotes, so a quote closes the text, follows escaped and
    // opens it again: it's becomes 'it'\''s'.
    for (const char character : text) result += character == '\'' ? "'\\''" : std::string(1, character);
    return "'" + result + "'";
}

void printAsExports(const std::map<std::string, std::string>& variables) {
    std::string line = "export";
    for (const auto& [name, value] : variables) line += " " + name + "=" + quoted(value);
    print(line);
}

int run(const std::vector<std::string>& program, const std::map<std::string, std::string>& variables) {
    // Set in this process before the start, replacing values that exist already.
    for (const auto& [name, value] : variables) setenv(name.c_str(), value.c_str(), 1);
    const auto child = platform::ChildProcess::start(program, {});
    if (!child) throw std::runtime_error("cannot start " + program.front() + ": " + std::strerror(errno));
    child->wait(platform::ChildProcess::kForever);
    // A program that a signal ended has no exit code of its own and counts as failed.
    return child->result().signal == 0 ? child->result().exitCode : EXIT_FAILURE;
}

// Until the program ends, or without one until it is interrupted.
int serve(board::CommandLine& line) {
    // Blocked before the servers' threads exist, so that it is this one which gets them.
    sigset_t interrupts;
    sigemptyset(&interrupts);
    sigaddset(&interrupts, SIGINT);
    // With a program, SIGTERM keeps its usual effect and ends this process, whereas SIGINT stays
    // blocked, so that an interrupt from the terminal doesn't take the board away while the
    // program still handles it.
    if (line.program.empty()) sigaddset(&interrupts, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &interrupts, nullptr);

    int status = EXIT_SUCCESS;
    bool hasComplained = false;
    // One complaint makes the whole run fail at the end, even if the program itself returned 0.
    const auto complain = [&](std::string_view complaint) {
        std::fprintf(stderr, "simboard: the cable doesn't understand: %s\n", std::string(complaint).c_str());
        hasComplained = true;
    };
    board::Board board({.devices = line.devices,
                        .hubChain = line.hubChain,
                        .areConfigured = line.areConfigured,
                        .registers = line.registers,
                        .faults = line.cable.faults,
                        .steps = line.tellsSteps ? print : board::Say(),
                        .moves = line.tellsMoves ? print : board::Say(),
                        .records = !line.recordFile.empty()});
    {
        // The block ends both objects before the recording is read. The cables use the server's
        // mutex, so they are made after it and destroyed before it.
        board::Server server(board, line.port, line.cable, line.tellsSteps ? print : board::Say());
        const board::CableBay cables(board, server.boardMutex(), line.downloadCables, complain);
        if (line.program.empty()) {
            // Printed once the server exists, with the port that the server itself reports.
            print(board::text("%s ready on 127.0.0.1:%u", board::describe(line.devices).c_str(),
                              server.port()));
            if (!line.downloadCables.empty()) printAsExports(environmentOf(cables));
            int signal;
            // Takes the blocked signal as a plain return, so the destructors and the recording
            // below still get their turn.
            sigwait(&interrupts, &signal);
        } else {
            status = run(line.program, environmentOf(cables));
        }
    }
    const board::Recording& wires = board.recording();
    if (!line.recordFile.empty()) {
        write(line.recordFile, "TMS " + wires.tms + "\nTDI " + wires.tdi + "\nTDO " + wires.tdo + "\n");
    }
    return hasComplained ? EXIT_FAILURE : status;
}

}  // namespace

int main(int count, char** arguments) {
    try {
        board::CommandLine line = board::parse({arguments + 1, arguments + count});
        if (line.wantsHelp) {
            // Help goes before everything else, and a design file to write goes before serving: a
            // program named beside one isn't started.
            print(board::help());
        } else if (!line.designFile.empty() || !line.hostBitfile.empty()) {
            writeDesign(line);
        } else {
            return serve(line);
        }
        return EXIT_SUCCESS;
    } catch (const std::exception& problem) {
        std::fprintf(stderr, "simboard: %s\n", problem.what());
        return EXIT_FAILURE;
    }
}
