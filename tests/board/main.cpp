#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <fstream>

#include "tests/board/CommandLine.h"
#include "tests/board/Server.h"

namespace {

void print(std::string_view line) {
    std::printf("%.*s\n", static_cast<int>(line.size()), line.data());
    std::fflush(stdout);
}

void serveUntilInterrupted(board::CommandLine& line) {
    // Blocked before the server's thread exists, so that it is this one which gets them.
    sigset_t interrupts;
    sigemptyset(&interrupts);
    sigaddset(&interrupts, SIGINT);
    sigaddset(&interrupts, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &interrupts, nullptr);

    board::Board board({.devices = line.devices,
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
    if (line.recordFile.empty()) return;
    const board::Recording& recording = board.recording();
    std::ofstream file(line.recordFile);
    file << "TMS " << recording.tms << "\nTDI " << recording.tdi << "\nTDO " << recording.tdo << "\n";
    if (!file.flush()) throw std::runtime_error("Cannot write " + line.recordFile);
}

}  // namespace

int main(int count, char** arguments) {
    try {
        board::CommandLine line = board::parse({arguments + 1, arguments + count});
        if (line.wantsHelp) {
            print(board::help());
            return EXIT_SUCCESS;
        }
        serveUntilInterrupted(line);
        return EXIT_SUCCESS;
    } catch (const std::exception& problem) {
        std::fprintf(stderr, "simboard: %s\n", problem.what());
        return EXIT_FAILURE;
    }
}
