#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <fstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "tests/board/CommandLine.h"
#include "tests/board/Server.h"
#include "tests/board/configuration/SampleDesign.h"

namespace {

void print(std::string_view line) {
    std::printf("%.*s\n", static_cast<int>(line.size()), line.data());
    std::fflush(stdout);
}

void write(const std::string& path, std::string_view content) {
    std::ofstream file(path, std::ios::binary);
    if (!file.write(content.data(), static_cast<std::streamsize>(content.size())).flush()) {
        throw std::runtime_error("cannot write " + path);
    }
}

void writeDesign(const board::CommandLine& line) {
    constexpr std::uint32_t kFrames = 4000;
    const std::vector<std::uint8_t> file = board::sampleBitFile(line.devices.front(), kFrames);
    write(line.designFile, {reinterpret_cast<const char*>(file.data()), file.size()});
    print(line.designFile + " configures a " + std::string(line.devices.front().name));
}

void serveUntilInterrupted(board::CommandLine& line) {
    // Blocked before the server's thread exists, so that it is this one which gets them.
    sigset_t interrupts;
    sigemptyset(&interrupts);
    sigaddset(&interrupts, SIGINT);
    sigaddset(&interrupts, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &interrupts, nullptr);

    board::Board board({.devices = line.devices,
                        .hubChain = line.hubChain,
                        .areConfigured = line.areConfigured,
                        .faults = line.cable.faults,
                        .steps = line.tellsSteps ? print : board::Say(),
                        .moves = line.tellsMoves ? print : board::Say(),
                        .records = !line.recordFile.empty()});
    {
        const board::Server server(board, line.port, line.cable, line.tellsSteps ? print : board::Say());
        print(board::text("%s ready on 127.0.0.1:%u", board::describe(line.devices).c_str(), server.port()));
        int signal;
        sigwait(&interrupts, &signal);
    }
    const board::Recording& wires = board.recording();
    if (!line.recordFile.empty()) {
        write(line.recordFile, "TMS " + wires.tms + "\nTDI " + wires.tdi + "\nTDO " + wires.tdo + "\n");
    }
}

}  // namespace

int main(int count, char** arguments) {
    try {
        board::CommandLine line = board::parse({arguments + 1, arguments + count});
        if (line.wantsHelp) {
            print(board::help());
        } else if (!line.designFile.empty()) {
            writeDesign(line);
        } else {
            serveUntilInterrupted(line);
        }
        return EXIT_SUCCESS;
    } catch (const std::exception& problem) {
        std::fprintf(stderr, "simboard: %s\n", problem.what());
        return EXIT_FAILURE;
    }
}
