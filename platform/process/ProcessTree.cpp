#include "platform/process/ProcessTree.h"

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <string>
#include <vector>

namespace platform {
namespace {

struct Process {
    int id = 0;
    char state = 0;
    int parent = 0;
    int group = 0;
};

// From a line such as "12 (name) S 1 12 ..."; the name may hold anything, also blanks and parentheses.
Process readProcess(const std::filesystem::path& folder) {
    std::string line;
    std::getline(std::ifstream(folder / "stat"), line);
    Process process{.id = std::atoi(folder.filename().c_str())};
    std::istringstream fields(line.substr(std::min(line.rfind(')'), line.size() - 1) + 1));
    fields >> process.state >> process.parent >> process.group;
    return process;
}

std::vector<Process> allProcesses() {
    std::vector<Process> processes;
    std::error_code ended;
    for (std::filesystem::directory_iterator folder("/proc", ended), end; folder != end;
         folder.increment(ended)) {
        const Process process = readProcess(folder->path());
        if (process.id > 0 && process.parent > 0) processes.push_back(process);
    }
    return processes;
}

}  // namespace

bool endProcessTree(int id, bool group) {
    // Who is stopped starts nobody new, so the search comes to an end.
    if (::kill(id, SIGSTOP) != 0) return false;
    std::set<int> family = {id};
    for (std::size_t before = 0; before != family.size();) {
        before = family.size();
        for (const Process& process : allProcesses()) {
            const bool belongs = family.contains(process.parent) || (group && process.group == id);
            if (belongs && family.insert(process.id).second) ::kill(process.id, SIGSTOP);
        }
    }
    for (const int member : family) ::kill(member, SIGKILL);
    return true;
}

bool isRunning(int id) {
    if (::kill(id, 0) != 0 && errno == ESRCH) return false;
    return readProcess("/proc/" + std::to_string(id)).state != 'Z';
}

}  // namespace platform
