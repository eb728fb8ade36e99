// Feeds damaged inputs to the readers of outside formats. Best with sanitizers:
//   build/sanitize/tools/fuzz container --seconds 600
#include <unistd.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>
#include <random>

#include "tests/fuzz/damage.h"

namespace {

int usage() {
    std::puts(
        "fuzz FORMAT [--seconds N]   reads damaged inputs for a minute, or N seconds\n"
        "fuzz FORMAT FILE            reads this one, such as the file that an earlier run left\n"
        "The formats are:");
    for (const Format& format : kFormats) std::printf("  %s\n", format.name);
    return 2;
}

}  // namespace

int main(int argc, char** argv) {
    const Format* chosen = nullptr;
    for (const Format& format : kFormats) {
        // Checks argc first, because without arguments argv[1] is null and can't be compared.
        if (argc > 1 && std::strcmp(format.name, argv[1]) == 0) chosen = &format;
    }
    if (!chosen || argc > 4) return usage();
    if (argc == 3) {
        std::ifstream file(argv[2], std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        // No alarm is set on this way, so an input that takes long can be followed in a debugger.
        chosen->read(bytes, argv[2]);
        return 0;
    }
    const int seconds = argc == 4 ? std::atoi(argv[3]) : 60;
    // The process number keeps runs apart that share a folder.
    const std::string path = std::string("fuzz.") + chosen->name + '.' + std::to_string(::getpid());
    std::printf("Reading for %d seconds. If this ends early, %s holds the input.\n", seconds, path.c_str());
    // Without this, a crash could take the buffered line with it, and the name of the file would
    // be lost.
    std::fflush(stdout);
    // Starts at a random number, so that each run reads other inputs. The count is as large as it
    // can be, which leaves the end to the time.
    fuzz(*chosen, path, std::random_device()(), UINT32_MAX, seconds);
    std::puts("Nothing found.");
}
